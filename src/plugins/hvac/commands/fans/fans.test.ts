/*
 * Tests fans in ducts from the command down to the drawing that results. Before each test a
 * FakeEditor gets the features it needs, two symbols and one duct, 6000 long and 600 wide. The
 * tests place fans with place(), change entities with step(), and compare plan(), which reduces
 * ducts and soft connections to rounded numbers sorted by x. Entities are mostly read afresh after
 * a step, because placing or erasing a fan changes which ducts there are.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import ducts from '../../objects/ducts/feature.ts'
import type { DbFan } from '../../objects/fans/fan.ts'
import { fanModelsFault, setFanModels, usualFanModels } from '../../objects/fans/fanModels.ts'
import fans from '../../objects/fans/feature.ts'
import type { DbAirValve } from '../../objects/valves/airValve.ts'
import valves from '../../objects/valves/feature.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'

const [FAN, SOFT] = ['s:1:fan', 's:1:soft']
const p = (x: number, y: number): Point => ({ x, y })
let editor: FakeEditor
const all = <T>(typeName: string) => editor.drawing.getModelsByTypeName(typeName) as unknown as T[]
const ductsNow = () => all<DbAirDuct>('airDuct')
const fan = () => all<DbFan>('fan')[0]

/**
 * Commits the changes as one step. It has to be awaited: the ducts and connections that follow a
 * change are compared right after it.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
beforeEach(async () => {
  const shapes = [core, annotation, text, symbol, viewport, block, polyline, line]
  editor = new FakeEditor([...shapes, settings, ducts, valves, fans, commands])
  const nestedEntities = [{ typeName: 'line', x1: -500, y1: -500, x2: 500, y2: 500 }]
  // Both symbols are a line across a square of 1000, so a scale of 0.4 stands for 400. That is why
  // plan() gets the drawn width of a connection as sy * 1000.
  for (const id of [FAN, SOFT]) editor.drawing.addSymbol(id, { id, description: '轴流式风机', nestedEntities })
  // The duct lies on the x axis and is wider than the 400 that place() gives a fan, so a fan in it
  // needs reducers unless a test sets another width.
  const customedProps = { width: 600, height: 200, lineType: '排烟', start: p(0, 0), end: p(6000, 0) }
  await step((t) => void t.newEntity('airDuct', { customedProps }))
})

/** Ducts by their ends, soft connections by place and width. */
const plan = () => ({
  ducts: ductsNow()
    .map(({ start, end }) => [start.x, end.x, start.y].map((value) => Math.round(value) + 0))
    .sort((a, b) => a[0] - b[0]),
  soft: all<DbAirValve>('ariValve')
    .map(({ attrs: { position, sy }, props }) => [position.x, position.y, props.width, sy * 1000].map(Math.round))
    .sort((a, b) => a[0] - b[0]),
})
async function place(at: Point, params: object = {}): Promise<void> {
  const values = { symbolId: FAN, airValveSymbolId: SOFT, length: 400, width: 400, SoftConnection: 200, reducing: 300 }
  // The command takes its values from the stored parameters, so they have to be written before it
  // is triggered.
  localTexts.setItem('params.pipeFan', JSON.stringify({ ...values, ...params }))
  await editor.triggerCmd('pipeFan')
  editor.move(at.x, at.y)
  editor.click(at.x, at.y)
  // The command stays active after a click, ready for the next fan, so it is ended here. settled()
  // then waits for what the click has set going.
  editor.cancelCmd()
  await editor.settled()
}

test('a fan opens its duct with soft connections and reducers, goes with it, and leaves it whole', async () => {
  const whole = { ducts: [[0, 6000, 0]], soft: [] }
  // The click is 100 off the axis but within the half width of 300. The fan is expected on the
  // axis all the same, at y = 0.
  await place(p(3000, 100))
  // 200 of the fan, 200 of the soft connection and 300 of the reducer on each side.
  const placed = (y: number) => ({
    ducts: [
      [0, 2300, y],
      [3700, 6000, y],
    ],
    soft: [
      [2700, y, 400, 400],
      [3300, y, 400, 400],
    ],
  })
  // A connection is placed by its middle: 3000 less 200 for half the fan and 100 for half the
  // connection is 2700.
  expect(plan()).toEqual(placed(0))
  expect(fan().attrs).toMatchObject({ position: p(3000, 0), sx: 0.4, sy: 0.4, customedProps: { system: '排烟' } })
  // A single undo takes back the fan, its connections and the opening in the duct.
  await editor.undo()
  expect([plan(), all('fan')]).toEqual([whole, []])

  await place(p(3000, 100))
  // Just one of the two ducts is moved, and the fan, its connections and the other duct have to
  // follow by the same 500.
  await step((t) => {
    const [duct] = ductsNow()
    duct.translate(p(0, 500))
    t.updateEntity(duct)
  })
  expect(plan()).toEqual(placed(500))
  await step((t) => {
    fan().editEntityByUIParams({ width: 600 })
    t.updateEntity(fan())
  })
  // As wide as its duct it needs no reducers.
  expect(fan().attrs).toMatchObject({ sx: 0.4, sy: 0.6 })
  // Without reducers each side takes 200 + 200, so the ducts end at 2600 and begin again at 3400.
  // The connections stay in place and become 600 wide.
  expect(plan()).toEqual({
    ducts: [
      [0, 2600, 500],
      [3400, 6000, 500],
    ],
    soft: [
      [2700, 500, 600, 600],
      [3300, 500, 600, 600],
    ],
  })
  // Erasing the fan joins both ducts into one again and takes the connections with it.
  await step((t) => t.destroyEntity(fan()))
  expect(plan()).toEqual({ ducts: [[0, 6000, 500]], soft: [] })
  // No flange may be left where the duct was open.
  expect(all('flange')).toEqual([])
})

test('beside ducts a fan stands alone, and in a narrower one it is as wide as that', async () => {
  // The click is 2000 away from the axis, far outside the duct, so the fan keeps its 800 and the
  // duct stays whole.
  await place(p(3000, 2000), { width: 800 })
  expect(plan().ducts).toEqual([[0, 6000, 0]])
  expect(fan().attrs).toMatchObject({ position: p(3000, 2000), sy: 0.8 })
  // The same values over the duct give a fan of 600. It needs no reducers, so the gap runs from
  // 2600 to 3400.
  await place(p(3000, 0), { width: 800 })
  expect(all<DbFan>('fan').map(({ props }) => props.width)).toEqual([800, 600])
  expect(plan().ducts).toEqual([
    [0, 2600, 0],
    [3400, 6000, 0],
  ])
})

test('a soft connection that was erased by itself comes back with the next change of its fan', async () => {
  await place(p(3000, 0))
  const { soft } = plan()
  const [connection] = all<DbAirValve>('ariValve')
  await step((t) => t.destroyEntity(connection))
  // Erasing a connection alone doesn't bring it back at once; just the one on the right is left.
  expect(plan().soft).toEqual(soft.slice(1))
  await step((t) => {
    fan().editEntityByUIParams({ SoftConnection: 300 } as object)
    t.updateEntity(fan())
  })
  // Connections of 300 have their middles at 3000 - 200 - 150 = 2650 and at 3350. The one that was
  // missing is there again.
  expect(plan().soft).toEqual([
    [2650, 0, 400, 400],
    [3350, 0, 400, 400],
  ])
  // The connection that was made anew has to be on the same layer as the one that stayed.
  const [first, second] = all<DbAirValve>('ariValve').map(({ layer }) => layer)
  expect(first).toBe(second)
})

test('a model of the user’s own list brings its size; a list with two of one name is none', async () => {
  const own = { ...usualFanModels[0], modelNum: 'AX-90', length: 700, width: 500 }
  // A name made of blanks counts as no name.
  expect([[own], [own, own], [{ ...own, modelNum: ' ' }]].map(fanModelsFault)).toEqual([
    undefined,
    'hvac.fan.sameName',
    'hvac.fan.noName',
  ])
  // The list has to hold the model before a fan is given its number, as the size is found by that
  // number.
  setFanModels([own])
  await place(p(3000, 0))
  await step((t) => {
    fan().setProperty('modelNum', 'AX-90')
    t.updateEntity(fan())
  })
  expect(fan().attrs).toMatchObject({ sx: 0.7, sy: 0.5, customedProps: { length: 700, width: 500 } })
})

test('a fan that is pushed beyond one of its ducts leaves it, and names the other one alone', async () => {
  await place(p(3000, 0))
  const [short] = ductsNow()
  await step((t) => {
    // The left duct now runs from 1500 to 2300, so that the fan can be pushed past its far end.
    short.end = p(2300, 0)
    short.start = p(1500, 0)
    t.updateEntity(short)
  })
  await step((t) => {
    const [, long] = ductsNow()
    // The fan goes to 3000 - 1600 = 1400, which is before the short duct begins at 1500. The long
    // duct moves along with it, from 3700 to 2100, and so stays at its side.
    for (const one of [fan(), long]) {
      one.translate(p(-1600, 0))
      t.updateEntity(one)
    }
  })
  expect(plan().ducts).toEqual([
    [1500, 2300, 0],
    [2100, 4400, 0],
  ])
  // The ends keep their order: the first one is emptied, and the second still names its duct.
  expect(fan().props.ends.map(({ airDuctId }) => airDuctId)).toEqual([undefined, ductsNow()[1].selId])
})

test('a fan that was turned in the hand stays so when its values change', async () => {
  const values = { symbolId: FAN, airValveSymbolId: SOFT, length: 400, width: 400 }
  await editor.triggerCmd('pipeFan', { params: values })
  // The key turns the fan by a quarter in the open, and by a half in a duct, where it has to lie
  // along the axis.
  const press = () => editor.inputViewController.type('a')
  editor.move(3000, 2000)
  press()
  // The change comes after the turn, to show that new values don't set the fan straight again.
  editor.activeCmd.jig.changeParams({ length: 500 })
  editor.click(3000, 2000)
  // The next one is a new one.
  editor.click(3000, 3000)
  editor.move(3000, 100)
  // In a duct it turns half round.
  press()
  editor.activeCmd.jig.changeParams({ length: 600 })
  editor.click(3000, 100)
  // The second fan keeps the length of 500 but not the turn of the first, so it stands at 0.
  expect(all<DbFan>('fan').map(({ attrs, props }) => [Math.round(attrs.rotate), props.length])).toEqual([
    [90, 500],
    [0, 500],
    [180, 600],
  ])
  // Nor does the panel of one that is placed turn it back.
  editor.cancelCmd()
  const turned = all<DbFan>('fan')[2]
  await step((t) => {
    turned.editEntityByUIParams({ length: 500, width: 500 })
    t.updateEntity(turned)
  })
  expect(Math.round(turned.attrs.rotate)).toBe(180)
  // The duct is still open after the change, in two parts around the turned fan.
  expect(plan().ducts).toHaveLength(2)
})
