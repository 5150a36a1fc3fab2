/*
 * Shows a notice whose only button is its confirmation: the close button is hidden and Escape is
 * turned off.
 */
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { useText } from '#ui/kit/context.ts'

/** What was compared holds no more, so there is nothing else to choose. */
export default function RecompareNotice({ dialog }: DialogContentProps) {
  const text = useText()
  // The sentence is split so that its second part can be bold; part(2) reads
  // recomparePrompt.content_part2.
  const part = (number: number) => text(`recomparePrompt.content_part${number}`)
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'recomparePrompt.title' }}
      width={400}
      hideClose
      closeOnPressEscape={false}
      footer={[{ mode: 'confirm', intlId: 'recomparePrompt.confirm' }]}
    >
      {part(1)}
      <strong>{part(2)}</strong>
      {part(3)}
      <br />
      {part(4)}
    </DialogFrame>
  )
}
