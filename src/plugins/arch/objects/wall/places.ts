import type { OwnPlace } from '#database/entities/dimension/holds.ts'
import type { Point } from '#geometry/base/types.ts'
import { dot, samePoint } from '#geometry/base/vec.ts'
import {
  type End,
  endPoint,
  offsetFrom,
  otherEnd,
  parallel,
  pointOn,
  positionOn,
  travelAt,
} from '#plugins/shared/joints/axis.ts'
import { nextField, previousField } from '#plugins/shared/joints/links.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { cornersOf } from './content.ts'
import { endShape, type Leg } from './corners.ts'
import type { Side } from './wallAxis.ts'
import { isWall, type Wall, type WallParams } from './wallProps.ts'

/** A place on a wall for dimensions: on which of its faces, and how far from which end. */
export interface WallPlace extends OwnPlace {
  on: Side | 'axis' | 'middle'
  end: End
  /** From the end into the wall; below 0 beyond it, where the corners of joined walls are. */
  reach: number
  isHalfWay: boolean
}

const ON_WALL = 1e-3

type Widths = Pick<WallParams, 'leftWidth' | 'rightWidth'>
const offsets = ({ leftWidth, rightWidth }: Widths): Record<WallPlace['on'], number> => ({
  left: leftWidth,
  right: -rightWidth,
  axis: 0,
  middle: (leftWidth - rightWidth) / 2,
})

/** What met the wall at an end when it had this shape: of a former one the neighbours may have left with the same step. */
function legsThen(wall: Wall, end: End): Leg[] {
  const joint = endPoint(wall.axis, end)
  return [nextField(end), previousField(end)].flatMap((field): Leg[] => {
    const id = wall.customedProps[field]
    const other = id ? wall.drawing.getObject(id) : undefined
    if (!isWall(other)) return []
    const shapes: (WallParams | undefined)[] = [other.customedProps, other.originAttrs?.customedProps]
    const legs = shapes.flatMap((props) =>
      (['start', 'end'] as const)
        .filter((at) => props && samePoint(props[at], joint, JOINT))
        .map((at) => ({ wall: props as WallParams, end: at })),
    )
    return legs.slice(0, 1)
  })
}

/** How far the corners of a wall stand beyond its end. */
function reachBeyond(wall: Wall, { leftWidth, rightWidth }: Widths, end: End): number {
  const { axis, customedProps: own } = wall
  const legs = legsThen(wall, end)
  const isJoined = Boolean(own[nextField(end)] ?? own[previousField(end)])
  // A colleague may have changed what met it there.
  if (!legs.length) return isJoined ? leftWidth + rightWidth : 0
  const { left, right } = endShape({ wall: own, end }, legs)
  const beyond = [left, right].map((corner) => {
    const at = positionOn(axis, corner)
    return (end === 'start' ? -at : at - 1) * axis.getLength()
  })
  return Math.max(0, ...beyond)
}

export function placeOnWall(wall: Wall, widths: Widths, point: Point): WallPlace | undefined {
  const { axis } = wall
  const length = axis.getLength()
  const at = positionOn(axis, point) * length
  const isBeyond = (end: End, by: number) => by > ON_WALL && by > reachBeyond(wall, widths, end) + ON_WALL
  if (!Number.isFinite(at) || isBeyond('start', -at) || isBeyond('end', at - length)) return undefined
  const away = offsetFrom(axis, point)
  const found = Object.entries(offsets(widths)).find(([, offset]) => Math.abs(offset - away) < ON_WALL)
  if (!found) return undefined
  const end = at <= length / 2 ? 'start' : 'end'
  return {
    on: found[0] as WallPlace['on'],
    end,
    reach: end === 'start' ? at : length - at,
    isHalfWay: Math.abs(at - length / 2) < ON_WALL,
    way: travelAt(axis, point),
    isCorner: [axis.start, axis.end, ...cornersOf(wall.widthData)].some((corner) => samePoint(corner, point, ON_WALL)),
  }
}

/** What is left of a wall for whoever sees it from its other end. */
const otherSide = { left: 'right', right: 'left', axis: 'axis', middle: 'middle' } as const

/** `whole` is the wall of which this one is a piece; it may run the other way. */
export function pointOnWall(wall: Wall, widths: Widths, place: WallPlace, whole?: Wall): Point {
  const { axis } = wall
  const isReversed = whole !== undefined && dot(travelAt(axis, axis.start), travelAt(whole.axis, axis.start)) < 0
  const [on, end] = isReversed ? [otherSide[place.on], otherEnd(place.end)] : [place.on, place.end]
  const length = axis.getLength()
  const at = place.isHalfWay ? length / 2 : end === 'start' ? place.reach : length - place.reach
  return pointOn(parallel(axis, offsets(widths)[on]), at / length)
}
