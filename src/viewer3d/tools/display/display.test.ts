/*
 * Checks the display tools on small test models: looks and panels, hidden faces, opacity, and two
 * models standing to each other. Each test opens its own view, drives the jigs directly and reads
 * the result from the scene, so the steps within a test build on each other and can't be
 * reordered.
 */
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { DISPLAYFUNCID, JIGID } from '../../model/ids.ts'
import type { DisplayModeJig } from './displayModeJig.ts'
import { ComparedModels } from './comparedModels.ts'
import display from './feature.ts'
import type { HideFaceJig } from './hideFaceJig.ts'
import type { OpacityJig } from './opacityJig.ts'

test('settings open their panels and leave the look as it is', async () => {
  const view = await openTestView('Box', [display])
  const { sceneView, JigManager, JigDlgManager, viewerStore } = view
  const jig = JigManager.createJig<DisplayModeJig>(JIGID.DISPLAY)
  jig.updateAttr({ operationId: DISPLAYFUNCID.WIREFRAME })
  expect(sceneView.hiddenLines.isOn).toBe(true)
  jig.updateAttr({ operationId: DISPLAYFUNCID.HIDEFACE })
  // Both ids lead to panels, and changeDisplayMode returns before it touches showMode; that is why
  // the wireframe survives below.
  jig.updateAttr({ operationId: DISPLAYFUNCID.DISPLAYSETTING })
  expect(JigDlgManager.openDlgs.value).toEqual([JIGID.HIDEFACE, JIGID.DISPLAYSETTING])
  expect([jig.showMode, viewerStore.getShowMode, sceneView.hiddenLines.isOn]).toEqual(['wireframe', 'wireframe', true])

  // LineSegments of three carry isLine too, as they extend Line.
  const edges = () => sceneView.group?.children.filter((object) => 'isLine' in object && object.visible).length
  jig.updateAttr({ operationId: DISPLAYFUNCID.COLORING })
  expect([sceneView.hiddenLines.isOn, edges()]).toEqual([false, 0])
  jig.updateAttr({ operationId: DISPLAYFUNCID.WIREFRAMECOLORING })
  expect(edges()).toBe(1)
})

test('faces are hidden by clicks, and come back by the step back, the panel or the end of the tool', async () => {
  const view = await openTestView('Box', [display])
  const { sceneView, viewerStore } = view
  view.JigDlgManager.openDlg(JIGID.HIDEFACE)
  const jig = view.JigManager.getJig(JIGID.HIDEFACE) as HideFaceJig
  const { x, y } = new Vector3(20, 15, 20).project(sceneView.camera)
  // Projected coordinates run from -1 to 1 with y upwards, and the view is taken as 800 by 600:
  // the middle, 0 and 0, becomes 400 and 300.
  const click = (button = 0, place = { clientX: (x + 1) * 400, clientY: (1 - y) * 300 }) =>
    jig._onMouseDown({ ...place, button } as PointerEvent)
  const hidden = () => [...sceneView.meshDataMap.values()].flatMap((part) => [...part.hiddenFaces])
  // Neither the right button nor a click beside the model may hide anything.
  click(2)
  click(0, { clientX: 1, clientY: 1 })
  expect(hidden()).toEqual([])
  click()
  // The next click at the same place meets the face behind it.
  click()
  expect([hidden().length, jig.getAttr().selectObjNum]).toEqual([2, 2])
  viewerStore.getCommandManager.undo()
  expect(hidden()).toHaveLength(1)
  jig.updateAttr({ clear: true })
  expect(hidden()).toHaveLength(0)
  // Clearing is a step of its own, so undoing it brings back the one face that was still hidden.
  // Closing the panel keeps that face hidden; destroying the tool shows it.
  viewerStore.getCommandManager.undo()
  view.JigDlgManager.closeDlg(JIGID.HIDEFACE)
  expect(hidden()).toHaveLength(1)
  view.JigManager.destroyJig(JIGID.HIDEFACE)
  expect(hidden()).toHaveLength(0)
})

test('parts become translucent together or one by one', async () => {
  const view = await openTestView('Fitting', [display])
  view.JigDlgManager.openDlg(JIGID.OPACITY)
  const jig = view.JigManager.getJig(JIGID.OPACITY) as OpacityJig
  const alphas = () => [...view.sceneView.meshDataMap.values()].map(({ alpha }) => alpha)
  const [root] = view.structureStore.getStructureTreeData
  jig.changeOpacityByTS(root.subShapes[0])
  jig.updateAttr({ opacity: 0.3 })
  expect(alphas()).toEqual([0.3, 1, 1, 1, 1, 1])
  // The opacity of 0.3 carries over from the picked part to all six.
  jig.updateAttr({ opacityMode: 'all' })
  expect(alphas()).toEqual(Array(6).fill(0.3))
  jig.updateAttr({ opacityMode: 'opaque' })
  expect(alphas()).toEqual(Array(6).fill(1))
})

test('two models stand side by side or in one place, however often the mode changes', async () => {
  const view = await openTestView('Fitting', [display])
  const { sceneView } = view
  const [plate, bracket, bolt, otherBolt] = sceneView.meshDataMap.keys()
  const jig = view.JigManager.createJig<DisplayModeJig>(JIGID.DISPLAY)
  // The bolts play the shared parts, plate and bracket the differing ones. The first two belong to
  // the left model by plate and bolt, the others to the right.
  jig.compared = new ComparedModels(sceneView, { same: [bolt], diff: [plate] }, { same: [otherBolt], diff: [bracket] })
  const places = () => [plate, bracket, bolt, otherBolt].map((id) => sceneView.boxOf(id).min.toArray().map(Math.round))
  const visible = () => [plate, bracket, bolt, otherBolt].map((id) => sceneView.meshDataMap.get(id)?.visible)
  const loaded = places()
  const { SEPARATEDISPLAY, OVERLAPPINGDISPLAY, DIFFERENCE1_2, AUTOADJUST, KEEPTHEORIGINAL } = DISPLAYFUNCID
  // Going back and forth would show an offset that adds up or stays behind; the places are
  // compared with the loaded ones further down.
  for (const mode of [SEPARATEDISPLAY, DIFFERENCE1_2, SEPARATEDISPLAY]) jig.changeDisplayMode(mode, true)
  expect(sceneView.boxOf(bracket).min.x).toBeGreaterThan(sceneView.boxOf(plate).max.x)
  jig.changeDisplayMode(DIFFERENCE1_2)
  expect(visible()).toEqual([true, false, false, false])
  jig.changeDisplayMode(OVERLAPPINGDISPLAY)
  expect([places(), visible()]).toEqual([loaded, Array(4).fill(true)])

  // A quarter turn about z.
  const similarDirMatrixMap = { [bracket]: [0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1] }
  jig.updateAttr({ similarDirMatrixMap, operationId: AUTOADJUST })
  const [x, y] = loaded[1]
  const size = sceneView.boxOf(bracket).getSize(new Vector3())
  // The turn takes x to y and y to -x about the origin. A box with x from 10 to 30 and y from 5 to
  // 15 then starts at x = -5 - 10 = -15 and y = 10, where 10 is its width after the turn.
  expect(places()[1].slice(0, 2)).toEqual([Math.round(-y - size.x), x])
  jig.changeDisplayMode(KEEPTHEORIGINAL)
  expect(places()).toEqual(loaded)
})
