import { toRadian, TWO_PI } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { GeoRect } from '#geometry/polygon/rect.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, rotateVector, sub, transform } from '#geometry/base/vec.ts'

/** The rectangle that the matrix makes of it. */
export function transformedRect(rect: Rect, tf: MatrixRecord): Required<Rect> {
  const { a, b, c, d } = tf
  if (a === 1 && b === 0 && c === 0 && d === 1) {
    return { ...transform(rect, tf), width: rect.width, height: rect.height, angle: rect.angle ?? 0 }
  }
  return GeoRect.getRectByFourPoints(rectCorners(rect).map((p) => transform(p, tf)))
}

/** Moves and turns it; its size stays whatever the matrix scales. */
export function placedRect(rect: Rect, tf: MatrixRecord): Required<Rect> {
  const { rotation } = Matrix.create(tf).extract()
  const { width, height, angle = 0 } = rect
  return { ...transform(rect, tf), width, height, angle: (angle + toRadian(rotation)) % TWO_PI }
}

/** Which sides move with a grip: left, bottom, right and top of the unturned rectangle. */
const movedSides: Record<number, string> = { 1: 'lt', 2: 'l', 3: 'lb', 4: 'b', 5: 'rb', 6: 'r', 7: 'rt', 8: 't' }

/** The rectangle with a corner (odd grips) or a side (even ones) dragged to `pos`; what lies opposite stays. */
export function dragRectGrip(rect: Rect, grip: number, pos: Point): Required<Rect> | undefined {
  const sides = movedSides[grip]
  if (!sides) return undefined
  const { x, y, width, height, angle = 0 } = rect
  const local = rotateVector(sub(pos, { x, y }), -angle)
  const xs = [sides.includes('l') ? local.x : 0, sides.includes('r') ? local.x : width]
  const ys = [sides.includes('b') ? local.y : -height, sides.includes('t') ? local.y : 0]
  const [left, right] = [Math.min(...xs), Math.max(...xs)]
  const [bottom, top] = [Math.min(...ys), Math.max(...ys)]
  if (!(right > left && top > bottom)) return undefined
  const corner = add({ x, y }, rotateVector({ x: left, y: top }, angle))
  return { ...corner, width: right - left, height: top - bottom, angle }
}

/** Every side moved outwards by `d`; nothing when it would leave no rectangle. */
export function offsetRect(rect: Rect, d: number): Required<Rect> | undefined {
  const { x, y, width, height, angle = 0 } = rect
  if (d < 0 && -d >= Math.min(width, height) / 2) return undefined
  const corner = add({ x, y }, rotateVector({ x: -d, y: d }, angle))
  return { ...corner, width: width + 2 * d, height: height + 2 * d, angle }
}
