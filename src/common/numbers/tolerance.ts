/** Lengths in drawing units that differ by less are the same. */
export const DEFAULT_TOL = 1e-6
/** Angles in degrees. */
export const ANGLE_TOL = 0.01
export const SPLINE_TOL = 1e-3
export const EXTEND_TOL = 0.1
export const HATCH_TOL = 1e-3
/** Pieces that a full circle is cut into for drawing at ordinary precision. */
export const CIRCLE_SPLIT_NUM = 72

export function numberEqual(a: number, b: number, tol = DEFAULT_TOL): boolean {
  return Math.abs(a - b) <= tol
}

/** -1, 0 or 1 as `x` lies below, at or above zero. */
export function dcmp(x: number, tol = DEFAULT_TOL): -1 | 0 | 1 {
  return Math.abs(x) <= tol ? 0 : x < 0 ? -1 : 1
}
