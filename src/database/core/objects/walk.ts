import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbEntity } from './entity.ts'
import type { DbObject } from './object.ts'
import { definitionOf } from './parametric.ts'

/** Walks over what entities contain. Definitions that name each other must not hold the program up. */

type Container = DbEntity & {
  entities?(): DbEntity[]
  extract?(): (DbObject & { entities(): DbEntity[] }) | undefined
}

/** What repeats other entities, and answers them. */
export type Repeating = DbEntity & { getEntities(): DbEntity[]; getAllEntities(): DbEntity[] }
export const isArray = (entity: DbEntity): entity is Repeating => entity.getEntities !== undefined

/** Depth first; a container comes after its content. */
export function* iterateAllEntities(
  entities: Iterable<DbEntity>,
  onTheWay: readonly string[] = [],
): Generator<DbEntity> {
  for (const entity of entities as Iterable<Container>) {
    const key: string | undefined = entity.attrs.extractId ?? entity.attrs.symbolId
    const inner = isArray(entity) ? entity.getAllEntities() : entity.existBlock() ? entity.entities?.() : undefined
    if (inner && !(key && onTheWay.includes(key))) yield* iterateAllEntities(inner, key ? [...onTheWay, key] : onTheWay)
    yield entity
  }
}

export function getEntitiesOfEntity(entity: DbEntity): DbEntity[] | undefined {
  const container = entity as Container
  if (isArray(entity)) return entity.getAllEntities()
  const inner = container.entities?.()
  if (Array.isArray(inner)) return inner
  const own = entity.childEntities()
  return own.length ? own : undefined
}

type Definition = DbObject & { entities(): DbEntity[]; usedNum?: number; countExtractUsedNum?(n: number): void }

/** Whether an object is a block definition. */
export const isDbExtract = (object: DbObject | undefined): object is Definition =>
  object?.typeName === ObjectNameEnum.Extract

const isNamedDefinition = (object: DbObject | undefined): object is Definition =>
  isDbExtract(object) && !object.attrs.anonymous

/** Adds every named definition inside `extract` at any depth. */
export function buildFlatExtractHierarchy(drawing: DbDrawing, extract: Definition, found: Set<string>): void {
  for (const entity of extract.entities()) {
    if (entity.typeName !== ObjectNameEnum.BlockReference) continue
    const id: string | undefined = entity.attrs.extractId ?? entity.attrs.symbolId
    const inner = drawing.getObject(id)
    if (!id || found.has(id) || !isNamedDefinition(inner)) continue
    found.add(id)
    buildFlatExtractHierarchy(drawing, inner, found)
  }
}

/** The definition itself and every named one that contains it. */
export function findNestedExtracts(drawing: DbDrawing, extractId: string): Set<string> {
  const found = new Set([extractId])
  for (const extract of drawing.extracts) {
    if (!isNamedDefinition(extract)) continue
    const inner = new Set<string>()
    buildFlatExtractHierarchy(drawing, extract, inner)
    if (inner.has(extractId)) found.add(extract.selId)
  }
  return found
}

/** Definitions that a reference uses; symbols are taken from the reference itself only. */
export function findBlockRefExtracts(
  reference: DbEntity,
  found: Set<string>,
  withSymbol = false,
  onTheWay = new Set<string>(),
): Set<string> {
  const { extractId, symbolId } = reference.attrs as { extractId?: string; symbolId?: string }
  const key = extractId ?? symbolId
  if (extractId) found.add(extractId)
  if (withSymbol && symbolId) found.add(symbolId)
  if (key && onTheWay.has(key)) return found
  if (key) onTheWay.add(key)
  const container = reference as Container
  const content = isArray(reference)
    ? reference.getEntities()
    : container.extract
      ? definitionOf(container)?.entities()
      : container.entities?.()
  for (const entity of [...(content ?? []), ...reference.childEntities()])
    if (entity.existBlock()) findBlockRefExtracts(entity, found, false, onTheWay)
  if (key) onTheWay.delete(key)
  return found
}

/** How often each definition is inserted; those used once are drawn differently from those used often. */
export function countExtractUseNum(drawing: DbDrawing): void {
  const extracts = drawing.extracts as Definition[]
  for (const extract of extracts) extract.usedNum = 0
  for (const entity of drawing.entities()) {
    if (entity.typeName !== ObjectNameEnum.BlockReference) continue
    const extract = drawing.getObject(entity.attrs.extractId) as Definition | undefined
    if (extract) extract.usedNum = (extract.usedNum ?? 0) + 1
  }
  for (const extract of extracts) if (extract.usedNum) extract.countExtractUsedNum?.(extract.usedNum)
}
