/*
 * Shows a panel with the properties that the selected objects share, and hands edits back. The
 * outer component decides whether the panel is there; the inner one owns a PaletteState for one
 * editor. That state tells of news through its `changed` event, upon which the content is read
 * again and drawn as groups of rows. Edits, focus and the chosen kind go the other way, as calls
 * on the same state.
 */
import { Select } from 'antd'
import { readDevice } from '#common/page/device.ts'
import { useCallback, useEffect, useState } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { useEditor, useEventValue, useKit, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { useRoomBeside } from '../kit/state/keepPlace.ts'
import { usePageState } from '../kit/state/pageState.ts'
import type { PropertyFormItem } from './formData.ts'
import { PaletteState } from './paletteState.ts'
import { PropertyRow } from './PropertyRow.tsx'
import './properties.css'

/** Beside the drawing, while the user wants it: what the selected objects have in common. */
export default function PropertyPalette() {
  const [isVisible] = usePageState('propertyVisible')
  const editor = useEditor()
  const { dialogs } = useKit()
  const [, setComments] = usePageState('commentPanelVisible')
  useRoomBeside(editor, isVisible)
  // Tied to the visibility and not to each render, so that on a pad or phone the other panels are
  // closed when the palette opens, and one opened later is not closed by a mere redraw. Elsewhere
  // they stay open beside it.
  useEffect(() => {
    const { isPad, isPhone } = readDevice()
    if (!isVisible || !(isPad || isPhone)) return
    // There is room for one of them.
    dialogs.closeAllPanel()
    dialogs.closeDialog('setting-dialog')
    setComments(false)
  }, [isVisible, dialogs, setComments])
  // The key gives another editor a freshly mounted palette, so nothing of the former drawing's
  // state is carried over.
  return isVisible && editor ? <Palette key={editor.id} editor={editor} /> : null
}

function Palette({ editor }: { editor: VelmoraEditor2d }) {
  const text = useText()
  const [, setIsVisible] = usePageState('propertyVisible')
  const [state, setState] = useState<PaletteState>()
  // Made in an effect, so that each state is disposed of when the editor or the language function
  // changes, or the palette goes. Until the effect has run there is no state, hence the `?.`
  // below.
  useEffect(() => {
    const made = new PaletteState(editor.drawingView as unknown as ViewHost, text)
    setState(made)
    return () => made.dispose()
  }, [editor, text])
  const content = useEventValue(state?.changed, () => state?.content)
  // Both callbacks stay the same function as long as the state does. A new one at each render
  // would make the memoized rows render again even where their item is unchanged.
  const onChange = useCallback((item: PropertyFormItem, value: unknown) => state?.change(item, value), [state])
  const onFocus = useCallback((key: string) => state?.focus(key), [state])
  // Without content the count is 0, so the header shows the title and the body the hint to select
  // something.
  const { groups = [], kinds = [], count = 0, filter } = content ?? {}
  // Kinds with 3 and 2 objects give 5, and the list then begins with an entry for all 5, whose
  // value is ''. Choosing that entry passes undefined, which means no filter.
  const all = kinds.reduce((sum, kind) => sum + kind.count, 0)
  const options = kinds.map((kind) => ({ value: kind.typeName, label: `${kind.name} (${kind.count})` }))
  const title = text('noun.propertiesPanel')
  return (
    <aside className="property-palette" aria-label={title}>
      <header>
        {count ? (
          <Select<string>
            size="small"
            variant="borderless"
            popupMatchSelectWidth={false}
            aria-label={text('palette.kinds')}
            disabled={kinds.length < 2}
            value={filter ?? (kinds.length > 1 ? '' : kinds[0].typeName)}
            options={
              kinds.length > 1 ? [{ value: '', label: text('palette.all', { count: all }) }, ...options] : options
            }
            onChange={(chosen) => state?.choose(chosen || undefined)}
          />
        ) : (
          <span>{title}</span>
        )}
        <button type="button" aria-label={text('palette.close')} onClick={() => setIsVisible(false)}>
          <Icon name="close" size={16} />
        </button>
      </header>
      {count ? (
        <div className="property-groups">
          {groups.map(({ name, items }) => (
            <details key={name} open>
              <summary>{name}</summary>
              {items.map((item) => (
                <PropertyRow
                  key={`${item.key} ${item.displayName}`}
                  item={item}
                  isLocked={state?.isLocked ?? true}
                  onChange={onChange}
                  onFocus={onFocus}
                />
              ))}
            </details>
          ))}
        </div>
      ) : (
        <p className="property-none">{text('palette.none')}</p>
      )}
    </aside>
  )
}
