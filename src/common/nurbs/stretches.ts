import type { CurveData } from './data.ts'
import { bezierPoints, spansOf, toRows } from './refine.ts'

/** How far a stretch may bend: the change of its direction vector over its length, about half a radian. */
const MAX_BEND = 0.5
/** Cusps never become straight. */
const MAX_HALVINGS = 12

/** A polynomial by its control points, in a flat list. */
interface Piece {
  points: Float64Array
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
  /** Coefficients in ascending order: for each stretch, for each coordinate (and the weight of a rational curve). */
  readonly coefficients: Float64Array
  /** Point, first and second derivative (by the stretch's own parameter from 0 to 1) that `evaluate` left. */
  readonly point: Float64Array
  readonly first: Float64Array
  readonly second: Float64Array

  /** Takes a curve with clamped knots. */
  constructor(curve: CurveData) {
    const { origin, rational, rows } = toRows(curve)
    const { degree, knots } = curve
    const dim = origin.length
    const width = rows[0].length
    this.origin = origin
    this.rational = rational
    this.degree = degree
    this.dim = dim
    const flat = rows.flat()
    const pieces: Piece[] = []
    for (const span of spansOf(curve)) {
      const points = bezierPoints(flat, width, curve, span)
      addStraight(pieces, { points, from: knots[span], to: knots[span + 1] }, dim, width, 0)
    }
    this.count = pieces.length
    this.starts = new Float64Array(this.count + 1)
    this.joints = new Float64Array((this.count + 1) * dim)
    this.slack = new Float64Array(this.count)
    this.boxes = new Float64Array(4 * this.count * dim)
    this.coefficients = new Float64Array(this.count * width * (degree + 1))
    this.point = new Float64Array(dim)
    this.first = new Float64Array(width)
    this.second = new Float64Array(width)
    pieces.forEach(({ points, from, to }, i) => {
      this.starts[i] = from
      this.starts[i + 1] = to
      this.setCoefficients(i, points, width)
      if (rational) project(points, dim)
      for (let k = 0; k < dim; k++) {
        this.joints[i * dim + k] = points[k]
        this.joints[(i + 1) * dim + k] = points[degree * width + k]
      }
      this.slack[i] = strayOf(points, dim, width)
      this.setBox(this.count + i, points, width)
    })
    for (let node = this.count - 1; node > 0; node--) this.joinBoxes(node)
  }

  private setBox(node: number, points: Float64Array, width: number): void {
    for (let k = 0; k < this.dim; k++) {
      let [low, high] = [points[k], points[k]]
      for (let at = k + width; at < points.length; at += width) {
        if (points[at] < low) low = points[at]
        else if (points[at] > high) high = points[at]
      }
      this.boxes[2 * node * this.dim + k] = low
      this.boxes[(2 * node + 1) * this.dim + k] = high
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

  private setCoefficients(stretch: number, points: Float64Array, width: number): void {
    const { degree, coefficients } = this
    for (let c = 0; c < width; c++) {
      const at = (stretch * width + c) * (degree + 1)
      for (let k = 0; k <= degree; k++) coefficients[at + k] = points[k * width + c]
      // Repeated differences leave those of order k in place k.
      for (let order = 1; order <= degree; order++) {
        for (let k = degree; k >= order; k--) coefficients[at + k] -= coefficients[at + k - 1]
      }
      for (let k = 1, binomial = degree; k <= degree; k++) {
        coefficients[at + k] *= binomial
        binomial = (binomial * (degree - k)) / (k + 1)
      }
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
    const at = (stretch * this.first.length + coordinate) * size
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

/** Divides by the weights, which stay in place. */
function project(points: Float64Array, dim: number): void {
  for (let at = 0; at < points.length; at += dim + 1) {
    for (let k = at; k < at + dim; k++) points[k] /= points[at + dim]
  }
}

function addStraight(pieces: Piece[], piece: Piece, dim: number, width: number, halvings: number): void {
  if (halvings === MAX_HALVINGS || isNearlyStraight(piece.points, dim, width)) {
    pieces.push(piece)
    return
  }
  const { from, to } = piece
  const middle = (from + to) / 2
  const after = cutInHalf(piece.points, width)
  addStraight(pieces, { points: piece.points, from, to: middle }, dim, width, halvings + 1)
  addStraight(pieces, { points: after, from: middle, to }, dim, width, halvings + 1)
}

function isNearlyStraight(points: Float64Array, dim: number, width: number): boolean {
  const last = points.length - width
  const degree = last / width
  if (width > dim) {
    let [low, high] = [Infinity, 0]
    for (let at = dim; at < points.length; at += width) {
      low = Math.min(low, points[at])
      high = Math.max(high, points[at])
    }
    if (high > 1.5 * low) return false
    points = points.slice()
    project(points, dim)
  }
  let chord = 0
  for (let k = 0; k < dim; k++) chord += (points[last + k] - points[k]) ** 2
  const limit = (chord * MAX_BEND ** 2) / (degree * (degree - 1)) ** 2
  for (let at = 2 * width; at <= last; at += width) {
    let bend = 0
    for (let k = at; k < at + dim; k++) bend += (points[k] - 2 * points[k - width] + points[k - 2 * width]) ** 2
    if (bend > limit) return false
  }
  return true
}

/** Leaves the first half in `points` and answers the second. */
function cutInHalf(points: Float64Array, width: number): Float64Array {
  const after = new Float64Array(points.length)
  const last = points.length - width
  for (let start = 0; start <= last; start += width) {
    for (let k = 0; k < width; k++) after[last - start + k] = points[last + k]
    for (let k = points.length - 1; k >= start + width; k--) points[k] = (points[k] + points[k - width]) / 2
  }
  return after
}

/** Largest distance of the points from the segment between the first and the last one. */
function strayOf(points: Float64Array, dim: number, width: number): number {
  const last = points.length - width
  let square = 0
  for (let k = 0; k < dim; k++) square += (points[last + k] - points[k]) ** 2
  let most = 0
  for (let at = width; at < last; at += width) {
    let dot = 0
    let offset = 0
    for (let k = 0; k < dim; k++) {
      const to = points[at + k] - points[k]
      dot += to * (points[last + k] - points[k])
      offset += to * to
    }
    const t = square ? Math.min(Math.max(dot / square, 0), 1) : 0
    most = Math.max(most, offset - 2 * t * dot + t * t * square)
  }
  return Math.sqrt(most)
}
