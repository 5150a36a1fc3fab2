/** Lengths in millimetres that differ by less are the same. */
export const TOLERANCE = 1e-3
/** How far from a segment a point may lie and still be on it. */
export const DISTANCE_TOL = 1e-3
/** Numbers without a unit, such as ratios. */
export const NUMBER_TOL = 1e-4
/** Sine of the angle by which parallel directions may differ. */
export const SINE_TOL = 1e-3

export function isEqual(a: number, b: number, tolerance = NUMBER_TOL): boolean {
  return Math.abs(a - b) <= tolerance
}
