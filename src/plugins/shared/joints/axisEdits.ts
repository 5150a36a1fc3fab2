import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type Axis, between, isArc, pointOn, positionOn } from './axis.ts'

/** The axis as an entity, which knows how lines and arcs are dragged, stretched and extended. */
export const axisEntity = (line: DbEntity, axis: Axis): DbEntity => {
  const style = { opacity: 100, parent_id: line.attrs.parent_id }
  if (!isArc(axis)) {
    const { x1, y1, x2, y2 } = axis
    return line.drawing.createTempEntity('line', { x1, y1, x2, y2, ...style })
  }
  const { start, end, radius, isLargeArc, isSweep } = axis
  return line.drawing.createTempEntity('arc', { start, end, radius, isLargeArc, isSweep, ...style })
}

/** What stays beside the part between the two points, which may lie beside the axis. */
export function brokenAxes(axis: Axis, pos1: Point, pos2: Point): Axis[] {
  const [from, to] = [pos1, pos2].map((p) => Math.min(1, Math.max(0, positionOn(axis, p)))).sort((a, b) => a - b)
  const pieces: [number, number][] = [
    [0, from],
    [to, 1],
  ]
  return pieces
    .map(([a, b]) => between(axis, a === 0 ? axis.start : pointOn(axis, a), b === 1 ? axis.end : pointOn(axis, b)))
    .filter(({ start, end }) => !samePoint(start, end))
}
