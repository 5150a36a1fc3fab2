/*
 * Reads a utilization factor from the lookup table for a given room index and three chosen
 * reflectances. The choices hang together: the ceiling limits the walls, and both limit the
 * floors, so each change goes through `chosenReflectances`, which resets what depends on it. The
 * factor isn't kept in state but looked up in each render.
 */
import { useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { Results } from '../Results.tsx'
import { ILLUMINANCE } from './illuminance.ts'
import { chosenReflectances, handleConfirm, reflectanceFields } from './utilization.ts'

declare module '#common/feature.ts' {
  interface PanelInputs {
    UTILIZATION_FACTOR: { roomIndex: number }
  }
}

/** Finds the utilization factor from the room and how bright its surfaces are. */
export default function UtilizationFactorDialog({ dialog, roomIndex }: DialogContentProps<{ roomIndex: number }>) {
  const text = useText()
  // These three form a column of the table and match the defaults of `reflectanceFields`.
  const [chosen, setChosen] = useState({ headliner: 70, wall: 50, ground: 20 })
  // Takes the nearest row without interpolating: with the first choices an index of 1.2 falls to
  // row 1.25 and gives 0.55. Halfway, as at 0.9, the lower row wins.
  const factor = handleConfirm(roomIndex, chosen)
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: `${ILLUMINANCE}.utilizationfactor` }}
      footer={['cancel', 'confirm']}
      width={340}
      clickEvent={(mode) => {
        // Without a matching column there is no factor: the result shows a dash and confirming
        // emits nothing.
        if (mode === 'confirm' && factor !== undefined) dialog.emit('change', factor)
      }}
    >
      <p>{text(`${ILLUMINANCE}.reflectances`)}</p>
      <ParamFields
        fields={reflectanceFields(chosen)}
        values={chosen}
        onChange={(changes) => setChosen(chosenReflectances(chosen, changes))}
      />
      <Results
        rows={[
          [`${ILLUMINANCE}.roomIndex`, Number(roomIndex.toFixed(2))],
          [`${ILLUMINANCE}.utilizationfactor`, factor ?? '–'],
        ]}
      />
    </DialogFrame>
  )
}
