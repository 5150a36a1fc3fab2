import { mirroredPlacement, type Placement } from '#database/entities/block/placement.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { clamp, cross, distance, dot, lerp, midPoint, sub, unit } from '#geometry/base/vec.ts'
import { brokenLine } from '#plugins/shared/leaders/zigzag.ts'

/**
 * Where the plane of a storey cuts a flight. Both ends of the cut line are ratios of the half run: -1 at the first step
 * line, 0 in the middle, 1 at the last.
 */
export interface CutRatios {
  leftCutRatio: number
  rightCutRatio: number
}

/** What remains of lines that are cut: both parts, or the one before or behind the cut. */
export type KeptPart = 'both' | 'bottom' | 'top'

/** Ends of a cut line in the frame of what it cuts, from left to right. */
export interface Cut {
  start: Point
  end: Point
}

const FARTHEST = 0.93
/** More make no stair, and nothing that could be drawn. */
export const MAX_STEPS = 1000

export const isStepCount = (count: number): boolean => Number.isInteger(count) && count >= 2 && count <= MAX_STEPS

/** How many steps of a height or width make up the whole; rounded sums don't make another one. */
export const stepsIn = (whole: number, step: number): number => Math.ceil(whole / step - 1e-6)

export const ratioOf = (y: number, length: number): number => (length ? (2 * y) / length - 1 : 0)
export const heightAt = (ratio: number, length: number): number => (length / 2) * (1 + ratio)

/** One end takes a new ratio while the middle of the line stays. */
export function adjustedRatios(
  ratio: number,
  middle: number,
  isLeft = true,
): { leftRatio: number; rightRatio: number } {
  let moved = clamp(ratio, -FARTHEST, FARTHEST)
  let other = 2 * middle - moved
  if (Math.abs(other) > FARTHEST) {
    other = Math.sign(other) * FARTHEST
    moved = 2 * middle - other
  }
  return isLeft ? { leftRatio: moved, rightRatio: other } : { leftRatio: other, rightRatio: moved }
}

/** For a cut in the middle of a step: slanted over its neighbours, square to the run near the ends. */
export function ratiosAtStep(stepNum: number, cutStep: number, stepWidth: number): CutRatios {
  if (!(stepNum > 1)) return { leftCutRatio: 0, rightCutRatio: 0 }
  const step = clamp(cutStep > stepNum ? 2 * stepNum - cutStep : cutStep, 1, stepNum - 1)
  const isAtEnd = step === 1 || step === stepNum - 1
  const isNextToEnd = step === 2 || step === stepNum - 2
  const spread = isAtEnd ? 0 : 0.5 * stepWidth + (isNextToEnd ? 129 : 229.5)
  const center = (step - 0.5) * stepWidth
  const length = (stepNum - 1) * stepWidth
  return { leftCutRatio: ratioOf(center - spread, length), rightCutRatio: ratioOf(center + spread, length) }
}

// ----- lines -----

export const lineBetween = ({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): LineRecord => ({ x1, y1, x2, y2 })
export const linesAlong = (points: readonly Point[]): LineRecord[] =>
  points.slice(1).map((end, i) => lineBetween(points[i], end))

/** With its zigzag, which is smaller on a narrow flight. */
const cutPath = ({ start, end }: Cut): Point[] => brokenLine(start, end, Math.min(1, distance(start, end) / 400))

export const cutLines = (cut: Cut): LineRecord[] => linesAlong(cutPath(cut))

/** Divides lines where the cut crosses them. What lies beside the cut stays whole. */
export function dividedLines(lines: readonly LineRecord[], cut: Cut, kept: KeptPart): LineRecord[] {
  const path = cutPath(cut)
  const way = unit(sub(cut.end, cut.start))
  /** Along the cut and across it. */
  const seen = (point: Point): Point => {
    const away = sub(point, cut.start)
    return { x: dot(away, way), y: cross(way, away) }
  }
  const shape = path.map(seen)
  const isKept = (point: Point): boolean => {
    if (kept === 'both' || point.x < cut.start.x - 1e-6 || point.x > cut.end.x + 1e-6) return true
    const { x, y } = seen(point)
    const i = shape.findIndex((corner, at) => at > 0 && x <= corner.x)
    const [from, to] = i < 0 ? shape.slice(-2) : [shape[i - 1], shape[i]]
    const height = to.x - from.x > 1e-9 ? from.y + ((to.y - from.y) * (x - from.x)) / (to.x - from.x) : to.y
    return kept === 'top' ? y > height : y < height
  }
  return lines.flatMap(({ x1, y1, x2, y2 }) => {
    const start = { x: x1, y: y1 }
    const end = { x: x2, y: y2 }
    const stops = [0, ...crossings(start, end, path), 1]
    return stops.slice(1).flatMap((to, i) => {
      const [a, b] = [lerp(start, end, stops[i]), lerp(start, end, to)]
      return distance(a, b) > 1e-6 && isKept(midPoint(a, b)) ? [lineBetween(a, b)] : []
    })
  })
}

/** How far along the line a path meets it, in order. */
export function crossings(start: Point, end: Point, path: readonly Point[]): number[] {
  const line = sub(end, start)
  const found = path.slice(1).flatMap((to, i) => {
    const piece = sub(to, path[i])
    const area = cross(line, piece)
    if (Math.abs(area) < 1e-9) return []
    const away = sub(path[i], start)
    const [t, s] = [cross(away, piece) / area, cross(away, line) / area]
    return t > 0 && t < 1 && s >= -1e-9 && s <= 1 + 1e-9 ? [t] : []
  })
  return found.sort((a, b) => a - b)
}

// ----- mirror -----

/** A stair is turned, never turned over: the corner opposite its origin takes the origin's place. */
export function mirroredStair(
  { sx, sy, rotate }: Placement,
  pivot: Point,
  p1: Point,
  p2: Point,
): Pick<Placement, 'position' | 'rotate'> {
  const mirrored = mirroredPlacement({ position: pivot, sx, sy, rotate }, p1, p2)
  return { position: mirrored.position, rotate: mirrored.rotate }
}
