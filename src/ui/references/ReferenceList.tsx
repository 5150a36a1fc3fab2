/*
 * Lists the drawings referenced by the open one, indented by level, and runs the actions of their
 * menus. ReferenceList supplies the panel and keys List by the editor's id, so another editor
 * starts with fresh state. The drawing is the source: reload reads the rows and the opacity from
 * it at first, on the manager's update event and after commits that touch a reference. Work
 * started through change ends with a reload as well.
 */
import { Button, Dropdown, Empty, Input } from 'antd'
import { useCallback, useEffect, useState } from 'react'
import { editorAddress } from '#common/protocol/endpoints.ts'
import { plainSigns } from '#common/page/typing.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { loadVersion, referencesIn, switchVersions } from '#editor/app/referenceVersions.ts'
import { attempt } from '../kit/state/attempt.ts'
import { useEditor, useEvent, useKit, usePage, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { removeReferences, updateReferences } from './changes.ts'
import { compareReference } from './compare.ts'
import { VERSION_CHOICE } from './keys.ts'
import { placeReference, showUpdates, triggerSelectDrawing } from './manager.ts'
import {
  findReference,
  isDisabledButton,
  loadRows,
  readOpacity,
  type ReferenceRow,
  type RowAction,
} from './referenceRows.ts'
import './references.css'

/** The drawings that are shown in this one. */
export default function ReferenceList({ dialog }: DialogContentProps) {
  const text = useText()
  // Can be missing; the panel is then shown without a list.
  const editor = useEditor()
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('noun.externalReference.title')}
      left={64}
      top={110}
      width={360}
      height={360}
      saveOptions="references"
    >
      {editor && <List key={editor.id} editor={editor} />}
    </DraggablePanel>
  )
}

/** Drawings that are shown twice, or inside each other, have a row for each time. */
const keyOf = ({ level, id }: ReferenceRow) => `${level} ${id}`

/** What somebody said of the state that a reference shows, when he kept it. */
function Details({ row: { version, name } }: { row: ReferenceRow }) {
  const { locale } = usePage().app.intl
  // A reference without a version shows the current state of its drawing, so there is no note to
  // display.
  if (!version) return null
  const when = new Date(version.createdAt).toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' })
  return (
    <section className="reference-details" aria-label={name}>
      {version.description && <p>{version.description}</p>}
      <small>
        {when} · {version.creator}
      </small>
    </section>
  )
}

function List({ editor }: { editor: VelmoraEditor2d }) {
  const text = useText()
  const { app } = usePage()
  const { dialogs } = useKit()
  const { drawing } = editor
  const manager = referencesIn(drawing)
  // Undefined until the first load, so that the "none" picture appears only once the list is known
  // to be empty.
  const [loaded, setRows] = useState<ReferenceRow[]>()
  const [opacity, setOpacity] = useState('')
  const [chosen, setChosen] = useState<string>()

  const rows = loaded ?? []

  const reload = useCallback(async () => {
    const found = await loadRows(app.apiService, drawing)
    setRows(found)
    // One field serves all references, so it shows the opacity of the first one; with no
    // reference, or none set, it shows 0.
    const [first] = referencesIn(drawing).getExternalReferences()
    setOpacity(String(first?.attrs.opacity ?? 0))
  }, [app, drawing])
  useEffect(() => void reload(), [reload])
  useEvent(
    manager.drawingUpdateEvent,
    useCallback((_id: string) => void reload(), [reload]),
  )
  // Placed, taken back or erased, here or by somebody else.
  useEvent(
    drawing.events.onCompleteCommit,
    useCallback(
      (actions: ActionItem[], _name: string) => {
        // Other commits are passed over, or every edit of the drawing would load the rows again.
        if (actions.some(({ entity }) => entity?.typeName === 'externalReference')) void reload()
      },
      [reload],
    ),
  )

  // The rows aren't patched by hand: when the work is over, they are read again from the drawing.
  const change = (work: () => Promise<unknown>) => void attempt(work).then(reload)
  const switchTo = (row: ReferenceRow, id: string) =>
    change(async () => {
      // The version is loaded before anything is switched, and a falsy answer leaves the reference
      // as it is.
      if (await loadVersion(drawing, id)) {
        // Looked up after the wait, because the reference may have been erased meanwhile. The map
        // leads from the id shown now to the one to be shown.
        const reference = findReference(drawing, row)
        if (reference) await switchVersions(editor, [reference], new Map([[row.extractId, id]]))
      }
    })

  const run = (row: ReferenceRow, action: RowAction) => {
    // A row is only a snapshot, so the reference is searched for at the moment of the click and
    // may be undefined.
    const reference = findReference(drawing, row)
    const { extractId, sourceDrawingId } = row
    // Only a function so far: the actions that need a reload call it when their turn comes.
    const load = () => manager.reloadByExtractId(extractId, true)
    switch (action) {
      case 'open':
        // A row that shows a kept version has that version's id as extractId; the drawing it came
        // from is opened if it is known.
        window.open(editorAddress(sourceDrawingId ?? extractId), '_blank')
        return
      case 'unload':
      case 'load':
        if (!reference) return
        change(async () => {
          // The flag is written before any reload. An unload at level 0 ends here; a load, or an
          // unload at level 1, goes on to load the drawing again.
          await updateReferences(editor, [reference], { isXRefUnloaded: action === 'unload' })
          // One inside another drawing is seen through that one.
          if (action === 'load' || row.level > 0) await load()
        })
        return
      case 'reload':
        change(load)
        return
      case 'type':
        // Flips the present type: an attached reference becomes overlaid, an overlaid one
        // attached.
        if (reference) change(() => updateReferences(editor, [reference], { isOverlaid: !reference.attrs.isOverlaid }))
        return
      case 'versions':
        dialogs.showDialog(VERSION_CHOICE, {
          drawingId: extractId,
          source: sourceDrawingId ?? extractId,
          onConfirm: ({ drawingId, isCompared }) => {
            // A comparison leaves the reference alone for now, while a plain choice switches it at
            // once.
            if (isCompared) void compareReference(app, drawingId)
            else switchTo(row, drawingId)
          },
        })
        return
      case 'update':
        if (row.newer) switchTo(row, row.newer)
        return
      case 'bind':
      case 'insert':
        // Both actions are the same command and differ only in isInsert. It isn't wrapped in
        // change; the list follows through the commit event.
        editor.triggerCmd('createBlockFromXRef', { extractId, isInsert: action === 'insert' })
        return
      case 'attachAgain':
        placeReference(editor, { drawingId: extractId })
        return
      case 'reattach':
        triggerSelectDrawing(editor, extractId)
        return
      case 'remove':
        // Goes by the drawing's id, so it doesn't depend on the lookup above.
        change(() => removeReferences(editor, extractId))
    }
  }

  const entriesOf = (row: ReferenceRow) => {
    const isUnloaded = row.status === 'unloaded'
    // Load and unload exclude each other, so one entry stands for both, and 'update' is there only
    // when a newer version is known.
    const actions: RowAction[] = [
      'open',
      isUnloaded ? 'load' : 'unload',
      'reload',
      ...(row.newer ? ['update' as const] : []),
      'versions',
      'type',
      'attachAgain',
      'bind',
      'insert',
      'reattach',
      'remove',
    ]
    // The label of 'type' names what the click leads to, not what is: an overlaid reference offers
    // 'toAttached'.
    const isOverlaid = findReference(drawing, row)?.attrs.isOverlaid === true
    return actions.map((action) => ({
      key: action,
      label: text(`noun.externalReference.${action === 'type' ? (isOverlaid ? 'toAttached' : 'toOverlaid') : action}`),
      disabled: isDisabledButton(row, action, findReference(drawing, row) !== undefined),
      onClick: () => run(row, action),
    }))
  }

  const reloadAll = () =>
    change(async () => {
      const all = manager.getExternalReferences()
      const unloaded = all.filter(({ attrs }) => attrs.isXRefUnloaded)
      // The flags are cleared first, in one call for all unloaded references, and only then are
      // the drawings loaded again.
      if (unloaded.length) await updateReferences(editor, unloaded, { isXRefUnloaded: false })
      // Several references may show the same drawing, and the Set has each loaded once: the ids a,
      // a, b make two reloads, one after the other.
      for (const id of new Set(all.map(({ attrs }) => attrs.extractId as string)))
        await manager.reloadByExtractId(id, true)
    })
  // Runs when the field loses the focus. Enter only blurs the field, so both ways lead here once.
  const fade = () => {
    const value = readOpacity(opacity)
    // Puts the value that was understood back into the field, in place of what was typed.
    setOpacity(String(value))
    // Only references with another opacity are changed, and a missing one counts as 0. If all have
    // the value already, nothing is committed.
    const meant = manager.getExternalReferences().filter(({ attrs }) => (attrs.opacity ?? 0) !== value)
    if (!meant.length) return
    drawing.selectSet.reset()
    change(() => updateReferences(editor, meant, { opacity: value }))
  }

  const list = manager.flatTreeData(rows)
  // The choice is kept as a key, since a reload brings new row objects. If that row is gone, the
  // first one takes its place; an empty list gives undefined and no details.
  const shown = list.find((row) => keyOf(row) === chosen) ?? list[0]
  return (
    <div className="references">
      <div className="reference-buttons">
        <Button type="primary" onClick={() => triggerSelectDrawing(editor)}>
          {text('noun.externalReference.attach')}
        </Button>
        <Button disabled={!rows.length} onClick={reloadAll}>
          {text('noun.externalReference.reloadAll')}
        </Button>
        <Button onClick={() => showUpdates(editor)}>{text('noun.externalReference.updates')}</Button>
      </div>
      {loaded?.length === 0 && (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={text('noun.externalReference.none')} />
      )}
      <ul hidden={!list.length}>
        {list.map((row) => {
          // The same entries serve the right click on the row and its menu button.
          const menu = { items: entriesOf(row) }
          const { version, newer, status } = row
          const name = row.name || text('noun.externalReference.lost')
          return (
            <Dropdown key={keyOf(row)} trigger={['contextMenu']} menu={menu}>
              <li
                style={{ paddingInlineStart: 12 + 16 * row.level }}
                aria-current={row === shown}
                onClick={() => setChosen(keyOf(row))}
                onContextMenu={() => setChosen(keyOf(row))}
              >
                <div>
                  <strong>{name}</strong>
                  <small>
                    {text(`noun.externalReference.status.${status}`)}
                    {status !== 'delate' &&
                      ` · ${version ? text('noun.version.numbered', { number: version.name ?? '' }) : text('noun.version.current')}`}
                  </small>
                  {newer && <small className="newer">{text('noun.externalReference.newer')}</small>}
                </div>
                <Dropdown trigger={['click']} menu={menu}>
                  <Button
                    type="text"
                    size="small"
                    aria-label={text('noun.version.menu', { name })}
                    icon={<Icon name="menu" size={16} />}
                  />
                </Dropdown>
              </li>
            </Dropdown>
          )
        })}
      </ul>
      {shown && <Details row={shown} />}
      <footer>
        <label htmlFor="references-opacity">{text('noun.externalReference.opacity')}</label>
        <Input
          id="references-opacity"
          value={opacity}
          disabled={!rows.length}
          onChange={(event) => setOpacity(plainSigns(event.target.value).replace(/\D/g, ''))}
          onBlur={fade}
          onPressEnter={(event) => event.currentTarget.blur()}
        />
      </footer>
    </div>
  )
}
