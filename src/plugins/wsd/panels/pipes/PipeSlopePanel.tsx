/*
 * Shows the values of the pipe slope command, with its one `slope` string split into two rows:
 * where the slope comes from, and its number. `take` turns both rows back into that string on the
 * way out. `source` lives just between these two steps and is never passed on to `change`.
 */
import { Button } from 'antd'
import type { ParamField } from '#common/program/paramFields.ts'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { NO_SLOPE, OWN_SLOPE, type PipeSlopeParams, startingSlope, tellsSlope } from './slopeFields.ts'

/** What is offered to whoever wants to enter a slope. */
const USUAL_SLOPE = '0.003'

/** Each pipe tells its own slope, or all tell the one that is entered. */
const slopeRows: readonly ParamField[] = [
  {
    ...{ field: 'source', message: 'wsd.pipeslope.source', kind: 'select', default: 'own', when: tellsSlope },
    options: ['own', 'entered'].map((value) => ({ value, message: `wsd.pipeslope.source.${value}` })),
  },
  {
    ...{ field: 'slope', message: 'wsd.pipeslope.value', kind: 'number', default: 0, min: 0, max: 1000, step: 0.001 },
    when: (params) => tellsSlope(params as PipeSlopeParams) && params.source === 'entered',
  },
]

/** Labels of pipes with slope, length or flow. The command is told what was changed, since some changes begin anew. */
export default function PipeSlopePanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const [values, change] = useParams({ ...inputs, params: startingSlope(inputs.params) })
  const { dialog, title, fields } = inputs
  const { slope } = values as PipeSlopeParams
  // Worked out from the string: '读图' gives 'own', while '0.003' and '-1' both give 'entered'.
  const source = slope === OWN_SLOPE ? 'own' : 'entered'
  const isMissing = slope === NO_SLOPE
  // A missing slope leaves the box empty; '-1' would show as a number below the field's minimum of
  // 0.
  const shown = { ...values, source, slope: isMissing ? undefined : Number(slope) }

  const take = ({ source: chosen, ...changes }: Record<string, unknown>) => {
    // A chosen source replaces the slope whole: 'entered' begins at 0.003, whatever number was
    // there before.
    if (chosen) changes.slope = chosen === 'own' ? OWN_SLOPE : USUAL_SLOPE
    else if ('slope' in changes) changes.slope = String(changes.slope ?? NO_SLOPE)
    // The keys are read after `slope` is set and `source` is taken out, so a chosen source is told
    // as ['slope']. An emptied number arrives here as '-1'.
    change({ ...changes, changeKeys: Object.keys(changes) })
  }
  const rows = fields.flatMap((field) => (field.field === 'slope' ? slopeRows : field))
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={280} saveOptions="commandPanel">
      <ParamFields fields={rows} values={shown} onChange={take} />
      {tellsSlope(values as PipeSlopeParams) && (
        <p>
          <Button size="small" onClick={() => change({ changeKeys: ['selectSlope'] })}>
            {text('wsd.pipeslope.pick')}
          </Button>
          {isMissing && <span role="alert"> {text('wsd.pipeslope.noNumber')}</span>}
        </p>
      )}
    </DraggablePanel>
  )
}
