/*
 * Shows layer fields by group, with buttons that empty them all or bring back their usual values.
 * `useParams` holds one set of values for all the groups, and nothing but the confirm button here
 * sends it on through the dialog.
 */
import { Button } from 'antd'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import type { GroupedField } from './layersJig.ts'
import './layersPanel.css'

/** Layers in their groups. They count once they are confirmed, here or with Enter. */
export default function LayersPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialog, title } = inputs
  const fields = inputs.fields as unknown as readonly GroupedField[]
  const [values, change] = useParams(inputs)
  // A Set keeps the order of first appearance, so the groups stand in the order of their fields.
  const groups = [...new Set(fields.map(({ group }) => group))]
  // Gathers the new values of all groups into one change. Disabled fields are left out, so neither
  // button touches what the user can't edit.
  const setAll = (valueOf: (field: GroupedField) => string) =>
    change(Object.fromEntries(fields.filter(({ disabled }) => !disabled).map((field) => [field.field, valueOf(field)])))
  // A heading is needed only to tell several groups apart. Every group gets the full values and
  // the same `change`, and just its fields are filtered.
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={320} saveOptions="structureLayers">
      {groups.map((group) => (
        <section key={group}>
          {groups.length > 1 && <h4 className="layers-group">{text(`structure.layers.${group}`)}</h4>}
          <ParamFields
            fields={fields.filter((field) => field.group === group) as never}
            values={values}
            onChange={change}
          />
        </section>
      ))}
      <footer className="layers-footer">
        <Button size="small" onClick={() => setAll(() => '')}>
          {text('structure.layers.clearAll')}
        </Button>
        <Button size="small" onClick={() => setAll(({ usual }) => usual)}>
          {text('structure.layers.restore')}
        </Button>
        <Button size="small" type="primary" onClick={() => dialog.emit('confirm', values)}>
          {text('noun.dialog.confirm')}
        </Button>
      </footer>
    </DraggablePanel>
  )
}
