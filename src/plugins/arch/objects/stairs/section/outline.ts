/*
 * Builds a ring of points round a flight in one fixed order: up the steps, from the upper landing
 * down to the slab, then along the lower end back to the foot. The two ends depend on the beam,
 * the kind of flight and the width of its landing, and the ring only holds if each part begins
 * where the one before it stops. The last point isn't a copy of the first, so a caller that needs
 * a closed path has to add it.
 */
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { stepCorners, topOf, treadsOf } from './profile.ts'
import { type FlightProps, isCutFlight, riseOf, StairKind } from './sectionProps.ts'
import { bareEnds, beamOf, slabEnds, slabThickness, undersideOf } from './underside.ts'

/** What the plane of the section cuts of a flight: its steps, its slab and the landings that it brings. */

export type FlightEnd = 'foot' | 'top'

/** Of the landing that belongs to a cut flight; 0 when there is none. */
export function ownLanding(flight: FlightProps, end: FlightEnd): number {
  if (!isCutFlight(flight)) return 0
  // A flight that rises to the right has its foot on the left, and one that rises to the left has
  // its top there. With a rise of -1 and 'top' both comparisons are false, hence equal, and the
  // left landing is taken.
  const isLeft = (riseOf(flight) === 1) === (end === 'foot')
  if (!(isLeft ? flight.hasLeftPlatform : flight.hasRightPlatform)) return 0
  return Math.max(0, isLeft ? flight.leftPlatformWidth : flight.rightPlatformWidth)
}

/** Treads of a flight on beams are boards, which aren't part of what is cast. */
export const boardThickness = ({ stairKind, stepBoardThickness = 50, stepHeight }: FlightProps): number =>
  stairKind === StairKind.BEAM ? Math.min(stepBoardThickness, stepHeight / 2) : 0

function upperEnd(flight: FlightProps): Point[] {
  const { plateThickness, stairKind, stairThickness = 0 } = flight
  const [rise, top, beam, width] = [riseOf(flight), topOf(flight), beamOf(flight), ownLanding(flight, 'top')]
  const thickness = slabThickness(flight)
  const below = top.y - plateThickness
  const outer = top.x + rise * width
  if (beam) {
    const slabEnd = stairKind === StairKind.DELTA ? bareEnds(flight, thickness)[1] : slabEnds(flight, thickness)[1]
    const isOnSoffit = Math.abs(slabEnd.x - top.x) > 1e-6
    if (!width) return isOnSoffit ? [beam.foot, slabEnd] : [slabEnd]
    // The beam can't reach beyond its landing: one 200 wide under a landing of 150 is drawn 150
    // wide.
    const back = top.x + rise * Math.min(Math.abs(beam.back.x - top.x), width)
    const corners = [
      { x: outer, y: top.y },
      { x: outer, y: below },
      { x: back, y: below },
      { x: back, y: beam.foot.y },
    ]
    return isOnSoffit ? [...corners, slabEnd] : [...corners, beam.foot, slabEnd]
  }
  const [, slabEnd] = slabEnds(flight, thickness)
  const reach = Math.abs(slabEnd.x - top.x)
  // A narrow landing ends before the slab has reached its underside.
  if (width && width < reach) return [{ x: outer, y: top.y }, undersideOf(flight, thickness).at(outer)]
  // Without a landing the top still runs on until the slab ends, and for the L kind at least by
  // the thickness of the stair.
  const end = width ? outer : top.x + rise * Math.max(reach, stairKind === StairKind.L ? stairThickness : 0)
  return [{ x: end, y: top.y }, { x: end, y: below }, slabEnd]
}

function lowerEnd(flight: FlightProps): Point[] {
  const { position, plateThickness, stairKind } = flight
  const { x, y } = position
  const [rise, beam, width] = [riseOf(flight), beamOf(flight), ownLanding(flight, 'foot')]
  const thickness = slabThickness(flight)
  const below = y - plateThickness
  const isDeep = Boolean(beam) || stairKind === StairKind.DELTA
  const [start] = isDeep ? bareEnds(flight, thickness) : slabEnds(flight, thickness)
  if (!width) return beam ? [start] : [start, { x, y: below }]
  const outer = x - rise * width
  const edge = [
    { x: outer, y: below },
    { x: outer, y },
  ]
  if (!beam) return isDeep ? [start, { x, y: below }, ...edge] : [start, ...edge]
  const { foot, back } = beam
  // The beam at the foot repeats the depth and width of the upper one. If that ends 300 below the
  // top, this one ends 300 below the foot.
  const soffit = y - (topOf(flight).y - foot.y)
  const inner = x - rise * Math.min(Math.abs(back.x - foot.x), width)
  return [start, { x, y: soffit }, { x: inner, y: soffit }, { x: inner, y: below }, ...edge]
}

/** Closed, from the foot up over the steps. */
export const cutOutline = (flight: FlightProps): Point[] =>
  withoutRepeats([...stepCorners(flight), ...upperEnd(flight), ...lowerEnd(flight)])

/** The same without boards: what a hatch fills. */
export function hatchOutline(flight: FlightProps): Point[] {
  const board = boardThickness(flight)
  if (!board) return cutOutline(flight)
  // Only the treads sink by the board; the foot and the top keep their levels. With steps of 150
  // and boards of 50 the first tread lies 100 above the foot, and the last riser still ends at the
  // landing.
  const lowered = treadsOf(stepCorners(flight)).flat()
  const steps = lowered.map(({ x, y }) => ({ x, y: y - board }))
  return withoutRepeats([flight.position, ...steps, topOf(flight), ...upperEnd(flight), ...lowerEnd(flight)])
}

/**
 * For the first point at(-1) gives the last one, so a repeat across the seam goes too.
 */
const withoutRepeats = (ring: readonly Point[]): Point[] =>
  ring.filter((point, i) => !samePoint(point, ring.at(i - 1) as Point))
