import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { along, distance, leftNormal, midPoint, sub, unit } from '#geometry/base/vec.ts'

/** Where the fields beside a segment stand, in canvas pixels. */

const MARGIN = 16
const GAP = 4
/** Roughly, in pixels: asking the page for it at every move would be dear. */
const FIELD = { width: 72, height: 22 }
/** From one field to the next below it. */
export const NEXT_FIELD = FIELD.height + GAP
export const TWO_FIELDS = NEXT_FIELD + FIELD.height

/** Keeps a field inside the canvas. */
export function adjustPosition({ x, y }: Point, size: Point, height = FIELD.height): Point {
  const inside = (at: number, length: number, room: number) => {
    if (at < MARGIN) return MARGIN
    return at + length > room - MARGIN ? room - MARGIN - length : at
  }
  return { x: inside(x, FIELD.width, size.x), y: inside(y, height, size.y) }
}

const fieldAt = ({ x, y }: Point, height = FIELD.height): Bbox => ({
  minX: x,
  minY: y,
  maxX: x + FIELD.width,
  maxY: y + height,
})

/** The first place inside the canvas where the field covers nothing. */
function freePlace(places: readonly Point[], taken: readonly Bbox[], size: Point, height?: number): Point {
  const inside = places.map((place) => adjustPosition(place, size, height))
  return inside.find((place) => !taken.some((box) => boxesMeet(box, fieldAt(place, height)))) ?? inside[0]
}

/** Above the pointer; at the upper edge of the canvas, where the prompt would be below it, to the left. */
export function placeOfAngle({ x, y }: Point, taken: readonly Bbox[], size: Point): Point {
  const left = x - 14 - FIELD.width
  const places = [
    { x: x + 14, y: y - 30 },
    { x: left, y: y - 30 },
    { x: left, y: y + 8 },
  ]
  return freePlace(places, taken, size)
}

/**
 * Halfway along the segment, below it or to its left, else on the other side; where something stands on both, to the
 * left of the pointer or beside the angle.
 */
export function placeOfLength(
  start: Point,
  end: Point,
  taken: readonly Bbox[],
  size: Point,
  height = FIELD.height,
): Point {
  const n = distance(start, end) < FIELD.height ? { x: 1, y: 0 } : leftNormal(unit(sub(end, start)))
  const side = n.y - 1.2 * n.x < 0 ? -1 : 1
  const reach = side * ((Math.abs(n.x) * FIELD.width + Math.abs(n.y) * height) / 2 + 8)
  const beside = [reach, -reach].map((way) => {
    const { x, y } = along(midPoint(start, end), n, way)
    return { x: x - FIELD.width / 2, y: y - height / 2 }
  })
  const angle = placeOfAngle(end, taken, size)
  const step = FIELD.width + GAP
  const others = [
    { x: end.x - FIELD.width - 14, y: end.y - FIELD.height / 2 },
    { x: angle.x + step, y: angle.y },
    { x: angle.x - step, y: angle.y },
  ]
  return freePlace([...beside, ...others], [...taken, fieldAt(angle)], size, height)
}
