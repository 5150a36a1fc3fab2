import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/ParamPanel.tsx'
import { tankVolumes, type TankValues } from '../objects/devices/septicTank.ts'
import './panels.css'

/** The values of a septic tank, and what follows from them. */
export default function PoolPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  return (
    <ParamPanel
      {...inputs}
      below={(values) => {
        const { sewageVolume3, sludgeVolume3, totalVolume3 } = tankVolumes(values as TankValues)
        const rows = { sewage: sewageVolume3, sludge: sludgeVolume3, total: totalVolume3 }
        return (
          <dl className="wsd-results">
            {Object.entries(rows).map(([name, volume]) => (
              <div key={name}>
                <dt>{text(`wsd.pool.${name}`)}</dt>
                <dd>{volume} m³</dd>
              </div>
            ))}
          </dl>
        )
      }}
    />
  )
}
