import { toDegree } from '#geometry/base/angle.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { add, along, distance, dot, leftNormal, mul, rotateVector, sub, unit } from '#geometry/base/vec.ts'
import { isArc, offsetFrom } from '#plugins/shared/joints/axis.ts'
import { freeStretchAt, pointAlong } from '../../objects/wall/freeStretch.ts'
import type { Wall } from '../../objects/wall/wallProps.ts'

/** The free face of a wall, seen from the room: where things can stand with their backs to it. */
export interface WallSide {
  /** The end nearer to where the wall was picked. */
  start: Point
  /** From there to the other end, of length 1. */
  way: Point
  length: number
  /** Into the room, of length 1. */
  into: Point
}

/** The side on which a point lies. Nothing in a round wall, and where an opening takes the wall. */
export function sideOfWall(wall: Wall, picked: Point): WallSide | undefined {
  if (isArc(wall.axis)) return undefined
  const free = freeStretchAt(wall, picked)
  if (!free) return undefined
  const { axis, from, to } = free
  const isLeft = offsetFrom(axis, picked) >= 0
  const { leftWidth, rightWidth, customedProps: props } = wall
  const padding = isLeft
    ? props.leftInsulation && props.leftInsulationWidth
    : props.rightInsulation && props.rightInsulationWidth
  const normal = leftNormal(unit(sub(axis.end, axis.start)))
  const into = isLeft ? normal : mul(normal, -1)
  const [first, last] = [from, to].map((at) =>
    along(pointAlong(axis, at), into, (leftWidth + rightWidth) / 2 + (padding || 0)),
  )
  const isFirst = distance(picked, first) < distance(picked, last)
  const [start, end] = isFirst ? [first, last] : [last, first]
  return { start, way: unit(sub(end, start)), length: distance(start, end), into }
}

/** How far along the wall a point lies. */
export const lengthTo = ({ start, way }: WallSide, point: Point): number => dot(sub(point, start), way)

/** The middles of as many as fit, with the same room round each. */
export function spreadEvenly(length: number, width: number): number[] {
  const count = Math.floor(length / width + 1e-6)
  return Array.from({ length: count }, (_, i) => ((i + 0.5) * length) / count)
}

/** Side by side from the start on, so many that they reach a point; at least one where there is room. */
export function sideBySide(length: number, width: number, reach: number): number[] {
  const most = Math.floor(length / width + 1e-6)
  const count = Math.min(most, Math.max(1, Math.round(reach / width)))
  return Array.from({ length: count }, (_, i) => (i + 0.5) * width)
}

export interface FittingSize {
  /** Of the symbol as it was drawn, whose upper edge is its back. */
  box: Bbox
  sx: number
  sy: number
}

/** With the middle of its back at a place along the wall, turned into the room. */
export function standingAt({ start, way, into }: WallSide, at: number, { box, sx, sy }: FittingSize) {
  const turn = Math.atan2(into.y, into.x) + Math.PI / 2
  const back = rotateVector({ x: ((box.minX + box.maxX) / 2) * sx, y: box.maxY * sy }, turn)
  const position = sub(add(start, mul(way, at)), back)
  return { position, rotate: toDegree(turn) }
}
