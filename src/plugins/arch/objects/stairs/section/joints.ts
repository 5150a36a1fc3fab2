import type { Point } from '#geometry/base/types.ts'
import { samePoint, sub } from '#geometry/base/vec.ts'
import type { FlightEnd } from './outline.ts'
import { topOf } from './profile.ts'
import { type FlightProps, opposite, type PanelProps, riseOf, StaircaseConnectTypeEnum } from './sectionProps.ts'

/** Where flights and landings meet, from their parameters alone. */

const { LEFT_BOTTOM, RIGHT_BOTTOM, LEFT_TOP, RIGHT_TOP } = StaircaseConnectTypeEnum

export const endOf = (flight: FlightProps, end: FlightEnd): Point => (end === 'foot' ? flight.position : topOf(flight))

const isLeftOf = (flight: FlightProps, end: FlightEnd) => (riseOf(flight) === 1) === (end === 'foot')

/** Upper left corner of the landing at an end of the flight. */
export function panelPlace(flight: FlightProps, end: FlightEnd): Point {
  const { x, y } = endOf(flight, end)
  return { x: isLeftOf(flight, end) ? x - flight.leftPlatformWidth : x, y }
}

export const panelType = (flight: FlightProps, end: FlightEnd) =>
  isLeftOf(flight, end) ? (end === 'foot' ? LEFT_BOTTOM : LEFT_TOP) : end === 'foot' ? RIGHT_BOTTOM : RIGHT_TOP

/** A flight goes on where one that rises the other way has ended. */
export const meets = (flight: FlightProps, end: FlightEnd, other: FlightProps): boolean =>
  flight.direction !== other.direction && samePoint(endOf(flight, end), endOf(other, end === 'foot' ? 'top' : 'foot'))

export const movedFlight = (flight: FlightProps, offset: Point): FlightProps => ({
  ...flight,
  position: { x: flight.position.x + offset.x, y: flight.position.y + offset.y },
})

/** The other flight where it goes on from this one again. */
export function joinedFlight(other: FlightProps, flight: FlightProps, end: FlightEnd): FlightProps {
  const turned = { ...other, direction: opposite(flight.direction) }
  return movedFlight(turned, sub(endOf(flight, end), endOf(turned, end === 'foot' ? 'top' : 'foot')))
}

const shared = ['plateThickness', 'surfaceLayerThickness'] as const

/** The landing where its flight has gone. Sizes follow those that were changed with the flight. */
export function joinedPanel(panel: PanelProps, flight: FlightProps, former: FlightProps, end: FlightEnd): PanelProps {
  const isLeft = isLeftOf(flight, end)
  const isRightChanged = flight.rightPlatformWidth !== former.rightPlatformWidth || isLeft !== isLeftOf(former, end)
  const own = isRightChanged ? flight.rightPlatformWidth : panel.platformWidth
  const changes = Object.fromEntries(shared.flatMap((key) => (flight[key] === former[key] ? [] : [[key, flight[key]]])))
  return {
    ...panel,
    ...changes,
    position: panelPlace(flight, end),
    platformWidth: isLeft ? flight.leftPlatformWidth : own,
    stairConnectType: panelType(flight, end),
  }
}

/** The flight when its landing was drawn wider or narrower, and still lies against it. */
export function fittedFlight(flight: FlightProps, panel: PanelProps, end: FlightEnd): FlightProps | undefined {
  const isLeft = isLeftOf(flight, end)
  const { position, platformWidth } = panel
  const near = isLeft ? { x: position.x + platformWidth, y: position.y } : position
  if (!samePoint(near, endOf(flight, end))) return undefined
  return { ...flight, [isLeft ? 'leftPlatformWidth' : 'rightPlatformWidth']: platformWidth }
}
