import { type CurveData, domainOf, isRational } from './data.ts'

/**
 * Control points for calculating: relative to the first one, since building coordinates would cost half of the
 * digits, and for a rational curve as (x·w, y·w, …, w).
 */
export interface Rows {
  origin: number[]
  rational: boolean
  rows: number[][]
}

export function toRows(curve: CurveData): Rows {
  const origin = curve.controlPoints[0]
  const rational = isRational(curve)
  const rows = curve.controlPoints.map((point, i) => {
    if (!rational) return point.map((c, k) => c - origin[k])
    const w = curve.weights![i]
    return [...point.map((c, k) => (c - origin[k]) * w), w]
  })
  return { origin, rational, rows }
}

function fromRows({ origin, rational }: Rows, rows: number[][], knots: number[], degree: number): CurveData {
  if (!rational) return { degree, knots, controlPoints: rows.map((row) => origin.map((c, k) => c + row[k])) }
  const dim = origin.length
  return {
    degree,
    knots,
    controlPoints: rows.map((row) => origin.map((c, k) => c + row[k] / row[dim])),
    weights: rows.map((row) => row[dim]),
  }
}

const mix = (a: number[], b: number[], t: number) => a.map((c, k) => c + (b[k] - c) * t)

/** Puts the knot `u` in once more; the curve stays as it is. */
function insert(knots: number[], rows: number[][], degree: number, u: number): void {
  const span = knots.findIndex((k) => k > u) - 1
  const last = span - multiplicity(knots, u)
  const replaced = []
  for (let i = span - degree + 1; i <= last; i++) {
    replaced.push(mix(rows[i - 1], rows[i], (u - knots[i]) / (knots[i + degree] - knots[i])))
  }
  rows.splice(span - degree + 1, replaced.length - 1, ...replaced)
  knots.splice(span + 1, 0, u)
}

const multiplicity = (knots: number[], u: number) => knots.reduce((count, k) => count + (k === u ? 1 : 0), 0)

/** `u` itself, or the knot that differs from it by rounding only: a span of that length would spoil the curve. */
function nearKnot(curve: CurveData, u: number): number {
  const [start, end] = domainOf(curve)
  const tol = (end - start) * 1e-10
  return curve.knots.find((k) => Math.abs(k - u) <= tol) ?? u
}

/** The part of the curve from parameter `from` to `to`, beginning and ending at control points of its own. */
export function partOf(curve: CurveData, from: number, to: number): CurveData {
  const { degree } = curve
  const lifted = toRows(curve)
  const rows = [...lifted.rows]
  const knots = [...curve.knots]
  const [start, end] = [nearKnot(curve, from), nearKnot(curve, to)]
  for (const u of [start, end]) {
    for (let have = multiplicity(knots, u); have < degree; have++) insert(knots, rows, degree, u)
  }
  // The last `degree` of the knots at the start and the first `degree` of those at the end belong to the part.
  const first = knots.lastIndexOf(start) - degree
  const last = knots.indexOf(end) - 1
  const inner = knots.slice(first + degree + 1, last + 1)
  const ends = (u: number) => Array<number>(degree + 1).fill(u)
  return fromRows(lifted, rows.slice(first, last + 1), [...ends(start), ...inner, ...ends(end)], degree)
}

/** The same curve with knots that begin and end at its first and last control point. */
export function clamped(curve: CurveData): CurveData {
  const { knots } = curve
  const [start, end] = domainOf(curve)
  const isClamped = knots[0] === start && knots[knots.length - 1] === end
  return isClamped ? curve : partOf(curve, start, end)
}

/** Parts before and after a parameter; at an end of the curve one of them doesn't exist. */
export function splitAt(curve: CurveData, u: number): [before: CurveData | undefined, after: CurveData | undefined] {
  const [start, end] = domainOf(curve)
  const at = nearKnot(curve, u)
  if (!(at > start)) return [undefined, clamped(curve)]
  if (!(at < end)) return [clamped(curve), undefined]
  return [partOf(curve, start, at), partOf(curve, at, end)]
}

export function insertKnot(curve: CurveData, u: number): CurveData {
  const lifted = toRows(curve)
  const rows = [...lifted.rows]
  const knots = [...curve.knots]
  insert(knots, rows, curve.degree, u)
  return fromRows(lifted, rows, knots, curve.degree)
}

/** One curve that runs through `first` and then through `second`, which begins where the first ends. */
export function joined(first: CurveData, second: CurveData): CurveData {
  const { degree } = first
  const shift = first.knots[first.knots.length - 1] - second.knots[0]
  const knots = [...first.knots.slice(0, -1), ...second.knots.slice(degree + 1).map((k) => k + shift)]
  const controlPoints = [...first.controlPoints, ...second.controlPoints.slice(1)]
  if (!isRational(first) && !isRational(second)) return { degree, knots, controlPoints }
  const before = first.weights ?? first.controlPoints.map(() => 1)
  const after = second.weights ?? second.controlPoints.map(() => 1)
  const factor = before[before.length - 1] / after[0]
  return { degree, knots, controlPoints, weights: [...before, ...after.slice(1).map((w) => w * factor)] }
}

/**
 * Control points of the polynomial between knots `span` and `span + 1`. They are read from and written to flat lists
 * with `width` numbers for each point, since every curve of a drawing passes through here when it is first touched.
 */
export function bezierPoints(
  points: ArrayLike<number>,
  width: number,
  { knots, degree }: CurveData,
  span: number,
): Float64Array {
  const size = (degree + 1) * width
  const first = (span - degree) * width
  const result = new Float64Array(size)
  const work = new Float64Array(size)
  const [a, b] = [knots[span], knots[span + 1]]
  for (let ofB = 0; ofB <= degree; ofB++) {
    for (let k = 0; k < size; k++) work[k] = points[first + k]
    for (let level = 1; level <= degree; level++) {
      const u = level <= ofB ? b : a
      for (let j = degree; j >= level; j--) {
        const i = span - degree + j
        const share = (u - knots[i]) / (knots[i + degree - level + 1] - knots[i])
        for (let k = j * width; k < (j + 1) * width; k++)
          work[k] = work[k - width] + (work[k] - work[k - width]) * share
      }
    }
    for (let k = 0; k < width; k++) result[ofB * width + k] = work[degree * width + k]
  }
  return result
}

/** Positions of the knots after which the parameter moves on: one for each polynomial piece. */
export function spansOf({ knots, degree }: CurveData): number[] {
  const spans = []
  for (let i = degree; i < knots.length - degree - 1; i++) if (knots[i + 1] > knots[i]) spans.push(i)
  return spans
}

/** The polynomial pieces of the curve as curves of their own, each over its stretch of parameters. */
export function bezierPieces(curve: CurveData): CurveData[] {
  const { knots, degree } = curve
  const lifted = toRows(curve)
  const width = lifted.rows[0].length
  const points = lifted.rows.flat()
  return spansOf(curve).map((span) => {
    const ends = [knots[span], knots[span + 1]].flatMap((u) => Array<number>(degree + 1).fill(u))
    const flat = bezierPoints(points, width, curve, span)
    const rows = Array.from({ length: degree + 1 }, (_, i) => [...flat.subarray(i * width, (i + 1) * width)])
    return fromRows(lifted, rows, ends, degree)
  })
}
