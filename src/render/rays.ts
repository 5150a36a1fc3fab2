import type { Bbox, Point } from '#geometry/types.ts'
import { along } from '#geometry/vec.ts'
import { clipRun, type Run } from './clip.ts'
import type { PieceTarget, Ray } from './geometry.ts'
import { addThinRun, addWideRun } from './lines.ts'
import type { Shape } from './mesh.ts'

/** The stretch of a ray inside a box, as distances from its base; nothing when it misses. */
export function rayAcross(
  { base, dir, both }: Pick<Ray, 'base' | 'dir' | 'both'>,
  box: Bbox,
): [number, number] | undefined {
  let from = both ? Number.NEGATIVE_INFINITY : 0
  let to = Number.POSITIVE_INFINITY
  for (const [start, step, min, max] of [
    [base.x, dir.x, box.minX, box.maxX],
    [base.y, dir.y, box.minY, box.maxY],
  ]) {
    if (step === 0) {
      if (start < min || start > max) return undefined
      continue
    }
    const a = (min - start) / step
    const b = (max - start) / step
    from = Math.max(from, Math.min(a, b))
    to = Math.min(to, Math.max(a, b))
  }
  return from < to ? [from, to] : undefined
}

/** The visible part of a line without end. */
export function addRays(shape: Shape, ray: Ray, width: number, view: Bbox, target: PieceTarget): Shape {
  const { base, dir, dashes, period, clips } = ray
  const isWide = width > 1
  shape.begin(period ? (isWide ? 'wideDash' : 'dash') : isWide ? 'wide' : 'line')
  const span = rayAcross(ray, view)
  if (!span) return shape
  const points: Point[] = span.map((distance) => along(base, dir, distance))
  // Far from the base the count of patterns would have no digits left for the place in the pattern.
  const whole = period ? Math.floor(span[0] / period) : 0
  let runs: Run[] = [{ points, way: period ? span.map((distance) => distance / period - whole) : undefined }]
  for (const clip of clips) runs = runs.flatMap((run) => clipRun(run, clip))
  const pattern = period ? target.pattern(dashes, period) : 0
  for (const run of runs) (isWide ? addWideRun : addThinRun)(shape, run, pattern)
  return shape
}
