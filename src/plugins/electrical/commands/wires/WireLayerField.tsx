import { shownLayerName } from '#common/layerNames.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { FieldSelect } from '#ui/fields/FieldSelect.tsx'
import { Swatch } from '#ui/fields/Swatch.tsx'
import { useEditor, useEventCount } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { categoryOf, offeredLayers, type WiringParams } from './wiringParams.ts'

interface Inputs extends FieldProps<string> {
  /** With the list whose layers are offered; else that of the present one. */
  field: ParamField & { list?: string }
}

/** A layer of wires with its colour, by its name. */
export default function WireLayerField({ id, field, value, onChange }: Inputs) {
  const drawing = useEditor()?.drawing
  // Somebody may change the setting meanwhile.
  useEventCount(drawing?.events.onCompleteCommit)
  if (!drawing) return null
  const params = { wiringCategory: field.list ?? categoryOf(value, drawing), wireLayer: value } as WiringParams
  return (
    <FieldSelect<string>
      id={id}
      value={value}
      onChange={onChange}
      options={offeredLayers(drawing, params).map(({ name, color }) => ({
        value: name,
        label: (
          <span className="field-row" title={name}>
            <Swatch color={color} />
            <span>{shownLayerName(name)}</span>
          </span>
        ),
      }))}
    />
  )
}
