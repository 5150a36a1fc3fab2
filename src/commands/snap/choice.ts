import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { NearModel } from './candidates.ts'
import { findSnap, type SnapCandidate, type SnapQuery } from './finders.ts'

/** Points whose distances differ by less than this share of the snap range are the same one, found twice. */
const SAME = 1e-3

const closer = (a: SnapCandidate, b: SnapCandidate | undefined, tol: number) =>
  !b || a.distance < b.distance - SAME * tol

/** Kinds that may lie far from the pointer while it touches their curve. The foot only when it was asked for. */
const isFoundFromCurve = (mode: OsnapKind, isChosen: boolean) =>
  mode === OsnapEnum.center || mode === OsnapEnum.tangentPoint || (isChosen && mode === OsnapEnum.perpendicular)

/** Kinds whose points may lie where the curve isn't. */
const offCurve = new Set<OsnapKind>([OsnapEnum.center, OsnapEnum.geoCenter])

export interface ChoiceOptions {
  /** In the order in which they count at one place. */
  kinds: readonly OsnapKind[]
  /** The kinds were chosen for this point. */
  isChosen?: boolean
  /** Candidates that belong to no single entity. */
  others?: readonly SnapCandidate[]
}

/**
 * The point that the pointer means: one that an entity insists on, else the nearest in range, else the nearest point of
 * a curve, else a point that the curve under the pointer has elsewhere.
 */
export function chooseSnap(
  near: readonly NearModel[],
  query: SnapQuery,
  { kinds, isChosen = false, others = [] }: ChoiceOptions,
): SnapCandidate | undefined {
  const { tol } = query
  let forced: SnapCandidate | undefined
  let best: SnapCandidate | undefined
  let nearest: SnapCandidate | undefined
  let remote: SnapCandidate | undefined
  const weigh = (found: SnapCandidate, isTouched: boolean) => {
    const isNearest = found.snapMode === OsnapEnum.nearest
    if (found.grade === 1) {
      const gives = !forced || (forced.snapMode === OsnapEnum.nearest && !isNearest)
      if (gives || (!isNearest && closer(found, forced, tol))) forced = found
    } else if (found.distance > tol) {
      if (isTouched && isFoundFromCurve(found.snapMode, isChosen) && closer(found, remote, tol)) remote = found
    } else if (isNearest) {
      if (closer(found, nearest, tol)) nearest = found
    } else if (closer(found, best, tol)) best = found
  }
  const close = near.filter((one) => !one.isAround)
  for (const kind of kinds)
    for (const one of offCurve.has(kind) ? near : close) {
      const found = findSnap(kind, one, query)
      if (found) weigh(found, one.touched !== undefined)
    }
  for (const found of others) weigh(found, false)
  return forced ? { ...forced, distance: 0 } : (best ?? nearest ?? remote)
}
