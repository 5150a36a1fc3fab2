/*
 * Shows the usual parameter panel with a small button under it that opens the duct settings at
 * their dimension tab. The inputs are handed on as they come, except that `below` is set after
 * them and so wins over theirs.
 */
import { Button } from 'antd'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'

/** What to label, and the way to how labels look. */
export default function AirDuctDimensionPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  return (
    <ParamPanel
      {...inputs}
      below={() => (
        <div style={{ marginTop: 8, textAlign: 'end' }}>
          <Button
            size="small"
            onClick={() => dialogs.showDialog('wind-pipe-setting-dialog', { chooseTab: 'dimensionSetting' })}
          >
            {text('hvac.setting.dimensionSetting')}
          </Button>
        </div>
      )}
    />
  )
}
