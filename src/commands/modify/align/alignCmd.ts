/*
 * Hands the chosen entities and their motions from the align jig to the commit; an empty result
 * changes nothing, and locked entities are not admitted.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitMotions } from '../commitMotions.ts'
import { type AlignData, AlignJig, alignMotions } from './alignJig.ts'

export class AlignCmd extends BaseCmd<AlignData> {
  override initJig(attrs: this['attrs']) {
    return new AlignJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: AlignData): void {
    if (data?.models?.length) commitMotions(this, 'AlignCmd', data.models, alignMotions(data), { keepLinks: true })
  }
}
