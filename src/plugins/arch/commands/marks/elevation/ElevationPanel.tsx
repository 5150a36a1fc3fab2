import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { linkElevation } from './linkElevation.ts'

/** Sign, elevation and storeys of new marks, which depend on each other. */
export default function ElevationPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) => linkElevation(params as Parameters<typeof linkElevation>[0], field, value)}
    />
  )
}
