/*
 * Commits the offset found by MoveJig as a single translation of all models; a jig that ends
 * without data or models changes nothing.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitMotions } from '../commitMotions.ts'
import { type MoveData, MoveJig } from './moveJig.ts'

export class MoveCmd extends BaseCmd<MoveData> {
  override initJig(attrs: this['attrs']) {
    return new MoveJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: MoveData): void {
    if (data?.models.length) commitMotions(this, 'MoveCmd', data.models, [{ translate: data.offset }])
  }
}
