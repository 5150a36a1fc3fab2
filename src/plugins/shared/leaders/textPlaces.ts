import { GeoText } from '#database/entities/text/readableAngle.ts'
import { directionAngle, normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, midPoint, rotateVector } from '#geometry/base/vec.ts'

/** Where a text stands: its position in the drawing and on which side of it the letters are. */
export interface TextPlace {
  position: Point
  /** Degrees. */
  rotate: number
  alignment?: 'start' | 'middle' | 'end'
  /** 1 above the position, 2 on its level, 3 below it. */
  verticalMode?: number
}

export interface BesideLine {
  at?: 'start' | 'middle' | 'end'
  /** How far the letters stand off. */
  gap?: number
  /** Below the line as one reads it, not above. */
  isBelow?: boolean
  /** Of the user's system, in which it is read; degrees. */
  layout?: number
}

/** Along a line, to be read from below or from the right. */
export function textBesideLine(
  start: Point,
  end: Point,
  { at = 'middle', gap = 0, isBelow = false, layout = 0 }: BesideLine = {},
): TextPlace {
  const direction = normalizeDegrees(toDegree(directionAngle(start, end)))
  const rotate = normalizeDegrees(layout + GeoText.handleReversal(direction - layout))
  const isTurned = Math.abs(normalizeDegrees(rotate - direction) - 180) < 1
  const point = at === 'middle' ? midPoint(start, end) : at === 'start' ? start : end
  const off = rotateVector({ x: 0, y: isBelow ? -gap : gap }, toRadian(rotate))
  const backwards = { start: 'end', middle: 'middle', end: 'start' } as const
  return {
    position: add(point, off),
    rotate,
    alignment: isTurned ? backwards[at] : at,
    verticalMode: isBelow ? 3 : 1,
  }
}

/** The ends of the longest piece of a path, which has most room for a text. */
export function longestPiece(points: readonly Point[]): [Point, Point] {
  const pieces = points.slice(1).map((end, i): [Point, Point] => [points[i], end])
  const lengthOf = ([start, end]: [Point, Point]) => distance(start, end)
  return pieces.reduce((best, piece) => (lengthOf(piece) > lengthOf(best) + 1e-6 ? piece : best), pieces[0])
}
