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
 * While walls are drawn, the end of another one's axis wins over all that is seen of it: so the joints close. Columns
 * stand on the axis where it is in reach, and where it crosses others on the crossing.
 */
export function wallSnapPoints(parts: DbEntity[], axis: () => DbEntity, question: SnapQuestion): OsnapPoint[] {
  const { mode, pos, tol, startPos, options } = question
  const fromParts = () => getExtractEntitiesOsnapPoints(parts, mode, pos, tol, startPos)
  const cmd = options?.cmd
  if (cmd !== 'drawWall' && cmd !== 'drawPillar') return fromParts()
  const middle = axis()
  const onAxis = middle.getOsnapPoints(mode, pos, tol, startPos, options)
  const hit =
    mode === OsnapEnum.end || mode === OsnapEnum.nearest
      ? onAxis.find(({ minDist }) => minDist !== undefined && minDist < tol)
      : undefined
  if (cmd === 'drawPillar') return hit ? [{ ...hit, nearModel: middle }] : fromParts()
  return hit ? [{ ...hit, grade: 1 }] : [...fromParts(), ...onAxis]
}
