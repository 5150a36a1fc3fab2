/*
 * Edits the list of fan models as a table. The dialog works on a copy in its own state: typing,
 * adding, deleting and going back to the usual models change just that copy. Confirming checks the
 * copy and hands it to setFanModels, while cancelling leaves the stored list as it was. The
 * columns are described once, and both the header and the number fields are made from that
 * description.
 */
import { DeleteOutlined } from '@ant-design/icons'
import { Button, Input } from 'antd'
import { useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { shownName } from '#common/storedNames.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import { type FanModel, fanModels, fanModelsFault, setFanModels, usualFanModels } from '../../objects/fans/fanModels.ts'
import './fanSpec.css'

/**
 * An entry gives a column its header, its unit and the lower bound of its number fields. A length
 * or width is at least 1, while the other values may be 0. The satisfies clause lets a key through
 * only if it is a field of FanModel, which model[key] below relies on.
 */
const columns = [
  { key: 'length', message: 'word.length', unit: 'mm', min: 1 },
  { key: 'width', message: 'word.width', unit: 'mm', min: 1 },
  { key: 'airVolume', message: 'hvac.duct.airVolume', unit: 'm³/h', min: 0 },
  { key: 'pressure', message: 'hvac.fan.pressure', unit: 'Pa', min: 0 },
  { key: 'power', message: 'hvac.fan.power', unit: 'kW', min: 0 },
] as const satisfies readonly { key: keyof FanModel; message: string; unit: string; min: number }[]

/** A new row has a name of its own, until its user gives it the right one. */
function added(models: readonly FanModel[]): FanModel {
  // The last row is the pattern for the new one, sizes and performance included. An empty list
  // falls back on the first of the usual models.
  const last = models.at(-1) ?? usualFanModels[0]
  // Counting begins one past the length of the list and goes on while the name is taken. With
  // three rows, one of them named №4, the new row becomes №5.
  let number = models.length + 1
  while (models.some(({ modelNum }) => modelNum === `№${number}`)) number++
  return { ...last, modelNum: `№${number}` }
}

/** The models of fans that the user can choose, with their sizes and what they do. */
export default function FanSpecDialog({ dialog }: DialogContentProps) {
  const text = useText()
  // The stored list is read at the first render alone. Later renders keep the edits, which live
  // here until they are confirmed.
  const [models, setModels] = useState<readonly FanModel[]>(fanModels)
  // The new list is made from the state that React hands in, so changes in quick succession add
  // up. A row is found by its place, because its name changes with each key and may equal another
  // one for a while.
  const change = (at: number, changes: Partial<FanModel>) =>
    setModels((known) => known.map((one, i) => (i === at ? { ...one, ...changes } : one)))
  // A number field that was cleared gives null, which is ignored, so the model keeps its last
  // number. The delete button is off while a single row is left, so deleting can't empty the list.
  return (
    <DialogFrame
      dialog={dialog}
      name="fan-spec"
      header={{ titleIntlId: 'hvac.fan.models' }}
      footer={[{ intlId: 'hvac.fan.usualModels', handle: () => setModels(usualFanModels) }, ...['cancel', 'confirm']]}
      width={760}
      clickEvent={(mode) => {
        if (mode !== 'confirm') return true
        const fault = fanModelsFault(models)
        // A list with a fault is not stored; the user is told and the result is false. Blanks
        // around a name are cut off when the list is stored and not while it is typed, where a
        // space before a next word would vanish at once.
        if (fault) tell(fault, {}, 'warning')
        else setFanModels(models.map((one) => ({ ...one, modelNum: one.modelNum.trim() })))
        return !fault
      }}
    >
      <div className="fan-models">
        <table>
          <thead>
            <tr>
              <th>{text('hvac.fan.model')}</th>
              {columns.map(({ key, message, unit }) => (
                <th key={key}>
                  {text(message)}, {shownName(unit)}
                </th>
              ))}
              <th />
            </tr>
          </thead>
          <tbody>
            {models.map((model, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: names change while they are typed
              <tr key={i}>
                <td>
                  <Input
                    aria-label={`${text('hvac.fan.model')} ${i + 1}`}
                    value={model.modelNum}
                    onChange={({ target }) => change(i, { modelNum: target.value })}
                  />
                </td>
                {columns.map(({ key, message, min }) => (
                  <td key={key}>
                    <NumberInput
                      aria-label={`${text(message)} ${i + 1}`}
                      min={min}
                      max={1e9}
                      value={model[key]}
                      onChange={(value) => value !== null && change(i, { [key]: value })}
                    />
                  </td>
                ))}
                <td>
                  <Button
                    type="text"
                    size="small"
                    icon={<DeleteOutlined aria-hidden />}
                    disabled={models.length < 2}
                    aria-label={`${text('word.delete')} ${model.modelNum}`}
                    onClick={() => setModels(models.filter((_, n) => n !== i))}
                  />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      <Button size="small" onClick={() => setModels([...models, added(models)])}>
        {text('hvac.fan.addModel')}
      </Button>
    </DialogFrame>
  )
}
