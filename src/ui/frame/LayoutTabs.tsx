/*
 * Shows the model and the sheets of a drawing as tabs, and lets the user switch, add, rename and
 * delete them. The sheets are read from the editor again with each event that may change them;
 * names and window width then decide how many tabs are shown, and the rest go into a list.
 * Position 0 among the tabs is the model, so an index for the editor is one less than the
 * position: -1 for the model, 0 for the first sheet. Changes go through the functions of sheets.ts
 * and come back by those events.
 */
import { type MouseEvent, useEffect, useMemo, useState } from 'react'
import type { BarItem } from '#common/program/bars.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { useBars } from '../bars/barState.ts'
import { textMeter } from '../bars/textWidth.ts'
import { ToolList } from '../bars/ToolList.tsx'
import { anyOf, useEditor, useEventValue, usePage, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { addLayout, deleteLayout, findLayout, renameLayout, updateVisibleLayoutIndex } from './sheets.ts'

interface Sheet {
  id: string
  name: string
}

/** The sheets and which of them is shown, as one text that changes with them. */
function useSheets(editor?: VelmoraEditor2d): { sheets: Sheet[]; active: number } {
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
  // Texts compare by content, so an event that leaves the sheets alone gives an equal text and the
  // memo below returns the same object. A fresh array each time would have the tabs measured anew.
  const text = useEventValue(changes, () =>
    JSON.stringify({
      sheets: editor?.drawing.layouts.map(({ cid, attrs }) => ({ id: cid, name: attrs.name ?? '' })) ?? [],
      active: editor?.drawing.activeLayoutIndex ?? -1,
    }),
  )
  return useMemo(() => JSON.parse(text), [text])
}

/** How many tabs the window has room for. */
function useVisibleCount(names: readonly string[]): number {
  const measure = useMemo(() => textMeter(700), [])
  const [width, setWidth] = useState(innerWidth)
  useEffect(() => {
    const resized = () => setWidth(innerWidth)
    addEventListener('resize', resized)
    return () => removeEventListener('resize', resized)
  }, [])
  return useMemo(() => updateVisibleLayoutIndex(names, width, measure), [names, width, measure])
}

/**
 * Leaving the field is what confirms the name: Enter and Tab only blur it, and onBlur hands over
 * the trimmed text.
 */
function NameField({ name, onEnd }: { name: string; onEnd(name?: string): void }) {
  return (
    <input
      defaultValue={name}
      autoFocus
      onFocus={(event) => event.target.select()}
      onBlur={(event) => onEnd(event.target.value.trim())}
      onKeyDown={(event) => {
        if (event.key === 'Escape') onEnd()
        // Past the name there is nothing to write: the keyboard goes back to the drawing.
        else if (event.key === 'Enter' || event.key === 'Tab') event.currentTarget.blur()
        else return
        // Tab must not move the focus on by itself, and handlers further up must not see a key
        // that was used here. Other keys have returned before this.
        event.preventDefault()
        event.stopPropagation()
      }}
    />
  )
}

/** The model, then as many sheets of the drawing as there is room for; the others are in a list. */
export function LayoutTabs() {
  const text = useText()
  const { dialogs } = usePage()
  const { device } = useBars()
  const editor = useEditor()
  const { sheets, active } = useSheets(editor)
  // The identifier of the sheet whose name is being edited, or empty for none.
  const [renamed, setRenamed] = useState('')
  const tabs = useMemo(() => [{ id: '', name: text('footbar.model') }, ...sheets], [sheets, text])
  const names = useMemo(() => tabs.map(({ name }) => name), [tabs])
  const count = useVisibleCount(names)
  // Has to stay below the hooks, which React needs in the same number at every render.
  if (!editor) return <div className="layout-tabs" />
  const { drawing } = editor
  const canChange = drawing.mode === DrawingMode.edit
  const isSmall = device.isPad || device.isPhone
  const shown = isSmall ? [] : tabs.slice(0, count)
  // Cut by what is really shown, not by count: on a pad or phone nothing is, so all tabs land in
  // the list.
  const hidden = tabs.slice(shown.length)

  const askToDelete = ({ id, name }: Sheet) =>
    dialogs.showDialog('confirm-dialog', {
      title: text('word.delete'),
      message: text('tips.deleteLayout', { name }),
      confirmButtonText: 'word.delete',
      onConfirm: () => {
        // Looked up only on confirming, as the sheet may have gone while the dialog was open.
        const layout = findLayout(editor, id)
        return layout && deleteLayout(editor, layout)
      },
    })
  const showMenu = (event: MouseEvent, sheet: Sheet) => {
    event.preventDefault()
    const menu = editor.layoutContextMenuView
    if (!canChange || !menu) return
    const ofSheet = [
      { name: text('word.delete'), handle: () => askToDelete(sheet) },
      { name: text('word.rename'), handle: () => setRenamed(sheet.id) },
    ]
    // The model has an empty identifier and so gets no entries to delete or rename it.
    menu.menuItems = [
      { name: text('noun.newLayout'), handle: () => void addLayout(editor) },
      ...(sheet.id ? ofSheet : []),
      { name: text('noun.dialog.cancel'), handle: () => undefined },
    ]
    menu.show({ x: event.clientX, y: event.clientY })
  }
  const finishRenaming = (id: string, name?: string) => {
    // Comes first, so that the field closes even if the sheet is gone or the name is empty; in
    // both cases nothing is renamed.
    setRenamed('')
    const layout = findLayout(editor, id)
    if (name && layout) void renameLayout(editor, layout, name)
  }
  const tab = (sheet: Sheet) => {
    // Finds the tab by identity, so callers must pass the very objects held in tabs, not copies.
    const index = tabs.indexOf(sheet) - 1
    // Without the first check the model would turn into a field whenever nothing is renamed, as
    // both are then empty.
    if (sheet.id && sheet.id === renamed)
      return <NameField key={sheet.id} name={sheet.name} onEnd={(name) => finishRenaming(sheet.id, name)} />
    return (
      <button
        key={sheet.id}
        type="button"
        role="tab"
        aria-selected={index === active}
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => editor.switchToLayout(index)}
        onDoubleClick={() => canChange && setRenamed(sheet.id)}
        onContextMenu={(event) => showMenu(event, sheet)}
      >
        {sheet.name}
      </button>
    )
  }
  // The active tab is shown even without room. With five tabs, room for three and sheet index 3
  // active, position 4 is hidden, so it is drawn after the first three and also stays marked in
  // the list.
  const current = hidden.find((sheet) => tabs.indexOf(sheet) - 1 === active)
  // The key leads back to the index on a press: an empty one finds position 0 and gives -1, the
  // model.
  const listed = hidden.map(
    (sheet): BarItem => ({ type: 'BUTTON', key: sheet.id, intlId: sheet.name, isSelected: sheet === current }),
  )

  return (
    <div className="layout-tabs" role="tablist" aria-label={text('footbar.sheets')}>
      {shown.map(tab)}
      {current && tab(current)}
      {hidden.length > 0 && (
        <ToolList
          label={text('footbar.moreSheets', { count: hidden.length })}
          title={text('footbar.sheets')}
          items={listed}
          onPress={({ key }) => editor.switchToLayout(tabs.findIndex(({ id }) => id === key) - 1)}
        >
          <Icon name="up" size={16} />
        </ToolList>
      )}
      {canChange && (
        <button
          type="button"
          className="layout-add"
          aria-label={text('noun.newLayout')}
          data-hint="noun.newLayout"
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => void addLayout(editor)}
        >
          <Icon name="plus" size={16} />
        </button>
      )}
    </div>
  )
}
