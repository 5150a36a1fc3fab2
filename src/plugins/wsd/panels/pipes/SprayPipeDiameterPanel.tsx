/*
 * Lets the user choose the sizes of sprinkler pipes by a hazard, or change them one by one in the
 * material dialog. What is kept is the list `sizes`; the hazard is worked out from it at each
 * render, so the two can't disagree. Both ways end in `change`, and the start button hands on the
 * current values with 'confirm'.
 */
import { Button } from 'antd'
import type { ParamField } from '#common/program/paramFields.ts'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { type Hazard, hazardOf, hazards, type SpraySize, sizesFor } from './spraySizes.ts'

const OWN = 'own'

/** How sprinkler pipes get their sizes. */
export default function SprayPipeDiameterPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const { dialog, title, fields } = inputs
  const [values, change] = useParams(inputs)
  const sizes: readonly SpraySize[] = values.sizes
  const hazard = hazardOf(sizes) ?? OWN

  // 'own' is offered just while the limits match no hazard, as after size 40 of 'medium' was set
  // to 5 sprinklers. It can be left, but not chosen.
  const hazardField: ParamField = {
    ...{ field: 'hazard', message: 'wsd.spray.hazard', kind: 'select', default: OWN },
    options: [...hazards, ...(hazard === OWN ? [OWN] : [])].map((value) => ({ value, message: `wsd.spray.${value}` })),
  }
  // The old sizes go in too, so that a material chosen for a diameter outlives the change of
  // hazard.
  const take = ({ hazard: chosen, ...changes }: { hazard?: Hazard | typeof OWN }) =>
    change(chosen && chosen !== OWN ? { sizes: sizesFor(chosen, sizes) } : changes)
  const edit = () =>
    dialogs.showDialog('MATERIAL_SETTING_DIALOG', { sizes }, (event, next) => {
      if (event === 'confirm') change({ sizes: next })
    })
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={280} saveOptions="commandPanel">
      <ParamFields
        fields={[hazardField, ...fields.filter(({ field }) => field !== 'sizes')]}
        values={{ ...values, hazard }}
        onChange={take}
      />
      <p>
        <Button size="small" onClick={edit}>
          {text('wsd.spray.edit')}
        </Button>{' '}
        <Button size="small" type="primary" onClick={() => dialog.emit('confirm', values)}>
          {text('wsd.spray.start')}
        </Button>
      </p>
    </DraggablePanel>
  )
}
