import type { DialogContentProps } from './DialogHost.tsx'
import { DialogFrame, type DialogFrameProps } from './DialogFrame.tsx'
import { MessageIcon } from './MessageIcon.tsx'

interface Inputs extends Omit<DialogFrameProps, 'dialog' | 'header' | 'children'> {
  title?: string
  subtitle?: string
  message?: string
  icon?: string
  confirmButtonText?: string
  cancelButtonText?: string
}

/** The next Enter of somebody who was typing is no answer. */
const atText = { ref: (text: HTMLDivElement | null) => text?.focus(), tabIndex: -1, 'data-focus': true }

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
  const buttons = footer ?? [
    { mode: 'cancel', intlId: cancelButtonText ?? 'noun.dialog.cancel' },
    { mode: 'confirm', intlId: confirmButtonText ?? 'noun.dialog.confirm' },
  ]
  return (
    <DialogFrame {...frame} header={{ title }} footer={buttons}>
      <div className="message-dialog" style={{ outline: 'none' }} {...(frame.unasked && atText)}>
        {icon && <MessageIcon name={icon} />}
        <div>
          {subtitle && <strong>{subtitle}</strong>}
          <p>{message}</p>
        </div>
      </div>
    </DialogFrame>
  )
}
