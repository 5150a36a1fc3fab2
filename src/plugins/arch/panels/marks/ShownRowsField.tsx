import { useEventValue } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import type { ShownRowsField as Field } from '../../commands/marks/elevation/shownRows.ts'
import type { ElevationRow } from '../../objects/annotation/elevation/values.ts'
import ElevationRowsField from './ElevationRowsField.tsx'

/** The storeys of the mark at the pointer, as it moves. */
export default function ShownRowsField(inputs: FieldProps<ElevationRow[]>) {
  const { shown } = inputs.field as Field
  const rows = useEventValue(shown.changed, () => shown.rows)
  const isTyped = useEventValue(shown.changed, () => shown.isTyped)
  const write = (changed: ElevationRow[]) => {
    // At once, or the cursor would leave its place in the text.
    shown.show(changed)
    inputs.onChange(changed)
  }
  return <ElevationRowsField {...inputs} value={rows as ElevationRow[]} onChange={write} isMeasured={!isTyped} />
}
