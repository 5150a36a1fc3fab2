import type { DbEntity, OsnapPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import { getExtractEntitiesOsnapPoints } from '#database/entities/block/snap.ts'
import type { Point } from '#geometry/base/types.ts'

export interface SnapQuestion {
  mode: OsnapKind
  pos: Point
  tol: number
  startPos?: Point
  options?: Record<string, unknown>
}

/**
 * While walls are drawn, the end of another one's axis wins over all that is seen of it: so the joints close. Elsewhere
 * they and columns stand on the axis where it is in reach, and where it crosses others on the crossing.
 */
export function wallSnapPoints(parts: DbEntity[], axis: () => DbEntity, question: SnapQuestion): OsnapPoint[] {
  const { mode, pos, tol, startPos, options } = question
  const fromParts = () => getExtractEntitiesOsnapPoints(parts, mode, pos, tol, startPos)
  const isWall = options?.cmd === 'drawWall'
  if (!isWall && options?.cmd !== 'drawPillar') return fromParts()
  const middle = axis()
  const pointsOf = (kind: OsnapKind) => middle.getOsnapPoints(kind, pos, tol, startPos, options)
  const inReach = (kind: OsnapKind) => pointsOf(kind).find(({ minDist }) => minDist !== undefined && minDist < tol)
  const hit = mode === OsnapEnum.end || mode === OsnapEnum.nearest ? inReach(mode) : undefined
  if (!hit) return isWall ? [...fromParts(), ...pointsOf(mode)] : fromParts()
  if (!isWall) return [{ ...hit, nearModel: middle }]
  if (mode === OsnapEnum.end) return [{ ...hit, grade: 1 }]
  // Only the wall itself insists on its end.
  return [{ ...hit, grade: -1, ...(!inReach(OsnapEnum.end) && { nearModel: middle }) }]
}
