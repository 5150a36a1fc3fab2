/*
 * Drives the layer table, the choice of rows, edits of layers and groups, and the rights on
 * standards against a fake editor instead of a real one. Before each test a new editor gets the
 * same six layers and one line, so the tests share no state beyond the `editor` variable that is
 * filled anew. The helpers read through that variable at the moment of the call, which is why they
 * follow the drawing through edits, undo and redo. Edits go through `layerChanges.ts`, and the
 * results are read back as names, counts or the rows that `loadGroup` builds.
 */
import { beforeEach, expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import core from '#database/core/feature.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import layouts from '#database/entities/layout/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import viewports from '#database/entities/viewport/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import {
  changeAttrs,
  deleteSelection,
  groupsOf,
  type LayerEditor,
  moveToGroup,
  newLayerGroup,
  rename,
  setCurrentLayer,
} from './layerChanges.ts'
import { type Choice, handleRow, handleSelect, type LayerRow, loadGroup, type TableState } from './layerRows.ts'
import { checkAuthority } from './standards/standardEdits.ts'

let editor: FakeEditor
const asEditor = () => editor as unknown as LayerEditor
const idOf = (index: number) => buildId(TypeEnum.layer, editor.drawing.id as string, index)
/**
 * The cast hides the `undefined` that `find` gives for an unknown name, so a misspelt or already
 * deleted layer shows up later, as a failing property access.
 */
const layer = (name: string) => editor.drawing.layers.find((one) => one.name === name) as DbLayer
const names = () => editor.drawing.layers.map((one) => one.name)

beforeEach(() => {
  editor = new FakeEditor([core, lineClass, layouts, viewports])
  const { drawing } = editor
  const add = (index: number, name: string, attrs = {}) =>
    drawing.createLayer({ id: idOf(index), parent_id: drawing.id, name, ...attrs }, true)
  add(1, '0', { isDefault: true, isCurrentLayer: true })
  // Index 1 belongs to layer '0', hence `i + 2`: 'Wall' gets 2 and 'Axes', at place 3, gets 5.
  for (const [i, name] of ['Wall', 'Inner wall', 'Doors', 'Axes'].entries()) add(i + 2, name)
  // `attrs` is spread last in `add`, so this parent replaces the drawing's id. That is what makes
  // the layer a foreign one, which the 'ref' filter finds and which cannot become current.
  add(9, 'Site|Trees', { parent_id: '3:site' })
  // Gives 'Axes' a user. The deletion test relies on it: without this line 'Axes' would go
  // together with 'Wall'.
  editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 0, x2: 100, y2: 0, layerId: layer('Axes').id })
})

const state: TableState = { filterKey: 'all', isReverse: false, search: '', expanded: new Set() }
const nameOf = (row: LayerRow) => (row.layer ?? row.group)?.attrs.name
const shown = (more: Partial<TableState> = {}) => loadGroup(editor.drawing, { ...state, ...more }).map(nameOf)

test('the table shows groups first, and what filter and search leave of everything', () => {
  const group = newLayerGroup(asEditor(), [layer('Doors'), layer('Wall')])
  const key = group?.cid as string
  const expanded = new Set([key])
  // With the group closed its two layers are missing from the table, and expanding it puts them
  // right below the group row. A filter or a search lists layers without group rows. The reversed
  // 'ref' case is compared with what 'non-ref' shows, so those two must stay each other's
  // complement.
  const cases: [Partial<TableState>, string[]][] = [
    [{}, ['Group_1', '0', 'Axes', 'Inner wall', 'Site|Trees']],
    [{ expanded }, ['Group_1', 'Doors', 'Wall', '0', 'Axes', 'Inner wall', 'Site|Trees']],
    [{ filterKey: 'ref' }, ['Site|Trees']],
    [{ filterKey: '3:site' }, ['Site|Trees']],
    [{ filterKey: 'ref', isReverse: true, expanded }, shown({ filterKey: 'non-ref', expanded }) as string[]],
    [{ filterKey: key }, ['Doors', 'Wall']],
    [{ filterKey: key, isReverse: true }, ['0', 'Axes', 'Inner wall', 'Site|Trees']],
    // The closest first, also out of a closed group.
    [{ search: 'WALL' }, ['Wall', 'Inner wall']],
  ]
  for (const [given, expected] of cases) expect(shown(given)).toEqual(expected)

  // A layer is in one group.
  newLayerGroup(asEditor(), [layer('Wall')])
  // 'Wall' left the first group when the second was made, which takes the sizes from 2 and 0 to 1
  // and 1.
  expect(groupsOf(editor.drawing).map(({ attrs }) => attrs.ids.length)).toEqual([1, 1])
  // Without a target group the layers leave the groups they are in. Both groups remain, empty.
  moveToGroup(asEditor(), [layer('Wall'), layer('Doors')])
  expect(groupsOf(editor.drawing).map(({ attrs }) => attrs.ids.length)).toEqual([0, 0])
})

test('clicks with Ctrl and Shift choose several rows, one beside the name changes all of them', () => {
  newLayerGroup(asEditor(), [layer('Doors'), layer('Wall')])
  const rows = loadGroup(editor.drawing, state)
  const rowOf = (name: string) => rows.find((row) => nameOf(row) === name) as LayerRow
  // Filters the drawing's names, so the expected lists below are in order of creation and not in
  // the order of the table.
  const chosen = ({ checked }: Choice) => [...names()].filter((name) => checked.has(layer(name).cid))
  const none: Choice = { checked: new Set() }

  const axes = handleRow(rowOf('Axes'), rows, { isName: true }, none)
  // The table reads Group_1, 0, Axes, Inner wall, Site|Trees, so Shift from 'Axes' to 'Site|Trees'
  // takes in 'Inner wall' between them.
  const three = handleRow(rowOf('Site|Trees'), rows, { isName: true, shiftKey: true }, axes)
  expect(chosen(three)).toEqual(['Inner wall', 'Axes', 'Site|Trees'])
  const two = handleRow(rowOf('Axes'), rows, { isName: true, ctrlKey: true }, three)
  expect(chosen(two)).toEqual(['Inner wall', 'Site|Trees'])
  // A click beside the name on a row that is already chosen keeps the whole choice, so that the
  // change can reach all of it. The same click on the name narrows the choice to that row.
  expect(chosen(handleRow(rowOf('Inner wall'), rows, { isName: false }, two))).toEqual(['Inner wall', 'Site|Trees'])
  expect(chosen(handleRow(rowOf('Inner wall'), rows, { isName: true }, two))).toEqual(['Inner wall'])
  // The group is closed and its layers have no rows, so they are looked up in the full layer list.
  // A second select with both already checked clears them.
  const group = handleSelect(rowOf('Group_1'), editor.drawing.layers, none)
  expect(chosen(group)).toEqual(['Wall', 'Doors'])
  expect(chosen(handleSelect(rowOf('Group_1'), editor.drawing.layers, group))).toEqual([])
})

test('only what nobody needs is deleted; the current layer is one of the own and never frozen', async () => {
  const { drawing } = editor
  const group = newLayerGroup(asEditor(), [layer('Doors'), layer('Wall')])
  // Everything but 'Doors' is asked for, yet just 'Wall' and 'Inner wall' go: '0' is the default
  // and current layer, a line lies on 'Axes', and 'Site|Trees' belongs to another parent.
  deleteSelection(
    asEditor(),
    [...drawing.layers].filter(({ name }) => name !== 'Doors'),
    [],
  )
  expect(names()).toEqual(['0', 'Doors', 'Axes', 'Site|Trees'])
  // Deleting a group leaves its layers alone: still four names.
  deleteSelection(asEditor(), [], group && [group])
  expect([groupsOf(drawing).length, names().length]).toEqual([0, 4])
  await editor.settled()
  // One undo for each of the two deletions: the first for the group, the second for the layers,
  // after which 'Wall' counts in the group again.
  await editor.commitUndo()
  await editor.commitUndo()
  expect(groupsOf(drawing)[0].attrs.ids).toHaveLength(2)
  expect(names()).toContain('Wall')

  changeAttrs(asEditor(), drawing.layers, { frozen: true })
  expect(drawing.layers.filter(({ frozen }) => !frozen).map(({ name }) => name)).toEqual(['0'])
  // Neither can become current: the first is foreign, the second was frozen just above.
  for (const name of ['Site|Trees', 'Doors']) setCurrentLayer(asEditor(), layer(name))
  expect(drawing.currentLayer?.name).toBe('0')

  // Blank after trimming, taken by a layer in another case, and taken by the restored group in
  // another case.
  const refused = ['  ', 'DOORS', 'group_1'].map((name) => rename(asEditor(), layer('Axes'), name))
  expect(refused).toEqual([false, false, false])
  expect(rename(asEditor(), layer('Axes'), ' Grid ')).toBe(true)
  expect(names()).toContain('Grid')
})

test('a viewport in which a layer is frozen keeps nobody from deleting it, also once more', async () => {
  const { drawing } = editor
  const frozen = () => drawing.layouts[0].entities()[0].attrs.customedProps.frozenLayerIds.length
  void commitChanges({ drawing, view: editor.drawingView }, 'sheet', [], (transaction) => {
    const { selId } = transaction.newLayout('Plan')
    const shown = {
      innerCenter: { x: 0, y: 0 },
      innerHeight: 9,
      customScale: 1,
      center: { x: 0, y: 0 },
      width: 9,
      height: 9,
    }
    const customedProps = { frozenLayerIds: ['Doors', 'Axes'].map((name) => layer(name).selId) }
    transaction.newEntity('viewport', { parent_id: selId, ...shown, customedProps })
  })
  await editor.settled()
  const seen: unknown[] = []
  const see = () => seen.push([names().includes('Doors'), frozen()])
  deleteSelection(asEditor(), [layer('Doors')])
  see()
  await editor.settled()
  // The functions are taken off the editor and called bare, so they must work without `this`.
  for (const replay of [editor.commitUndo, editor.commitRedo]) {
    await replay()
    see()
  }
  // Deleting takes the layer's id out of the viewport's frozen list, 2 to 1. Undo has to bring
  // back both the layer and the id, and redo has to remove both again.
  expect(seen).toEqual([
    [false, 1],
    [true, 2],
    [false, 1],
  ])
})

test('a standard is changed by those whose it is', () => {
  const may = (type: 'PRIVATE' | 'COMPANY' | 'SYSTEM', identify: 'member' | 'admin', isSystemAdmin = false) =>
    checkAuthority({ type }, { identify, isSystemAdmin })
  expect([may('PRIVATE', 'member'), may('COMPANY', 'member'), may('SYSTEM', 'admin')]).toEqual([true, false, false])
  // For a system standard the flag alone decides: a plain member with it may edit, while the admin
  // without it was refused above.
  expect([may('COMPANY', 'admin'), may('SYSTEM', 'member', true)]).toEqual([true, true])
})
