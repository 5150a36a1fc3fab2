import { Select } from 'antd'
import { useEditor, useEventCount } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/ParamPanel.tsx'

const OWN = '_VCH_DIM'

/** The text styles of the drawing. Who chooses none gets that of marks, which is made when it is missing. */
export default function TextStyleField({ id, value, onChange }: FieldProps<string>) {
  const drawing = useEditor()?.drawing
  useEventCount(drawing?.events.onTextStyleUpdate)
  const styles = (drawing?.textStyles ?? []).map(({ selId, attrs }) => ({ value: selId, label: attrs.name }))
  const options = [{ value: '', label: OWN }, ...styles.filter(({ label }) => label !== OWN)]
  const isKnown = options.some((option) => option.value === value)
  return <Select id={id} options={options} value={isKnown ? value : ''} onChange={onChange} />
}
