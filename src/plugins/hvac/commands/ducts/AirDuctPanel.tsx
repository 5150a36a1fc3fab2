/*
 * Shows the duct parameters in the shared panel, with the air speed that follows from them and a
 * button that opens the duct settings.
 */
import { Button } from 'antd'
import { tell } from '#common/program/notify.ts'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { type AirFlow, calculateAirSpeed } from '../../objects/ducts/air.ts'

const sizes = ['width', 'height']

/** The values of ducts, how fast their air is, and the way to the setting. */
export default function AirDuctPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  return (
    <ParamPanel
      {...inputs}
      link={(_params, field, value) => {
        // Empty text counts as 0 and other text as NaN, so both are refused for width and height
        // like 0 or -5; other fields pass unchecked.
        if (!sizes.includes(field) || Number(value) > 0) return { [field]: value }
        tell('hvac.duct.noSize', {}, 'warning')
        return undefined
      }}
      below={(params) => {
        // Worked out from the present parameters at each rendering. An undefined speed leaves the
        // span empty, which still holds the button at the right.
        const speed = calculateAirSpeed(params as AirFlow)
        return (
          <div style={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between', marginTop: 8 }}>
            <span className="air-speed">
              {speed === undefined ? '' : text('hvac.duct.speed', { speed: speed.toFixed(2) })}
            </span>
            <Button
              size="small"
              onClick={() => dialogs.showDialog('wind-pipe-setting-dialog', { chooseTab: 'unitDefaultParams' })}
            >
              {text('cmd.airDuctSetting')}
            </Button>
          </div>
        )
      }}
    />
  )
}
