import { useEffect, useMemo } from 'react'
import type { DialogContentProps } from './DialogHost.tsx'
import { DialogFrame } from './DialogFrame.tsx'
import { Message } from './Message.tsx'

interface Inputs {
  title?: string
  message?: string
  icon?: string
  width?: number | string
  /** Milliseconds after which it closes by itself; 0 and below leave that to the user. */
  timeout?: number
}

export default function MessageDialog({
  dialog,
  title = 'Velmora CAD',
  message,
  icon = 'warning',
  width = 360,
  timeout = 0,
}: DialogContentProps<Inputs>) {
  // However it goes, the opener hears that there was nothing to decide.
  const leave = useMemo(() => {
    const close = () => {
      dialog.emit('cancel')
      dialog.close()
    }
    return { ...dialog, close }
  }, [dialog])
  useEffect(() => {
    if (timeout <= 0) return
    const timer = setTimeout(leave.close, timeout)
    return () => clearTimeout(timer)
  }, [leave, timeout])
  const footer = timeout <= 0 && [{ mode: 'close', intlId: 'noun.dialog.confirm', type: 'primary' as const }]
  return (
    <DialogFrame dialog={leave} name="alert" header={{ title }} footer={footer} width={width} unasked>
      <Message icon={icon} unasked>
        {message}
      </Message>
    </DialogFrame>
  )
}
