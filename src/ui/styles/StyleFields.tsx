/*
 * Draws the values of a style as labelled fields. `StyleFields` goes through the descriptions and
 * gives each to `Control`, which picks the component by the `control` entry. A change travels back
 * up with the name of its field; nothing is kept in state here, so the caller has to pass the new
 * value in again.
 */
import { Checkbox } from 'antd'
import { useId } from 'react'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { LineWeight } from '#database/core/tables/lineTypes.ts'
import ColorField from '../fields/ColorField.tsx'
import { type Option, OptionsField } from '../fields/FieldSelect.tsx'
import LineTypeField from '../fields/LineTypeField.tsx'
import LineWeightField from '../fields/LineWeightField.tsx'
import { PlainNumberField, RadianField, WholeNumberField } from '../fields/NumberFields.tsx'
import TextField from '../fields/TypedField.tsx'
import { useEditor, useText } from '../kit/context.ts'

/** What a field of a style is set with: a kind of field, a number within limits, or one of a few values. */
export type StyleControl =
  | 'color'
  | 'filling'
  | 'lineType'
  | 'lineWeight'
  | 'angle'
  | 'textStyle'
  | 'leaderStyle'
  | 'text'
  | 'switch'
  | { min?: number; max?: number; isWhole?: boolean }
  | readonly { value: string | number; message: string }[]

export interface StyleField {
  name: string
  message: string
  control: StyleControl
  value: unknown
  disabled?: boolean
}

/**
 * Names of tables of the drawing, used directly as its properties.
 */
type StyleTable = 'textStyles' | 'mLeaderStyles'

/**
 * The value is `any` because each kind of field expects its own type; the description has to pair
 * control and value rightly.
 */
interface ControlProps extends Omit<StyleField, 'name' | 'message' | 'value'> {
  id: string
  value: any
  onChange(value: unknown): void
}

/**
 * Stores the `selId` of a style and shows its name. Without an editor the list has no styles.
 */
function NamedStyleField({ table, value, ...props }: Omit<ControlProps, 'control'> & { table: StyleTable }) {
  const text = useText()
  const styles = useEditor()?.drawing[table] ?? []
  const options: Option<unknown>[] = styles.map(({ selId, attrs }) => ({ value: selId, label: String(attrs.name) }))
  // What names none has the one of the drawing.
  if (!value) options.unshift({ value: undefined, label: text('field.ofDrawing') })
  // An empty or null value becomes undefined, to match the option added above.
  return <OptionsField {...props} value={value || undefined} options={options} />
}

function Control({ control, ...props }: ControlProps) {
  const text = useText()
  if (typeof control === 'object') {
    // Limits have no `length`, which tells them from a list of choices.
    if ('length' in control) {
      const options = control.map(({ value, message }) => ({ value, label: text(message) }))
      return <OptionsField<unknown> {...props} options={options} />
    }
    // The control itself is handed on as `field`, which is how `min` and `max` reach the number
    // field.
    const Field = control.isWhole ? WholeNumberField : PlainNumberField
    return <Field {...props} field={control} />
  }
  switch (control) {
    case 'color':
      return <ColorField {...props} />
    case 'filling':
      return <ColorField {...props} first={[DEFAULT_COLOR.none]} />
    case 'lineType':
      return <LineTypeField {...props} />
    // A missing weight becomes ByLayer before the conversion, as `Number(undefined)` would be NaN;
    // the text "25" becomes 25.
    case 'lineWeight':
      // Some writers store it as text.
      return <LineWeightField {...props} value={Number(props.value ?? LineWeight.mappings.ByLayer)} />
    case 'angle':
      return <RadianField {...props} />
    case 'textStyle':
      return <NamedStyleField {...props} table="textStyles" />
    case 'leaderStyle':
      return <NamedStyleField {...props} table="mLeaderStyles" />
    case 'text':
      return <TextField {...props} />
    // A checkbox wants `checked` and reports an event, so `value` and `onChange` are taken out of
    // the props. A missing value shows as unticked.
    case 'switch': {
      const { value, onChange, ...rest } = props
      return <Checkbox {...rest} checked={Boolean(value)} onChange={({ target }) => onChange(target.checked)} />
    }
  }
}

/**
 * `disabled` locks the whole form, whatever the single fields say. Names must be unique, as they
 * serve as keys and ids.
 */
interface Props {
  fields: readonly StyleField[]
  disabled: boolean
  onChange(name: string, value: unknown): void
}

/** The values of a style, in two columns. */
export function StyleFields({ fields, disabled, onChange }: Props) {
  const text = useText()
  // The prefix keeps the ids apart when two forms have fields of the same name, so each label
  // finds its own field.
  const id = useId()
  return (
    <div className="param-fields style-fields">
      {fields.map(({ name, message, ...field }) => (
        <div key={name}>
          <label htmlFor={`${id}${name}`}>{text(message)}</label>
          <Control
            {...field}
            id={`${id}${name}`}
            disabled={disabled || field.disabled}
            onChange={(value) => onChange(name, value)}
          />
        </div>
      ))}
    </div>
  )
}
