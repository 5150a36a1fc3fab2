import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/entity.ts'
import type { CmdTypeEnum } from '#database/core/enums.ts'
import type { DbObject } from '#database/core/object.ts'
import { mirroring, moving, scaling, turning } from '#database/entities/motions.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/types.ts'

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

export function applyMotions(entity: DbEntity, motions: readonly Motion[]): void {
  for (const motion of motions) {
    if ('translate' in motion) entity.translate?.(motion.translate)
    else if ('rotate' in motion) entity.rotate?.(motion.rotate, motion.base)
    else if ('scale' in motion) entity.scale?.(motion.base, motion.scale)
    else entity.mirror?.(...motion.mirror)
  }
}

/** Moves the models and queues the change. */
export function transformModels(
  transaction: BatchRequestTransaction,
  models: readonly DbEntity[],
  motions: readonly Motion[],
): void {
  for (const model of models) {
    applyMotions(model, motions)
    transaction.updateEntity(model)
  }
}

/** Queues moved copies, one for each model, in the same order. Copies of a group make a group of their own. */
export function copyModels(
  transaction: BatchRequestTransaction,
  models: readonly DbEntity[],
  motions: readonly Motion[],
): DbEntity[] {
  const groups = new Map<DbObject, string[]>()
  const copies = models.map((model) => {
    const copy = model.clone()
    applyMotions(copy, motions)
    transaction.cloneEntitiesMap.set(model, copy)
    for (const group of transaction.drawing.getEntityParentGroups(model)) {
      const ids = groups.get(group)
      if (ids) ids.push(copy.cid)
      else groups.set(group, [copy.cid])
    }
    return transaction.newEntityByDbModel(copy)
  })
  for (const ids of groups.values()) transaction.newGroup({ ids, name: '', description: '' })
  return copies
}

type WithOwnWay = DbEntity & { isSpecialCmd?(kind: CmdTypeEnum): boolean }

/** Those that do a command in their own way come first, the others second. */
export function splitSpecials(entities: readonly DbEntity[], kind: CmdTypeEnum): [DbEntity[], DbEntity[]] {
  const specials: DbEntity[] = []
  const normals: DbEntity[] = []
  for (const entity of entities as readonly WithOwnWay[])
    (entity.isSpecialCmd?.(kind) ? specials : normals).push(entity)
  return [specials, normals]
}

interface PreviewView {
  onUpdateEntity(entities: DbEntity[]): void
  onDestroyEntity(entities: DbEntity[]): void
  showTransformed(entities: DbEntity[], matrix: MatrixRecord | null): void
}

/**
 * Shows stored entities where a command would put them. What is drawn already is shown again under a matrix, so a move
 * of the pointer costs the same for one entity and for thousands; only those with a way of their own are drawn anew.
 */
export class ModelContainer {
  private normals: DbEntity[] = []
  private specials: { origin: DbEntity; copy: DbEntity }[] = []

  constructor(private readonly view: PreviewView) {}

  setChildren(entities: readonly DbEntity[], kind: CmdTypeEnum = 'MOVE'): void {
    this.clear()
    const [specials, normals] = splitSpecials(entities, kind)
    this.normals = normals
    this.specials = specials.map((origin) => {
      const copy = origin.clone()
      copy.status = 'preview'
      return { origin, copy }
    })
  }

  /** From where the entities stand, not from where they were shown last. */
  show(motions: readonly Motion[]): void {
    if (this.normals.length) this.view.showTransformed(this.normals, motionMatrix(motions))
    for (const { origin, copy } of this.specials) {
      const { id: _id, cid: _cid, ...attrs } = origin.attrs
      copy.replaceAttrs(attrs)
      applyMotions(copy, motions)
    }
    if (this.specials.length) this.view.onUpdateEntity(this.specials.map(({ copy }) => copy))
  }

  clear(): void {
    if (this.normals.length) this.view.showTransformed([], null)
    if (this.specials.length) this.view.onDestroyEntity(this.specials.map(({ copy }) => copy))
    this.normals = []
    this.specials = []
  }
}
