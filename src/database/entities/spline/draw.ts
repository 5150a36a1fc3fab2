import type { NurbsCurve } from '#common/nurbs/curve.ts'
import type { Point } from '#geometry/base/types.ts'

const MOST_STEPS = 500

const lengthOf = (v: readonly number[]) => Math.hypot(v[0], v[1])

/**
 * The curve as a chain that stays within `gap` of it, each stretch between knots in at least `least` steps. Between two
 * parameters a chord is at most an eighth of the second derivative away, times the square of their difference.
 */
export function splineChain(curve: NurbsCurve, gap: number, least: number): Point[] {
  const { knots, degree } = curve
  const [first] = curve.controlPoints
  const chain = [{ x: first[0], y: first[1] }]
  for (let i = degree; i < knots.length - degree - 1; i++) {
    const [from, to] = [knots[i], knots[i + 1]]
    if (!(to > from)) continue
    const span = to - from
    const bend = Math.max(
      ...[from, from + span / 2, to - span * 1e-9].map((u) => lengthOf(curve.derivativesAt(u).second)),
    )
    const needed = degree === 1 ? 1 : Math.max(least, Math.ceil(span * Math.sqrt(bend / (8 * gap))))
    const steps = Math.min(MOST_STEPS, needed || 1)
    for (let k = 1; k <= steps; k++) {
      const [x, y] = curve.pointAt(from + (span * k) / steps)
      chain.push({ x, y })
    }
  }
  return chain
}
