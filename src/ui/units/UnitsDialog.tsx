/*
 * Edits the units of a drawing in local state, which starts from the drawing's system variables,
 * with defaults for those missing. The drawing stays untouched meanwhile: the edited values go to
 * `DialogFrame` as `props`, the attribute that the units command writes. To pick a direction in
 * the drawing, the dialog closes, starts the same command with an `externalUI`, and then starts it
 * once more with the edited values as `unitsData`.
 */
import { Button } from 'antd'
import { useState } from 'react'
import { AngleUnitEnum } from '#common/numbers/angleUnits.ts'
import { normalizeDegrees } from '#common/numbers/angles.ts'
import { LinearUnitEnum, UnitsEnum } from '#common/numbers/linearUnits.ts'
import { angleForm } from '#common/numbers/numberForms.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { OptionsField } from '../fields/FieldSelect.tsx'
import { FormedNumber } from '../fields/NumberFields.tsx'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import './units.css'
import { getAnglePrecisionOptions, getLinearPrecisionOptions, offeredPrecision, type UnitsData } from './unitChoices.ts'

interface Inputs {
  drawing: DbDrawing
  editor: VelmoraEditor2d
  /** What was edited before a direction was picked. */
  attrs?: { unitsData?: UnitsData }
}

const DEFAULT_PRECISION = 2
/**
 * A numeric enum also maps its numbers back to names, so its values hold both: `{ A: 1, 1: 'A' }`
 * yields 'A' and 1, of which 1 stays.
 */
const numbersOf = (units: object) => Object.values(units).filter((value): value is number => typeof value === 'number')

/**
 * Defaults step in for null and undefined alone, so a stored 0 is kept. `angleDir` is made a
 * number to match the option values 0 and 1.
 */
function unitsOf(drawing: DbDrawing): Required<UnitsData> {
  const { systemVariable: known } = drawing
  return {
    linearUnits: known.linearUnits ?? LinearUnitEnum.Decimal,
    linearPrecision: known.linearPrecision ?? DEFAULT_PRECISION,
    angleUnits: known.angleUnits ?? AngleUnitEnum.Degree,
    anglePrecision: known.anglePrecision ?? DEFAULT_PRECISION,
    insertUnits: known.insertUnits ?? UnitsEnum.Millimeters,
    angleDir: Number(known.angleDir ?? 0),
    angleBase: known.angleBase ?? 0,
  }
}

/** How a drawing writes lengths and angles, and what its unit is in the world. */
export default function UnitsDialog({ dialog, drawing, editor, attrs }: DialogContentProps<Inputs>) {
  const text = useText()
  // Values edited before a pick override those of the drawing, which does not have them yet.
  const [units, setUnits] = useState(() => ({ ...unitsOf(drawing), ...attrs?.unitsData }))
  const change = (next: UnitsData) => setUnits((known) => ({ ...known, ...next }))

  /** The dialog gives way to the drawing, and comes back with the direction. */
  const pick = () => {
    // Called without an angle, as on cancel, it keeps the base from before the pick. The microtask
    // lets the synchronous code around the callback finish before `hasActiveCmd` is asked.
    const back = (angleBase = units.angleBase) => {
      const unitsData = { ...units, angleBase: normalizeDegrees(angleBase) }
      // Whoever has started something else by then wants no dialog.
      queueMicrotask(() => !editor.hasActiveCmd && editor.triggerCmd('units', { unitsData }))
    }
    // This ends the command of the dialog, before the other one begins.
    dialog.close()
    // With an `externalUI` the command starts its jig for picking and does not write any units.
    editor.triggerCmd('units', {
      externalUI: { onEnd: (data?: { angleBase: number }) => back(data?.angleBase), onCancel: () => back() },
    })
  }

  const linearPrecisions = getLinearPrecisionOptions(units.linearUnits)
  const anglePrecisions = getAnglePrecisionOptions(units.angleUnits)
  // `follow` adds changes that must go along with the chosen value in one update. Going from
  // decimal degrees with precision 3 to minutes and seconds also sets the precision to 4, because
  // 3 is not offered there.
  const row = (
    key: keyof UnitsData,
    options: { value: number; label: string }[],
    follow?: (value: number) => UnitsData,
  ) => (
    <div key={key}>
      <label htmlFor={`units-${key}`}>{text(`units.${key}`)}</label>
      <OptionsField
        id={`units-${key}`}
        value={units[key]}
        options={options}
        onChange={(value) => change({ [key]: value, ...follow?.(value) })}
      />
    </div>
  )
  const named = (key: string, values: object) =>
    numbersOf(values).map((value) => ({ value, label: text(`units.${key}.${value}`) }))
  // The field for the base direction gets a form with a base of 0, since its value is itself the
  // base.
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.units' }}
      footer={['cancel', 'confirm']}
      width={360}
      value={{ props: units }}
    >
      <div className="param-fields">
        {row('linearUnits', named('linear', LinearUnitEnum), (unit) => ({
          linearPrecision: offeredPrecision(getLinearPrecisionOptions(unit), units.linearPrecision),
        }))}
        {row('linearPrecision', linearPrecisions)}
        {row('insertUnits', named('unit', UnitsEnum))}
        {row('angleUnits', named('angle', AngleUnitEnum), (unit) => ({
          anglePrecision: offeredPrecision(getAnglePrecisionOptions(unit), units.anglePrecision),
        }))}
        {row('anglePrecision', anglePrecisions)}
        {row('angleDir', [
          { value: 0, label: text('units.counterclockwise') },
          { value: 1, label: text('units.clockwise') },
        ])}
        <div>
          <label htmlFor="units-angleBase">{text('units.angleBase')}</label>
          <span className="units-base">
            <FormedNumber
              id="units-angleBase"
              value={units.angleBase}
              form={angleForm({ ...units, angleBase: 0 })}
              wrong="field.wrongAngle"
              onChange={(angle) => change({ angleBase: normalizeDegrees(angle) })}
            />
            <Button onClick={pick}>{text('units.pick')}</Button>
          </span>
        </div>
      </div>
    </DialogFrame>
  )
}
