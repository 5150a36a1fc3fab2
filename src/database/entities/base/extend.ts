import type { DbEntity } from '#database/core/objects/entity.ts'
import { isPointInBbox } from '#geometry/base/bboxMath.ts'
import type { GeoEllipseArc } from '#geometry/ellipse/ellipseArc.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'

/** Where a curve's extension meets boundaries: lists of points by the identifier of the boundary. */
export type IntersectionCache = ReadonlyMap<string, unknown> | Readonly<Record<string, unknown>>

const entriesOf = (cache: IntersectionCache): Iterable<[string, unknown]> =>
  cache instanceof Map ? cache : Object.entries(cache)

/** Boxes of straight entities have no height: points that were computed lie a rounding error beside them. */
const BOX_TOL = 1e-6

function lies(entity: DbEntity, { x, y }: Point): boolean {
  const { minX, minY, maxX, maxY } = entity.bbox()
  const box = { minX: minX - BOX_TOL, minY: minY - BOX_TOL, maxX: maxX + BOX_TOL, maxY: maxY + BOX_TOL }
  if (!isPointInBbox(box, { x, y })) return false
  const curve = entity as DbEntity & { isPtOnCurve?(p: Point): boolean }
  return curve.isPtOnCurve?.({ x, y }) ?? true
}

/**
 * The points to which a curve can be extended: those on their boundary (all, when boundaries count as extended) that
 * the curve doesn't reach already. Points found on splines carry a parameter `u` and don't count.
 */
export function pointsToReach(
  curve: DbEntity & { isPtOnCurve(p: Point): boolean },
  models: readonly DbEntity[] | undefined,
  cache: IntersectionCache | undefined,
  boundariesExtended = false,
): Point[] {
  const found: Point[] = []
  if (!cache) return found
  const byId = new Map(models?.flatMap((m) => [m.id, m.hasCid ? m.cid : undefined].map((id) => [id, m] as const)))
  for (const [id, points] of entriesOf(cache)) {
    if (!Array.isArray(points)) continue
    const boundary = byId.get(id) ?? (curve.drawing.getObject(id) as DbEntity | undefined)
    for (const p of points as (Point & { u?: number })[]) {
      if (p.u !== undefined || curve.isPtOnCurve(p)) continue
      if (boundariesExtended || (boundary && lies(boundary, p))) found.push(p)
    }
  }
  return found
}

/** Start and end of an arc once each picked end has gone on to the next of the points; nothing when none was reached. */
export function extendArc(path: GeoEllipseArc, picks: readonly Point[], points: readonly Point[]): Point[] {
  let { start, end } = path
  for (const pick of picks) {
    const pair = path.get2PathPt(pick, points)
    if (!pair) continue
    const [from, to] = samePoint(pair[0], path.start) ? [start, pair[1]] : [pair[0], end]
    // Both ends at one point would close the arc, which then has no centre of its own.
    if (!samePoint(from, to)) [start, end] = [from, to]
  }
  return start === path.start && end === path.end ? [] : [start, end]
}
