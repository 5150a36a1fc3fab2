import { sweepBetween } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, distanceSquared, dot, samePoint } from '#geometry/base/vec.ts'
import {
  type Axis,
  carrierCrossings,
  directionOf,
  type End,
  endPoint,
  isArc,
  leaving,
} from '#plugins/shared/joints/axis.ts'
import type { WallProps, WallWidthData } from '../../shared/contacts.ts'
import { equalMaterial, MaterialNameEnum } from '../../shared/materials.ts'
import { axisOf, faceOf, type Side } from './wallAxis.ts'

/** A wall as it leaves a joint. */
export interface Leg {
  wall: WallProps
  end: End
}

/** How a wall ends. */
export interface EndShape {
  left: Point
  right: Point
  /** Its material goes on in the others, so that its area reaches to the joint itself. */
  isOpen: boolean
  /** What is drawn across the wall here. */
  lines: [Point, Point][]
}

/** From the material that goes through to the one that stops at it. */
const strength: readonly string[] = Object.values(MaterialNameEnum).filter((name) => name !== MaterialNameEnum.CURTWALL)
export const rankOf = (material: string): number => {
  const rank = strength.indexOf(material)
  return rank < 0 ? strength.length : rank
}

/** Corners farther from their joint than this many widths are cut off: those of walls at a sharp angle. */
const SPIKE = 8
/** Walls whose directions differ by a smaller sine run on in one line. */
const STRAIGHT = 1e-3

type Turn = 'next' | 'previous'

interface Spoke {
  leg: Leg
  axis: Axis
  direction: Point
  angle: number
  joint: Point
}

function spokeOf(leg: Leg): Spoke {
  const axis = axisOf(leg.wall)
  const direction = leaving(axis, leg.end)
  return { leg, axis, direction, angle: directionOf(direction), joint: endPoint(axis, leg.end) }
}

/** The side of the wall that looks to the next wall counter-clockwise, or to the previous one. */
export const sideTowards = (end: End, turn: Turn): Side => ((end === 'start') === (turn === 'next') ? 'left' : 'right')

const faceTowards = ({ leg, axis }: Spoke, turn: Turn): Axis => faceOf(axis, leg.wall, sideTowards(leg.end, turn))
const squareCorner = (spoke: Spoke, turn: Turn): Point => endPoint(faceTowards(spoke, turn), spoke.leg.end)

/** Where two faces of walls at one joint cross; nothing when they run on in one line or cross too far away. */
function crossing(a: Spoke, faceA: Axis, b: Spoke, faceB: Axis, isInside: boolean): Point | undefined {
  if (Math.abs(cross(a.direction, b.direction)) < STRAIGHT) return undefined
  const [found] = carrierCrossings(faceA, faceB).sort(
    (p, q) => distanceSquared(p, a.joint) - distanceSquared(q, a.joint),
  )
  if (!found) return undefined
  const widths = [a, b].map(({ leg: { wall } }) => wall.leftWidth + wall.rightWidth)
  const reach = SPIKE * Math.max(...widths)
  const lengths = [a, b].map(({ axis }) => axis.getLength())
  const limit = isInside ? Math.max(reach, Math.min(...lengths)) : reach
  return distance(found, a.joint) <= limit ? found : undefined
}

/** Walls that lie on each other leave a joint as one. */
const liesOn = (a: Spoke, b: Spoke): boolean =>
  Math.abs(cross(a.direction, b.direction)) < STRAIGHT &&
  dot(a.direction, b.direction) > 0 &&
  (isArc(a.axis) ? isArc(b.axis) && samePoint(a.axis.center(), b.axis.center(), 1) : !isArc(b.axis))

/** The one of some that lie on each other whose face is seen from that side. */
function outermost(nearest: Spoke, all: readonly Spoke[], turn: Turn): Spoke {
  const widthOf = ({ leg: { wall, end } }: Spoke) => wall[`${sideTowards(end, turn)}Width`]
  return all.reduce((best, one) => (liesOn(nearest, one) && widthOf(one) > widthOf(best) ? one : best), nearest)
}

const opposite = (turn: Turn): Turn => (turn === 'next' ? 'previous' : 'next')

/** The corner between a wall and the neighbour that it has in that turn. */
function cornerWith(own: Spoke, other: Spoke, turn: Turn): Point | undefined {
  const isInside = sweepBetween(own.angle, other.angle, turn === 'previous') < Math.PI
  return crossing(own, faceTowards(own, turn), other, faceTowards(other, opposite(turn)), isInside)
}

/**
 * How a wall ends among the others at its joint. Walls of one material flow together, past those of another that end
 * between them; one that finds none of its own stops at the faces of the others.
 */
export function endShape(leg: Leg, others: readonly Leg[]): EndShape {
  const own = spokeOf(leg)
  const around = others.map(spokeOf).filter((other) => !liesOn(own, other))
  const turnTo = ({ angle }: Spoke) => sweepBetween(own.angle, angle)
  around.sort((a, b) => turnTo(a) - turnTo(b))
  const kin = around.filter((other) => equalMaterial(other.leg.wall.material, leg.wall.material))
  const partners = kin.length ? kin : around
  const square = { next: squareCorner(own, 'next'), previous: squareCorner(own, 'previous') }
  const shaped = (next: Point, previous: Point, isOpen: boolean, lines: [Point, Point][]): EndShape => {
    const [left, right] = sideTowards(leg.end, 'next') === 'left' ? [next, previous] : [previous, next]
    return { left, right, isOpen, lines }
  }
  if (!partners.length) return shaped(square.next, square.previous, false, [[square.next, square.previous]])
  const first = outermost(partners[0], partners, 'previous')
  const last = outermost(partners[partners.length - 1], partners, 'next')
  const next = cornerWith(own, first, 'next')
  const previous = cornerWith(own, last, 'previous')

  if (kin.length) {
    const steps = (
      [
        ['next', next, first],
        ['previous', previous, last],
      ] as const
    ).flatMap(([turn, corner, other]): [Point, Point][] => {
      if (corner) return []
      const theirs = squareCorner(other, opposite(turn))
      const isOuter = distance(square[turn], own.joint) > distance(theirs, own.joint)
      return isOuter && !samePoint(square[turn], theirs) ? [[square[turn], theirs]] : []
    })
    return shaped(next ?? square.next, previous ?? square.previous, true, steps)
  }
  if (around.length === 1) return pairShape(own, first, { next, previous }, square, shaped)
  const isThrough = around.some(({ leg: { wall } }, i) =>
    around.slice(i + 1).some((other) => equalMaterial(wall.material, other.leg.wall.material)),
  )
  if (isThrough) {
    // Beside a wall in line with this one the face of the other runs on, round the corner of both.
    const along = (turn: Turn, other: Spoke) =>
      crossing(own, faceTowards(own, turn), other, faceTowards(other, turn), false) ?? square[turn]
    return shaped(next ?? along('next', last), previous ?? along('previous', first), false, [])
  }
  const corner = next ?? square.next
  return shaped(corner, previous ?? square.previous, true, [[corner, own.joint]])
}

/** Of two materials at a corner the stronger one runs through to the outside, the other one stops at its face. */
function pairShape(
  own: Spoke,
  other: Spoke,
  corners: Record<Turn, Point | undefined>,
  square: Record<Turn, Point>,
  shaped: (next: Point, previous: Point, isOpen: boolean, lines: [Point, Point][]) => EndShape,
): EndShape {
  const isStronger = goesThrough(own.leg.wall.material, other.leg.wall.material)
  const inner: Turn = sweepBetween(own.angle, other.angle) < Math.PI ? 'next' : 'previous'
  // The inner face of the stronger wall up to the outer face of the other.
  const turn = isStronger ? inner : opposite(inner)
  const far = crossing(own, faceTowards(own, turn), other, faceTowards(other, turn), false)
  const all = { next: corners.next ?? square.next, previous: corners.previous ?? square.previous }
  if (far) all[turn] = far
  return shaped(all.next, all.previous, false, isStronger === Boolean(far) ? [[all.next, all.previous]] : [])
}

function goesThrough(material: string, other: string): boolean {
  const [own, its] = [rankOf(material), rankOf(other)]
  return own === its ? material < other : own < its
}

/** The corners of a wall between the shapes of its ends. */
export function widthDataOf(wall: WallProps, start: EndShape, end: EndShape): WallWidthData {
  const corners = { startLeft: start.left, startRight: start.right, endLeft: end.left, endRight: end.right }
  if (wall.type !== 'arc') return corners
  const axis = axisOf(wall)
  const radiusOf = (side: Side) => (faceOf(axis, wall, side) as Extract<Axis, { radius: number }>).radius
  return { ...corners, leftRadius: radiusOf('left'), rightRadius: radiusOf('right') }
}
