/*
 * Edits a list of symbols as one field of a parameter panel: the library browser adds entries and
 * the buttons remove them. The field keeps no list of its own; each change hands a new array to
 * onChange and returns as value.
 */
import { shownName } from '#common/storedNames.ts'
import { CloseOutlined } from '@ant-design/icons'
import type { Major } from '#database/library/symbolLibrary.ts'
import { useEditor, useKit, useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { SymbolLibraryBrowser } from '#ui/libraries/SymbolLibraryBrowser.tsx'
import './symbolList.css'

interface Entry {
  id: string
  description: string
}

/** Symbols in the order in which they were picked from the library. */
export default function SymbolListField({ field: { library }, value = [], onChange }: FieldProps<Entry[]>) {
  const text = useText()
  const { dialogs } = useKit()
  const drawing = useEditor()?.drawing
  // Stands after the hooks, which have to run on each render. Without a drawing or a library there
  // is nothing to browse.
  if (!drawing || !library) return null
  const { major, ...more } = library
  const add = ({ id, description = '' }: { id: string; description?: string }) => {
    // An id may occur once only, since it is the React key and removal filters by it. Picking a
    // listed symbol again leaves the list alone and opens a notice.
    if (!value.some((entry) => entry.id === id)) {
      // Appending keeps the order of picking. The description is stored in its shown form, so the
      // list can print it directly.
      onChange([...value, { id, description: shownName(description) }])
      return
    }
    dialogs.showDialog('confirm-dialog', {
      title: text('arch.legend.repeat'),
      icon: 'warning',
      message: text('arch.legend.selected'),
      footer: ['confirm'],
      width: 320,
    })
  }
  return (
    <div className="symbol-list">
      <ol>
        {value.map(({ id, description }) => (
          <li key={id}>
            <span>{description}</span>
            <button
              type="button"
              aria-label={text('arch.legend.remove', { name: description })}
              onClick={() => onChange(value.filter((entry) => entry.id !== id))}
            >
              <CloseOutlined aria-hidden />
            </button>
          </li>
        ))}
      </ol>
      <SymbolLibraryBrowser drawing={drawing} major={major as Major} {...more} onChange={add} />
    </div>
  )
}
