/*
 * Starts the jig for scaling and commits its one factor about the base point, either to the
 * originals or to copies of them.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import type { Motion } from '../../framework/previews/motion.ts'
import { commitCopies, commitMotions } from '../commitMotions.ts'
import { type ScaleData, ScaleJig } from './scaleJig.ts'

export class ScaleCmd extends BaseCmd<ScaleData> {
  override initJig(attrs: this['attrs']) {
    return new ScaleJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: ScaleData): void {
    if (!data?.models.length) return
    const { models, basePoint: base, scale, isCopy } = data
    const motions: Motion[] = [{ scale, base }]
    // Copies take a list of motions for each set, hence the outer array around a single one.
    if (isCopy) void commitCopies(this, 'ScaleCmd', models, [motions])
    else commitMotions(this, 'ScaleCmd', models, motions)
  }
}
