import { NORMAL_MAX_SELECT_ENTITY_NUM } from '#common/limits.ts'
import { tell } from '#common/program/notify.ts'
import { ArrayCmd } from '#commands/modify/array/arrayCmd.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { type LayerEditor, setCurrentLayer } from './layerChanges.ts'

/** The layer on which all that is selected lies, or none; with nothing selected the current one. */
export function getSelectedLayer({ selectSet, currentLayer, defaultLayer }: DbDrawing): string | undefined {
  let common: string | undefined
  for (const { attrs } of selectSet.dataSet) {
    common ??= attrs.layerId
    if (attrs.layerId !== common) return undefined
  }
  return selectSet.dataSet.size ? common : (currentLayer ?? defaultLayer)?.selId
}

export interface SelectorEditor extends LayerEditor {
  readonly activeCmd?: object
  triggerCmd(name: string, attrs: { layerId: string }): unknown
}

/**
 * Moves what is selected to the layer, or tells why not. With nothing selected it is the layer on which one draws from
 * now on.
 */
export function changeEntitiesLayer(editor: SelectorEditor, layer: DbLayer): void {
  const { drawing, activeCmd } = editor
  if (activeCmd instanceof ArrayCmd) {
    activeCmd.newLayerId = layer.selId
    return
  }
  const { selectSet } = drawing as DbDrawing
  if (!selectSet.dataSet.size) {
    setCurrentLayer(editor, layer)
    return
  }
  // What a running command works on is not to be moved under its hands.
  if (activeCmd) return
  if (selectSet.dataSet.size > NORMAL_MAX_SELECT_ENTITY_NUM) {
    tell('noun.object.selectNumBeyondLimit', { number: NORMAL_MAX_SELECT_ENTITY_NUM }, 'warning')
    selectSet.reset()
    return
  }
  const isOut = ({ layer: own }: { layer?: DbLayer }) => own && (own.locked || own.frozen || !own.visible)
  if (selectSet.data.some(isOut)) {
    tell('tips.layerManage.entWasLocked', {}, 'warning')
    return
  }
  editor.triggerCmd('updateLayer', { layerId: layer.selId })
}
