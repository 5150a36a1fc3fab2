import { isPause, type Parts } from '#common/slices.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbEntity } from '../objects/entity.ts'
import type { DbObject } from '../objects/object.ts'
import { RefIdType } from '../objects/enums.ts'
import { isParametric } from '../objects/parametric.ts'
import { DbStyledObject } from '../objects/styledObject.ts'
import { canName } from '../references/refs.ts'
import type { DbLayer } from './layer.ts'

/** Which entities show a layer or a style, and their redrawing after it changed. */

const onlyKey = (object: DbObject, ...keys: string[]) =>
  object.changedKeys.length === 1 && keys.includes(object.changedKeys[0])

type StyleUser = DbEntity & {
  checkUsingMLeaderStyle?(id: string): boolean
  clearExtractCaches?(): void
  /** Drops what the entities of its block know of their look. */
  refreshContent?(): void
  recursiveExtracts?(): Iterable<string>
  /** Whether the test holds for an entity with letters in its block. */
  someLettered?(test: (entity: DbEntity) => boolean): boolean
}

/** What passes the test, and the blocks that show something of that kind at any depth. */
function usersOf(drawing: DbDrawing, test: (entity: StyleUser) => boolean): StyleUser[] {
  const uses = (entity: StyleUser): boolean => test(entity) || (entity.someLettered?.(uses) ?? false)
  return everywhere(drawing).filter(uses)
}

const blockLike = (entity: DbEntity) => 'extractId' in entity.attrs || 'symbolId' in entity.attrs

export function needUpdateByLayer(
  model: DbEntity,
  layerIdSet: ReadonlySet<string>,
  zeroLayer: boolean,
  extractIds: readonly string[],
): boolean {
  const onChangedLayer =
    model.someLayer((layer) => layerIdSet.has(layer?.selId ?? '')) ||
    (zeroLayer && model.typeName === ObjectNameEnum.ExternalReference)
  if (onChangedLayer) {
    model.clearCaches()
    return true
  }
  if (!extractIds.length || !blockLike(model)) return false
  const used = new Set((model as StyleUser).recursiveExtracts?.() ?? [])
  return extractIds.some((id) => used.has(id))
}

/**
 * After layers changed: what lies on them, and what shows something on them, such as a block. Clears what these and all
 * others know of their layers.
 */
export function* showNewLayers(drawing: DbDrawing, changed: ReadonlySet<DbLayer>): Parts<DbEntity[]> {
  const ids = new Set([...changed].map(({ selId }) => selId))
  const isChanged = (layer: DbLayer | undefined) => layer !== undefined && ids.has(layer.selId)
  const isZero = drawing.zeroLayer !== undefined && changed.has(drawing.zeroLayer)
  const onThem: DbEntity[] = []
  const holders: StyleUser[] = []
  let done = 0
  for (const space of [drawing, ...drawing.layouts])
    for (const entity of space.entities()) {
      // Most hold nothing.
      const isHolder = entity.someLayer !== DbStyledObject.prototype.someLayer
      if (!isHolder) {
        if (entity.layer && changed.has(entity.layer)) onThem.push(entity)
      } else if (entity.someLayer(isChanged) || (isZero && entity.typeName === ObjectNameEnum.ExternalReference))
        holders.push(entity)
      entity.clearStyleCaches()
      if (isPause(++done)) yield
    }
  for (const one of holders) one.refreshContent?.()
  for (const one of holders) one.clearCaches()
  yield
  const { dataStore } = drawing
  dataStore.measureLater(() => dataStore.reindexByLayers(holders.filter((user) => user.parent === drawing)))
  return [...onThem, ...holders]
}

/** After layers were locked or unlocked: the same is seen, but nothing locked bounds a hatch. Answers what is selected there. */
export function showLocks(drawing: DbDrawing, changed: ReadonlySet<DbLayer>): DbEntity[] {
  for (const entity of everywhere(drawing)) entity.clearHatchGeo()
  return drawing.selectSet.data.filter(({ layer }) => layer && changed.has(layer))
}

/** Sheets that aren't shown now would come up with the old look. */
const everywhere = (drawing: DbDrawing): DbEntity[] =>
  [drawing, ...drawing.layouts].flatMap((space) => space.entities())

const usesDimensionStyle = (entity: DbEntity) => canName(entity, RefIdType.DimensionStyle)

/** For entities whose size may have changed with what they look at. */
export function redraw(drawing: DbDrawing, users: StyleUser[]): void {
  // A large drawing has thousands, and the slices that draw them measure them as well.
  drawing.dataStore.measureLater(() => measureAnew(drawing, users))
  if (users.length) drawing.updateEntity(users)
}

function measureAnew(drawing: DbDrawing, users: StyleUser[]): void {
  forgetSizes(users)
  for (const user of users) if (user.parent === drawing) drawing.dataStore.reindexEntity(user)
}

function forgetSizes(users: StyleUser[]): void {
  // Blocks are shown by many and refreshed once, before anybody measures them again.
  for (const user of users) user.refreshContent?.()
  for (const user of users) {
    user.clearExtractCaches?.()
    user.clearCaches()
  }
}

export function updateDimensionStyle(drawing: DbDrawing, style: DbObject): void {
  if (onlyKey(style, 'name', 'current')) return
  redraw(
    drawing,
    usersOf(
      drawing,
      (e) => usesDimensionStyle(e) && (e.attrs.styleId ? e.attrs.styleId === style.selId : style.attrs.standard),
    ),
  )
}

/** Whether anything in the drawing, its sheets or its blocks would lose its look with the style. */
export function checkUsingDimensionStyle(drawing: DbDrawing, id: string): boolean {
  const owners = [drawing, ...drawing.layouts, ...drawing.extracts] as { entities?(): DbEntity[] }[]
  return owners.some((owner) => owner.entities?.().some((e) => usesDimensionStyle(e) && e.attrs.styleId === id))
}

export const refreshMLeaderStyle = (drawing: DbDrawing): void =>
  redraw(drawing, drawing.getModelsByTypeName(ObjectNameEnum.MLeader))

/** Every roughness symbol looks at the current style for what its own does not say. */
export const updateMSRStyle = (drawing: DbDrawing): void =>
  redraw(drawing, drawing.getModelsByTypeName(ObjectNameEnum.SurfaceRoughness))

export function updateMLeaderStyle(drawing: DbDrawing, style: DbObject): void {
  const isNamed = (e: StyleUser) => (e.attrs.styleId ? e.attrs.styleId === style.selId : style.attrs.standard)
  const uses = (e: StyleUser) =>
    e.typeName === ObjectNameEnum.MLeader ? isNamed(e) : Boolean(e.checkUsingMLeaderStyle?.(style.selId))
  redraw(drawing, usersOf(drawing, uses))
}

export function updateTextStyle(drawing: DbDrawing, style: DbObject): void {
  if (onlyKey(style, 'current')) return
  drawing.preparedLineTypes = new WeakMap()
  redraw(
    drawing,
    everywhere(drawing).filter((e) => e.checkUsingTextStyle(style.selId)),
  )
  if (drawing.entities().some(isParametric)) void drawing.options.store?.delete('eleLineTypePreview')
}

export const hasTextStyle = (entity: DbEntity, idSet: ReadonlySet<string>): boolean =>
  [...idSet].some((id) => entity.checkUsingTextStyle(id))

export function updateTextStyleRelateEntity(drawing: DbDrawing, styleIds: Iterable<string>): void {
  const ids = new Set(styleIds)
  const users = everywhere(drawing).filter((e) => hasTextStyle(e, ids))
  // What was derived from a record is kept under the record itself.
  for (const user of users) user.rewriteRecords((record) => ({ ...record }))
  redraw(drawing, users)
}
