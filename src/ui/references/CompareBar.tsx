/*
 * Explains the colours of a running comparison and lets the user settle which version stays. The
 * state lives in the comparison object of the app: the panel reads the counts and the checkbox
 * from it and sends stages back through stageHandle. Unmounting the panel sends 'discard'.
 */
import { Button, Checkbox } from 'antd'
import { useEffect } from 'react'
import { type CompareStage, comparisonOf } from '#editor/app/comparisonApp.ts'
import { attempt } from '../kit/state/attempt.ts'
import { useEventCount, usePage, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { DifferenceLegend } from '../versions/DifferenceLegend.tsx'
import './references.css'

/** While a referenced drawing is compared with another version: what the colours mean, and which version stays. */
export default function CompareBar({ dialog }: DialogContentProps) {
  const text = useText()
  const { app } = usePage()
  const comparison = comparisonOf(app)
  // The comparison changes outside React's state, so its event has to cause the render; otherwise
  // the counts and the check mark would go stale.
  useEventCount(comparison.changed)
  const { differences } = comparison
  // Whoever closes it keeps what he had.
  useEffect(() => () => void comparison.stageHandle('discard'), [comparison])
  // The stage is awaited before the dialog closes, because closing unmounts the panel and its
  // cleanup sends 'discard'; a 'save' has to be through by then.
  const choose = async (stage: CompareStage) => {
    await attempt(() => comparison.stageHandle(stage))
    dialog.close()
  }
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('noun.externalReference.comparison')}
      left={document.documentElement.clientWidth / 2 - 180}
      top={96}
      width={360}
    >
      <DifferenceLegend
        shown={text('noun.externalReference.only.shown', { count: differences?.shown ?? 0 })}
        other={text('noun.externalReference.only.other', { count: differences?.other ?? 0 })}
      />
      <Checkbox checked={comparison.onlyXref} onChange={() => void comparison.stageHandle('onlyXref')}>
        {text('noun.externalReference.onlyReferences')}
      </Checkbox>
      <footer className="reference-buttons">
        <Button onClick={() => void choose('discard')}>{text('noun.externalReference.keep')}</Button>
        <Button type="primary" onClick={() => void choose('save')}>
          {text('noun.externalReference.use')}
        </Button>
      </footer>
    </DraggablePanel>
  )
}
