/*
 * Edits a tolerance frame as rows of signs, values and datums, with optional texts above and below
 * it. `frameOf` turns the parameters into the rows held in state, and a change in a field goes up
 * through the row callbacks to `change`. That stores the new frame and emits it at once as a
 * 'change' event of the dialog, written back into parameters by way of the frame text. New
 * parameters from outside come in through `handle.update`, which replaces the state without
 * emitting anything. The column for a second tolerance is worked out while rendering, from the
 * checkbox and from what the rows hold.
 */
import { Checkbox, Input, Select } from 'antd'
import { type KeyboardEvent, useEffect, useMemo, useState } from 'react'
import type { ParamField } from '#common/program/paramFields.ts'
import { paramsOfText, textOf, type ToleranceParams } from '#commands/symbols/tolerance/toleranceText.ts'
import { DbFontStore } from '#database/entities/text/fontStore.ts'
import { useEditor, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import type { ParamPanelInputs } from '../kit/dialogs/ParamPanel.tsx'
import { GlyphPicture } from '../textEditor/GlyphPicture.tsx'
import {
  type Datum,
  type GBDataItem,
  getGbText,
  hasDatums,
  itemsOf,
  parseToleranceText,
  setSymbol,
  type Tolerance,
  withEmptyRow,
  withSecond,
} from './frameText.ts'
import '../textEditor/textEditor.css'
import './tolerance.css'

/**
 * The letter is what a frame stores, so it serves as the value of the option too. An empty message
 * leaves the option with its picture alone.
 */
interface Sign {
  letter: string
  /** Message identifier. */
  message: string
}

/**
 * Spreads the string into characters: 'no' gives the letters n and o with the messages
 * `tolerance.sign.n` and `tolerance.sign.o`. A letter added below therefore needs a text under
 * such a key.
 */
const modifiers = (letters: string): Sign[] =>
  [...letters].map((letter) => ({ letter, message: `tolerance.sign.${letter}` }))
const heads = modifiers('no')
const tails = modifiers('mlspq')
/**
 * Datums offer fewer signs than values do: p and q are left out.
 */
const datumTails = modifiers('mls')

/** Those of the command, which writes them as frames store them. */
const characteristicsOf = (fields: readonly ParamField[]): Sign[] =>
  (fields.find(({ field }) => field === 'sign')?.options ?? []).map(({ value, message = '' }) => ({
    letter: parseToleranceText(String(value)).head,
    message,
  }))

/**
 * An empty `value` stands for no sign, and picking the first option reports the empty string
 * through `onChange`.
 */
interface SignProps {
  label: string
  signs: readonly Sign[]
  value: string
  disabled?: boolean
  onChange(sign: string): void
}

/** A list of signs, as the drawing shows them. */
function SignField({ label, signs, value, disabled, onChange }: SignProps) {
  const text = useText()
  const fonts = (useEditor()?.drawing.fontStore as DbFontStore | undefined) ?? DbFontStore.getInstance()
  const picture = (letter: string) => <GlyphPicture fonts={fonts} family="gdt" letter={letter} />
  // What frames from elsewhere have stays in the list.
  const isKnown = !value || signs.some(({ letter }) => letter === value)
  // An unlisted sign is appended without a message. It stays on offer just as long as it is the
  // value, because the list is built anew in each render.
  const known = isKnown ? signs : [...signs, { letter: value, message: '' }]
  return (
    <Select<string>
      size="small"
      aria-label={label}
      className="tolerance-sign"
      popupMatchSelectWidth={false}
      disabled={disabled}
      value={value}
      labelRender={({ value: sign }) => (sign ? picture(String(sign)) : null)}
      options={[
        { value: '', label: text('tolerance.none') },
        ...known.map(({ letter, message }) => ({
          value: letter,
          label: (
            <span className="tolerance-option">
              {picture(letter)}
              {message && text(message)}
            </span>
          ),
        })),
      ]}
      onChange={onChange}
    />
  )
}

/** A value between its signs. */
function ToleranceFields({
  label,
  value: { head, text: value, tail },
  onChange,
}: {
  /**
   * Turns a message identifier into a label that also carries the row number, so that equal fields
   * of different rows can be told apart.
   */
  label(id: string): string
  value: Tolerance
  /**
   * Gets the changed part alone, such as `{ tail: 'm' }`; the caller merges it into the rest of
   * the value.
   */
  onChange(changes: Partial<Tolerance>): void
}) {
  return (
    <>
      <SignField
        label={label('tolerance.before')}
        signs={heads}
        value={head}
        onChange={(next) => onChange({ head: next })}
      />
      <Input
        size="small"
        aria-label={label('noun.tolerance.value')}
        value={value}
        onChange={(event) => onChange({ text: event.target.value })}
      />
      <SignField
        label={label('tolerance.behind')}
        signs={tails}
        value={tail}
        onChange={(next) => onChange({ tail: next })}
      />
    </>
  )
}

interface RowProps {
  item: GBDataItem
  characteristics: readonly Sign[]
  number: number
  onChange(item: GBDataItem): void
  /**
   * Separate from `onChange` because a sign can affect more than its own cell: `setSymbol` needs
   * all rows, removes a row whose sign is cleared, and empties the datums for forms that take
   * none.
   */
  onSymbol(symbol: string): void
}

function ToleranceRow({ item, characteristics, number, onChange, onSymbol }: RowProps) {
  const text = useText()
  const label = (id: string) => `${text(id)} ${number}`
  const { toleranceHead, tolerance, toleranceTail, second } = item
  // Replaces one datum in a copy of the item. Mapping keeps the length at three, which is what the
  // cast relies on, and spreading the old datum keeps a `datumHead`, for which the row has no
  // field.
  const setDatum = (at: number, changes: Partial<Datum>) =>
    onChange({
      ...item,
      datums: item.datums.map((datum, i) => (i === at ? { ...datum, ...changes } : datum)) as GBDataItem['datums'],
    })
  return (
    <>
      <SignField label={label('noun.tolerance.sign')} signs={characteristics} value={item.symbol} onChange={onSymbol} />
      <ToleranceFields
        label={label}
        value={{ head: toleranceHead, text: tolerance, tail: toleranceTail }}
        onChange={({ head = toleranceHead, text: value = tolerance, tail = toleranceTail }) =>
          onChange({ ...item, toleranceHead: head, tolerance: value, toleranceTail: tail })
        }
      />
      {second && (
        <ToleranceFields
          label={(id) => `${label(id)}, 2`}
          value={second}
          onChange={(changes) => onChange({ ...item, second: { ...second, ...changes } })}
        />
      )}
      {item.datums.map(({ datum, datumTail }, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: there are always three
        <span key={i} className="tolerance-datum">
          <Input
            size="small"
            aria-label={`${label('tolerance.datum')}.${i + 1}`}
            disabled={!hasDatums(item.symbol)}
            value={datum}
            onChange={(event) => setDatum(i, { datum: event.target.value })}
          />
          <SignField
            label={`${label('tolerance.behindDatum')}.${i + 1}`}
            signs={datumTails}
            disabled={!hasDatums(item.symbol)}
            value={datumTail}
            onChange={(next) => setDatum(i, { datumTail: next })}
          />
        </span>
      ))}
    </>
  )
}

/**
 * Goes through the text, so parameters and frame text are read by the same parser. `params` is
 * spread last and overrides the empty defaults. The two outer texts default to '' so that their
 * inputs have a string from the start. `itemsOf` adds an empty row at the end, so there is at
 * least one row even for an empty frame.
 */
const frameOf = ({ topText = '', bottomText = '', ...params }: Partial<ToleranceParams>) => ({
  items: itemsOf(textOf({ sign: '', value: '', first: '', second: '', third: '', topText, bottomText, ...params })),
  topText,
  bottomText,
})

/** Enter and Esc lead back to the drawing, which shows every change already. */
function leave(event: KeyboardEvent) {
  const { key, target, nativeEvent } = event
  const element = target as HTMLElement
  // While an input method is composing, Enter and Esc belong to it and must not end the editing.
  if ((key !== 'Enter' && key !== 'Escape') || nativeEvent.isComposing) return
  // An open list of signs uses these keys itself, to choose or to close.
  if (element.getAttribute('aria-expanded') === 'true') return
  // Handlers further up do not get the key, so it does no more than take the focus from the field.
  event.stopPropagation()
  element.blur()
}

/** The rows of a tolerance frame, and the texts above and below it. Plain frames have none of these. */
export default function TolerancePanel({
  dialog,
  title,
  fields,
  params = {},
  handle,
}: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  // The initial parameters are read on the first render alone; later ones arrive through
  // `handle.update` below.
  const [frame, setFrame] = useState(() => frameOf(params))
  useEffect(() => {
    // An update without parameters leaves the frame as it is.
    if (handle) handle.update = ({ params: next }) => next && setFrame(frameOf(next))
  }, [handle])

  // Kept apart from the frame because an empty second tolerance leaves no trace in the text. When
  // the box has just been ticked and the same text comes back through `handle.update`, the rows
  // hold no second value, and this state alone keeps the column open.
  const [isTwice, setIsTwice] = useState(() => frame.items.some(({ second }) => second))
  // A second value that arrives from outside opens the column even if the box was not ticked.
  // Afterwards either all rows have a `second` or none has, which is why the markup below asks
  // `items[0]` on behalf of all of them.
  const items = withSecond(frame.items, isTwice || frame.items.some(({ second }) => second))
  // Computes the next frame once and uses it for both the state and the event, since `frame` still
  // holds the old values until the next render.
  const change = (changes: Partial<typeof frame>) => {
    const next = { ...frame, ...changes }
    setFrame(next)
    const { items, topText, bottomText } = next
    // `rows` is named as undefined first, so the key is present in the event even when
    // `paramsOfText` gives no rows. Empty cells and the empty last row do not reach the
    // parameters, as `getGbText` drops them.
    dialog.emit('change', { rows: undefined, ...paramsOfText(getGbText(items)), topText, bottomText })
  }
  const characteristics = useMemo(() => characteristicsOf(fields), [fields])
  // Gives fields only to those outer texts that the command itself has, in this fixed order.
  const around = (['topText', 'bottomText'] as const).filter((name) => fields.some(({ field }) => field === name))

  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={552} saveOptions="commandPanel">
      <div className={`tolerance-rows ${items[0].second ? 'twice' : ''}`} role="presentation" onKeyDown={leave}>
        <span>{text('noun.tolerance.sign')}</span>
        <span className="tolerance-value">{text('noun.tolerance.value')}</span>
        {items[0].second && <span className="tolerance-value">{text('tolerance.second')}</span>}
        {['first', 'second', 'third'].map((which) => (
          <span key={which}>{text(`noun.tolerance.${which}`)}</span>
        ))}
        {items.map((item, i) => (
          <ToleranceRow
            // biome-ignore lint/suspicious/noArrayIndexKey: rows have no names
            key={i}
            item={item}
            characteristics={characteristics}
            number={i + 1}
            onSymbol={(symbol) => change({ items: setSymbol(items, symbol, i) })}
            onChange={(next) => change({ items: withEmptyRow(items.map((other, at) => (at === i ? next : other))) })}
          />
        ))}
      </div>
      <Checkbox
        className="tolerance-twice"
        checked={items[0].second !== undefined}
        onChange={({ target: { checked } }) => {
          setIsTwice(checked)
          // Unticking removes the second values from the rows as well. With `isTwice` alone set to
          // false, values still in the frame would keep the column open and the box ticked.
          change({ items: withSecond(items, checked) })
        }}
      >
        {text('tolerance.second')}
      </Checkbox>
      {around.length > 0 && (
        <div className="param-fields tolerance-around" role="presentation" onKeyDown={leave}>
          {around.map((name) => (
            <div key={name}>
              <label htmlFor={`tolerance-${name}`}>{text(`noun.tolerance.${name}`)}</label>
              <Input
                id={`tolerance-${name}`}
                size="small"
                value={frame[name]}
                onChange={(event) => change({ [name]: event.target.value })}
              />
            </div>
          ))}
        </div>
      )}
    </DraggablePanel>
  )
}
