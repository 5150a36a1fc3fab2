import { normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import { linesCrossing } from '#geometry/line/lineMath.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { distance, polar, rotateVector, samePoint } from '#geometry/base/vec.ts'
import type { TextVertical } from './style.ts'

/** Where texts stand beside their dimension line. Angles are in degrees. */

const LEVEL_TOL = 1e-4
const UPRIGHT = 0.1

/**
 * A line read from left to right; an upright one from below, so that it is read from the right of the sheet. `axis` is where
 * the reader has his x axis, in degrees.
 */
export function readingAngle(p1: Point, p2: Point, axis = 0): number {
  if (axis) {
    const [seen1, seen2] = [p1, p2].map((p) => rotateVector(p, -toRadian(axis)))
    return normalizeDegrees(readingAngle(seen1, seen2) + axis)
  }
  const [across, up] = [Math.abs(p1.x - p2.x), Math.abs(p1.y - p2.y)]
  if (across < UPRIGHT && across <= up) return 90
  const [left, right] = p1.x < p2.x ? [p1, p2] : [p2, p1]
  return toDegree(Math.atan2(right.y - left.y, right.x - left.x))
}

/** The point moved off the line. Level moves go to the side where the text reads on. */
export function offsetText(point: Point, gap: number, direction: number, textAngle: number): Point {
  const turn = normalizeDegrees(direction)
  if (turn > LEVEL_TOL && 360 - turn > LEVEL_TOL) return polar(point, gap, toRadian(direction))
  const angle = normalizeDegrees(textAngle)
  return { x: point.x + (angle > 90 && angle < 270 ? -gap : gap), y: point.y }
}

const rank: Readonly<Record<TextVertical, number>> = { bottom: 0, middle: 1, top: 2, external: 2 }
/** How many places a text moves up when its placement changes. */
export const placesUp = (to: TextVertical, from: TextVertical): number => rank[to] - rank[from]

/** Of two points the upper one; of two level ones the left one. */
export function sidePoint([a, b]: readonly [Point, Point], isTop: boolean): Point {
  const aIsUpper = Math.abs(a.y - b.y) > LEVEL_TOL ? a.y > b.y : a.x < b.x
  return aIsUpper === isTop ? a : b
}

/** Where the way from `base` to `target` first meets the lines. */
export function firstHit(lines: readonly LineRecord[], base: Point, target: Point): Point | undefined {
  let nearest: Point | undefined
  for (const { x1, y1, x2, y2 } of lines) {
    const [a, b] = [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]
    const hit = linesCrossing(base, target, a, b)
    if (!hit || !isWithin(a, b, hit) || !isWithin(base, target, hit)) continue
    if (!nearest || distance(base, hit) < distance(base, nearest)) nearest = hit
  }
  return nearest
}

const SLACK = 1e-6
/** For a point of the line through both. */
const isWithin = (a: Point, b: Point, p: Point): boolean => {
  const length = distance(a, b)
  return distance(a, p) <= length + SLACK && distance(b, p) <= length + SLACK
}

export type Segment = readonly [Point, Point]

/** What is left of a segment that a text stands on. The frame is convex. */
export function aroundFrame([start, end]: Segment, frame: readonly LineRecord[]): Segment[] {
  if (samePoint(start, end)) return []
  const entry = firstHit(frame, start, end)
  const exit = firstHit(frame, end, start)
  if (!entry || !exit) return isInFrame(start, frame) ? [] : [[start, end]]
  const pieces: Segment[] = []
  if (!isInFrame(start, frame)) pieces.push([start, entry])
  if (!isInFrame(end, frame)) pieces.push([exit, end])
  // Only a corner is touched.
  if (pieces.length === 2 && samePoint(entry, exit)) return [[start, end]]
  return pieces.filter(([a, b]) => !samePoint(a, b))
}

/** Whether a point lies on the same side of all lines, which follow each other round the frame. */
export function isInFrame(p: Point, frame: readonly LineRecord[]): boolean {
  const sides = frame.map(({ x1, y1, x2, y2 }) => (x2 - x1) * (p.y - y1) - (y2 - y1) * (p.x - x1))
  return sides.every((side) => side > 0) || sides.every((side) => side < 0)
}

interface Measured {
  line: LineRecord
  measure: number
}

/** The two outermost of parallel lines, by where they meet the y axis, or the x axis for upright ones. */
export function getMinMaxLine(lines: readonly LineRecord[]): { min: LineRecord; max: LineRecord } | undefined {
  const measured = lines.map((line): Measured => {
    const { x1, y1, x2, y2 } = line
    const isUpright = Math.abs(x2 - x1) <= SLACK
    return { line, measure: isUpright ? x1 : y1 - (x1 * (y2 - y1)) / (x2 - x1) }
  })
  if (!measured.length) return undefined
  const pick = (isBetter: (a: number, b: number) => boolean) =>
    measured.reduce((best, one) => (isBetter(one.measure, best.measure) ? one : best)).line
  return { min: pick((a, b) => a < b), max: pick((a, b) => a > b) }
}

const ends = ({ x1, y1, x2, y2 }: LineRecord): Segment => [
  { x: x1, y: y1 },
  { x: x2, y: y2 },
]

/** One box round the frames of several texts that are turned alike. */
export function mergedFrame(lines: readonly LineRecord[]): LineRecord[] {
  const [first] = lines
  const along = (line: LineRecord) => {
    const [a, b] = [
      Math.hypot(first.x2 - first.x1, first.y2 - first.y1),
      Math.hypot(line.x2 - line.x1, line.y2 - line.y1),
    ]
    const dot = (first.x2 - first.x1) * (line.x2 - line.x1) + (first.y2 - first.y1) * (line.y2 - line.y1)
    return Math.abs(dot) > 0.5 * a * b
  }
  const parallel = getMinMaxLine(lines.filter(along))
  const across = getMinMaxLine(lines.filter((line) => !along(line)))
  if (!parallel || !across) return [...lines]
  const corner = (a: LineRecord, b: LineRecord) => linesCrossing(...ends(a), ...ends(b)) as Point
  const corners = [
    corner(parallel.min, across.max),
    corner(across.max, parallel.max),
    corner(parallel.max, across.min),
    corner(across.min, parallel.min),
  ]
  return corners.map((p, i) => {
    const q = corners[(i + 1) % 4]
    return { x1: p.x, y1: p.y, x2: q.x, y2: q.y }
  })
}
