import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'

interface Inputs {
  userName: string
  /** The name that the server proposes. */
  usable: string
  onCurrent(): void
  onSuffix(): void
}

/** Somebody of that name has been here: the same person, or another one. */
export default function NameTakenDialog({ dialog, userName, usable }: DialogContentProps<Inputs>) {
  const text = useText()
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'visitor.register' }}
      footer={[
        { mode: 'suffix', intlId: 'visitor.anotherName' },
        { mode: 'current', intlId: 'visitor.sameVisitor', type: 'primary' },
      ]}
      width={380}
    >
      {text('visitor.nameTaken', { name: userName, usable: usable || userName })}
    </DialogFrame>
  )
}
