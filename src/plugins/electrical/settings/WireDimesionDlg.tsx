/*
 * Edits one wire label together with its loop number. The state starts from the given label, or
 * from the fuller record kept for the same row, and every render derives the finished label from
 * it again. That derived label feeds the preview, the dialog's value and the history, while the
 * raw edits are what is kept for the row. Choosing from the history replaces the label fields,
 * turns the simple switch off and leaves the loop number alone.
 */
import { Select } from 'antd'
import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { shownLabel, type WireDimension } from '../objects/wires/props.ts'
import { cableFields, layingFields, loopNumberField } from './dimensionFields.ts'
import { type EditedDimension, openedDimension, resultOf, withCableNumber, withDimension } from './dimensions.ts'
import { LocalWireSettingKeys as Keys } from './wireSetting.ts'
import './wireSetting.css'

export interface WireDimesionInputs {
  /** Of the row in all lists, or -1 outside of the table. */
  index: number
  dimesion: WireDimension
  loopNumber: string
  /** Specifications begin with a number of cables. */
  isUseCabelNum?: boolean
  /** Of grounding and lightning protection only model and specification are asked for. */
  isJD?: boolean
  isJS?: boolean
  onConfirm(answer: { dimesion: WireDimension; loopNumber: string }): void
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    'wire-dimesion-dialog': WireDimesionInputs
  }
}

type Values = EditedDimension & { loopNumber: string }

const simpleField: ParamField<Values> = {
  ...{ field: 'isUseSimpleWay', message: 'electrical.dimension.simple', kind: 'switch', default: false },
}

/**
 * With isJD or isJS the loop number, the switch and the laying fields are left out, so the loop
 * number that came in goes back merely trimmed.
 */
function fieldsOf({ isUseCabelNum, isJD, isJS }: WireDimesionInputs): ParamField[] {
  const cable = cableFields(isUseCabelNum) as ParamField[]
  if (isJD || isJS) return cable
  // A switch that is not set yet counts as off, so the laying fields belong to the form from the
  // start.
  const isLong = ({ isUseSimpleWay }: Partial<Values>) => !isUseSimpleWay
  const laying = layingFields.map((field) => ({ ...field, when: isLong }))
  return [loopNumberField, ...cable, simpleField, ...laying] as ParamField[]
}

/** What the label of wires says: model, cross-section, how and where they are laid. */
export default function WireDimesionDlg(inputs: DialogContentProps<WireDimesionInputs>) {
  const text = useText()
  const { dialog, index, dimesion, loopNumber, isUseCabelNum, isJD, isJS } = inputs
  // Row 7 keeps its edits under "dimesion7". A negative index has no key, so nothing is read or
  // stored for it.
  const keptAs = index < 0 ? undefined : `dimesion${index}`
  const [values, setValues] = useState<Values>(() => {
    // An empty record or one without a specification is dropped here; openedDimension then takes
    // the rest only if it yields the same label as the given one.
    const kept = keptAs ? lastUsed.get<Partial<EditedDimension>>(keptAs, {}) : undefined
    return { ...openedDimension(dimesion, kept?.spec ? (kept as EditedDimension) : undefined), loopNumber }
  })
  // Read once when the dialog opens, so the positions that serve as option values keep pointing at
  // the same labels.
  const [history] = useState(() => lastUsed.get<WireDimension[]>(Keys.wireDimesions, []))
  const ready = (): WireDimension => {
    // isJD and isJS force the simple form, because their laying fields are not on show and would
    // otherwise slip into the label unseen.
    const label = resultOf({ ...values, isUseSimpleWay: values.isUseSimpleWay || Boolean(isJD || isJS) })
    return isUseCabelNum ? { ...label, spec: withCableNumber(label.spec) } : label
  }
  const label = ready()
  return (
    <DialogFrame
      dialog={dialog}
      name="wire-dimension"
      header={{ titleIntlId: 'electrical.wire.label' }}
      footer={['cancel', 'confirm']}
      width={340}
      value={{ dimesion: label, loopNumber: values.loopNumber.trim() }}
      clickEvent={(mode) => {
        if (mode !== 'confirm') return
        const { loopNumber: _number, ...edited } = values
        // Stores the edits and not the finished label: resultOf blanks the laying fields of a
        // simple label, and they could not come back when the switch is turned off.
        if (keptAs) lastUsed.set(keptAs, edited)
        lastUsed.set(Keys.wireDimesions, withDimension(history, label))
      }}
    >
      <div className="wire-dimension">
        {history.length > 0 && (
          <Select
            size="small"
            value={null}
            placeholder={text('electrical.dimension.history')}
            aria-label={text('electrical.dimension.history')}
            options={history.map((one, i) => ({ value: i, label: shownLabel(one) }))}
            onChange={(at) => at !== null && setValues({ ...values, ...history[at], isUseSimpleWay: false })}
          />
        )}
        <ParamFields
          fields={fieldsOf(inputs)}
          values={values}
          onChange={(changes) => setValues({ ...values, ...changes })}
        />
        <output>{shownLabel(label) || text('electrical.dimension.none')}</output>
      </div>
    </DialogFrame>
  )
}
