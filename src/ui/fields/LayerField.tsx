import { useMemo, useState } from 'react'
import { shownLayerName } from '#common/layerNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { getStrokeWidth } from '#database/core/tables/lineTypes.ts'
import { useEditor, useEventCount } from '../kit/context.ts'
import { FieldSelect } from './FieldSelect.tsx'
import type { FieldInputs } from './fieldProps.ts'
import { type ClickAction, LayerSigns } from './LayerSigns.tsx'
import { lineTypeOf } from './lineTypes.ts'
import { LineSign } from './LineSign.tsx'
import { Swatch } from './Swatch.tsx'

const order = new Intl.Collator(undefined, { numeric: true })

/** The layers on which one may draw, by name. Those of references are not among them. */
export const ownLayers = (drawing: DbDrawing): DbLayer[] =>
  drawing.layers.filter(({ attrs }) => attrs.parent_id === drawing.id).sort((a, b) => order.compare(a.name, b.name))

interface CellProps {
  layer?: DbLayer
  name?: string
  /** With it the row says whether the layer is on, frozen and locked, and a click there changes it. */
  onAction?(action: ClickAction, layer: DbLayer): void
  /** With a piece of the line that is drawn on it. */
  hasLine?: boolean
}

/** As wide as it is drawn, in its line type. */
function LayerLine({ layer: { drawing, attrs } }: { layer: DbLayer }) {
  const weight = Number(attrs.lineWeight)
  return (
    <LineSign
      lineType={attrs.lineType ? lineTypeOf(drawing, attrs.lineType) : undefined}
      strokeWidth={weight > 0 ? getStrokeWidth(weight) : 1}
    />
  )
}

/** A layer with its colour. An identifier that is none is shown as it is. */
export function LayerCell({ layer, name = layer?.name, onAction, hasLine }: CellProps) {
  return (
    <span className="field-row" title={name}>
      {layer && onAction && <LayerSigns layer={layer} onAction={onAction} />}
      {layer && <Swatch color={layer.attrs.color} />}
      <span>{name && shownLayerName(name)}</span>
      {layer && hasLine && <LayerLine layer={layer} />}
    </span>
  )
}

/** A layer of the drawing, by its identifier. */
export default function LayerField(inputs: FieldInputs<string> & Pick<CellProps, 'onAction'>) {
  const { value, onAction, field: _field, ...props } = inputs
  const drawing = useEditor()?.drawing
  const [isOpen, setIsOpen] = useState(false)
  const changes = useEventCount(drawing?.events.onLayersChanged)
  // Thousands of layers are only looked at when somebody wants to see them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list changes in place
  const options = useMemo(
    () =>
      drawing && isOpen
        ? ownLayers(drawing).map((layer) => ({
            value: layer.selId,
            // Found by either name.
            name: [...new Set([shownLayerName(layer.name), layer.name])].join(' '),
            label: <LayerCell layer={layer} onAction={onAction} hasLine />,
          }))
        : [],
    [drawing, isOpen, changes, onAction],
  )
  const cellOf = (id: string) => {
    const layer = drawing?.layers.find(({ selId }) => selId === id)
    return <LayerCell layer={layer} name={layer?.name ?? id} onAction={onAction} />
  }
  return (
    <FieldSelect<string>
      {...props}
      open={isOpen}
      onOpenChange={setIsOpen}
      showSearch={{ optionFilterProp: 'name' }}
      value={value || undefined}
      options={options}
      labelRender={({ value: id }) => cellOf(String(id))}
    />
  )
}
