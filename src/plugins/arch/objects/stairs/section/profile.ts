import type { Point } from '#geometry/base/types.ts'
import { type FlightProps, riseOf } from './sectionProps.ts'

/** Upper end of the last riser, on the level of the upper landing. */
export function topOf(flight: FlightProps): Point {
  const { position, stepCount, stepWidth, stepHeight } = flight
  return { x: position.x + riseOf(flight) * (stepCount - 1) * stepWidth, y: position.y + stepCount * stepHeight }
}

/** From the structure to its finish: towards the foot and up. */
export const finishOffset = (flight: FlightProps): Point => ({
  x: -riseOf(flight) * flight.surfaceLayerThickness || 0,
  y: flight.surfaceLayerThickness,
})

/** The corners of the steps from the foot to the top: riser, tread, riser, and so on. */
export function stepCorners(flight: FlightProps, { finished = false } = {}): Point[] {
  const { position, stepCount, stepWidth, stepHeight } = flight
  const { x, y } = finished ? finishOffset(flight) : { x: 0, y: 0 }
  const rise = riseOf(flight)
  return Array.from({ length: 2 * stepCount }, (_, i) => ({
    x: position.x + x + rise * Math.floor(i / 2) * stepWidth,
    y: position.y + y + Math.ceil(i / 2) * stepHeight,
  }))
}

/** Start and end of every tread, from below. */
export function treadsOf(corners: readonly Point[]): [Point, Point][] {
  return corners.flatMap((start, i) => (i % 2 && i + 1 < corners.length ? [[start, corners[i + 1]]] : []))
}
