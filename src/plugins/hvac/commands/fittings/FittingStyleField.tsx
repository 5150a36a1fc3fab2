/*
 * Shows the options of a field as a group of radio buttons with pictures. A click gives the style
 * to onChange as a string, and the button whose style equals the current value is marked.
 */
import { useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import type { UnitKind } from '../../names.ts'
import { FittingPicture } from './FittingPicture.tsx'
import './fittingStyles.css'

/** The styles of a kind of fittings by their pictures. */
export default function FittingStyleField({ field, value, onChange }: FieldProps<string>) {
  const text = useText()
  // library.major has to hold the kind of fitting, since a picture is found by kind and style. A
  // field without options gives an empty group.
  const { options = [], library } = field
  return (
    <div className="fitting-styles" role="radiogroup" aria-label={text(field.message)}>
      {options.map(({ value: style, message = '' }) => (
        <button
          key={style}
          type="button"
          role="radio"
          aria-checked={style === value}
          title={text(message)}
          aria-label={text(message)}
          onClick={() => onChange(String(style))}
        >
          <FittingPicture kind={library?.major as UnitKind} style={String(style)} />
        </button>
      ))}
    </div>
  )
}
