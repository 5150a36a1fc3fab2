/*
 * Runs the command that places vents in a fake editor, with clicks, typed distances and keys, and
 * reads the resulting vents and their labels from the drawing. Before each test a new editor gets
 * one symbol; begin stores the panel's values and starts the command, and settled has to be
 * awaited before the drawing is read. Changes made outside the command go through step, which
 * commits them as a transaction. The last two tests need no editor and check the throat speed and
 * the linked panel values directly.
 */
import { beforeEach, expect, test } from 'vitest'
import erase from '#commands/modify/erase/feature.ts'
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
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import ducts from '../../objects/ducts/feature.ts'
import { throatSpeed } from '../../objects/vents/airSpeed.ts'
import vents from '../../objects/vents/feature.ts'
import type { DbVent } from '../../objects/vents/vent.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'
import { linkVent, type VentParams } from './ventParams.ts'

const SYMBOL = 's0:1:1'
let editor: FakeEditor
beforeEach(() => {
  const shapes = [core, annotation, text, symbol, viewport, block, polyline, line, circle]
  editor = new FakeEditor([...shapes, settings, ducts, vents, erase, commands])
  // The diagonal gives the symbol a box of 1000×1000 about its origin, so a vent 400 long is drawn
  // with a scale of 0.4.
  const nestedEntities = [{ typeName: 'line', x1: -500, y1: -500, x2: 500, y2: 500 }]
  editor.drawing.addSymbol(SYMBOL, { id: SYMBOL, description: '单层百叶风口', nestedEntities })
})

const p = (x: number, y: number): Point => ({ x, y })
const all = () => editor.drawing.getModelsByTypeName('vent') as DbVent[]
/**
 * Adding 0 turns a -0 from rounding into 0, which toEqual would otherwise tell apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]
const places = () => all().map(({ position }) => round(position))
/**
 * Labels that are not displayed are left out, so a missing text shows as a shorter list.
 */
const written = (vent: DbVent) =>
  vent
    .childEntities()
    .filter(({ display }) => display)
    .map(({ attrs }) => [attrs.format, ...round(attrs.position)])

const usual = { symbolId: SYMBOL, parent: '百叶风口', length: 400, width: 200, ventAirVolume: 1000 }
async function begin(params: object = {}): Promise<void> {
  // Has to be stored before the command is triggered, since that is where it finds its values;
  // params override the usual ones.
  localTexts.setItem('params.placedVent', JSON.stringify({ ...usual, ...params }))
  await editor.triggerCmd('placedVent')
}
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}

test('each click leaves a vent on the layer of its kind, as large as it says, with its size and volume above it', async () => {
  await begin({ system: '排风' })
  editor.click(1000, 500)
  editor.click(3000, 500)
  editor.cancelCmd()
  await editor.settled()
  expect(places()).toEqual([
    [1000, 500],
    [3000, 500],
  ])
  const [{ attrs }] = all()
  // 1000 m³/h through 0.4 m × 0.2 m is 0.2778 / 0.08 = 3.47 m/s.
  expect(attrs).toMatchObject({ symbolId: SYMBOL, sx: 0.4, sy: 0.2, customedProps: { throatWindSpeed: 3.47 } })
  expect(editor.drawing.getObject(attrs.layerId)?.attrs.name).toBe('DUCT-排风-百叶风口')
  // Letters of 250 in lines of 425, from 50 above the edge.
  expect(written(all()[0])).toEqual([
    ['400×200', 1000, 500 + 100 + 50 + 638],
    ['1000m³/h', 1000, 500 + 100 + 50 + 213],
  ])
})

test('a row stands between two clicks, half a spacing from both, and is one step', async () => {
  await begin({ arrangement: 'alongLine', ventsQuantity: 4 })
  editor.click(0, 0)
  editor.click(4000, 0)
  await editor.settled()
  // Four vents over 4000 stand 1000 apart, so the first is at 500 and the last at 3500.
  expect(places()).toEqual([500, 1500, 2500, 3500].map((x) => [x, 0]))
  expect(editor.drawing.operationHistory.actions).toHaveLength(1)
})

test('keys measure the place from a point or a line, and flip what hangs on the pointer', async () => {
  await step((t) => void t.newEntity('line', { x1: 0, y1: 800, x2: 4000, y2: 800 }))
  await begin({ angle: 30 })
  editor.inputViewController.type('E')
  editor.click(1000, 300)
  editor.move(1400, 300)
  // 700 from the base point at x 1000 towards the pointer, whatever the pointer's own distance of
  // 400: the vent lands at 1700.
  editor.type('700')
  editor.inputViewController.type('D')
  // No line runs near this point, so the hint says so and the command goes on waiting for one; the
  // next click, 2 off the line, finds it.
  editor.click(500, 500)
  expect(editor.inputViewController.hint).toBe('hvac.vent.noLine')
  editor.click(2000, 802)
  editor.move(2000, 700)
  editor.inputViewController.type('F')
  // Measured from the line at y 800 to the side of the pointer, which gives 550. The flip before
  // it leaves the place as it is.
  editor.type('250')
  editor.cancelCmd()
  await editor.settled()
  expect(places()).toEqual([
    [1700, 300],
    [2000, 550],
  ])
  expect(all()[0].attrs.rotate).toBe(30)
})

test('a row begins at two distances from a corner, the second one square to the first', async () => {
  await begin({ arrangement: 'alongLine', ventsQuantity: 2 })
  editor.inputViewController.type('C')
  editor.click(1000, 1000)
  editor.move(3000, 1000)
  // The corner at (1000, 1000) plus 500 to the right fixes x at 1500; the 400 below then fixes y
  // at 600.
  editor.type('500')
  // Not quite below the corner.
  editor.move(1700, -900)
  editor.type('400')
  editor.inputViewController.type('C')
  editor.click(6000, 1000)
  editor.click(5500, 1000)
  // Distances can be clicked as well. The click before this one fixed x at 5500, so only the y of
  // this one counts and the row ends at (5500, 600). Two vents over 4000 then stand at 2500 and
  // 4500.
  editor.click(4000, 600)
  editor.cancelCmd()
  await editor.settled()
  expect(places()).toEqual([
    [2500, 600],
    [4500, 600],
  ])
})

test('a vent goes with its duct, stays when that is erased, and is changed by its panel', async () => {
  const customedProps = { start: p(0, 0), end: p(4000, 0), width: 400, height: 200 }
  await step((t) => void t.newEntity('airDuct', { customedProps }))
  await begin()
  // The duct is 400 wide about y 0, so a click at y 150 falls inside it and ties the vent to it.
  editor.click(1000, 150)
  editor.cancelCmd()
  await editor.settled()
  const [duct] = editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[]
  const [vent] = all()
  expect(vent.customedProps.airDuctId).toBe(duct.selId)
  await step((t) => {
    duct.translate(p(0, 1000))
    t.updateEntity(duct)
  })
  expect(places()).toEqual([[1000, 1150]])
  // 788 is half the width, 100, the gap of 50 and 637.5 up to the middle of the upper line,
  // rounded.
  expect(written(vent)[0]).toEqual(['400×200', 1000, 1150 + 788])
  await step((t) => t.destroyEntity(duct))
  expect(places()).toEqual([[1000, 1150]])
  await step((t) => {
    vent.editEntityByUIParams({ length: 800, ventAirVolume: 0, textPosition: 'right' })
    t.updateEntity(vent)
  })
  expect(vent.attrs).toMatchObject({ sx: 0.8, sy: 0.2, customedProps: { throatWindSpeed: 0 } })
  // Without air there is no volume label. The size now stands to the right, at 1000 plus half the
  // length, 400, and the gap of 50.
  expect(written(vent)).toEqual([['800×200', 1450, 1150]])
  // Scaling the entity has to change its stored size too, or labels and speed would no longer fit
  // what is drawn.
  vent.scale(vent.position, 2)
  expect(vent.customedProps).toMatchObject({ length: 1600, width: 400 })
})

// The volume per hour over 3600 is divided by the open area in square metres: 0.2 / (0.4 × 0.25 ×
// 0.8) = 2.5. A round vent counts its length as the diameter and ignores its width, here 1.
// Without air or area there is no speed.
test.each([
  [{ ventAirVolume: 1000, length: 400, width: 200, isCircle: false }, 3.47],
  [{ ventAirVolume: 720, length: 400, width: 250, isCircle: false, areaCoefficient: 0.8 }, 2.5],
  [{ ventAirVolume: 1000, length: 500, width: 1, isCircle: true }, 1.41],
  [{ ventAirVolume: 0, length: 400, width: 200, isCircle: false }, undefined],
  [{ ventAirVolume: 1000, length: 0, width: 200, isCircle: false }, undefined],
])('the air of %j has its speed', (flow, speed) => expect(throatSpeed(flow)).toBe(speed))

test('values of the panel follow each other', () => {
  const row = { ...usual, arrangement: 'alongLine', totalAirVolume: 3000, ventsQuantity: 3 } as VentParams
  expect(linkVent(row, 'ventAirVolume', 700).ventsQuantity).toBe(5)
  expect(linkVent(row, 'ventsQuantity', 4).ventAirVolume).toBe(750)
  expect(linkVent({ ...row, lockScale: true }, 'width', 300)).toMatchObject({ length: 600, width: 300 })
  expect(linkVent({ ...row, isCircle: true }, 'length', 300)).toMatchObject({ length: 300, width: 300 })
  // Without an arrangement the vent already stands in the drawing, so no total may be added to its
  // values.
  expect(linkVent({ ...usual } as VentParams, 'ventAirVolume', 700)).toEqual({ ...usual, ventAirVolume: 700 })
  const round = { parent: '圆形风口', isCircle: true }
  expect(linkVent(row, 'symbolId', 's:1:other', '圆形散流器')).toMatchObject({ ...round, length: 250, width: 250 })
  // An empty symbolId marks the first choice: kind and roundness come from the symbol, but the
  // length of 400 is kept instead of 250.
  expect(linkVent({ ...row, symbolId: '' }, 'symbolId', SYMBOL, '圆形散流器')).toMatchObject({ ...round, length: 400 })
})
