/*
 * Shows and changes the layer of the selection outside the layer dialog. The full selector listens
 * to the selection, the layers, commits and the active command, and passes a choice on to the
 * functions that change the drawing. A second component decides by device and state of the bars
 * whether to show it, to show a field that can only be read, or to show nothing.
 */
import { Input } from 'antd'
import { useCallback, useMemo } from 'react'
import { shownLayerName } from '#common/layerNames.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { useBars, useBarValue } from '../bars/barState.ts'
import LayerField from '../fields/LayerField.tsx'
import { ClickAction } from '../fields/LayerSigns.tsx'
import { anyOf, useEditor, useEventValue, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { changeAttrs } from './layerChanges.ts'
import './layers.css'
import { changeEntitiesLayer, getSelectedLayer } from './selectionLayer.ts'

/** The layer of what is selected, else the current one. The list moves the selection to another. */
export default function LayerSelector() {
  const text = useText()
  const editor = useEditor()
  const drawing = editor?.drawing
  // A command has moved the objects before the server answers, if it ever does.
  const changed = useMemo(() => {
    // Without a drawing the events are simply missing, and `anyOf` is given `undefined` in their
    // place. Being memoised, the joined event stays the same until the drawing or editor changes.
    const { onLayersChanged, onCompleteCommit } = drawing?.events ?? {}
    return anyOf(drawing?.selectSet.onChange, onLayersChanged, onCompleteCommit, editor?.events.activeCmdChanged)
  }, [drawing, editor])
  // `undefined` stands for objects on different layers and is shown as the text for several.
  const id = useEventValue(changed, () => drawing && getSelectedLayer(drawing))
  const isLocked = useEventValue(
    drawing?.events.lockChange,
    () => !drawing || Boolean(drawing.lock) || drawing.mode === DrawingMode.read,
  )
  const change = useCallback(
    (action: ClickAction, layer: DbLayer) => {
      // Checked here as well as by `disabled` on the field, so no sign can change a layer while
      // the drawing is locked or only read.
      if (!editor || isLocked) return
      // Each sign turns round the present state of its own layer; the selection plays no part.
      if (action === ClickAction.lamp) changeAttrs(editor, [layer], { visible: !layer.visible })
      else if (action === ClickAction.froze) changeAttrs(editor, [layer], { frozen: !layer.frozen })
      else changeAttrs(editor, [layer], { locked: !layer.locked })
    },
    [editor, isLocked],
  )
  return (
    <LayerField
      label={text('word.layer')}
      value={id ?? `*${text('noun.property.multi')}*`}
      disabled={isLocked}
      onAction={change}
      onChange={(chosen) => {
        // The list answers with a `selId`. One that no layer has any more changes nothing.
        const layer = drawing?.layers.find(({ selId }) => selId === chosen)
        if (editor && layer) changeEntitiesLayer(editor, layer)
      }}
    />
  )
}

/** In the header of tablets, as long as the ribbon doesn't show one. */
export function LayerHelperMobile() {
  const { device } = useBars()
  const isReading = useBarValue((bars) => bars.isReading)
  // The ribbon shows a selector only if it is neither simple nor folded and its home tab is
  // active. Folding it, for example, brings this one back.
  const isInRibbon = useBarValue(({ isSimple, isFolded, active }) => !isSimple && !isFolded && active === 'home')
  // The returns come after the hooks, since React needs the same hooks in the same order at each
  // drawing.
  if (device.isPhone) return null
  if (isReading) return <ReadOnlyLayerSelector />
  return isInRibbon ? null : (
    <span className="layer-helper">
      <LayerSelector />
    </span>
  )
}

/** Where no layer can be chosen: that of what is selected. */
export function ReadOnlyLayerSelector({ width = 140, height = 24 }: { width?: number; height?: number }) {
  const text = useText()
  const drawing = useEditor()?.drawing
  const name = useEventValue(drawing?.selectSet.onChange, () => {
    // With nothing selected the current layer isn't asked for, unlike in `LayerSelector`.
    const id = drawing?.selectSet.getSelectNum() ? getSelectedLayer(drawing) : ''
    // Compared with `undefined` exactly, so that several layers are told apart from an empty
    // selection.
    if (id === undefined) return `*${text('noun.property.multi')}*`
    return shownLayerName(drawing?.layers.find((one) => one.selId === id)?.name ?? '')
  })
  return (
    <span className="layer-read" title={text('noun.layer', { upper: true })}>
      <Icon name="layerManager" />
      <Input
        readOnly
        tabIndex={-1}
        size="small"
        style={{ width, height }}
        aria-label={text('word.layer')}
        placeholder={text('noun.useCurrentItem')}
        value={name}
      />
    </span>
  )
}
