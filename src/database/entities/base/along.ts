import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'

/** One, two, three … steps along a length; the length itself counts where a path closes. */
export function stepsAlong(step: number, length: number, withEnd = false): number[] {
  if (!(step > 0) || !(length > 0)) return []
  const count = Math.floor((length + (withEnd ? DEFAULT_TOL : -DEFAULT_TOL)) / step)
  return Array.from({ length: Math.max(0, count) }, (_, i) => Math.min((i + 1) * step, length))
}
