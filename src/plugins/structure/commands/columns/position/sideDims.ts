import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, along, cross, distance, distinct, dot, leftNormal, rotateVector, side, sub } from '#geometry/base/vec.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import {
  direction,
  footOnLine,
  footRatio,
  linesCrossing,
  nearestOnSegment,
  type TwoPoints,
} from '#geometry/line/lineMath.ts'

import { farthestOnArcs } from '../columnTest.ts'

/** What is measured along the sides of a column. */

/** The points of one side from its first corner to its last. */
export type SideChain = Point[]

const QUARTER = Math.PI / 2
const fromQuarter = (angle: number) => angle - Math.round(angle / QUARTER) * QUARTER
const sides = <T>(ring: readonly T[]): [T, T][] => ring.map((point, i) => [point, ring[(i + 1) % ring.length]])

/** Sides as long as each other differ by less. */
const ALIKE = 1e-6

/**
 * The rectangle round a column, along its longest side, and of equal ones that which runs most along or across an axis:
 * counter-clockwise from the corner that is lowest on the left. Round ends reach beyond the corners.
 */
export function rectangleAround(
  points: readonly Point[],
  items: readonly PolylineItem[] = [],
  axis: Point = { x: 1, y: 0 },
): Point[] {
  const [origin] = points
  const lengths = sides(points).map((ends) => distance(...ends))
  const longest = Math.max(...lengths) * (1 - ALIKE)
  const slopes = sides(points).flatMap((ends, i) => (lengths[i] > longest ? directionAngle(...ends) : []))
  const main = directionAngle({ x: 0, y: 0 }, axis)
  const away = (slope: number) => Math.abs(fromQuarter(slope - main))
  const angle = fromQuarter(slopes.sort((a, b) => away(a) - away(b))[0] ?? 0)
  const ways = [0, QUARTER].map((turn) => rotateVector({ x: 1, y: 0 }, angle + turn))
  const ends = ways.flatMap((way) => farthestOnArcs(items, way))
  const { minX, minY, maxX, maxY } = getBboxFromPoints(
    [...points, ...ends].map((point) => rotateVector(sub(point, origin), -angle)),
  )
  const corners = [
    { x: minX, y: minY },
    { x: maxX, y: minY },
    { x: maxX, y: maxY },
    { x: minX, y: maxY },
  ]
  return corners.map((corner) => add(origin, rotateVector(corner, angle)))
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

/** Units of the drawing: less than that is rounding, at any distance from the origin. */
const SAME = 1e-3
/** Each value, or the one before it that is the same. */
function alike(values: readonly number[]): (value: number) => number {
  const kept: number[] = []
  for (const value of values.toSorted((a, b) => a - b))
    if (!kept.length || value - kept[kept.length - 1] > SAME) kept.push(value)
  return (value) => kept.findLast((one) => one <= value) ?? value
}

/** Both ends of each side of the rectangle, and the corners of the column that are seen from there, or all of them. */
export function getSideDims(
  polygon: readonly Point[],
  rectangle: readonly Point[],
  pointToPoint: boolean,
): SideChain[] {
  return sides(rectangle).map(([from, to]) => {
    const angle = directionAngle(from, to)
    // Corners that stand above each other have the same place, however the column is turned.
    const turned = polygon.map((point) => rotateVector(sub(point, from), -angle))
    const end = distance(from, to)
    const placeOf = alike([...turned.map(({ x }) => x), 0, end])
    const outline = turned.map(({ x, y }) => ({ x: placeOf(x), y }))
    const seen = pointToPoint ? outline : outline.filter((vertex) => hasOneIntersectedCountPt(outline, vertex))
    const places = new Set([...seen.map(({ x }) => x), placeOf(0), placeOf(end)])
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
    if (way && Math.abs(cross(way, direction(start, end))) < SQUARE) return chain
    const ratio = footRatio(start, end, point)
    if (noPosCenter && Math.abs(ratio - 0.5) * distance(start, end) < SAME) return []
    const all = distinct([...chain, footOnLine(start, end, point)], SAME)
    return all.sort((a, b) => footRatio(start, end, a) - footRatio(start, end, b))
  })
}

/** Half a degree, as the cosine of what is square: axes are often drawn a little askew. */
const SQUARE = 0.01
const isSquare = (a: Point, b: Point) => Math.abs(dot(a, b)) < SQUARE

export type Axis = TwoPoints & { way: Point }

export const calcAxis = (axes: readonly TwoPoints[]): Axis[] =>
  axes.map((axis) => ({ ...axis, way: direction(axis.p1, axis.p2) }))

/** So far beyond its end an axis still runs by a column, in millimetres. */
const BEYOND = 1000

/** The nearest that runs by a place. One that ends before it only counts where there is no other: then as if it went on. */
function axisBy(axes: readonly Axis[], place: Point): Axis | undefined {
  const measured = axes.map((axis) => {
    const foot = footOnLine(axis.p1, axis.p2, place)
    const beyond = distance(nearestOnSegment(axis.p1, axis.p2, place), foot)
    return { axis, away: distance(foot, place), isBy: beyond < BEYOND }
  })
  const [best] = measured.sort((a, b) => Number(b.isBy) - Number(a.isBy) || a.away - b.away)
  return best?.axis
}

const nearest = (points: readonly Point[], to: Point): Point | undefined =>
  points.toSorted((a, b) => distance(a, to) - distance(b, to))[0]

/** Where two axes cross that run by a column, one of them along `way`. */
function crossingAt(axes: readonly Axis[], center: Point, way: Point): Point | undefined {
  const one = axisBy(
    axes.filter((axis) => isSquare(axis.way, leftNormal(way))),
    center,
  )
  const other =
    one &&
    axisBy(
      axes.filter((axis) => isSquare(axis.way, one.way)),
      center,
    )
  return other && linesCrossing(one.p1, one.p2, other.p1, other.p2)
}

/**
 * Where the axes cross that run by a column with a side along `side`, else the foot on the nearest axis. Axes that are
 * slanted to the column say nothing, unless there are no others.
 */
export function axisPointFor(axes: readonly Axis[], center: Point, side: Point): AxisPoint | undefined {
  const along = axes.filter(({ way }) => isSquare(way, side) || isSquare(way, leftNormal(side)))
  const crossing = crossingAt(along, center, side)
  if (crossing) return { point: crossing }
  const best = axisBy(along, center)
  if (best) return { point: footOnLine(best.p1, best.p2, center), way: best.way }
  const slanted = axisBy(axes, center)
  const point = slanted && crossingAt(axes, center, slanted.way)
  return point && { point }
}

/** The way of the nearest axis: round columns have no sides of their own. */
export const wayNear = (axes: readonly Axis[], place: Point): Point | undefined => axisBy(axes, place)?.way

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
    .map((normal, index) => ({ index, turn: Math.round(turn(normal) * 1e6) }))
    .sort((a, b) => a.turn - b.turn)
    .slice(0, count)
    .map(({ index }) => index)
}
