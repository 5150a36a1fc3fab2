/*
 * Edits a roughness symbol with a live picture above its inputs. Values come from useParams, and
 * the picture, the sign buttons and the ordinary fields all read that one set and report changes
 * to the same function. Fields listed in the sign table become rows of icon buttons, and the
 * remaining ones go to ParamFields.
 */
import { useCallback } from 'react'
import type { RoughnessData } from '#database/entities/roughness/geoRoughness.ts'
import { useEditor, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '../kit/dialogs/ParamPanel.tsx'
import { Picture } from '../styles/StyleManager.tsx'
import './roughnessPanel.css'
import { getRoughnessDataPreview } from './symbolPreviews.ts'

/** Fields whose values are signs. */
const signs: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  basicSymbol: { NORMAL: 'bsNormal', MRR: 'bsMrr', NRM: 'bsNrm' },
  otherSymbol: { NONE: 'osNone', CIRCLE: 'osCircle' },
}

/** A roughness symbol with its signs and texts. */
export default function RoughnessPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const drawing = useEditor()?.drawing
  const [values, change] = useParams(inputs)
  const { dialog, title, fields } = inputs
  // The callback keeps its identity until the drawing changes, so Picture does not get a new draw
  // function on each render. Without a drawing the result is an empty string.
  const draw = useCallback(
    async (data: RoughnessData) => (drawing ? getRoughnessDataPreview(drawing, data) : ''),
    [drawing],
  )
  // Both parts test the field against the same table, so each field appears exactly once. For
  // basicSymbol, the value MRR leads to the icon bsMrr; a new option of such a field needs its own
  // entry in the table to have an icon.
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={336} saveOptions="commandPanel">
      <div className="roughness-panel">
        <Picture values={values as RoughnessData} draw={draw} />
        <div className="roughness-signs">
          {fields.map(({ field, message, options = [] }) =>
            field in signs ? (
              <div key={field} role="radiogroup" aria-label={text(message)}>
                {options.map(({ value, message: name = '' }) => (
                  <button
                    key={value}
                    type="button"
                    role="radio"
                    aria-checked={values[field] === value}
                    aria-label={text(name)}
                    title={`${text(message)}: ${text(name)}`}
                    // The next key belongs to the drawing.
                    onMouseDown={(event) => event.preventDefault()}
                    onClick={() => change({ [field]: value })}
                  >
                    <Icon name={signs[field][value]} size={24} />
                  </button>
                ))}
              </div>
            ) : null,
          )}
        </div>
        <ParamFields fields={fields.filter(({ field }) => !(field in signs))} values={values} onChange={change} />
      </div>
    </DraggablePanel>
  )
}
