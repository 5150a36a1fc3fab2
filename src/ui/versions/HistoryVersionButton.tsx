/*
 * Toggles the version panel. Whether it is open is read from page state, which the panel itself
 * sets when it appears and goes, so closing it by other means updates the button too.
 */
import { Button } from 'antd'
import { useEditor, useKit, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { usePageState } from '../kit/state/pageState.ts'
import { showHistoryVersion, VERSION_PANEL } from './showVersions.ts'

/** On pads and phones: the versions in place of the other panels, and back. */
export default function HistoryVersionButton() {
  const text = useText()
  const editor = useEditor()
  const { dialogs } = useKit()
  const [isVisible] = usePageState('historyVersionPanelVisible')
  const [, setProperties] = usePageState('propertyVisible')
  return (
    <Button
      type="text"
      aria-pressed={isVisible ?? false}
      aria-label={text('noun.version.viewAllHistory')}
      icon={<Icon name="history" />}
      onClick={() => {
        if (isVisible) dialogs.closePanel(VERSION_PANEL)
        else if (editor) {
          // Hides the properties first, since the versions take their place.
          setProperties(false)
          showHistoryVersion(editor)
        }
      }}
    />
  )
}
