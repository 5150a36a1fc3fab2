import type { CircleRecord, EllipseRecord, Point } from '../base/types.ts'

/**
 * Crossings of unbounded curves, from coordinate differences only, so that they stay exact far from the origin. Two
 * crossings become one where the curves stay within `tol` of each other between them.
 */

/** Where the infinite line from `a` along `v` meets the circle, in lengths of `v` and in rising order. */
export function lineMeetsCircle(a: Point, { x: dx, y: dy }: Point, circle: CircleRecord, tol: number): number[] {
  const { cx, cy, radius } = circle
  const acx = cx - a.x
  const acy = cy - a.y
  const squared = dx * dx + dy * dy
  const length = Math.sqrt(squared)
  const away = Math.abs(dx * acy - dy * acx) / length
  if (!(away <= radius + tol)) return []
  const foot = (dx * acx + dy * acy) / squared
  if (away >= radius - tol) return [foot]
  const half = Math.sqrt((radius - away) * (radius + away)) / length
  return [foot - half, foot + half]
}

/** First the point right of the direction from the first centre to the second, then the one left of it. */
export function circleMeetsCircle(c1: CircleRecord, c2: CircleRecord, tol: number): Point[] {
  const dx = c2.cx - c1.cx
  const dy = c2.cy - c1.cy
  const r1 = c1.radius
  const r2 = c2.radius
  const d = Math.sqrt(dx * dx + dy * dy)
  const outer = r1 + r2 - d
  const inner = d - Math.abs(r1 - r2)
  if (!(outer >= -tol && inner >= -tol) || d <= tol) return []
  if (outer <= tol || inner <= tol) {
    // Halfway between the two circles on the line of their centres.
    const touch = outer <= tol ? r1 - outer / 2 : r1 > r2 ? r1 + inner / 2 : -r1 - inner / 2
    return [{ x: c1.cx + (dx * touch) / d, y: c1.cy + (dy * touch) / d }]
  }
  const foot = (d * d + (r1 - r2) * (r1 + r2)) / (2 * d * d)
  const half = Math.sqrt(outer * (r1 + r2 + d) * inner * (d + Math.abs(r1 - r2))) / (2 * d * d)
  return [
    { x: c1.cx + dx * foot + dy * half, y: c1.cy + dy * foot - dx * half },
    { x: c1.cx + dx * foot - dy * half, y: c1.cy + dy * foot + dx * half },
  ]
}

/** Where the infinite line from `a` along `v` meets the ellipse, in lengths of `v` and in rising order. */
export function lineMeetsEllipse(a: Point, v: Point, ellipse: EllipseRecord, tol: number): number[] {
  const { rx, ry } = ellipse
  return lineMeetsCircle(toUnitCircle(ellipse, a), squeeze(ellipse, v.x, v.y), UNIT, tol / Math.min(rx, ry))
}

const UNIT: CircleRecord = { cx: 0, cy: 0, radius: 1 }

/** Squeezed along its axes the ellipse becomes the unit circle; lines stay lines and positions along them the same. */
export const toUnitCircle = (ellipse: EllipseRecord, p: Point): Point =>
  squeeze(ellipse, p.x - ellipse.cx, p.y - ellipse.cy)

function squeeze({ rx, ry, angle = 0 }: EllipseRecord, dx: number, dy: number): Point {
  const cos = Math.cos(angle)
  const sin = Math.sin(angle)
  return { x: (dx * cos + dy * sin) / rx, y: (dy * cos - dx * sin) / ry }
}
