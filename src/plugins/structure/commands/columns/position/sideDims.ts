import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, distinct, dot, rotateVector, side, sub } from '#geometry/base/vec.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import {
  direction,
  footOnLine,
  footRatio,
  linesCrossing,
  nearestOnSegment,
  type TwoPoints,
} from '#geometry/line/lineMath.ts'

/** What is measured along the sides of a column. */

/** The points of one side from its first corner to its last. */
export type SideChain = Point[]

const QUARTER = Math.PI / 2
const sides = <T>(ring: readonly T[]): [T, T][] => ring.map((point, i) => [point, ring[(i + 1) % ring.length]])

/** The rectangle round a column, along its longest side: counter-clockwise from the corner that is lowest on the left. */
export function rectangleAround(points: readonly Point[]): Point[] {
  const [longest] = sides(points).sort(([a, b], [c, d]) => distance(c, d) - distance(a, b))
  const slope = longest ? directionAngle(...longest) : 0
  const angle = slope - Math.round(slope / QUARTER) * QUARTER
  const { minX, minY, maxX, maxY } = getBboxFromPoints(points.map((point) => rotateVector(point, -angle)))
  const corners = [
    { x: minX, y: minY },
    { x: maxX, y: minY },
    { x: maxX, y: maxY },
    { x: minX, y: maxY },
  ]
  return corners.map((corner) => rotateVector(corner, angle))
}

/** On the right of each side: outwards where the corners run counter-clockwise. */
export const getPerpendicularVecs = (rectangle: readonly Point[]): Point[] =>
  sides(rectangle).map(([a, b]) => {
    const { x, y } = direction(a, b)
    return { x: y, y: -x }
  })

/** Whether two segments cross, or an end of one lies on the other. */
export function isSegmentIntersect([a, b]: readonly [Point, Point], [c, d]: readonly [Point, Point]): boolean {
  const [ofC, ofD, ofA, ofB] = [side(a, b, c), side(a, b, d), side(c, d, a), side(c, d, b)]
  if (ofC * ofD < 0 && ofA * ofB < 0) return true
  const lies = (turn: number, point: Point, from: Point, to: Point) =>
    turn === 0 && dot(sub(from, point), sub(to, point)) <= 0
  return lies(ofC, c, a, b) || lies(ofD, d, a, b) || lies(ofA, a, c, d) || lies(ofB, b, c, d)
}

/** Whether a corner is seen from below. The outline lies above the level of 0. */
export function hasOneIntersectedCountPt(polygon: readonly Point[], vertex: Point): boolean {
  const sight = [vertex, { x: vertex.x, y: -1 }] as const
  const isOver = (a: Point, b: Point) => Math.min(a.x, b.x) < vertex.x && vertex.x < Math.max(a.x, b.x)
  return !sides(polygon).some((edge) => isOver(...edge) && isSegmentIntersect(edge, sight))
}

const ROUNDED = 1e8
const rounded = (value: number) => Math.round(value * ROUNDED) / ROUNDED

/** Both ends of each side of the rectangle, and the corners of the column that are seen from there, or all of them. */
export function getSideDims(
  polygon: readonly Point[],
  rectangle: readonly Point[],
  pointToPoint: boolean,
): SideChain[] {
  return sides(rectangle).map(([from, to]) => {
    const angle = directionAngle(from, to)
    // Corners that stand above each other have the same place, however the column is turned.
    const inFrame = (point: Point): Point => {
      const { x, y } = rotateVector(sub(point, from), -angle)
      return { x: rounded(x), y: rounded(y) }
    }
    const outline = polygon.map(inFrame)
    const seen = pointToPoint ? outline : outline.filter((vertex) => hasOneIntersectedCountPt(outline, vertex))
    const places = new Set([...seen.map(({ x }) => x), 0, inFrame(to).x])
    const way = direction(from, to)
    return [...places].sort((a, b) => a - b).map((x) => along(from, way, x))
  })
}

/** A point of the axes, and the one direction in which it says something; without it in both. */
export interface AxisPoint {
  point: Point
  /** Of the only axis there is. */
  way?: Point
}

/** Puts the place of the axes into the chain of every side that they cross. */
export function insertProjectPtToDims(
  chains: readonly SideChain[],
  { point, way }: AxisPoint,
  noPosCenter: boolean,
): SideChain[] {
  return chains.map((chain) => {
    const [start, end] = [chain[0], chain[chain.length - 1]]
    if (way && Math.abs(cross(way, direction(start, end))) < 1e-6) return chain
    const ratio = footRatio(start, end, point)
    if (noPosCenter && Math.abs(ratio - 0.5) * distance(start, end) < 1e-6) return []
    const all = distinct([...chain, footOnLine(start, end, point)], 1e-6)
    return all.sort((a, b) => footRatio(start, end, a) - footRatio(start, end, b))
  })
}

export interface Axes {
  horizontal: TwoPoints[]
  vertical: TwoPoints[]
  points: Point[]
}

/** Level and upright axes with their crossings; slanted ones say nothing. */
export function calcAxis(lines: readonly TwoPoints[]): Axes {
  const isUpright = ({ p1, p2 }: TwoPoints) => Math.abs(p1.x - p2.x) < 1e-6
  const vertical = lines.filter(isUpright)
  const horizontal = lines.filter((line) => !isUpright(line) && Math.abs(line.p1.y - line.p2.y) < 1e-6)
  const points = horizontal.flatMap((h) => vertical.flatMap((v) => linesCrossing(h.p1, h.p2, v.p1, v.p2) ?? []))
  return { horizontal, vertical, points }
}

const nearest = (points: readonly Point[], to: Point): Point | undefined =>
  points.toSorted((a, b) => distance(a, to) - distance(b, to))[0]

/** The crossing nearest to a column, else the foot on the nearest axis. */
export function axisPointFor({ horizontal, vertical, points }: Axes, center: Point): AxisPoint | undefined {
  const crossing = nearest(points, center)
  if (crossing) return { point: crossing }
  const feet = [...horizontal, ...vertical].map(({ p1, p2 }) => ({
    point: footOnLine(p1, p2, center),
    way: direction(p1, p2),
    away: distance(nearestOnSegment(p1, p2, center), center),
  }))
  const [best] = feet.sort((a, b) => a.away - b.away)
  return best && { point: best.point, way: best.way }
}

const SAME = 1e-3

/** The corner of a column from which a point on one of its sides comes: of those above each other the nearest. */
export function cornerAt(point: Point, way: Point, corners: readonly Point[]): Point | undefined {
  const above = corners.filter((corner) => Math.abs(dot(sub(corner, point), way)) < SAME)
  return nearest(above, point)
}

/** Where an axis runs across a side through the point that the axes say, or ends before it. */
export function axisPlace({ p1, p2 }: TwoPoints, way: Point, { point }: AxisPoint): Point | undefined {
  const isAcross = Math.abs(dot(direction(p1, p2), way)) < 0.5
  return isAcross && distance(footOnLine(p1, p2, point), point) < SAME ? nearestOnSegment(p1, p2, point) : undefined
}

/** The sides that face the pointer most, which is seen from the middle of the column. */
export function calcDirNums(normals: readonly Point[], pointer: Point, count: number): number[] {
  const turn = (normal: Point) => Math.abs(Math.atan2(cross(normal, pointer), dot(normal, pointer)))
  return normals
    .map((normal, index) => ({ index, turn: rounded(turn(normal)) }))
    .sort((a, b) => a.turn - b.turn)
    .slice(0, count)
    .map(({ index }) => index)
}
