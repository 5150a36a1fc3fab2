import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/ParamPanel.tsx'
import { type Heights, linkHeights } from './absolute.ts'

/** An elevation that is typed may be given above the ground floor or above the sea. */
export default function ElevationPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) => linkHeights(params as Heights, field, value) ?? { [field]: value }}
    />
  )
}
