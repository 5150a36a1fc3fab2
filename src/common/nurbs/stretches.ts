import type { CurveData } from './data.ts'
import { bezierRows, spansOf, toRows } from './refine.ts'

/** How far a stretch may bend: the change of its direction vector over its length, about half a radian. */
const MAX_BEND = 0.5
/** Cusps never become straight. */
const MAX_HALVINGS = 12

interface Piece {
  rows: number[][]
  from: number
  to: number
}

/**
 * A curve cut into nearly straight polynomials with a tree of boxes over them: what every search on the curve works
 * on. Coordinates are relative to `origin`. Made once for each curve.
 */
export class Stretches {
  readonly origin: number[]
  readonly dim: number
  readonly degree: number
  readonly rational: boolean
  readonly count: number
  /** Parameters at which the stretches begin, and the end of the last one. */
  readonly starts: Float64Array
  /** Coordinates at those parameters. */
  readonly joints: Float64Array
  /** How far a stretch strays from the segment between its ends. */
  readonly slack: Float64Array
  /** Lower and upper bounds of node `n`, whose children are 2n and 2n + 1; the stretches are the last `count` nodes. */
  readonly boxes: Float64Array
  /** Point, first and second derivative (by the stretch's own parameter from 0 to 1) that `evaluate` left. */
  readonly point: Float64Array
  readonly first: Float64Array
  readonly second: Float64Array
  /** Coefficients in ascending order: for each stretch, for each coordinate (and the weight of a rational curve). */
  readonly coefficients: Float64Array

  /** Takes a curve with clamped knots. */
  constructor(curve: CurveData) {
    const { origin, rational, rows } = toRows(curve)
    const { degree, knots } = curve
    this.origin = origin
    this.rational = rational
    this.degree = degree
    this.dim = origin.length
    const pieces = spansOf(curve).flatMap((span) => {
      const piece = { rows: bezierRows(rows, knots, degree, span), from: knots[span], to: knots[span + 1] }
      return straightened(piece, this.dim, rational)
    })
    const width = rational ? this.dim + 1 : this.dim
    this.count = pieces.length
    this.starts = Float64Array.from([...pieces.map((p) => p.from), pieces[pieces.length - 1].to])
    this.joints = new Float64Array((this.count + 1) * this.dim)
    this.slack = new Float64Array(this.count)
    this.boxes = new Float64Array(4 * this.count * this.dim)
    this.coefficients = new Float64Array(this.count * width * (degree + 1))
    this.point = new Float64Array(this.dim)
    this.first = new Float64Array(width)
    this.second = new Float64Array(width)
    pieces.forEach((piece, i) => {
      const points = projected(piece.rows, this.dim, rational)
      this.joints.set(points[0], i * this.dim)
      this.joints.set(points[degree], (i + 1) * this.dim)
      this.slack[i] = strayOf(points)
      this.setBox(this.count + i, points)
      this.setCoefficients(i * width * (degree + 1), piece.rows)
    })
    for (let node = this.count - 1; node > 0; node--) this.joinBoxes(node)
  }

  private setBox(node: number, points: number[][]): void {
    for (let k = 0; k < this.dim; k++) {
      const values = points.map((p) => p[k])
      this.boxes[2 * node * this.dim + k] = Math.min(...values)
      this.boxes[(2 * node + 1) * this.dim + k] = Math.max(...values)
    }
  }

  private joinBoxes(node: number): void {
    const { boxes, dim } = this
    for (let k = 0; k < dim; k++) {
      const [low, high] = [2 * node * dim + k, (2 * node + 1) * dim + k]
      boxes[low] = Math.min(boxes[4 * node * dim + k], boxes[(4 * node + 2) * dim + k])
      boxes[high] = Math.max(boxes[(4 * node + 1) * dim + k], boxes[(4 * node + 3) * dim + k])
    }
  }

  private setCoefficients(at: number, rows: number[][]): void {
    let differences = rows
    let binomial = 1
    for (let k = 0; k <= this.degree; k++) {
      for (let c = 0; c < rows[0].length; c++) {
        this.coefficients[at + c * (this.degree + 1) + k] = binomial * differences[0][c]
      }
      differences = differences.slice(1).map((row, i) => row.map((v, c) => v - differences[i][c]))
      binomial = (binomial * (this.degree - k)) / (k + 1)
    }
  }

  /** Index of the stretch that holds the parameter; the last one for the end of the curve. */
  find(u: number): number {
    let low = 0
    let high = this.count
    while (high - low > 1) {
      const middle = (low + high) >> 1
      if (u >= this.starts[middle]) low = middle
      else high = middle
    }
    return low
  }

  paramOf(stretch: number, s: number): number {
    return this.starts[stretch] + s * (this.starts[stretch + 1] - this.starts[stretch])
  }

  /** Coefficients of one coordinate along a stretch; index `dim` is the weight. */
  along(stretch: number, coordinate: number): Float64Array {
    const size = this.degree + 1
    const width = this.first.length
    const at = (stretch * width + coordinate) * size
    return this.coefficients.subarray(at, at + size)
  }

  /** Leaves point and derivatives at `s`, from 0 to 1 along the stretch, in `point`, `first` and `second`. */
  evaluate(stretch: number, s: number): void {
    const { coefficients, degree, dim, point, first, second } = this
    const width = first.length
    let at = stretch * width * (degree + 1) + degree
    let weight = 1
    for (let c = 0; c < width; c++, at += degree + 1) {
      let value = coefficients[at]
      let slope = 0
      let bend = 0
      for (let k = 1; k <= degree; k++) {
        bend = bend * s + slope
        slope = slope * s + value
        value = value * s + coefficients[at - k]
      }
      if (c < dim) point[c] = value
      else weight = value
      first[c] = slope
      second[c] = 2 * bend
    }
    if (!this.rational) return
    for (let c = 0; c < dim; c++) {
      point[c] /= weight
      first[c] = (first[c] - first[dim] * point[c]) / weight
      second[c] = (second[c] - 2 * first[dim] * first[c] - second[dim] * point[c]) / weight
    }
  }
}

function projected(rows: number[][], dim: number, rational: boolean): number[][] {
  return rational ? rows.map((row) => row.slice(0, dim).map((c) => c / row[dim])) : rows
}

function straightened(piece: Piece, dim: number, rational: boolean, halvings = 0): Piece[] {
  if (halvings === MAX_HALVINGS || isNearlyStraight(piece.rows, dim, rational)) return [piece]
  const [before, after] = halves(piece.rows)
  const middle = (piece.from + piece.to) / 2
  return [
    ...straightened({ rows: before, from: piece.from, to: middle }, dim, rational, halvings + 1),
    ...straightened({ rows: after, from: middle, to: piece.to }, dim, rational, halvings + 1),
  ]
}

function isNearlyStraight(rows: number[][], dim: number, rational: boolean): boolean {
  const points = projected(rows, dim, rational)
  const degree = points.length - 1
  const chord = Math.hypot(...points[degree].map((c, k) => c - points[0][k]))
  let bend = 0
  for (let i = 2; i <= degree; i++) {
    bend = Math.max(bend, Math.hypot(...points[i].map((c, k) => c - 2 * points[i - 1][k] + points[i - 2][k])))
  }
  if (bend * degree * (degree - 1) > MAX_BEND * chord) return false
  if (!rational) return true
  const weights = rows.map((row) => row[dim])
  return Math.max(...weights) <= 1.5 * Math.min(...weights)
}

function halves(rows: number[][]): [number[][], number[][]] {
  const before = [rows[0]]
  const after = [rows[rows.length - 1]]
  let level = rows
  while (level.length > 1) {
    const points = level
    level = points.slice(1).map((row, i) => row.map((v, c) => (v + points[i][c]) / 2))
    before.push(level[0])
    after.push(level[level.length - 1])
  }
  return [before, after.reverse()]
}

/** Largest distance of the points from the segment between the first and the last one. */
function strayOf(points: number[][]): number {
  const start = points[0]
  const chord = points[points.length - 1].map((c, k) => c - start[k])
  const square = chord.reduce((sum, c) => sum + c * c, 0)
  return points.reduce((most, point) => {
    const offset = point.map((c, k) => c - start[k])
    const dot = offset.reduce((sum, c, k) => sum + c * chord[k], 0)
    const t = square ? Math.min(Math.max(dot / square, 0), 1) : 0
    return Math.max(most, Math.hypot(...offset.map((c, k) => c - t * chord[k])))
  }, 0)
}
