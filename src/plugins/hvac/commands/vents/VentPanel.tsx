/*
 * Shows the params of vents in the shared panel and adds two things to it. A changed field passes
 * through linkVent, which may adjust others along with it, and the air speed above the fields is
 * worked out from the params as they stand.
 */
import { useEditor, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { throatSpeed, type VentFlow } from '../../objects/vents/airSpeed.ts'
import { usualOf } from '../../library/usual.ts'
import { linkVent, type VentParams } from './ventParams.ts'

/** The values of vents, and how fast the air goes through them. */
export default function VentPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const drawing = useEditor()?.drawing
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) => {
        // Only a change of symbol needs the drawing; for other fields linkVent gets no
        // description.
        const symbol = field === 'symbolId' ? drawing?.getSymbol(value as string) : undefined
        return linkVent(params as VentParams, field, value, symbol?.attrs.description, usualOf(symbol))
      }}
      above={(params) => {
        // Values that give no speed leave the line empty, but its element stays in place. A speed
        // is shown with two decimals, 2.5 as 2.50.
        const speed = throatSpeed(params as VentFlow)
        return (
          <div className="air-speed" style={{ marginBottom: 8 }}>
            {speed === undefined ? '' : text('hvac.duct.speed', { speed: speed.toFixed(2) })}
          </div>
        )
      }}
    />
  )
}
