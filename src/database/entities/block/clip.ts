import { bboxContain, bboIntersect, getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, Point, PolylineItem, Rect } from '#geometry/base/types.ts'
import { boxesMeet } from '#database/core/objects/entity.ts'
import { boxOfRect } from '#database/core/objects/geoSelect.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'

/** The outline by which a reference is clipped, in the coordinates of the drawing. */
export interface Clip {
  points: Point[]
  /** What lies outside is kept. */
  isInverted: boolean
}

export interface ClipAttrs {
  boundary?: Point[]
  filterEnabled?: boolean
  filterInverted?: boolean
}

export function clipOf({ boundary, filterEnabled, filterInverted }: ClipAttrs): Clip | undefined {
  if (filterEnabled === false || !boundary || boundary.length < 3) return undefined
  return { points: boundary, isInverted: filterInverted === true }
}

export const isSeen = (point: Point, { points, isInverted }: Clip): boolean =>
  pointInPolygon(point, points) !== isInverted

/** The box of what is left of a block. */
export function clippedBox(box: Bbox, { points, isInverted }: Clip): Bbox {
  const outline = getBboxFromPoints(points)
  return isInverted ? mergeBboxArray([outline, box]) : outline
}

/** The part of a window in which something may be seen; nothing when all of it is clipped away. */
export function seenPart(rect: Rect, { points, isInverted }: Clip): Rect | undefined {
  const corners = rectCorners(rect)
  if (isInverted) return corners.every((p) => pointInPolygon(p, points)) ? undefined : rect
  const outline = getBboxFromPoints(points)
  const window = boxOfRect(rect)
  if (!boxesMeet(outline, window)) return undefined
  if (rect.angle || bboxContain(outline, window)) return rect
  const part = bboIntersect(outline, window)
  return { x: part.minX, y: part.maxY, width: part.maxX - part.minX, height: part.maxY - part.minY }
}

/** Everything but the outline, as a polygon with a hole. */
export function around(box: Bbox): Point[] {
  const margin = 1 + Math.max(box.maxX - box.minX, box.maxY - box.minY)
  const { minX, minY, maxX, maxY } = box
  return [
    { x: minX - margin, y: minY - margin },
    { x: maxX + margin, y: minY - margin },
    { x: maxX + margin, y: maxY + margin },
    { x: minX - margin, y: maxY + margin },
  ]
}

export const outlineItems = (boundary: readonly Point[]): PolylineItem[] =>
  boundary.map((startPoint, i) => ({
    type: 'line',
    startPoint,
    endPoint: boundary[(i + 1) % boundary.length],
    startWidth: 0,
    endWidth: 0,
  }))
