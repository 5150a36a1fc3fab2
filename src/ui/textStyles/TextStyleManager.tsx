/*
 * Describes text styles to the general StyleManager: how to list, save, create, rename, remove and
 * draw them, and which form edits their values. Stored attributes become form values through
 * valuesOf; the form reports partial changes, and the services write to the drawing. On opening, a
 * drawing without a current text style is given one.
 */
import { Checkbox } from 'antd'
import { type ReactNode, useEffect, useMemo } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbTextStyle, TextStyleAttrs } from '#database/entities/text/textStyle.ts'
import * as services from '#database/styles/textStyles.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import FontField from '../fields/FontField.tsx'
import { LengthField, PlainNumberField } from '../fields/NumberFields.tsx'
import { useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { type StyleFormProps, type StyleKind, StyleManager } from '../styles/StyleManager.tsx'
import { setCurrentIfAbsent } from './currentStyle.ts'
import { getTextPreview } from './textPreview.ts'
import './textStyles.css'

/**
 * Both the values of the form and their type come from this object, so a field added here is also
 * read by valuesOf. The angle is in radians.
 */
const defaults = {
  fileName: 'arial',
  bigFontFileName: '',
  textSize: 0,
  widthFactor: 1,
  obliquingAngle: 0,
  vertical: false,
  backwards: false,
  upsideDown: false,
}
type Values = typeof defaults

const keys = Object.keys(defaults) as (keyof Values)[]
/**
 * In degrees, to either side.
 */
const MOST_OBLIQUE = 85

/**
 * Falls back for null and undefined alone: a stored textSize of 0 or an empty bigFontFileName
 * stays, while a missing widthFactor becomes 1.
 */
const valuesOf = ({ attrs }: { attrs: TextStyleAttrs }): Values =>
  Object.fromEntries(keys.map((key) => [key, attrs[key] ?? defaults[key]])) as Values

/**
 * The slant is shown in degrees but reported in radians. Rounding to six decimals hides the noise
 * of the conversion, so 14.9999999999 appears as 15.
 */
function Form({ values, onChange, disabled }: StyleFormProps<Values>) {
  const text = useText()
  // The id must match the one in row, or the label no longer belongs to its field. A change
  // reports just its own key.
  const field = <K extends keyof Values>(key: K) => ({
    id: `text-style-${key}`,
    value: values[key],
    disabled,
    onChange: (value: Values[K]) => onChange({ [key]: value }),
  })
  const row = (key: keyof Values, element: ReactNode) => (
    <div>
      <label htmlFor={`text-style-${key}`}>{text(`textStyle.${key}`)}</label>
      {element}
    </div>
  )
  return (
    <div className="param-fields">
      {row('fileName', <FontField {...field('fileName')} />)}
      {row('bigFontFileName', <FontField {...field('bigFontFileName')} isBig />)}
      {row('textSize', <LengthField {...field('textSize')} field={{ min: 0 }} />)}
      {row('widthFactor', <PlainNumberField {...field('widthFactor')} field={{ min: 0.01, max: 100 }} />)}
      {row(
        'obliquingAngle',
        <PlainNumberField
          {...field('obliquingAngle')}
          value={Math.round(toDegree(values.obliquingAngle) * 1e6) / 1e6}
          onChange={(degrees) => onChange({ obliquingAngle: toRadian(degrees) })}
          field={{ min: -MOST_OBLIQUE, max: MOST_OBLIQUE, unit: '°' }}
        />,
      )}
      <div>
        <span />
        <span className="text-style-switches">
          {(['vertical', 'backwards', 'upsideDown'] as const).map((key) => (
            <Checkbox
              key={key}
              checked={values[key]}
              disabled={disabled}
              onChange={({ target }) => onChange({ [key]: target.checked })}
            >
              {text(`textStyle.${key}`)}
            </Checkbox>
          ))}
        </span>
      </div>
    </div>
  )
}

/** The text styles of a drawing. */
export default function TextStyleManager({
  dialog,
  drawing,
  view,
}: DialogContentProps<{ drawing: DbDrawing; view: ViewHost }>) {
  // The same object until drawing or view changes, so StyleManager isn't handed a new kind on each
  // render.
  const kind = useMemo(
    (): StyleKind<DbTextStyle, Values> => ({
      titleIntlId: 'cmd.textStyleManager',
      // Reads the styles at the time of the call, so added and removed ones are seen.
      list: () => drawing.textStyles as DbTextStyle[],
      changed: drawing.events.onTextStyleUpdate,
      valuesOf,
      save: (style, values) => services.modifyTextStyle(drawing, view, style, values),
      // The new style becomes current at once and is never marked as standard. These entries
      // follow the spread so that they win over the values.
      create: (name, values) =>
        services.createTextStyle(drawing, view, { ...values, name, current: true, standard: false }),
      rename: (style, name) => services.renameTextStyle(drawing, view, style, name),
      remove: (style) => services.deleteTextStyle(drawing, view, style),
      setCurrent: (style) => services.setCurrentTextStyle(drawing, view, style),
      // Draws from the values passed in, through a temporary style, so nothing needs to be saved
      // first.
      picture: (values) => getTextPreview(drawing, values),
      Form,
    }),
    [drawing, view],
  )
  // void keeps the promise from being returned to React, which expects a cleanup function or
  // nothing.
  useEffect(() => void setCurrentIfAbsent(drawing, view), [drawing, view])
  return <StyleManager dialog={dialog} drawing={drawing} kind={kind} />
}
