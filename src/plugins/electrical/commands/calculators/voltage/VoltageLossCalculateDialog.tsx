/*
 * Shows the form, the table of loads and the answer for the voltage loss of a line. The whole
 * state is one VoltageLoss record, and the functions of voltageLoss.ts change such a record in
 * place. Changes therefore go through edit, which hands the function a copy, shows that copy and
 * keeps its values in lastUsed for the next opening.
 */
import { DeleteOutlined } from '@ant-design/icons'
import { Button } from 'antd'
import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { tell } from '#common/program/notify.ts'
import { defaultParams } from '#common/program/paramFields.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { Refusal, Results } from '../Results.tsx'
import { elcLineNames } from './lineKinds.ts'
import {
  calcutaleRes,
  changeElcLineName,
  changeValues,
  increaseLoad,
  isShowDescriptionOnly,
  VOLTAGE_LOSS,
  type VoltageLoss,
  voltageLossFields,
} from './voltageLoss.ts'

const KEPT_AS = 'voltageLossCalculate'
const name = (field: string) => `${VOLTAGE_LOSS}.${field}`

function opened(): VoltageLoss {
  const [usual] = elcLineNames
  const record = { ...defaultParams(voltageLossFields({ selectedElcLine: usual })), multiLoadData: [] }
  // The field defaults leave resistance and reactance at 0. This puts in those of the first line,
  // 1.359 and 0.164 Ω/km for 16 mm².
  changeElcLineName(usual, record)
  const kept = lastUsed.get<Partial<VoltageLoss>>(KEPT_AS, {})
  // Kept values count only if their line is still in the list; on the first opening there is no
  // name, and the defaults stand. Values that were not kept also fall back on the defaults.
  return elcLineNames.includes(kept.selectedElcLine ?? '') ? { ...record, ...kept } : record
}

/** The loss of a line in per cent, or the length that keeps a given one. */
export default function VoltageLossCalculateDialog({ dialog }: DialogContentProps) {
  const text = useText()
  // The function itself is passed, so kept values are read when the dialog mounts and not at each
  // render.
  const [record, setRecord] = useState(opened)
  // Starts from the record of the current render, so of two calls in one handler the second would
  // undo the first.
  const edit = (recipe: (next: VoltageLoss) => void) => {
    // A shallow copy: multiLoadData is still the array of the shown record. A recipe has to
    // replace it, not push into it.
    const next = { ...record }
    recipe(next)
    setRecord(next)
    // The answer and the refusal are left out, so the dialog opens again with the inputs alone.
    const { result: _result, unfit: _unfit, ...kept } = next
    lastUsed.set(KEPT_AS, kept)
  }
  const calculate = () =>
    edit((next) => {
      // A value that isn't above zero is noted in next.unfit and shown by Refusal. An empty load
      // table comes back as a message instead and is told here.
      const missing = calcutaleRes(next)
      if (missing) tell(missing, {}, 'warning')
    })
  const { multiLoadData: loads, result, unfit, selectedMoment, selectedCalculateType } = record
  // Goes through changeValues so that the answer to the old loads disappears along with the load.
  const remove = (index: number) =>
    edit((next) => changeValues({ multiLoadData: loads.filter((_, i) => i !== index) }, next))
  // The fields are built anew at each render because the versions and sections on offer follow the
  // chosen line. Loads stay in the record while their table is hidden, and return with it.
  return (
    <DialogFrame
      dialog={dialog}
      name="voltage-loss"
      header={{ titleIntlId: 'cmd.voltageLossCalculate' }}
      footer={[
        { mode: 'cancel', intlId: 'palette.close' },
        { mode: 'calculate', intlId: 'electrical.calculators.calculate', type: 'primary', handle: calculate },
      ]}
      width={680}
    >
      <div className="calculator-columns">
        <ParamFields
          fields={voltageLossFields(record)}
          values={record}
          onChange={(changes) => edit((next) => changeValues(changes, next))}
        />
        <div>
          {isShowDescriptionOnly(record) ? (
            <p>{text(name('single'))}</p>
          ) : (
            <>
              <Button block onClick={() => edit(increaseLoad)}>
                {text(name('addLoad'))}
              </Button>
              <div className="calculator-table">
                <table>
                  <thead>
                    <tr>
                      <th>
                        {selectedMoment === '1'
                          ? `${text(name('powerLoad'))} (kW)`
                          : `${text(name('computedCurrent'))} (A)`}
                      </th>
                      <th>{text(name('lineLengthInput'))} (km)</th>
                      <th />
                    </tr>
                  </thead>
                  <tbody>
                    {loads.map(({ loadOrCurrent, lineLength }, i) => (
                      // biome-ignore lint/suspicious/noArrayIndexKey: two loads may be alike
                      <tr key={i}>
                        <td>{loadOrCurrent}</td>
                        <td>{lineLength}</td>
                        <td>
                          <Button
                            type="text"
                            size="small"
                            icon={<DeleteOutlined aria-hidden />}
                            aria-label={text('word.delete')}
                            onClick={() => remove(i)}
                          />
                        </td>
                      </tr>
                    ))}
                  </tbody>
                </table>
              </div>
            </>
          )}
          <Results
            rows={[
              selectedCalculateType === '1'
                ? [name('loss'), result === undefined ? '–' : `${result} %`]
                : [name('length'), result === undefined ? '–' : `${result} km`],
            ]}
          />
          <Refusal label={unfit && name(unfit)} />
        </div>
      </div>
    </DialogFrame>
  )
}
