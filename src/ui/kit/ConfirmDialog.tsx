/*
 * Asks a question or shows a message in a DialogFrame, with a cancel and a confirm button unless
 * the caller brings a footer. Inputs not used here, the dialog among them, go on to the frame
 * unchanged.
 */
import type { DialogContentProps } from './DialogHost.tsx'
import { DialogFrame, type DialogFrameProps } from './DialogFrame.tsx'

interface Inputs extends Omit<DialogFrameProps, 'dialog' | 'header' | 'children'> {
  title?: string
  subtitle?: string
  message?: string
  confirmButtonText?: string
  cancelButtonText?: string
}

export default function ConfirmDialog(props: DialogContentProps<Inputs>) {
  const { title = 'Velmora CAD', subtitle, message, confirmButtonText, cancelButtonText, footer, ...frame } = props
  // A given footer replaces both buttons, and the two button texts then have no effect.
  const buttons = footer ?? [
    { mode: 'cancel', intlId: cancelButtonText ?? 'noun.dialog.cancel' },
    { mode: 'confirm', intlId: confirmButtonText ?? 'noun.dialog.confirm' },
  ]
  return (
    <DialogFrame {...frame} header={{ title }} footer={buttons}>
      {subtitle && <strong>{subtitle}</strong>}
      <p>{message}</p>
    </DialogFrame>
  )
}
