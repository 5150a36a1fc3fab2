/*
 * Shows measured values as a list of labels and values in a draggable panel. Numbers are written
 * in the drawing's linear units, while other values appear as they are. The first content comes
 * from the inputs, later content through the handle.
 */
import { useEffect, useState } from 'react'
import type { InfoRow } from '#commands/measure/displayInfo.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import './measure.css'

interface Shown {
  /** Message identifier. */
  title: string
  rows: readonly InfoRow[]
}
interface MeasurePanelInputs extends Shown {
  drawing: DbDrawing
  /**
   * Supplied by whoever opens the panel; the panel itself puts update into it.
   */
  handle?: { update?(shown: Shown): void }
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    measurePanel: MeasurePanelInputs
  }
}

/** What was measured, to be read and copied while one goes on. */
export default function MeasurePanel({ dialog, drawing, handle, ...first }: DialogContentProps<MeasurePanelInputs>) {
  const text = useText()
  // The inputs only set the initial state, so new content must come through handle.update, which
  // replaces title and rows together.
  const [{ title, rows }, show] = useState<Shown>(first)
  useEffect(() => {
    // Runs after the first render, so update is absent until then.
    if (handle) handle.update = (next) => show(next)
  }, [handle])
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={220} saveOptions="measurePanel">
      <dl className="measured">
        {rows.map(({ key, label, value }) => (
          <div key={key}>
            <dt>{label}</dt>
            <dd>{typeof value === 'number' ? drawing.getLinearUnitStr(value) : value}</dd>
          </div>
        ))}
      </dl>
    </DraggablePanel>
  )
}
