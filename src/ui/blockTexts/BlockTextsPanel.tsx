/*
 * Edits a list of texts in a small floating form, one input per record. Its state starts from the
 * given annotations, and each edit replaces the list and sends it whole with 'apply', so the
 * drawing follows the typing. Submitting sends the current list with 'confirm'. Escape closes the
 * dialog instead, and BlockTextsUI turns the 'closed' event into a 'cancel'.
 */
import { Button, Input } from 'antd'
import { useState } from 'react'
import { shownName } from '#common/storedNames.ts'
import { useKit, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import type { BlockTextsInputs } from './blockTextsUI.ts'

/** Every change shows in the drawing at once; Enter or the button keeps it, Esc gives it up. */
export default function BlockTextsPanel({ dialog, annotations, answer }: DialogContentProps<BlockTextsInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const [texts, setTexts] = useState(annotations)
  const change = (index: number, format: string) => {
    // with() copies the array and the spread copies the record, so the given annotations are never
    // changed. The same new list goes to state and to answer, as texts still holds the old one in
    // this render.
    const next = texts.with(index, { ...texts[index], format })
    setTexts(next)
    answer(next, 'apply')
  }
  // Those that the block only fills in look as it has them.
  const own = texts.filter(({ isFilledIn }) => !isFilledIn)
  const showLooks = () =>
    dialogs.showDialog('attributeLooks', { annotations: own }, (event, records?: typeof texts) => {
      if (event !== 'change' || !records) return
      // The looks dialog got only part of the list. Merging by id keeps the order and leaves
      // records that it did not return as they were.
      const next = texts.map((record) => records.find(({ id }) => id === record.id) ?? record)
      setTexts(next)
      answer(next, 'apply')
    })
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('cmd.updateAnnotation')}
      left={16}
      top={60}
      width={320}
      saveOptions={{ key: 'blockTexts', position: true }}
    >
      <form
        onSubmit={(event) => {
          // Stops the browser's own form submission, which would reload the page.
          event.preventDefault()
          answer(texts, 'confirm')
        }}
        onKeyDown={(event) => event.key === 'Escape' && dialog.close()}
        style={{ display: 'grid', gridTemplateColumns: 'auto 1fr', gap: 6, alignItems: 'center' }}
      >
        {texts.map((record, index) => {
          const label = shownName(record.name) || text('noun.property.textContent')
          return (
            <label key={record.id} style={{ display: 'contents' }}>
              <span>{label}</span>
              <Input
                size="small"
                autoFocus={index === 0}
                onFocus={(event) => event.target.select()}
                value={record.format}
                onChange={(event) => change(index, event.target.value)}
              />
            </label>
          )
        })}
        <span style={{ gridColumn: 2, justifySelf: 'end' }}>
          {own.length > 0 && (
            <Button size="small" type="text" onClick={showLooks}>
              {text('attribute.looks')}
            </Button>
          )}
          <Button size="small" type="primary" htmlType="submit">
            {text('noun.dialog.confirm')}
          </Button>
        </span>
      </form>
    </DraggablePanel>
  )
}
