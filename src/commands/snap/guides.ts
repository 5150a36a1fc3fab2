import { OsnapEnum, type OsnapKind } from '#database/core/enums.ts'
import { footOnLine, linesCrossing } from '#geometry/lineMath.ts'
import type { Point } from '#geometry/types.ts'
import { distance, dot, sub } from '#geometry/vec.ts'

/** Lines that the pointer can follow without anything being drawn there. */

export const GuideMark = {
  hLine: OsnapEnum.hLine,
  vLine: OsnapEnum.vLine,
  parallel: OsnapEnum.parallelPoint,
  polar: 'polar',
  extension: OsnapEnum.extensionPoint,
} as const
export type GuideMark = (typeof GuideMark)[keyof typeof GuideMark]

export interface GuideLine {
  start: Point
  /** Any other point of the line. */
  end: Point
  mark: GuideMark
  /** What the start is, for the text beside the pointer. */
  of?: OsnapKind
  /** Only on the side of `end`. */
  isRay?: boolean
  /** The guide follows an arc about this point; `end` is then the place on it. */
  center?: Point
}

export interface GuideSnap {
  snapPos: Point
  /** One line, or two that cross. */
  lines: GuideLine[]
}

interface Followed {
  line: GuideLine
  snapPos: Point
  distance: number
}

/** Tracking goes before polar, both before extensions. */
const rank: Record<GuideMark, number> = { hLine: 0, vLine: 0, parallelPoint: 0, polar: 1, extensionPoint: 2 }

/** A crossing may lie somewhat farther away than its lines. */
const CROSSING_REACH = 1.5

function follow(line: GuideLine, pos: Point, tol: number): Followed | undefined {
  const snapPos = line.center ? line.end : footOnLine(line.start, line.end, pos)
  const away = distance(snapPos, pos)
  // At its start a line has no direction yet.
  if (!(away < tol) || distance(line.start, snapPos) <= tol) return undefined
  if (line.isRay && dot(sub(snapPos, line.start), sub(line.end, line.start)) < 0) return undefined
  return { line, snapPos, distance: away }
}

/** The guide line under the pointer, or the crossing of two. */
export function followGuides(guides: readonly GuideLine[], pos: Point, tol: number): GuideSnap | undefined {
  const followed = guides.flatMap((line) => follow(line, pos, tol) ?? [])
  if (!followed.length) return undefined
  let crossing: GuideSnap | undefined
  let reach = CROSSING_REACH * tol
  followed.forEach(({ line: a }, i) => {
    for (const { line: b } of followed.slice(i + 1)) {
      const snapPos = a.center || b.center ? undefined : linesCrossing(a.start, a.end, b.start, b.end)
      if (!snapPos || distance(snapPos, pos) >= reach) continue
      reach = distance(snapPos, pos)
      crossing = { snapPos, lines: [a, b] }
    }
  })
  if (crossing) return crossing
  const [{ line, snapPos }] = followed.sort((a, b) => rank[a.line.mark] - rank[b.line.mark] || a.distance - b.distance)
  return { snapPos, lines: [line] }
}

/** Where a guide line crosses the line through `base` and `pos` that the point has to stay on. */
export function crossGuides(guides: readonly GuideLine[], base: Point, pos: Point, tol: number): GuideSnap | undefined {
  let best: GuideSnap | undefined
  let reach = tol
  for (const line of guides) {
    const snapPos = line.center ? undefined : linesCrossing(base, pos, line.start, line.end)
    if (!snapPos || distance(snapPos, pos) >= reach || distance(snapPos, line.start) <= tol) continue
    reach = distance(snapPos, pos)
    best = { snapPos, lines: [line] }
  }
  return best
}
