/*
 * Edits the pens of a plot style in a dialog that lists them beside the fields of the chosen ones.
 * The pens are copied into the state, and the caller sees the changes only when they are handed to
 * onSave. Clicks in the list decide which pens are chosen; their values are merged for display,
 * and an edited field is written back to all of them. Taking a template replaces the whole set of
 * pens and goes back to the first one.
 */
import { Input } from 'antd'
import { useRef, useState } from 'react'
import { shownName } from '#common/storedNames.ts'
import type { Pen, PlotData, PlotStyle } from '#common/protocol/printing.ts'
import { defaultPens } from '#common/protocol/printing.ts'
import { tell, UserError } from '#common/program/notify.ts'
import { lineWeightList } from '#database/core/tables/lineTypes.ts'
import ColorField from '../fields/ColorField.tsx'
import { FieldSelect, OptionsField } from '../fields/FieldSelect.tsx'
import { WholeNumberField } from '../fields/NumberFields.tsx'
import { Swatch } from '../fields/Swatch.tsx'
import SwitchField from '../fields/SwitchField.tsx'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { type Choice, clickPen, endStyles, joinStyles, mixPlotStyles, OWN_LINE_TYPE, penLineTypes } from './pens.ts'
import './print.css'

/**
 * The caller owns loading and storing; the dialog knows pens and a name, but not where they are
 * kept.
 */
export interface PlotStyleInputs {
  plotData: PlotData
  fileName: string
  isNameFixed?: boolean
  /** Tables whose pens can be taken over. */
  templates?: Omit<PlotStyle, 'plot_data'>[]
  /** The one from which the pens come. */
  templateId?: string
  /**
   * Without this function the template field is not shown at all. It is asked once for each
   * template, as the answer is kept while the dialog is open.
   */
  getPlotDataById?(id: string): Promise<PlotData>
  /**
   * Gets the name without blanks at its ends. A rejection keeps the dialog open, and a UserError
   * decides which message the user reads.
   */
  onSave(pens: Pen[], name: string): Promise<void>
}

/**
 * Merges the inputs of this dialog into the shared interface, so that its key and its inputs are
 * checked together by the compiler.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    PLOT_STYLE_EDIT_DIALOG: PlotStyleInputs
  }
}

/**
 * Used at the start and after a template was taken. Each use shares the same set, so a choice must
 * be replaced and never changed in place.
 */
const FIRST: Choice = { chosen: new Set([0]), anchor: 0 }
/**
 * Stands in the color of a pen that prints with the object's own colour. It is a string because
 * the colours of pens are strings here; a fixed colour starts as '7'.
 */
const OWN = '-1'
/** Of plotters that hold real pens, with the highest number; 0 leaves the choice to them. */
const penNumbers = [
  ['physical_pen_number', 32],
  ['virtual_pen_number', 255],
] as const

/** How everything of one colour is printed, for each colour of the palette. */
export default function PlotStyleEditor(props: DialogContentProps<PlotStyleInputs>) {
  const { dialog, plotData, fileName, isNameFixed, templates = [], templateId = '', getPlotDataById, onSave } = props
  const text = useText()
  // The function form makes the copy on the first render only. The copy keeps the caller's
  // plotData as it was, whatever happens in the dialog.
  const [pens, setPens] = useState(() => structuredClone(plotData.plot_styles))
  const [name, setName] = useState(fileName)
  const [choice, setChoice] = useState(FIRST)
  const [template, setTemplate] = useState(templateId)
  // Pens by the id of their template. It is a ref because filling it changes nothing on the screen
  // and needs no new render.
  const fetched = useRef(new Map<string, Pen[]>())
  // One set of values that stands for all chosen pens. The colour row allows for an undefined
  // color: then neither of its options is selected and the colour field is left out.
  const shown = mixPlotStyles(pens.filter((_, i) => choice.chosen.has(i)))

  // With pens 0 and 2 chosen, a change of screen to 50 gives those two new objects with that
  // value, while pen 1 stays the same object. Only the fields in next are touched, so values in
  // which the chosen pens differ survive an edit of another field.
  const change = (next: Partial<Pen>) =>
    setPens(pens.map((pen, i) => (choice.chosen.has(i) ? { ...pen, ...next } : pen)))

  // Pens come from the ones already fetched, else from the caller, and for the empty id from the
  // default pens. The select shows the new template at once, before its pens have arrived.
  const takeTemplate = async (id: string) => {
    setTemplate(id)
    try {
      const known =
        fetched.current.get(id) ??
        (id ? (await getPlotDataById?.(id))?.plot_styles : defaultPens(text('noun.print.color')))
      // Nothing was delivered, so the pens and the choice stay as they are.
      if (!known) return
      // Default pens are not kept, as they are made anew without a request.
      if (id) fetched.current.set(id, known)
      // The state gets its own copy, so that taking the same template again brings back the pens
      // as they were fetched, without the edits made since.
      setPens(structuredClone(known))
    } catch (error) {
      console.error('The plot style could not be fetched', error)
    }
    // Also reached after a failed fetch: the pens stay, and just the choice returns to the first
    // one.
    setChoice(FIRST)
  }

  /** The dialog stays open with everything in it when the server refuses. */
  const save = async (): Promise<boolean> => {
    // A name of nothing but blanks is not handed on; returning false here keeps the dialog open,
    // as after a failed save.
    if (!name.trim()) return false
    try {
      await onSave(pens, name.trim())
      return true
    } catch (error) {
      // Only a UserError carries a message meant for the user. Anything else is reported as a
      // style that was not saved.
      const { messageId, values } = error instanceof UserError ? error : new UserError('tips.print.styleNotSaved')
      tell(messageId, values, 'error')
      return false
    }
  }

  // The key serves three times: for React, for the text of the label and for the id that the label
  // points to. The content therefore has to carry the id "pen-" plus the key, or a click on the
  // label reaches nothing.
  const field = (key: string, content: React.ReactNode) => (
    <div key={key}>
      <label htmlFor={`pen-${key}`}>{text(`noun.print.pen.${key}`)}</label>
      {content}
    </div>
  )
  // One label for colour, line weight and line type, although each stores it differently: as OWN,
  // as 0 and as OWN_LINE_TYPE.
  const own = text('noun.print.pen.own')
  return (
    <DialogFrame
      dialog={dialog}
      name="plot-style"
      header={{ titleIntlId: 'noun.print.plotStyle' }}
      footer={['cancel', 'confirm']}
      width={520}
      clickEvent={(mode) => mode !== 'confirm' || save()}
    >
      <div className="print-pens">
        <ul>
          {pens.map((pen, i) => (
            <li key={pen.name}>
              <button
                type="button"
                aria-pressed={choice.chosen.has(i)}
                onClick={({ shiftKey: shift, ctrlKey, metaKey }) =>
                  setChoice(clickPen(choice, i, { shift, control: ctrlKey || metaKey }))
                }
              >
                <Swatch color={/\d+$/.exec(pen.name)?.[0] ?? '7'} />
                {pen.localized_name}
              </button>
            </li>
          ))}
        </ul>
        <div className="param-fields">
          {field(
            'name',
            <Input
              id="pen-name"
              size="small"
              value={name}
              disabled={isNameFixed}
              maxLength={255}
              onChange={(event) => setName(event.target.value)}
            />,
          )}
          {getPlotDataById &&
            field(
              'template',
              <FieldSelect
                id="pen-template"
                value={template}
                options={[
                  { value: '', label: text('noun.print.none') },
                  ...templates.map((one) => ({ value: one.id, label: one.name })),
                ]}
                onChange={(id) => void takeTemplate(id)}
              />,
            )}
          {field(
            'color',
            <span className="print-row">
              <OptionsField
                id="pen-color"
                value={shown.color === undefined ? undefined : shown.color === OWN}
                options={[
                  { value: true, label: own },
                  { value: false, label: text('noun.print.pen.always') },
                ]}
                onChange={(isOwn) => change({ color: isOwn ? OWN : '7' })}
              />
              {shown.color !== undefined && shown.color !== OWN && (
                <ColorField
                  label={text('noun.print.pen.color')}
                  value={shown.color}
                  first={[]}
                  onChange={(color) => change({ color })}
                />
              )}
            </span>,
          )}
          {field(
            'grayscale',
            <SwitchField id="pen-grayscale" value={shown.grayscale} onChange={(grayscale) => change({ grayscale })} />,
          )}
          {field(
            'screen',
            <WholeNumberField
              id="pen-screen"
              value={shown.screen}
              field={{ min: 0, max: 100 }}
              onChange={(screen) => change({ screen })}
            />,
          )}
          {field(
            'lineweight',
            <OptionsField
              id="pen-lineweight"
              value={shown.lineweight}
              options={[
                { value: 0, label: own },
                ...lineWeightList.map((weight, i) => ({
                  value: i + 1,
                  label: `${(weight / 100).toFixed(2)} ${shownName('mm')}`,
                })),
              ]}
              onChange={(lineweight) => change({ lineweight })}
            />,
          )}
          {field(
            'linetype',
            <OptionsField
              id="pen-linetype"
              value={shown.linetype}
              options={[
                { value: OWN_LINE_TYPE, label: own },
                ...penLineTypes.map((label, i) => ({ value: i + 1, label })),
              ]}
              onChange={(linetype) => change({ linetype })}
            />,
          )}
          {field(
            'end_style',
            <OptionsField
              id="pen-end_style"
              value={shown.end_style}
              options={Object.entries(endStyles).map(([name, value]) => ({
                value,
                label: text(`noun.print.end.${name}`),
              }))}
              onChange={(end_style) => change({ end_style })}
            />,
          )}
          {field(
            'join_style',
            <OptionsField
              id="pen-join_style"
              value={shown.join_style}
              options={Object.entries(joinStyles).map(([name, value]) => ({
                value,
                label: text(`noun.print.join.${name}`),
              }))}
              onChange={(join_style) => change({ join_style })}
            />,
          )}
          {penNumbers.map(([key, max]) =>
            field(
              key,
              <WholeNumberField
                id={`pen-${key}`}
                value={shown[key]}
                field={{ min: 0, max, unit: shown[key] === 0 ? text('noun.print.pen.auto') : undefined }}
                onChange={(number) => change({ [key]: number })}
              />,
            ),
          )}
          {field(
            'description',
            <Input
              id="pen-description"
              size="small"
              value={shown.description}
              maxLength={255}
              onChange={(event) => change({ description: event.target.value })}
            />,
          )}
        </div>
      </div>
    </DialogFrame>
  )
}
