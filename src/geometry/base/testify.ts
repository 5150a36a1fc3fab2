import { dcmp, DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'

export { ANGLE_TOL, DEFAULT_TOL, EXTEND_TOL, SPLINE_TOL } from '#common/numbers/tolerance.ts'

/** Comparisons within a tolerance. */
export class Testify {
  static dcmp = dcmp
  static numberEqual = numberEqual
  static equal = numberEqual

  static isInfinity(v: number): boolean {
    return v === Infinity || v === -Infinity
  }

  /** Whether a distance matters. */
  static isValid(value: number, tol: number = DEFAULT_TOL): boolean {
    return value > tol
  }

  /** To the nearest whole number, or to the nearest multiple of `step`. */
  static dround(x: number, step?: number): number {
    // Adding 0 turns -0 into 0, so that texts made of the result agree.
    return (step ? Math.round(x / step) * step : Math.round(x)) + 0
  }
}
