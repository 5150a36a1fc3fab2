/*
 * Carries geometry from its own coordinates into those of a placement and cuts it there.
 * Placements nest: each level appends its transform and adds its mask to the clips. Clips are in
 * the outer coordinates, so points must be placed before they are cut.
 */
import { Matrix } from '#geometry/base/matrix.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { type Clip, clipRun, clipTriangles, type Run, transformClip } from '../clip.ts'
import type { Shape } from '../meshes/mesh.ts'
import type { PieceTarget, Placement } from './target.ts'

export const NOWHERE: Placement = { clips: [] }

/** Where the inside of a geometry is that is placed there itself. */
export function placed({ transform, mask }: { transform?: MatrixRecord; mask?: Clip }, at: Placement): Placement {
  // The mask lies outside the geometry's own transform, so only the outer matrix moves it. The
  // clip list is copied rather than extended, because `at` may serve other geometries too.
  if (!transform && !mask) return at
  const clip = mask && (at.matrix ? transformClip(mask, at.matrix) : mask)
  return {
    matrix: transform && at.matrix ? Matrix.create(at.matrix).append(transform) : (transform ?? at.matrix),
    clips: clip ? [...at.clips, clip] : at.clips,
  }
}

export const scaleOf = (at: Placement) => (at.matrix ? Matrix.calcScaleValue(at.matrix) : 1)
/** A display length of something that is used there, in drawing units. */
export const getDisplaySimpleDisplayLen = (length: number, at = NOWHERE) => length * scaleOf(at)
/**
 * Without a matrix this answers the very same point, not a copy.
 */
export const place = (p: Point, at: Placement) => (at.matrix ? transform(p, at.matrix) : p)

export function clipped(shape: Shape, at: Placement, target: PieceTarget): Shape {
  let result = shape
  let spare = target.spare
  for (const clip of at.clips) {
    const cut = clipTriangles(result, clip, spare)
    // Two buffers take turns: after a cut the former input is free to receive the next one. The
    // result may be either buffer, so callers must use the answer, not the shape they passed.
    if (cut !== result) spare = result
    result = cut
  }
  return result
}

export const clipRuns = (runs: readonly Run[], clips: readonly Clip[]) =>
  clips.reduce((list, clip) => list.flatMap((run) => clipRun(run, clip)), runs)

/**
 * Works in place and covers only the vertices in use, two numbers each.
 */
export function transformBuffer({ xy, vertexCount }: Shape, matrix: MatrixRecord | undefined): void {
  if (matrix) GeoPoint.transformBuffer(xy, matrix, 2, 2 * vertexCount)
}
