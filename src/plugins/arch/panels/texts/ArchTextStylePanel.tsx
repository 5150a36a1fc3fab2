/*
 * Tells the StyleManager how to list, edit, create and picture the text styles used for texts of
 * buildings. The values in the form come from two places: fonts and widthFactor from the text
 * style, the two western factors from a setting that refers to the style by its id. valuesOf joins
 * them, and save takes them apart again and writes them within one commit. A new style is first
 * created and then goes through the same save.
 */
import { type ReactNode, useEffect, useMemo } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { formatMessage } from '#common/program/messages.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbTextStyle } from '#database/entities/text/textStyle.ts'
import * as services from '#database/styles/textStyles.ts'
import FontField from '#ui/fields/FontField.tsx'
import { PlainNumberField } from '#ui/fields/NumberFields.tsx'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { type StyleFormProps, type StyleKind, StyleManager } from '#ui/styles/StyleManager.tsx'
import { setCurrentIfAbsent } from '#ui/textStyles/currentStyle.ts'
import { getTextPreview } from '#ui/textStyles/textPreview.ts'
import { getArchTextStyles, setArchTextStyle, westernFactors } from '../../shared/archSettings.ts'
import { ArchType } from '../../shared/names.ts'

/**
 * The first three names equal those of the style attributes, which lets save spread them over the
 * attributes without a mapping.
 */
interface Values {
  fileName: string
  bigFontFileName: string
  widthFactor: number
  westernWidthFactor: number
  westernHeightFactor: number
}
/**
 * The names also end the text ids of their labels, so both have to change together.
 */
const factors = ['westernWidthFactor', 'westernHeightFactor'] as const
/**
 * Shared by the three factors; the lower bound keeps a factor above zero.
 */
const LIMITS = { min: 0.01, max: 100 }

function Form({ values, onChange, disabled }: StyleFormProps<Values>) {
  const text = useText()
  // Ties one control to one key. The id has to equal the htmlFor that row builds, or the label
  // loses its control; a change reports this key alone.
  const field = <K extends keyof Values>(key: K) => ({
    id: `arch-text-style-${key}`,
    value: values[key],
    disabled,
    onChange: (value: Values[K]) => onChange({ [key]: value }),
  })
  const row = (key: keyof Values, message: string, element: ReactNode) => (
    <div key={key}>
      <label htmlFor={`arch-text-style-${key}`}>{text(message)}</label>
      {element}
    </div>
  )
  return (
    <div className="param-fields">
      {row('fileName', 'textStyle.fileName', <FontField {...field('fileName')} />)}
      {row('bigFontFileName', 'textStyle.bigFontFileName', <FontField {...field('bigFontFileName')} isBig />)}
      {row('widthFactor', 'textStyle.widthFactor', <PlainNumberField {...field('widthFactor')} field={LIMITS} />)}
      {factors.map((key) => row(key, `arch.textStyle.${key}`, <PlainNumberField {...field(key)} field={LIMITS} />))}
    </div>
  )
}

/** Fonts and western letters in one step; the texts in the drawing follow. */
function save(drawing: DbDrawing, view: ViewHost, style: DbTextStyle, values: Values): Promise<unknown> {
  // What remains in look belongs to the text style: both fonts and widthFactor. A field added to
  // Values would land there too unless it is taken out here.
  const { westernWidthFactor, westernHeightFactor, ...look } = values
  // Undefined when no setting refers to this style; the steps for the western factors are then
  // passed over.
  const setting = getArchTextStyles(drawing).find(({ properties }) => properties.textStyleId === style.selId)
  return commitChanges({ drawing, view }, 'archTextStyleManager', [style], (transaction) => {
    // The present attributes are spread first, so those the form does not show are kept.
    style.replaceAttrs({ ...style.attrs, ...look })
    transaction.updateTextStyle(style)
    // The void makes the callback return nothing instead of the object that Object.assign returns.
    setting?.updateProperties((draft) => void Object.assign(draft, { westernWidthFactor, westernHeightFactor }))
    if (setting) setArchTextStyle(setting, transaction)
  })
}

/**
 * Draws values that need not be saved yet. The look goes to getTextPreview, which hands back a
 * textStyleId for the sample text, while the western factors are put directly into the properties
 * of that text.
 */
const picture = (drawing: DbDrawing, { westernWidthFactor, westernHeightFactor, ...look }: Values): Promise<string> =>
  getTextPreview(drawing, look, (_drawing, textStyleId) =>
    drawing.createTempEntity(ArchType.ARCH_TEXT, {
      layerId: drawing.currentLayer?.selId,
      color: '7',
      position: { x: 0, y: 0 },
      customedProps: {
        ...{ content: formatMessage('noun.defaultText'), fontSize: 3.5, drawingRatio: 1, textStyleId },
        ...{ westernWidthFactor, westernHeightFactor },
      },
    }),
  )

/** Text styles with what only texts of buildings have: western letters of their own size. */
export default function ArchTextStylePanel({ dialog, drawing, view }: DialogContentProps<Inputs>) {
  // Keeps the same object from render to render as long as drawing and view stay the same.
  const kind = useMemo(
    (): StyleKind<DbTextStyle, Values> => ({
      titleIntlId: 'cmd.archTextStyleManager',
      list: () => drawing.textStyles as DbTextStyle[],
      changed: drawing.events.onTextStyleUpdate,
      // Missing fonts become empty texts and a missing widthFactor becomes 1, so the controls have
      // a value to show.
      valuesOf: ({ attrs, selId }) => ({
        fileName: attrs.fileName ?? '',
        bigFontFileName: attrs.bigFontFileName ?? '',
        widthFactor: attrs.widthFactor ?? 1,
        westernWidthFactor: westernFactors(drawing, selId).westernWidthFactor,
        westernHeightFactor: westernFactors(drawing, selId).westernHeightFactor,
      }),
      save: (style, values) => save(drawing, view, style, values),
      create: async (name, values) => {
        const { fileName, bigFontFileName, widthFactor } = values
        const style = await services.createTextStyle(drawing, view, { name, fileName, bigFontFileName, widthFactor })
        // createTextStyle is given only the look. The western factors are looked up by the id of
        // the style, so they can follow only once it exists.
        await save(drawing, view, style, values)
        return style
      },
      rename: (style, name) => services.renameTextStyle(drawing, view, style, name),
      remove: (style) => services.deleteTextStyle(drawing, view, style),
      setCurrent: (style) => services.setCurrentTextStyle(drawing, view, style),
      picture: (values) => picture(drawing, values),
      Form,
    }),
    [drawing, view],
  )
  // A drawing that has none yet would leave nothing to choose.
  useEffect(() => void setCurrentIfAbsent(drawing, view), [drawing, view])
  return <StyleManager dialog={dialog} drawing={drawing} kind={kind} />
}

interface Inputs {
  drawing: DbDrawing
  view: ViewHost
}
