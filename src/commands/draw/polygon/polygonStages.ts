/*
 * Turns a number of sides and two further answers into the corner points of a regular polygon. The
 * count comes first, followed by centre and reach, or by both ends of one side. Each build reduces
 * its answers to a centre and one corner, from which the shared base class makes the ring of
 * points. Keywords offered after the count lead from one way to another.
 */
import { TWO_PI } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, lerp, midPoint, pointTowards, polar, rotateAbout, samePoint } from '#geometry/base/vec.ts'
import type { BaseJig } from '../../framework/stages/baseJig.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { count, point, type Step, steps } from '../steps.ts'
import { sideNumber } from './sideNumber.ts'

export interface PolygonRecord {
  points: Point[]
}

const LEAST = 3
const MOST = 1024

const sides = count('cmd.polygon.sides', { proposal: () => sideNumber.get() })

/** A length that was typed without a direction. */
function typedLength({ values, inputViewController: input, startPos, mousePos }: BaseJig): number | undefined {
  // The length is handed on only when the end lies straight towards the pointer at its own
  // distance. If it lies elsewhere, something other than the pointer has set the direction, and
  // the caller falls back to the point.
  const length = values.typed?.distance
  if (length === undefined || !startPos || !mousePos) return length
  const end = input.getEndPos(startPos, mousePos)
  return samePoint(end, pointTowards(startPos, mousePos, distance(startPos, end))) ? length : undefined
}

const radius = (ask: string): Step<Point | number> => ({
  ask,
  // The result is a number for a bare length and a point otherwise; build tells the two cases
  // apart by that type.
  read(jig) {
    const found = jig.acquirePoint(undefined, { isLengthMeant: true })
    return typedLength(jig) ?? found?.point
  },
})

export abstract class PolygonChildStage<A extends unknown[]> extends ShapeChildStage<PolygonRecord, [number, ...A]> {
  /**
   * Both bounds are inclusive, and isInteger also turns away NaN and fractions such as 4.5.
   */
  protected override allows(sideNum: number): boolean {
    return Number.isInteger(sideNum) && sideNum >= LEAST && sideNum <= MOST
  }

  /** Every corner is the one before it, turned about the centre. */
  protected around(center: Point, corner: Point, sideNum: number): PolygonRecord | undefined {
    // A corner on the centre would give the same point sideNum times over.
    if (samePoint(center, corner)) return undefined
    // The given corner becomes the first point. With 4 sides the turns are 0, a quarter, a half
    // and three quarters of a circle.
    return { points: Array.from({ length: sideNum }, (_, i) => rotateAbout(center, corner, (i * TWO_PI) / sideNum)) }
  }
}

abstract class AboutCenter extends PolygonChildStage<[Point, Point | number]> {
  protected abstract readonly other: [type: string, intlId: string, abbreviation: string]

  protected override keywordsAt(stage: number): Keyword[] {
    if (stage === 1) return [this.way('edge', 'cmd.polygon.edge', 'E')]
    return stage ? [this.way(...this.other)] : []
  }

  /** With nothing but a length the polygon stands on a side. */
  protected below(center: Point, length: number): Point {
    // A negative length counts like a positive one. The angle is a quarter turn back from the
    // user's x axis, so the point lies below the centre as the user sees it.
    return polar(center, Math.abs(length), this.view.coordinate.currentAngle - Math.PI / 2)
  }
}

/** The pointer holds a corner. */
export class PolygonChildStageCorner extends AboutCenter {
  protected readonly other: AboutCenter['other'] = ['side', 'cmd.polygon.circumscribed', 'C']
  readonly steps = steps(sides, point('cmd.polygon.centerOf'), radius('cmd.polygon.corner'))

  build(sideNum: number, center: Point, reach: Point | number) {
    // Half a side's angle away from straight down there is a corner, which leaves a side at the
    // bottom. With 4 sides and length 10, the lower corners lie about 7.07 below the centre and
    // 7.07 to either side.
    const corner = typeof reach === 'number' ? rotateAbout(center, this.below(center, reach), Math.PI / sideNum) : reach
    return this.around(center, corner, sideNum)
  }
}

/** The pointer holds the middle of a side. */
export class PolygonChildStageSide extends AboutCenter {
  protected readonly other: AboutCenter['other'] = ['corner', 'cmd.polygon.inscribed', 'I']
  readonly steps = steps(sides, point('cmd.polygon.centerOf'), radius('cmd.polygon.sideMiddle'))

  build(sideNum: number, center: Point, reach: Point | number) {
    const middle = typeof reach === 'number' ? this.below(center, reach) : reach
    const half = Math.PI / sideNum
    // The middle of a side is nearer to the centre than a corner by the cosine of half a side's
    // angle. With 4 sides and a middle 10 away, the factor is about 1.414 and the corner lies
    // 14.14 away.
    return this.around(center, rotateAbout(center, lerp(center, middle, 1 / Math.cos(half)), half), sideNum)
  }
}

/** The rest lies to the left of the side. */
export class PolygonChildStageEdge extends PolygonChildStage<[Point, Point]> {
  readonly steps = steps(sides, point('cmd.polygon.edgeStart'), point('cmd.polygon.edgeEnd'))

  protected override keywordsAt(stage: number): Keyword[] {
    return stage === 1 ? [this.way('corner', 'cmd.polygon.center', 'C')] : []
  }
  build(sideNum: number, start: Point, end: Point) {
    const middle = midPoint(start, end)
    const height = 1 / Math.tan(Math.PI / sideNum)
    // The turned end lies half a side from the middle, and height is the centre's distance in half
    // sides. For a square on (0,0) to (10,0), height is 1 and the centre (5,5). If both ends
    // coincide, so does the centre, and around returns undefined.
    const center = lerp(middle, rotateAbout(middle, end, Math.PI / 2), height)
    return this.around(center, start, sideNum)
  }
}
