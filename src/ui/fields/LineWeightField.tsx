import { shownName } from '#common/storedNames.ts'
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

interface CellProps {
  weight: number | string
  /** Also where no weight is named, so that one sees what the field is for. */
  hasSign?: boolean
}

/** In pixels, where no weight is named. */
const SIGN_WIDTH = 2.5

/** A line weight as it is stored, with a line that is as wide on the screen. */
export function LineWeightCell({ weight, hasSign }: CellProps) {
  const text = useText()
  const [key] = entries.find(([, value]) => value === weight) ?? []
  const message = key && messages[key]
  return (
    <span className="field-row">
      {typeof weight === 'number' && (!message || hasSign) && (
        <LineSign width={24} strokeWidth={message ? SIGN_WIDTH : getStrokeWidth(weight)} />
      )}
      <span>{message ? text(message) : (key?.replace('mm', shownName('mm')) ?? weight)}</span>
    </span>
  )
}

interface Props extends FieldInputs<number> {
  /** False for layers, which can only have the default or a weight. */
  isShowByLayerOrBlock?: boolean
  hasSign?: boolean
}

/** In hundredths of a millimetre, or one of the negative codes. */
export default function LineWeightField(inputs: Props) {
  const { value, isShowByLayerOrBlock = true, hasSign, field: _field, ...props } = inputs
  const offered = isShowByLayerOrBlock ? entries : entries.filter(([key]) => !key.startsWith('By'))
  return (
    <FieldSelect<string | number>
      {...props}
      value={value}
      options={offered.map(([, weight]) => ({ value: weight, label: <LineWeightCell weight={weight} /> }))}
      labelRender={({ value: weight }) => <LineWeightCell weight={weight as number} hasSign={hasSign} />}
      onChange={(weight) => props.onChange(Number(weight))}
    />
  )
}
