/*
 * Shows the layer dialog and holds its state: what is filtered, which rows are ticked, and which
 * cell is being edited. The rows are worked out from the drawing and that state and handed to the
 * table, which reports clicks and keys back through one record of actions. The actions either set
 * the state here or pass the layers they concern to the functions that change the drawing. A layer
 * event of the drawing then makes the lists be worked out again.
 */
import { Button, Checkbox, Dropdown, Input } from 'antd'
import { useMemo, useRef, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { useEventCount, usePage, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { ShrinkToggle } from '../kit/fields/ShrinkToggle.tsx'
import { type Editing, LayerTable, type TableActions } from './LayerTable.tsx'
import * as changes from './layerChanges.ts'
import {
  type Choice,
  filterLayerGroups,
  handleRow,
  handleSelect,
  handleSelectAll,
  type LayerRow,
  layersSort,
  loadGroup,
  type TableState,
  withCurrentGroup,
} from './layerRows.ts'
import './layers.css'

/** In a question. */
const MOST_NAMES = 5

/**
 * With own layers only, just the first two are offered, so the order matters: what concerns
 * references has to stay behind them.
 */
const filters = ['all', 'used', 'non-ref', 'ref'] as const

/** The referenced drawings whose layers are shown, with their names. */
function referencedDrawings(drawing: DbDrawing): { id: string; name: string }[] {
  // Many layers share one parent, and the set leaves each drawing once.
  const ids = new Set(drawing.layers.filter((layer) => changes.isForeign(layer, drawing)).map((l) => l.attrs.parent_id))
  return [...ids].map((id = '') => {
    // Any layer of the referenced drawing leads to it. If it has no name, its id is shown instead.
    const owner = drawing.layers.find(({ attrs }) => attrs.parent_id === id)?.drawing
    return { id, name: String(owner?.attrs.name ?? id) }
  })
}

/** Every layer of the drawing, to be found, grouped, named, switched, coloured and deleted. */
export default function LayerManager({ dialog, editor }: DialogContentProps<{ editor: VelmoraEditor2d }>) {
  const text = useText()
  const { app, dialogs } = usePage()
  const drawing = editor.drawing as DbDrawing
  // The drawing stays the same object while its layers change, so without this number in their
  // dependencies the lists below would stay old.
  const version = useEventCount(drawing.events.onLayersChanged)
  // The function runs once, when the dialog opens. The setting for referenced layers is therefore
  // read at that moment and isn't followed afterwards.
  const [table, setTable] = useState<TableState>(() => ({
    filterKey: 'all',
    isOwnOnly: !app.appSetting.showXrefLayers,
    isReverse: false,
    search: '',
    expanded: withCurrentGroup(drawing, new Set()),
  }))
  // `checked` holds cids, while `last` is the key of a row. Neither is cleared by another filter
  // or search.
  const [choice, setChoice] = useState<Choice>({ checked: new Set() })
  const [editing, setEditing] = useState<Editing>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the layers change in place
  const rows = useMemo(() => loadGroup(drawing, table), [drawing, table, version])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the layers change in place
  const groups = useMemo(() => filterLayerGroups(drawing), [drawing, version])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the layers change in place
  const references = useMemo(() => (table.isOwnOnly ? [] : referencedDrawings(drawing)), [drawing, table, version])

  // The way to change what is listed. An open field is closed first, as its row may vanish, and
  // the open groups pass through `withCurrentGroup` again, just as in the first state.
  const show = (next: Partial<TableState>) => {
    setEditing(undefined)
    setTable((known) => ({ ...known, ...next, expanded: withCurrentGroup(drawing, next.expanded ?? known.expanded) }))
  }
  // Taken from all layers and not from `rows`, so a ticked layer still counts when a filter or a
  // folded group hides it. The actions on ticked layers reach it too.
  const tickedLayers = () => layersSort(drawing).filter(({ cid }) => choice.checked.has(cid))
  const tickedGroups = () => groups.filter(({ cid }) => choice.checked.has(cid))
  /** What is done in a ticked row is done in all of them. */
  const meant = (layer: DbLayer) => (choice.checked.has(layer.cid) ? tickedLayers() : [layer])
  // Nothing if no row was chosen yet, or if the chosen one is not among the rows at present.
  const lastRow = (): LayerRow | undefined => rows.find(({ key }) => key === choice.last)

  const remove = () => {
    const chosenGroups = tickedGroups()
    // With a group only the group goes; its layers stay.
    const kept = new Set(chosenGroups.flatMap((group) => changes.idsOf(group)))
    const layers = tickedLayers().filter(({ selId }) => !kept.has(selId))
    // Checked after the layers of ticked groups are taken out: a group ticked together with its
    // own layers leaves `layers` empty, but there is still a group to delete.
    if (!layers.length && !chosenGroups.length) {
      tell('tips.layerManage.needChooseBeforeDel', {}, 'warning')
      return
    }
    // The question names only these and the groups. Without either there is nothing to ask, and
    // `deleteSelection` gets the ticked layers at once, without a dialog.
    const free = changes.deletable(drawing, layers)
    if (!free.length && !chosenGroups.length) {
      changes.deleteSelection(editor, layers)
      return
    }
    // Groups come first in the list. Of 7 names, 5 are written out and `more` is 2; of 3 names,
    // all are written out and `more` is 0.
    const names = [...chosenGroups, ...free].map(({ attrs }) => `“${attrs.name}”`)
    dialogs.showDialog(
      'confirm-dialog',
      {
        title: text('cmd.layerManager'),
        subtitle: text('layerManager.delete.question', { count: names.length, areLayers: !chosenGroups.length }),
        message: text('layerManager.delete.hint', {
          names: names.slice(0, MOST_NAMES).join(', '),
          more: Math.max(0, names.length - MOST_NAMES),
        }),
        footer: ['cancel', { mode: 'confirm', intlId: 'layerManager.delete', type: 'primary', danger: true }],
        width: 360,
      },
      (event) => event === 'confirm' && changes.deleteSelection(editor, layers, chosenGroups),
    )
  }

  const add = () => {
    const made = changes.newLayer(editor, text('noun.layer', { upper: true }))
    if (!made) return
    // A filter or search left standing could hide the new row, so all of them are reset.
    show({ filterKey: 'all', isReverse: false, search: '' })
    setChoice({ checked: new Set([made.cid]), last: made.cid })
    // Has to come after `show`, which closes any field: of two settings of the same state in one
    // event, the later one holds.
    setEditing({ key: made.cid, column: 'name' })
  }

  const group = () => {
    const made = changes.newLayerGroup(editor, tickedLayers())
    if (!made) return
    // The new group is added to the open ones, so what was put into it can be seen at once.
    show({ filterKey: 'all', isReverse: false, search: '', expanded: new Set([...table.expanded, made.cid]) })
    setChoice({ checked: new Set([made.cid]), last: made.cid })
    setEditing({ key: made.cid, column: 'name' })
  }

  const setCurrent = () => {
    const row = lastRow()
    // What counts is the row handled last, not the ticks. A row of a group does nothing and gives
    // no warning either, since something was chosen.
    if (row?.layer) changes.setCurrentLayer(editor, row.layer)
    else if (!row?.group) tell('tips.layerManage.needChooseBeforeSetCurr', {}, 'warning')
  }

  const chooseLineType = (layer: DbLayer) =>
    dialogs.showDialog('line-type-dialog', {
      drawing,
      isShowByLayerOrBlock: false,
      choosedLineType: layer.attrs.lineType,
      localKey: 'sysLineTypePreview',
      // `meant` is called when the dialog saves, but with the ticks as they were when it was
      // opened.
      onSave: (lineType) => changes.changeAttrs(editor, meant(layer), { lineType }),
    })

  const latest: TableActions = {
    click: (row, event, isName) => {
      // A click on a cell first asks for its field and then rises to the row and arrives here. The
      // field of the same row is therefore kept; a click in another row closes it. The known value
      // has to be used, because the request was made within the same event.
      setEditing((known) => (known?.key === row.key ? known : undefined))
      setChoice((known) => handleRow(row, rows, { ...pressed(event), isName }, known))
    },
    // Gets all layers of the drawing, not only the listed rows, because those of a folded group
    // have no row of their own.
    tick: (row) => setChoice((known) => handleSelect(row, drawing.layers, known)),
    tickAll: (isOn) => setChoice(handleSelectAll(isOn, rows, drawing.layers)),
    toggleGroup: ({ cid }) =>
      setTable((known) => {
        // A copy, as React takes a set changed in place for the same state. `delete` answers false
        // if the group wasn't open, and then it is added. Going past `show` leaves an open field
        // alone.
        const expanded = new Set(known.expanded)
        if (!expanded.delete(cid)) expanded.add(cid)
        return { ...known, expanded }
      }),
    edit: setEditing,
    rename: ({ layer, group }, name) => {
      // A row stands for a layer or for a group. The name goes to this one object, even if other
      // rows are ticked.
      const object = layer ?? group
      if (object) changes.rename(editor, object, name)
    },
    // With A, B and C ticked, a change made in B reaches all three; made in D, which isn't ticked,
    // it reaches D alone.
    change: (layer, change) => changes.changeAttrs(editor, meant(layer), change),
    freezeInViewport: (layer, isFrozen) => changes.freezeInViewport(editor, meant(layer), isFrozen),
    chooseLineType,
    setCurrent: (layer) => changes.setCurrentLayer(editor, layer),
    remove,
  }
  // The table gets this record and not `latest`, which is a new one at each drawing and would make
  // every memoised row draw again.
  const actions = useLatest(latest)

  const [isShrunk, setIsShrunk] = useState(false)
  // `key` is what the filter is set to: one of the fixed words, the id of a referenced drawing or
  // the cid of a group. Clicking the chosen entry again doesn't switch it off.
  const entry = (key: string, name: string, icon?: string) => (
    <button
      key={key}
      type="button"
      aria-pressed={table.filterKey === key}
      className={table.filterKey === key ? 'chosen' : ''}
      title={name}
      onClick={() => show({ filterKey: key })}
    >
      {icon && <Icon name={icon} size={16} />}
      <span>{name}</span>
    </button>
  )
  return (
    <DialogFrame dialog={dialog} name="layers" header={{ titleIntlId: 'cmd.layerManager' }} footer={false} width={960}>
      <div className="layer-tools">
        <Button icon={<Icon name="plus" size={16} />} onClick={add}>
          {text('layerManager.newLayer')}
        </Button>
        <Button onClick={group}>{text('layerManager.newGroup')}</Button>
        <Dropdown
          trigger={['click']}
          disabled={!groups.length}
          menu={{
            items: [
              ...groups.map(({ cid, attrs }) => ({ key: cid, label: attrs.name })),
              { type: 'divider' as const },
              { key: '', label: text('layerManager.noGroup') },
            ],
            // An entry that belongs to no group finds nothing, and `undefined` is passed as the
            // target.
            onClick: ({ key }) =>
              changes.moveToGroup(
                editor,
                tickedLayers(),
                groups.find(({ cid }) => cid === key),
              ),
          }}
        >
          <Button>{text('layerManager.toGroup')}</Button>
        </Dropdown>
        <Button onClick={setCurrent}>{text('layerManager.setCurrent')}</Button>
        <Button onClick={remove}>{text('layerManager.delete')}</Button>
        <span role="status">
          {choice.checked.size > 1 && text('layerManager.ticked', { count: tickedLayers().length })}
        </span>
        <Input
          type="search"
          allowClear
          prefix={<Icon name="find" size={16} />}
          aria-label={text('layerManager.find')}
          placeholder={text('layerManager.find')}
          value={table.search}
          onChange={(event) => show({ search: event.target.value })}
        />
      </div>
      <div className="layer-body">
        <nav aria-label={text('layerManager.filter')} className={isShrunk ? 'shrunk' : undefined}>
          {(table.isOwnOnly ? filters.slice(0, 2) : filters).map((key) =>
            entry(key, text(`layerManager.filter.${key}`)),
          )}
          {references.map(({ id, name }) => entry(id, name, 'drawing'))}
          {groups.length > 0 && <hr />}
          {groups.map(({ cid, attrs }) => entry(cid, attrs.name, 'folder'))}
          <Checkbox checked={table.isReverse} onChange={({ target }) => show({ isReverse: target.checked })}>
            {text('layerManager.filter.reverse')}
          </Checkbox>
          <ShrinkToggle label={text('layerManager.filter')} onToggle={setIsShrunk} />
        </nav>
        <LayerTable
          rows={rows}
          list={`${table.filterKey} ${table.isReverse} ${table.search}`}
          checked={choice.checked}
          expanded={table.expanded}
          last={choice.last}
          editing={editing}
          actions={actions}
          isForeign={(layer) => changes.isForeign(layer, drawing)}
          vpFrozen={changes.activeViewport(drawing)?.frozenLayerIdSet}
          emptyText={text('layerManager.nothing')}
        />
      </div>
    </DialogFrame>
  )
}

/**
 * Reduces a mouse or keyboard event to the three keys that matter for choosing, so both kinds are
 * handled alike.
 */
const pressed = ({ ctrlKey, metaKey, shiftKey }: { ctrlKey: boolean; metaKey: boolean; shiftKey: boolean }) => ({
  ctrlKey,
  metaKey,
  shiftKey,
})

/** The same functions for as long as the component lives, so that rows aren't drawn anew; they do what is right now. */
function useLatest(actions: TableActions): TableActions {
  const latest = useRef(actions)
  // Written at each drawing. The wrappers below look here when they are called, so an old wrapper
  // still runs the newest function.
  latest.current = actions
  // The names are collected once, at the first drawing, so each action has to be in the record
  // from the start; one added later would never get a wrapper.
  return useMemo(
    () =>
      Object.fromEntries(
        Object.keys(latest.current).map((key) => [
          key,
          (...args: unknown[]) => (latest.current[key as keyof TableActions] as (...a: unknown[]) => unknown)(...args),
        ]),
      ) as unknown as TableActions,
    [],
  )
}
