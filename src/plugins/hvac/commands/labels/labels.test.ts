/*
 * Tests the labels of ducts through the commands themselves in a fake editor: each test starts a
 * command, clicks points or presses Enter, and reads the models of the drawing. A fresh editor
 * with one horizontal duct from (100, 500) to (900, 500) is made before each, and the numbers
 * expected below follow from it. `begin` starts the command with a chosen kind of label, and
 * `change` edits the duct in a transaction. Several expectations read the labels right after a
 * commit that isn't awaited, so labels have to follow their duct or wall before that promise
 * settles.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import trim from '#commands/modify/trim/feature.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { DbPolyline } from '#database/entities/polyline/polyline.ts'
import texts from '#database/entities/text/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import walls from '#plugins/arch/objects/wall/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import ducts from '../../objects/ducts/feature.ts'
import fittings from '../../objects/fittings/feature.ts'
import type { DbAirDuctDimension } from '../../objects/labels/ductLabel.ts'
import labels from '../../objects/labels/feature.ts'
import settings from '../../settings/feature.ts'
import { setIsShowHvacPipeWidth } from '../../settings/pipelineSetting.ts'
import commands from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([
    ...[core, block, texts, line, polyline, multiText, settings],
    ...[walls, ducts, fittings, labels, commands, trim],
  ])
  editor.systemSetting.globalScale = 1
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  // With its centre at 2.8 m and a height of 20 mm, the duct has its underside at 2.8 − 0.01 =
  // 2.79, the figure in the label of the first test.
  const customedProps = { start: { x: 100, y: 500 }, end: { x: 900, y: 500 }, width: 40, height: 20 }
  transaction.newEntity('airDuct', { customedProps: { ...customedProps, centerLineElevation: 2.8 } })
  void transaction.commit('Test')
})

/**
 * Fetched anew at each call, so a test reads the model that the drawing holds after a commit.
 * Taking the first one relies on there being a single duct.
 */
const duct = () => editor.drawing.getModelsByTypeName('airDuct')[0] as DbAirDuct
const all = () => editor.drawing.getModelsByTypeName('customAirDuctDimension') as DbAirDuctDimension[]
const begin = (type: string) => {
  // Stored before the command is triggered, because the command takes its kind of label from the
  // parameters under this key.
  localTexts.setItem('params.airDuctDimension', JSON.stringify({ type }))
  return editor.triggerCmd('airDuctDimension')
}
const change = (recipe: (one: DbAirDuct) => void) => {
  const one = duct()
  // The transaction is opened on the duct before the recipe alters it, and `updateEntity` follows
  // the alteration. The later edits through transactions keep this order too.
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView, [one])
  recipe(one)
  transaction.updateEntity(one)
  void transaction.commit('Test')
}

test('a duct has one label of its own, which says what it is and goes with it', async () => {
  // Labelling the same duct twice must leave one label. It stands at the middle of the duct, x =
  // (100 + 900) / 2 = 500, though the click was at 300.
  for (let i = 0; i < 2; i++) {
    await begin('automaticDimension')
    editor.click(300, 500)
    editor.activeCmd.jig.onEnter()
    editor.cancelCmd()
  }
  expect(all().map(({ customedProps, position }) => [customedProps.text, position])).toEqual([
    ['40×20 BL+2.79', { x: 500, y: 500 }],
  ])
  // Only the width changes, not the height, so the level stays 2.79 while 40×20 becomes 60×20. The
  // move by 100 takes the label from y = 500 to 600.
  change((one) => {
    one.translate({ x: 0, y: 100 })
    one.write({ width: 60 })
  })
  const [label] = all()
  expect([label.customedProps.text, label.position.y]).toEqual(['60×20 BL+2.79', 600])
  await begin('deleteDimension')
  // This click is on the duct, 200 away from the label's position: choosing a duct is enough to
  // remove its label.
  editor.click(300, 600)
  editor.activeCmd.jig.onEnter()
  expect(all()).toEqual([])
})

test('the centre line is left out below a text that stands on it', async () => {
  await begin('automaticDimension')
  editor.click(300, 500)
  editor.activeCmd.jig.onEnter()
  editor.cancelCmd()
  /** The stretches of the centre line. */
  const shown = () =>
    (duct().entities() as DbPolyline[])
      .map(({ attrs }) => attrs.dataArray[0])
      .filter(({ startPoint, endPoint }) => startPoint.y === 500 && endPoint.y === 500)
      .map(({ startPoint, endPoint }) => [startPoint.x, endPoint.x])
  // The label as first placed leaves the line whole; it is the text put onto the line that breaks
  // it.
  expect(shown()).toEqual([[100, 900]])
  const [label] = all()
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView, [label])
  label.putText({ x: 300, y: 500 })
  transaction.updateEntity(label)
  await transaction.commit('Test')
  // Two stretches remain. Their outer ends are those of the duct, and the middle of the gap is
  // 300, where the text was put; the width of the gap only has to be positive.
  const [[start, from], [to, end]] = shown()
  expect([start, end, (from + to) / 2, to - from > 0]).toEqual([100, 900, 300, true])
})

test('a duct with a label keeps the width of its lines where the plan is attached to one of another scale', async () => {
  const { drawing } = editor
  setIsShowHvacPipeWidth(drawing, editor.drawingView, true)
  await begin('multipleDimension')
  editor.click(300, 500)
  editor.cancelCmd()
  const [label] = all()
  const transaction = new BatchRequestTransaction(drawing, editor.drawingView, [label])
  label.putText({ x: 300, y: 500 })
  transaction.updateEntity(label)
  await transaction.commit('Test')
  const widths = () => (duct().entities() as DbPolyline[]).map(({ attrs }) => attrs.dataArray[0].startWidth ?? 0)
  const before = Math.max(...widths())
  // Without this the last comparison could pass with 0 on both sides, since a line without
  // `startWidth` counts as 0.
  expect(before).toBeGreaterThan(0)
  // An attached drawing has the scale of that around it.
  drawing.updateAttrs((draft) => void (draft.systemVariable = { ...draft.systemVariable, drawingRatio: 500 }))
  duct().forgetNeighbours()
  expect(Math.max(...widths())).toBe(before)
})

test('its length is measured as it is now; a text on a leader stays where it was put', async () => {
  await begin('lengthDimension')
  editor.click(300, 500)
  editor.click(300, 600)
  editor.cancelCmd()
  await begin('arrowDimension')
  editor.click(700, 500)
  editor.click(800, 650)
  editor.cancelCmd()
  // Pulls the end of the duct from x = 900 to 1000, so the length grows from 800 to 1000 − 100 =
  // 900.
  change((one) => one.moveGripPointsAt(2, { x: 1000, y: 500 }))
  // Sorted by x so that the test doesn't rest on the order in which the drawing lists the labels.
  const [length, leader] = [...all()].sort((a, b) => a.position.x - b.position.x)
  expect(length.customedProps.text).toBe('900')
  // The offset is kept in the label's own coordinates, so it is turned into those of the drawing
  // before it is compared with the second click.
  expect(leader.toDrawing(leader.customedProps.offset ?? { x: 0, y: 0 })).toEqual({ x: 800, y: 650 })
})

test('the distance from a wall is that of their faces, also after the wall has moved', async () => {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  const [start, end] = [100, 900].map((x) => ({ x, y: 700 }))
  transaction.newEntity('wall', { customedProps: { start, end, leftWidth: 10, rightWidth: 10 } })
  void transaction.commit('Test')
  await begin('distanceToWall')
  editor.click(300, 500)
  editor.click(300, 700)
  editor.cancelCmd()
  const told = () => all().map(({ customedProps }) => customedProps.text)
  // 200 between the axes, less half the duct and half the wall.
  expect(told()).toEqual(['170'])
  const [wall] = editor.drawing.getModelsByTypeName('wall') as DbAirDuct[]
  const moving = new BatchRequestTransaction(editor.drawing, editor.drawingView, [wall])
  wall.translate({ x: 0, y: 50 })
  moving.updateEntity(wall)
  void moving.commit('Test')
  // Moving the wall by 50 adds just that: 250 − 20 − 10 = 220.
  expect(told()).toEqual(['220'])
  // Turned it is met where it stands before the duct, half of its thickness by the cosine nearer; at last nowhere.
  for (const [degrees, text] of [
    [60, '210'],
    [30, '—'],
  ] as const) {
    // The turns add up, since it is the same wall. At 60° half its thickness counts 10 / cos 60° =
    // 20, so 250 − 20 − 20 = 210; another 30° makes 90°, where it stands upright and the text is a
    // dash.
    const turning = new BatchRequestTransaction(editor.drawing, editor.drawingView, [wall])
    wall.rotate((degrees * Math.PI) / 180, { x: 300, y: 750 })
    turning.updateEntity(wall)
    void turning.commit('Test')
    expect(told()).toEqual([text])
  }
})

test('the distance from a wall is that of the duct, wherever its label was put; its text goes where one wants it', async () => {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  const [start, end] = [100, 900].map((x) => ({ x, y: 700 }))
  transaction.newEntity('wall', { customedProps: { start, end, leftWidth: 10, rightWidth: 10 } })
  void transaction.commit('Test')
  await begin('distanceToWall')
  editor.click(300, 500)
  editor.click(300, 700)
  editor.cancelCmd()
  const [label] = all()
  const step = (recipe: () => void) => {
    const moving = new BatchRequestTransaction(editor.drawing, editor.drawingView, [label])
    recipe()
    moving.updateEntity(label)
    void moving.commit('Test')
  }
  // These moves add up as well, to 100 across and 260 up, while the text stays 200 − 20 − 10 =
  // 170.
  for (const y of [60, 200]) {
    step(() => label.translate({ x: 50, y }))
    expect(label.customedProps.text).toBe('170')
  }
  const written = () => {
    return label.entities().find(({ typeName }) => typeName === 'multiText')?.attrs.position
  }
  // Grip 0 is that of the text, so the written text and the grip must both come out at the new
  // point, give or take rounding.
  step(() => label.moveGripPointsAt(0, { x: 450, y: 640 }))
  expect(written()).toMatchObject({ x: expect.closeTo(450), y: expect.closeTo(640) })
  expect(label.getGripPoints()[0]).toMatchObject({ x: expect.closeTo(450), y: expect.closeTo(640) })
})

test('a duct that lies aslant is trimmed up to the wall that crosses it beside its label', async () => {
  // Turned by 45° about its start, the duct runs along y = x + 400, so the clicks at (350, 750)
  // and (200, 600) lie on it.
  change((one) => one.rotate(Math.PI / 4, { x: 100, y: 500 }))
  await begin('automaticDimension')
  editor.click(350, 750)
  editor.activeCmd.jig.onEnter()
  editor.cancelCmd()
  const [label] = all()
  // Larger letters make the box of the label reach over (420, 820), as the check below demands.
  // Otherwise the cut wouldn't fall within that box.
  label.updateCustomedProps((props) => void (props.textHeight = 30))
  // Within the box around its letters.
  const { minX, maxX, minY, maxY } = label.bbox()
  expect(minX < 420 && maxX > 420 && minY < 820 && maxY > 820).toBe(true)
  // This line follows x + y = 1240 and meets y = x + 400 at (420, 820). The click at (200, 600)
  // takes away the piece before it, so the start of the duct moves there.
  editor.store('line', 900, { x1: 460, y1: 780, x2: 380, y2: 860 })
  await editor.triggerCmd('trim')
  editor.click(200, 600)
  editor.cancelCmd()
  await editor.settled()
  const { x, y } = duct().start
  expect([x, y].map(Math.round)).toEqual([420, 820])
})
