import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import MessageDialog from '#ui/kit/dialogs/MessageDialog.tsx'

/** Says what a command found wrong; there is nothing to decide. */
export default function ArchWarningDialog({ tips, ...rest }: DialogContentProps<{ tips?: string }>) {
  const text = useText()
  return <MessageDialog {...rest} title={text('noun.print.warning')} message={tips} />
}
