/*
 * Bends the straight lines of a window's symbol to fit a round wall. Each end is placed by the
 * window's matrix, then moved onto a circle around the wall's centre, and the results are
 * temporary entities already in place in the drawing.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { GeoArc } from '#geometry/arc/arc.ts'
import { arcBetween } from '#geometry/arc/arcMath.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, sub, transform, unit } from '#geometry/base/vec.ts'

interface Placed extends DbEntity {
  getTransformMatrix(): MatrixRecord
}

/** The lines of a window's symbol as they lie in a round wall, whose middle is the arc. */
export function bentRound(arc: GeoArc, symbol: readonly DbEntity[], window: Placed): DbEntity[] {
  const center = arc.center()
  const { position } = window.attrs
  const matrix = window.getTransformMatrix()
  const outwards = unit(sub(position, center))
  const bend = (point: Point): Point => {
    const placed = transform(point, matrix)
    // The distance across the wall is kept and added to the radius, while the rest of the point
    // only gives the direction from the centre. With a radius of 5000 and the window on the arc, a
    // point 100 outwards ends up 5100 from the centre.
    const across = dot(sub(placed, position), outwards)
    return along(center, unit(sub(along(placed, outwards, -across), center)), arc.radius + across)
  }
  return symbol.flatMap((entity) => {
    if (entity.typeName !== ObjectNameEnum.Line) return []
    const { x1, y1, x2, y2 } = entity.attrs
    const [start, end] = [bend({ x: x1, y: y1 }), bend({ x: x2, y: y2 })]
    // Ends equally far from the centre belong to a line along the wall, which becomes an arc;
    // lines across or aslant stay straight.
    const isRound = Math.abs(distance(start, center) - distance(end, center)) < 1e-6
    const shape = isRound
      ? arcBetween(center, start, end, cross(sub(start, center), sub(end, center)) < 0)
      : { x1: start.x, y1: start.y, x2: end.x, y2: end.y }
    const typeName = isRound ? ObjectNameEnum.Arc : ObjectNameEnum.Line
    return window.drawing.createTempEntity<DbEntity>(typeName, { ...entity.cloneStyleAttrs(), ...shape })
  })
}
