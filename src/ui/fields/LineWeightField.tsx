import { getStrokeWidth, LineWeight } from '#database/core/tables/lineTypes.ts'
import { useText } from '../kit/context.ts'
import { FieldSelect } from './FieldSelect.tsx'
import type { FieldInputs } from './fieldProps.ts'
import { LineSign } from './LineSign.tsx'

const messages: Readonly<Record<string, string>> = {
  ByLayer: 'field.byLayer',
  ByBlock: 'field.byBlock',
  Default: 'field.default',
}
const entries = Object.entries(LineWeight.mappings)

/** A line weight as it is stored, with a line that is as wide on the screen. */
export function LineWeightCell({ weight }: { weight: number | string }) {
  const text = useText()
  const [key] = entries.find(([, value]) => value === weight) ?? []
  const message = key && messages[key]
  return (
    <span className="field-row">
      {!message && typeof weight === 'number' && <LineSign width={24} strokeWidth={getStrokeWidth(weight)} />}
      <span>{message ? text(message) : (key ?? weight)}</span>
    </span>
  )
}

interface Props extends FieldInputs<number> {
  /** False for layers, which can only have the default or a weight. */
  isShowByLayerOrBlock?: boolean
}

/** In hundredths of a millimetre, or one of the negative codes. */
export default function LineWeightField({ value, isShowByLayerOrBlock = true, field: _field, ...props }: Props) {
  const offered = isShowByLayerOrBlock ? entries : entries.filter(([key]) => !key.startsWith('By'))
  return (
    <FieldSelect<string | number>
      {...props}
      value={value}
      options={offered.map(([, weight]) => ({ value: weight, label: <LineWeightCell weight={weight} /> }))}
      labelRender={({ value: weight }) => <LineWeightCell weight={weight as number} />}
      onChange={(weight) => props.onChange(Number(weight))}
    />
  )
}
