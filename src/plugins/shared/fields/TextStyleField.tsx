import { useEditor, useEventCount } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'

const MARKS = '_VCH_DIM'

/**
 * The text styles of the drawing. Who chooses none gets that of marks, or the one that the field names as its option; it
 * is made when it is missing.
 */
export default function TextStyleField({ id, field, value, onChange }: FieldProps<string>) {
  const usual = field.options?.[0]?.value ?? MARKS
  const drawing = useEditor()?.drawing
  useEventCount(drawing?.events.onTextStyleUpdate)
  const styles = (drawing?.textStyles ?? []).map(({ selId, attrs }) => ({ value: selId, label: attrs.name }))
  const options = [{ value: '', label: usual }, ...styles.filter(({ label }) => label !== usual)]
  const isKnown = options.some((option) => option.value === value)
  return <ListSelect id={id} options={options} value={isKnown ? value : ''} onChange={onChange} />
}
