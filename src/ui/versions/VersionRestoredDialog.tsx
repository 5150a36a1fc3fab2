import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'

/** A colleague has put an earlier state in the place of the drawing that is open here. */
export default function VersionRestoredDialog({ dialog }: DialogContentProps) {
  const text = useText()
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'noun.version.restoreVersion' }}
      footer={[{ mode: 'confirm', intlId: 'noun.version.reload', type: 'primary' }]}
      width={380}
    >
      <p>{text('noun.version.collaboratorRestored')}</p>
    </DialogFrame>
  )
}
