import type { Stretches } from './stretches.ts'

export interface Nearest {
  /** Curve parameter of the nearest point. */
  u: number
  distance: number
}

/** Deeper than the tree of any curve. */
const STACK = 32

/**
 * Looks for the point of a curve nearest to a target. It runs for thousands of curves on every move of the pointer:
 * boxes and chords rule out nearly all stretches before any is searched, and nothing is allocated on the way.
 */
export class NearestSearch {
  private readonly target: Float64Array
  private readonly nodes = new Int32Array(STACK)
  private readonly bounds = new Float64Array(STACK)
  private best = 0
  private bestStretch = 0
  private bestS = 0

  constructor(private readonly curve: Stretches) {
    this.target = new Float64Array(curve.dim)
  }

  find(target: readonly number[]): Nearest {
    const { curve, nodes, bounds } = this
    for (let k = 0; k < curve.dim; k++) this.target[k] = (target[k] ?? 0) - curve.origin[k]
    this.best = Infinity
    nodes[0] = 1
    bounds[0] = 0
    for (let size = 1; size > 0; ) {
      size--
      if (bounds[size] >= this.best) continue
      const node = nodes[size]
      if (node >= curve.count) {
        this.visit(node - curve.count)
        continue
      }
      const left = this.boxDistance(2 * node)
      const right = this.boxDistance(2 * node + 1)
      const leftFirst = left <= right
      nodes[size] = leftFirst ? 2 * node + 1 : 2 * node
      bounds[size++] = leftFirst ? right : left
      nodes[size] = leftFirst ? 2 * node : 2 * node + 1
      bounds[size++] = leftFirst ? left : right
    }
    return { u: curve.paramOf(this.bestStretch, this.bestS), distance: Math.sqrt(this.best) }
  }

  private boxDistance(node: number): number {
    const { target } = this
    const { boxes, dim } = this.curve
    let sum = 0
    for (let k = 0, at = 2 * node * dim; k < dim; k++, at++) {
      const value = target[k]
      const out = value < boxes[at] ? boxes[at] - value : value > boxes[at + dim] ? value - boxes[at + dim] : 0
      sum += out * out
    }
    return sum
  }

  private visit(stretch: number): void {
    const { target } = this
    const { joints, dim, slack } = this.curve
    let dot = 0
    let length = 0
    let offset = 0
    for (let k = 0, at = stretch * dim; k < dim; k++, at++) {
      const chord = joints[at + dim] - joints[at]
      const to = target[k] - joints[at]
      dot += chord * to
      length += chord * chord
      offset += to * to
    }
    const s = length > 0 ? Math.min(Math.max(dot / length, 0), 1) : 0
    const least = Math.sqrt(Math.max(offset - 2 * s * dot + s * s * length, 0)) - slack[stretch]
    if (least > 0 && least * least >= this.best) return
    this.refine(stretch, s)
  }

  /** Newton steps towards the foot of the perpendicular. */
  private refine(stretch: number, s: number): void {
    const { curve, target } = this
    const { dim, point, first, second } = curve
    for (let round = 0; ; round++) {
      curve.evaluate(stretch, s)
      let square = 0
      let slope = 0
      let speed = 0
      let bend = 0
      for (let k = 0; k < dim; k++) {
        const off = point[k] - target[k]
        square += off * off
        slope += off * first[k]
        speed += first[k] * first[k]
        bend += off * second[k]
      }
      // Beyond the centre of curvature the full step would run to the farthest point.
      const next = s - slope / (speed + bend > speed / 4 ? speed + bend : speed)
      const clamped = next > 0 ? Math.min(next, 1) : 0
      if (Math.abs(clamped - s) > 1e-12 && round < 20) {
        s = clamped
        continue
      }
      if (square < this.best) {
        this.best = square
        this.bestStretch = stretch
        this.bestS = s
      }
      return
    }
  }
}
