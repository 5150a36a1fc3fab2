import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, OsnapPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { NearModel } from './candidates.ts'

/** A point that one entity offers. */
export interface SnapCandidate {
  snapPos: Point
  /** From the pointer. */
  distance: number
  snapMode: OsnapKind
  model?: DbEntity
  /** 1 wins over all others, -1 gives way to Ortho. */
  grade?: number
}

export interface SnapQuery {
  pos: Point
  tol: number
  /** The points given so far, for perpendiculars and tangents. */
  startPos: readonly Point[]
  /** What the running command tells the entities, its key as `cmd` among it. */
  options: Readonly<Record<string, unknown>>
  /** Where a tangent began. */
  firstTangentModel?: DbEntity
}

export const isRound = (entity: DbEntity) =>
  entity.typeName === ObjectNameEnum.Circle || entity.typeName === ObjectNameEnum.Arc

const candidate = (snapMode: OsnapKind, model: DbEntity, point: OsnapPoint, pos: Point): SnapCandidate => ({
  // Some entities put another measure in place of the distance.
  snapPos: point.snapPos,
  distance: distance(point.snapPos, pos),
  snapMode,
  model,
  grade: point.grade,
})

/** The nearest of all points of a kind. */
function nearestPoint(kind: OsnapKind, { model, targets }: NearModel, query: SnapQuery): SnapCandidate | undefined {
  let best: SnapCandidate | undefined
  for (const target of kind === OsnapEnum.insert ? [model] : targets)
    for (const point of target.getOsnapPoints(kind, query.pos, query.tol, undefined, query.options)) {
      const found = candidate(kind, model, point, query.pos)
      if (!best || found.distance < best.distance) best = found
    }
  return best
}

export const getEndSnap = (near: NearModel, query: SnapQuery) => nearestPoint(OsnapEnum.end, near, query)
export const getMidSnap = (near: NearModel, query: SnapQuery) => nearestPoint(OsnapEnum.mid, near, query)
export const getQuadrantSnap = (near: NearModel, query: SnapQuery) => nearestPoint(OsnapEnum.quadrant, near, query)

/** The first part with a centre decides; under the pointer itself there is nothing to snap to. */
function centerOf(kind: OsnapKind, { model, targets }: NearModel, query: SnapQuery): SnapCandidate | undefined {
  for (const target of targets) {
    const [point] = target.getOsnapPoints(kind, query.pos, query.tol)
    const found = point && candidate(OsnapEnum.center, model, point, query.pos)
    if (found?.distance) return found
  }
  return undefined
}

export const getCenterSnap = (near: NearModel, query: SnapQuery) => centerOf(OsnapEnum.center, near, query)
export const getGeoCenterSnap = (near: NearModel, query: SnapQuery) => centerOf(OsnapEnum.geoCenter, near, query)

export function getPerpendicularSnap({ model, targets }: NearModel, query: SnapQuery): SnapCandidate | undefined {
  for (const target of targets)
    for (const start of query.startPos) {
      const [point] = target.getOsnapPoints(OsnapEnum.perpendicular, query.pos, query.tol, start, query.options)
      if (point) return candidate(OsnapEnum.perpendicular, model, point, query.pos)
    }
  return undefined
}

/** From a start on another circle or arc, the common tangent of both. */
export function getTangentSnap({ model, targets }: NearModel, query: SnapQuery): SnapCandidate | undefined {
  const { firstTangentModel: first, pos, tol } = query
  for (const target of targets) {
    const isCommon = first && first !== target && isRound(first) && isRound(target)
    const options = isCommon ? { ...query.options, modelA: first, modelB: target } : query.options
    for (const start of query.startPos) {
      const [point] = target.getOsnapPoints(OsnapEnum.tangentPoint, pos, tol, start, options)
      if (point) return candidate(OsnapEnum.tangentPoint, model, point, pos)
    }
  }
  return undefined
}

function getNearestSnap({ model, touched }: NearModel, { pos }: SnapQuery): SnapCandidate | undefined {
  return touched && candidate(OsnapEnum.nearest, model, touched, pos)
}

const finders: { [K in OsnapKind]?: (near: NearModel, query: SnapQuery) => SnapCandidate | undefined } = {
  point: (near, query) => nearestPoint(OsnapEnum.point, near, query),
  end: getEndSnap,
  mid: getMidSnap,
  quadrant: getQuadrantSnap,
  insert: (near, query) => nearestPoint(OsnapEnum.insert, near, query),
  center: getCenterSnap,
  geoCenter: getGeoCenterSnap,
  perpendicular: getPerpendicularSnap,
  tangentPoint: getTangentSnap,
  nearest: getNearestSnap,
}

export const findSnap = (kind: OsnapKind, near: NearModel, query: SnapQuery): SnapCandidate | undefined =>
  finders[kind]?.(near, query)
