import { normalizeRadian } from '#geometry/base/angle.ts'

/** The angles θ between 0 and π for which a·cos θ + b·sin θ = c. */
export function getThetaSinCos(a: number, b: number, c: number): number[] {
  const r = Math.hypot(a, b)
  if (Math.abs(c) >= r) return []
  const [phase, turn] = [Math.atan2(b, a), Math.acos(c / r)]
  return [phase + turn, phase - turn].map(normalizeRadian).filter((angle) => angle > 0 && angle < Math.PI)
}
