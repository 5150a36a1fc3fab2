/*
 * Copies entities for preview or for normal use, and lets one drawing work with the tables of
 * another. Both kinds of copy start from the record that `toJSON` gives, drop `id` and `cid`, and
 * have the drawing create an entity of the same type name.
 */
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbEntity } from '../objects/entity.ts'
import { definitionOf, isParametric } from '../objects/parametric.ts'

type Owner = DbEntity & { addEntity?(child: DbEntity): void; createPreviewEntity?(attrs: unknown): DbEntity }

export function createPreviewEntityIncludeChild(drawing: DbDrawing, entity: DbEntity): DbEntity {
  // The rest pattern makes a new object, so deleting `extractId` below leaves the record from
  // `toJSON` as it was.
  const { id: _id, cid: _cid, last_update: _stamp, ...attrs } = entity.toJSON()
  // A generated definition belongs to the original; the copy makes its own.
  if (isParametric(entity) && definitionOf(entity)?.attrs.anonymous) delete attrs.extractId
  const copy: Owner =
    (entity as Owner).createPreviewEntity?.(attrs) ?? drawing.createPreviewEntity(entity.typeName, attrs)
  const children = entity.childEntities().map((child) => {
    // Unlike the copy itself, children keep their `id` here.
    const { cid: _childCid, last_update: _childStamp, ...record } = child.toJSON()
    const inner = drawing.createPreviewEntity(child.typeName, record)
    copy.addEntity?.(inner)
    return inner
  })
  if (children.length) copy.setChildEntities(children)
  return copy
}

export function cloneEntities(drawing: DbDrawing, entities: DbEntity[], parent: DbEntity): DbEntity[] {
  return entities.map((entity) => {
    const { id: _id, cid: _cid, ...attrs } = entity.toJSON()
    const copy = drawing.createNormalEntity(entity.typeName, attrs)
    // The style is taken from `parent` once the copy exists; the source entity stays unchanged.
    copy.updateAttrs((draft) => parent.cloneComputedStyle(draft))
    return copy
  })
}

const shared = [
  'status',
  'config',
  'dataStore',
  'fontStore',
  'project',
  'layers',
  'layerGroups',
  'extracts',
  'groups',
  'viewports',
  'textStyles',
  'dimensionStyles',
  'mLeaderStyles',
  'tableStyles',
  'plotSettings',
  'hatchPatterns',
  'zeroLayer',
] as const

export function shareTables(from: DbDrawing, to: DbDrawing): void {
  for (const key of shared) (to as any)[key] = from[key]
  // Maps are filled entry by entry: `to` keeps its other entries, an equal id is overwritten, and
  // later additions to `from.layerMap` don't follow.
  for (const [id, layer] of from.layerMap) to.layerMap.set(id, layer)
  for (const [name, record] of from.textStyleMap) to.textStyleMap.set(name, record)
}
