/*
 * Lets the user pick a colour from a list of names, from a palette below it or by typing it. All
 * three ways end in `choose`, which closes the list and hands the colour on as a string. The open
 * state is held here because the palette and the typed field are no options of the select, so
 * picking there would not close it.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { useState } from 'react'
import { useText } from '../kit/context.ts'
import { colorRows, grays, namedColors, readColor } from './colors.ts'
import { FieldSelect } from './FieldSelect.tsx'
import type { FieldInputs } from './fieldProps.ts'
import { Swatch } from './Swatch.tsx'
import { TypedField } from './TypedField.tsx'

interface Props extends FieldInputs<string> {
  /** What comes before the colours: "ByLayer" and "ByBlock" for objects, nothing for layers, "none" for fillings. */
  first?: readonly string[]
}

const ofObjects = [DEFAULT_COLOR.byLayer, DEFAULT_COLOR.byBlock]

const messages: Readonly<Record<string, string>> = {
  [DEFAULT_COLOR.byLayer]: 'field.byLayer',
  [DEFAULT_COLOR.byBlock]: 'field.byBlock',
  [DEFAULT_COLOR.none]: 'field.none',
}

/** A colour as drawings store it: by layer, one of the palette, or one of its own. */
export default function ColorField({ value, onChange, first = ofObjects, field: _field, ...props }: Props) {
  const text = useText()
  const [isOpen, setIsOpen] = useState(props.isOpenFirst ?? false)
  const nameOf = (color: string) => {
    // A colour with neither a message nor a known name, such as #102030, is shown as its own
    // value.
    const message = messages[color] ?? (namedColors.some((one) => one === color) && `field.color.${color}`)
    return message ? text(message) : color
  }
  // The special values get a swatch without being readable as colours; other text that `readColor`
  // rejects gets none.
  const row = (color: string) => (
    <span className="field-row">
      {(color in messages || readColor(color)) && <Swatch color={color} />}
      <span>{nameOf(color)}</span>
    </span>
  )
  const choose = (color: string) => {
    setIsOpen(false)
    onChange(color)
  }
  // Cancelling the mouse press keeps the focus where it is, so the open list doesn't lose it
  // before the click arrives.
  const cell = (color: string) => (
    <button
      key={color}
      type="button"
      tabIndex={-1}
      aria-label={color}
      title={color}
      aria-pressed={color === value}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => choose(color)}
    >
      <Swatch color={color} />
    </button>
  )
  // The typed field only stops its mouse press from reaching the handlers around it. Cancelling
  // the press, as the palette does, would keep its input from getting the focus.
  return (
    <FieldSelect<string>
      {...props}
      open={isOpen}
      onOpenChange={setIsOpen}
      listHeight={264}
      value={value || undefined}
      options={[...first, ...namedColors].map((color) => ({ value: color, label: row(color) }))}
      labelRender={({ value: color }) => row(String(color))}
      onChange={choose}
      popupRender={(list) => (
        <div className="color-list">
          {list}
          <div className="color-palette">
            {colorRows.map((colors) => (
              <div key={colors[0]}>{colors.map(cell)}</div>
            ))}
            <div>{grays.map(cell)}</div>
          </div>
          <div role="presentation" onMouseDown={(event) => event.stopPropagation()}>
            <TypedField
              label={text('field.color.typed')}
              value=""
              placeholder="1–255, #rrggbb"
              format={String}
              parse={readColor}
              wrong="field.wrongColor"
              onChange={choose}
            />
          </div>
        </div>
      )}
    />
  )
}
