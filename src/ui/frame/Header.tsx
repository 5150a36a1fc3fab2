import { CloudSyncOutlined, CompassOutlined, ExpandOutlined, RedoOutlined, UndoOutlined } from '@ant-design/icons'
import { Button, Tooltip } from 'antd'
import type { ReactNode } from 'react'
import type { QueueState } from '#database/commit/queue.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { EventManager } from '#common/events.ts'
import { ReconnectIndicator } from '../service/ReconnectIndicator.tsx'
import { useEditor, useEventValue, usePage, useText } from '../kit/context.ts'

interface ToolProps {
  id: string
  icon: ReactNode
  disabled?: boolean
  onClick(): void
}

/** A click on a tool leaves the keyboard with the drawing. */
function Tool({ id, icon, disabled, onClick }: ToolProps) {
  const label = useText()(id)
  return (
    <Tooltip title={label} mouseEnterDelay={0.6}>
      <Button
        type="text"
        aria-label={label}
        icon={icon}
        disabled={disabled}
        onMouseDown={(event) => event.preventDefault()}
        onClick={onClick}
      />
    </Tooltip>
  )
}

interface Queue {
  state: QueueState
  stateChanged: EventManager<[QueueState]>
}

const stateTexts: Partial<Record<QueueState, string>> = {
  sending: 'tips.commit.sending',
  noAnswer: 'tips.commit.noAnswer',
  signIn: 'tips.commit.signIn',
}

/** Whether everything drawn has reached the server. */
function CommitState() {
  const text = useText()
  const { app } = usePage()
  const queue = useEventValue<Queue | undefined>(app.events.drawingRenderCompleted, () => app.drawing?.transactionQueue)
  const state = useEventValue(queue?.stateChanged, () => queue?.state ?? 'idle')
  const message = stateTexts[state]
  return message ? (
    <span className={`commit-state ${state}`} role="status">
      <CloudSyncOutlined /> {text(message)}
    </span>
  ) : null
}

/** For whoever opened a drawing only to look, and may change it. */
function EditModeButton() {
  const text = useText()
  const { app } = usePage()
  const editor = useEditor()
  if (!editor?.drawingCanEdit || editor.drawingMode !== DrawingMode.read) return null
  return (
    <Button size="small" type="primary" onClick={() => void app.changeEditorMode(DrawingMode.edit)}>
      {text('enterFullEditor')}
    </Button>
  )
}

export function Header({ drawingName }: { drawingName?: string }) {
  const text = useText()
  const editor = useEditor()
  const history = editor?.drawing.operationHistory
  const canUndo = useEventValue(history?.onChanged, () => history?.canUndo ?? false)
  const canRedo = useEventValue(history?.onChanged, () => history?.canRedo ?? false)
  // Sheets have no compass.
  const isModel = useEventValue(editor?.drawingView.viewEvents.spaceChanged, () => !editor?.drawing.activeLayout)
  return (
    <header className="editor-header">
      <a className="editor-home" href="/" title={text('menu.drawings')}>
        Velmora CAD
      </a>
      <Tool id="menu.undo" icon={<UndoOutlined />} disabled={!canUndo} onClick={() => editor?.undo()} />
      <Tool id="menu.redo" icon={<RedoOutlined />} disabled={!canRedo} onClick={() => editor?.redo()} />
      <Tool
        id="menu.zoomExtent"
        icon={<ExpandOutlined />}
        disabled={!editor}
        onClick={() => editor?.drawingView.zoomExtent()}
      />
      <Tool
        id="menu.viewcube"
        icon={<CompassOutlined />}
        disabled={!editor || !isModel}
        onClick={() => editor?.viewcube?.toggle()}
      />
      <h1>{drawingName}</h1>
      <ReconnectIndicator />
      <CommitState />
      <EditModeButton />
    </header>
  )
}
