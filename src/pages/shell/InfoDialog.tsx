/*
 * Shows the official host and offers two ways on. In HomePage.tsx showDialog tells their words
 * apart: 'continue' is reported to the shell before the caller goes on, while 'swap' is only
 * handed to the caller.
 */
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { useEnvironment } from './context.ts'

/** Tells whoever has never chosen a server where his drawings will be. */
export default function InfoDialog({ dialog }: DialogContentProps) {
  const text = useText()
  const { officialHost } = useEnvironment()
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'shell.info' }}
      footer={[
        { mode: 'swap', intlId: 'shell.info.swap' },
        { mode: 'continue', intlId: 'shell.info.continue', type: 'primary' },
      ]}
      width={380}
    >
      {text('shell.info.text', { server: officialHost })}
    </DialogFrame>
  )
}
