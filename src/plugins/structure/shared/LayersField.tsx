/*
 * Shows a comma-joined list of layer names in a text input, with one button that starts picking in
 * the drawing and one that empties the list. It keeps no state: typing and clearing go out through
 * onChange, while picked names reach the jig's parameters through the field's own pick.
 */
import { Input } from 'antd'
import { useText } from '#ui/kit/context.ts'
import { Icon } from '#ui/kit/fields/Icon.tsx'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import type { LayersParam } from './layersField.ts'
import './layersField.css'

export default function LayersField({ id, field, value = '', onChange }: FieldProps<string>) {
  const text = useText()
  // The cast holds only for fields of the kind 'layers', since disabled and pick come from
  // LayersParam.
  const { disabled, pick } = field as LayersParam<Record<string, string>>
  return (
    <div className="layers-field">
      <Input
        id={id}
        title={value}
        disabled={disabled}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      {pick && !disabled && (
        <button
          type="button"
          title={text('structure.layers.pick')}
          onClick={(event) => {
            // Enter and Esc belong to the drawing again.
            event.currentTarget.blur()
            pick()
          }}
        >
          <Icon name="structure.pick" size={16} />
        </button>
      )}
      {!disabled && (
        <button type="button" title={text('structure.calculationBook.clear')} onClick={() => onChange('')}>
          <Icon name="close" size={16} />
        </button>
      )}
    </div>
  )
}
