/*
 * Holds what the stages of the arc command share, and the stage that goes on from the last entity.
 * A stage lists its steps and supplies construct(), which turns the answers into an arc; build()
 * passes on the Ctrl state and drops results that are no arc. Keywords are worked out from the
 * letters of the way's name, so the names in arcWays must keep to that pattern.
 */
import { changeArcD } from '#geometry/arc/arcRecords.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { findLastEntityForContinue } from '../continueFrom.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { point, type Step, steps } from '../steps.ts'
import type { ArcJig } from './arcJig.ts'

/** What the last letter of a way stands for: the last thing that is asked. */
const lastAnswers: Readonly<Record<string, [intlId: string, abbreviation: string]>> = {
  a: ['word.angle', 'A'],
  l: ['cmd.arc.chord', 'L'],
  e: ['cmd.arc.end', 'E'],
  c: ['cmd.polyline.center', 'C'],
  d: ['word.direction', 'D'],
  r: ['word.radius', 'R'],
}

export abstract class ArcChildStage<A extends unknown[] = any[]> extends ShapeChildStage<ArcRecord, A, ArcJig> {
  /** Draws the arc to its other side. */
  isReverseSweep = false

  /**
   * Gives null where the answers allow no arc. The flag comes before the answers because their
   * number differs from way to way.
   */
  protected abstract construct(reverse: boolean, ...answers: A): ArcRecord | null

  build(...answers: A): ArcRecord | undefined {
    const arc = this.construct(this.isReverseSweep, ...answers)
    // Also refuses a radius that is infinite or NaN and an arc whose ends coincide, so callers get
    // a usable record or undefined.
    return arc && Number.isFinite(arc.radius) && !samePoint(arc.start, arc.end) ? arc : undefined
  }

  protected override keywordsAt(stage: number): Keyword[] {
    const { childStageType: type, ways } = this.ownerJig
    // At the first step only s offers another way, the one that begins with the centre.
    if (stage === 0) return type === 's' ? [this.way('cse', 'cmd.polyline.center', 'C')] : []
    if (type === 's')
      return stage > 1 ? [] : [this.way('sce', 'cmd.polyline.center', 'C'), this.way('sec', 'cmd.arc.end', 'E')]
    // Sibling ways differ only in their third answer, so they are offered once the first two are
    // given.
    if (stage < 2) return []
    // Same letters but for the last: sce finds sca and scl, while sec finds sea, sed and ser. A
    // new way named in this pattern shows up by itself, but its last letter needs an entry in
    // lastAnswers.
    const others = Object.keys(ways).filter((other) => other !== type && other.slice(0, -1) === type.slice(0, -1))
    return others.map((other) => this.way(other, ...lastAnswers[other.slice(-1)]))
  }

  /** From the last step on there is an arc that can be turned over. */
  protected override textOf(step: Step<unknown>): string {
    const jig = this.ownerJig
    // Compares step objects, not texts. One step object can serve several ways, so what counts is
    // whether it is the last of this way.
    if (step !== this.steps[this.maxStage - 1]) return super.textOf(step)
    const help = jig.text('keyWith.pressSwitch', { key: 'Ctrl', type: 'noun.direction' })
    return jig.text('keyWith.help', { key: step.ask, help })
  }
}

/** Goes on from the end of what was drawn last, in its direction. */
export class ArcChildStageContinue extends ArcChildStage<[Point]> {
  /**
   * Found once when the stage is created, so start and direction stay the same while the end is
   * being chosen.
   */
  private readonly last = findLastEntityForContinue(this.ownerJig.drawing.activeEntities)
  /**
   * The cast rests on ArcJig, which enters this stage only when there is a base point.
   */
  readonly steps = steps(point('cmd.arc.endPointOf', { from: () => this.last.basePos as Point }))

  protected override construct(reverse: boolean, end: Point): ArcRecord | null {
    // Without a base point the start falls back to the end, and the next check then gives null.
    const { basePos: start = end, directPoints } = this.last
    if (samePoint(start, end)) return null
    const step = changeArcD(start, end, directPoints, reverse)
    // Straight ahead there is no arc.
    if (step.type !== 'arc' || step.radius === undefined) return null
    const { radius, isBigCircle: isLargeArc, isClockwise: isSweep } = step
    // Copies both points, so the new arc shares no point object with the entity it goes on from.
    return { start: { ...start }, end: { ...end }, radius, isLargeArc, isSweep }
  }
}
