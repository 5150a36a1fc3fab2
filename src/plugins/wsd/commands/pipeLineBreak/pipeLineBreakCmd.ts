/*
 * Runs the general break command with a jig that narrows its choice to pipes.
 */
import { BreakCmd } from '#commands/modify/break/breakCmd.ts'
import { BreakJig } from '#commands/modify/break/breakJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbBaseWaterPipe } from '#plugins/shared/pipes/baseWaterPipe.ts'

/** Breaking, for a crowded plan: only pipes are picked. */
class PipeBreakJig extends BreakJig {
  protected override canBreak(entity: DbEntity): boolean {
    // A pipe must still pass the general test, so what that refuses stays refused.
    return entity instanceof DbBaseWaterPipe && super.canBreak(entity)
  }
}

export default class PipeLineBreakCmd extends BreakCmd {
  protected override readonly commitName: string = 'PipeLineBreakCmd'
  override initJig(attrs: this['attrs']) {
    // Stands after the spread, so it overrides the same key in attrs.
    return new PipeBreakJig({ ...attrs, ableToEditLocked: false })
  }
}
