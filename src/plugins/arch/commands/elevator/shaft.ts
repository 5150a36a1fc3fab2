import type { Point } from '#geometry/base/types.ts'
import { add, along, dot, midPoint, negate, sub } from '#geometry/base/vec.ts'
import type { CarSide, ElevatorProps } from '../../objects/elevator/geoElevator.ts'

/** Four corners, once round. */
export type Shaft = readonly [Point, Point, Point, Point]

const MARGIN = 10
/** Between the car and the walls of its shaft. */
const CLEARANCE = 50
const COUNTERWEIGHT = 150

/** Between two corners, along the user's axes. */
export function shaftBetween(a: Point, b: Point, alongX: Point): Shaft {
  const across = { x: -alongX.y, y: alongX.x }
  const diagonal = sub(b, a)
  return [a, along(a, alongX, dot(diagonal, alongX)), b, along(a, across, dot(diagonal, across))]
}
export const middleOf = ([a, , c]: Shaft): Point => midPoint(a, c)

const extent = (shaft: Shaft, direction: Point): number => {
  const reached = shaft.map((corner) => dot(corner, direction))
  return Math.max(...reached) - Math.min(...reached)
}

/** Each side of the shaft takes one side of the car; a small one is forgiven, since cars stand with little play. */
export function isShaftLargeEnough(
  [width, height]: readonly [number, number],
  { elevatorWidth, elevatorDepth }: Pick<ElevatorProps, 'elevatorWidth' | 'elevatorDepth'>,
): boolean {
  const least = Math.min(elevatorWidth, elevatorDepth) - MARGIN
  return width >= least && height >= least
}

/** On which side of the car a point lies that isn't the side of its door. `out` leads from the shaft to the door. */
export function sideTowards(shaft: Shaft, out: Point, point: Point): CarSide {
  const from = sub(point, middleOf(shaft))
  // With the door below, the right hand is on the left of the way out.
  const right = { x: -out.y, y: out.x }
  const [across, away] = [dot(from, right) / extent(shaft, right), -dot(from, out) / extent(shaft, out)]
  if (away >= Math.abs(across)) return 'back'
  return across > 0 ? 'right' : 'left'
}

export interface CarPlace {
  position: Point
  /** Degrees. */
  rotate: number
  customedProps: ElevatorProps
}

/** The car stands at its door, and the counterweight in what is left on its side. */
export function carIn(shaft: Shaft, out: Point, side: CarSide, car: ElevatorProps, isAutoSize: boolean): CarPlace {
  const right = { x: -out.y, y: out.x }
  const [width, depth] = [extent(shaft, right), extent(shaft, out)]
  const beside = COUNTERWEIGHT + 2 * CLEARANCE
  const isBehind = side === 'back'
  const sized = isAutoSize
    ? {
        ...car,
        elevatorWidth: Math.max(width * 0.5, width - CLEARANCE - (isBehind ? CLEARANCE : beside)),
        elevatorDepth: Math.max(depth * 0.5, depth - CLEARANCE - (isBehind ? beside : CLEARANCE)),
      }
    : car
  const { elevatorWidth, elevatorDepth } = sized
  // What the shaft leaves beside the car and behind it.
  const [spareWidth, spareDepth] = [Math.max(0, width - elevatorWidth), Math.max(0, depth - elevatorDepth)]
  const front = Math.min(CLEARANCE, spareDepth / 2)
  const room = isBehind ? spareDepth - front : spareWidth
  const gap = Math.min(CLEARANCE, room / 5)
  const thickness = room > 30 ? Math.min(COUNTERWEIGHT, room - 2 * gap) : 0
  const towardsDoor = (depth - elevatorDepth) / 2 - front
  // Beside each other, both stand in the middle.
  const aside = isBehind || !thickness ? 0 : (gap + thickness) / 2
  const shift = add(
    along({ x: 0, y: 0 }, out, towardsDoor),
    along({ x: 0, y: 0 }, right, side === 'right' ? -aside : aside),
  )
  const up = negate(out)
  return {
    position: add(middleOf(shaft), shift),
    rotate: (Math.atan2(-up.x, up.y) * 180) / Math.PI,
    customedProps: {
      ...sized,
      counterweightSide: side,
      counterweightGap: gap,
      counterweightDepth: thickness,
    },
  }
}
