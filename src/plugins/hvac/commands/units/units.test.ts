/*
 * Runs the unit commands in a fake editor, from clicks and keys to the stored entities. Before
 * each test the drawing is made anew with three symbols that share one shape, so no test sees
 * another's units. Helpers store entities directly, start a command with given params and read
 * units back as rounded numbers. The last test needs no command: it edits a stored unit and
 * follows how its values are linked.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import walls from '../../../arch/objects/wall/feature.ts'
import units from '../../objects/units/feature.ts'
import type { DbIndoorUnit, DbOutdoorUnit } from '../../objects/units/unit.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'

const [OUTDOOR, CASSETTE, WALL_MOUNTED] = ['s:1:outdoor', 's:1:cassette', 's:1:wallMounted']
const p = (x: number, y: number): Point => ({ x, y })
let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, symbol, viewport, block, polyline, line, walls, settings, units, commands])
  // The diagonal line gives the symbols a box 1000 wide and 400 deep about their origin; the wall
  // test counts on the 200 to its back.
  const nestedEntities = [{ typeName: 'line', x1: -500, y1: -200, x2: 500, y2: 200 }]
  const names = { [OUTDOOR]: '侧出风室外机', [CASSETTE]: '四面出风室内机', [WALL_MOUNTED]: '壁挂式室内机' }
  for (const [id, description] of Object.entries(names))
    editor.drawing.addSymbol(id, { id, description, nestedEntities })
})

/**
 * Commits whatever the callback puts into a transaction, which sets up walls and units without any
 * command.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
async function begin(cmd: 'outdoorUnit' | 'indoorUnit', params: object): Promise<void> {
  // The params have to be stored before the command is triggered, as the jig starts out from them.
  localTexts.setItem(`params.${cmd}`, JSON.stringify(params))
  await editor.triggerCmd(cmd)
}
const placed = <T extends DbOutdoorUnit | DbIndoorUnit>(type: string) =>
  (editor.drawing.getModelsByTypeName(type) as T[]).map(({ attrs: { position, rotate } }) =>
    [position.x, position.y, (rotate + 360) % 360].map((value) => Math.round(value) + 0),
  )

test('each click leaves a unit as the keys have turned it, in a step of its own', async () => {
  const values = { unitName: '四面出风室内机', type: 'VC-56', coldEquivalent: 5.6, elevation: 2.6 }
  await begin('indoorUnit', { symbolId: CASSETTE, ...values })
  editor.click(1000, 0)
  editor.move(3000, 0)
  // Pressed between the two clicks, so the first unit stays at 0 and only the second has the
  // quarter turn.
  editor.inputViewController.type('A')
  editor.click(3000, 0)
  editor.cancelCmd()
  await editor.settled()
  expect(placed('indoorUnit')).toEqual([
    [1000, 0, 0],
    [3000, 0, 90],
  ])
  const [{ attrs }] = editor.drawing.getModelsByTypeName('indoorUnit')
  expect(attrs.customedProps).toEqual(values)
  expect(editor.drawing.getObject(attrs.layerId)?.attrs.name).toBe('PIPE-冷媒管-设备')
  await editor.undo()
  // One undo takes back the second unit alone, which shows that each click was committed by
  // itself.
  expect(placed('indoorUnit')).toEqual([[1000, 0, 0]])
})

test('beside a wall the back stands as far off its face as was typed, on the side of the pointer', async () => {
  // The wall runs along the x axis with faces at y = 100 and y = -150. The two pointer places lie
  // 10 outside a face each, one on either side.
  const customedProps = { start: p(0, 0), end: p(8000, 0), leftWidth: 100, rightWidth: 150 }
  await step((t) => void t.newEntity('wall', { customedProps }))
  await begin('outdoorUnit', { symbolId: OUTDOOR, type: 'VO-80', coldEquivalent: 8 })
  for (const at of [p(2000, -160), p(5000, 110)]) {
    editor.move(at.x, at.y)
    editor.inputViewController.type('W')
    // The negative distance is turned down with a hint and the question stays open, so 300 can be
    // typed straight after.
    editor.type('-30')
    expect(editor.inputViewController.hint).toBe('hvac.unit.wholeNumber')
    editor.type('300')
    // Far from the wall nothing is found and the click is refused; the wall can still be pointed
    // at afterwards.
    editor.click(at.x, 9000)
    expect(editor.inputViewController.hint).toBe('hvac.unit.noWall')
    editor.click(at.x, at.y)
    editor.click(at.x, at.y)
  }
  editor.cancelCmd()
  await editor.settled()
  // The symbol is 200 deep on both sides of its middle.
  expect(placed('outdoorUnit')).toEqual([
    [2000, -150 - 300 - 200, 0],
    [5000, 100 + 300 + 200, 180],
  ])
})

test('an outdoor unit is chosen by the indoor ones in a window', async () => {
  await step((t) => {
    // The window spans x from 0 to 3000, so it takes in 7.1 and 5.6 but not the 14 at 9000.
    for (const [x, coldEquivalent] of [
      [1000, 7.1],
      [2000, 5.6],
      [9000, 14],
    ])
      t.newEntity('indoorUnit', { symbolId: CASSETTE, position: p(x, 0), customedProps: { coldEquivalent } })
  })
  await begin('outdoorUnit', { symbolId: OUTDOOR, type: 'VO-80', coldEquivalent: 8 })
  const jig = editor.activeCmd?.jig as unknown as { changeParams(changes: object): void }
  jig.changeParams({ addUnits: true })
  // Drawn from the upper right to the lower left, so both sizes are negative. The third click then
  // places the unit that has been chosen.
  editor.click(3000, 1000)
  editor.click(0, -1000)
  editor.click(5000, 5000)
  editor.cancelCmd()
  await editor.settled()
  // 12.7 kW are more than the one of 12.5 serves.
  const [unit] = editor.drawing.getModelsByTypeName('outdoorUnit')
  // The unit has left the VO-80 it started with for the model of 16, the one that serves the 12.7.
  expect(unit.attrs).toMatchObject({ position: p(5000, 5000), customedProps: { type: 'VO-160', coldEquivalent: 16 } })
})

test('model and capacity follow each other, and both the symbol', async () => {
  await step((t) => {
    const customedProps = { unitName: '四面出风室内机', type: 'VC-28', coldEquivalent: 2.8 }
    t.newEntity('indoorUnit', { symbolId: CASSETTE, position: p(0, 0), customedProps })
  })
  const [unit] = editor.drawing.getModelsByTypeName('indoorUnit') as DbIndoorUnit[]
  // All calls edit the same unit, so each expectation builds on the one before and their order
  // matters.
  const after = (changes: object) => {
    unit.editEntityByUIParams({ ...changes })
    const { type, coldEquivalent } = unit.customedProps
    return [type, coldEquivalent]
  }
  expect(after({ type: 'VC-56' })).toEqual(['VC-56', 5.6])
  // A new symbol changes the model series but keeps the capacity of 5.6.
  expect(after({ symbolId: WALL_MOUNTED })).toEqual(['VW-56', 5.6])
  expect(after({ coldEquivalent: 3.6 })).toEqual(['VW-36', 3.6])
  // Fields outside the link leave type and capacity alone.
  expect(after({ elevation: 2.4, rotate: 90 })).toEqual(['VW-36', 3.6])
  expect(unit.attrs).toMatchObject({ symbolId: WALL_MOUNTED, rotate: 90, customedProps: { elevation: 2.4 } })
})
