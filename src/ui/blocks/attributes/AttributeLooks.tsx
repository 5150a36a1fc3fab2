/*
 * Edits the look of several texts, one at a time, and reports each edit while the dialog is still
 * open. The state is the whole list of records and the index of the one shown. `lookOf` turns that
 * record into field values, and `withLook` puts a change into a copy of it. The new list is then
 * stored and emitted as `change`, and the same list is the value of the dialog.
 */
import { Checkbox, Select } from 'antd'
import { useState } from 'react'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { alignmentOptions } from '#database/entities/text/alignments.ts'
import { AngleField, LengthField, PlainNumberField } from '../../fields/NumberFields.tsx'
import { useEditor, useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import '../blocks.css'
import { type AttributeLook, lookOf, withLook } from './attributeLook.ts'

/**
 * What the opener hands over. The array and its records are never written to: changes go into
 * copies, so the opener's own list stays as it was.
 */
interface Inputs {
  /**
   * Needs at least one record, since the look of the first is read when no other is found. Length
   * and order are kept in what is emitted, so a listener can match the records by position.
   */
  annotations: readonly ObjectAttrs[]
  /** The one that is shown first. */
  targetAnnoName?: string
}

/**
 * Merges into the shared interface for the type checker only and does nothing at run time. The key
 * is the one under which the panel is registered.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    attributeLooks: Inputs
  }
}

/** How the texts of a block look. Each change is told at once, as the whole list. */
export default function AttributeLooks({ dialog, annotations, targetAnnoName }: DialogContentProps<Inputs>) {
  const text = useText()
  // Without an editor the list is empty, and the style field has nothing to offer.
  const styles = useEditor()?.drawing.textStyles ?? []
  // Only the beginning of the state: another `annotations` prop on a later render does not replace
  // what was edited here.
  const [records, setRecords] = useState(annotations)
  // `findIndex` gives -1 when no record has the name, and `Math.max` turns that into 0. With names
  // a, b, c the target "c" opens at 2 and "x" at 0. Of equal names the first is taken.
  const [index, setIndex] = useState(() =>
    Math.max(
      0,
      annotations.findIndex(({ name }) => name === targetAnnoName),
    ),
  )
  // Derived on each render and not kept as state, so it follows both another index and an edited
  // record.
  const look = lookOf(records[index])
  // Takes only the fields that differ. `withLook` leaves the others as written, so a height of
  // "5mm" survives a change of the width factor.
  const change = (changes: Partial<AttributeLook>) => {
    // `with` copies the array and swaps one position; the other records stay the same objects.
    const next = records.with(index, withLook(records[index], changes))
    setRecords(next)
    // Sends `next` because `records` still holds the old list until the next render.
    dialog.emit('change', next)
  }
  // The key is limited to the boolean fields of a look, so the checkbox state can go into the
  // change unconverted.
  const check = (key: 'backwards' | 'upsideDown' | 'isVisible', message: string) => (
    <Checkbox checked={look[key]} onChange={({ target }) => change({ [key]: target.checked })}>
      {text(message)}
    </Checkbox>
  )
  // The name field selects by position, because names may repeat or be empty; an empty one is
  // labelled by its format. Height and width factor must be above zero to be taken, while the
  // angles pass unchecked, zero and negative ones included.
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'attribute.looks' }}
      footer={['confirm']}
      width={340}
      mask={false}
      value={records}
    >
      <div className="param-fields block-fields">
        <div>
          <label htmlFor="look-name">{text('word.name')}</label>
          <Select<number>
            id="look-name"
            size="small"
            value={index}
            options={records.map(({ name, format }, value) => ({ value, label: name || format }))}
            onChange={setIndex}
          />
        </div>
        <div>
          <label htmlFor="look-size">{text('noun.property.textHeight')}</label>
          <LengthField
            id="look-size"
            value={look.fontSize}
            onChange={(fontSize) => fontSize > 0 && change({ fontSize })}
          />
        </div>
        <div>
          <label htmlFor="look-style">{text('attribute.style')}</label>
          <Select<string>
            id="look-style"
            size="small"
            value={look.textStyleId}
            options={styles.map(({ selId, attrs }) => ({ value: selId, label: attrs.name }))}
            onChange={(textStyleId) => change({ textStyleId })}
          />
        </div>
        <div>
          <label htmlFor="look-alignment">{text('noun.property.textAlignment')}</label>
          <Select<string>
            id="look-alignment"
            size="small"
            value={look.alignment}
            options={alignmentOptions.map(({ value, labelIntlId }) => ({ value, label: text(labelIntlId) }))}
            onChange={(alignment) => change({ alignment })}
          />
        </div>
        <div>
          <label htmlFor="look-direction">{text('cmd.insertBlock.rotate')}</label>
          <AngleField id="look-direction" value={look.direction} onChange={(direction) => change({ direction })} />
        </div>
        <div>
          <label htmlFor="look-oblique">{text('attribute.oblique')}</label>
          <AngleField id="look-oblique" value={look.oblique} onChange={(oblique) => change({ oblique })} />
        </div>
        <div>
          <label htmlFor="look-width">{text('noun.property.widthFactor')}</label>
          <PlainNumberField
            id="look-width"
            value={look.widthFactor}
            onChange={(widthFactor) => widthFactor > 0 && change({ widthFactor })}
          />
        </div>
        <div>
          <span>{text('attribute.more')}</span>
          <span>
            {check('isVisible', 'attribute.visible')}
            {check('backwards', 'attribute.backwards')}
            {check('upsideDown', 'attribute.upsideDown')}
          </span>
        </div>
      </div>
    </DialogFrame>
  )
}
