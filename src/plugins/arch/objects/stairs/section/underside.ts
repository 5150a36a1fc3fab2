import type { Point } from '#geometry/base/types.ts'
import { topOf } from './profile.ts'
import { type FlightProps, riseOf, StairKind } from './sectionProps.ts'

/** The lower face of the sloping slab, as a line without an end. */
export interface Underside {
  at(x: number): Point
  atLevel(y: number): Point
}

/** A thickened slab that nobody gave a size is twice as thick as its landings. */
export const slabThickness = ({ stairKind, stairThickness, plateThickness }: FlightProps): number =>
  stairKind === StairKind.DELTA ? Math.max(plateThickness, stairThickness ?? 2 * plateThickness) : plateThickness

/** Parallel to the line through the inner corners of the steps, and as far below it as the slab is thick. */
export function undersideOf(flight: FlightProps, thickness = flight.plateThickness): Underside {
  const { position, stepWidth, stepHeight } = flight
  const slope = (riseOf(flight) * stepHeight) / stepWidth
  const drop = thickness * Math.hypot(1, slope)
  return {
    at: (x) => ({ x, y: position.y + (x - position.x) * slope - drop }),
    atLevel: (y) => ({ x: position.x + (y - position.y + drop) / slope, y }),
  }
}

export interface Beam {
  /** Lower end of its face towards the flight. */
  foot: Point
  /** The other lower corner. */
  back: Point
}

export function beamOf(flight: FlightProps): Beam | undefined {
  const { stairStringer, stringerHeight = 0, stringerWidth = 0 } = flight
  if (!stairStringer || !(stringerHeight > 0) || !(stringerWidth > 0)) return undefined
  const { x, y } = topOf(flight)
  const foot = { x, y: y - stringerHeight }
  return { foot, back: { x: x + riseOf(flight) * stringerWidth, y: foot.y } }
}

/** Where the slab first meets the beam under the upper landing: its face, or else its soffit. */
export function beamMeeting(flight: FlightProps, thickness?: number): Point | undefined {
  const beam = beamOf(flight)
  if (!beam) return undefined
  const underside = undersideOf(flight, thickness)
  const top = topOf(flight)
  const onFace = underside.at(top.x)
  if (onFace.y <= top.y && onFace.y >= beam.foot.y) return onFace
  const onSoffit = underside.atLevel(beam.foot.y)
  const [low, high] = [beam.foot.x, beam.back.x].sort((a, b) => a - b)
  return onSoffit.x >= low && onSoffit.x <= high ? onSoffit : undefined
}

/** Where the slab ends: at the undersides of both landings, or above at the beam. */
export function slabEnds(flight: FlightProps, thickness?: number): [Point, Point] {
  const underside = undersideOf(flight, thickness)
  const top = topOf(flight)
  const upper = beamOf(flight)
    ? (beamMeeting(flight, thickness) ?? underside.at(top.x))
    : underside.atLevel(top.y - flight.plateThickness)
  return [underside.atLevel(flight.position.y - flight.plateThickness), upper]
}

/** Below both ends of the flight, as if there were no landings. */
export function bareEnds(flight: FlightProps, thickness?: number): [Point, Point] {
  const underside = undersideOf(flight, thickness)
  return [underside.at(flight.position.x), underside.at(topOf(flight).x)]
}
