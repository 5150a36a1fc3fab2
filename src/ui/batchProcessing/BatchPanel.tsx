/*
 * Shows the steps of batch processing with what was chosen for each. The panel decides nothing
 * itself: a button emits 'change' with its step, and whoever holds the handle sends back the new
 * state through update.
 */
import { Button } from 'antd'
import { useEffect, useState } from 'react'
import { useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import './batchPanel.css'
import { type BatchChoice, batchSteps } from './steps.ts'

interface Inputs {
  /**
   * Filled in by the panel after it is mounted, so it is absent before that.
   */
  handle?: { update?(choice: BatchChoice): void }
}

/** The six choices, each made in the drawing. */
export default function BatchPanel({ dialog, handle }: DialogContentProps<Inputs>) {
  const text = useText()
  // An update replaces this state as a whole; a caller has to pass the earlier choices along with
  // the new one.
  const [{ asked, chosen }, setChoice] = useState<BatchChoice>({ chosen: {} })
  useEffect(() => {
    if (handle) handle.update = setChoice
  }, [handle])
  // A step whose key is in chosen but whose text is empty reads as chosen; one without a key reads
  // as open.
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('cmd.filesBatchProcessing')}
      left={48}
      top={100}
      width={372}
      saveOptions="commandPanel"
    >
      <ul className="batch-steps">
        {batchSteps.map(([step, name]) => (
          <li key={step}>
            <span>{text(name)}</span>
            <output>{chosen[step] || text(`cmd.filesBatchProcessing.${step in chosen ? 'chosen' : 'open'}`)}</output>
            <Button
              size="small"
              type={asked === step ? 'primary' : 'default'}
              aria-pressed={asked === step}
              aria-label={`${text('cmd.filesBatchProcessing.select')}: ${text(name)}`}
              // The next key belongs to the drawing.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => dialog.emit('change', step)}
            >
              {text('cmd.filesBatchProcessing.select')}
            </Button>
          </li>
        ))}
      </ul>
      <p className="batch-note">{text('cmd.filesBatchProcessing.note')}</p>
    </DraggablePanel>
  )
}
