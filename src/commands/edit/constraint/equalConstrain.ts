/*
 * Makes one line as long as another by moving a single end of it. The base jig collects the
 * reference, the line and the place of the click; this jig turns them into new end points, and the
 * command commits those once the jig has ended with data.
 */
import type { DbLine } from '#database/entities/line/line.ts'
import { distance, pointTowards } from '#geometry/base/vec.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { type ChangedLine, changedLine, commitLine, endsFrom, endsOf, LINE, TwoLinesJig } from './twoLinesJig.ts'

interface Equalled {
  constrainResline: ChangedLine
}

/** Gives a line the length of another one. The end that was picked moves. */
export class equalConstrainJig extends TwoLinesJig<Equalled> {
  protected readonly prompts = ['cmd.constraint.reference', 'cmd.equalConstrain.line'] as const

  override onPrepare(): void {
    this.maxStage = LINE + 1
  }
  protected onLines(reference: DbLine, line: DbLine): void {
    // The far end stays and sets the direction. With a reference of 100 and a line from (300, 500)
    // to (300, 540) picked at (300, 505), the near end goes to (300, 440).
    const [near, far] = endsFrom(line, this.picked)
    const length = distance(...endsOf(reference))
    this.data = { constrainResline: changedLine(line, far, pointTowards(far, near, length)) }
  }
}

export class equalConstrainCmd extends BaseCmd<Equalled> {
  override initJig(attrs: this['attrs']) {
    return new equalConstrainJig(attrs)
  }
  override onEnd(data?: Equalled): void {
    if (data) commitLine(this, 'EqualConstrainCmd', data.constrainResline)
  }
}
