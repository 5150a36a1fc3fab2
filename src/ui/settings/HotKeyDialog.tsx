/*
 * Lets the user edit the short names of all commands and hands the changes to the editor's
 * hotKeySetting in one go. Typing, adding and removing build up a pending Edits value in state
 * through the helpers of hotKeyEdits, and the rows show the keys as they would be after these
 * edits. Confirming, or choosing to apply when closing, runs apply, which either reports a
 * conflict and returns false or announces the change on the app. Search and scroll position decide
 * what is listed and which category button is pressed.
 */
import { Input } from 'antd'
import { useMemo, useRef, useState } from 'react'
import { ask } from '#common/program/notify.ts'
import type { HotKeyEntry } from '#commands/input/hotKeySetting.ts'
import { tablesOf } from '../bars/custom/customBars.ts'
import { toolsOfModules } from '../bars/custom/strip.ts'
import { useEditor, usePage, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { addKey, applyEdits, type Edits, editedKeys, removeKey, setHotKey, sortHotKey } from './hotKeyEdits.ts'
import './hotKeys.css'

/**
 * Leeway in pixels for follow: at scrollTop 100 a section that starts at 128 counts as reached,
 * one at 129 does not yet.
 */
const ROW_HEIGHT = 28
/**
 * Shared by row, which sets the id, and apply, which looks the row up by it.
 */
const rowId = (name: string) => `hotkey-${name}`

/** The short names of all commands. They change together, when they are applied. */
export default function HotKeyDialog({ dialog }: DialogContentProps) {
  const text = useText()
  const { app } = usePage()
  const hotKeys = useEditor()?.hotKeySetting
  const [edits, setEdits] = useState<Edits>([])
  const [search, setSearch] = useState('')
  // The result of the last apply, undefined when nothing clashed. Any further edit clears it
  // through change.
  const [conflict, setConflict] = useState<{ edited: string; other: HotKeyEntry }>()
  // Set by scrolling alone, so it can name a category that the search has since hidden; the first
  // button then counts as pressed.
  const [category, setCategory] = useState<string>()
  const list = useRef<HTMLDivElement>(null)
  // A tool's action is either the command name itself or an object with cmd; tools without a
  // command yield an empty array, which flatMap drops. Edits are no dependency, so typing does not
  // sort the list again.
  const categories = useMemo(() => {
    const tools = toolsOfModules(tablesOf(app)).flatMap(({ module, item: { action } }) => {
      const cmd = typeof action === 'object' ? action.cmd : action
      return cmd ? { module, cmd } : []
    })
    return sortHotKey(hotKeys?.list ?? [], tools)
  }, [app, hotKeys])
  // Stands after the hooks, because React needs the same hooks to run on every render.
  if (!hotKeys) return null

  const wanted = search.trim().toUpperCase()
  // Matches the pending keys, not the stored ones. An empty search matches every entry, as any
  // string includes ''.
  const isWanted = (entry: HotKeyEntry) =>
    [entry.displayName, entry.defaultKeyFullName, ...editedKeys(edits, entry)].some((name) =>
      name.toUpperCase().includes(wanted),
    )
  // Categories left without entries are dropped, so the buttons and the sections come from the
  // same list.
  const shown = categories
    .map(({ key, entries }) => ({ key, entries: entries.filter(isWanted) }))
    .filter(({ entries }) => entries.length)
  const labelOf = (key: string) => text(key === 'other' ? 'hotKeys.other' : `menu.left.${key}`)

  const change = (next: Edits) => {
    setEdits(next)
    setConflict(undefined)
  }
  /** Both names that are in each other's way are marked, and the other one is brought into view. */
  const apply = (): boolean => {
    const found = applyEdits(hotKeys, edits)
    setConflict(found)
    if (found) {
      // The other entry may be filtered out by the search, and then it has no row to scroll to.
      setSearch('')
      const id = rowId(found.other.defaultKeyFullName)
      // Waits for the next frame to let React draw the unfiltered list first.
      requestAnimationFrame(() => document.getElementById(id)?.scrollIntoView({ block: 'center' }))
      return false
    }
    app.events.hotKeyChanged.dispatch()
    return true
  }
  // Without edits it closes unasked. Otherwise true needs both the apply answer and an apply
  // without conflict; every other outcome gives false.
  const mayClose = async (): Promise<boolean> => {
    if (!edits.length) return true
    const answer = await ask('noun.hotKey.saveChangeBeforeClose', ['noun.dialog.cancel', 'noun.dialog.apply'])
    return answer === 'noun.dialog.apply' && apply()
  }
  const follow = () => {
    const { current } = list
    if (!current) return
    const blocks = [...current.querySelectorAll<HTMLElement>('section')]
    // Sections stand in document order, so the last one whose top has been passed is the current
    // one; above them all the first is taken, and an empty list gives undefined. offsetTop counts
    // from the nearest positioned ancestor, so the comparison relies on that being the scrolling
    // list.
    const reached = blocks.findLast((block) => block.offsetTop - ROW_HEIGHT <= current.scrollTop) ?? blocks[0]
    setCategory(reached?.dataset.category)
  }
  // A key has no identity but its index, which is what setHotKey and removeKey are given.
  const row = (entry: HotKeyEntry) => {
    const { defaultKeyFullName: name, displayName } = entry
    const isMarked = conflict && (conflict.edited === name || conflict.other.defaultKeyFullName === name)
    return (
      <li key={name} id={rowId(name)} className={isMarked ? 'marked' : undefined}>
        <span title={name}>{displayName}</span>
        {editedKeys(edits, entry).map((key, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a key is known by its place
          <span key={i} className="hotkey">
            <input
              aria-label={displayName}
              value={key}
              maxLength={16}
              onChange={({ target }) => change(setHotKey(edits, entry, i, target.value))}
            />
            <button
              type="button"
              aria-label={text('hotKeys.remove')}
              onClick={() => change(removeKey(edits, entry, i))}
            >
              <Icon name="close" size={16} />
            </button>
          </span>
        ))}
        <button
          type="button"
          aria-label={text('hotKeys.add')}
          title={text('hotKeys.add')}
          onClick={() => change(addKey(edits, entry))}
        >
          <Icon name="plus" size={16} />
        </button>
      </li>
    )
  }
  return (
    <DialogFrame
      dialog={dialog}
      name="hotkeys"
      header={{ titleIntlId: 'cmd.hotKeyManager' }}
      footer={['cancel', 'confirm']}
      width={600}
      mayClose={mayClose}
      clickEvent={(mode) => mode !== 'confirm' || apply()}
    >
      <Input
        data-focus
        allowClear
        size="small"
        aria-label={text('hotKeys.search')}
        placeholder={text('hotKeys.search')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      <div className="hotkeys">
        <nav>
          {shown.map(({ key }, i) => (
            <button
              key={key}
              type="button"
              aria-pressed={key === category || (i === 0 && !shown.some((one) => one.key === category))}
              onClick={() => list.current?.querySelector(`[data-category="${key}"]`)?.scrollIntoView()}
            >
              {labelOf(key)}
            </button>
          ))}
        </nav>
        <div ref={list} onScroll={follow}>
          {shown.map(({ key, entries }) => (
            <section key={key} data-category={key}>
              <h4>{labelOf(key)}</h4>
              <ul>{entries.map(row)}</ul>
            </section>
          ))}
          {!shown.length && <p>{text('hotKeys.none')}</p>}
        </div>
      </div>
      <p role="alert" className="hotkeys-conflict">
        {conflict && text('hotKeys.taken', { name: conflict.other.displayName })}
      </p>
    </DialogFrame>
  )
}
