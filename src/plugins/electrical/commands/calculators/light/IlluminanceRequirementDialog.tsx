/*
 * Lets the user pick a building and one row of its table, and hands what that row asks for to the
 * opener. The two states, building and row index, point together at one entry of `requirements`;
 * the answer is read from it anew in each render, so it can't lag behind the marked row. Nothing
 * leaves the dialog before the confirm button emits it.
 */
import { Select } from 'antd'
import { useState } from 'react'
import { shownName } from '#common/storedNames.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import '../calculators.css'
import { ILLUMINANCE, type RequirementAnswer } from './illuminance.ts'
import { requirements } from './requirements.ts'

const name = (field: string) => `${ILLUMINANCE}.${field}`
const buildings = Object.keys(requirements)

/** What a room of some kind needs. */
export default function IlluminanceRequirementDialog({ dialog }: DialogContentProps) {
  const text = useText()
  const [building, setBuilding] = useState(buildings[0])
  const [index, setIndex] = useState(0)
  // The index must lie within the building's list: beyond it there is nothing to unpack and the
  // render throws. 办公 with index 1 gives 500 lx, 15 and 13.5.
  const [, illuminanceIsRequired, currentValueOfPowerDensity, targetValueOfPowerDensity] = requirements[building][index]
  const answer: RequirementAnswer = { illuminanceIsRequired, currentValueOfPowerDensity, targetValueOfPowerDensity }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: name('requirement') }}
      footer={['cancel', 'confirm']}
      width={480}
      clickEvent={(mode) => {
        // A '-' goes out as it is; `takeRequirement` turns it into 0.
        if (mode === 'confirm') dialog.emit('change', answer)
      }}
    >
      <Select
        aria-label={text(name('building'))}
        style={{ width: '100%' }}
        value={building}
        options={buildings.map((value) => ({ value, label: shownName(value) }))}
        onChange={(next) => {
          setBuilding(next)
          // The old index belongs to the old list: 住宅 has rows 0 to 5, 商业 only 0 to 2.
          setIndex(0)
        }}
      />
      <div className="calculator-table">
        <table role="grid">
          <thead>
            <tr>
              <th>{text(name('from.room'))}</th>
              <th>lx</th>
              <th>{text(name('current'))}</th>
              <th>{text(name('target'))}</th>
            </tr>
          </thead>
          <tbody>
            {requirements[building].map(([room, lux, current, target], i) => (
              <tr
                key={room}
                aria-selected={i === index}
                tabIndex={0}
                onClick={() => setIndex(i)}
                onFocus={() => setIndex(i)}
              >
                <td>{shownName(room)}</td>
                <td>{lux}</td>
                <td>{current}</td>
                <td>{target}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </DialogFrame>
  )
}
