/*
 * Lists the three volumes handed in, each with its translated name and its unit, and calculates
 * nothing itself.
 */
import { shownName } from '#common/storedNames.ts'
import { useText } from '#ui/kit/context.ts'
import type { TankVolumes } from '../objects/devices/septicTank.ts'
import './panels.css'

/** What a septic tank has to hold. */
export function TankVolumeRows({ sewageVolume3, sludgeVolume3, totalVolume3 }: TankVolumes) {
  const text = useText()
  // The keys are the ends of the message keys below, and their order is the order on screen.
  const rows = { sewage: sewageVolume3, sludge: sludgeVolume3, total: totalVolume3 }
  return (
    <dl className="wsd-results">
      {Object.entries(rows).map(([name, volume]) => (
        <div key={name}>
          <dt>{text(`wsd.pool.${name}`)}</dt>
          <dd>
            {volume} {shownName('m³')}
          </dd>
        </div>
      ))}
    </dl>
  )
}
