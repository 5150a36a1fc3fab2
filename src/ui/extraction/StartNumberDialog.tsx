/*
 * Shows a single whole-number field in a small dialog and hands each change straight to whoever
 * opened it. There is no footer and so no confirm step: closing, by Enter or otherwise, leaves the
 * last emitted number in force.
 */
import { useState } from 'react'
import { WholeNumberField } from '../fields/NumberFields.tsx'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'

interface Inputs {
  value: number
  onChange(value: number): void
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    'numberE-edit-dialog': Inputs
  }
}

/** The number of the first balloon. It counts as soon as it is typed. */
export default function StartNumberDialog({ dialog, value: first }: DialogContentProps<Inputs>) {
  const text = useText()
  // The input only seeds this state. From then on the field shows the local number, which change
  // updates together with the emitted one so that the two don't drift apart.
  const [value, setValue] = useState(first)
  const change = (next: number) => {
    setValue(next)
    dialog.emit('change', next)
  }
  return (
    <DialogFrame
      dialog={dialog}
      name="numberEdit"
      header={{ titleIntlId: 'dialog.dimensionExtract.startIndex' }}
      footer={false}
      width={200}
    >
      {/* A number that can't be one keeps Enter to itself. */}
      <div data-focus role="presentation" onKeyDown={({ key }) => key === 'Enter' && dialog.close()}>
        <WholeNumberField
          label={text('dialog.dimensionExtract.startIndex')}
          value={value}
          field={{ min: 1, max: 9999 }}
          onChange={change}
        />
      </div>
    </DialogFrame>
  )
}
