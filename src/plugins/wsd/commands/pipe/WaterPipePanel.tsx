/*
 * Hands its dialog props unchanged to the shared parameter panel, keeping no state.
 */
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/ParamPanel.tsx'

export default function WaterPipePanel(props: DialogContentProps<ParamPanelInputs>) {
  return <ParamPanel {...props} />
}
