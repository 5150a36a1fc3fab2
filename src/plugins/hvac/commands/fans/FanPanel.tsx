/*
 * Shows the parameter panel of a fan and ties some of its fields together. When another symbol is
 * chosen, its description becomes the name; when another model is chosen, its length and width
 * replace those in the panel. What the model does is looked up from the current model number and
 * shown above the fields, so it follows the choice without being stored.
 */
import { useEditor, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { fanModel } from '../../objects/fans/fanModels.ts'

/** The values of fans. A model brings its size, and tells what it can do. */
export default function FanPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const drawing = useEditor()?.drawing
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) => {
        const next = { ...params, [field]: value }
        // A symbol that the drawing doesn't have, or one without a description, gives an empty
        // name rather than the name of the symbol before.
        if (field === 'symbolId') next.name = drawing?.getSymbol(value as string)?.attrs.description ?? ''
        const model = field === 'modelNum' ? fanModel(value) : undefined
        // The size of the model goes over whatever was typed. Without a model for the number,
        // length and width stay as they were.
        return model ? { ...next, length: model.length, width: model.width } : next
      }}
      above={(params) => {
        const model = fanModel(params.modelNum)
        return model && <div style={{ marginBottom: 8 }}>{text('hvac.fan.performance', { ...model })}</div>
      }}
    />
  )
}
