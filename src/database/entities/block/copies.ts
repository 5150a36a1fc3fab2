import { numberEqual } from '#common/numbers/tolerance.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { isArray } from '#database/core/objects/walk.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { similarityOf } from '../base/motions.ts'
import { isDbPolyline } from '../polyline/polyline.ts'
import { keepLinks } from './connectedCopies.ts'
import { combined, isIdentity, isPlacement, placementMatrix, type StoredPlacement } from './placement.ts'

/** What clones of entities that show blocks take over. */
export interface CloneOptions {
  /** Goes on showing the same block, also a generated one that belongs to the original. */
  retainExtractId?: boolean
  /** Keeps the links to other entities. */
  retainRefAttr?: boolean
  /** Leaves the entities of its own behind. */
  clearNestedEntities?: boolean
  /** Children go on naming the parent of their source. */
  keepsParents?: boolean
  [key: string]: unknown
}

/**
 * Puts an entity where a block shows it. The kinds that keep their size or direction in `transformBy` say in `placeBy`
 * what the whole matrix makes of them, so that what is picked is what is seen.
 */
export function place(entity: DbEntity, tf: MatrixRecord): DbEntity {
  if (isIdentity(tf)) return entity
  return (entity.placeBy ? entity.placeBy(tf) : entity.transformBy(tf)) ?? entity
}

/** An uneven scale makes ellipses of the arcs in polylines, so these go in pieces. */
export function getNoTransEntities(sx: number, sy: number, entities: DbEntity[]): DbEntity[] {
  return numberEqual(Math.abs(sx), Math.abs(sy)) ? entities : withoutPolylines(entities)
}

const withoutPolylines = (entities: DbEntity[]) =>
  entities.flatMap((entity) => (isDbPolyline(entity) ? pieces(entity) : [entity]))

function pieces(entity: DbEntity): DbEntity[] {
  const { id, parent_id } = entity.attrs
  return entity.explode().map(({ typeName, attributes }) =>
    entity.drawing.createTempEntity(typeName, {
      ...entity.cloneStyleAttrs(),
      ...attributes,
      ...(id === undefined ? {} : { id }),
      ...(parent_id === undefined ? {} : { parent_id }),
    }),
  )
}

/** A copy under the identifiers of its source, placed by the matrix and counting as committed. */
export function cloneBlockEntities(
  entity: DbEntity,
  deleteExtractId = false,
  tf?: MatrixRecord | null,
  retainCid = false,
): DbEntity {
  const dropOwnBlock = (copy: DbEntity, source: DbEntity) => {
    if (!deleteExtractId || !source.existBlock() || !definitionOf(source)?.attrs.anonymous) return
    copy.replaceAttrs({ ...copy.attrs, extractId: '' }, true)
    ;(copy as DbEntity & { setExtract?(none: undefined): void }).setExtract?.(undefined)
  }
  const clone = entity.clone({ retainRefAttr: true, retainExtractId: true, keepsParents: true } satisfies CloneOptions)
  clone.status = 'temp'
  dropOwnBlock(clone, entity)
  const copy = tf ? place(clone, tf) : clone
  copy.status = 'temp'
  takeIdentity(copy, entity, retainCid)
  copy.childEntities().forEach((child, i) => {
    const source = entity.childEntities()[i]
    if (!source) return
    child.status = 'temp'
    dropOwnBlock(child, source)
    takeIdentity(child, source, retainCid)
    child.setParentId(copy.selId, true)
    child.setAttrsToOrigin()
  })
  return copy
}

/** The copy answers for its source, and the store doesn't know it. */
function takeIdentity(copy: DbEntity, source: DbEntity, retainCid: boolean): void {
  const { id } = source.attrs
  if (id) copy.rewriteRecords((record) => ({ ...record, id }))
  // Whoever asks for a client identifier gives the entity one.
  if (retainCid && source.hasCid) copy.adoptCid(source.cid)
  copy.setAttrsToOrigin()
}

export function createBlockEntities(
  _drawing: DbDrawing,
  entities: DbEntity[],
  basePoint: Point,
  sx: number,
  sy: number,
  rotate: number,
  deleteExtractId = false,
): DbEntity[] {
  const tf = placementMatrix({ position: basePoint, sx, sy, rotate })
  return entities.map((entity) => cloneBlockEntities(entity, deleteExtractId, tf))
}

type Container = DbEntity & { entities?(): DbEntity[] }

/**
 * The entities as a block shows them under the matrix. What no placement can describe any more, such as a turned block
 * in an unevenly scaled one, is replaced by its own entities, and so are arrays: their pattern is lost.
 */
export function placedEntities(entities: DbEntity[], tf: MatrixRecord): DbEntity[] {
  if (similarityOf(tf)) return entities.map((entity) => cloneBlockEntities(entity, false, tf))
  return withoutPolylines(entities).flatMap((entity) => {
    if (isArray(entity)) return placedEntities(entity.getAllEntities(), tf)
    const inner = entity.existBlock() && !isPlacement(combined(tf, placementMatrix(entity.attrs as StoredPlacement)))
    return inner ? placedEntities((entity as Container).entities?.() ?? [], tf) : cloneBlockEntities(entity, false, tf)
  })
}

/** With the values that take the block's; on layer "0" a missing one does so too. */
const inherited = [
  ['color', 'ByBlock'],
  ['lineType', 'ByBlock'],
  ['lineWeight', -2],
  ['opacity', -2],
] as const

const BY_LAYER = { color: 'ByLayer', lineType: 'ByLayer', lineWeight: -1 }

/** What a block showed, as an entity of its own beside the block: it keeps the look that it had inside. */
export function freed(shown: DbEntity, block: DbEntity): DbEntity {
  const free = shown.clone()
  free.status = 'normal'
  const { attrs } = free
  const isPlain = (!attrs.layerId && !shown.isOnLayerOfKind) || shown.layer?.attrs.name === '0'
  const taken = inherited.filter(
    ([key, byBlock]) =>
      attrs[key] === byBlock || (isPlain && (attrs[key] === undefined || (key === 'opacity' && attrs[key] === -1))),
  )
  const parent_id = block.attrs.parent_id ?? block.drawing.id
  const next: EntityAttrs = { ...(!isPlain && BY_LAYER), ...attrs, parent_id }
  for (const [key] of taken) {
    if (block.attrs[key] === undefined) delete next[key]
    else Object.assign(next, { [key]: block.attrs[key] })
  }
  if (isPlain) next.layerId = block.layer?.selId ?? attrs.layerId
  free.replaceAttrs(next, true)
  return free
}

/** The same for all that a block showed: they go on naming each other. */
export function freedEntities(shown: DbEntity[], block: DbEntity): DbEntity[] {
  const free = shown.map((entity) => freed(entity, block))
  keepLinks(shown, free)
  return free
}

const DEFAULT_LINE_WEIGHT = 25

export function setDefaultLineTypeAndLineWeight(entities: DbEntity[], skipChangedKeys?: boolean): void {
  for (const entity of entities) {
    const { lineWeight, lineType } = entity.attrs
    if (lineWeight && lineType) continue
    entity.updateAttrs((draft) => {
      draft.lineWeight ||= DEFAULT_LINE_WEIGHT
      draft.lineType ||= 'Continuous'
    }, skipChangedKeys)
  }
}
