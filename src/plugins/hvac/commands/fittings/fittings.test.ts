/*
 * Drives the fitting commands through a fake editor with clicks, Enter and keys, and checks what
 * the drawing then holds. `make` puts in ducts, `join` plays a command, and `kinds` and `stored`
 * read the fittings and the duct axes back in a form that can be compared. The clicks have to hit
 * ducts that were made, so the coordinates of both must change together.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import ducts from '../../objects/ducts/feature.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import type { DbZigZagBend } from '../../objects/fittings/zigZagBend.ts'
import fittings from '../../objects/fittings/feature.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  // A new drawing for each test, so neither ducts nor chosen values pass from one to the next.
  editor = new FakeEditor([core, block, line, polyline, settings, ducts, fittings, commands])
})

type Way = [x1: number, y1: number, x2: number, y2: number, width?: number]

const make = (...ways: Way[]) => {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  for (const [x1, y1, x2, y2, width = 40] of ways) {
    const customedProps = { start: { x: x1, y: y1 }, end: { x: x2, y: y2 }, width, height: 20 }
    transaction.newEntity('airDuct', { customedProps })
  }
  void transaction.commit('Test')
}
/**
 * Rounded, and sorted by the start, x before y, so the order in which ducts are stored doesn't
 * matter.
 */
const stored = () =>
  (editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[])
    .map(({ start, end }) => [start.x, start.y, end.x, end.y].map(Math.round))
    .sort((a, b) => a[0] - b[0] || a[1] - b[1])
const kinds = () =>
  editor.drawing
    .entities()
    .map(({ typeName }) => typeName)
    .filter((type) => type !== 'airDuct' && type !== 'flange')
/** Clicks the ducts, Enter, then what is asked for. */
const join = async (cmd: string, picks: [number, number][], ...then: [number, number][]) => {
  await editor.triggerCmd(cmd)
  for (const [x, y] of picks) editor.click(x, y)
  // Enter ends the choice of ducts; the clicks after it answer the question for the main duct or
  // the side.
  editor.activeCmd.jig.onEnter()
  for (const [x, y] of then) editor.click(x, y)
}

// A row is command, ducts, picks, later clicks, expected fittings and expected ducts. In the elbow
// rows the axes meet at (500, 500) and both ducts end 90 before it, at x 410 and y 590. For the
// reducers, widths of 40 and 60 with axes 10 apart cover y 480 to 520 and 480 to 540. With axes
// 100 apart they cover 480 to 520 and 570 to 630, share nothing, and no fitting is made.
test.each<[string, Way[], [number, number][], [number, number][], string[], number[][]]>([
  [
    'airDuctElbow',
    [
      [100, 500, 400, 500],
      [500, 600, 500, 900],
    ],
    [
      [200, 500],
      [500, 700],
    ],
    [],
    ['airDuctElbow'],
    [
      [100, 500, 410, 500],
      [500, 590, 500, 900],
    ],
  ],
  [
    'airDuctElbow',
    [
      [100, 500, 900, 500],
      [500, 520, 500, 900],
    ],
    [
      [200, 500],
      [500, 700],
    ],
    // The left part stays.
    [[300, 500]],
    ['airDuctElbow'],
    [
      [100, 500, 410, 500],
      [500, 590, 500, 900],
    ],
  ],
  [
    'reducer',
    [
      [100, 500, 300, 500],
      [700, 500, 900, 500, 60],
    ],
    [
      [200, 500],
      [800, 500],
    ],
    [],
    ['reducer'],
    [
      [100, 500, 300, 500],
      [700, 500, 900, 500],
    ],
  ],
  // Beside each other, as far as they overlap.
  [
    'reducer',
    [
      [100, 500, 300, 500],
      [700, 510, 900, 510, 60],
    ],
    [
      [200, 500],
      [800, 510],
    ],
    [],
    ['reducer'],
    [
      [100, 500, 300, 500],
      [700, 510, 900, 510],
    ],
  ],
  [
    'reducer',
    [
      [100, 500, 300, 500],
      [700, 600, 900, 600, 60],
    ],
    [
      [200, 500],
      [800, 600],
    ],
    [],
    [],
    [
      [100, 500, 300, 500],
      [700, 600, 900, 600],
    ],
  ],
])('%s joins %j', async (cmd, ways, picks, then, made, left) => {
  make(...ways)
  await join(cmd, picks, ...then)
  expect([kinds(), stored()]).toEqual([made, left])
})

// Of three ducts, the tee at (300, 300) divides the horizontal one, which makes 4. The four-way at
// (600, 300) divides the right part of it and the vertical duct, which makes 6. That is why the
// later clicks are at x 800, on the right part.
test('a tee and a four-way divide the ducts that run through', async () => {
  make([100, 300, 900, 300], [300, 300, 300, 900], [600, 100, 600, 900])
  await join(
    'threeWay',
    [
      [200, 300],
      [300, 700],
    ],
    [200, 300],
  )
  expect([kinds(), stored().length]).toEqual([['airDuctTee'], 4])
  await join(
    'airDuctFourWay',
    [
      [800, 300],
      [600, 700],
    ],
    [800, 300],
  )
  expect([kinds(), stored().length]).toEqual([['airDuctTee', 'airDuctFourWay'], 6])
})

test('a free tee hangs on the pointer by one of its ends, and turns', async () => {
  await editor.triggerCmd('threeWay')
  editor.activeCmd.jig.changeParams({ editType: 'arrangement', widthA: 40, widthB: 40, widthC: 30 })
  editor.move?.(500, 500)
  // The first key moves the hold from the inlet to the outlet, the second turns by 90 degrees. The
  // centre comes to (500, 435).
  for (const key of ['t', 'a']) editor.inputViewController.type(key)
  editor.click(500, 500)
  const [tee] = editor.drawing.getModelsByTypeName('airDuctTee') as any[]
  const ends = tee.customedProps.endPoints.map(({ point }: { point: { x: number; y: number } }) => [
    Math.round(point.x),
    Math.round(point.y),
  ])
  // The outlet, 65 from the centre, is on the pointer; the inlet lies 85 beyond it, the branch turned to the left.
  expect(ends).toEqual([
    [500, 350],
    [500, 500],
    [410, 435],
  ])
})

test.each([
  [{ rect: '双弧' }, ['zigZagBend'], 2],
  [{ rect: 'cornerJoint', calcWay: 'length', length: 300 }, ['zigZagBend'], 2],
  [{ rect: 'twoElbows' }, ['airDuctElbow', 'airDuctElbow'], 3],
  // The arcs would turn by more than a right angle.
  [{ rect: '双弧', calcWay: 'length', length: 120 }, [], 2],
])('an offset bend %j leads into the duct beside it, and both go on together', async (params, made, count) => {
  make([100, 300, 300, 300], [400, 400, 900, 400])
  await editor.triggerCmd('zigZagBend')
  editor.activeCmd.jig.changeParams(params)
  editor.click(280, 300)
  editor.click(800, 400)
  expect([kinds(), stored().length]).toEqual([made, count])
  if (!made.length) return
  // Found by its far end, which the bend leaves in place.
  const duct = (editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[]).find(({ end }) => end.x === 900)
  expect(duct?.customedProps.startPartnerId).toBeTruthy()
  editor.cancelCmd()
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView, [duct as DbAirDuct])
  // The duct goes from y 400 to 450, and a bend passes those 50 on to the first duct, which was at
  // y 300.
  duct?.moveGripPointsAt(1, { x: 770, y: 450 })
  transaction.updateEntity(duct as DbAirDuct)
  void transaction.commit('Test')
  // Two elbows make the piece between them longer, a bend keeps its shape.
  const [first] = stored()
  expect(first.slice(0, 2)).toEqual([100, params.rect === 'twoElbows' ? 300 : 350])
})

test('an offset bend of another style is as long as before', async () => {
  make([100, 300, 300, 300], [500, 400, 900, 400])
  await editor.triggerCmd('zigZagBend')
  editor.activeCmd.jig.changeParams({ rect: 'cornerJoint', calcWay: 'length', length: 280 })
  editor.click(280, 300)
  editor.click(800, 400)
  editor.cancelCmd()
  const [bend] = editor.drawing.getModelsByTypeName('zigZagBend') as DbZigZagBend[]
  const before = stored()
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView, [bend])
  // Just the style is handed over; the length of 280 and both ducts have to survive it.
  bend.editEntityByUIParams({ style: '双弧' })
  transaction.updateEntity(bend)
  void transaction.commit('Test')
  expect([bend.customedProps.style, bend.panelValues().length, stored()]).toEqual(['双弧', 280, before])
})

test('chosen values stay in their drawing, and come back as they were put back', async () => {
  // Without an argument it reads what the panel begins with. Each run is cancelled before a
  // fitting is made, so it is the change itself that stores the value.
  const radius = async (change?: number) => {
    await editor.triggerCmd('airDuctElbow')
    if (change) editor.activeCmd.jig.changeParams({ curvRadius: change })
    const { curvRadius } = editor.activeCmd.jig.params
    editor.cancelCmd()
    return curvRadius
  }
  expect([await radius(2), await radius(), await radius(1), await radius()]).toEqual([2, 2, 1, 1])
  await radius(3)
  // The second drawing begins with 1, although 3 was the last choice in the first.
  editor = new FakeEditor([core, block, line, polyline, settings, ducts, fittings, commands])
  expect(await radius()).toBe(1)
})
