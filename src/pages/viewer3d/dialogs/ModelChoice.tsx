/*
 * Lets the user pick one of two models by name and hands the choice to the dialog frame as its
 * value. The toolbar opens it before it creates a coordinate system in a comparison.
 */
import { Radio } from 'antd'
import { useState } from 'react'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import type { ComparedNames } from '#viewer3d/viewer/host.ts'

/** To which of two compared models a coordinate system belongs: "confirm" brings 0 or 1. */
export default function ModelChoice({ dialog, leftName, rightName }: DialogContentProps<ComparedNames>) {
  // Starts at 0, so confirming without a click means the left model. The values are the positions
  // in the options: leftName 0, rightName 1.
  const [side, setSide] = useState(0)
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'CSApplyPrompt.title' }}
      width={360}
      value={side}
      footer={[
        { mode: 'cancel', intlId: 'CSApplyPrompt.cancel' },
        { mode: 'confirm', intlId: 'CSApplyPrompt.confirm' },
      ]}
    >
      <Radio.Group
        vertical
        value={side}
        options={[leftName, rightName].map((label, value) => ({ label, value }))}
        onChange={({ target }) => setSide(target.value)}
      />
    </DialogFrame>
  )
}
