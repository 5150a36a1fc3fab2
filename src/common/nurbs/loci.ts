import { staysAway, zeroCandidates } from './roots.ts'
import type { Stretches } from './stretches.ts'

/** A point of a plane curve with its parameter. */
export interface CurvePoint {
  u: number
  x: number
  y: number
}

/** A line or an ellipse that a plane curve is met with, in the curve's own coordinates. */
interface Locus {
  /** Signed distance, exact where it is small. */
  distance(x: number, y: number): number
  /** Coefficients of a function that is zero on the locus, along a stretch; none when the stretch stays away. */
  along(stretch: number): number[] | undefined
  misses(minX: number, minY: number, maxX: number, maxY: number): boolean
}

/**
 * Where a plane curve meets the infinite line through `a` in a direction of any length. A stretch that runs along the
 * line doesn't count.
 */
export function meetLine(
  curve: Stretches,
  a: readonly number[],
  [dx, dy]: readonly number[],
  tol: number,
): CurvePoint[] {
  const length = Math.hypot(dx, dy)
  if (!(length > 0)) return []
  const [nx, ny] = [-dy / length, dx / length]
  const shift = nx * (a[0] - curve.origin[0]) + ny * (a[1] - curve.origin[1])
  return meet(curve, tol, {
    distance: (x, y) => nx * x + ny * y - shift,
    along(stretch) {
      const [x, y, w] = coordinatesAlong(curve, stretch)
      const c = Array.from(x, (value, k) => nx * value + ny * y[k] - shift * w[k])
      return staysAway(c, 2 * tol * w[0]) ? undefined : c
    },
    misses(minX, minY, maxX, maxY) {
      const middle = (nx * (minX + maxX) + ny * (minY + maxY)) / 2 - shift
      const reach = (Math.abs(nx) * (maxX - minX) + Math.abs(ny) * (maxY - minY)) / 2
      return Math.abs(middle) > reach + tol
    },
  })
}

export interface EllipseShape {
  cx: number
  cy: number
  rx: number
  ry: number
  /** Direction of `rx` in radians. */
  angle?: number
}

/** Where a plane curve meets a full ellipse. */
export function meetEllipse(curve: Stretches, ellipse: EllipseShape, tol: number): CurvePoint[] {
  const { rx, ry, angle = 0 } = ellipse
  const [cx, cy] = [ellipse.cx - curve.origin[0], ellipse.cy - curve.origin[1]]
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  const [ux, uy, vx, vy] = [cos / rx, sin / rx, -sin / ry, cos / ry]
  const reachX = Math.hypot(rx * cos, ry * sin) + tol
  const reachY = Math.hypot(rx * sin, ry * cos) + tol
  return meet(curve, tol, {
    distance(x, y) {
      const u = ux * (x - cx) + uy * (y - cy)
      const v = vx * (x - cx) + vy * (y - cy)
      return (u * u + v * v - 1) / (2 * Math.hypot(u * ux + v * vx, u * uy + v * vy))
    },
    along(stretch) {
      const [x, y, w] = coordinatesAlong(curve, stretch)
      const u = Array.from(x, (value, k) => ux * (value - cx * w[k]) + uy * (y[k] - cy * w[k]))
      const v = Array.from(x, (value, k) => vx * (value - cx * w[k]) + vy * (y[k] - cy * w[k]))
      const c = Array<number>(2 * x.length - 1).fill(0)
      for (let i = 0; i < x.length; i++) {
        for (let j = 0; j < x.length; j++) c[i + j] += u[i] * u[j] + v[i] * v[j] - w[i] * w[j]
      }
      return staysAway(c, (4 * tol * w[0] * w[0]) / Math.min(rx, ry)) ? undefined : c
    },
    misses: (minX, minY, maxX, maxY) =>
      minX > cx + reachX || maxX < cx - reachX || minY > cy + reachY || maxY < cy - reachY,
  })
}

function coordinatesAlong(curve: Stretches, stretch: number): [x: Float64Array, y: Float64Array, w: ArrayLike<number>] {
  const x = curve.along(stretch, 0)
  const w = curve.rational ? curve.along(stretch, 2) : x.map((_, k) => (k === 0 ? 1 : 0))
  return [x, curve.along(stretch, 1), w]
}

interface Candidate {
  u: number
  off: number
}

function meet(curve: Stretches, tol: number, locus: Locus): CurvePoint[] {
  const { count, boxes, point } = curve
  const candidates: Candidate[] = []
  const offAt = (stretch: number, s: number) => {
    curve.evaluate(stretch, s)
    return Math.abs(locus.distance(point[0], point[1]))
  }
  const visit = (node: number) => {
    const at = 4 * node
    if (locus.misses(boxes[at], boxes[at + 1], boxes[at + 2], boxes[at + 3])) return
    if (node < count) {
      visit(2 * node)
      visit(2 * node + 1)
      return
    }
    const stretch = node - count
    for (const s of zeroCandidates(locus.along(stretch) ?? [])) {
      const off = offAt(stretch, s)
      if (off <= tol) candidates.push({ u: curve.paramOf(stretch, s), off })
    }
  }
  visit(1)
  const runs = runsOf(candidates, (a, b, share) => {
    const u = a.u + share * (b.u - a.u)
    const stretch = curve.find(u)
    return offAt(stretch, sOf(curve, stretch, u)) <= tol
  })
  return runs.filter((run) => !runsAlong(curve, run, tol)).map((run) => pointAt(curve, leastOff(run).u))
}

export function sOf(curve: Stretches, stretch: number, u: number): number {
  const [from, to] = [curve.starts[stretch], curve.starts[stretch + 1]]
  return (u - from) / (to - from)
}

export function pointAt(curve: Stretches, u: number): CurvePoint {
  const stretch = curve.find(u)
  curve.evaluate(stretch, sOf(curve, stretch, u))
  return { u, x: curve.origin[0] + curve.point[0], y: curve.origin[1] + curve.point[1] }
}

/**
 * Near a touching point several candidates lie within the tolerance: groups of those between which the curve stays
 * there, as `isNear` tells for some shares of the way from one to the next.
 */
export function runsOf<T extends Candidate>(candidates: T[], isNear: (a: T, b: T, share: number) => boolean): T[][] {
  const runs: T[][] = []
  for (const candidate of candidates.sort((a, b) => a.u - b.u)) {
    const run = runs.findLast((r) => [0.5, 0.23, 0.81].every((share) => isNear(r[r.length - 1], candidate, share)))
    if (run) run.push(candidate)
    else runs.push([candidate])
  }
  return runs
}

export const leastOff = <T extends Candidate>(run: T[]): T => run.reduce((best, c) => (c.off < best.off ? c : best))

/** Whether the candidates are no meeting point but a whole stretch that lies on the other curve. */
export function runsAlong({ starts, joints, dim }: Stretches, run: Candidate[], tol: number): boolean {
  const [from, to] = [run[0].u, run[run.length - 1].u]
  for (let i = 0; i < starts.length - 1 && starts[i + 1] <= to; i++) {
    const at = i * dim
    const length = Math.hypot(joints[at + dim] - joints[at], joints[at + dim + 1] - joints[at + 1])
    if (starts[i] >= from && length > 1000 * tol) return true
  }
  return false
}
