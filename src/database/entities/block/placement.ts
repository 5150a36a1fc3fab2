import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { transform } from '#geometry/base/vec.ts'
import { mirroring } from '../base/motions.ts'

/** How a block stands in what holds it: scaled, then turned, then moved. */
export interface Placement {
  position: Point
  sx: number
  sy: number
  /** Degrees. */
  rotate: number
}

/** Scales and a rotation as records may lack them. */
export interface StoredPlacement {
  position?: Point
  sx?: number
  sy?: number
  rotate?: number
}

/** Of an object whose parameters are in the drawing's coordinates. */
export const atOrigin = (): Placement => ({ position: { x: 0, y: 0 }, sx: 1, sy: 1, rotate: 0 })

/** What a stored record leaves out, and scales of zero, which would make the content vanish for good. */
export function fillPlacement(record: StoredPlacement & { sz?: number }): void {
  record.position ??= { x: 0, y: 0 }
  record.sx ||= 1
  record.sy ||= 1
  record.sz ||= 1
  record.rotate ??= 0
}

export const placementMatrix = ({ position, sx, sy, rotate }: StoredPlacement): Matrix =>
  Matrix.fromScaleRotationTranslation(sx || 1, sy || 1, rotate ?? 0, position?.x ?? 0, position?.y ?? 0)

/**
 * The way back. A half turn is the same as both scales turned over: `sy` keeps the sign of the earlier one, so that a
 * mirror image is turned over left to right, as `mirroredPlacement` has it. What distorts has no placement: it gives the
 * nearest one.
 */
export function placementOf(matrix: MatrixRecord, earlierSy = 1): Placement {
  const { translateX: x, translateY: y, scaleX, scaleY, rotation } = Matrix.create(matrix).extract()
  const position = { x, y }
  if (scaleY < 0 === earlierSy < 0) return { position, sx: scaleX, sy: scaleY, rotate: rotation }
  return { position, sx: -scaleX, sy: -scaleY, rotate: (rotation + 180) % 360 }
}

/** The parts of any affine matrix, in degrees. Scales are lengths and so never negative. */
export function decomposeMatrix({ a, b, c, d, tx, ty }: MatrixRecord) {
  const skewX = toDegree(Math.atan2(d, c)) - 90
  const skewY = toDegree(Math.atan2(b, a))
  return { x: tx, y: ty, scaleX: Math.hypot(a, b), scaleY: Math.hypot(c, d), skewX, skewY, angle: skewX }
}

/** First `inner`, then `outer`. */
export const combined = (outer: MatrixRecord, inner: MatrixRecord): Matrix => Matrix.create(inner).prepend(outer)

/** Whether scales and a rotation can say what the matrix does: a square may become a rectangle, but no parallelogram. */
export function isPlacement({ a, b, c, d }: MatrixRecord): boolean {
  return Math.abs(a * c + b * d) <= 1e-9 * Math.hypot(a, b) * Math.hypot(c, d)
}

export const isIdentity = ({ a, b, c, d, tx, ty }: MatrixRecord): boolean =>
  a === 1 && b === 0 && c === 0 && d === 1 && tx === 0 && ty === 0

/** The mirror image: the block is turned over left to right, so that its rotation stays one of a half turn. */
export function mirroredPlacement({ position, sx, sy, rotate }: Placement, p1: Point, p2: Point): Placement {
  const line = toDegree(Math.atan2(p2.y - p1.y, p2.x - p1.x))
  return { position: transform(position, mirroring(p1, p2)), sx: -sx, sy, rotate: (2 * line - rotate + 180) % 360 }
}
