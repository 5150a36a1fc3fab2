import { Select } from 'antd'
import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { ParamField } from '#common/paramFields.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import { ParamFields } from '#ui/kit/ParamPanel.tsx'
import { LOOP_NUMBERS } from '../objects/wires/loopNumbers.ts'
import { dimToStr, type WireDimension } from '../objects/wires/props.ts'
import { type EditedDimension, openedDimension, resultOf, withCableNumber, withDimension } from './dimensions.ts'
import { LocalWireSettingKeys as Keys } from './wireSetting.ts'
import './wireSetting.css'
import * as terms from './wireTerms.ts'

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
  onConfirm(dimesion: WireDimension, loopNumber: string): void
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    'wire-dimesion-dialog': WireDimesionInputs
  }
}

type Values = EditedDimension & { loopNumber: string }

const listed = (field: keyof Values, message: string, values: readonly string[], keptAs: string) => ({
  ...{ field, message: `electrical.dimension.${message}`, kind: 'keptText', default: '', keptAs },
  options: values.map((value) => ({ value })),
})

function fieldsOf({ isUseCabelNum, isJD, isJS }: WireDimesionInputs): ParamField<Values>[] {
  const isPlain = Boolean(isJD || isJS)
  const isLong = ({ isUseSimpleWay }: Values) => !isPlain && !isUseSimpleWay
  const specs = isUseCabelNum ? terms.cableSpecs : terms.wireSpecs
  return [
    {
      ...{ field: 'loopNumber', message: 'electrical.loopNumber', kind: 'loopNumber', default: '' },
      ...{ keptAs: Keys.wireLoopNumbers, options: LOOP_NUMBERS.map((value) => ({ value })), when: () => !isPlain },
    },
    listed('type', 'type', terms.wireTypes, Keys.wireTypes),
    listed('spec', 'spec', specs, isUseCabelNum ? `${Keys.wireSpecs}.cables` : Keys.wireSpecs),
    {
      ...{ field: 'isUseSimpleWay', message: 'electrical.dimension.simple', kind: 'switch', default: false },
      when: () => !isPlain,
    },
    {
      ...{ field: 'wireMaterialKind', message: 'electrical.dimension.material', kind: 'select', default: '1' },
      ...{ options: ['1', '2', '3'].map((value) => ({ value, message: `electrical.dimension.material.${value}` })) },
      when: isLong,
    },
    { ...listed('wiringMode', 'wiringMode', terms.wiringModes, Keys.wiringModes), when: isLong },
    { ...listed('polingR', 'polingR', terms.conduitDiameters, 'wireConduits'), when: isLong },
    { ...listed('layPos', 'layPos', terms.layPositions, Keys.wireLayPositions), when: isLong },
  ]
}

/** What the label of wires says: model, cross-section, how and where they are laid. */
export default function WireDimesionDlg(inputs: DialogContentProps<WireDimesionInputs>) {
  const text = useText()
  const { dialog, index, dimesion, loopNumber, isUseCabelNum, isJD, isJS, onConfirm } = inputs
  const keptAs = index < 0 ? undefined : `dimesion${index}`
  const [values, setValues] = useState<Values>(() => {
    const kept = keptAs ? lastUsed.get<Partial<EditedDimension>>(keptAs, {}) : undefined
    return { ...openedDimension(dimesion, kept?.spec ? (kept as EditedDimension) : undefined), loopNumber }
  })
  const [history] = useState(() => lastUsed.get<WireDimension[]>(Keys.wireDimesions, []))
  const ready = (): WireDimension => {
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
      clickEvent={(mode) => {
        if (mode !== 'confirm') return
        const { loopNumber: number, ...edited } = values
        if (keptAs) lastUsed.set(keptAs, edited)
        lastUsed.set(Keys.wireDimesions, withDimension(history, label))
        onConfirm(label, number.trim())
      }}
    >
      <div className="wire-dimension">
        {history.length > 0 && (
          <Select
            size="small"
            value={null}
            placeholder={text('electrical.dimension.history')}
            aria-label={text('electrical.dimension.history')}
            options={history.map((one, i) => ({ value: i, label: dimToStr(one) }))}
            onChange={(at) => at !== null && setValues({ ...values, ...history[at], isUseSimpleWay: false })}
          />
        )}
        <ParamFields
          fields={fieldsOf(inputs) as ParamField[]}
          values={values}
          onChange={(changes) => setValues({ ...values, ...changes })}
        />
        <output>{label.spec || label.type ? dimToStr(label) : text('electrical.dimension.none')}</output>
      </div>
    </DialogFrame>
  )
}
