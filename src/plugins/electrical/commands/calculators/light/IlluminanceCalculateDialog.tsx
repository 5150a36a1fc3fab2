/*
 * Shows the illuminance calculator in a draggable panel, with inputs, results and the reason why
 * there is no answer. Edits in the fields and answers from the two dialogs for requirement and
 * utilization factor all go through `take`, which has the record recalculated before it is passed
 * on, so results and inputs belong together.
 */
import { Button } from 'antd'
import { useText, useKit } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { Refusal, Results } from '../Results.tsx'
import {
  changed,
  factorFields,
  ILLUMINANCE,
  type IlluminanceOptions,
  lampFields,
  type RequirementAnswer,
  requirementFields,
  resultFields,
  roomFields,
  roomIndex,
  takeRequirement,
} from './illuminance.ts'

/**
 * Turns the name of a field, as it also stands in `unfit`, into the identifier of its message.
 */
const name = (field: string) => `${ILLUMINANCE}.${field}`

/** Stands beside the drawing, from which it gets the size of rooms. */
export default function IlluminanceCalculateDialog(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const [params, change] = useParams(inputs)
  const values = params as IlluminanceOptions
  const take = (changes: Partial<IlluminanceOptions>) => change(changed(values, changes))
  const showRequireDlg = () =>
    dialogs.showDialog('ILLUMINANCE_REQUIREMENT', {}, (event, answer?: RequirementAnswer) => {
      // Closing the dialog without a choice leaves the parameters as they are.
      if (event !== 'change' || !answer) return
      // `takeRequirement` writes into the record it gets, so it works on a copy and not on the
      // current parameters.
      const next = { ...values }
      takeRequirement(answer, next)
      take(next)
    })
  const showFactorDlg = () =>
    dialogs.showDialog('UTILIZATION_FACTOR', { roomIndex: roomIndex(values) }, (event, utilizationfactor?: number) => {
      // No factor is found for surfaces that the table lacks. Neither that nor a 0, by which
      // nothing could be divided, replaces the present value.
      if (event === 'change' && utilizationfactor) take({ utilizationfactor })
    })
  // A limit of 0 means that none is known: it is shown as a dash, and the power density is not
  // marked as over it.
  const { unfit, convertThePowerDensityLimit: limit, powerDensity } = values
  // Without a room or its height there is no room index to look up a factor with, so that button
  // stays disabled.
  const hasRoom = values.area > 0
  return (
    <DraggablePanel
      dialog={inputs.dialog}
      title={text('cmd.illuminanceCalculate')}
      left={48}
      top={100}
      width={300}
      saveOptions="illuminancePanel"
    >
      <ParamFields
        fields={[...roomFields, ...requirementFields(values), ...factorFields, ...lampFields(values), ...resultFields]}
        values={values}
        onChange={take}
      />
      <div className="calculator-buttons">
        <Button size="small" onClick={showRequireDlg}>
          {text(name('requirement'))}
        </Button>
        <Button size="small" disabled={!hasRoom || !(values.roomHeight > 0)} onClick={showFactorDlg}>
          {text(name('findFactor'))}
        </Button>
      </div>
      <Results
        rows={[
          ['word.area', hasRoom ? `${Number(values.area.toFixed(2))} m²` : '–'],
          [name('recommendedNumberOfFixtures'), values.recommendedNumberOfFixtures || '–'],
          [name('illuminanceValueVerification'), `${values.illuminanceValueVerification} lx`],
          [name('powerDensity'), `${powerDensity} W/m²`, limit > 0 && powerDensity > limit],
          [name('convertThePowerDensityLimit'), limit ? `${limit} W/m²` : '–'],
        ]}
      />
      {unfit === 'area' ? <p>{text(name('noRoom'))}</p> : <Refusal label={unfit && name(unfit)} />}
    </DraggablePanel>
  )
}
