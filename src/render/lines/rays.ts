import type { LetterRun } from '#database/core/objects/renderer.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { along } from '#geometry/base/vec.ts'
import { clipRun, type Run } from '../clip.ts'
import { offsetValueWhenPosTooLarge } from './dashes.ts'
import type { PieceTarget, Ray } from '../geometry/target.ts'
import { addThinRun, addWideRun, lineShader } from './lines.ts'
import { lettersAlong } from '../letters/lineTypeTexts.ts'
import type { Shape } from '../meshes/mesh.ts'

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

/** The stretch inside a box, with how far along it is in patterns. */
function visibleRun(ray: Ray, view: Bbox): Run | undefined {
  const { base, dir, period } = ray
  const span = rayAcross(ray, view)
  if (!span) return undefined
  const way = period ? span.map((distance) => distance / period) : undefined
  if (way) offsetValueWhenPosTooLarge(way)
  return { points: span.map((distance) => along(base, dir, distance)), way }
}

/** The visible part of a line without end. */
export function addRays(shape: Shape, ray: Ray, width: number, view: Bbox, target: PieceTarget): Shape {
  const { dashes, period, clips } = ray
  const isWide = width > 1
  shape.begin(lineShader(isWide, period > 0))
  const visible = visibleRun(ray, view)
  if (!visible) return shape
  const runs = clips.reduce<Run[]>((list, clip) => list.flatMap((run) => clipRun(run, clip)), [visible])
  const pattern = period ? target.pattern(dashes, period) : 0
  for (const run of runs) (isWide ? addWideRun : addThinRun)(shape, run, pattern)
  return shape
}

/** With more patterns in view their letters are too small to be read. */
const MAX_VISIBLE = 200

/** What the line type writes into the visible part. */
export function rayLetters(ray: Ray, view: Bbox): LetterRun[] {
  const { points, way } = visibleRun(ray, view) ?? {}
  if (!ray.lettered || !points || !way || way[1] - way[0] > MAX_VISIBLE) return []
  return lettersAlong(points, way, ray.lettered.lineType, ray.lettered.scale)
}
