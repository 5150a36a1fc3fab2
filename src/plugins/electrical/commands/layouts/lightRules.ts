import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { along, clamp, cross, distance, dot, midPoint, rotateVector, sub, unit } from '#geometry/base/vec.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { gridIn, rectangleAround, spreadByCount, squareTo } from '#plugins/shared/placing/arranging.ts'

/** Where lamps and switches stand in a room, and how wires lead to them. All lengths in millimetres. */

/** Between lamps; half of it stays to the walls. */
const LAMP_SPACING = 4000
/** From a corner to the switch. */
const FROM_CORNER = 500
/** From a wall into the room. */
const FROM_WALL = 150
/** Between a door and the switch beside it. */
const BESIDE_DOOR = 200
/** In which a free place is looked for. */
const STEP = 50
/** A corner farther from its door is no help to whoever comes in. */
const FAR_CORNER = 1000

export type Side = readonly [start: Point, end: Point]

export interface RoomPlan {
  /** Its walls from inside, one after the other. */
  border: readonly PolylineItem[]
  holds(point: Point): boolean
  /** A place within it. */
  middle: Point
}

export interface Fixture {
  point: Point
  /** In degrees: switches face the room, lamps stand along its walls. */
  rotate: number
}

/** As symbols are turned, without the noise of a slant. */
const degreesOf = (angle: number): number => Math.round(toDegree(angle) * 1e6) / 1e6 + 0

/**
 * In rows along the longest wall, as nearly as that goes along the axis of whoever draws, in radians. A room with corners
 * inwards is as large as the rectangle around it.
 */
export function lampsIn({ border, holds, middle }: RoomPlan, axis = 0): Fixture[] {
  const corners = rectangleAround(border, axis)
  const [corner, beside, , across] = corners
  const spread = (side: number) => spreadByCount(side, Math.ceil(side / LAMP_SPACING - 1e-9), 0.5)
  const { points } = gridIn(corners, spread(distance(corner, beside)), spread(distance(corner, across)))
  const places = points.filter(holds)
  const rotate = degreesOf(squareTo(directionAngle(corner, beside), axis))
  return (places.length ? places : [middle]).map((point) => ({ point, rotate }))
}

/** What stands in a corner, such as a pillar, as a place and half its size. */
export interface Obstacle {
  holds(point: Point): boolean
  half: number
}

/** Where the wall of a door meets the next one, nearest to the door: beside the door when that is far off, or in it. */
export function switchFor([from, to]: Side, room: RoomPlan, obstacles: readonly Obstacle[] = []): Fixture | undefined {
  const door = midPoint(from, to)
  const way = unit(sub(to, from))
  const sides = room.border.map(({ startPoint, endPoint }): Side => [startPoint, endPoint])
  const alike = sides.filter(([a, b]) => Math.abs(cross(unit(sub(b, a)), way)) < 0.01)
  const away = ([a, b]: Side) => distanceToSegment(a, b, door)
  const [wall] = [...alike].sort((a, b) => away(a) - away(b))
  if (!wall) return undefined
  const [start, end] = wall
  const length = distance(start, end)
  const travel = unit(sub(end, start))
  const [near, far] = [from, to].map((point) => dot(sub(point, start), travel)).sort((a, b) => a - b)
  const isAtStart = near < length - far
  /** As far from the corner as asked, along the wall. */
  const at = (place: number) => along(start, travel, isAtStart ? place : length - place)
  const [open, shut] = isAtStart ? [near, far] : [length - far, length - near]
  const pillar = obstacles.find((one) => one.holds(at(FROM_CORNER)))
  let place = FROM_CORNER + (pillar?.half ?? 0)
  if (place > open - BESIDE_DOOR / 2 && place < shut + BESIDE_DOOR / 2) {
    const [inner, outer] = [open - BESIDE_DOOR, shut + BESIDE_DOOR]
    place = outer < length ? outer : inner
  } else if (open - place > FAR_CORNER) place = open - BESIDE_DOOR
  place = clamp(place, 0, length)
  const inwards = [Math.PI / 2, -Math.PI / 2].map((turn) => rotateVector(travel, turn))
  const into = inwards.find((normal) => room.holds(along(at(place), normal, FROM_WALL))) ?? inwards[0]
  const pointAt = (asked: number) => along(at(asked), into, FROM_WALL)
  const half = BESIDE_DOOR / 2
  const isFree = (asked: number) =>
    [asked - half, asked, asked + half].every(
      (one) => !obstacles.some(({ holds }) => holds(at(one)) || holds(pointAt(one))),
    )
  const isWall = (asked: number) => asked > 0 && asked < length && (asked < open - half || asked > shut + half)
  // Beside what stands there, on the wall.
  for (let aside = STEP, from = place; !isFree(place) && aside < length; aside += STEP)
    place = [from + aside, from - aside].find((asked) => isWall(asked) && isFree(asked)) ?? place
  return { point: pointAt(place), rotate: facing(into) }
}

/** Symbols stand with their back below. */
export const facing = (into: Point): number => degreesOf(directionAngle({ x: 0, y: 0 }, into) - Math.PI / 2)

/**
 * The shortest tree that joins all points, as pairs of their places in the list. Of ways that are equal but for rounding
 * the first one counts.
 */
export function shortestTree(points: readonly Point[]): [number, number][] {
  const wayTo = (i: number, j: number) => Math.round(distance(points[i], points[j]))
  const tree: [number, number][] = []
  /** From each point that isn't joined yet to the nearest joined one. */
  const open = new Map(points.map((_, i) => [i, { to: 0, way: wayTo(i, 0) }]))
  open.delete(0)
  while (open.size) {
    let next = -1
    for (const [i, { way }] of open) if (next < 0 || way < (open.get(next)?.way ?? 0)) next = i
    tree.push([open.get(next)?.to ?? 0, next])
    open.delete(next)
    for (const [i, known] of open) {
      const way = wayTo(i, next)
      if (way < known.way) open.set(i, { to: next, way })
    }
  }
  return tree
}
