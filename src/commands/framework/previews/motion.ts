import { isPause, type Parts, toEnd } from '#common/slices.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { linking } from '#database/entities/block/connectedCopies.ts'
import { mirroring, moving, scaling, turning } from '#database/entities/base/motions.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'

/** One step of moving, turning (radians), scaling or mirroring, as entities can do it themselves. */
export type Motion =
  { translate: Point } | { rotate: number; base: Point } | { scale: number; base: Point } | { mirror: [Point, Point] }

const matrixOf = (motion: Motion): MatrixRecord => {
  if ('translate' in motion) return moving(motion.translate)
  if ('rotate' in motion) return turning(motion.rotate, motion.base)
  if ('scale' in motion) return scaling(motion.base, motion.scale)
  return mirroring(...motion.mirror)
}

export const motionMatrix = (motions: readonly Motion[]): Matrix =>
  motions.reduce((all, motion) => all.prepend(matrixOf(motion)), new Matrix())

export function applyMotions(entity: DbEntity, motions: readonly Motion[], isPlan = false): void {
  for (const motion of motions) {
    if ('translate' in motion && isPlan && entity.translateInPlan) entity.translateInPlan(motion.translate)
    else if ('translate' in motion) entity.translate?.(motion.translate)
    else if ('rotate' in motion) entity.rotate?.(motion.rotate, motion.base)
    else if ('scale' in motion) entity.scale?.(motion.base, motion.scale)
    else entity.mirror?.(...motion.mirror)
  }
}

/** Whether they are a plan, or a part of one. */
export const isPlan = (models: readonly DbEntity[]): boolean => models.some((model) => model.isSeenFromAbove)

/** Moves the models and queues the change. */
export function transformModels(
  transaction: BatchRequestTransaction,
  models: readonly DbEntity[],
  motions: readonly Motion[],
): void {
  const transform = transformationOf(models, motions)
  for (const model of models) transform(model, transaction)
}
/** The same for one model after another. */
export function transformationOf(models: readonly DbEntity[], motions: readonly Motion[]) {
  const [motion] = motions
  const areInPlan = isPlan(models)
  const isMove = motions.length === 1 && 'translate' in motion
  return (model: DbEntity, transaction: BatchRequestTransaction): void => {
    if (isMove && !(areInPlan && model.translateInPlan)) transaction.moveEntity(model, motion.translate)
    else {
      applyMotions(model, motions, areInPlan)
      transaction.updateEntity(model)
    }
  }
}

/**
 * Queues moved copies, one for each model, in the same order. They are linked to each other as the models are, and
 * copies of a group make a group of their own.
 */
export function copyModels(
  transaction: BatchRequestTransaction,
  models: readonly DbEntity[],
  motions: readonly Motion[],
): DbEntity[] {
  return toEnd(copying(transaction, models, motions))
}
/** The same in parts. */
export function* copying(
  transaction: BatchRequestTransaction,
  models: readonly DbEntity[],
  motions: readonly Motion[],
): Parts<DbEntity[]> {
  const groups = new Map<DbObject, string[]>()
  const copies: DbEntity[] = []
  let done = 0
  for (const model of models) {
    copies.push(model.clone())
    if (isPause(++done)) yield
  }
  yield* linking(models, copies)
  const areInPlan = isPlan(models)
  models.forEach((model, i) => {
    for (const group of transaction.drawing.getEntityParentGroups(model)) {
      const ids = groups.get(group)
      if (ids) ids.push(copies[i].cid)
      else groups.set(group, [copies[i].cid])
    }
  })
  for (const copy of copies) {
    applyMotions(copy, motions, areInPlan)
    transaction.newEntityByDbModel(copy)
    if (isPause(++done)) yield
  }
  for (const ids of groups.values()) transaction.newGroup({ ids, name: '', description: '' })
  return copies
}
