/*
 * Asks whether lost block definitions should come back and, on confirmation, commits the recorded
 * patches it was given and draws again. The patches are collected before the dialog opens.
 */
import type { Patch } from '#database/core/drawing/history.ts'
import { usePage, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { fixLostExtractByUndoOperation } from './lostDefinitions.ts'

/** Offers to bring back block definitions without which parts of the drawing can't be shown. */
export default function RenderErrorDialog({ dialog, patches }: DialogContentProps<{ patches: Patch[] }>) {
  const text = useText()
  const { app } = usePage()
  return (
    <DialogFrame
      dialog={dialog}
      name="render-error"
      header={{ titleIntlId: 'noun.externalReference.error' }}
      footer={['cancel', 'confirm']}
      width={360}
      mask={false}
      closeOnPressEscape={false}
      clickEvent={async (mode) => {
        const { editor } = app
        if (mode !== 'confirm' || !editor) return
        // The redraw has to wait for the definitions, or the blocks would still be missing. If the
        // repair fails, the redraw is skipped.
        await fixLostExtractByUndoOperation(patches, editor.drawing, editor.drawingView)
        editor.drawing.rerender()
      }}
    >
      {text('noun.drawingRenderError')}
    </DialogFrame>
  )
}
