import { useRef } from 'react'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'

/** What a room is called and how large it is. The drawing shows each change, and keeps it when it is confirmed. */
export default function EditRoomInfo(inputs: DialogContentProps<ParamPanelInputs>) {
  const [values, change] = useParams(inputs)
  const latest = useRef(values)
  latest.current = values
  const confirm = () => {
    inputs.dialog.emit('confirm', latest.current)
    inputs.dialog.close('confirm')
  }
  return (
    <DialogFrame
      dialog={inputs.dialog}
      header={{ titleIntlId: inputs.title }}
      footer={['cancel', 'confirm']}
      width={320}
      mask={false}
      value={values}
    >
      <div
        data-focus
        role="presentation"
        // The fields keep their keys to themselves.
        onKeyDownCapture={({ key, nativeEvent }) => {
          // First the field takes what was typed.
          if (key === 'Enter' && !nativeEvent.isComposing) setTimeout(confirm)
        }}
      >
        <ParamFields fields={inputs.fields} values={values} onChange={change} />
      </div>
    </DialogFrame>
  )
}
