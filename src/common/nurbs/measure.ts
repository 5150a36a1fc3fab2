/*
 * Sums up a curve stretch by stretch: lengths, parameters at given lengths, swept area and extent.
 * Each sample goes through `evaluate`, which leaves its result in buffers that belong to the
 * curve, so they must be read before the next call. A length table has to come from the same curve
 * it is later used with; a lookup then integrates only within the stretch it lands in.
 */
import { rootBetween } from './roots.ts'
import type { Stretches } from './stretches.ts'

/** Gauss–Legendre nodes and weights from 0 to 1: exact to rounding on the nearly straight stretches. */
const NODES: readonly [at: number, weight: number][] = [
  [0.0254460438286207, 0.06474248308443487],
  [0.12923440720030277, 0.13985269574463843],
  [0.2970774243113014, 0.19091502525255935],
  [0.5, 0.20897959183673465],
  [0.7029225756886985, 0.19091502525255935],
  [0.8707655927996972, 0.13985269574463843],
  [0.9745539561713793, 0.06474248308443487],
]

/**
 * Speed per unit of `s`, which runs from 0 to 1 over the stretch, not per unit of the curve
 * parameter.
 */
const speedAt = (curve: Stretches, stretch: number, s: number) => {
  curve.evaluate(stretch, s)
  let square = 0
  for (let k = 0; k < curve.dim; k++) square += curve.first[k] ** 2
  return Math.sqrt(square)
}

/** Length of a stretch from its beginning to `s`. */
function stretchLength(curve: Stretches, stretch: number, s: number): number {
  // The nodes are squeezed into 0 … `s` and the sum is scaled to match: for s = 0.5 the middle
  // node samples at 0.25.
  return s * NODES.reduce((sum, [at, weight]) => sum + weight * speedAt(curve, stretch, s * at), 0)
}

/** Lengths from the curve's start to the beginning of each stretch, and to its end. */
export function lengthTable(curve: Stretches): Float64Array {
  const lengths = new Float64Array(curve.count + 1)
  for (let i = 0; i < curve.count; i++) lengths[i + 1] = lengths[i] + stretchLength(curve, i, 1)
  return lengths
}

export function lengthUntil(curve: Stretches, lengths: Float64Array, u: number): number {
  const stretch = curve.find(u)
  const [from, to] = [curve.starts[stretch], curve.starts[stretch + 1]]
  return lengths[stretch] + stretchLength(curve, stretch, Math.min(Math.max((u - from) / (to - from), 0), 1))
}

/** Parameters at lengths from the start, which must ascend. */
export function paramsAtLengths(curve: Stretches, lengths: Float64Array, wanted: number[]): number[] {
  let stretch = 0
  return wanted.map((length) => {
    // The stretch is kept from one length to the next and only moves forward, which is why the
    // lengths must ascend.
    while (stretch < curve.count - 1 && lengths[stretch + 1] < length) stretch++
    const whole = lengths[stretch + 1] - lengths[stretch]
    const rest = length - lengths[stretch]
    let s = whole > 0 ? Math.min(Math.max(rest / whole, 0), 1) : 0
    let [low, high] = [0, 1]
    for (let round = 0; round < 50; round++) {
      const off = stretchLength(curve, stretch, s) - rest
      if (Math.abs(off) <= 1e-14 * lengths[curve.count]) break
      if (off > 0) high = s
      else low = s
      const next = s - off / speedAt(curve, stretch, s)
      // A Newton step that leaves the bracket, or is infinite because the speed is 0, gives way to
      // halving. A length past the end of the curve starts at s = 1 and raises `low` to 1, so it
      // stays there.
      s = next > low && next < high ? next : (low + high) / 2
    }
    return curve.paramOf(stretch, s)
  })
}

/** Twice the area between the curve and its origin, positive when it runs counter-clockwise. */
export function sweptArea(curve: Stretches): number {
  let sum = 0
  for (let i = 0; i < curve.count; i++) {
    for (const [at, weight] of NODES) {
      curve.evaluate(i, at)
      // Points are relative to the origin. For an open curve the area is closed by straight lines
      // from the origin to both ends.
      sum += weight * (curve.point[0] * curve.first[1] - curve.point[1] * curve.first[0])
    }
  }
  return sum
}

/** Least and greatest values of every coordinate. */
export function extentOf(curve: Stretches): { low: number[]; high: number[] } {
  const { joints, boxes, count, dim, origin, point, first, second } = curve
  const low = Array<number>(dim).fill(Infinity)
  const high = Array<number>(dim).fill(-Infinity)
  for (let k = 0; k < dim; k++) {
    const include = (value: number) => {
      low[k] = Math.min(low[k], value)
      high[k] = Math.max(high[k], value)
    }
    for (let at = k; at < joints.length; at += dim) include(joints[at])
    for (let i = 0; i < count; i++) {
      const at = 2 * (count + i) * dim + k
      // The joints are already included, so a box within the extent so far can't widen it and the
      // search is spared.
      if (boxes[at] >= low[k] && boxes[at + dim] <= high[k]) continue
      const slopeAt = (s: number) => {
        curve.evaluate(i, s)
        return [first[k], second[k]] as const
      }
      const slopes = [0, 0.5, 1].map((s) => slopeAt(s)[0])
      // Slopes 2, −1, −3 change sign in the first half only, so the turn is sought from 0 to 0.5,
      // with a falling slope.
      for (const half of [0, 1]) {
        if (slopes[half] * slopes[half + 1] >= 0) continue
        curve.evaluate(i, rootBetween(slopeAt, half / 2, (half + 1) / 2, slopes[half] < 0))
        include(point[k])
      }
    }
  }
  return { low: low.map((value, k) => value + origin[k]), high: high.map((value, k) => value + origin[k]) }
}
