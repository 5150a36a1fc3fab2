import { Button, Input } from 'antd'
import { useState } from 'react'
import { useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/DialogHost.tsx'
import { DraggablePanel } from '../kit/DraggablePanel.tsx'
import type { BlockTextsInputs } from './blockTextsUI.ts'

/** Every change shows in the drawing at once; Enter or the button keeps it, Esc gives it up. */
export default function BlockTextsPanel({ dialog, annotations, answer }: DialogContentProps<BlockTextsInputs>) {
  const text = useText()
  const [texts, setTexts] = useState(annotations)
  const change = (index: number, format: string) => {
    const next = texts.with(index, { ...texts[index], format })
    setTexts(next)
    answer(next, 'apply')
  }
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
          event.preventDefault()
          answer(texts, 'confirm')
        }}
        onKeyDown={(event) => event.key === 'Escape' && dialog.close()}
        style={{ display: 'grid', gridTemplateColumns: 'auto 1fr', gap: 6, alignItems: 'center' }}
      >
        {texts.map((record, index) => {
          const label = record.name || text('noun.property.textContent')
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
        <Button size="small" type="primary" htmlType="submit" style={{ gridColumn: 2, justifySelf: 'end' }}>
          {text('noun.dialog.confirm')}
        </Button>
      </form>
    </DraggablePanel>
  )
}
