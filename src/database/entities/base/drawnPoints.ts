import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'

/**
 * Where a record keeps points of the drawing: "start", "points[]", "texts[].position". A class names them once, and
 * every movement follows from that.
 */
export type PointPaths = readonly string[]

/** The record with each of its points changed; what holds none of them is shared with the old record. */
export function withPoints<R extends object>(record: R, paths: PointPaths, change: (point: Point) => Point): R {
  return paths.reduce((next, path) => changed(next, path.split('.'), change), record)
}

function changed<T>(holder: T, [step, ...deeper]: string[], change: (point: Point) => Point): T {
  const isList = step.endsWith('[]')
  const key = (isList ? step.slice(0, -2) : step) as keyof T
  const value = holder[key]
  if (value === undefined || value === null) return holder
  const one = (inner: any) => {
    if (!inner) return inner
    return deeper.length ? changed(inner, deeper, change) : { ...inner, ...change(inner) }
  }
  const next = isList ? (value as unknown[]).map(one) : one(value)
  // Pairs of points stay lists: "polylines[].0".
  return (Array.isArray(holder) ? holder.with(Number(key), next) : { ...holder, [key]: next }) as T
}

export function drawnPoints(record: object, paths: PointPaths): Point[] {
  const found: Point[] = []
  withPoints(record, paths, (point) => {
    found.push({ x: point.x, y: point.y })
    return point
  })
  return found
}

export const transformedPoints = <R extends object>(record: R, paths: PointPaths, tf: MatrixRecord): R =>
  withPoints(record, paths, (point) => transform(point, tf))

/** The points at these places, in the order of `drawnPoints`, moved by an offset. */
export function stretchedPoints<R extends object>(
  record: R,
  paths: PointPaths,
  indexes: ReadonlySet<number>,
  { x, y }: Point,
): R {
  let at = 0
  return withPoints(record, paths, (point) => (indexes.has(at++) ? { x: point.x + x, y: point.y + y } : point))
}
