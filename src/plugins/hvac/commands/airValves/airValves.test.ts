/*
 * Places dampers and caps with the real command in a fake editor and checks how they fit the ducts
 * below. Every test starts with one lying duct from (0, 0) to (0, 4000), 600 wide, and one round
 * upright duct at (3000, 0), 400 wide. The checks cover the split of the duct, the direction and
 * size of the valve, refused places, undoing, later moves and the place of the code text.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import ducts from '../../objects/ducts/feature.ts'
import type { AirValveProps, DbAirValve } from '../../objects/valves/airValve.ts'
import { codeText } from '../../objects/valves/content.ts'
import valves from '../../objects/valves/feature.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'

const [DAMPER, CAP] = ['s:1:damper', 's:1:cap']
const p = (x: number, y: number): Point => ({ x, y })
let editor: FakeEditor
beforeEach(async () => {
  const shapes = [core, annotation, text, symbol, viewport, block, polyline, line, circle]
  editor = new FakeEditor([...shapes, settings, ducts, valves, commands])
  // The symbol measures 500 by 1000, so a damper 300 long and 400 wide is scaled by 0.6 and 0.4.
  const nestedEntities = [{ typeName: 'line', x1: -250, y1: -500, x2: 250, y2: 500 }]
  editor.drawing.addSymbol(DAMPER, { id: DAMPER, description: '防火阀', nestedEntities })
  // The description matters: the name of a valve comes from it, and the name tells whether it is a
  // cap.
  editor.drawing.addSymbol(CAP, { id: CAP, description: '圆形风帽', nestedEntities })
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  const values = { width: 600, height: 200, lineType: '排烟' }
  transaction.newEntity('airDuct', { customedProps: { ...values, start: p(0, 0), end: p(0, 4000) } })
  const entityProps = { lineType: '排烟', crossSectionType: 'circle', width: 400 }
  transaction.newEntity('standAirDuct', { position: p(3000, 0), customedProps: { entityProps } })
  // The ducts are a step of their own, so undoing a placed damper leaves them in the drawing.
  await transaction.commit('ducts')
})

const all = () => editor.drawing.getModelsByTypeName('ariValve') as DbAirValve[]
/**
 * Only the y values of the lying ducts, sorted by their start, so the order in which a split
 * creates its pieces does not count.
 */
const runs = () =>
  (editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[])
    .map(({ start, end }) => [Math.round(start.y), Math.round(end.y)])
    .sort((a, b) => a[0] - b[0])
/**
 * The params must be stored before the command starts, as it reads them then. The pointer moves
 * first, so the keys turn a valve that already hangs at its place.
 */
async function place(params: object, at: Point, ...keys: string[]): Promise<void> {
  localTexts.setItem('params.arrangeAirValve', JSON.stringify({ symbolId: DAMPER, length: 300, width: 400, ...params }))
  await editor.triggerCmd('arrangeAirValve')
  editor.move(at.x, at.y)
  for (const key of keys) editor.inputViewController.type(key)
  editor.click(at.x, at.y)
  editor.cancelCmd()
  await editor.settled()
}

test('a click sets a damper into the duct below, as wide and in its direction, in one step', async () => {
  await place({ isCode: true, code: 'FD-1', airDuctWithSideLine: true }, p(200, 1000))
  // The damper is 300 long and sits at 1000, so it takes 850 to 1150 out of the duct.
  expect(runs()).toEqual([
    [0, 850],
    [1150, 4000],
  ])
  const [valve] = all()
  // The width is 600, from the duct and not the 400 of the params, which makes the scale across
  // 600 / 1000 = 0.6.
  expect(valve.attrs).toMatchObject({ sx: 0.6, sy: 0.6, customedProps: { width: 600, system: '排烟', name: '防火阀' } })
  // As text a negative zero equals a plain one. The remainder by 180 accepts either direction
  // along the duct.
  expect([valve.attrs.position, valve.attrs.rotate % 180].map((value) => JSON.stringify(value))).toEqual([
    JSON.stringify(p(0, 1000)),
    '90',
  ])
  expect(editor.drawing.getObject(valve.attrs.layerId)?.attrs.name).toBe('DUCT-排烟-阀门')
  const shown = valve.childEntities().filter(({ display }) => display)
  expect(shown.filter(({ attrs }) => attrs.format).map(({ attrs }) => [attrs.format, attrs.position])).toEqual([
    ['FD-1', p(500, 1250)],
  ])
  // The walls of the duct go on through it.
  const walls = shown.filter(({ attrs }) => attrs.dataArray).map((wall) => wall.bbox())
  // The middle of each wall lies half the duct's width, 300, from its axis, over the length of the
  // damper.
  expect(walls.map(({ minX, maxX, minY, maxY }) => [(minX + maxX) / 2, minY, maxY].map(Math.round)).sort()).toEqual([
    [-300, 850, 1150],
    [300, 850, 1150],
  ])
  await editor.undo()
  // One undo removes the damper and makes the duct whole again, so both belong to the same step.
  expect([runs(), all()]).toEqual([[[0, 4000]], []])
})

test('beside ducts a damper stands alone, as the keys have turned it', async () => {
  // At x = 1500 the point is clear of both ducts, which reach to 300 and begin at 2800.
  await place({}, p(1500, 1000), 'A')
  expect(all()[0].attrs).toMatchObject({ position: p(1500, 1000), rotate: 90, sx: 0.6, sy: 0.4 })
  expect(runs()).toEqual([[0, 4000]])
})

test('caps go on upright ducts only, and a damper longer than its duct nowhere', async () => {
  await place({ symbolId: CAP, length: 400 }, p(0, 1000))
  await place({ length: 5000 }, p(0, 1000))
  // Both attempts are refused: a cap on a lying duct, and a damper of 5000 on a duct of 4000.
  expect(all()).toEqual([])
  // The click is 200 off the centre of the upright duct, and the cap is still set onto the centre.
  await place({ symbolId: CAP, length: 400 }, p(3200, 0))
  expect(all()[0].attrs).toMatchObject({ position: p(3000, 0), sx: 0.4, sy: 0.4 })
})

test('a damper lies as the air goes, or as it was turned, whatever ducts it has passed', async () => {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  // Two ducts of the same extent whose air runs in opposite directions, the first to the right and
  // the second to the left.
  for (const [y, ends] of [
    [-1000, [500, 4000]],
    [-2000, [4000, 500]],
  ] as const) {
    const [start, end] = ends.map((x) => p(x, y))
    transaction.newEntity('airDuct', { customedProps: { start, end, width: 400, height: 200 } })
  }
  await transaction.commit('ducts')
  // Here the keys come before any move, so the turn is made in the open and has to survive the
  // ducts on the way.
  const turned = async (at: Point, ...keys: string[]) => {
    localTexts.setItem('params.arrangeAirValve', JSON.stringify({ symbolId: DAMPER, length: 300, width: 400 }))
    await editor.triggerCmd('arrangeAirValve')
    for (const key of keys) editor.inputViewController.type(key)
    // Over the upright one on the way.
    for (const point of [p(0, 3000), p(0, 500), at]) editor.move(point.x, point.y)
    editor.click(at.x, at.y)
    editor.cancelCmd()
    await editor.settled()
    // The newest damper is expected last in the list. Adding 360 brings a negative rotation into
    // the range from 0 to 359.
    return Math.round((all().at(-1)?.attrs.rotate ?? 0) + 360) % 360
  }
  expect([await turned(p(1500, -1000)), await turned(p(1500, -2000))]).toEqual([0, 180])
  // Two presses of A turn the damper by 180 degrees. It keeps that on both ducts, although their
  // air runs in opposite directions.
  expect([await turned(p(3000, -1000), 'A', 'A'), await turned(p(3000, -2000), 'A', 'A')]).toEqual([180, 180])
})

test('a cap stays on its upright duct, however far a step moves each of them', async () => {
  await place({ symbolId: CAP, length: 400 }, p(3000, 0))
  const [upright] = editor.drawing.getModelsByTypeName('standAirDuct')
  // In the first round only the duct moves and the cap has to follow. In the second the cap is
  // also moved by 200 in the same step, yet both end at 3000 + 2 * 300 = 3600.
  for (const aside of [0, 200]) {
    const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
    upright.translate?.(p(300, 0))
    transaction.updateEntity(upright)
    if (aside) all()[0].translate(p(aside, 0))
    if (aside) transaction.updateEntity(all()[0])
    await transaction.commit('moved')
  }
  expect([all()[0], upright].map(({ attrs }) => attrs.position)).toEqual([p(3600, 0), p(3600, 0)])
})

test.each([
  [0, [350, 300], 0],
  [90, [400, 250], 0],
  [30, [350, 300], 30],
  [120, [400, 250], 30],
])('the code of a damper that is turned by %s° stands clear of its duct', (rotate, beside, direction) => {
  const props = { ...({ length: 300, width: 400 } as AirValveProps), code: 'FD', isCode: true }
  const text = codeText(editor.drawing, props, { position: p(0, 0), rotate })
  // Turning the position back by the direction of the text gives the offsets in the text's own
  // frame. That is why 30° expects the same offsets as 0°, and 120° the same as 90°.
  const own = rotateVector(text.position, (-direction * Math.PI) / 180)
  // At 0° the text lies 200 beyond half the length, 150 + 200 = 350, and 100 beyond half the
  // width, 200 + 100 = 300. At 90° length and width change places, which gives 400 and 250.
  expect([Math.round(text.direction), Math.round(own.x), Math.round(own.y)]).toEqual([direction, ...beside])
})
