import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, cross, distance, dot, leftNormal, midPoint, negate, sub, unit } from '#geometry/base/vec.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import { arcStroke, chain, STUB, type Stroke } from '#plugins/shared/fittings/outline.ts'
import { ZigZagStyleEnum } from './zigZagStyles.ts'

/** The straight piece at each end of an offset bend in the model: as long as before elbows. */
export const extendDist = STUB

/** Of a bend as it is stored: five points with two centres, or four sections of two points each. */
export interface ZigZagShape {
  style: string
  points: readonly Point[]
  centers?: readonly Point[]
  /** The width of its ducts. */
  diameter: number
}

export interface ZigZagStrokes {
  walls: Stroke[]
  middles: Stroke[]
}

export const isDoubleArc = (style: string): boolean => style === ZigZagStyleEnum.dbArc

/** The middle of its first end, of both places where it turns, and of its last end. */
export function middlesOf({ style, points: p }: ZigZagShape): [Point, Point, Point, Point] {
  if (isDoubleArc(style)) return [p[0], p[1], p[3], p[4]]
  return [0, 2, 4, 6].map((i) => midPoint(p[i], p[i + 1])) as [Point, Point, Point, Point]
}

/** Across the bend on a line from the centre of an arc, the inner one first. */
const across = (center: Point, point: Point, width: number): [Point, Point] => {
  const out = unit(sub(point, center))
  return [along(point, out, -width / 2), along(point, out, width / 2)]
}

const arc = (center: Point, from: Point, to: Point, isSweep: boolean): Stroke =>
  arcStroke(from, to, distance(center, from), isSweep)

/** A bend as it is drawn. Its two arcs turn opposite ways. */
export function zigZagStrokes({ style, points, centers = [], diameter }: ZigZagShape): ZigZagStrokes {
  if (!isDoubleArc(style) || centers.length < 2) {
    const [a, b, c, d, e, f, g, h] = points
    if (!h) return { walls: [], middles: [] }
    return { walls: chain(a, b, d, f, h, g, e, c, a), middles: chain(...middlesOf({ style, points, diameter })) }
  }
  const [p0, p1, p2, p3, p4] = points
  const [first, second] = centers
  const isSweep = cross(sub(p1, first), sub(p2, first)) < 0
  const [f, s, t] = [across(first, p1, diameter), across(first, p2, diameter), across(second, p3, diameter)]
  const [lead, tail] = [sub(p0, p1), sub(p4, p3)]
  return {
    walls: [
      ...chain(f[0], add(f[0], lead), add(f[1], lead), f[1]),
      ...chain(t[0], add(t[0], tail), add(t[1], tail), t[1]),
      ...[arc(first, f[0], s[0], isSweep), arc(first, f[1], s[1], isSweep)],
      // What lies inside the first arc lies outside the second one.
      ...[arc(second, s[1], t[0], !isSweep), arc(second, s[0], t[1], !isSweep)],
    ],
    middles: [...chain(p0, p1), arc(first, p1, p2, isSweep), arc(second, p2, p3, !isSweep), ...chain(p3, p4)],
  }
}

// ----- between two ducts -----

/** How far a bend goes aside, and how: at an angle, or within a length. */
export interface ZigZagWish {
  style: string
  width: number
  /** Degrees. */
  angle?: number
  /** From end to end. */
  length?: number
  /** Of the middle of each of two elbows, in widths. */
  curvRadius?: number
  /** The straight piece at each end, where it isn't drawn in the model. */
  stub?: number
}
export interface ZigZagPlan extends ZigZagShape {
  angle: number
  /** Of two elbows: where they turn. */
  corners?: [Point, Point]
}

/**
 * Out of a duct that ends at `from` in the direction `way`, into a parallel one through `beside`. Nothing when it would
 * be narrower than its radius allows.
 */
export function layZigZag(from: Point, way: Point, beside: Point, wish: ZigZagWish): ZigZagPlan | undefined {
  const { style, width, length, curvRadius = 1, stub = extendDist } = wish
  const left = leftNormal(way)
  const offset = dot(sub(beside, from), left)
  const [side, d] = [offset < 0 ? negate(left) : left, Math.abs(offset)]
  if (d < stub / 50) return undefined
  const place = (on: number, aside: number) => along(along(from, way, on), side, aside)
  const run = length === undefined ? undefined : length - 2 * stub
  if (run !== undefined && run <= 0) return undefined

  if (isDoubleArc(style)) {
    const theta = run === undefined ? toRadian(wish.angle ?? 45) : 2 * Math.atan(d / run)
    const radius = d / (2 * (1 - Math.cos(theta)))
    // Beyond a right angle it would run back.
    if (radius < width / 2 || theta > Math.PI / 2 + 1e-9) return undefined
    const half = radius * Math.sin(theta)
    const [start, end] = [stub, stub + 2 * half]
    const points = [from, place(start, 0), place(start + half, d / 2), place(end, d), place(end + stub, d)]
    const centers = [place(start, radius), place(end, d - radius)]
    return { style, points, centers, diameter: width, angle: (theta * 180) / Math.PI }
  }

  const radius = width * curvRadius
  const isBent = style === ZigZagStyleEnum.twoElbows
  const angleFor = (on: number) => (isBent ? elbowsAngle(on, d, radius) : Math.atan2(d, on))
  const theta = run === undefined ? toRadian(wish.angle ?? 45) : angleFor(run)
  if (!theta) return undefined
  const slant = d / Math.tan(theta)
  if (isBent) {
    const tangent = radius * Math.tan(theta / 2) + stub
    // Between the elbows some duct has to be left.
    if (d / Math.sin(theta) - 2 * tangent < 1) return undefined
    const corners: [Point, Point] = [place(tangent, 0), place(tangent + slant, d)]
    const points = [from, ...corners, place(2 * tangent + slant, d)]
    return { style, points, diameter: width, angle: (theta * 180) / Math.PI, corners }
  }
  const middles = [from, place(stub, 0), place(stub + slant, d), place(2 * stub + slant, d)]
  const points = middles.flatMap((point) => [along(point, left, width / 2), along(point, left, -width / 2)])
  return { style, points, diameter: width, angle: (theta * 180) / Math.PI }
}

/**
 * By how much two elbows turn that lead `aside` within a length. With t, the tangent of half the angle, both bends take
 * 2·radius·t of it and the piece between their corners aside·(1 − t²) / 2t. Nothing where the length is too short.
 */
function elbowsAngle(on: number, aside: number, radius: number): number | undefined {
  const root = on ** 2 - aside * (4 * radius - aside)
  const half = root < 0 ? Number.POSITIVE_INFINITY : aside / (on + Math.sqrt(root))
  return half > 1 + 1e-9 ? undefined : 2 * Math.atan(half)
}

/** Small ones, to choose from. */
export function zigZagSample(style: string): ZigZagShape {
  return layZigZag(
    { x: -400, y: -200 },
    { x: 1, y: 0 },
    { x: 0, y: 250 },
    { style, width: 300, angle: 50 },
  ) as ZigZagPlan
}

/** Its length along the ducts. */
export function getZigZagLength(shape: ZigZagShape): number {
  const [first, turn, , last] = middlesOf(shape)
  return distance(first, footOnLine(first, turn, last))
}
