/*
 * Shows the common parameter panel and routes each change through linkFitting together with the
 * drawing; link stands after the spread props, so it replaces one that was passed in.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { type FittingParams, linkFitting } from './fittingParams.ts'

/** Fittings are picked by their pictures. */
export default function BathFittingPanel(props: DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>) {
  const { drawing } = props
  return (
    <ParamPanel
      {...props}
      link={(params, field, value) => linkFitting(drawing, params as FittingParams, field, value)}
    />
  )
}
