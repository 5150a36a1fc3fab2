import { Button } from 'antd'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'

/** The values of a command that draws on the layers of pipes, which are a click away. */
export default function PipePanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  return (
    <ParamPanel
      {...inputs}
      below={({ pipeLine, pipeType }) => (
        <div style={{ marginTop: 8, textAlign: 'end' }}>
          <Button
            size="small"
            onClick={() => dialogs.showDialog('pipeline-setting-dialog', { kind: pipeLine ?? pipeType })}
          >
            {text('cmd.pipelineSetting')}
          </Button>
        </div>
      )}
    />
  )
}
