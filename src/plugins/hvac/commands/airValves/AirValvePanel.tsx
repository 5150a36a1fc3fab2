import { useEditor } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { valveName } from '../../library/usual.ts'

/** The values of dampers and caps, which go by the name of their symbol. */
export default function AirValvePanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const drawing = useEditor()?.drawing
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) => ({
        ...{ ...params, [field]: value },
        ...(field === 'symbolId' && { name: valveName(drawing?.getSymbol(value as string)) }),
      })}
    />
  )
}
