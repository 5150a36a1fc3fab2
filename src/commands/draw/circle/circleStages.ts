/*
 * Defines the ways to draw a circle, each as a list of steps and a build function that receives
 * the values of those steps in the same order. The base class adds the keywords that lead from the
 * first prompt to the other ways. A build that returns undefined means that the values give no
 * circle. The radius proposals come from the last circle drawn, and the tangent ways leave their
 * geometry to the touching functions.
 */
import { circumcenter } from '#geometry/arc/arcMath.ts'
import type { CircleRecord, Point } from '#geometry/base/types.ts'
import { distance as lengthOf, midPoint } from '#geometry/base/vec.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { distance, point, type Step, steps } from '../steps.ts'
import { lastRadius } from './lastRadius.ts'
import { type Tangent, tangentAt, touchingThree, touchingTwo } from './touching.ts'

/**
 * Coinciding points give radius 0, and a failed computation may give NaN or Infinity; all of these
 * become undefined here, so callers need no check of their own.
 */
const about = ({ x: cx, y: cy }: Point, radius: number): CircleRecord | undefined =>
  radius > 0 && Number.isFinite(radius) ? { cx, cy, radius } : undefined

abstract class CircleChildStage<A extends unknown[]> extends ShapeChildStage<CircleRecord, A> {
  /** The first prompt of every way leads to all others. */
  protected override keywordsAt(stage: number): Keyword[] {
    // Past the first prompt the values already entered belong to this way, so the list of others
    // is no longer offered.
    if (stage > 0) return []
    return [
      this.way('cr', 'cmd.circle.center', 'C'),
      this.way('3p', 'cmd.circle.threePoints', '3P'),
      this.way('2p', 'cmd.circle.twoPoints', '2P'),
      this.way('ttr', 'cmd.circle.ttr', 'T'),
      this.way('ttt', 'cmd.circle.ttt', 'TTT'),
    ].filter(({ abbreviation }) => abbreviation !== this.letters)
  }
  /**
   * The abbreviation of this way's own entry in the list above, which is left out. It must match
   * that entry exactly.
   */
  protected abstract readonly letters: string
}

export class CircleChildStageCenter extends CircleChildStage<[Point, number]> {
  protected readonly letters = 'C'
  readonly steps = steps(
    point('cmd.circle.centerOf'),
    distance('cmd.circle.radiusOf', { proposal: () => lastRadius.get() }),
  )
  protected override keywordsAt(stage: number): Keyword[] {
    // Once the centre is given, the user can still change from radius to diameter; the diameter
    // way offers the way back.
    return stage ? [this.way('cd', 'word.diameter', 'D')] : super.keywordsAt(stage)
  }
  build(center: Point, radius: number) {
    return about(center, radius)
  }
}

export class CircleChildStageDiameter extends CircleChildStage<[Point, number]> {
  /**
   * The same letter as for the radius way, since both begin with the centre and an entry for it
   * would lead nowhere new.
   */
  protected readonly letters = 'C'
  readonly steps = steps(
    point('cmd.circle.centerOf'),
    distance('cmd.circle.diameterOf', { proposal: () => lastRadius.get(2) }),
  )
  protected override keywordsAt(stage: number): Keyword[] {
    return stage ? [this.way('cr', 'word.radius', 'R')] : super.keywordsAt(stage)
  }
  build(center: Point, diameter: number) {
    // The sign is dropped, so −50 gives radius 25, whereas the radius way passes a negative number
    // on and gets no circle.
    return about(center, Math.abs(diameter) / 2)
  }
}

export class CircleChildStageTwoPoint extends CircleChildStage<[Point, Point]> {
  protected readonly letters = '2P'
  readonly steps = steps(point('cmd.circle.firstEnd'), point('cmd.circle.secondEnd'))
  build(a: Point, b: Point) {
    return about(midPoint(a, b), lengthOf(a, b) / 2)
  }
}

export class CircleChildStageThreePoint extends CircleChildStage<[Point, Point, Point]> {
  protected readonly letters = '3P'
  readonly steps = steps(
    point('cmd.circle.firstPoint'),
    point('cmd.circle.secondPoint'),
    point('cmd.circle.thirdPoint'),
  )
  build(a: Point, b: Point, c: Point) {
    // Any of the three points would do for the radius, as the centre is equally far from all of
    // them.
    const center = circumcenter(a, b, c)
    return about(center, lengthOf(center, a))
  }
}

/** Asks for a line or a circle that the new one touches. */
const tangent = (ask: string): Step<Tangent> => ({
  ask,
  from: null,
  isPick: true,
  // Gives no value while there is no point or nothing suitable lies under it. The result keeps the
  // picked place, which later decides between several touching circles.
  read(jig) {
    const found = jig.acquirePoint()
    return found && tangentAt(jig.view, found.point)
  },
})

export class CircleChildStageTtr extends CircleChildStage<[Tangent, Tangent, number]> {
  protected readonly letters = 'T'
  readonly steps = steps(
    tangent('cmd.circle.firstTangentOfCircle'),
    tangent('cmd.circle.secondTangentOfCircle'),
    distance('cmd.circle.radiusOf', { proposal: () => lastRadius.get() }),
  )
  build(a: Tangent, b: Tangent, radius: number) {
    return radius > 0 ? touchingTwo(a, b, radius) : undefined
  }
}

export class CircleChildStageTtt extends CircleChildStage<[Tangent, Tangent, Tangent]> {
  protected readonly letters = 'TTT'
  readonly steps = steps(
    tangent('cmd.circle.firstTangentOfCircle'),
    tangent('cmd.circle.secondTangentOfCircle'),
    tangent('cmd.circle.thirdTangentOfCircle'),
  )
  build(a: Tangent, b: Tangent, c: Tangent) {
    return touchingThree(a, b, c)
  }
}
