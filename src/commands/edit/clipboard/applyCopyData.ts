import { guid, idHashSame, isDrawingId, isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { applyMotions, isPlan, type Motion } from '#commands/framework/previews/motion.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { nameMeasured, type OsnapPointRef } from '#database/entities/dimension/association.ts'
import { ConnectRelationshipUtil } from '#database/entities/block/connectedCopies.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import { place } from '#database/entities/block/copies.ts'
import { placementMatrix } from '#database/entities/block/placement.ts'
import type { Point } from '#geometry/base/types.ts'
import { add } from '#geometry/base/vec.ts'
import { getCopyDataFromEntities, objectNames } from './copyData.ts'
import { type PastedData, parseVelmoraData, releaseObjects } from './pastedData.ts'

export interface ApplyOptions extends PastedData {
  /** By how much the copies stand away from where they were copied. */
  offset?: Point
  /** What happens to the copies once they stand there. */
  motions?: readonly Motion[]
  /** Degrees; direction of a block that is made of the copies. */
  rotate?: number
}

type Names = Map<string, string>

/** Lets the copies show the drawing's own blocks wherever these are the same, or stay. */
export function takeOwnBlocks(data: PastedData, drawing: DbDrawing): void {
  const names: Names = new Map()
  for (const extract of data.extracts) {
    if (extract.attrs.anonymous) continue
    const equal = data.equalExtract.get(extract.attrs.name as string)
    const own = equal ?? (data.replaceSameNameBlock ? undefined : sameNamed(drawing, extract)?.selId)
    if (own) names.set(extract.selId, own)
  }
  if (!names.size) return
  const left = data.extracts.filter((extract) => !names.has(extract.selId))
  releaseObjects(
    data.extracts.filter((extract) => !left.includes(extract)),
    drawing,
  )
  data.extracts = left
  for (const entity of [...data.entities, ...left.flatMap((extract) => extract.entities())]) entity.updateRefIds(names)
}

/** Queues the layers, styles and blocks that the copies need. */
function queueNamed(transaction: BatchRequestTransaction, drawing: DbDrawing, data: PastedData): void {
  takeOwnBlocks(data, drawing)
  for (const object of data.tables)
    if (object.typeName === ObjectNameEnum.Layer) transaction.newLayerByModel(object as DbLayer)
    else transaction.createItems.set(object.cid, object)
  // Whoever shows an unnamed block brings it along.
  const named = data.extracts.filter((extract) => !extract.attrs.anonymous)
  const replaced = named.flatMap((next) => {
    const old = sameNamed(drawing, next)
    return old ? [[old, next] as const] : []
  })
  for (const extract of named) transaction.newExtractByModel(extract)
  if (replaced.length) extractReplace(replaced, transaction, drawing)
}

export const sameNamed = (drawing: DbDrawing, { attrs }: DbExtract): DbExtract | undefined =>
  drawing.extracts.find((own) => own.attrs.name === attrs.name && !own.attrs.anonymous) as DbExtract | undefined

/** Deletes blocks and lets everything that shows them show others. */
export function extractReplace(
  extractReplaceInfo: readonly (readonly [old: DbExtract, next: DbExtract])[],
  transaction: BatchRequestTransaction,
  drawing: DbDrawing,
): void {
  const names: Names = new Map()
  for (const [old, next] of extractReplaceInfo) {
    for (const entity of old.entities()) transaction.destroyEntity(entity)
    transaction.destroyEntity(old)
    names.set(old.selId, next.selId)
  }
  const spaces = [drawing, ...drawing.layouts, ...(drawing.extracts as DbExtract[])]
  for (const entity of spaces.flatMap((space) => space.entities())) {
    if (
      entity.isDestroyed() ||
      !entity.getRefIds().some((ref) => ref.type === RefIdType.Extract && names.has(ref.value))
    )
      continue
    const before = entity.attrs
    entity.updateRefIds(names)
    // What only contains a reference has nothing to change itself.
    if (entity.attrs !== before) transaction.updateEntity(entity)
  }
}

/** Copies of what was pasted, in their place and linked to each other as their sources were. */
function placedCopies({ entities, offset, motions = [] }: ApplyOptions, drawing: DbDrawing, names: Names): DbEntity[] {
  const steps = offset?.x || offset?.y ? [{ translate: offset }, ...motions] : motions
  const { entities: copies } = new ConnectRelationshipUtil(drawing).copyEntities(entities)
  for (const [i, source] of entities.entries()) names.set(source.selId, copies[i].selId)
  const areInPlan = isPlan(copies)
  copies.forEach((copy, i) => {
    if (!steps.length) return
    applyMotions(copy, steps, areInPlan)
    // Moved alone an array leaves its path; here the path came along.
    const associateId = names.get(entities[i].attrs.associateId)
    if (associateId) copy.replaceAttrs({ ...copy.attrs, associateId }, true)
  })
  return copies
}

/** Dimensions go on following what was copied with them. Other ties end. */
function tieDimensions(
  transaction: BatchRequestTransaction,
  associations: readonly ObjectAttrs[],
  copies: readonly DbEntity[],
  names: Names,
): void {
  for (const { typeName: _type, cid, parent_id: _parent, osnapPointRefs = [], ...record } of associations) {
    // A place may lie on several, of which some stayed behind.
    const places = (osnapPointRefs as OsnapPointRef[]).map((place) => {
      const copied = place.assocIds.filter((name) => names.has(name))
      return copied.length ? { ...place, assocIds: copied } : place
    })
    const text = JSON.stringify({ ...record, osnapPointRefs: places })
    const isWhole = (text.match(objectNames()) ?? []).every((name) => names.has(name))
    if (!isWhole || !cid) continue
    const attrs = JSON.parse(text.replace(objectNames(), (name) => names.get(name) ?? name))
    names.set(cid, transaction.newDimAssoc(attrs).cid)
  }
  for (const copy of copies) {
    const { reactorIds } = copy.attrs
    if (!reactorIds) continue
    const kept = reactorIds.flatMap((id) => names.get(id) ?? [])
    const { reactorIds: _old, ...rest } = copy.attrs
    copy.replaceAttrs(kept.length ? { ...rest, reactorIds: kept } : rest, true)
  }
}

/** Most records name nobody in the other drawing; looking through them costs less than taking them apart. */
function hasStrangers(value: unknown, isStrange: (name: string) => boolean): boolean {
  if (typeof value === 'string') return isStrange(value)
  if (typeof value !== 'object' || value === null) return false
  for (const key in value) if (hasStrangers((value as Record<string, unknown>)[key], isStrange)) return true
  return false
}

/** A record without names of objects that stayed in the other drawing. The same one when there are none. */
function withoutStrangers<T>(value: T, isStrange: (name: string) => boolean): T {
  if (typeof value !== 'object' || value === null) return value
  const isGone = (inner: unknown) => typeof inner === 'string' && isStrange(inner)
  if (Array.isArray(value)) {
    const list = value.filter((inner) => !isGone(inner)).map((inner) => withoutStrangers(inner, isStrange))
    return (list.length === value.length && list.every((inner, i) => inner === value[i]) ? value : list) as T
  }
  const entries = Object.entries(value)
  const kept = entries
    .filter(([, inner]) => !isGone(inner))
    .map(([key, inner]) => [key, withoutStrangers(inner, isStrange)])
  const isSame = kept.length === entries.length && kept.every(([, inner], i) => inner === entries[i][1])
  return isSame ? value : (Object.fromEntries(kept) as T)
}

/** Queues what the copies need, and lets them name that and each other. */
function handleRefInTransaction(
  transaction: BatchRequestTransaction,
  drawing: DbDrawing,
  options: ApplyOptions,
): { models: DbEntity[]; idMap: Names } {
  queueNamed(transaction, drawing, options)
  const idMap: Names = new Map()
  const models = placedCopies(options, drawing, idMap)
  tieDimensions(transaction, options.associations, models, idMap)
  return { models, idMap }
}

/**
 * Queues copies of everything that was pasted. Types in `ignoredTypeNames` are left to the caller. The answer leads from
 * the names of the pasted objects to those of the new ones.
 */
export function applyCopyDataToTransaction(
  transaction: BatchRequestTransaction,
  drawing: DbDrawing,
  options: ApplyOptions,
  ignoredTypeNames: readonly string[] = [],
): { ignoredModels: DbEntity[]; idMap: Names } {
  const { models: copies, idMap } = handleRefInTransaction(transaction, drawing, options)
  const isIgnored = ({ typeName }: DbEntity) => ignoredTypeNames.includes(typeName)
  for (const copy of copies) {
    if (isIgnored(copy)) continue
    dropStrangers(copy, drawing, options.drawingId)
    transaction.newEntityByDbModel(copy)
  }
  queueUnnamed(transaction, options.extracts)
  for (const group of options.groups) {
    const ids = group.flatMap((name) => idMap.get(name) ?? [])
    if (ids.length > 1) transaction.newGroup({ ids, name: '', description: '' })
  }
  return { ignoredModels: copies.filter(isIgnored), idMap }
}

/** What the copy named in the other drawing, and what was not copied with it. */
function dropStrangers(copy: DbEntity, drawing: DbDrawing, sourceId: string | undefined): void {
  if (!sourceId || idHashSame(sourceId, drawing.id as string)) return
  const isStrange = (name: string) => isId(name) && !isDrawingId(name) && idHashSame(name, sourceId)
  if (hasStrangers(copy.attrs, isStrange)) copy.replaceAttrs(withoutStrangers(copy.attrs, isStrange), true)
}

/** Blocks without a name that no entity has made its own, such as the pictures of dimensions. */
function queueUnnamed(transaction: BatchRequestTransaction, extracts: readonly DbExtract[]): void {
  const left = extracts.filter((extract) => extract.attrs.anonymous && !transaction.createItems.has(extract.cid))
  if (!left.length) return
  const text = JSON.stringify([...transaction.createItems.values()].map(({ attrs }) => attrs))
  for (const extract of left) if (text.includes(extract.selId)) transaction.newExtractByModel(extract)
}

/** Makes one block of everything that was pasted, and inserts it. */
export function applyBlockToTransaction(
  transaction: BatchRequestTransaction,
  drawing: DbDrawing,
  options: ApplyOptions,
  action: 'convert' | 'add' = 'convert',
): DbExtract | undefined {
  if (!options.entities.length) return undefined
  const { pos, offset = { x: 0, y: 0 }, rotate } = options
  const names = new Set(options.entities.map(({ selId }) => selId))
  const refsOf = (id: string) => options.associations.find(({ cid }) => cid === id)?.osnapPointRefs
  for (const entity of options.entities) nameMeasured(entity, (name) => names.has(name), refsOf)
  const { models: entities } = handleRefInTransaction(transaction, drawing, { ...options, associations: [] })
  for (const entity of entities) dropStrangers(entity, drawing, options.drawingId)
  const { extract } = createDbExtractInTransaction(
    transaction,
    { blockName: guid(), basePoint: add(pos, offset), actionAfterCreation: action, entities, rotate },
    drawing,
  )
  queueUnnamed(transaction, options.extracts)
  return extract
}

/** Brings all entities of another drawing into that of the editor. */
export async function copyDrawing(
  xrefDrawing: DbDrawing,
  editor: { readonly drawing: DbDrawing },
  transaction: BatchRequestTransaction,
): Promise<ReturnType<typeof applyCopyDataToTransaction>> {
  const data = getCopyDataFromEntities(xrefDrawing.entities(), xrefDrawing)
  return applyCopyDataToTransaction(transaction, editor.drawing, await parseVelmoraData(data, editor.drawing))
}

export interface ChildrenAttrs {
  entities: DbEntity[]
  basePoint: Point
  sx?: number
  sy?: number
  /** Degrees. */
  rotate?: number
}

/** In drawings that store the content of blocks as objects of its own: puts what is seen into the block that shows it. */
export function createChidrenInTransaction<P extends DbObject>(
  transaction: BatchRequestTransaction,
  parent: P,
  { entities, basePoint, sx = 1, sy = 1, rotate = 0 }: ChildrenAttrs,
  drawing: DbDrawing,
  updateRef = true,
  commit = true,
): P {
  if (drawing.attrs.version !== 'v1') return parent
  const inside = placementMatrix({ position: basePoint, sx, sy, rotate }).inverse()
  const copies = updateRef ? new ConnectRelationshipUtil(drawing).copyEntities(entities).entities : entities
  for (const copy of copies) {
    const child = place(copy, inside)
    child.setParentId(parent.selId)
    if (commit && !child.validAttrs().length) transaction.newEntityByDbModel(child)
  }
  return parent
}
