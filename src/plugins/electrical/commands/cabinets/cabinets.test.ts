/*
 * Drives the cabinet commands in a fake editor: rows are placed by simulated clicks, then turned,
 * mirrored, scaled, renumbered and wired, and the resulting models are read back from the drawing.
 * The editor is built anew before each test, with the features whose objects and commands the
 * tests need. Parameters reach the command through local storage, and changes outside a command
 * run in a transaction of their own.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import text from '#database/entities/text/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbCabinet } from '../../objects/cabinets/cabinet.ts'
import cabinets from '../../objects/cabinets/feature.ts'
import { createWires } from '../../objects/wires/createWires.ts'
import wires from '../../objects/wires/feature.ts'
import type { DbPlaneWiring } from '../../objects/wires/planeWiring.ts'
import commands from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, annotation, text, viewport, block, polyline, cabinets, wires, commands])
})

const p = (x: number, y: number): Point => ({ x, y })
const all = () => editor.drawing.getModelsByTypeName('cabinet') as DbCabinet[]
const labels = ({ labels: own }: DbCabinet) => own.map(({ attrs }) => attrs.format)
/**
 * Adding 0 turns the -0 that rounding can give into 0, since `toEqual` tells the two apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]
const places = ({ labels: own }: DbCabinet) => own.map(({ attrs }) => round(attrs.position))

/**
 * The parameters have to be in storage before the command starts. It goes on taking clicks, so it
 * is cancelled at the end.
 */
async function place(params: object, ...points: Point[]): Promise<void> {
  localTexts.setItem('params.electricalCabinet', JSON.stringify({ textHeight: 3, ...params }))
  await editor.triggerCmd('electricalCabinet')
  for (const { x, y } of points) editor.click(x, y)
  editor.cancelCmd()
  await editor.settled()
}
async function change(cabinet: DbCabinet, recipe: (cabinet: DbCabinet) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  recipe(cabinet)
  transaction.updateEntity(cabinet)
  await transaction.commit('test')
}

test('each click places a row, and the next one is numbered on; a renumbered one keeps the place of its labels', async () => {
  await place({ count: 3, numberText: 'AP', type: 'AP', sortType: 'left' }, p(0, 0), p(0, 5000))
  expect(all().map((one) => [...round(one.attrs.position), ...labels(one)])).toEqual([
    [0, 0, 'AP3', '动力箱'],
    [800, 0, 'AP2', '动力箱'],
    [1600, 0, 'AP1', '动力箱'],
    [0, 5000, 'AP6', '动力箱'],
    [800, 5000, 'AP5', '动力箱'],
    [1600, 5000, 'AP4', '动力箱'],
  ])
  const [first] = all()
  // Both labels together add two grips apiece after the cabinet's own: grip 1 moves the number,
  // grip 3 the type.
  await change(first, (one) => one.moveGripPointsAt(1, p(-900, 50)))
  const before = all().map(places)
  expect(before[0]).toEqual([
    [-900, 50],
    [0, 400],
  ])
  // One of them stands for its row.
  editor.drawing.selectSet.addEntities([first])
  // The selection is made before the command starts, so its first question is already answered and
  // the click gives the point. AP1 goes to the cabinet at x = 0, the nearest; the upper row is not
  // touched.
  await editor.triggerCmd('markEleCabinet')
  editor.click(-500, 0)
  await editor.settled()
  expect(all().map((one) => labels(one)[0])).toEqual(['AP1', 'AP2', 'AP3', 'AP6', 'AP5', 'AP4'])
  expect(all().map(places)).toEqual(before)
  // Two placed rows, one moved label and one renumbering.
  expect(editor.batches).toHaveLength(4)
})

test('rows at a slant are told apart like any others', async () => {
  await place({ count: 3, length: 800, thickness: 300 }, p(0, 0), p(0, 800))
  // Turned by 45°, the upright boxes of the two rows would overlap (about 778 wide, shifted by
  // 566), so a test by boxes would mix them up.
  for (const cabinet of all()) await change(cabinet, (one) => one.rotate(Math.PI / 4, p(0, 0)))
  expect(
    all()[0]
      .getIntersectCabinets()
      .map((one) => labels(one)[0]),
  ).toEqual(['AL1', 'AL2', 'AL3'])
})

test('labels go with a turned or mirrored cabinet, upright, and their grips move them alone', async () => {
  await place({}, p(0, 0))
  const [cabinet] = all()
  expect(cabinet.getGripPoints()).toHaveLength(5)
  await change(cabinet, (one) => one.rotate(Math.PI / 2, p(0, 0)))
  expect([places(cabinet), cabinet.labels[1].attrs.direction]).toEqual([
    [
      [0, 0],
      [-400, 0],
    ],
    90,
  ])
  // In a line through its place: what was its left side is now the right one.
  await change(cabinet, (one) => one.mirror(p(0, 0), p(0, 1000)))
  // Mirroring leaves no negative scale behind: the turn goes from 90° to 270° instead, while the
  // labels stay at 90° and so readable.
  const { sx, sy, rotate } = cabinet.attrs
  expect([sx, sy, rotate, places(cabinet)[1]]).toEqual([1, 1, 270, [400, 0]])
  expect(cabinet.labels.map(({ attrs }) => attrs.direction)).toEqual([90, 90])
  await change(cabinet, (one) => one.moveGripPointsAt(3, p(700, 100)))
  expect([round(cabinet.attrs.position), ...places(cabinet)]).toEqual([
    [0, 0],
    [0, 0],
    [700, 100],
  ])
  // Scaling goes into the sizes and not into `sx`: the length from 800 to 1600, the text from 300
  // to 600.
  await change(cabinet, (one) => one.scale(p(0, 0), 2))
  expect([cabinet.attrs.sx, cabinet.customedProps.length, cabinet.labels[0].attrs.fontSize]).toEqual([1, 1600, 600])
  await change(cabinet, (one) => one.editEntityByUIParams({ showType: false }))
  expect(cabinet.getGripPoints()).toHaveLength(3)
})

test('wires end at the edge of a cabinet, and not at its labels', async () => {
  await place({ length: 600, thickness: 200 }, p(0, 0))
  const [cabinet] = all()
  await change(cabinet, (one) => one.rotate(Math.PI / 2, p(0, 0)))
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  createWires([{ path: [p(-3000, 0), p(0, 0)] }, { path: [p(0, 3000), p(50, 100)] }], transaction)
  await transaction.commit('wires')
  const ends = (editor.drawing.getModelsByTypeName('planeWiring') as DbPlaneWiring[]).map(
    (one) => one.getEndPoints()[1],
  )
  // Turned, the cabinet reaches 100 to either side and 300 up and down. The second wire aims at
  // (50, 100) inside it, yet ends in the middle of the upper edge.
  expect(ends.map(round)).toEqual([
    [-100, 0],
    [0, 300],
  ])
})
