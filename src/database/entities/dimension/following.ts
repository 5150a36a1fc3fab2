import { isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { formerShapes, isAmong } from '../base/formerShapes.ts'
import { changedInsertions, replacedSymbol } from './contents.ts'
import { type AssociationOption, handedOn, isHeld } from './holds.ts'

/** What a dimension follows: an entity, and which grips go together. */
export interface Tie {
  entity: DbEntity
  options: AssociationOption[]
  /** The entity as it was when the dimension sat on it. */
  former?: DbEntity
}

/** What follows the entities that it measures: dimensions, chains of them, and the numbers of axes. */
export interface Following extends DbEntity {
  readonly isTied: boolean
  /** By which measured entities know that somebody follows them. */
  readonly tieNames: readonly string[]
  /** Also those that this step has deleted, when they are asked for. */
  getAssociatedEntities(withGone?: boolean): DbEntity[]
  /** Whether one of the names is that of an entity which it measures. */
  measuresOne(names: ReadonlySet<string>): boolean
  /** `former` is the entity as it was when the dimension sat on it. */
  getDimensionsByEntity(entity: DbEntity, former?: DbEntity): { options: AssociationOption[] }[]
  isCarriedBy(ties: readonly Tie[]): boolean
  /** Answers what has changed besides. */
  followEntities(ties: readonly Tie[]): DbObject[]
  /** From now on these grips go with another entity. Answers what has changed besides. */
  handOver(from: DbEntity, to: DbEntity, grips: readonly number[]): DbObject[]
  dissociate(): void
  /** Moved by hand with a part of what it measures, it goes on measuring from the rest. */
  goOnFromRest?(isMoved: (entity: DbEntity) => boolean): void
  /** Whether this step has put a grip elsewhere already. */
  hasMoved?(grip: number): boolean
  /** Of points that only measure along a line: so that they go no farther aside than they are. */
  besideLine?(option: AssociationOption, tie: Tie): AssociationOption
  /**
   * Ties mean what lies there now; what has nothing any more goes, or stays tied as it was. Answers what has changed
   * besides.
   */
  renewTies?(present: PresentNames, isKept?: boolean): DbObject[]
}

/** The entities that stand for a name after the step: itself, or what it has become part of. */
export type PresentNames = (name: string) => readonly string[]

/** The grips that go with what is measured, wherever a window would pull them. */
export const heldGrips = (dimension: Following): Set<number> =>
  new Set(
    dimension
      .getAssociatedEntities()
      .flatMap((entity) => dimension.getDimensionsByEntity(entity))
      .flatMap(({ options }) => options.filter(isHeld).map(({ associationType }) => associationType)),
  )

/** Whether it follows something. */
export const isTied = (entity: DbEntity): entity is Following => 'isTied' in entity && entity.isTied === true

/** What may follow something in the model, in any order. Each step of the user asks for them. */
const followersInModel = (drawing: DbDrawing): DbEntity[] => drawing.getModelsWhose((example) => 'isTied' in example)
const onSheets = ({ layouts }: DbDrawing): DbEntity[] => layouts.flatMap((sheet) => sheet.entities())
const followersOf = (drawing: DbDrawing): DbEntity[] => [...followersInModel(drawing), ...onSheets(drawing)]

/**
 * The dimensions that measure something, with their ties to the entities for which `formerOf` gives a shape: the one in
 * which the dimension still sits on them. Where only few can have one, it is quicker to say `among` which.
 */
export function dimensionsOn(
  drawing: DbDrawing,
  formerOf: (entity: DbEntity) => DbEntity | undefined,
  among?: Iterable<DbObject>,
): Map<Following, Tie[]> {
  const names = among && new Set(Array.from(among, (one) => [one.selId, one.hasCid ? one.cid : one.selId]).flat())
  const tiedAmong = (entities: readonly DbEntity[]) =>
    entities.flatMap((dimension): [Following, Tie[]][] => {
      if (names && 'measuresOne' in dimension && !(dimension as Following).measuresOne(names)) return []
      if (!isTied(dimension) || dimension.isDestroyed()) return []
      const ties = dimension.getAssociatedEntities(true).flatMap((entity) => {
        const former = formerOf(entity)
        const links = former ? dimension.getDimensionsByEntity(entity, former) : []
        return links.length ? [{ entity, former, options: links.flatMap(({ options }) => options) }] : []
      })
      return ties.length ? [[dimension, ties]] : []
    })
  const inModel = tiedAmong(followersInModel(drawing)).sort(([a], [b]) => a.order - b.order)
  return new Map([...inModel, ...tiedAmong(onSheets(drawing))])
}

/** All that go on for an entity, also for those that were divided again. */
function heirsOf({ heirs }: PendingChanges, entity: DbObject): DbEntity[] {
  const found = new Set(heirs.get(entity))
  for (const heir of found) for (const next of heirs.get(heir) ?? []) found.add(next)
  found.delete(entity)
  return [...found].filter((heir): heir is DbEntity => !heir.isDestroyed())
}

function noted(entity: DbEntity | undefined, all: Set<DbEntity>): DbEntity | undefined {
  if (entity) all.add(entity)
  return entity
}

function presentNames(changes: PendingChanges): PresentNames {
  const { drawing, createItems, destroyItems, heirs } = changes
  // What was made and divided in this step is in no other list.
  const divided = new Map([...heirs.keys()].map((object) => [object.selId, object]))
  return (name) => {
    const entity = drawing.getObject(name) ?? destroyItems.get(name) ?? createItems.get(name) ?? divided.get(name)
    if (!entity) return []
    const parts = heirsOf(changes, entity).map(({ selId }) => selId)
    return entity.isDestroyed() ? parts : [name, ...parts]
  }
}

/** Also when it is made once more before it was stored. */
const isNew = ({ isAgain }: PendingChanges, one: DbObject): boolean => isAgain === true || !isId(one.id)

/** Ties of a copy mean only what still lies there. */
function freeCopies(changes: PendingChanges): void {
  const present = presentNames(changes)
  // What was made before and comes again has its ties.
  for (const one of changes.createItems.values())
    if (isNew(changes, one) && isTied(one as DbEntity)) {
      for (const object of (one as Following).renewTies?.(present) ?? []) changes.updateEntity(object)
    }
}

/** Of a dimension that a command has changed itself the points that it has left where they were. */
function untouched(dimension: Following, ties: readonly Tie[]): Tie[] {
  return ties.flatMap((tie) => {
    const options = tie.options.filter(({ associationType }) => dimension.hasMoved?.(associationType) === false)
    return options.length ? [{ ...tie, options }] : []
  })
}

/**
 * What was changed together with its dimension may have another shape than that has: a scaled wall keeps its thickness.
 * Points that no longer lie on it are measured anew, from where they lay before.
 */
function measuredAnew(dimension: Following, formerOf: (entity: DbEntity) => DbEntity | undefined): Tie[] {
  const { drawing, originAttrs, typeName } = dimension
  if (!originAttrs) return []
  const before = drawing.createTempEntity<Following>(typeName, originAttrs)
  const held = heldGrips(dimension)
  return before.getAssociatedEntities().flatMap((entity) => {
    const former = formerOf(entity)
    if (!former) return []
    const options = before
      .getDimensionsByEntity(entity, former)
      .flatMap((link) => link.options)
      .filter((option) => isHeld(option) && !held.has(option.associationType))
      .map((option) => dimension.besideLine?.(option, { entity, former, options: [option] }) ?? option)
    return options.length ? [{ entity, former, options }] : []
  })
}

/** Runs before every commit. */
function followMeasured(changes: PendingChanges): void {
  freeCopies(changes)
  followChanges(changes)
}

function followChanges(changes: PendingChanges): void {
  const { drawing, updateItems, destroyItems, heirs } = changes
  for (const one of updateItems.values())
    if (isTied(one as DbEntity)) (one as Following).goOnFromRest?.((entity) => isAmong(updateItems, entity))
  const changed = formerShapes(changes)
  const contentOf = changedInsertions(changes)
  /** They tell themselves where points of the former content are now. */
  const contents = new Set<DbEntity>()
  const formerOf = (entity: DbEntity) =>
    (replacedSymbol(changes, entity) ? undefined : changed(entity)) ??
    noted(contentOf?.(entity), contents) ??
    (heirs.has(entity) && entity.originAttrs
      ? drawing.createTempEntity(entity.typeName, entity.originAttrs)
      : undefined)
  for (const one of [...updateItems.values()]) {
    if (!isTied(one as DbEntity) || one.isDestroyed()) continue
    const ties = measuredAnew(one as Following, formerOf)
    if (ties.length) for (const object of (one as Following).followEntities(ties)) changes.updateEntity(object)
  }
  // A new dimension and a new colour give nothing another shape: then no dimension of the drawing need be asked.
  const isReshaped = (one: DbObject) => one instanceof DbEntity && changed(one) !== undefined
  const among = heirs.size || contentOf ? undefined : [...updateItems.values()]
  if (among && !among.some(isReshaped)) return
  for (const [dimension, all] of dimensionsOn(drawing, formerOf, among)) {
    if (isAmong(destroyItems, dimension)) continue
    const ties = isAmong(updateItems, dimension) ? untouched(dimension, all) : all
    if (!ties.length) continue
    const { attrs } = dimension
    const handed = ties
      .map((tie) => (tie.former && contents.has(tie.former) ? { ...tie, entity: tie.former } : tie))
      .flatMap((tie) => handedOn(tie, heirsOf(changes, tie.entity)).map((next) => ({ tie, next })))
    const others: DbObject[] = []
    // Before it follows, which may change the order of a chain.
    for (const { tie, next } of handed) {
      if (next.entity === tie.entity) continue
      const grips = next.options.map(({ associationType }) => associationType)
      others.push(...dimension.handOver(tie.entity, next.entity, grips))
      nameFollower(next.entity, dimension.tieNames)
      changes.updateEntity(next.entity)
    }
    others.push(...dimension.followEntities(handed.map(({ next }) => next)))
    if (dimension.attrs !== attrs) changes.updateEntity(dimension)
    for (const object of others) changes.updateEntity(object)
  }
  // What was moved together with something that this has divided goes on with the piece beside it.
  const present = presentNames(changes)
  for (const one of heirs.size ? [...updateItems.values()] : []) {
    if (!isTied(one as DbEntity) || one.isDestroyed()) continue
    const dimension = one as Following
    if (dimension.getAssociatedEntities(true).some((entity) => heirs.has(entity)))
      for (const object of dimension.renewTies?.(present, true) ?? []) changes.updateEntity(object)
    for (const entity of dimension.getAssociatedEntities())
      if (nameFollower(entity, dimension.tieNames)) changes.updateEntity(entity)
  }
}

/** What is measured names its followers, so that other commits need not look for them. */
export function nameFollower(entity: DbEntity, names: readonly string[]): boolean {
  const { reactorIds = [] } = entity.attrs
  const added = names.filter((name) => !reactorIds.includes(name))
  if (added.length) entity.replaceAttrs({ ...entity.attrs, reactorIds: [...reactorIds, ...added] })
  return added.length > 0
}

/** An association ends with its last dimension, and what was measured forgets it. */
function endAssociations(changes: PendingChanges): void {
  const { drawing, destroyItems, updateItems } = changes
  const ending = new Set(
    [...destroyItems.values()].flatMap((one) => (isTied(one as DbEntity) ? one.attrs.reactorIds : [])),
  )
  for (const one of updateItems.values())
    if ((one as DbEntity).isDimension && !one.attrs.reactorIds)
      for (const id of one.originAttrs?.reactorIds ?? []) ending.add(id)
  if (!ending.size) return
  for (const entity of followersOf(drawing)) {
    const shared = entity.attrs.reactorIds?.filter((id: string) => ending.has(id))
    if (shared?.length && isTied(entity) && !isAmong(destroyItems, entity)) for (const id of shared) ending.delete(id)
  }
  for (const id of ending) {
    const association = drawing.getObject(id)
    if (association?.typeName !== ObjectNameEnum.DimAssoc) continue
    const refs = (association.attrs.osnapPointRefs ?? []) as { assocIds?: string[] }[]
    for (const name of new Set(refs.flatMap(({ assocIds = [] }) => assocIds))) {
      const entity = drawing.getObject(name) as DbEntity | undefined
      if (!entity || entity.isDestroyed() || entity.locked || !entity.attrs.reactorIds?.includes(id)) continue
      entity.replaceAttrs({ ...entity.attrs, reactorIds: entity.attrs.reactorIds.filter((one) => one !== id) })
      changes.updateEntity(entity)
    }
    changes.destroyEntity(association)
  }
}

/** Of commits that change nothing measured the dimensions need not be looked at. */
function followAssociations(changes: PendingChanges): void {
  endAssociations(changes)
  freeCopies(changes)
  const { updateItems, destroyItems, heirs } = changes
  for (const items of heirs.size ? [updateItems, destroyItems] : [updateItems])
    for (const { attrs } of items.values())
      if (attrs.reactorIds?.length) {
        followChanges(changes)
        return
      }
}

export function watchMeasured({ followers }: DbDrawing, isNamedByItself: boolean): void {
  followers.add(isNamedByItself ? followMeasured : followAssociations, 'notes')
}
