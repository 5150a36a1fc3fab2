/*
 * Lets the user tick which families of properties are carried over, and shows beside them what the
 * source object has. The ticks live in `chosen`, and the frame is given the source and the current
 * ticks as its value at each render, so these are what a confirmation can hand on.
 */
import { Checkbox } from 'antd'
import { useState } from 'react'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { FormatOptions } from '#database/core/objects/properties.ts'
import { Swatch } from '../../fields/Swatch.tsx'
import { useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { chosenFamilies, families, valuesOf } from './families.ts'
import './matchProperties.css'

export interface MatchPropertiesInputs {
  /** From which the properties are taken. */
  model: DbEntity
  /**
   * The choice made before. Only a family that is false here starts without a tick, so with no
   * options everything is ticked.
   */
  options?: FormatOptions
}

/** Which properties go from the source to the targets. */
export default function MatchPropertiesDialog(props: DialogContentProps<MatchPropertiesInputs>) {
  const { dialog, model, options } = props
  const text = useText()
  // The function runs for the first render only, so the options do not undo later ticks.
  const [chosen, setChosen] = useState(() => chosenFamilies(options))
  // Covers five of the nine families. The others, such as 'setText', have no single value to show
  // and get a checkbox alone.
  const values = valuesOf(model)
  // Stored words that are shown in the user's language. A value that is not found here is shown as
  // it stands, such as a linetype scale of "1".
  const words: Record<string, string> = {
    ByLayer: text('field.byLayer'),
    ByBlock: text('field.byBlock'),
    Default: text('field.default'),
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.formatPainter' }}
      footer={['cancel', 'confirm']}
      width={320}
      value={{ model, options: chosen }}
    >
      <div className="match-properties">
        {families.map((family) => {
          const value = values[family]
          return (
            <div key={family}>
              <Checkbox
                checked={chosen[family]}
                onChange={({ target }) => setChosen({ ...chosen, [family]: target.checked })}
              >
                {text(`matchProperties.${family}`)}
              </Checkbox>
              {value !== undefined && (
                <span className="field-row">
                  {family === 'setColor' && <Swatch color={value} />}
                  <span title={value}>{words[value] ?? value}</span>
                </span>
              )}
            </div>
          )
        })}
      </div>
    </DialogFrame>
  )
}
