import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import { countBboxMaxLength } from '#geometry/base/bboxMath.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, along, cross, dot, leftNormal, length, lerp, mul, negate, sub, transform } from '#geometry/base/vec.ts'

/**
 * A family of parallel lines: its angle in degrees, a point on one of them, how far each next one is shifted along
 * itself and how far it lies to the left, then dashes (positive), gaps (negative) and dots (0). Without any it is
 * continuous.
 */
export type PatternLineData = number[]

/** Whole periods of a family's dashes, as pairs of ends, and its dots. */
export interface DashPieces {
  points: Point[]
  zeroPoints: Point[]
}

export const periodOf = ([, , , , , ...dashes]: PatternLineData): number =>
  dashes.reduce((sum, dash) => sum + Math.abs(dash), 0)

/** The unit vectors along the lines and from one line to the next. */
export function getHatchPatternLineVector(angle: number, deltaY: number): { sameVector: Point; vecVector: Point } {
  const sameVector = { x: Math.cos(toRadian(angle)), y: Math.sin(toRadian(angle)) }
  const left = leftNormal(sameVector)
  return { sameVector, vecVector: deltaY >= 0 ? left : negate(left) }
}

const basePoint = ([, x, y]: PatternLineData, origin: Point): Point => ({ x: x + origin.x, y: y + origin.y })

/** Which lines of a family can cross the rectangle, counted from the one through the base point. */
export function countPatternLineRange(
  rect: Rect,
  line: PatternLineData,
  vecVector: Point,
  originPoint: Point,
): { nMin: number; nMax: number } {
  const base = basePoint(line, originPoint)
  const heights = rectCorners(rect).map((corner) => dot(sub(corner, base), vecVector) / Math.abs(line[4]))
  return { nMin: Math.floor(Math.min(...heights)), nMax: Math.ceil(Math.max(...heights)) }
}

/** Where the period begins in which a piece of a pattern line starts; `start` is the line's base point. */
export function countPatternLineStart(
  segment: { p1: Point; p2: Point },
  start: Point,
  sameVector: Point,
  patternLength: number,
): Point {
  const first = Math.min(...[segment.p1, segment.p2].map((p) => dot(sub(p, start), sameVector)))
  return along(start, sameVector, Math.floor(first / patternLength) * patternLength)
}

export function getSourceLines(
  origin: Point,
  vector: Point,
  maxSplitNum: number,
  { shapeItems, patternLength }: Pick<LineTypeRecord, 'shapeItems' | 'patternLength'>,
): DashPieces {
  const pieces: DashPieces = { points: [], zeroPoints: [] }
  for (let i = 0; i < maxSplitNum; i++) {
    let at = i * patternLength
    for (const { dashLength } of shapeItems) {
      if (dashLength === 0) pieces.zeroPoints.push(along(origin, vector, at))
      if (dashLength > 0) pieces.points.push(along(origin, vector, at), along(origin, vector, at + dashLength))
      at += Math.abs(dashLength)
    }
  }
  return pieces
}

/** Whether the line has single dashes so far apart that none may show in the box. */
export function isCustomDashPattern(line: PatternLineData, bbox: Bbox): boolean {
  const [, , , , , dash, gap] = line
  return (
    line.length === 7 &&
    dash > 0 &&
    gap < 0 &&
    Math.abs(gap / dash) > 50 &&
    periodOf(line) > 1.5 * countBboxMaxLength(bbox)
  )
}

/** Whether a line, dash or dot of the pattern crosses the rectangle, there where the area between the loops is filled. */
export function isIntersectedWithHatchPattern(
  rect: Rect,
  lines: readonly PatternLineData[],
  origin: Point,
  loops?: readonly Point[][],
): boolean {
  const corners = rectCorners(rect)
  return lines.some((line) => {
    const [angle, , , shift, spacing, ...dashes] = line
    if (!spacing) return false
    const { sameVector, vecVector } = getHatchPatternLineVector(angle, spacing)
    const { nMin, nMax } = countPatternLineRange(rect, line, vecVector, origin)
    const patternLength = periodOf(line)
    for (let n = nMin; n <= nMax; n++) {
      const start = along(along(basePoint(line, origin), vecVector, n * Math.abs(spacing)), sameVector, n * shift)
      const [window] = stretchesInside(start, sameVector, [corners])
      if (!window) continue
      const filled = loops ? stretchesInside(start, sameVector, loops) : [window]
      for (const stretch of filled) {
        const [from, to] = [Math.max(stretch[0], window[0]), Math.min(stretch[1], window[1])]
        if (from > to) continue
        if (!patternLength) return true
        const segment = { p1: along(start, sameVector, from), p2: along(start, sameVector, to) }
        const first = countPatternLineStart(segment, start, sameVector, patternLength)
        const periods = Math.ceil((to - from) / patternLength) + 1
        const shapeItems = dashes.map((dashLength) => ({ dashLength }))
        const { points, zeroPoints } = getSourceLines(first, sameVector, periods, { shapeItems, patternLength })
        const at = (p: Point) => dot(sub(p, start), sameVector)
        if (zeroPoints.some((p) => at(p) >= from && at(p) <= to)) return true
        if (points.some((p, i) => i % 2 === 0 && at(p) <= to && at(points[i + 1]) >= from)) return true
      }
    }
    return false
  })
}

type Stretch = [from: number, to: number]

/** Where the line through `p` runs between the loops, in lengths of its direction. */
function stretchesInside(p: Point, direction: Point, loops: readonly (readonly Point[])[]): Stretch[] {
  const crossings = loops.flatMap((loop) => {
    const sides = loop.map((corner) => cross(direction, sub(corner, p)))
    return loop.flatMap((a, i) => {
      const next = (i + 1) % loop.length
      if (sides[i] > 0 === sides[next] > 0) return []
      return [dot(sub(lerp(a, loop[next], sides[i] / (sides[i] - sides[next])), p), direction)]
    })
  })
  crossings.sort((a, b) => a - b)
  return crossings.flatMap((from, i): Stretch[] => (i % 2 ? [] : [[from, crossings[i + 1]]]))
}

/** The largest part of `m` by a whole number that `n` is nearly a multiple of. */
export function GCDMethod(m: number, n: number): number {
  let result = m === 0 ? n : m
  let least = 1
  for (let i = 1; i <= 500; i++) {
    const part = m / i
    const times = n / part
    const off = Math.abs(times - Math.round(times))
    // Not a number counts as far off.
    if (!(off < least)) continue
    result = part
    least = off
    if (off < DEFAULT_TOL) break
  }
  return result
}

/** The pattern as a matrix shows it that doesn't move. */
export function mappedPattern(
  pattern: readonly PatternLineData[],
  { a, b, c, d }: Omit<MatrixRecord, 'tx' | 'ty'>,
): PatternLineData[] {
  const mapped = (v: Point): Point => transform(v, { a, b, c, d, tx: 0, ty: 0 })
  return pattern.map(([angle, x, y, shift, spacing, ...dashes]) => {
    const { sameVector, vecVector } = getHatchPatternLineVector(angle, 1)
    const direction = mapped(sameVector)
    const stretch = length(direction)
    const step = mapped(add(mul(sameVector, shift), mul(vecVector, spacing)))
    const base = mapped({ x, y })
    return [
      normalizeDegrees(toDegree(Math.atan2(direction.y, direction.x))),
      base.x,
      base.y,
      dot(step, direction) / stretch,
      cross(direction, step) / stretch,
      ...dashes.map((dash) => dash * stretch),
    ]
  })
}

/** The pattern under different scales along the axes. */
export const getTransformPattern = (pattern: readonly PatternLineData[], sx: number, sy: number): PatternLineData[] =>
  mappedPattern(pattern, { a: sx, b: 0, c: 0, d: sy })

/** A pixel longer than this shows the lines no more apart. */
export function getPatternMaxZoomLen(pattern: readonly PatternLineData[]): number {
  const READABLE_PIXELS = 3
  const spacings = pattern.map((line) => Math.abs(line[4])).filter((spacing) => spacing > 0)
  return spacings.length ? Math.min(...spacings) / READABLE_PIXELS : 0
}

/** After which distances to the right and upwards the pattern repeats; 0 when it never changes in that direction. */
export function getHatchPatternHLAndVL(pattern: readonly PatternLineData[]): {
  horizonLen: number
  verticalLen: number
} {
  const repeat = (axis: Point) =>
    pattern.reduce((common, line) => {
      const own = repeatAlong(line, axis)
      return common && own ? (common * own) / GCDMethod(common, own) : common || own
    }, 0)
  return { horizonLen: repeat({ x: 1, y: 0 }), verticalLen: repeat({ x: 0, y: 1 }) }
}

/** The least distance in a direction after which a family looks the same. */
function repeatAlong(line: PatternLineData, axis: Point): number {
  const [angle, , , shift, spacing] = line
  const { sameVector, vecVector } = getHatchPatternLineVector(angle, 1)
  const period = periodOf(line)
  const across = Math.abs(cross(axis, sameVector))
  if (across < DEFAULT_TOL) return period
  // So many lines further the dashes lie in the same place again.
  const step = add(mul(sameVector, shift), mul(vecVector, spacing))
  const reach = Math.abs(spacing) / across
  if (!period) return reach
  const offset = dot(sub(mul(axis, reach * Math.sign(dot(axis, vecVector) * spacing)), step), sameVector)
  const rest = Math.abs(offset) % period
  return rest < DEFAULT_TOL || period - rest < DEFAULT_TOL ? reach : (reach * period) / GCDMethod(period, rest)
}
