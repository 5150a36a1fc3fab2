import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { unitAt } from './angle.ts'
import type { Bbox, MatrixRecord, Point, Rect } from './types.ts'

/** Bounds beyond this belong to rays and construction lines and never widen a union. */
const UNBOUNDED = 1e36

export function defaultBbox(): Bbox {
  return { minX: 0, minY: 0, maxX: 0, maxY: 0 }
}

export function isDefaultBbox(box: Bbox): boolean {
  return box.minX === 0 && box.minY === 0 && box.maxX === 0 && box.maxY === 0
}

/** The box of the points; for none the inverted box, which changes nothing when it is merged by minima and maxima. */
export function getBboxFromPoints(points: readonly Point[]): Bbox {
  const box = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity }
  for (const { x, y } of points) {
    if (x < box.minX) box.minX = x
    if (y < box.minY) box.minY = y
    if (x > box.maxX) box.maxX = x
    if (y > box.maxY) box.maxY = y
  }
  return box
}

export function countPointsBbox(points: readonly Point[]): Bbox {
  return points.length ? getBboxFromPoints(points) : defaultBbox()
}

export function createByCenterAndDistance(center: Point, distance: number): Bbox {
  return {
    minX: center.x - distance,
    minY: center.y - distance,
    maxX: center.x + distance,
    maxY: center.y + distance,
  }
}

export function rectToBbox(rect: Rect): Bbox {
  return { minX: rect.x, minY: rect.y - rect.height, maxX: rect.x + rect.width, maxY: rect.y }
}

export function bboxToRect(box: Bbox): Rect {
  return { x: box.minX, y: box.maxY, width: box.maxX - box.minX, height: box.maxY - box.minY }
}

/** A square of side `size` about the point. */
export function genRect(center: Point, size: number): Rect {
  return genRectByHeightAndWidth(center, size, size)
}

/** A rectangle of that size about the point. */
export function genRectByHeightAndWidth(center: Point, width: number, height: number): Rect {
  return { x: center.x - width / 2, y: center.y + height / 2, width, height }
}

/** The corners counter-clockwise from the top left one. */
export function bboxToPoints({ minX, minY, maxX, maxY }: Bbox): Point[] {
  return [
    { x: minX, y: maxY },
    { x: minX, y: minY },
    { x: maxX, y: minY },
    { x: maxX, y: maxY },
  ]
}

/** Eight points on the circle about the middle 40 % of the box. */
export function bboxToManyPoints(box: Bbox): Point[] {
  const center = centerPos(box)
  const radius = 0.2 * Math.hypot(box.maxX - box.minX, box.maxY - box.minY)
  return Array.from({ length: 8 }, (_, i) => ({
    x: center.x + radius * Math.cos((i * Math.PI) / 4),
    y: center.y + radius * Math.sin((i * Math.PI) / 4),
  }))
}

export function getLeftBottomPoint(rect: Rect): Point {
  const angle = rect.angle ?? 0
  const { x: cos, y: sin } = unitAt(angle)
  return { x: rect.x + rect.height * sin, y: rect.y - rect.height * cos }
}

export function centerPos(box: Bbox): Point {
  return { x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 }
}

export function bboxArea(box: Bbox): number {
  return (box.maxX - box.minX) * (box.maxY - box.minY)
}

/** The longer side. */
export function countBboxMaxLength(box: Bbox): number {
  return Math.max(box.maxX - box.minX, box.maxY - box.minY)
}

export function bboxEqual(a: Bbox, b: Bbox, tol = DEFAULT_TOL): boolean {
  return (
    Math.abs(a.minX - b.minX) <= tol &&
    Math.abs(a.minY - b.minY) <= tol &&
    Math.abs(a.maxX - b.maxX) <= tol &&
    Math.abs(a.maxY - b.maxY) <= tol
  )
}

export function isPointInBbox(box: Bbox, point: Point): boolean {
  return point.x >= box.minX && point.x <= box.maxX && point.y >= box.minY && point.y <= box.maxY
}

export function bboxContain(outer: Bbox, inner: Bbox): boolean {
  return inner.minX >= outer.minX && inner.maxX <= outer.maxX && inner.minY >= outer.minY && inner.maxY <= outer.maxY
}

/** Without a tolerance; touching counts. */
export const boxesMeet = (a: Bbox, b: Bbox): boolean =>
  a.minX <= b.maxX && b.minX <= a.maxX && a.minY <= b.maxY && b.minY <= a.maxY

/** Boxes that only touch intersect under any positive tolerance, and not under tolerance 0. */
export function isIntersected(a: Bbox, b: Bbox, tol = DEFAULT_TOL): boolean {
  return rangesMeet(a.minX, a.maxX, b.minX, b.maxX, tol) && rangesMeet(a.minY, a.maxY, b.minY, b.maxY, tol)
}

function rangesMeet(min1: number, max1: number, min2: number, max2: number, tol: number): boolean {
  const low = min1 - tol
  const high = max1 + tol
  return (min2 > low && min2 < high) || (max2 > low && max2 < high) || (min2 <= min1 + tol && max2 >= max1 - tol)
}

/** The common part; nothing when it has no area. */
export function getIntersection(a: Bbox, b: Bbox): Bbox | undefined {
  const common = bboIntersect(a, b)
  return common.minX < common.maxX && common.minY < common.maxY ? common : undefined
}

/** The common part of two boxes that are known to overlap. */
export function bboIntersect(a: Bbox, b: Bbox): Bbox {
  return {
    minX: Math.max(a.minX, b.minX),
    minY: Math.max(a.minY, b.minY),
    maxX: Math.min(a.maxX, b.maxX),
    maxY: Math.min(a.maxY, b.maxY),
  }
}

/**
 * The union of the boxes, unbounded ones and ones that are no number left out. An all-zero box counts only in the
 * first place, where it may be the true extent of a point at the origin; elsewhere it stands for no extent.
 */
export function mergeBboxArray(boxes?: readonly Bbox[], whenEmpty: Bbox = defaultBbox()): Bbox {
  let union: Bbox | undefined
  boxes?.forEach((box, i) => {
    if (!isBounded(box) || (i > 0 && isDefaultBbox(box))) return
    if (union) enlarge(union, box)
    else union = { minX: box.minX, minY: box.minY, maxX: box.maxX, maxY: box.maxY }
  })
  return union ?? whenEmpty
}

/** The union of the boxes of things. What has no extent has no box either, wherever it stands in the list. */
export const mergeExtents = (boxes: readonly Bbox[], whenEmpty?: Bbox): Bbox =>
  mergeBboxArray(
    boxes.filter((box) => !isDefaultBbox(box)),
    whenEmpty,
  )

function isBounded(box: Bbox): boolean {
  return box.maxX <= UNBOUNDED && box.maxY <= UNBOUNDED && box.minX >= -UNBOUNDED && box.minY >= -UNBOUNDED
}

/** Makes a box as large as it takes to hold another one as well. */
export function enlarge(box: Bbox, { minX, minY, maxX, maxY }: Readonly<Bbox>): void {
  if (minX < box.minX) box.minX = minX
  if (minY < box.minY) box.minY = minY
  if (maxX > box.maxX) box.maxX = maxX
  if (maxY > box.maxY) box.maxY = maxY
}

export function mergeRectArray(rects: readonly Rect[]): Rect {
  return bboxToRect(mergeBboxArray(rects.map(rectToBbox)))
}

export function expandBbox(box: Bbox, distance: number): Bbox {
  return {
    minX: box.minX - distance,
    minY: box.minY - distance,
    maxX: box.maxX + distance,
    maxY: box.maxY + distance,
  }
}

/** The box scaled about its centre, then widened on every side, then balanced so that a thin one can be picked. */
export function modifyBBox(
  box: Bbox | undefined | (() => Bbox | undefined),
  scale: number,
  width: number,
  minRatio = 0,
): Bbox | undefined {
  const given = typeof box === 'function' ? box() : box
  if (!given) return undefined
  const center = centerPos(given)
  const halfWidth = ((given.maxX - given.minX) / 2) * Math.abs(scale) + width
  const halfHeight = ((given.maxY - given.minY) / 2) * Math.abs(scale) + width
  const result = {
    minX: center.x - halfWidth,
    minY: center.y - halfHeight,
    maxX: center.x + halfWidth,
    maxY: center.y + halfHeight,
  }
  return minRatio === 0 ? result : adjustBoundingBox(result, minRatio)
}

/** Changes the given box: its shorter side becomes at least `minRatio` of the longer one. */
export function adjustBoundingBox(box: Bbox, minRatio = 0.2): Bbox {
  const width = box.maxX - box.minX
  const height = box.maxY - box.minY
  const center = centerPos(box)
  if (width > height) {
    if (width * minRatio > height) {
      box.minY = center.y - (width * minRatio) / 2
      box.maxY = center.y + (width * minRatio) / 2
    }
  } else if (height * minRatio > width) {
    box.minX = center.x - (height * minRatio) / 2
    box.maxX = center.x + (height * minRatio) / 2
  }
  return box
}

export function transformBbox({ minX, minY, maxX, maxY }: Bbox, { a, b, c, d, tx, ty }: MatrixRecord): Bbox {
  const box = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity }
  const add = (cornerX: number, cornerY: number) => {
    const x = a * cornerX + c * cornerY + tx
    const y = b * cornerX + d * cornerY + ty
    if (x < box.minX) box.minX = x
    if (y < box.minY) box.minY = y
    if (x > box.maxX) box.maxX = x
    if (y > box.maxY) box.maxY = y
  }
  add(minX, minY)
  add(minX, maxY)
  add(maxX, minY)
  add(maxX, maxY)
  return box
}

/** The box scaled, then turned (degrees), both about the origin, then moved. */
export function translateBbox(box: Bbox, offset: Point, sx = 1, sy = 1, angle = 0): Bbox {
  const { x: cos, y: sin } = unitAt((angle * Math.PI) / 180)
  return transformBbox(box, { a: sx * cos, b: sx * sin, c: -sy * sin, d: sy * cos, tx: offset.x, ty: offset.y })
}

/** The points, at most two, where the infinite line through `start` at `angle` (degrees) crosses the outline. */
export function countLineBboxIntersect(start: Point, angle: number, box: Bbox): Point[] {
  const turn = ((angle % 180) + 180) % 180
  const vertical = Math.abs(turn - 90) <= DEFAULT_TOL
  const horizontal = turn <= DEFAULT_TOL || turn >= 180 - DEFAULT_TOL
  const slope = vertical ? Infinity : horizontal ? 0 : Math.tan((angle * Math.PI) / 180)
  const points: Point[] = []
  // A corner is reported by the left and right sides alone.
  if (!vertical) {
    for (const x of [box.minX, box.maxX]) {
      const y = start.y + slope * (x - start.x)
      if (y >= box.minY && y <= box.maxY) points.push({ x, y })
    }
  }
  if (!horizontal) {
    for (const y of [box.minY, box.maxY]) {
      const x = start.x + (y - start.y) / slope
      if (x > box.minX && x < box.maxX) points.push({ x, y })
    }
  }
  return points
}
