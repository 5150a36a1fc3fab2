/*
 * Adapts the datum styles of a drawing to the shared StyleManager. The kind object translates
 * between the manager's general actions and the datum services, while the form edits the values
 * the manager hands it. Opening the manager can itself change the drawing, since an effect makes
 * sure that there is a style and that one is current.
 */
import { useEffect, useMemo } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DatumStyleProps, DbDatumIdentifierStyle } from '#database/entities/datum/datumStyle.ts'
import * as services from '#database/styles/datumStyles.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { type StyleControl, StyleFields } from '../styles/StyleFields.tsx'
import { type StyleFormProps, type StyleKind, StyleManager } from '../styles/StyleManager.tsx'
import { getDatumPreview } from './symbolPreviews.ts'

const oneOf = (values: readonly string[]): StyleControl =>
  values.map((value) => ({ value, message: `datumStyle.${value}` }))

/**
 * Each key is at once the property name, the end of the message id and the order in the form.
 * Saving lists the properties separately, so a control added here must be added there as well.
 */
const controls = {
  symbolType: oneOf(['rect', 'circle']),
  startSymbolType: oneOf(['triangle', 'line']),
  fontHeight: { min: 0 },
} as const satisfies Partial<Record<keyof DatumStyleProps, StyleControl>>

/**
 * Each change reports only the one property that was edited, such as { fontHeight: 5 }.
 */
const Form = ({ values, onChange, disabled }: StyleFormProps<DatumStyleProps>) => (
  <StyleFields
    disabled={disabled}
    fields={Object.entries(controls).map(([name, control]) => ({
      name,
      message: `datumStyle.${name}`,
      control,
      value: values[name as keyof typeof controls],
    }))}
    onChange={(name, value) => onChange({ [name]: value })}
  />
)

/** The styles of the datum letters of a drawing. */
export default function DatumStyleManager({
  dialog,
  drawing,
  view,
}: DialogContentProps<{ drawing: DbDrawing; view: ViewHost }>) {
  const kind = useMemo(
    (): StyleKind<DbDatumIdentifierStyle, DatumStyleProps> => ({
      titleIntlId: 'cmd.datumStyleManager',
      list: () => services.getDatumIdentifierStyles(drawing),
      changed: drawing.events.onCompleteCommit,
      valuesOf: ({ properties }) => properties,
      marksOf: ({ properties: { name, current, isStandard } }) => ({ name, current, standard: isStandard }),
      // Only the three edited properties are taken from the form. The name and the current and
      // standard marks come from the style itself, so saving cannot alter them.
      save: (style, { symbolType, startSymbolType, fontHeight }) =>
        services.modifyDatumIdentifierStyle(drawing, view, style, {
          ...style.properties,
          ...{ symbolType, startSymbolType, fontHeight },
        }),
      // The values may be copied from a standard or non-current style, so the name and both marks
      // are set after the spread to win over the copied ones.
      create: (name, values) =>
        services.createDatumIdentifierStyle(drawing, view, { ...values, name, current: true, isStandard: false }),
      rename: (style, name) => services.modifyDatumIdentifierStyle(drawing, view, style, { ...style.properties, name }),
      remove: (style) => services.deleteDatumIdentifierStyle(drawing, view, style),
      setCurrent: (style) => services.setCurrentDatumIdentifierStyle(drawing, view, style),
      picture: (values) => getDatumPreview(drawing, values),
      Form,
    }),
    [drawing, view],
  )
  // An empty list gets the standard style; a list without a current style gets its first one made
  // current. With a current style present nothing is written.
  useEffect(() => {
    const styles = services.getDatumIdentifierStyles(drawing)
    if (!styles.length) void services.createStandardDatumIdentifierStyleAndUpdateEnts(drawing, view)
    else if (!styles.some(({ properties }) => properties.current))
      void services.setCurrentDatumIdentifierStyle(drawing, view, styles[0])
  }, [drawing, view])
  return <StyleManager dialog={dialog} drawing={drawing} kind={kind} width={620} />
}
