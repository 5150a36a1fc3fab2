import { useEditor } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/ParamPanel.tsx'

/** The values of dampers and caps, which go by the name of their symbol. */
export default function AirValvePanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const drawing = useEditor()?.drawing
  const nameOf = (id: unknown) => drawing?.getSymbol(id as string)?.attrs.description
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) => ({
        ...{ ...params, [field]: value },
        ...(field === 'symbolId' && { name: nameOf(value) ?? '' }),
      })}
    />
  )
}
