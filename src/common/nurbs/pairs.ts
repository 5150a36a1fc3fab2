/*
 * Finds where two plane curves meet, or one meets itself, by descending pairs of box-tree nodes
 * and dropping pairs whose boxes are apart. Pairs of leaves are solved as single stretches and
 * give candidates, several of which may stand for one meeting. `meetings` then groups these, drops
 * the groups that run along the other curve and keeps the best of each. Both curves may be the
 * same object, so values in its evaluation buffers must be copied out before the other side is
 * evaluated.
 */
import { type CurvePoint, leastOff, pointAt, runsAlong, runsOf, sOf } from './loci.ts'
import { rootBetween } from './roots.ts'
import type { Stretches } from './stretches.ts'

/** A meeting point of two plane curves: `u` on the first, `v` on the second. */
export interface CurveMeeting extends CurvePoint {
  v: number
}

interface Candidate {
  u: number
  v: number
  off: number
}

/** Where two plane curves meet. Stretches that run along each other don't count. */
export function meetCurve(a: Stretches, b: Stretches, tol: number): CurveMeeting[] {
  const candidates: Candidate[] = []
  const visit = (i: number, j: number) => {
    if (areApart(a, i, b, j, tol)) return
    const [leafA, leafB] = [i >= a.count, j >= b.count]
    if (leafA && leafB) candidates.push(...meetStretch(a, i - a.count, b, j - b.count, tol))
    else if (leafB || (!leafA && sizeOf(a, i) > sizeOf(b, j))) {
      // The larger box is split unless it is a leaf, so both boxes shrink at a similar pace.
      visit(2 * i, j)
      visit(2 * i + 1, j)
    } else {
      visit(i, 2 * j)
      visit(i, 2 * j + 1)
    }
  }
  visit(1, 1)
  return meetings(a, b, candidates, tol)
}

/** Where a plane curve crosses itself, once for each crossing: `u` is the earlier parameter, `v` the later one. */
export function meetItself(curve: Stretches, tol: number): CurveMeeting[] {
  const candidates: Candidate[] = []
  const { count } = curve
  const visit = (i: number, j: number) => {
    if (i !== j && areApart(curve, i, curve, j, tol)) return
    if (i >= count && j >= count) {
      // Leaves can arrive in either order: with three stretches the leaves are 3, 4 and 5, and the
      // pair (4, 3) means stretches 1 and 0. Sorting them makes `u` the earlier parameter.
      const [first, second] = [Math.min(i, j) - count, Math.max(i, j) - count]
      if (first !== second) candidates.push(...meetLater(curve, first, second, tol))
    } else if (i === j) {
      // A node paired with itself splits into each half with itself and the two halves with each
      // other, so no pair comes up twice.
      visit(2 * i, 2 * i)
      visit(2 * i + 1, 2 * i + 1)
      visit(2 * i, 2 * i + 1)
    } else if (i < j) {
      // The node with the lower number can't be a leaf here, since the higher one would then be a
      // leaf too.
      visit(2 * i, j)
      visit(2 * i + 1, j)
    } else {
      visit(i, 2 * j)
      visit(i, 2 * j + 1)
    }
  }
  visit(1, 1)
  return meetings(curve, curve, candidates, tol)
}

/** Meetings of two stretches of one curve other than the joint between them. */
function meetLater(curve: Stretches, first: number, second: number, tol: number): Candidate[] {
  const { starts, count } = curve
  const isNext = second === first + 1
  const closes = first === 0 && second === count - 1 && jointDistance(curve, 0, count) <= tol
  return meetStretch(curve, first, curve, second, tol).filter(({ u, v }) => {
    // Neighbours share a joint, which would count as a meeting. For stretches 2 … 3 and 3 … 3.5
    // the share is 0.005, so u = v = 3 is dropped. On a closed curve the gap is also taken across
    // the seam.
    const share = 0.01 * Math.min(starts[first + 1] - starts[first], starts[second + 1] - starts[second])
    if (isNext && v - u < share) return false
    return !(closes && u - starts[0] + starts[count] - v < share)
  })
}

function jointDistance({ joints, dim }: Stretches, i: number, j: number): number {
  return Math.hypot(joints[i * dim] - joints[j * dim], joints[i * dim + 1] - joints[j * dim + 1])
}

function sizeOf({ boxes }: Stretches, node: number): number {
  const at = 4 * node
  return Math.max(boxes[at + 2] - boxes[at], boxes[at + 3] - boxes[at + 1])
}

function areApart(a: Stretches, i: number, b: Stretches, j: number, tol: number): boolean {
  // Boxes are relative to their own curve's origin; this shift brings those of `b` into the
  // coordinates of `a`.
  const dx = b.origin[0] - a.origin[0]
  const dy = b.origin[1] - a.origin[1]
  const [p, q] = [4 * i, 4 * j]
  return (
    a.boxes[p] > b.boxes[q + 2] + dx + tol ||
    a.boxes[p + 2] < b.boxes[q] + dx - tol ||
    a.boxes[p + 1] > b.boxes[q + 3] + dy + tol ||
    a.boxes[p + 3] < b.boxes[q + 1] + dy - tol
  )
}

/**
 * Meetings of two nearly straight stretches. Seen along the chord of the second, the first lies at a height above it
 * that is zero where they meet.
 */
function meetStretch(a: Stretches, i: number, b: Stretches, j: number, tol: number): Candidate[] {
  const at = j * b.dim
  const [cx, cy] = [b.joints[at + b.dim] - b.joints[at], b.joints[at + b.dim + 1] - b.joints[at + 1]]
  const length = Math.hypot(cx, cy)
  if (!(length > 0)) return []
  const [ex, ey] = [cx / length, cy / length]
  // The other way round than in `areApart`: here the points of `a` are brought into the
  // coordinates of `b`.
  const [dx, dy] = [a.origin[0] - b.origin[0], a.origin[1] - b.origin[1]]
  const heightOf = (joint: number) => {
    const k = joint * a.dim
    return ex * (a.joints[k + 1] + dy - b.joints[at + 1]) - ey * (a.joints[k] + dx - b.joints[at])
  }
  // Each stretch strays from its chord by its slack at most. With slacks 0.1 and 0.2 and a
  // tolerance of 0.01, end heights of 0.4 and 0.5 both exceed 0.31, so the stretches can't meet.
  const margin = a.slack[i] + b.slack[j] + tol
  const [from, to] = [heightOf(i), heightOf(i + 1)]
  if (Math.min(from, to) > margin || Math.max(from, to) < -margin) return []

  /** Parameter on the second stretch beside the point (x, y); beyond its ends it runs straight on. */
  const beside = (x: number, y: number): number => {
    let t = ((x - b.joints[at]) * ex + (y - b.joints[at + 1]) * ey) / length
    for (let round = 0; round < 10; round++) {
      placeOn(b, j, t)
      const step = ((x - b.point[0]) * ex + (y - b.point[1]) * ey) / (b.first[0] * ex + b.first[1] * ey)
      if (!Number.isFinite(step)) break
      t += step
      if (Math.abs(step) < 1e-14) break
    }
    // Leaves `b.point` and `b.first` at the final `t`, where `height` reads them.
    placeOn(b, j, t)
    return t
  }
  const height = (s: number) => {
    a.evaluate(i, s)
    // Copied before `beside` runs, because it overwrites these buffers when `a` and `b` are the
    // same curve.
    const [x, y, vx, vy] = [a.point[0] + dx, a.point[1] + dy, a.first[0], a.first[1]]
    const t = beside(x, y)
    // How fast `t` follows `s`; the slope needs it because the point beside moves along too.
    const along = (vx * ex + vy * ey) / (b.first[0] * ex + b.first[1] * ey)
    const value = (y - b.point[1]) * ex - (x - b.point[0]) * ey
    const slope = (vy - along * b.first[1]) * ex - (vx - along * b.first[0]) * ey
    return { s, t, value, slope }
  }
  const nodes = [height(0), height(0.5), height(1)]
  // Adds the turns of the height, so that a dip below zero between two positive nodes shows up as
  // two changes of sign. Going backwards keeps an insertion from shifting the pairs still to come.
  for (let k = nodes.length - 1; k > 0; k--) {
    const [low, high] = [nodes[k - 1], nodes[k]]
    if (low.slope * high.slope < 0) nodes.splice(k, 0, height(turnBetween(height, low, high)))
  }
  // The nodes are candidates themselves: a curve that only touches the other has no change of
  // sign, but a turn within the tolerance.
  const found = [...nodes]
  for (let k = 1; k < nodes.length; k++) {
    const [low, high] = [nodes[k - 1], nodes[k]]
    if (low.value * high.value >= 0) continue
    const evaluate = (s: number) => {
      const { value, slope } = height(s)
      return [value, slope] as const
    }
    // Where a straight line between the two heights is zero: heights 1 at 0.5 and −3 at 1 give
    // 0.625.
    const guess = low.s + ((high.s - low.s) * low.value) / (low.value - high.value)
    found.push(height(rootBetween(evaluate, low.s, high.s, low.value < 0, guess)))
  }
  return found
    .filter(({ t, value }) => Math.abs(value) <= tol && t * length >= -tol && (t - 1) * length <= tol)
    .map(({ s, t, value }) => {
      // The filter lets `t` overshoot by the tolerance, for a chord of 10 and a tolerance of 0.01
      // up to 1.001; the clamp brings it back onto the stretch.
      return { u: a.paramOf(i, s), v: b.paramOf(j, Math.min(Math.max(t, 0), 1)), off: Math.abs(value) }
    })
}

function placeOn(curve: Stretches, stretch: number, t: number): void {
  const inside = Math.min(Math.max(t, 0), 1)
  curve.evaluate(stretch, inside)
  if (t === inside) return
  // `first` stays that of the end, which is the exact derivative of the straight extension, so the
  // steps in `beside` work there too.
  for (let k = 0; k < curve.dim; k++) curve.point[k] += (t - inside) * curve.first[k]
}

interface Height {
  s: number
  slope: number
}

/**
 * Needs slopes of opposite sign at the two ends. Halving keeps the change of sign between `from`
 * and `to`.
 */
function turnBetween(height: (s: number) => Height, low: Height, high: Height): number {
  let [from, to] = [low.s, high.s]
  while (to - from > 1e-9) {
    const middle = height((from + to) / 2)
    if (middle.slope * low.slope > 0) from = middle.s
    else to = middle.s
  }
  return (from + to) / 2
}

function meetings(a: Stretches, b: Stretches, candidates: Candidate[], tol: number): CurveMeeting[] {
  const runs = runsOf(candidates, (from, to, share) => {
    const u = from.u + share * (to.u - from.u)
    const v = from.v + share * (to.v - from.v)
    const p = pointAt(a, u)
    const q = pointAt(b, v)
    const stretch = b.find(v)
    b.evaluate(stretch, sOf(b, stretch, v))
    const speed = Math.hypot(b.first[0], b.first[1])
    // Only the distance across the second curve counts. In-between values of `u` and `v` needn't
    // belong to the same place, so a gap along the curve means nothing. Comparing with `tol *
    // speed` avoids a division.
    const off = (p.x - q.x) * b.first[1] - (p.y - q.y) * b.first[0]
    return Math.abs(off) <= tol * speed
  })
  return runs
    .filter((run) => !runsAlong(a, run, tol))
    .map((run) => {
      const { u, v } = leastOff(run)
      return { ...pointAt(a, u), v }
    })
}
