import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, leftNormal, negate, sub, unit } from '#geometry/base/vec.ts'
import { distanceToSegment, footOnLine } from '#geometry/line/lineMath.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import {
  arcStroke,
  chain,
  clearOf,
  type Corner,
  leftOf,
  type OutlineArm,
  outline,
  rightOf,
  STUB,
  type Stroke,
  sidesMeet,
  wall,
} from '#plugins/shared/fittings/outline.ts'

/** Stored as they stand. */
export const AirDuctTeeStyleEnum = { normal: 'normal', T: 'T', Y: 'Y', miterR: 'miterR', ordinary: 'ordinary' } as const
export type AirDuctTeeStyle = keyof typeof AirDuctTeeStyleEnum

/** The inlet, the outlet that runs straight on, and the branch. */
export interface TeePoints {
  p1: Point
  p2: Point
  p3: Point
}
interface Stretch {
  start: Point
  end: Point
  width: number
}

const angleBetween = (v: Point, w: Point): number => Math.abs(Math.atan2(cross(v, w), dot(v, w)))

/** Of the arc between the inlet and the branch. */
const innerRadius = ([inlet, , branch]: readonly Arm[]): number => Math.min(inlet.width, branch.width) / 2

/** How far each mouth is from the centre; nothing when the main duct isn't straight. */
export function teeReaches(arms: readonly Arm[], style: string, stub = STUB): [number, number, number] | undefined {
  const [inlet, outlet, branch] = arms
  if (dot(inlet.way, outlet.way) > 1e-4 - 1 || Math.abs(cross(inlet.way, branch.way)) < 1e-2) return undefined
  const clear = arms.map((_, port) => clearOf(arms, port, stub)) as [number, number, number]
  const [a, b, c] = arms.map(({ width }) => width)
  const atLeast = (...reaches: number[]) => reaches.map((reach, i) => Math.max(reach, clear[i])) as typeof clear
  switch (style) {
    case AirDuctTeeStyleEnum.T:
      return atLeast(c + stub, c + stub, (a + c) / 2 + stub)
    case AirDuctTeeStyleEnum.miterR:
      return atLeast(a / 2 + 3 * stub, b / 2 + 2 * stub, c / 2 + 4 * stub)
    case AirDuctTeeStyleEnum.Y:
    case AirDuctTeeStyleEnum.ordinary:
      return clear
    default: {
      const bend = innerRadius(arms) / Math.tan(angleBetween(inlet.way, branch.way) / 2)
      const reaches = atLeast((a + c) / 2 + stub, b, Math.max(a, b) + stub)
      return [Math.max(reaches[0], clear[0] + bend), reaches[1], Math.max(reaches[2], clear[2] + bend)]
    }
  }
}

/** Of a tee that stands alone: its main duct runs to the right, its branch upwards. No mouth lies beside another one. */
export function getPointsByType(style: string, center: Point, [a, b, c]: readonly number[], stub = STUB): TeePoints {
  const arms = [
    { way: { x: -1, y: 0 }, width: a },
    { way: { x: 1, y: 0 }, width: b },
    { way: { x: 0, y: 1 }, width: c },
  ]
  const usual =
    style === AirDuctTeeStyleEnum.normal
      ? [(a + c) / 2 + stub, b, Math.max(a, b) + stub]
      : [c + stub, c + stub, (a + c) / 2 + stub]
  const [p1, p2, p3] = arms.map(({ way }, port) => along(center, way, Math.max(usual[port], clearOf(arms, port, stub))))
  return { p1, p2, p3 }
}

/** Of one where a branch leaves a duct; nothing where they are parallel. */
export function getTeeFromTwoAirDuctALLStyle(
  main: Stretch,
  branch: Stretch,
  style: string,
  center: Point,
): TeePoints | undefined {
  const far = distance(branch.start, center) > distance(branch.end, center) ? branch.start : branch.end
  const back = unit(sub(main.start, main.end))
  const arms = [
    { way: back, width: main.width },
    { way: negate(back), width: main.width },
    { way: unit(sub(far, center)), width: branch.width },
  ]
  const reaches = teeReaches(arms, style)
  if (!reaches) return undefined
  const [p1, p2, p3] = arms.map(({ way }, i) => along(center, way, reaches[i]))
  return { p1, p2, p3 }
}

/** Of two points the first that lies on the same side of the centre, along them, as a third one. */
export function getSmallSidePoint(center: Point, sidePoint: Point, points: readonly [Point, Point]): Point | undefined {
  const way = sub(points[1], points[0])
  const side = (point: Point) => Math.sign(dot(sub(point, center), way))
  return points.find((point) => side(point) === side(sidePoint))
}

export const getMinDistanceline = <L extends { p1: Point; p2: Point }>(
  point: Point,
  lines: readonly L[],
): L | undefined => {
  const lengths = lines.map(({ p1, p2 }) => distanceToSegment(p1, p2, point))
  return lines[lengths.indexOf(Math.min(...lengths))]
}

const [INLET, OUTLET, BRANCH] = [0, 1, 2]

/** From the branch round the bend that leads into it, down to the side of the outlet. */
function bladeWall(a: OutlineArm, b: OutlineArm, arms: readonly OutlineArm[]): Stroke[] {
  const [inlet, outlet, branch] = arms
  const isFirst = a === branch
  const sharp = wall(a, b, 'sharp')
  // The inner corner lies on the other side of the branch.
  const inner = isFirst ? sidesMeet(inlet, branch) : sidesMeet(branch, inlet)
  if (!inner) return sharp
  const radius = innerRadius(arms)
  const tangent = radius / Math.tan(angleBetween(inlet.way, branch.way) / 2)
  const touch = along(inner.place, branch.way, tangent)
  const [own, its] = isFirst ? [leftOf(branch), rightOf(outlet)] : [rightOf(branch), leftOf(outlet)]
  // Towards the inlet.
  const across = isFirst ? negate(leftNormal(branch.way)) : leftNormal(branch.way)
  const center = along(touch, across, radius)
  const outer = radius + branch.width
  const from = along(center, across, -outer)
  // A branch that leans towards the outlet meets it before it could bend.
  const corner = sidesMeet(a, b)
  if (corner && dot(sub(from, corner.place), branch.way) < 0) return sharp
  const foot = footOnLine(its, along(its, outlet.way, 1), center)
  const height = distance(center, foot)
  if (height >= outer) return sharp
  const to = along(foot, outlet.way, Math.sqrt(outer * outer - height * height))
  if (dot(sub(its, to), outlet.way) < 0) return sharp
  const isSweep = cross(sub(from, center), sub(to, center)) < 0
  return [...chain(own, from), arcStroke(from, to, outer, isSweep), ...chain(to, its)]
}

/** The walls of a tee. */
export function teeWalls(arms: readonly OutlineArm[], style: string): Stroke[] {
  const isAtInlet = (a: number, b: number) => (a === INLET || b === INLET) && (a === BRANCH || b === BRANCH)
  const isAtOutlet = (a: number, b: number) => (a === OUTLET || b === OUTLET) && (a === BRANCH || b === BRANCH)
  switch (style) {
    case AirDuctTeeStyleEnum.T:
      return outline(arms, 'sharp')
    case AirDuctTeeStyleEnum.Y:
      return outline(arms, 'cut')
    case AirDuctTeeStyleEnum.miterR:
      return outline(arms, (a, b) => (isAtInlet(a, b) ? 'cut' : 'sharp'))
    case AirDuctTeeStyleEnum.ordinary:
      return [...outline(arms, 'sharp'), ...seam(arms, BRANCH)]
    default:
      return outline(arms, (a, b): Corner | Stroke[] =>
        isAtOutlet(a, b) ? bladeWall(arms[a], arms[b], arms) : innerRadius(arms),
      )
  }
}

/** Where a round branch is set onto the main duct. */
export function seam(arms: readonly OutlineArm[], port: number): Stroke[] {
  const own = arms[port]
  const corners = arms.flatMap((other, i) => {
    if (i === port) return []
    const isNext = cross(own.way, other.way) > 0
    return (isNext ? sidesMeet(own, other) : sidesMeet(other, own))?.place ?? []
  })
  return chain(...corners.slice(0, 2))
}
