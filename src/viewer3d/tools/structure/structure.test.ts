/*
 * Drives the tree and the parts list through the messages their panels send, on a test view with a
 * small assembly. The first test follows one view through hiding, undo, marking and opacity, so
 * its steps depend on their order and clean up after themselves. The second writes the parts list
 * to a workbook and reads it back with ExcelJS.
 */
import ExcelJS from 'exceljs'
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { JIGID } from '../../model/ids.ts'
import { bomSheet } from './bomSheet.ts'
import visibility from '../visibility/feature.ts'
import structure from './feature.ts'
import type { StructureBomJig } from './structureBomJig.ts'
import type { StructureTreeJig } from './structureTreeJig.ts'

test('the tree hides, shows and isolates in steps that can be taken back; clicks light what they name', async () => {
  // The visibility feature is needed too: the test creates its tool further down to hide what is
  // marked.
  const view = await openTestView('Fitting', [structure, visibility])
  const { sceneView, selectJig, viewerStore } = view
  const commands = viewerStore.getCommandManager
  const [root] = view.structureStore.getStructureTreeData
  const [plate, bracket, bolts] = root.subShapes
  const boltIds = bolts.subShapes.map(({ occId }) => occId)
  view.JigDlgManager.openDlg(JIGID.STRUCTURETREE)
  const tree = view.JigManager.getJig(JIGID.STRUCTURETREE) as StructureTreeJig
  const hidden = () => viewerStore.getVisibleHelper.hiddenSolid

  // Hiding a group hides the leaves under it, here two bolts.
  tree.updateAttr({ operationType: 'handleChangeVisible', node: bolts, selected: false })
  expect(hidden()).toEqual(boltIds)
  // Six leaves less the plate make five hidden ones, the two bolts among them.
  tree.updateAttr({ operationType: 'isolate', node: plate })
  expect(hidden()).toHaveLength(5)
  tree.updateAttr({ operationType: 'handleChangeVisible', node: bracket, selected: true })
  expect(hidden()).toHaveLength(4)
  tree.updateAttr({ operationType: 'showAll' })
  expect(hidden()).toEqual([])
  // Going back meets the counts in reverse: 4 before everything was shown, 5 before the bracket
  // came back, 2 before the plate was isolated, 0 at the start. One message is one step, whatever
  // number of parts it changed.
  const steps = [4, 5, 2, 0].map((count) => {
    commands.undo()
    return hidden().length === count
  })
  expect(steps).toEqual([true, true, true, true])
  commands.redo()
  expect(hidden()).toEqual(boltIds)
  commands.undo()

  tree.updateAttr({ operationType: 'handleNdoeClick', node: bolts })
  expect([...selectJig.selectSet]).toEqual(boltIds)
  // The clicked group comes first, then its lit leaves.
  expect(tree.getAttr().selected).toEqual([bolts.occId, ...boltIds])
  // Hidden from the toolbar, nothing is marked any more when the panel reads the tree anew.
  const read: unknown[] = []
  // Records both values at the moment of the event. The expected pair also proves that it fires
  // just once, after the marks are gone and the bolts hidden.
  const end = view.events.on('noticeUpdateStructureTreeDlg', () => read.push(tree.getAttr().selected, hidden()))
  view.JigManager.createJig(JIGID.VISIBLE).updateAttr({ operationId: 'hide' })
  end()
  expect(read).toEqual([[], boltIds])
  commands.undo()

  tree.updateAttr({ operationType: 'handleNdoeClick', node: bolts })
  // Whoever clicks elsewhere in the model takes the mark away here as well.
  selectJig.removeSelectSet()
  // The tool still remembers the node, but its leaves have left the shared selection.
  expect(tree.clickNode).toBeUndefined()

  const alphas = () => boltIds.map((id) => sceneView.getBatchedMeshAlpha(id))
  tree.updateAttr({ operationType: 'changeNodeOpacity', node: bolts })
  expect(alphas()).toEqual([0.5, 0.5])
  tree.updateAttr({ operationType: 'changeNodeOpacity', node: bolts })
  expect(alphas()).toEqual([1, 1])
})

test('the parts list is a workbook with columns as wide as their texts', async () => {
  const view = await openTestView('Fitting', [structure])
  view.JigDlgManager.openDlg(JIGID.STRUCTUREBOM)
  const bom = view.JigManager.getJig(JIGID.STRUCTUREBOM) as StructureBomJig
  bom.updateAttr({ tableType: 'Summary' })
  const workbook = new ExcelJS.Workbook()
  await workbook.xlsx.load(await (await bomSheet(bom.rows)).arrayBuffer())
  const sheet = workbook.getWorksheet('Sheet1')!
  // ExcelJS counts rows and columns from 1, so index 0 is empty and is cut off, here and in the
  // rows below.
  const rows = sheet.getSheetValues().slice(1) as unknown[][]
  expect(rows.map((row) => row.slice(1))).toEqual([
    ['序号', '名称', '总数量'],
    [1, 'Fitting', 1],
    [2, 'Plate', 1],
    [3, 'Bracket', 1],
    [4, 'Bolts', 1],
    [5, 'Ring', 1],
    [6, 'Ball', 1],
    [7, 'Bolt', 2],
  ])
  // The numbers are shorter than their two-character heading, which gives 3 * 2 = 6; the longest
  // name, such as Bracket, has 7.
  expect(sheet.columns.slice(0, 2).map(({ width }) => width)).toEqual([6, 7])

  // Cancelled, it begins anew next time.
  bom.updateAttr({ operationType: 'cancel' })
  expect(view.JigManager.getJig(JIGID.STRUCTUREBOM)).toBeUndefined()
})
