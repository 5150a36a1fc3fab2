import { PlusOutlined } from '@ant-design/icons'
import { type MouseEvent, useMemo, useState } from 'react'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { anyOf, useEditor, useEventValue, usePage, useText } from '../kit/context.ts'
import { addLayout, deleteLayout, renameLayout } from './sheets.ts'

/** The names of the sheets and which of them is shown, as one text that changes with them. */
function useSheets(editor?: VelmoraEditor2d): { names: string[]; active: number } {
  const { app } = usePage()
  const changes = useMemo(
    () =>
      anyOf(
        editor?.events.activeLayoutChanged,
        editor?.drawing.events.onCompleteCommit,
        app.events.drawingRenderCompleted,
      ),
    [editor, app],
  )
  const text = useEventValue(changes, () =>
    JSON.stringify({
      names: editor?.drawing.layouts.map((layout) => layout.attrs.name ?? '') ?? [],
      active: editor?.drawing.activeLayoutIndex ?? -1,
    }),
  )
  return useMemo(() => JSON.parse(text), [text])
}

/** The model, then the sheets of the drawing. */
export function LayoutTabs() {
  const text = useText()
  const { dialogs } = usePage()
  const editor = useEditor()
  const { names, active } = useSheets(editor)
  const [renamed, setRenamed] = useState(-1)
  if (!editor) return <div className="layout-tabs" />
  const { drawing } = editor
  const canChange = drawing.mode === DrawingMode.edit

  const askToDelete = (index: number) => {
    const layout = drawing.layouts[index]
    dialogs.showDialog('confirm-dialog', {
      title: text('noun.delete'),
      message: text('tips.deleteLayout', { name: names[index] }),
      confirmButtonText: 'noun.delete',
      onConfirm: () => deleteLayout(editor, layout),
    })
  }
  const showMenu = (event: MouseEvent, index: number) => {
    event.preventDefault()
    if (!canChange) return
    const menu = editor.layoutContextMenuView
    if (!menu) return
    const ofSheet = [
      { name: text('noun.delete'), handle: () => askToDelete(index) },
      { name: text('noun.rename'), handle: () => setRenamed(index) },
    ]
    menu.menuItems = [
      { name: text('noun.newLayout'), handle: () => void addLayout(editor) },
      ...(index >= 0 ? ofSheet : []),
      { name: text('noun.dialog.cancel'), handle: () => undefined },
    ]
    menu.show({ x: event.clientX, y: event.clientY })
  }
  const finishRenaming = (index: number, name: string) => {
    setRenamed(-1)
    void renameLayout(editor, drawing.layouts[index], name.trim())
  }

  return (
    <div className="layout-tabs" role="tablist">
      {[text('footbar.model'), ...names].map((name, i) => {
        const index = i - 1
        if (index >= 0 && index === renamed)
          return (
            <input
              key={index}
              defaultValue={name}
              autoFocus
              onFocus={(event) => event.target.select()}
              onBlur={(event) => finishRenaming(index, event.target.value)}
              onKeyDown={(event) => {
                if (event.key === 'Escape') setRenamed(-1)
                // Past the name there is nothing to write: the keyboard goes back to the drawing.
                else if (event.key === 'Enter' || event.key === 'Tab') event.currentTarget.blur()
                else return
                event.preventDefault()
                event.stopPropagation()
              }}
            />
          )
        return (
          <button
            key={index}
            type="button"
            role="tab"
            aria-selected={index === active}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => editor.switchToLayout(index)}
            onDoubleClick={() => canChange && index >= 0 && setRenamed(index)}
            onContextMenu={(event) => showMenu(event, index)}
          >
            {name}
          </button>
        )
      })}
      {canChange && (
        <button
          type="button"
          className="layout-add"
          title={text('noun.newLayout')}
          aria-label={text('noun.newLayout')}
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => void addLayout(editor)}
        >
          <PlusOutlined />
        </button>
      )}
    </div>
  )
}
