import { DialogFrame } from '#ui/kit/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/ParamPanel.tsx'

/** What a room is called and how large it is. The drawing shows each change, and keeps it when it is confirmed. */
export default function EditRoomInfo(inputs: DialogContentProps<ParamPanelInputs>) {
  const [values, change] = useParams(inputs)
  return (
    <DialogFrame
      dialog={inputs.dialog}
      header={{ titleIntlId: inputs.title }}
      footer={['cancel', 'confirm']}
      width={320}
      mask={false}
      value={values}
    >
      <ParamFields fields={inputs.fields} values={values} onChange={change} />
    </DialogFrame>
  )
}
