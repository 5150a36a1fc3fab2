/*
 * Runs the counts against a FakeEditor that is built anew before each test. Objects are stored
 * directly and then selected, because the row builders read the drawing's selection and not a list
 * passed to them. The first tests call the row and recalculation functions on their own; the last
 * one goes through both commands, with a mocked dialog standing between selection and placement.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import device from '#database/entities/device/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import table from '#database/entities/table/feature.ts'
import text from '#database/entities/text/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import cabinets from '../../objects/cabinets/feature.ts'
import devices from '../../objects/devices/feature.ts'
import trays from '../../objects/trays/feature.ts'
import wires from '../../objects/wires/feature.ts'
import command from './feature.ts'
import { calculate, precisionChange, standardLayerChange } from './planeStatistic.ts'
import { type StatisticParam, statisticRows } from './statisticRows.ts'

/**
 * The same id serves as the key of the symbol and as the symbolId of devices, so a table cell can
 * be compared with it directly.
 */
const LAMP = `s:1:${'a'.repeat(32)}`
/**
 * Neutral settings: one floor and no allowances, so each quantity equals what was drawn, apart
 * from rounding to two decimals.
 */
const one: StatisticParam = { standardLayers: 1, precision: 2, wireMargin: 0, wire: 0, inserting: 0 }

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([
    ...[core, annotation, block, circle, device, line, multiText, polyline, symbol, table, text, viewport],
    ...[cabinets, devices, trays, wires, command],
  ])
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.5 }]
  editor.drawing.addSymbol(LAMP, { id: LAMP, description: 'Lamp', type: '灯具', nestedEntities })
})

/**
 * Runs on through all tests and is not reset with the editor, so an id is never given twice.
 */
let index = 100
/**
 * What is in `more` is spread last and may replace the defaults, such as position or scale.
 */
const place = (typeName: string, customedProps: object, more: object = {}) =>
  editor.store(typeName, index++, {
    ...{ position: { x: 0, y: 0 }, sx: 1, sy: 1, sz: 1, rotate: 0, customType: typeName, customedProps, ...more },
  })
const select = () => editor.drawing.selectSet.addEntities(editor.drawing.entities())
const p = (x: number, y: number) => ({ x, y })

function plan(): void {
  for (let i = 0; i < 5; i++) place('device', {}, { symbolId: LAMP })
  // Two detectors of different type with one symbol: the plan count keeps them in two rows, while
  // the fire count joins them.
  for (const type of [1, 0]) place('sensation', { type }, { symbolId: LAMP })
  // Two trays of one size, 0.5 m and 1.5 m, make a single row of 2 m.
  for (const length of [500, 1500]) place('bridge', { width: 200, height: 100, start: p(0, 0), end: p(length, 0) })
  place('cabinet', { length: 800, thickness: 300, height: 2000 })
}

test('rows for each kind and size, and how they change with floors, allowances and decimals', () => {
  plan()
  select()
  // Three floors: five lamps become 15 and 2 m of tray become 6, while rowNum keeps the figures of
  // one floor.
  const record = { ...one, rows: statisticRows(editor.drawing, { ...one, standardLayers: 3 }) }
  const shown = () => record.rows.map(({ type, specification, rowNum, num }) => [type, specification, rowNum, num])
  expect(shown()).toEqual([
    ['sensation', '', 1, 3],
    ['sensation', '', 1, 3],
    ['device', '', 5, 15],
    ['planeWiring', '200x100', 2, 6],
    ['sensation', '800x300x2000', 1, 3],
  ])
  expect(record.rows[0].name).toBe('archElectrical.warmSmokeSensation.smoke')
  // Leaves out the two detector rows, so the numbers below are those of lamps, tray and cabinet.
  const nums = () => record.rows.slice(2).map(({ num }) => num)
  standardLayerChange(1, record)
  // One metre is added to the tray before the ten per cent: (2 + 1) * 1.1 = 3.3. Lamps and cabinet
  // keep their counts.
  Object.assign(record, { wireMargin: 1, wire: 10 })
  calculate(record)
  expect(nums()).toEqual([5, 3.3, 1])
  // A change of decimals starts from rowNum again, so the tray falls back to 2 without margin or
  // allowance, not to a rounded 3.3.
  precisionChange(0, record)
  expect(nums()).toEqual([5, 2, 1])
})

test('a detector is what its picture says, also in drawings that stored another kind', () => {
  const HEAT = `s:1:${'b'.repeat(32)}`
  editor.drawing.addSymbol(HEAT, { id: HEAT, description: '感温探测器', type: '消防', nestedEntities: [] })
  place('sensation', { type: 0 }, { symbolId: HEAT })
  select()
  expect(statisticRows(editor.drawing, one).map(({ name }) => name)).toEqual(['archElectrical.warmSmokeSensation.warm'])
})

test('wires by label and conduits by size, in metres', () => {
  // A straight wire along the x axis, its length in drawing units; `more` replaces parts of the
  // label or the conduit.
  const wire = (length: number, more: object) =>
    place('planeWiring', {
      ...{ dataArray: [{ type: 'line', startPoint: p(0, 0), endPoint: p(length, 0) }], wiringName: 'planeWiring' },
      ...{ type: 'BV', spec: '3x2.5', wiringMode: 'SC', polingR: '20', ...more },
    })
  wire(1000, {})
  wire(2500, {})
  // With wiringMode and polingR empty, this wire adds to a wire row but to no conduit.
  wire(4000, { spec: '3x4', wiringMode: '', polingR: '' })
  // A fire-resistant one isn't bought with the others.
  wire(2000, { wireMaterialKind: '3', wiringMode: '', polingR: '' })
  select()
  // Ten per cent on conduits alone: the first two wires lie in SC20, so 3.5 m become 3.85 while
  // their own row stays at 3.5.
  const record = { ...one, inserting: 10, rows: statisticRows(editor.drawing, one) }
  calculate(record)
  expect(record.rows.map(({ type, specification, num }) => [type, specification, num])).toEqual([
    ['planeWiring', 'BV-3x2.5', 3.5],
    ['planeWiring', 'BV-3x4', 4],
    ['planeWiring', 'NH-BV-3x2.5', 2],
    ['pipe', 'SC20', 3.85],
  ])
})

test('the table has pictures, and a block for what has none; without a selection it says so', async () => {
  const tables = () => editor.drawing.getModelsByTypeName('table')
  // Nothing is selected yet, so Enter must leave the command at its first question without a
  // table.
  await editor.triggerCmd('planeStatistic')
  editor.key('Enter')
  expect([tables().length, editor.inputViewController.hint]).toEqual([0, 'archElectrical.statistic.nothing'])
  editor.cancelCmd()

  plan()
  select()
  const showDialog = vi.fn()
  // The mock keeps the callback that the command hands over, so that the test can answer in place
  // of the dialog.
  Object.assign(editor, { dialogs: { showDialog, closeDialog: vi.fn() } })
  await editor.triggerCmd('planeStatistic')
  const [, { drawing }, callback] = showDialog.mock.calls[0]
  callback('confirm', statisticRows(drawing, one))
  // Closing follows a confirmation here and must not cancel the command, as the rows are already
  // there.
  callback('closed')
  editor.click(5000, 5000)
  await editor.settled()
  const [{ attrs }] = tables()
  // The second cell of each row holds the picture. Index 0 is the heading, 1 to 3 show the lamp
  // symbol, 4 is the tray without a picture and 5 the cabinet's new block.
  const pictures = attrs.cells.map((row: { contents: { extractId?: string }[] }[]) => row[1].contents[0]?.extractId)
  expect(pictures.slice(0, 5)).toEqual([undefined, LAMP, LAMP, LAMP, undefined])
  expect(editor.drawing.getObject(pictures[5])?.attrs.name).toContain('800x300x2000')

  // The selection still stands, so a click for the place is all that the test adds.
  await editor.triggerCmd('fireStatistic')
  editor.click(9000, 9000)
  await editor.settled()
  // Both detectors have one symbol; lamps protect nobody.
  const [, { attrs: fire }] = tables()
  expect(fire.cells.length).toBe(2)
  expect(fire.cells[1][0].contents[0].extractId).toBe(LAMP)
  expect(fire.cells[1][2].contents[0].content).toContain('2')
})
