import { Button } from 'antd'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import './waterPanel.css'

/** The values of a command that draws on the layers of the pipeline setting, which is a click away. */
export default function WaterPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  return (
    <ParamPanel
      {...inputs}
      below={() => (
        <div className="water-setting">
          <Button size="small" onClick={() => dialogs.showDialog('wsd-pipeline-setting-dialog', {})}>
            {text('cmd.pipelineSetting')}
          </Button>
        </div>
      )}
    />
  )
}
