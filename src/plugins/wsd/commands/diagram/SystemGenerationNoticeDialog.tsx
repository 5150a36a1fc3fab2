/*
 * Shows one fixed message in a confirm dialog that a click outside does not close; on confirm, the
 * callback in `systemGenerationCmd.ts` starts the command again.
 */
import ConfirmDialog from '#ui/kit/dialogs/ConfirmDialog.tsx'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'

/** Nothing was selected from which a diagram could be drawn. */
export default function SystemGenerationNoticeDialog({ dialog }: DialogContentProps) {
  const text = useText()
  const message = text('wsd.xt.noFloorplanIsSelectedToGeneratePleaseSelectAgain!')
  return <ConfirmDialog dialog={dialog} title="VelmoraCAD" message={message} width={480} closeWithClickMask={false} />
}
