import { directionAngle } from '../base/angle.ts'
import { arcBox, arcQuadrants } from '../arc/arcMath.ts'
import { countPointsBbox, expandBbox, getBboxFromPoints, isIntersected, mergeBboxArray } from '../base/bboxMath.ts'
import { meet, type Straight, itemPiece, segment } from '../intersect/meet.ts'
import { besideLine, footRatio, linesCrossing } from '../line/lineMath.ts'
import { isPointInPoly } from '../polygon/polygonMath.ts'
import { rectEdges } from '../polygon/rectMath.ts'
import type { Bbox, Point, PolylineArcItem, PolylineItem, PolylineLineItem, Rect } from '../base/types.ts'
import { add, along, distance, dot, lerp, mul, polar, samePoint, sub, unit } from '../base/vec.ts'
import { arcItem } from './items.ts'
import { arcShape, itemArc, itemBox, itemFraction, nearestOnItem, turnTo } from './segments.ts'

/**
 * Wide polylines: every item is a band about its axis, and where two bands of equal width meet at an angle, a patch
 * fills the corner out to the point where their outer edges meet.
 */

/** Corners sharper than this get no patch: its tip would lie far away. */
const SHARPEST_PATCH = Math.PI / 6
/** Half the angle of the sharpest corner decides how far its tip lies from the joint, in half widths. */
const LONGEST_TIP = 1 / Math.sin(SHARPEST_PATCH / 2)

/** Whether a corner is sharper than a patch allows. Exactly 30 degrees is not, however the arc cosine rounds. */
const isTooSharp = (angle: number) => angle < SHARPEST_PATCH - 1e-9

function cornerAngle(p1: Point, p2: Point, p3: Point): number {
  const a = sub(p1, p2)
  const b = sub(p3, p2)
  return Math.abs(Math.atan2(a.x * b.y - a.y * b.x, dot(a, b)))
}

/** Whether the joint of two items that follow one another does without a corner patch. */
export function noNeedFix(item: PolylineItem, next: PolylineItem | undefined): boolean {
  return (
    !next ||
    !samePoint(next.startPoint, item.endPoint) ||
    distance(next.startPoint, next.endPoint) < 0.6 * (next.startWidth ?? 0) ||
    (next.startWidth ?? 0) !== (item.endWidth ?? 0) ||
    isTooSharp(cornerAngle(item.startPoint, item.endPoint, next.endPoint))
  )
}

/** The tip of the outer side of the corner at `p2`; nothing for a corner that is too sharp for one. */
export function countObtuseAngleFixPoint(p1: Point, p2: Point, p3: Point, halfWidth: number): Point | undefined {
  const angle = cornerAngle(p1, p2, p3)
  if (isTooSharp(angle)) return undefined
  const inward = add(unit(sub(p1, p2)), unit(sub(p3, p2)))
  const isStraight = dot(inward, inward) < 1e-20
  const outward = isStraight ? sub(besideLine(p1, p2, p2, 1)[0], p2) : mul(unit(inward), -1)
  return along(p2, outward, halfWidth / Math.sin(angle / 2))
}

/** Where the edges on the left of the path meet, or with a negative half width those on the right. */
export function countTwoLineFixPoint(p1: Point, p2: Point, p3: Point, halfWidth: number): Point {
  const u = unit(sub(p2, p1))
  const s = add(u, unit(sub(p3, p2)))
  return along(p2, { x: -s.y, y: s.x }, halfWidth / dot(s, u))
}

/** The box of the bands; `offset` is the least full width of a straight one. */
export function getBboxByDataArray(items: readonly PolylineItem[], closed = false, offset = 0): Bbox {
  const boxes: Bbox[] = []
  items.forEach((item, i) => {
    if (item.type === 'line') boxes.push(getBboxOfLine(item, nextItem(items, i, closed), offset))
    if (item.type === 'arc') boxes.push(getBboxOfArc(item))
  })
  return mergeBboxArray(boxes)
}

const nextItem = (items: readonly PolylineItem[], i: number, closed: boolean): PolylineItem | undefined =>
  items[closed ? (i + 1) % items.length : i + 1]

export function getBboxOfLine(line: PolylineLineItem, next?: PolylineItem, offset = 0): Bbox {
  const { startPoint, endPoint } = line
  const startWidth = Math.max(line.startWidth ?? 0, offset)
  const endWidth = Math.max(line.endWidth ?? 0, offset)
  if ((!startWidth && !endWidth) || samePoint(startPoint, endPoint, 0)) return countPointsBbox([startPoint, endPoint])
  const points = [
    ...besideLine(startPoint, endPoint, startPoint, startWidth / 2),
    ...besideLine(startPoint, endPoint, endPoint, endWidth / 2),
  ]
  const nextWidth = next ? Math.max(next.startWidth ?? 0, offset) : 0
  if (next?.type === 'line' && endWidth && nextWidth && !noNeedFix(line, next)) {
    for (const half of [endWidth / 2, -endWidth / 2]) {
      points.push(countTwoLineFixPoint(startPoint, endPoint, next.endPoint, half))
    }
  }
  return getBboxFromPoints(points)
}

export function getBboxOfArc(item: PolylineArcItem): Bbox {
  const arc = itemArc(item)
  if (!item.startWidth && !item.endWidth) return arcBox(arc)
  const { center, radius } = arcShape(item)
  const points: Point[] = []
  for (const p of [...arcQuadrants(arc), arc.start, arc.end]) {
    const half = arcHalfWidth(item, p)
    const direction = directionAngle(center, p)
    if (!item.isLargeArc) points.push(polar(center, radius - half, direction))
    points.push(polar(center, radius + half, direction))
  }
  return getBboxFromPoints(points)
}

/** Half the width at a point of the arc; an arc is never wider than its circle. */
export function arcHalfWidth(item: PolylineArcItem, p: Point): number {
  const arc = arcShape(item)
  const startWidth = Math.min(item.startWidth ?? 0, 2 * arc.radius)
  const endWidth = Math.min(item.endWidth ?? 0, 2 * arc.radius)
  if (startWidth === endWidth || samePoint(p, item.startPoint)) return startWidth / 2
  if (samePoint(p, item.endPoint)) return endWidth / 2
  return (startWidth + (turnTo(arc, p) / Math.abs(arc.sweep)) * (endWidth - startWidth)) / 2
}

/** Whether the point lies in the patch of the corner between two items. */
export function isIntersectWithDataArrayCorner(item: PolylineItem, next: PolylineItem, pos: Point): boolean {
  if (!item.endWidth || !next.startWidth) return false
  const joint = item.endPoint
  const tip = countObtuseAngleFixPoint(item.startPoint, joint, next.endPoint, item.endWidth / 2)
  if (!tip) return false
  const outer = (pair: [Point, Point]) => (distance(pair[0], tip) <= distance(pair[1], tip) ? pair[0] : pair[1])
  const first = outer(besideLine(item.startPoint, joint, joint, item.endWidth / 2))
  const second = outer(besideLine(next.startPoint, next.endPoint, next.startPoint, next.startWidth / 2))
  return isPointInPoly(pos, [tip, first, joint, second])
}

/** A pick rectangle, prepared once for all the items that are tested against it. */
export interface Probe {
  corners: Point[]
  sides: Straight[]
  box: Bbox
}

export function probeOf(rect: Rect): Probe {
  const edges = rectEdges(rect)
  return {
    corners: edges.map(({ p1 }) => p1),
    sides: edges.map(({ p1, p2 }) => segment(p1, p2)),
    box: getBboxFromPoints(edges.map(({ p1 }) => p1)),
  }
}

function touchesAxis(item: PolylineItem, probe: Probe): boolean {
  const piece = itemPiece(item)
  return probe.sides.some((side) => meet(piece, side).length > 0)
}

export function isLineHit(line: PolylineItem, probe: Probe): boolean {
  const { startPoint, endPoint } = line
  const startWidth = line.startWidth ?? 0
  const endWidth = line.endWidth ?? 0
  if (samePoint(startPoint, endPoint, 0)) return false
  if (touchesAxis(line, probe)) return true
  if (!startWidth && !endWidth) return false
  const isInside = (corner: Point) => {
    const t = footRatio(startPoint, endPoint, corner)
    if (t < 0 || t > 1) return false
    return (startWidth + (endWidth - startWidth) * t) / 2 > distance(corner, lerp(startPoint, endPoint, t))
  }
  if (probe.corners.some(isInside)) return true
  const [a, b] = besideLine(startPoint, endPoint, startPoint, startWidth / 2)
  const [c, d] = besideLine(startPoint, endPoint, endPoint, endWidth / 2)
  const edges = [segment(a, c), segment(b, d), segment(a, b), segment(c, d)]
  return edges.some((edge) => probe.sides.some((side) => meet(edge, side).length > 0))
}

export function isArcHit(item: PolylineArcItem, probe: Probe): boolean {
  if (touchesAxis(item, probe)) return true
  if (!item.startWidth && !item.endWidth) return false
  return probe.corners.some((corner) => {
    const { point, distance: away } = nearestOnItem(item, corner, true)
    return itemFraction(item, point) !== undefined && away <= arcHalfWidth(item, point)
  })
}

/** Whether the bands or corner patches of the polyline touch the rectangle. */
export function isPolylineHit(items: readonly PolylineItem[], closed: boolean, rect: Rect): boolean {
  const probe = probeOf(rect)
  return items.some((item, i) => {
    const width = Math.max(item.startWidth ?? 0, item.endWidth ?? 0)
    const reach = (width / 2) * LONGEST_TIP
    if (!isIntersected(expandBbox(itemBox(item), reach), probe.box)) return false
    const next = width ? nextItem(items, i, closed) : undefined
    const isInPatch = (corner: Point) => next !== undefined && isIntersectWithDataArrayCorner(item, next, corner)
    if (next && !noNeedFix(item, next) && probe.corners.some(isInPatch)) return true
    return item.type === 'arc' ? isArcHit(item, probe) : isLineHit(item, probe)
  })
}

/** The arc from the end of a line to the start of an arc: tangent to the line, centred on the radius of that start. */
export function joinLineToArc(line: PolylineItem, arc: PolylineArcItem): PolylineArcItem {
  const { startPoint, endPoint } = line
  const [, beside] = besideLine(startPoint, endPoint, endPoint, 1)
  const center = linesCrossing(endPoint, beside, arcShape(arc).center, arc.startPoint)
  // Parallel tangents are joined by a half circle.
  const radius = center ? distance(endPoint, center) : distance(endPoint, arc.startPoint) / 2
  const { endWidth } = line
  return arcItem({ ...endPoint }, { ...arc.startPoint }, endWidth, arc.startWidth, false, arc.isSweep, radius)
}
