/*
 * Works out the corner between two picked curves, or all corners of one outline, and writes the
 * outcome to a transaction. joinPicks and joinCorners need no transaction, so the jig can call
 * them for its preview; applyCorner later takes the same CornerData. Results name entities by an
 * index into owners that counts from 1, so owners must keep its order.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import type { ChamferItem } from '#database/entities/base/fillet.ts'
import type { CornerOptions } from '#geometry/fillet/corner.ts'
import type { EntityFilletResult } from '#geometry/fillet/entities.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { ChamferSettings } from './chamferStorage.ts'

export type CornerKind = 'fillet' | 'chamfer'

/** A curve, or one segment of an outline, and where it was picked. */
export interface CornerPick {
  item: ChamferItem
  pos: Point
}

/** What becomes of the picked entities. */
export interface CornerData {
  owners: DbEntity[]
  result: EntityFilletResult
}

type WithCorners = DbEntity & {
  getPolylineCurveChamferResult?(radius: number, options: CornerOptions): EntityFilletResult
}

/**
 * A picked segment stands for its outline, since the outline is what changes.
 */
const ownerOf = ({ item }: CornerPick): DbEntity => item.parent ?? item.entity

function optionsOf(kind: CornerKind, settings: ChamferSettings): { radius: number; options: CornerOptions } {
  const { filletRadius, trim, ...chamfer } = settings
  if (kind === 'fillet') return { radius: filletRadius, options: { trim } }
  // Only undefined means two distances; an angle of 0 still chooses the angle method.
  const method = settings.firstChamferAngle === undefined ? 'distance' : 'angle'
  return { radius: 0, options: { ...chamfer, trim, method } }
}

/** Nothing for two picks of one curve that has no corners. */
export function joinPicks(
  picks: readonly [CornerPick, CornerPick],
  kind: CornerKind,
  settings: ChamferSettings,
  view: Bbox,
): CornerData | undefined {
  const owners = picks.map(ownerOf) as [DbCurve, DbCurve]
  const [first, second] = owners
  // Two segments of one outline have the same owner as well, but they have a parent and go on.
  if (first === second && !picks[0].item.parent) return undefined
  const { radius, options } = optionsOf(kind, settings)
  const result = first.getCurveChamferResult(second, picks[0].pos, picks[1].pos, radius, { ...options }, view)
  return { owners, result }
}

export const hasCorners = (entity: DbEntity): boolean => 'getPolylineCurveChamferResult' in entity

/** All corners of an outline. */
export function joinCorners(entity: DbEntity, kind: CornerKind, settings: ChamferSettings): CornerData | undefined {
  const { radius, options } = optionsOf(kind, settings)
  const result = (entity as WithCorners).getPolylineCurveChamferResult?.(radius, options)
  return result && { owners: [entity], result }
}

export const changesAnything = ({ result }: CornerData): boolean =>
  result.createEnts.length + result.updateEnts.length + result.destroyEnts.length > 0

export function applyCorner(transaction: BatchRequestTransaction, { owners, result }: CornerData): void {
  const { createEnts, updateEnts, destroyEnts } = result
  // The last created entities replace the destroyed ones in order, and those before them are
  // joints. With two created and one destroyed, joints is 1: the first is the joint and the second
  // replaces the destroyed curve.
  const joints = Math.max(0, createEnts.length - destroyEnts.length)
  createEnts.forEach(({ ent }, i) => {
    // What takes the place of a curve looks like it, the joint like the curve that was picked first.
    const source = i < joints ? owners[0] : owners[destroyEnts[i - joints].index - 1]
    const { typeName, ...attrs } = ent
    // The look goes in first, so attributes that the result brings itself win over it.
    const look = { ...source.cloneStyleAttrs(), parent_id: source.attrs.parent_id }
    const entity = transaction.newEntity(typeName, { ...look, ...attrs })
    // Records the replacement, by which a group that held the old curve comes to hold the new one.
    if (i >= joints) transaction.oldNewEntityMap.set(source, { entity, isReplace: true })
  })
  for (const { index, ent } of updateEnts) {
    const { typeName: _type, ...attrs } = ent
    const entity = owners[index - 1]
    // Here the entity's own style goes in last, so an updated curve keeps its look whatever the
    // result says.
    entity.replaceAttrs(entity.beforeSetAttrs({ ...entity.attrs, ...attrs, ...entity.cloneStyleAttrs() }))
    transaction.updateEntity(entity)
  }
  for (const { index } of destroyEnts) transaction.destroyEntity(owners[index - 1])
}
