import type { Stretches } from './stretches.ts'

export interface Nearest {
  /** Curve parameter of the nearest point. */
  u: number
  distance: number
}

/** The point of the curve nearest to `target`. Boxes and chords rule out nearly all stretches before any is searched. */
export function nearestOn(curve: Stretches, target: readonly number[]): Nearest {
  const { count, slack } = curve
  const local = curve.origin.map((c, k) => (target[k] ?? 0) - c)
  let best = Infinity
  let bestStretch = 0
  let bestS = 0

  const visit = (node: number) => {
    if (node < count) {
      const left = boxDistance(curve, 2 * node, local)
      const right = boxDistance(curve, 2 * node + 1, local)
      const nearer = left <= right ? 2 * node : 2 * node + 1
      if (Math.min(left, right) < best) visit(nearer)
      if (Math.max(left, right) < best) visit(nearer ^ 1)
      return
    }
    const stretch = node - count
    const { s, distance } = chordFoot(curve, stretch, local)
    const least = distance - slack[stretch]
    if (least > 0 && least * least >= best) return
    const refined = refine(curve, stretch, s, local)
    const square = squareDistance(curve.point, local)
    if (square >= best) return
    best = square
    bestStretch = stretch
    bestS = refined
  }
  visit(1)
  return { u: curve.paramOf(bestStretch, bestS), distance: Math.sqrt(best) }
}

function squareDistance(point: Float64Array, target: number[]): number {
  let sum = 0
  for (let k = 0; k < target.length; k++) sum += (point[k] - target[k]) ** 2
  return sum
}

function boxDistance({ boxes, dim }: Stretches, node: number, target: number[]): number {
  let sum = 0
  for (let k = 0; k < dim; k++) {
    const out = Math.max(boxes[2 * node * dim + k] - target[k], target[k] - boxes[(2 * node + 1) * dim + k], 0)
    sum += out * out
  }
  return sum
}

/** The target's foot on the segment between the stretch's ends. */
function chordFoot({ joints, dim }: Stretches, stretch: number, target: number[]): { s: number; distance: number } {
  const at = stretch * dim
  let dot = 0
  let length = 0
  let offset = 0
  for (let k = 0; k < dim; k++) {
    const chord = joints[at + dim + k] - joints[at + k]
    const to = target[k] - joints[at + k]
    dot += chord * to
    length += chord * chord
    offset += to * to
  }
  const s = length > 0 ? Math.min(Math.max(dot / length, 0), 1) : 0
  return { s, distance: Math.sqrt(Math.max(offset - 2 * s * dot + s * s * length, 0)) }
}

/** Newton steps towards the foot of the perpendicular; leaves the point in `curve.point`. */
function refine(curve: Stretches, stretch: number, s: number, target: number[]): number {
  const { dim, point, first, second } = curve
  for (let round = 0; round < 20; round++) {
    curve.evaluate(stretch, s)
    let slope = 0
    let speed = 0
    let bend = 0
    for (let k = 0; k < dim; k++) {
      const off = point[k] - target[k]
      slope += off * first[k]
      speed += first[k] * first[k]
      bend += off * second[k]
    }
    // Beyond the centre of curvature the full step would run to the farthest point.
    const next = s - slope / (speed + bend > speed / 4 ? speed + bend : speed)
    const clamped = next > 0 ? Math.min(next, 1) : 0
    if (Math.abs(clamped - s) < 1e-12) return s
    s = clamped
  }
  curve.evaluate(stretch, s)
  return s
}
