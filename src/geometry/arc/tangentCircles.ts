import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { lineMeetsCircle } from '../intersect/carriers.ts'
import type { GeneralLine, TwoPoints } from '../line/lineMath.ts'
import type { CircleRecord, Point } from '../base/types.ts'
import { along, distance } from '../base/vec.ts'

/** Circles that touch lines and other circles, and the choice among them by what was picked. */

/** How badly a circle fits the picks: the sum of their squared distances from it. */
export function getMaxSuitCircleDifference(
  center: Point,
  r: number,
  pos1: Point,
  pos2: Point,
  pos3: Point = center,
): number {
  return [pos1, pos2, pos3].reduce((sum, pos) => sum + (distance(pos, center) - r) ** 2, 0)
}

function bestCenter(centers: readonly Point[], misfit: (center: Point) => number): Point | undefined {
  let best: Point | undefined
  let lowest = Infinity
  for (const center of centers) {
    const score = misfit(center)
    if (score < lowest) {
      best = center
      lowest = score
    }
  }
  return best
}

/**
 * The points with la·x + lb·y + lc = k at the squared distance `d` from the centre: for horizontal lines two, the left
 * one first, even when they coincide; else the upper one first.
 */
export function countCircleAndLineCenterFun(
  la: number,
  lb: number,
  lc: number,
  center: Point,
  k: number,
  d: number,
): Point[] {
  if (d < 0) return []
  const squared = la * la + lb * lb
  const offset = (la * center.x + lb * center.y + lc - k) / squared
  const foot = { x: center.x - la * offset, y: center.y - lb * offset }
  const horizontal = Math.abs(la) < 1e-5
  const rising = horizontal ? lb < 0 : la > 0
  const direction = rising ? { x: -lb, y: la } : { x: lb, y: -la }
  const circle = { cx: center.x, cy: center.y, radius: Math.sqrt(d) }
  const points = lineMeetsCircle(foot, direction, circle, DEFAULT_TOL).map((t) => along(foot, direction, t))
  if (!horizontal) return points.reverse()
  return points.length === 1 ? [points[0], { ...points[0] }] : points
}

/** Every centre of a circle of radius `r` that touches the line and the circle. */
export function getAllCircleWithOneCircleOneLineAndR(center1: Point, r1: number, line: TwoPoints, r: number): Point[] {
  const { p1, p2 } = line
  const la = p2.y - p1.y
  const lb = p1.x - p2.x
  const lc = -(la * p1.x + lb * p1.y)
  const k = r * Math.hypot(la, lb)
  return [k, -k].flatMap((side) =>
    [(r - r1) ** 2, (r + r1) ** 2].flatMap((d) => countCircleAndLineCenterFun(la, lb, lc, center1, side, d)),
  )
}

/** The centre that fits the picks on the circle and on the line best. */
export function getCircleWithOneCircleOneLineAndR(
  center1: Point,
  r1: number,
  line: TwoPoints,
  r: number,
  clickPos1: Point | null | undefined,
  clickPos2: Point,
): Point | undefined {
  return bestCenter(getAllCircleWithOneCircleOneLineAndR(center1, r1, line, r), (center) =>
    getMaxSuitCircleDifference(center, r, clickPos1 ?? center, clickPos2),
  )
}

/**
 * The centre of a circle that touches three lines. The signs of `k2` and `k3`, which scale the second and third line
 * like the length of the first one's normal, tell on which side of them it lies.
 */
export function getThreeLineCenter(l1: GeneralLine, l2: GeneralLine, l3: GeneralLine, k2: number, k3: number): Point {
  const k1 = Math.hypot(l1.a, l1.b)
  // Two equations a·x + b·y + c = 0 that hold where the scaled distances agree.
  const differences = [
    [l2, k2],
    [l3, k3],
  ] as const
  const [e, f] = differences.map(([l, k]) => ({
    a: l1.a / k1 - l.a / k,
    b: l1.b / k1 - l.b / k,
    c: l1.c / k1 - l.c / k,
  }))
  const det = e.a * f.b - f.a * e.b
  return { x: (e.b * f.c - f.b * e.c) / det, y: (f.a * e.c - e.a * f.c) / det }
}

/** The centres of the circle inside the triangle of three lines and of those outside along its sides. */
export function getAllCenterByThreeLine(l1: GeneralLine, l2: GeneralLine, l3: GeneralLine): Point[] {
  const k2 = Math.hypot(l2.a, l2.b)
  const k3 = Math.hypot(l3.a, l3.b)
  const signs = [
    [1, 1],
    [-1, -1],
    [-1, 1],
    [1, -1],
  ]
  return signs.map(([s2, s3]) => getThreeLineCenter(l1, l2, l3, s2 * k2, s3 * k3))
}

/** The centre of the circle that touches three lines and fits the picks on them best. */
export function getCenterWidthThreeLineTangent(
  l1: GeneralLine,
  l2: GeneralLine,
  l3: GeneralLine,
  pos1: Point,
  pos2: Point,
  pos3: Point,
): Point | undefined {
  return bestCenter(getAllCenterByThreeLine(l1, l2, l3), (center) => {
    const r = Math.abs(l1.a * center.x + l1.b * center.y + l1.c) / Math.hypot(l1.a, l1.b)
    return getMaxSuitCircleDifference(center, r, pos1, pos2, pos3)
  })
}

/** The touching points of the tangents from a point; none from inside. */
export function tangentsFromPoint({ cx, cy, radius }: CircleRecord, p: Point): Point[] {
  const d = distance({ x: cx, y: cy }, p)
  if (d < radius - DEFAULT_TOL) return []
  return touchingNormals(cx, cy, p, Math.min(1, radius / d)).map((n) => along({ x: cx, y: cy }, n, radius))
}

/** The common tangents of two circles by their touching points: first those that keep to one side, then the crossing ones. */
export function commonTangents(a: CircleRecord, b: CircleRecord): { resPointsA: Point[]; resPointsB: Point[] } {
  const ca = { x: a.cx, y: a.cy }
  const cb = { x: b.cx, y: b.cy }
  const d = distance(ca, cb)
  const resPointsA: Point[] = []
  const resPointsB: Point[] = []
  for (const side of [1, -1]) {
    const cosine = (a.radius - side * b.radius) / d
    if (!(Math.abs(cosine) <= 1)) continue
    for (const n of touchingNormals(a.cx, a.cy, cb, cosine)) {
      resPointsA.push(along(ca, n, a.radius))
      resPointsB.push(along(cb, n, side * b.radius))
    }
  }
  return { resPointsA, resPointsB }
}

/** The directions from the centre at this cosine from the direction of `p`; one where they coincide. */
function touchingNormals(cx: number, cy: number, p: Point, cosine: number): Point[] {
  const d = distance({ x: cx, y: cy }, p)
  const x = (p.x - cx) / d
  const y = (p.y - cy) / d
  const sine = Math.sqrt(1 - cosine * cosine)
  const normals = [sine, -sine].map((s) => ({ x: x * cosine - y * s, y: y * cosine + x * s }))
  return sine === 0 ? [normals[0]] : normals
}
