import { expandBbox, isPointInBbox } from '../../../geometry/base/bboxMath.ts'
import { GeoSpline } from '../../../geometry/spline/spline.ts'
import type { Point } from '../../../geometry/base/types.ts'
import { distance } from '../../../geometry/base/vec.ts'
import { connected } from '../../../geometry/region/connected.ts'
import type { GraphEdge, GraphPoint } from '../../../geometry/region/edge.ts'
import type { Contour } from '../../../geometry/region/search.ts'

/** The points in groups that hang together. */
export function splitPointRefBlock(points: readonly GraphPoint[], edges: readonly GraphEdge[]): GraphPoint[][] {
  const known = new Set(points)
  const byId = new Map(edges.map((edge) => [edge.id, edge]))
  return connected(points, (point) =>
    point.edges
      .flatMap((id) => byId.get(id) ?? [])
      .flatMap(({ start, end }) => [start, end])
      .filter((end) => known.has(end)),
  )
}

/** Sets aside the closed splines, each of which is a region alone. */
export function getSplineContours(
  points: readonly GraphPoint[],
  edges: readonly GraphEdge[],
): { splineContours: Contour[]; points: GraphPoint[]; edges: GraphEdge[] } {
  const closed = edges.filter(({ start, end, splitgeo }) => start === end && splitgeo instanceof GeoSpline)
  const isClosed = new Set(closed)
  const ids = new Set(closed.map(({ id }) => id))
  for (const { start } of closed) start.edges = start.edges.filter((id) => !ids.has(id))
  return {
    splineContours: closed.map((edge) => [edge]),
    points: points.filter((p) => p.edges.length),
    edges: edges.filter((edge) => !isClosed.has(edge)),
  }
}

/** Edges whose distances differ by less are equally near. */
const SAME_DISTANCE = 1e-4

/** The nearer end of the edge that lies nearest to a position; of edges equally near the one with the nearer end. */
export function findClosestPoint(
  points: readonly GraphPoint[],
  edges: readonly GraphEdge[],
  indexOfEdge: ReadonlyMap<number, number>,
  position: Point,
): GraphPoint | undefined {
  let nearest: GraphPoint | undefined
  let [least, leastToEnd] = [Infinity, Infinity]
  for (const id of new Set(points.flatMap((point) => point.edges))) {
    const edge = edges[indexOfEdge.get(id) ?? -1]
    if (!edge || !isPointInBbox(expandBbox(edge.splitgeo.bbox(), least + SAME_DISTANCE), position)) continue
    const { minDist } = edge.splitgeo.getNearest(position)
    const [toStart, toEnd] = [edge.start, edge.end].map((end) => distance(end, position))
    const nearerEnd = Math.min(toStart, toEnd)
    const isTie = Math.abs(minDist - least) <= SAME_DISTANCE
    if (isTie ? nearerEnd >= leastToEnd : minDist > least) continue
    nearest = toStart < toEnd ? edge.start : edge.end
    least = minDist
    leastToEnd = nearerEnd
  }
  return nearest
}

/** Contour records whose edges end at other points, those with the same numbers. */
export function transLocPos<T extends { graph: Contour }>(contours: readonly T[], points: readonly GraphPoint[]): T[] {
  const byId = new Map(points.map((point) => [point.id, point]))
  const moved = (point: GraphPoint) => byId.get(point.id) ?? point
  return contours.map((contour) => ({
    ...contour,
    graph: contour.graph.map((edge) => ({ ...edge, start: moved(edge.start), end: moved(edge.end) })),
  }))
}
