/*
 * Lists the layers that are off, narrowed by a search, and lets the user tick those to switch on.
 * It changes no layer itself: the ticked selIds go to DialogFrame as the dialog's value. The list
 * is read from the drawing at each render, while the ticks and the search text are local state.
 */
import { Input } from 'antd'
import { useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { LayerCell } from '../fields/LayerField.tsx'
import { useEventCount, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { ROW_HEIGHT, useSeenRows } from './cells.tsx'
import { layersSort } from './layerRows.ts'
import './layers.css'

/** Of the layers that are off, those to be switched on again. */
export default function OpenLayerDialog({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  // The list below is read straight from the drawing, so a change of its layers has to cause a new
  // render; the result isn't needed.
  useEventCount(drawing.events.onLayersChanged)
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set())
  const [search, setSearch] = useState('')
  const { box, onScroll, start, count } = useSeenRows()
  // An empty search matches every name. Ticks are kept apart from this list, so a ticked layer
  // that the search hides still belongs to the value.
  const found = layersSort(drawing).filter(
    (layer) => !layer.visible && layer.name.toLowerCase().includes(search.trim().toLowerCase()),
  )
  const toggle = (id: string) =>
    setChosen((known) => {
      const next = new Set(known)
      // Set.delete returns true if the id was there, so one line both unticks and ticks.
      if (!next.delete(id)) next.add(id)
      return next
    })
  return (
    <DialogFrame
      dialog={dialog}
      name="layers"
      header={{ titleIntlId: 'cmd.openLayer' }}
      footer={['cancel', 'confirm']}
      width={320}
      value={[...chosen]}
    >
      <Input
        data-focus
        allowClear
        aria-label={text('layerManager.find')}
        placeholder={text('layerManager.find')}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      <div ref={box} className="off-layers" onScroll={onScroll}>
        <div className="layer-rows" style={{ height: found.length * ROW_HEIGHT }}>
          {found.slice(start, start + count).map((layer, i) => (
            <label key={layer.cid} style={{ top: (start + i) * ROW_HEIGHT }}>
              <input type="checkbox" checked={chosen.has(layer.selId)} onChange={() => toggle(layer.selId)} />
              <LayerCell layer={layer} />
            </label>
          ))}
          {!found.length && <p>{text('layerManager.nothing')}</p>}
        </div>
      </div>
    </DialogFrame>
  )
}
