/*
 * Runs the jig and turns each placement that it submits into one commit, with one translation for
 * each offset, so a whole row is undone together.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitCopies } from '../commitMotions.ts'
import { type CloneData, CloneJig } from './cloneJig.ts'

/** Every placement is a step of its own. */
export class CloneCmd extends BaseCmd<CloneData> {
  override initJig(attrs: this['attrs']) {
    return new CloneJig(attrs)
  }

  override onEnd(data?: CloneData): void {
    if (!data?.models.length) return
    const places = data.offsets.map((translate) => [{ translate }])
    void commitCopies(this, 'CloneCmd', data.models, places)
  }
}
