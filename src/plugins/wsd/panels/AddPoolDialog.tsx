/*
 * Asks for the values of one building and shows the tank volumes that follow from them while they
 * are edited. The state begins with the row handed in or, without one, with the values stored last
 * over the defaults. A change goes through one function that merges it, sets the state and stores
 * the result, while the caller gets the values through the dialog frame.
 */
import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { defaultTank, type TankRow, type TankValues, tankVolumes } from '../objects/devices/septicTank.ts'
import { tankFields } from '../objects/devices/tankFields.ts'
import { TankVolumeRows } from './TankVolumes.tsx'

const STORED = 'addPoolParams'

/** Where the next building begins. */
const lastValues = (): TankValues => {
  const stored = lastUsed.get<Partial<TankValues>>(STORED, {})
  // Only finite numbers of known fields are taken over: a missing value or a text such as "12" is
  // dropped, and the default stands in its place.
  const known = tankFields.flatMap(({ field }) => (Number.isFinite(stored[field]) ? [[field, stored[field]]] : []))
  return { ...defaultTank, ...Object.fromEntries(known) }
}

/** The values of one building, and what its septic tank has to hold. */
export default function AddPoolDialog({ dialog, currentRow }: DialogContentProps<{ currentRow?: TankRow }>) {
  const [values, setValues] = useState<TankValues>(() => currentRow ?? lastValues())
  const volumes = tankVolumes(values)
  const change = (changes: Partial<TankValues>) => {
    const next = { ...values, ...changes }
    setValues(next)
    // Stored at each change rather than on confirming, so a cancelled dialog also decides what the
    // next new building begins with.
    lastUsed.set(STORED, { ...next, ...tankVolumes(next) })
  }
  return (
    <DialogFrame
      dialog={dialog}
      name="pool"
      header={{ titleIntlId: 'wsd.pool.volume' }}
      footer={['cancel', 'confirm']}
      width={320}
      value={values}
    >
      <ParamFields fields={tankFields as readonly ParamField[]} values={values} onChange={change} />
      <TankVolumeRows {...volumes} />
    </DialogFrame>
  )
}
