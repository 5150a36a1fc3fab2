import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import type { TankVolumes } from '../objects/devices/septicTank.ts'
import { TankVolumeRows } from './TankVolumes.tsx'

/** The values of a septic tank, and what it has to hold. */
export default function PoolPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  return <ParamPanel {...inputs} below={(values) => <TankVolumeRows {...(values as TankVolumes)} />} />
}
