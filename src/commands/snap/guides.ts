import type { EntityAttrs } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import { crossAlong } from '#geometry/line/lineMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, dot, sub } from '#geometry/base/vec.ts'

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
  /** Its direction, of any length. */
  v: Point
  mark: GuideMark
  /** What the start is, for the text beside the pointer. */
  of?: OsnapKind
  /** Only forwards. */
  isRay?: boolean
  /** An arc drawn out in place of a line: how it is shown as far as the pointer, and the point of it there. */
  curve?: { snapPos: Point; shown: EntityAttrs & { typeName: string } }
}

export interface GuideSnap {
  snapPos: Point
  lines: GuideLine[]
  /** The place is where two lines cross; one of them may be no guide line. */
  isCrossing: boolean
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

/** Exactly along an axis where it should be: what is drawn level stays level to the last digit. */
export function unitVector(angle: number): Point {
  const exact = (value: number) => (Math.abs(value) < 1e-12 ? 0 : value)
  return { x: exact(Math.cos(angle)), y: exact(Math.sin(angle)) }
}

function follow(line: GuideLine, pos: Point, tol: number): Followed | undefined {
  const { start, v, curve, isRay } = line
  const position = dot(sub(pos, start), v) / dot(v, v)
  if (isRay && position <= 0) return undefined
  const snapPos = curve?.snapPos ?? along(start, v, position)
  const away = distance(snapPos, pos)
  // At its start a line has no direction yet.
  return away < tol && distance(start, snapPos) > tol ? { line, snapPos, distance: away } : undefined
}

function crossing(a: GuideLine, b: GuideLine): Point | undefined {
  const hit = a.curve || b.curve || a.start === b.start ? undefined : crossAlong(a.start, a.v, b.start, b.v)
  return hit && along(a.start, a.v, hit.t)
}

/** The guide line under the pointer, or the crossing of two. */
export function followGuides(guides: readonly GuideLine[], pos: Point, tol: number): GuideSnap | undefined {
  const followed = guides.flatMap((line) => follow(line, pos, tol) ?? [])
  if (!followed.length) return undefined
  let best: GuideSnap | undefined
  let reach = CROSSING_REACH * tol
  followed.forEach(({ line: a }, i) => {
    for (const { line: b } of followed.slice(i + 1)) {
      const snapPos = crossing(a, b)
      if (!snapPos || distance(snapPos, pos) >= reach) continue
      reach = distance(snapPos, pos)
      best = { snapPos, lines: [a, b], isCrossing: true }
    }
  })
  if (best) return best
  const [{ line, snapPos }] = followed.sort((a, b) => rank[a.line.mark] - rank[b.line.mark] || a.distance - b.distance)
  return { snapPos, lines: [line], isCrossing: false }
}

/** Where a guide line crosses the line from `base` to `pos`, which the point must not leave. */
export function crossGuides(guides: readonly GuideLine[], base: Point, pos: Point, tol: number): GuideSnap | undefined {
  const fixed: GuideLine = { start: base, v: sub(pos, base), mark: GuideMark.polar }
  let best: GuideSnap | undefined
  let reach = tol
  for (const line of guides) {
    const snapPos = crossing(fixed, line)
    if (!snapPos || distance(snapPos, pos) >= reach) continue
    reach = distance(snapPos, pos)
    best = { snapPos, lines: [line], isCrossing: true }
  }
  return best
}
