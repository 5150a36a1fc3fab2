import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, dot, leftNormal, sub } from '#geometry/base/vec.ts'
import { type Axis, directionOf, travelAt } from '#plugins/shared/joints/axis.ts'
import { readable } from '#plugins/shared/labels/lineLabel.ts'
import { PipeDiameterDimensionPositionType } from '../../panels/pipes/labelFields.ts'

const { FREE, LEFTTOP } = PipeDiameterDimensionPositionType

/** Where a text stands that belongs to a place of a pipe. */
export interface BesidePipe {
  /** On the pipe. */
  foot: Point
  position: Point
  /** Degrees. */
  rotate: number
}

/** From the line to the letters, on paper: clear of those that stand in the line itself, which are 3 high. */
const AIR = 2

interface Wanted {
  /** On paper. */
  textHeight: number
  ratio: number
  side?: PipeDiameterDimensionPositionType
  /** Of the system in which it is read; degrees. */
  layout?: number
}

/** Beside the pipe at the pointer: on its side, or above and at the left, or below and at the right. */
export function besidePipe(
  axis: Axis,
  pointer: Point,
  { textHeight, ratio, side = FREE, layout = 0 }: Wanted,
): BesidePipe {
  const foot = axis.getNearest(pointer).snapPos
  const travel = travelAt(axis, foot)
  const rotate = readable(toDegree(directionOf(travel)), layout)
  const turn = (rotate * Math.PI) / 180
  // As one reads it, above.
  const up = leftNormal({ x: Math.cos(turn), y: Math.sin(turn) })
  const isAbove = side === FREE ? dot(sub(pointer, foot), up) >= 0 : side === LEFTTOP
  const away = (AIR + textHeight / 2) * ratio
  return { foot, rotate, position: along(foot, up, isAbove ? away : -away) }
}

/** In the line of the pipe. */
export const onPipe = (axis: Axis, pointer: Point, layout = 0): BesidePipe => {
  const foot = axis.getNearest(pointer).snapPos
  return {
    foot,
    position: add(foot, { x: 0, y: 0 }),
    rotate: readable(toDegree(directionOf(travelAt(axis, foot))), layout),
  }
}
