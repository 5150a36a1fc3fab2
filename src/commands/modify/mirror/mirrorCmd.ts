/*
 * Commits the mirror line that MirrorJig settled. Keeping the originals leads to copies, otherwise
 * the originals themselves are mirrored; withPassives is told which of the two it is. Without a
 * result or without models nothing is committed.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import type { Motion } from '../../framework/previews/motion.ts'
import { withPassives } from '../../framework/withPassives.ts'
import { commitCopies, commitMotions } from '../commitMotions.ts'
import { type MirrorData, MirrorJig } from './mirrorJig.ts'

export class MirrorCmd extends BaseCmd<MirrorData> {
  override initJig(attrs: this['attrs']) {
    return new MirrorJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: MirrorData): void {
    if (!data?.models.length) return
    const { models, line: mirror, keepsOriginals } = data
    const motions: Motion[] = [{ mirror }]
    if (keepsOriginals) void commitCopies(this, 'MirrorCmd', withPassives(models, 'cloneCmd'), [motions])
    else commitMotions(this, 'MirrorCmd', withPassives(models, 'mirrorCmd'), motions)
  }
}
