import { useCallback, useMemo } from 'react'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import LayerField from '../fields/LayerField.tsx'
import { ClickAction } from '../fields/LayerSigns.tsx'
import { anyOf, useEditor, useEventValue, useText } from '../kit/context.ts'
import { changeAttrs } from './layerChanges.ts'
import { changeEntitiesLayer, getSelectedLayer } from './selectionLayer.ts'

/** The layer of what is selected, else the current one. The list moves the selection to another. */
export default function LayerSelector() {
  const text = useText()
  const editor = useEditor()
  const drawing = editor?.drawing
  // A command has moved the objects before the server answers, if it ever does.
  const changed = useMemo(() => {
    const { onLayersChanged, onCompleteCommit } = drawing?.events ?? {}
    return anyOf(drawing?.selectSet.onChange, onLayersChanged, onCompleteCommit, editor?.events.activeCmdChanged)
  }, [drawing, editor])
  const id = useEventValue(changed, () => drawing && getSelectedLayer(drawing))
  const isLocked = useEventValue(
    drawing?.events.lockChange,
    () => !drawing || Boolean(drawing.lock) || drawing.mode === DrawingMode.read,
  )
  const change = useCallback(
    (action: ClickAction, layer: DbLayer) => {
      if (!editor || isLocked) return
      if (action === ClickAction.lamp) changeAttrs(editor, [layer], { visible: !layer.visible })
      else if (action === ClickAction.froze) changeAttrs(editor, [layer], { frozen: !layer.frozen })
      else changeAttrs(editor, [layer], { locked: !layer.locked })
    },
    [editor, isLocked],
  )
  return (
    <LayerField
      label={text('dialog.layerManage.selector')}
      value={id ?? `*${text('noun.property.multi')}*`}
      disabled={isLocked}
      onAction={change}
      onChange={(chosen) => {
        const layer = drawing?.layers.find(({ selId }) => selId === chosen)
        if (editor && layer) changeEntitiesLayer(editor, layer)
      }}
    />
  )
}

/** Who only reads sees on which layer an object lies. */
export const LayerSelectorRead = () => (
  <div style={{ width: 160 }}>
    <LayerSelector />
  </div>
)
