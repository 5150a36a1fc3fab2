import { NurbsCurve } from '#common/nurbs/curve.ts'
import { rootBetween, signChanges } from '#common/nurbs/roots.ts'
import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import { directionAngle } from '../base/angle.ts'
import { toUnitCircle } from '../intersect/carriers.ts'
import type { Bbox, EllipseRecord, MatrixRecord, Point } from '../base/types.ts'
import {
  along,
  clamp,
  distance,
  distinct,
  dot,
  length,
  negate,
  polar,
  rotateVector,
  samePoint,
  sub,
} from '../base/vec.ts'

export const ellipseCenter = ({ cx, cy }: EllipseRecord): Point => ({ x: cx, y: cy })

/** The vectors from the centre to the positive ends of both axes. */
export function ellipseAxes({ rx, ry, angle = 0 }: Omit<EllipseRecord, 'cx' | 'cy'>): [Point, Point] {
  return [rotateVector({ x: rx, y: 0 }, angle), rotateVector({ x: 0, y: ry }, angle)]
}

/** Squeezed to the unit circle by `toUnitCircle`, and back. */
function fromUnitCircle({ cx, cy, rx, ry, angle = 0 }: EllipseRecord, { x, y }: Point): Point {
  const turned = rotateVector({ x: rx * x, y: ry * y }, angle)
  return { x: cx + turned.x, y: cy + turned.y }
}

export const ellipsePoint = (ellipse: EllipseRecord, u: number): Point =>
  fromUnitCircle(ellipse, { x: Math.cos(u), y: Math.sin(u) })

/** The eccentric angle in [0, 2π) of a point of the ellipse: 0 at the positive end of the first axis. */
export const eccentricAngle = (ellipse: EllipseRecord, p: Point): number =>
  directionAngle({ x: 0, y: 0 }, toUnitCircle(ellipse, p))

/** Where the ray from the centre through `p` meets the ellipse. */
export function radialPoint(ellipse: EllipseRecord, p: Point): Point {
  const center = ellipseCenter(ellipse)
  const ray = samePoint(p, center, 0) ? { x: 1, y: 0 } : sub(p, center)
  return along(center, ray, 1 / length(toUnitCircle({ ...ellipse, cx: 0, cy: 0 }, ray)))
}

/** Where the ray from the centre in that direction meets the ellipse, in radians from the x axis of the drawing. */
export const pointInDirection = (ellipse: EllipseRecord, turn: number): Point =>
  radialPoint(ellipse, polar(ellipseCenter(ellipse), Math.max(ellipse.rx, ellipse.ry), turn))

export function ellipseBox(ellipse: EllipseRecord): Bbox {
  const [a, b] = ellipseAxes(ellipse)
  const x = Math.hypot(a.x, b.x)
  const y = Math.hypot(a.y, b.y)
  const { cx, cy } = ellipse
  return { minX: cx - x, minY: cy - y, maxX: cx + x, maxY: cy + y }
}

/** On the ellipse or outside it. */
export const isOutsideEllipse = (ellipse: EllipseRecord, p: Point): boolean =>
  length(toUnitCircle(ellipse, p)) >= 1 - 1e-12

/** Direction of the ellipse at one of its points, counter-clockwise. */
export function ellipseDirection(ellipse: EllipseRecord, p: Point): Point {
  const { x, y } = toUnitCircle(ellipse, p)
  return rotateVector({ x: -ellipse.rx * y, y: ellipse.ry * x }, ellipse.angle ?? 0)
}

/** The point in the ellipse's own axes, relative to the centre. */
const inAxes = ({ cx, cy, angle = 0 }: EllipseRecord, p: Point): Point =>
  rotateVector({ x: p.x - cx, y: p.y - cy }, -angle)

/**
 * The nearest point lies in the quarter of the given one, and there the perpendicular has a single foot. Of two equally
 * near ones it is that with the lower coordinate in the ellipse's own axes.
 */
export function nearestOnEllipse(ellipse: EllipseRecord, p: Point): Point {
  const { rx, ry } = ellipse
  const local = inAxes(ellipse, p)
  const [x, y] = [Math.abs(local.x), Math.abs(local.y)]
  const focal = (rx - ry) * (rx + ry)
  // On an axis its end has a normal through the point too, but another foot may be nearer: begin beside it.
  const guess = Math.atan2(y * rx, x * ry)
  const start = focal ? clamp(guess, 1e-9, Math.PI / 2 - 1e-9) : guess
  const u = rootBetween(
    (t) => {
      const [cos, sin] = [Math.cos(t), Math.sin(t)]
      return [
        x * rx * sin - y * ry * cos - focal * sin * cos,
        x * rx * cos + y * ry * sin - focal * (cos - sin) * (cos + sin),
      ]
    },
    0,
    Math.PI / 2,
    true,
    start,
  )
  return fromUnitCircle(ellipse, {
    x: local.x > 0 ? Math.cos(u) : -Math.cos(u),
    y: local.y > 0 ? Math.sin(u) : -Math.sin(u),
  })
}

/** Where the quarters begin that feet are searched in: not at the ends of the axes, which are often feet themselves. */
const FIRST_QUARTER = 0.3

/** The points, up to four, whose normal passes through `p`. */
export function feetOnEllipse(ellipse: EllipseRecord, p: Point): Point[] {
  const { rx, ry } = ellipse
  const { x, y } = inAxes(ellipse, p)
  const focal = (rx - ry) * (rx + ry)
  return [0, 1, 2, 3].flatMap((quarter) => {
    const from = FIRST_QUARTER + (quarter * Math.PI) / 2
    // With t the tangent of half the angle from there, 1 + t², cosine and sine become polynomials.
    const [c, s] = [Math.cos(from), Math.sin(from)]
    const whole = [1, 0, 1]
    const cos = [c, -2 * s, -c]
    const sin = [s, 2 * c, -s]
    const flat = product(
      cos.map((_, k) => x * rx * sin[k] - y * ry * cos[k]),
      whole,
    )
    const bent = product(sin, cos)
    const roots = signChanges(flat.map((value, k) => value - focal * bent[k]))
    return roots.map((t) => ellipsePoint(ellipse, from + 2 * Math.atan(t)))
  })
}

function product(a: number[], b: number[]): number[] {
  const result = Array<number>(a.length + b.length - 1).fill(0)
  a.forEach((value, i) => {
    b.forEach((other, j) => {
      result[i + j] += value * other
    })
  })
  return result
}

/** The touching points of the tangents through `p`: two outside the ellipse, `p` itself on it, none inside. */
export function tangentPoints(ellipse: EllipseRecord, p: Point): Point[] {
  const q = toUnitCircle(ellipse, p)
  const away = length(q)
  if (Math.abs(away - 1) * Math.min(ellipse.rx, ellipse.ry) <= DEFAULT_TOL) return [{ x: p.x, y: p.y }]
  if (away < 1) return []
  const direction = Math.atan2(q.y, q.x)
  const turn = Math.acos(1 / away)
  return [ellipsePoint(ellipse, direction - turn), ellipsePoint(ellipse, direction + turn)]
}

const HALF = Math.SQRT1_2
const UNIT_CIRCLE = new NurbsCurve({
  degree: 2,
  knots: [0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4],
  controlPoints: [
    [1, 0],
    [1, 1],
    [0, 1],
    [-1, 1],
    [-1, 0],
    [-1, -1],
    [0, -1],
    [1, -1],
    [1, 0],
  ],
  weights: [1, HALF, 1, HALF, 1, HALF, 1, HALF, 1],
})

/** Up to four points; none where both are the same ellipse. */
export function ellipseMeetsEllipse(a: EllipseRecord, b: EllipseRecord, tol: number): Point[] {
  // Seen from the first ellipse squeezed to the unit circle, the second one is another ellipse.
  const center = toUnitCircle(a, ellipseCenter(b))
  const centered = { ...a, cx: 0, cy: 0 }
  const [p, q] = ellipseAxes(b).map((axis) => toUnitCircle(centered, axis))
  const image = { cx: center.x, cy: center.y, ...axesOfDiameters(p, q) }
  const points = UNIT_CIRCLE.meetEllipse(image, tol / Math.min(a.rx, a.ry)).map((hit) => fromUnitCircle(a, hit))
  return distinct(points, tol).filter(
    (point) => distanceFromEllipse(b, point) <= 2 * tol + 1e-15 * (Math.abs(b.cx) + Math.abs(b.cy)),
  )
}

/** Exact for points close to the ellipse. */
export function distanceFromEllipse(ellipse: EllipseRecord, p: Point): number {
  const { x, y } = toUnitCircle(ellipse, p)
  const square = x * x + y * y
  return Math.abs(square - 1) / (2 * Math.hypot(x / ellipse.rx, y / ellipse.ry))
}

export type Axes = Required<Omit<EllipseRecord, 'cx' | 'cy'>>

/** Axes of the ellipse that has `p` and `q` as conjugate half diameters; the longer one first unless `p` is an axis. */
export function axesOfDiameters(p: Point, q: Point): Axes {
  const [pp, qq, pq] = [dot(p, p), dot(q, q), dot(p, q)]
  const origin = { x: 0, y: 0 }
  if (Math.abs(pq) <= 1e-6 * Math.sqrt(pp * qq)) {
    return { rx: Math.sqrt(pp), ry: Math.sqrt(qq), angle: directionAngle(origin, p) }
  }
  const turn = Math.atan2(2 * pq, pp - qq) / 2
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)]
  const major = { x: p.x * cos + q.x * sin, y: p.y * cos + q.y * sin }
  const minor = { x: q.x * cos - p.x * sin, y: q.y * cos - p.y * sin }
  return { rx: length(major), ry: length(minor), angle: directionAngle(origin, major) }
}

/** Axes of the ellipse's image. Only the matrix's factors matter, so that no digits are lost far from the origin. */
export function transformedAxes(ellipse: Omit<EllipseRecord, 'cx' | 'cy'>, { a, b, c, d }: MatrixRecord): Axes {
  const [p, q] = ellipseAxes(ellipse).map(({ x, y }) => ({ x: a * x + c * y, y: b * x + d * y }))
  return axesOfDiameters(p, q)
}

/** Whether both cover the same points, whichever axis is the first. */
export function sameEllipse(a: EllipseRecord, b: EllipseRecord, tol: number = DEFAULT_TOL): boolean {
  if (!samePoint(ellipseCenter(a), ellipseCenter(b), tol)) return false
  const ends = (e: EllipseRecord) => {
    const [p, q] = ellipseAxes(e)
    return e.rx >= e.ry ? { major: p, long: e.rx, short: e.ry } : { major: q, long: e.ry, short: e.rx }
  }
  const [p, q] = [ends(a), ends(b)]
  if (!numberEqual(p.long, q.long, tol) || !numberEqual(p.short, q.short, tol)) return false
  const isRound = p.long - p.short <= tol
  return isRound || Math.min(distance(p.major, q.major), distance(p.major, negate(q.major))) <= tol
}
