import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, dot, leftNormal, length, sub, unit } from '#geometry/base/vec.ts'
import { crossAlong, crossingPoint } from '#geometry/line/lineMath.ts'
import { SCALE, scaleIn } from '../placing/scaleIn.ts'
import type { Arm } from './contacts.ts'

/** What fittings are drawn with: plain records of lines and arcs. */
export type Stroke = TemplateRecord

export const lineStroke = (from: Point, to: Point): Stroke => ({
  typeName: ObjectNameEnum.Line,
  ...{ x1: from.x, y1: from.y, x2: to.x, y2: to.y },
})
export const arcStroke = (start: Point, end: Point, radius: number, isSweep: boolean): Stroke => ({
  typeName: ObjectNameEnum.Arc,
  ...{ start, end, radius, isLargeArc: false, isSweep },
})
/** Without those that have no length. */
export const chain = (...points: readonly Point[]): Stroke[] =>
  points.slice(1).flatMap((to, i) => (length(sub(to, points[i])) > 1e-6 ? lineStroke(points[i], to) : []))

/** An arm with the middle of its mouth. */
export interface OutlineArm extends Arm {
  point: Point
}

/**
 * How two sides meet: in an arc of a radius, or as large as there is room between straight pieces; in a corner, or cut off
 * half way.
 */
export type Corner = { stub: number } | 'sharp' | 'cut' | number

/** The straight piece before each mouth, in the model. */
export const STUB = 50
/** The same in the space `parentId`: on a sheet runs are drawn as small as on paper. */
export const stubIn = (parentId: string | undefined, drawing: DbDrawing): number =>
  (STUB * scaleIn(parentId, drawing)) / SCALE

const isInLine = (a: Arm, b: Arm) => Math.abs(cross(a.way, b.way)) < 1e-4

/** The end of a mouth on the left, looking out of it, and on the right. */
export const leftOf = ({ point, way, width }: OutlineArm): Point => along(point, leftNormal(way), width / 2)
export const rightOf = ({ point, way, width }: OutlineArm): Point => along(point, leftNormal(way), -width / 2)

export interface Meeting {
  place: Point
  /** How far it lies behind each mouth. */
  reaches: [number, number]
}

/** Where the left side of an arm meets the right side of the next one counter-clockwise. */
export function sidesMeet(a: OutlineArm, b: OutlineArm): Meeting | undefined {
  const [from, to] = [leftOf(a), rightOf(b)]
  const hit = isInLine(a, b) ? undefined : crossAlong(from, a.way, to, b.way)
  if (!hit) return undefined
  const place = crossingPoint(from, a.way, to, b.way, hit.t)
  return { place, reaches: [-hit.t, -hit.u] }
}

/** The wall from the left end of one mouth to the right end of the next one. */
export function wall(a: OutlineArm, b: OutlineArm, corner: Corner): Stroke[] {
  const [from, to] = [leftOf(a), rightOf(b)]
  const met = sidesMeet(a, b)
  if (!met || Math.min(...met.reaches) < 0) return chain(from, to)
  const { place, reaches } = met
  if (corner === 'sharp') return chain(from, place, to)
  const half = Math.abs(Math.atan2(cross(a.way, b.way), dot(a.way, b.way))) / 2
  const room = Math.min(...reaches)
  const cut = corner === 'cut' ? reaches.map((reach) => reach / 2) : undefined
  const stub = typeof corner === 'object' ? corner.stub : 0
  const tangent = typeof corner === 'number' ? Math.min(corner / Math.tan(half), room) : Math.max(room - stub, 0)
  const [start, end] = [a, b].map(({ way }, i) => along(place, way, cut ? cut[i] : tangent))
  const radius = tangent * Math.tan(half)
  const middle = cut || radius < 1e-6 ? chain(start, end) : [arcStroke(start, end, radius, cross(a.way, b.way) > 0)]
  return [...chain(from, start), ...middle, ...chain(end, to)]
}

/**
 * The walls between the mouths of a fitting. How two arms meet may be said for each pair of neighbours, by their places in
 * the list, or their wall is given.
 */
export function outline(
  arms: readonly OutlineArm[],
  corner: Corner | ((a: number, b: number) => Corner | Stroke[]),
): Stroke[] {
  const angle = ({ way }: Arm) => directionAngle({ x: 0, y: 0 }, way)
  const order = arms.map((_, i) => i).sort((a, b) => angle(arms[a]) - angle(arms[b]))
  return order.flatMap((a, i) => {
    const b = order[(i + 1) % order.length]
    const own = typeof corner === 'function' ? corner(a, b) : corner
    return Array.isArray(own) ? own : wall(arms[a], arms[b], own)
  })
}

/** Across a mouth. */
export const endLine = (arm: OutlineArm): Stroke => lineStroke(rightOf(arm), leftOf(arm))

export const armsAround = (center: Point, ends: readonly { point: Point; width?: number }[]): OutlineArm[] =>
  ends.map(({ point, width = 0 }) => ({ point, width, way: unit(sub(point, center)) }))

/** As far as the sides of an arm run beside those of its neighbours, and a little on. */
export function clearOf(arms: readonly Arm[], port: number, rest = STUB): number {
  const own = arms[port]
  const reaches = arms.flatMap((other, i) => {
    if (i === port || isInLine(own, other)) return []
    // Both from the centre, where their axes meet.
    const [sine, cosine] = [Math.abs(cross(own.way, other.way)), dot(own.way, other.way)]
    return (other.width + own.width * cosine) / (2 * sine)
  })
  return Math.max(0, ...reaches) + rest
}
