import type { Point } from '#geometry/base/types.ts'
import { distanceToLine } from '#geometry/line/lineMath.ts'
import { endOf } from './joints.ts'
import { topOf } from './profile.ts'
import { type FlightProps, isCutFlight, opposite, riseOf } from './sectionProps.ts'
import { undersideOf } from './underside.ts'

/** What grips, stretching, scaling and mirroring make of the parameters of a flight. */

export const THINNEST = 35
export const THICKEST = 500
const NARROWEST = 100

/** Where it stands, but rising the other way. */
export const inverted = (flight: FlightProps): FlightProps => ({
  ...flight,
  position: { x: topOf(flight).x, y: flight.position.y },
  direction: opposite(flight.direction),
})

/** Nothing when the point is too near or too far for a slab. */
export function withSlabTo(flight: FlightProps, point: Point): FlightProps | undefined {
  const { position, stepWidth, stepHeight } = flight
  const corner = { x: position.x + riseOf(flight) * stepWidth, y: position.y + stepHeight }
  const plateThickness = distanceToLine(position, corner, point)
  return plateThickness >= THINNEST && plateThickness <= THICKEST ? { ...flight, plateThickness } : undefined
}

/** All steps as the first one was drawn. */
export function withStepTo(flight: FlightProps, { x, y }: Point): FlightProps | undefined {
  const stepWidth = riseOf(flight) * (x - flight.position.x)
  const stepHeight = y - flight.position.y
  return stepWidth >= 10 && stepHeight >= 10 ? { ...flight, stepWidth, stepHeight } : undefined
}

/** The outer end of a landing of a cut flight; drawn to the flight, the landing goes. */
export function withLandingTo(flight: FlightProps, isLeft: boolean, { x }: Point): FlightProps {
  const width = isLeft ? landingStart(flight, true).x - x : x - landingStart(flight, false).x
  if (width < NARROWEST) return { ...flight, [isLeft ? 'hasLeftPlatform' : 'hasRightPlatform']: false }
  return isLeft
    ? { ...flight, hasLeftPlatform: true, leftPlatformWidth: width }
    : { ...flight, hasRightPlatform: true, rightPlatformWidth: width }
}

const landingStart = (flight: FlightProps, isLeft: boolean): Point =>
  endOf(flight, isLeft === (riseOf(flight) === 1) ? 'foot' : 'top')

const landingEnd = (flight: FlightProps, isLeft: boolean): Point => {
  const { x, y } = landingStart(flight, isLeft)
  const { hasLeftPlatform, hasRightPlatform, leftPlatformWidth, rightPlatformWidth } = flight
  if (isLeft) return { x: hasLeftPlatform ? x - leftPlatformWidth : x, y }
  return { x: hasRightPlatform ? x + rightPlatformWidth : x, y }
}

/** To turn it round, the slab, the foot, the first step, and both landings of a cut flight. */
export function flightGrips(flight: FlightProps): Point[] {
  const { position, stepWidth, stepHeight } = flight
  const top = topOf(flight)
  const middle = (position.x + top.x) / 2
  const grips = [
    { x: middle, y: (position.y + top.y) / 2 },
    undersideOf(flight).at(middle),
    { x: position.x, y: position.y },
    { x: position.x + riseOf(flight) * stepWidth, y: position.y + stepHeight },
  ]
  return isCutFlight(flight) ? [...grips, landingEnd(flight, true), landingEnd(flight, false)] : grips
}

/** The flight when a grip is drawn to a point, from what it was before. */
export function draggedFlight(flight: FlightProps, index: number, point: Point): FlightProps {
  if (index === 0) return inverted(flight)
  if (index === 1) return withSlabTo(flight, point) ?? flight
  if (index === 2) return { ...flight, position: { x: point.x, y: point.y } }
  if (index === 3) return withStepTo(flight, point) ?? flight
  return index < 6 && isCutFlight(flight) ? withLandingTo(flight, index === 4, point) : flight
}

// ----- stretching -----

/** The foot, the top, and the outer ends of both landings. */
export const stretchPoints = (flight: FlightProps): Point[] => [
  endOf(flight, 'foot'),
  endOf(flight, 'top'),
  landingEnd(flight, true),
  landingEnd(flight, false),
]

/** Steps and landings fit between the points, of which some have moved. Nothing when that leaves no steps. */
export function stretchedFlight(
  flight: FlightProps,
  moved: ReadonlySet<number>,
  offset: Point,
): FlightProps | undefined {
  const [foot, top, left, right] = stretchPoints(flight).map(({ x, y }, i) =>
    moved.has(i) ? { x: x + offset.x, y: y + offset.y } : { x, y },
  )
  const { stepCount } = flight
  const rise = riseOf(flight)
  const stepHeight = (top.y - foot.y) / stepCount
  const stepWidth = stepCount > 1 ? (rise * (top.x - foot.x)) / (stepCount - 1) : flight.stepWidth
  if (!(stepHeight > 1) || !(stepWidth > 1)) return undefined
  const [leftEnd, rightEnd] = rise === 1 ? [foot, top] : [top, foot]
  const width = (has: boolean, now: number, before: number) => (has ? Math.max(NARROWEST, now) : before)
  return {
    ...flight,
    position: foot,
    stepWidth,
    stepHeight,
    leftPlatformWidth: width(flight.hasLeftPlatform, leftEnd.x - left.x, flight.leftPlatformWidth),
    rightPlatformWidth: width(flight.hasRightPlatform, right.x - rightEnd.x, flight.rightPlatformWidth),
  }
}

// ----- scaling and mirroring -----

const scaled = [
  ...(['stairwayHeight', 'stairwayLength', 'stepWidth', 'stepHeight'] as const),
  ...(['leftPlatformWidth', 'rightPlatformWidth', 'plateThickness', 'surfaceLayerThickness'] as const),
]

/** Beams, boards and rails keep their sizes. */
export const scaledFlight = (flight: FlightProps, factor: number): FlightProps => ({
  ...flight,
  ...Object.fromEntries(scaled.map((key) => [key, flight[key] * factor])),
})

/** About the vertical through the origin. */
export const mirroredFlight = (flight: FlightProps): FlightProps => ({
  ...flight,
  position: { x: -flight.position.x, y: flight.position.y },
  direction: opposite(flight.direction),
  hasLeftPlatform: flight.hasRightPlatform,
  hasRightPlatform: flight.hasLeftPlatform,
  leftPlatformWidth: flight.rightPlatformWidth,
  rightPlatformWidth: flight.leftPlatformWidth,
})

/** About a level. The flight stays upright and ends where it began. */
export const flippedFlight = (flight: FlightProps, level: number): FlightProps => {
  const { x, y } = topOf(flight)
  return { ...flight, position: { x, y: 2 * level - y }, direction: opposite(flight.direction) }
}
