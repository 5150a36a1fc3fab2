/*
 * Wraps the shared parameter panel, passing its inputs through, and adds a button beneath that
 * opens the dialog for tray settings.
 */
import { Button } from 'antd'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'

/** The values of trays, and the way to their layers. */
export default function BridgePanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  // The below prop follows the spread, so it replaces one that the inputs might carry.
  return (
    <ParamPanel
      {...inputs}
      below={() => (
        <Button
          size="small"
          block
          style={{ marginTop: 8 }}
          onClick={() => dialogs.showDialog('bridge-setting-dialog', {})}
        >
          {text('cmd.bridgeSetting')}
        </Button>
      )}
    />
  )
}
