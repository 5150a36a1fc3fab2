/*
 * Collects the name, the beginning value and the look of a new attribute in one form state and
 * turns it into a record on confirm. `newForm` fills the state from the drawing, each field writes
 * back through `change`, and `confirm` runs `attributeRecord` over the result. The record travels
 * in the mutable `answer` object, which the frame holds as its value from the first render on. A
 * name that is empty once trimmed makes `confirm` return false and shows the error until the next
 * change.
 */
import { AutoComplete, Checkbox, Input, Select } from 'antd'
import { useRef, useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { SYSTEM_MARKS } from '#database/entities/annotation/systemMarks.ts'
import type { Alignment } from '#database/entities/text/delta.ts'
import ColorField from '../../fields/ColorField.tsx'
import { LengthField } from '../../fields/NumberFields.tsx'
import { useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import '../blocks.css'
import { type AttributeForm, attributeRecord, newForm, valueOfName } from './newAttribute.ts'

/**
 * The first of a pair is stored in the form, the second completes a message key: `start` is kept
 * as the alignment and labelled by `attribute.left`.
 */
const alignments: [Alignment, string][] = [
  ['start', 'left'],
  ['middle', 'middle'],
  ['end', 'right'],
]

/** A new attribute of the block that is edited: its name, the value that insertions begin with, and its look. */
export default function AttributeDialog({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  // Passed as a function so that the defaults are worked out for the first render only. Later
  // renders keep what was entered.
  const [form, setForm] = useState(() => newForm(drawing))
  // Set by `confirm` and not while typing, so a fresh form opens with an empty name and no error.
  const [isUnnamed, setUnnamed] = useState(false)
  // One object for the life of the dialog. It has to be mutated, not replaced, because the frame
  // was given this very reference; writing to it causes no render.
  const answer = useRef<Record<string, unknown>>({}).current
  // Merges into the form of the current render. Fields that change together belong in one call, as
  // name and format do below: a second call in the same event would start from the old form and
  // undo the first.
  const change = (changes: Partial<AttributeForm>) => {
    setForm({ ...form, ...changes })
    setUnnamed(false)
  }
  // Returns whether the record may be handed on. A name of two spaces is trimmed to nothing, so
  // the error shows and the result is false; " Room " is stored as "Room" and gives true.
  const confirm = (): boolean => {
    const annotation = attributeRecord(form)
    setUnnamed(!annotation.name)
    answer.annotation = annotation
    return Boolean(annotation.name)
  }
  // The list lies over the next field, so it shows only what may still be meant.
  const typed = form.name.trim().toLowerCase()
  // `typed` is in lower case, and so is the label it is sought in, which holds the translated text
  // too. Typing "Scale" leaves out a mark named `scale`, as it is already complete. With nothing
  // typed the whole list is offered, because every label includes the empty text.
  const marks = SYSTEM_MARKS.map(({ name, intlId }) => ({ value: name, label: `${name} – ${text(intlId)}` })).filter(
    ({ value, label }) => value !== typed && label.toLowerCase().includes(typed),
  )
  // Buttons other than confirm pass without touching the answer. A new name also sets the value
  // anew: "drawing" brings the drawing's name, "standard" brings "GB", and other names empty it. A
  // height that is not above zero is dropped, so the form keeps the last usable one.
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'attribute.new' }}
      footer={['cancel', 'confirm']}
      width={360}
      value={answer}
      clickEvent={(mode) => mode !== 'confirm' || confirm()}
    >
      <div className="param-fields block-fields">
        <div>
          <label htmlFor="attribute-name">{text('word.name')}</label>
          <AutoComplete
            id="attribute-name"
            data-focus
            value={form.name}
            status={isUnnamed ? 'error' : undefined}
            options={marks}
            onChange={(name: string) => change({ name, format: valueOfName(name, drawing.attrs.name) })}
          />
        </div>
        <div>
          <label htmlFor="attribute-value">{text('attribute.value')}</label>
          <Input
            id="attribute-value"
            size="small"
            value={form.format}
            onChange={({ target }) => change({ format: target.value })}
          />
        </div>
        <div>
          <label htmlFor="attribute-size">{text('noun.property.textHeight')}</label>
          <LengthField
            id="attribute-size"
            value={form.fontSize}
            onChange={(fontSize) => fontSize > 0 && change({ fontSize })}
          />
        </div>
        <div>
          <label htmlFor="attribute-style">{text('attribute.style')}</label>
          <Select<string>
            id="attribute-style"
            size="small"
            value={form.textStyleId}
            options={drawing.textStyles.map(({ selId, attrs }) => ({ value: selId, label: attrs.name }))}
            onChange={(textStyleId) => change({ textStyleId })}
          />
        </div>
        <div>
          <label htmlFor="attribute-alignment">{text('noun.property.textAlignment')}</label>
          <Select<Alignment>
            id="attribute-alignment"
            size="small"
            value={form.alignment}
            options={alignments.map(([value, column]) => ({ value, label: text(`attribute.${column}`) }))}
            onChange={(alignment) => change({ alignment })}
          />
        </div>
        <div>
          <label htmlFor="attribute-color">{text('cmd.comment.color')}</label>
          <ColorField id="attribute-color" value={form.color} onChange={(color: string) => change({ color })} />
        </div>
        <div>
          <span>{text('attribute.more')}</span>
          <span>
            <Checkbox checked={form.isVisible} onChange={({ target }) => change({ isVisible: target.checked })}>
              {text('attribute.visible')}
            </Checkbox>
            <Checkbox checked={form.lockPosition} onChange={({ target }) => change({ lockPosition: target.checked })}>
              {text('attribute.locked')}
            </Checkbox>
          </span>
        </div>
      </div>
      {isUnnamed && (
        <div className="name-wrong" role="alert">
          {text('noun.blockAnnoCreator.nonEmptyError')}
        </div>
      )}
    </DialogFrame>
  )
}
