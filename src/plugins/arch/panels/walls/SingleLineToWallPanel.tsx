import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { type LineWallSettings, linkWidths } from '../../commands/wall/fromLines/lineWallSettings.ts'

/** From what walls are made, and how thick they become. */
export default function SingleLineToWallPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  return (
    <ParamPanel {...inputs} link={(params, field, value) => linkWidths(params as LineWallSettings, field, value)} />
  )
}
