/*
 * Turns the pieces of a boundary into plain attribute records, and such records back into curves.
 * On the way out the class of the curve decides which attributes are picked; on the way back
 * `typeName` alone chooses what is built, so both directions have to agree about the attribute
 * names. The way back takes more kinds than the way out produces: rectangles, polygons and
 * polylines too. Nothing is kept between calls.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { GeoArc } from '../arc/arc.ts'
import { GeoCircle } from '../arc/circle.ts'
import { GeoEllipse } from '../ellipse/ellipse.ts'
import { GeoEllipseArc } from '../ellipse/ellipseArc.ts'
import { GeoLine } from '../line/line.ts'
import { GeoBbox } from '../base/bbox.ts'
import type { GeoCurve } from '../curve/curve.ts'
import { GeoPolyline } from '../polyline/polyline.ts'
import { closingItem } from '../polyline/items.ts'
import { GeoSpline } from '../spline/spline.ts'
import { type EdgeKind, kindOf, type SimpleCurve } from './track.ts'

/** The attributes of the entity that draws a piece of a boundary. */
export interface EdgeRecord {
  typeName: EdgeKind
  [attribute: string]: any
}

export function edgeRecord(geo: SimpleCurve): EdgeRecord {
  return { typeName: kindOf(geo), ...attrsOf(geo) }
}

function attrsOf(geo: SimpleCurve): object {
  if (geo instanceof GeoLine) return { x1: geo.x1, y1: geo.y1, x2: geo.x2, y2: geo.y2 }
  if (geo instanceof GeoCircle) return { cx: geo.cx, cy: geo.cy, radius: geo.radius }
  if (geo instanceof GeoEllipse) return { cx: geo.cx, cy: geo.cy, rx: geo.rx, ry: geo.ry, angle: geo.angle }
  if (geo instanceof GeoArc || geo instanceof GeoEllipseArc) {
    const { isLargeArc, isSweep } = geo
    // Bare copies of the coordinates, so that the record shares no point object with the curve.
    const [start, end] = [geo.start, geo.end].map(({ x, y }) => ({ x, y }))
    const size = geo instanceof GeoArc ? { radius: geo.radius } : { rx: geo.rx, ry: geo.ry, angle: geo.angle }
    return { start, end, ...size, isLargeArc, isSweep }
  }
  // Only a spline gets this far. Point lists that it lacks become empty ones, so a record has
  // both.
  const { type, degree, knots, weights, closed, knotParameterization, fitPoints = [], controlPoints = [] } = geo
  return { type, degree, knots, weights, closed, knotParameterization, fitPoints, controlPoints }
}

/** The curve that a boundary's record describes; none for a record of another kind. */
export function curveOfRecord(record: { typeName: string; [attribute: string]: any }): GeoCurve | undefined {
  const { start, end, radius, rx, ry, angle, isLargeArc, isSweep } = record
  switch (record.typeName) {
    case ObjectNameEnum.Line:
      return new GeoLine({ x: record.x1, y: record.y1 }, { x: record.x2, y: record.y2 })
    case ObjectNameEnum.Arc:
      return new GeoArc(start, end, radius, isLargeArc, isSweep)
    case ObjectNameEnum.Circle:
      return new GeoCircle(record.cx, record.cy, radius)
    case ObjectNameEnum.Ellipse:
      return new GeoEllipse(record.cx, record.cy, rx, ry, angle)
    case ObjectNameEnum.EllipseArc:
      return new GeoEllipseArc(start, end, rx, ry, isLargeArc, isSweep, angle)
    case ObjectNameEnum.Spline: {
      const { type, degree, knots, weights, closed, knotParameterization, controlPoints = [] } = record
      // The type decides which list shapes the spline; the control points are handed over in
      // either case.
      const points = type === 'fitPoint' ? record.fitPoints : controlPoints
      return new GeoSpline(type, points, degree, knots, weights, closed, knotParameterization, undefined, controlPoints)
    }
    case ObjectNameEnum.Rect:
      // `y` is the side with the larger y: x 1, y 5, width 3 and height 4 give the box from (1, 1)
      // to (4, 5).
      return new GeoBbox(record.x, record.y - record.height, record.x + record.width, record.y, angle)
    case ObjectNameEnum.Polygon:
      return GeoPolyline.fromPoints(record.points, true)
    case ObjectNameEnum.Polyline:
    case ObjectNameEnum.PolylinePlus: {
      // The closing item goes into a new array, which leaves the record's own `dataArray` as it
      // was.
      const closing = closingItem(record.closed, record.dataArray)
      return new GeoPolyline(closing ? [...record.dataArray, closing] : record.dataArray)
    }
    default:
      return undefined
  }
}
