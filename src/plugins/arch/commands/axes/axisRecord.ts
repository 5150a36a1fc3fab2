import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Axis, isArc } from '#plugins/shared/joints/axis.ts'
import type { Placed } from '../shared/archCmd.ts'

/** The line or arc that an axis is in the drawing, with its ends put where `place` says. */
export function axisRecord(axis: Axis, place: (point: Point) => Point = (point) => point): Placed {
  const [start, end] = [place(axis.start), place(axis.end)]
  if (!isArc(axis)) return { typeName: ObjectNameEnum.Line, x1: start.x, y1: start.y, x2: end.x, y2: end.y }
  const { radius, isLargeArc, isSweep } = axis
  return { typeName: ObjectNameEnum.Arc, start, end, radius, isLargeArc, isSweep }
}

/** Dashes of axes are a metre long, whatever the drawing multiplies line types by. */
const DASH_SCALE = 1000

export const axisDashes = ({ systemVariable }: DbDrawing) => ({
  lineTypeScale: systemVariable.ltscale === DASH_SCALE ? 1 : DASH_SCALE,
})
