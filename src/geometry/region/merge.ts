import { DEFAULT_TOL, HATCH_TOL } from '#common/numbers/tolerance.ts'
import { GeoArc } from '../arc/arc.ts'
import { arcBetween, arcCircle } from '../arc/arcMath.ts'
import { GeoCircle } from '../arc/circle.ts'
import type { GeoCurve } from '../curve/curve.ts'
import { GeoLine } from '../line/line.ts'
import { distance, samePoint } from '../base/vec.ts'
import { isEntPathDup } from './coincident.ts'
import { type SimpleCurve, simpleCurves } from './track.ts'

/** The curve that two pieces of it form, the second going on where the first ends. */
function joined(a: SimpleCurve, b: SimpleCurve, tol: number): SimpleCurve | undefined {
  if (a instanceof GeoLine && b instanceof GeoLine) {
    // Pieces that turn back on each other would lose the tip between them.
    const goesOn = samePoint(a.p2, b.p1, tol) && distance(a.p1, b.p2) > Math.max(a.getLength(), b.getLength())
    return goesOn && a.isColinear(b, tol) ? new GeoLine(a.p1, b.p2) : undefined
  }
  if (!(a instanceof GeoArc && b instanceof GeoArc)) return undefined
  if (a.isSweep !== b.isSweep || !samePoint(a.end, b.start, tol) || !a.isColinear(b, tol)) return undefined
  const { cx, cy, radius } = arcCircle(a)
  if (samePoint(a.start, b.end)) return new GeoCircle(cx, cy, radius)
  return GeoArc.toGeo(arcBetween({ x: cx, y: cy }, a.start, b.end, a.isSweep))
}

/** Lets the last merged curve take in a piece that continues it; false when it doesn't. */
export function mergeCons(
  merged: SimpleCurve[],
  pieces: readonly SimpleCurve[],
  position: number,
  tol: number = DEFAULT_TOL,
): boolean {
  const last = merged[merged.length - 1]
  const whole = last && joined(last, pieces[position], tol)
  if (whole) merged[merged.length - 1] = whole
  return whole !== undefined
}

/** The curves round an outline with neighbouring pieces of one curve in one. */
export function mergeHatchConLines(pieces: readonly SimpleCurve[], tol?: number): SimpleCurve[] {
  const merged: SimpleCurve[] = []
  pieces.forEach((piece, i) => {
    if (!mergeCons(merged, pieces, i, tol)) merged.push(piece)
  })
  // The outline may begin in the middle of a curve.
  if (merged.length > 2 && mergeCons(merged, merged, 0, tol)) merged.shift()
  return merged
}

/** The pieces of the first curves that lie on none of the second, or only the first of them, and the second merged. */
export function getDiffPaths(
  contours1: readonly GeoCurve[],
  contours2: readonly GeoCurve[],
  isAll = false,
  tol: number = HATCH_TOL,
): { paths: SimpleCurve[]; contours2: SimpleCurve[] } {
  const merged = mergeHatchConLines(contours2.flatMap(simpleCurves), tol)
  const isElsewhere = (piece: SimpleCurve) => !merged.some((other) => isEntPathDup(piece, other, tol))
  const pieces = contours1.flatMap(simpleCurves)
  const first = pieces.find(isElsewhere)
  return { paths: isAll ? pieces.filter(isElsewhere) : first ? [first] : [], contours2: merged }
}
