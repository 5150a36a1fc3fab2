import type { Host } from '#common/feature.ts'
import { tell } from '#common/program/notify.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import type { DbLayerGroup, LayerGroupAttrs } from '#database/core/tables/layerGroup.ts'
import { membersOf } from '#database/core/tables/lists.ts'
import { getLayerAttrs, updateLayers } from '#database/layers/layers.ts'

/** What panels write of layers. Each function is one step of undo. */
export type LayerEditor = Pick<Host<'editor'>, 'drawing' | 'drawingView'>

/** The names of the steps. */
export const HandleLayerType = {
  updateLayerAttrs: 'updateLayerAttrs',
  setCurrentLayer: 'setCurrentLayer',
  deleteLayer: 'deleteLayer',
} as const
export type HandleLayerType = keyof typeof HandleLayerType

const hostOf = ({ drawing, drawingView }: LayerEditor) => ({ drawing: drawing as DbDrawing, view: drawingView })

export const groupsOf = (drawing: DbDrawing): DbLayerGroup[] => drawing.layerGroups as DbLayerGroup[]

/** Layers of referenced drawings are shown here, but belong to those. */
export const isForeign = ({ attrs }: DbLayer, drawing: DbDrawing): boolean =>
  Boolean(attrs.parent_id) && attrs.parent_id !== drawing.id

/** Here, or when the drawing is opened next. */
const isCurrent = (layer: DbLayer): boolean =>
  layer.attrs.isCurrentLayer === true || layer.drawing.choices.isCurrent(layer)

const sameName = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase()

const isTaken = (drawing: DbDrawing, name: string, own?: DbLayer | DbLayerGroup): boolean =>
  [...drawing.layers, ...groupsOf(drawing)].some((one) => one !== own && sameName(one.attrs.name, name))

/** The text with the first number that makes it new. */
function freeName(drawing: DbDrawing, text: string): string {
  const taken = new Set([...drawing.layers, ...groupsOf(drawing)].map(({ attrs }) => attrs.name.toLowerCase()))
  let number = 1
  while (taken.has(`${text}${number}`.toLowerCase())) number++
  return `${text}${number}`
}

/** Gives the layers what is new. The current one is never frozen: what is drawn next would be out of sight. */
export function changeAttrs(editor: LayerEditor, layers: readonly DbLayer[], change: Partial<LayerAttrs>): void {
  const isLeftOut = (layer: DbLayer) =>
    (change.frozen && isCurrent(layer)) || (change.desc !== undefined && isForeign(layer, editor.drawing))
  const changed = layers.filter((layer) => !isLeftOut(layer))
  if (change.frozen && changed.length < layers.length) tell('tips.layer.currentStays', {}, 'warning')
  void commitChanges(hostOf(editor), HandleLayerType.updateLayerAttrs, changed, (transaction) => {
    const { layersToUpdate, entitiesToUpdate } = updateLayers(changed, editor.drawing, change)
    for (const layer of layersToUpdate) transaction.updateLayer(layer)
    for (const reference of entitiesToUpdate) transaction.updateEntity(reference)
  })
}

interface Viewport extends DbEntity {
  readonly frozenLayerIdSet: ReadonlySet<string>
}

/** The viewport in which one works, on a sheet. It hides layers of its own. */
export const activeViewport = (drawing: DbDrawing): Viewport | undefined =>
  (drawing.activeLayout?.activeViewport as unknown as Viewport | null) ?? undefined

/** Freezes layers, or thaws them, in the active viewport alone. */
export function freezeInViewport(editor: LayerEditor, layers: readonly DbLayer[], isFrozen: boolean): void {
  const { drawing } = editor
  const viewport = activeViewport(drawing)
  if (!viewport) return
  // A reference is shown whole, or by its own layer not at all.
  const own = isFrozen ? layers.filter((layer) => !isForeign(layer, drawing)) : layers
  if (own.length < layers.length) tell('tips.layerManage.foreignInViewport', {}, 'warning')
  if (!own.length) return
  const frozen = new Set(viewport.frozenLayerIdSet)
  for (const { selId } of own)
    if (isFrozen) frozen.add(selId)
    else frozen.delete(selId)
  void commitChanges(hostOf(editor), HandleLayerType.updateLayerAttrs, [viewport], (transaction) => {
    viewport.updateAttrs((draft) => {
      draft.customedProps = { ...draft.customedProps, frozenLayerIds: [...frozen] }
    })
    transaction.updateEntity(viewport)
  })
  drawing.events.onLayersChanged.dispatch()
}

/** The layer on which new objects are drawn: one of the drawing's own that can be seen. */
export function setCurrentLayer(editor: LayerEditor, layer: DbLayer): void {
  const { drawing } = editor
  if (isForeign(layer, drawing)) {
    tell('tips.layerManage.foreignCurrent', {}, 'warning')
    return
  }
  if (layer.frozen) {
    tell('tips.layerManage.frozenCurrent', { name: layer.name }, 'warning')
    return
  }
  const others = (drawing.layers as DbLayer[]).filter((one) => one !== layer && one.attrs.isCurrentLayer)
  if (layer.attrs.isCurrentLayer && !others.length) {
    drawing.choices.choose(layer)
    return
  }
  const changed = [...others, layer]
  void commitChanges(hostOf(editor), HandleLayerType.setCurrentLayer, changed, (transaction) => {
    for (const one of changed) {
      one.updateAttrs((draft) => {
        draft.isCurrentLayer = one === layer
      })
      transaction.updateLayer(one)
    }
  })
}

/** A new layer, which is there at once. */
export function newLayer(editor: LayerEditor, name: string): DbLayer | undefined {
  const { drawing } = editor
  let made: DbLayer | null = null
  void commitChanges(hostOf(editor), 'newLayer', [], (transaction) => {
    made = transaction.newLayer(getLayerAttrs(drawing, { name: freeName(drawing, name) }))
  })
  return made ?? undefined
}

/** A layer is in one group, or in none. */
function fillGroup(
  editor: LayerEditor,
  name: string,
  layers: readonly DbLayer[],
  target?: DbLayerGroup | { newName: string },
): DbLayerGroup | undefined {
  const ids = layers.map(({ selId }) => selId)
  const moved = new Set(ids)
  const left = groupsOf(editor.drawing).filter((group) => group !== target && idsOf(group).some((id) => moved.has(id)))
  const old = target && 'attrs' in target ? target : undefined
  let filled = old
  void commitChanges(hostOf(editor), name, old ? [...left, old] : left, (transaction) => {
    const set = (group: DbLayerGroup, next: string[]) => {
      group.updateAttrs((draft: LayerGroupAttrs) => {
        draft.ids = next
      })
      transaction.updateLayerGroup(group)
    }
    for (const group of left)
      set(
        group,
        idsOf(group).filter((id) => !moved.has(id)),
      )
    if (old) set(old, [...new Set([...idsOf(old), ...ids])])
    else if (target && 'newName' in target)
      filled = transaction.newLayerGroup({ name: target.newName, ids }) as DbLayerGroup
  })
  return filled
}

export const idsOf = ({ attrs }: DbLayerGroup): readonly string[] => membersOf(attrs)

export const newLayerGroup = (editor: LayerEditor, layers: readonly DbLayer[]): DbLayerGroup | undefined =>
  fillGroup(editor, 'newLayerGroup', layers, { newName: freeName(editor.drawing, 'Group_') })

/** Without a group the layers stand for themselves again. */
export function moveToGroup(editor: LayerEditor, layers: readonly DbLayer[], group?: DbLayerGroup): void {
  fillGroup(editor, HandleLayerType.updateLayerAttrs, layers, group)
}

/** Whether the layer or group has the new name now; the user is told why not. */
export function rename(editor: LayerEditor, object: DbLayer | DbLayerGroup, name: string): boolean {
  const { drawing } = editor
  const refusal = !name.trim()
    ? 'dialog.layerManage.nameCantNull'
    : isTaken(drawing, name, object)
      ? 'tips.layerManage.nameExist'
      : undefined
  if (refusal) {
    tell(refusal, { name: name.trim() }, 'warning')
    return false
  }
  void commitChanges(hostOf(editor), HandleLayerType.updateLayerAttrs, [object], (transaction) => {
    object.updateAttrs((draft: { name: string }) => {
      draft.name = name.trim()
    })
    transaction.updateEntity(object)
  })
  return true
}

interface Definition {
  entities?(): readonly DbEntity[]
}

/** Every layer on which something lies, also inside blocks. */
export function usedLayers(drawing: DbDrawing): ReadonlySet<string> {
  const used = new Set<string>()
  const note = (entities: readonly DbEntity[] = []) => {
    for (const entity of entities)
      if (!entity.isDestroyed()) {
        const id = entity.layer?.selId ?? entity.attrs.layerId
        if (id) used.add(id)
      }
  }
  note(drawing.entities())
  for (const layout of drawing.layouts) note(layout.entities())
  for (const block of drawing.extracts as Definition[]) note(block.entities?.())
  return used
}

/** Why a layer can't be deleted. */
export type Hindrance = 'default' | 'current' | 'foreign' | 'used'

export function hindranceOf(layer: DbLayer, drawing: DbDrawing, used: ReadonlySet<string>): Hindrance | undefined {
  if (layer.isDefault() || layer.name === '0') return 'default'
  if (isCurrent(layer)) return 'current'
  if (isForeign(layer, drawing)) return 'foreign'
  return used.has(layer.selId) ? 'used' : undefined
}

export function deletable(drawing: DbDrawing, layers: readonly DbLayer[]): DbLayer[] {
  const used = usedLayers(drawing)
  return layers.filter((layer) => !hindranceOf(layer, drawing, used))
}

const reasons = {
  default: 'tips.layerManage.cantDelDefaultLayer',
  current: 'tips.layerManage.cantDel',
  foreign: 'tips.layerManage.cantDelForeign',
  used: 'tips.layerManage.cantDelUsed',
} as const

/** What is frozen there isn't used: it would only keep the layer from being deleted again. */
const viewportsThatFreeze = (drawing: DbDrawing, layers: ReadonlySet<string>): DbEntity[] =>
  drawing.layouts
    .flatMap((layout) => layout.entities())
    .filter(({ attrs }) => attrs.customedProps?.frozenLayerIds?.some((id: string) => layers.has(id)))

/**
 * Deletes the groups, whose layers stay, and of the layers those that nobody needs. Why the others stay is told once for
 * each reason.
 */
export function deleteSelection(
  editor: LayerEditor,
  layers: readonly DbLayer[],
  groups: readonly DbLayerGroup[] = [],
): void {
  const { drawing } = editor
  // Asked at this moment: a colleague may have drawn on a layer since it was ticked.
  const used = usedLayers(drawing)
  const kept = new Map<Hindrance, DbLayer[]>()
  const gone = layers.filter((layer) => {
    const hindrance = hindranceOf(layer, drawing, used)
    if (hindrance) kept.set(hindrance, [...(kept.get(hindrance) ?? []), layer])
    return !hindrance
  })
  for (const [hindrance, { length: count, 0: first }] of kept)
    tell(reasons[hindrance], { count, name: first.name }, 'warning')
  const ids = new Set(gone.map(({ selId }) => selId))
  const windows = gone.length ? viewportsThatFreeze(drawing, ids) : []
  const touched = [...gone, ...groups, ...windows]
  void commitChanges(hostOf(editor), HandleLayerType.deleteLayer, touched, (transaction) => {
    for (const viewport of windows) {
      const { customedProps } = viewport.attrs
      const frozenLayerIds = customedProps?.frozenLayerIds.filter((id: string) => !ids.has(id))
      viewport.replaceAttrs({ ...viewport.attrs, customedProps: { ...customedProps, frozenLayerIds } })
      transaction.updateEntity(viewport)
    }
    for (const group of groups) transaction.destroyLayerGroup(group)
    for (const layer of gone) transaction.destroyEntity(layer)
  })
}
