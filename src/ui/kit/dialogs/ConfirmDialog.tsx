/*
 * Asks a question with a cancel and a confirm button, and leaves opening, closing and reporting
 * the answer to DialogFrame, which gets the dialog and every input not used here.
 */
import type { DialogContentProps } from './DialogHost.tsx'
import { DialogFrame, type DialogFrameProps } from './DialogFrame.tsx'
import { Message } from './Message.tsx'

interface Inputs extends Omit<DialogFrameProps, 'dialog' | 'header' | 'children'> {
  title?: string
  subtitle?: string
  message?: string
  icon?: string
  confirmButtonText?: string
  cancelButtonText?: string
}

export default function ConfirmDialog(props: DialogContentProps<Inputs>) {
  const {
    title = 'Velmora CAD',
    subtitle,
    message,
    icon,
    confirmButtonText,
    cancelButtonText,
    footer,
    ...frame
  } = props
  // A footer from the caller replaces both buttons, and the two button texts then have no effect.
  // Even false counts as given.
  const buttons = footer ?? [
    { mode: 'cancel', intlId: cancelButtonText ?? 'noun.dialog.cancel' },
    { mode: 'confirm', intlId: confirmButtonText ?? 'noun.dialog.confirm' },
  ]
  return (
    <DialogFrame {...frame} header={{ title }} footer={buttons}>
      <Message icon={icon} unasked={frame.unasked}>
        {subtitle && <strong>{subtitle}</strong>}
        <p>{message}</p>
      </Message>
    </DialogFrame>
  )
}
