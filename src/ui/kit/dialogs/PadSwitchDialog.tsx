/*
 * Puts a question in a DialogFrame and, once confirmed, stores the chosen form of the page and
 * loads the page again.
 */
import { END_KEY, EndEnum } from '#common/page/device.ts'
import { localTexts } from '#common/page/storage.ts'
import { useText } from '../context.ts'
import { DialogFrame } from './DialogFrame.tsx'
import type { DialogContentProps } from './DialogHost.tsx'

/** Asks before the page takes the form that it has on tablets. */
export default function PadSwitchDialog({ dialog }: DialogContentProps) {
  const text = useText()
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'arch.pad.switchToMobileEnd' }}
      footer={['cancel', 'confirm']}
      width={240}
      clickEvent={(mode) => {
        // Undefined isn't false, so cancel still closes the dialog.
        if (mode !== 'confirm') return
        // Has to be stored before the reload for the new page to find it.
        localTexts.setItem(END_KEY, EndEnum.pad)
        location.reload()
      }}
    >
      {text('arch.pad.areYouSureToSwitchToMobileMode')}
    </DialogFrame>
  )
}
