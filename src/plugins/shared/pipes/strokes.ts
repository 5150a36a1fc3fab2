import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { sub } from '#geometry/base/vec.ts'
import { type Axis, isArc, reversed } from '../joints/axis.ts'

/** From left to right, or from below, so that letters in its line type can be read. */
function leftToRight(axis: Axis): Axis {
  const { x, y } = sub(axis.end, axis.start)
  return (Math.abs(x) < 1e-6 ? y < 0 : x < 0) ? reversed(axis) : axis
}

/** A piece of a pipe, as wide as it is drawn. */
export function stroke(piece: Axis, width: number): TemplateRecord {
  const axis = leftToRight(piece)
  const ends = { startPoint: axis.start, endPoint: axis.end, startWidth: width, endWidth: width }
  const item = isArc(axis)
    ? { type: 'arc', ...ends, radius: axis.radius, isLargeArc: axis.isLargeArc, isSweep: axis.isSweep }
    : { type: 'line', ...ends }
  return { typeName: ObjectNameEnum.PolylinePlus, closed: false, dataArray: [item] }
}
