import { pointObjToPointArray } from '#common/nurbs/data.ts'
import { itemsThrough, vertices } from '../polyline/items.ts'
import { offsetTowards } from '../polyline/offset.ts'
import { GeoSpline } from './spline.ts'
import { Clamped_FitPoint_to_ControlPoint, Closed_Spline_Interpolation } from './splineFit.ts'
import type { Point } from '../base/types.ts'
import { samePoint } from '../base/vec.ts'

/** Pieces into which the curve is cut for its offset. */
const PIECES = 50

const toPoint = ([x, y]: number[]): Point => ({ x, y })

/** Control points lie beside their curve: these are those of the curve through the given points. */
function controlledThrough(points: readonly Point[], closed: boolean): GeoSpline {
  const last = points.length - 1
  const through = closed && samePoint(points[0], points[last]) ? points.slice(0, last) : points
  const coordinates = pointObjToPointArray(through)
  if (closed && through.length > 2) {
    // Without knots the list goes round by itself.
    const { points: poles, degree } = Closed_Spline_Interpolation(coordinates)
    return new GeoSpline('controlPoint', poles.slice(0, through.length).map(toPoint), degree, [], [], true)
  }
  const { points: poles, degree, knots } = Clamped_FitPoint_to_ControlPoint(coordinates, 'Chord')
  return new GeoSpline('controlPoint', poles.map(toPoint), degree, knots, [], false)
}

/** The splines through the offset of the curve's sample points towards the pick point; normally one. */
export function getSplineOffsetResult(spline: GeoSpline, distance: number, pos: Point): GeoSpline[] {
  const { type, degree, closed, knotParameterization, nurbsCurve } = spline
  const { start, end } = nurbsCurve
  if (!(end > start)) return []
  const samples = Array.from({ length: PIECES + 1 }, (_, i) =>
    toPoint(nurbsCurve.pointAt(start + ((end - start) * i) / PIECES)),
  )
  return offsetTowards(itemsThrough(samples, closed), distance, pos).map((items) =>
    spline.isFitPoint()
      ? new GeoSpline(type, vertices(items), degree, [], [], closed, knotParameterization)
      : controlledThrough(vertices(items), closed),
  )
}
