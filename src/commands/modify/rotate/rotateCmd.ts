/*
 * Starts the jig for rotating and turns its result into motions about one center, a list for each
 * angle. Copies get all the lists, the originals only the first.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import type { Motion } from '../../framework/previews/motion.ts'
import { commitCopies, commitMotions } from '../commitMotions.ts'
import { type RotateData, RotateJig } from './rotateJig.ts'

export class RotateCmd extends BaseCmd<RotateData> {
  override initJig(attrs: this['attrs']) {
    return new RotateJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: RotateData): void {
    // Enter without an angle ends the jig with an empty list, and then nothing is committed.
    if (!data?.models.length || !data.angles.length) return
    const { models, center: base, copy, angles } = data
    const places = angles.map((rotate): Motion[] => [{ rotate, base }])
    if (copy) void commitCopies(this, 'RotateCmd', models, places)
    else commitMotions(this, 'RotateCmd', models, places[0])
  }
}
