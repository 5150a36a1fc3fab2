import { GeoArc } from '../arc.ts'
import { GeoCircle } from '../circle.ts'
import { GeoEllipse } from '../ellipse.ts'
import { GeoEllipseArc } from '../ellipseArc.ts'
import { GeoLine } from '../line.ts'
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
    const [start, end] = [geo.start, geo.end].map(({ x, y }) => ({ x, y }))
    const size = geo instanceof GeoArc ? { radius: geo.radius } : { rx: geo.rx, ry: geo.ry, angle: geo.angle }
    return { start, end, ...size, isLargeArc, isSweep }
  }
  const { type, degree, knots, weights, closed, knotParameterization, fitPoints = [], controlPoints = [] } = geo
  return { type, degree, knots, weights, closed, knotParameterization, fitPoints, controlPoints }
}
