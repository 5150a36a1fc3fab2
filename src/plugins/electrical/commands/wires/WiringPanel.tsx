/*
 * Shows the parameters of the next wire in a draggable panel beside the drawing. Values come from
 * `useParams`; each edit goes through `withFollowing`, which may adapt other values to it, before
 * it is stored. Without a drawing the edit is stored as it is.
 */
import { Button } from 'antd'
import { useEditor, useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { type WiringParams, withFollowing } from './wiringParams.ts'
import './wires.css'

/** Layer, loop number and crossings of the next wire. The wire setting is a click away. */
export default function WiringPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const drawing = useEditor()?.drawing
  const [values, change] = useParams(inputs)
  const { dialog, title, fields } = inputs
  const params = values as WiringParams
  // The layers that are offered depend on the list.
  const shown = fields.map((field) => (field.kind === 'wireLayer' ? { ...field, list: params.wiringCategory } : field))
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={264} saveOptions="commandPanel">
      <ParamFields
        fields={shown}
        values={values}
        onChange={(changes) => change(drawing ? withFollowing(params, changes, drawing) : changes)}
      />
      <div className="wire-setting-link">
        <Button size="small" onClick={() => dialogs.showDialog('wire-setting-dialog', {})}>
          {text('cmd.wireSetting')}
        </Button>
      </div>
    </DraggablePanel>
  )
}
