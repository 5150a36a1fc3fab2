import { directionAngle, TWO_PI } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, leftNormal, pointTowards, sub, unit } from '#geometry/base/vec.ts'
import { linesCrossing } from '#geometry/line/lineMath.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import { arcStroke, chain, type OutlineArm, outline, STUB, type Stroke } from '#plugins/shared/fittings/outline.ts'

/** Stored as they stand. */
export const AirDuctElbowStyleEnum = {
  arc: '内外圆弧',
  arcGuide: '内弧线导流',
  arcSievePlateSilencing: '内弧线筛板消声',
  withinTheArcPlateSilencing: '内弧线隔板消声',
  piecewiseFitting: '分段拟合',
} as const
export type AirDuctElbowStyle = (typeof AirDuctElbowStyleEnum)[keyof typeof AirDuctElbowStyleEnum]

/** Between two directions, from 0 to a half turn. */
const angleBetween = (v: Point, w: Point): number => Math.abs(Math.atan2(cross(v, w), dot(v, w)))

/** From the corner to where a bend touches the middle of its ducts. */
const tangentLength = (angle: number, radius: number): number => Math.abs(radius / Math.tan(angle / 2))

/**
 * The mouths of an elbow between two ducts, the first of which comes from `firstStart` and the second of which goes on to
 * `secondEnd`. Where one runs back along the other they are infinite.
 */
export function buildElbowEndPoints(
  corner: Point,
  firstStart: Point,
  secondEnd: Point,
  width: number,
  curvatureRadius = 1,
): [Point, Point] {
  const ways = [firstStart, secondEnd].map((point) => unit(sub(point, corner)))
  const reach = tangentLength(angleBetween(ways[0], ways[1]), width * (curvatureRadius || 1)) + STUB
  return [along(corner, ways[0], reach), along(corner, ways[1], reach)]
}

/** Nothing where the ducts go straight on, or back. */
export function elbowReaches(arms: readonly Arm[], curvatureRadius: number, stub = STUB): number[] | undefined {
  const [a, b] = arms
  if (Math.abs(cross(a.way, b.way)) < 1e-3) return undefined
  const reach = bendReach(arms, curvatureRadius) + stub
  return [reach, reach]
}

const bendReach = ([a, b]: readonly Arm[], curvatureRadius: number): number =>
  tangentLength(angleBetween(a.way, b.way), Math.max(a.width, b.width) * (curvatureRadius || 1))

/** What its bend leaves before the mouths of an elbow, wherever it was built: it may have come from a sheet. */
export function elbowStub(center: Point, arms: readonly OutlineArm[], curvatureRadius: number): number {
  const rest = distance(center, arms[0].point) - bendReach(arms, curvatureRadius)
  return rest > 0 && rest < STUB ? rest : STUB
}

/** Of an arc that touches two lines which meet at `corner`. */
export function _getArcRadius(start: Point, end: Point, corner: Point): number {
  const angle = angleBetween(sub(start, corner), sub(end, corner))
  return Math.max(distance(start, corner), distance(end, corner)) * Math.tan(angle / 2)
}

const isRightTurn = (first: Point, corner: Point, second: Point) => cross(sub(corner, first), sub(second, corner)) < 0

/** Its middle: a straight piece, the bend and a straight piece. */
export function _getElbowMidLine(
  first: Point,
  second: Point,
  { position }: { position: Point },
  radius: number,
  stub = STUB,
): Stroke[] {
  const [start, end] = [first, second].map((point) => pointTowards(point, position, stub))
  const bend = arcStroke(start, end, radius, isRightTurn(first, position, second))
  return [...chain(first, start), bend, ...chain(end, second)]
}

/** The bend between the straight pieces before its mouths. */
interface Bend {
  center: Point
  radius: number
  /** How wide it is. */
  width: number
  /** From the centre to its beginning. */
  from: Point
  /** Radians, to the left for positive ones. */
  sweep: number
}

function bendOf([a, b]: readonly OutlineArm[], stub: number): Bend | undefined {
  const [start, end] = [a, b].map(({ point, way }) => along(point, way, -stub))
  const center = linesCrossing(start, along(start, leftNormal(a.way), 1), end, along(end, leftNormal(b.way), 1))
  if (!center) return undefined
  const from = sub(start, center)
  const turn = directionAngle(center, end) - directionAngle(center, start)
  const sweep = turn > Math.PI ? turn - TWO_PI : turn < -Math.PI ? turn + TWO_PI : turn
  return { center, radius: distance(center, start), width: Math.min(a.width, b.width), from: unit(from), sweep }
}

const turned = ({ x, y }: Point, angle: number): Point => {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return { x: x * cos - y * sin, y: x * sin + y * cos }
}

/** An arc beside the middle of the bend, by a share of its width, between two shares of its length. */
function within({ center, radius, width, from, sweep }: Bend, aside: number, begin = 0, end = 1): Stroke {
  const own = radius + aside * width
  const [start, stop] = [begin, end].map((share) => along(center, turned(from, sweep * share), own))
  return arcStroke(start, stop, own, sweep < 0)
}

/** Of five straight pieces, the outer two half as long as the others. */
const PIECES = 4

function pieces([a, b]: readonly OutlineArm[], bend: Bend): Stroke[] {
  const { center, radius, from, sweep } = bend
  const step = sweep / PIECES
  const seams = Array.from({ length: PIECES }, (_, i) => turned(from, step * (i + 0.5)))
  // From the width of the one duct to that of the other.
  const halves = seams.map((_, i) => (a.width + ((b.width - a.width) * (i + 0.5)) / PIECES) / 2)
  const side = (sign: number) =>
    seams.map((way, i) => along(center, way, (radius + sign * halves[i]) / Math.cos(step / 2)))
  /** Which end of a mouth lies outside. */
  const ends = ({ point, way, width }: OutlineArm) => {
    const across = leftNormal(way)
    const outwards = dot(across, sub(point, center)) > 0 ? width / 2 : -width / 2
    return [along(point, across, outwards), along(point, across, -outwards)]
  }
  const [outer, inner] = [side(1), side(-1)]
  const [first, last] = [ends(a), ends(b)]
  return [
    ...chain(first[0], ...outer, last[0]),
    ...chain(first[1], ...inner, last[1]),
    ...outer.flatMap((point, i) => chain(point, inner[i])),
  ]
}

/** Dashes as long as the holes of a plate are apart. */
const DASH_SCALE = 4
const dashed = (stroke: Stroke, stub: number): Stroke => ({
  ...{ ...stroke, lineType: 'DASHED', lineTypeScale: (DASH_SCALE * stub) / STUB },
})

export const bendRadius = (arms: readonly OutlineArm[], stub = STUB): number => bendOf(arms, stub)?.radius ?? 0

/** The walls of an elbow and what is built into it. */
export function elbowWalls(arms: readonly OutlineArm[], style: string, stub = STUB): Stroke[] {
  const walls = outline(arms, { stub })
  const bend = bendOf(arms, stub)
  if (!bend) return walls
  switch (style) {
    case AirDuctElbowStyleEnum.arcGuide:
      return [...walls, within(bend, 1 / 6), within(bend, -1 / 6)]
    case AirDuctElbowStyleEnum.arcSievePlateSilencing:
      return [...walls, ...[0.4, -0.4].map((aside) => dashed(within(bend, aside), stub))]
    case AirDuctElbowStyleEnum.withinTheArcPlateSilencing:
      return [...walls, ...[0.25, 0, -0.25].map((aside) => within(bend, aside, 0.15, 0.85))]
    case AirDuctElbowStyleEnum.piecewiseFitting:
      return pieces(arms, bend)
    default:
      return walls
  }
}
