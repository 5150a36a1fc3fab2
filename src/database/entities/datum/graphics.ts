import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { add, along, leftNormal, midPoint, mul, samePoint, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'

/** The signs at the two ends of a lead, which run from its point `p1` towards the next one. */

export type LineModel = LineRecord & { typeName: typeof ObjectNameEnum.Line }

const lineBetween = (a: Point, b: Point): LineModel => ({
  typeName: ObjectNameEnum.Line,
  x1: a.x,
  y1: a.y,
  x2: b.x,
  y2: b.y,
})

export function pointsToLines(points: readonly (Point | undefined)[], closed = false): LineModel[] {
  const pairs = points.slice(1).map((point, i) => [points[i], point])
  if (closed && points.length > 1) pairs.push([points[points.length - 1], points[0]])
  return pairs.flatMap(([a, b]) => (a && b ? [lineBetween(a, b)] : []))
}

export interface StartGraphics {
  lines: LineModel[]
  /** Where the lead begins instead. */
  correctPt?: Point
}

/** A bar across the lead. */
export function calcLineStartGraphics(p1: Point, p2: Point, size: number): Required<StartGraphics> {
  const half = size * Math.sin(Math.PI / 3)
  const way = direction(p1, p2)
  const correctPt = along(p1, way, half / 3)
  const across = mul(leftNormal(way), half)
  return { correctPt, lines: [lineBetween(add(correctPt, across), sub(correctPt, across))] }
}

/** Corners left and right of the base, which is centred on `p1`, then the apex. */
export function getEquilateralTriangle(p1: Point, p2: Point, size: number): [Point, Point, Point] {
  const way = direction(p1, p2)
  const across = mul(leftNormal(way), size / 2)
  return [add(p1, across), sub(p1, across), along(p1, way, size / 2 / Math.tan(Math.PI / 6))]
}

/** An arrow head with its tip at `p1`: base left, base right, tip. */
export function getArrowTriangle(p1: Point, p2: Point, size: number): [Point, Point, Point] {
  const way = direction(p1, p2)
  const base = along(p1, way, size)
  const across = mul(leftNormal(way), size / 8)
  return [add(base, across), sub(base, across), { x: p1.x, y: p1.y }]
}

const UP: Point = { x: 0, y: 1 }

/** A square beyond the end of the lead. */
export function calcRectStartSymbol(p1: Point, p2: Point, size: number): { center: Point; lines: LineModel[] } {
  const way = samePoint(p1, p2) ? UP : direction(p1, p2)
  const across = mul(leftNormal(way), size / 2)
  const far = along(p2, way, size)
  const corners = [add(p2, across), sub(p2, across), sub(far, across), add(far, across)]
  return { center: midPoint(p2, far), lines: pointsToLines(corners, true) }
}

export function calcCircleStartSymbol(p1: Point, p2: Point, size: number) {
  const center = along(p2, samePoint(p1, p2) ? UP : direction(p1, p2), size / 2)
  return { center, lines: [{ typeName: ObjectNameEnum.Circle, cx: center.x, cy: center.y, radius: size / 2 }] }
}
