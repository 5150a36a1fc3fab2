import { itemsThrough, vertices } from '../polyline/items.ts'
import { offsetTowards } from '../polyline/offset.ts'
import { GeoSpline } from './spline.ts'
import type { Point } from '../base/types.ts'

/** Pieces into which the curve is cut for its offset. */
const PIECES = 50

/** The splines through the offset of the curve's sample points towards the pick point; normally one. */
export function getSplineOffsetResult(spline: GeoSpline, distance: number, pos: Point): GeoSpline[] {
  const { type, degree, closed, knotParameterization, nurbsCurve } = spline
  const { start, end } = nurbsCurve
  if (!(end > start)) return []
  const samples = Array.from({ length: PIECES + 1 }, (_, i) => {
    const [x, y] = nurbsCurve.pointAt(start + ((end - start) * i) / PIECES)
    return { x, y }
  })
  return offsetTowards(itemsThrough(samples, closed), distance, pos).map(
    (items) => new GeoSpline(type, vertices(items), degree, [], [], closed, knotParameterization),
  )
}
