/*
 * Runs the air unit command in a fake editor, from the remembered panel values to the entity in
 * the drawing, and checks the section table by itself. Geometry is checked through bounding boxes
 * and grip points, rounded to whole units. The editor and the symbol of the sections are made anew
 * before each test, so place() can take the first unit it finds as its own.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import dimension from '#database/entities/dimension/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbAirUnit } from '../../objects/airUnits/airUnit.ts'
import units from '../../objects/airUnits/feature.ts'
import type { AirUnitSection } from '../../objects/airUnits/sections.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'
import { addSection, deleteSection, moveSection, openedTable, scrollTo, turnBehind } from './sectionTable.ts'

const SYMBOL = 's:1:section'
let editor: FakeEditor
beforeEach(() => {
  const shapes = [core, annotation, text, multiText, symbol, viewport, block, polyline, line, dimension]
  editor = new FakeEditor([...shapes, settings, units, commands])
  const nestedEntities = [{ typeName: 'line', x1: 100, y1: 0, x2: 600, y2: 1000 }]
  // With the symbol already in the drawing, the jig finds none missing and has nothing to load.
  editor.drawing.addSymbol(SYMBOL, { id: SYMBOL, description: '风机段', nestedEntities })
})

const size = { name: '风机段', symbolId: SYMBOL, width: 1200, height: 1500 }
/**
 * Only the second section carries the turn. The lengths add up to 4500, or to 2500 as far as the
 * turn.
 */
const sections: AirUnitSection[] = [1000, 1500, 2000].map((length, i) => ({
  ...{ ...size, length, isTurnPoint: i === 1, number: i + 1 },
}))
const all = () => editor.drawing.getModelsByTypeName('airUnit') as DbAirUnit[]
const boxOf = (unit: DbAirUnit) => {
  const { minX, minY, maxX, maxY } = unit.bbox()
  // Adding 0 makes a negative zero a plain one, which toEqual would otherwise tell apart.
  return [minX, minY, maxX, maxY].map((value) => Math.round(value) + 0)
}
const grips = (unit: DbAirUnit) => unit.getGripPoints().map(({ x, y }) => [Math.round(x) + 0, Math.round(y) + 0])

/**
 * The stored text stands in for what the panel remembered, so it has to be written before the
 * command starts. The command is cancelled after the click, and the unit can be read once the
 * editor has settled.
 */
async function place(params: object): Promise<DbAirUnit> {
  localTexts.setItem('params.airUnit', JSON.stringify({ symbolData: sections, ...params }))
  await editor.triggerCmd('airUnit')
  editor.click(10_000, 0)
  editor.cancelCmd()
  await editor.settled()
  return all()[0]
}
/**
 * Changes the unit inside a transaction and commits it, so that the checks see the unit as it is
 * after a real step.
 */
async function change(unit: DbAirUnit, fill: () => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill()
  transaction.updateEntity(unit)
  await transaction.commit('test')
}

test.each([
  { style: '1', view: 'elevation', height: 1500 },
  { style: '2', view: 'elevation', height: 1500 },
  { style: '2', view: 'topview', height: 1200 },
])('a click leaves a unit as one step: $view, style $style', async ({ height, ...params }) => {
  const unit = await place(params)
  // The new layer and the unit share one transaction, hence a single action.
  expect(editor.drawing.operationHistory.actions).toHaveLength(1)
  // A new one runs straight on.
  expect(boxOf(unit)).toEqual([10_000, 0, 14_500, height])
  expect(grips(unit)).toEqual([
    [10_000, 0],
    [14_500, 0],
  ])
  // Placing has cleared the turn, so the sections are given again with it. Two of them lie along
  // the floor, 1000 + 1500 = 2500, and the third adds its length of 2000 to the height.
  await change(unit, () => unit.updateCustomedProps((props) => void (props.symbolData = sections)))
  // The third stands on the second, with its outer wall in line.
  expect(boxOf(unit)).toEqual([10_000, 0, 12_500, height + 2000])
  await change(unit, () => unit.mirror({ x: 10_000, y: 0 }, { x: 10_000, y: 1 }))
  // The mirror line runs through the start at 10000, so the 2500 now reach to the left, down to
  // 7500.
  expect(boxOf(unit)).toEqual([7500, 0, 10_000, height + 2000])
  expect(grips(unit)[1]).toEqual([7500, 0])
  // Pulling the end grip by 100 moves the whole unit: both grips shift from 10000 and 7500 by the
  // same amount.
  unit.moveGripPointsAt(1, { x: 7600, y: 0 })
  expect(grips(unit)).toEqual([
    [10_100, 0],
    [7600, 0],
  ])
})

test('the name of a narrow section stays within it', async () => {
  const symbolData = [{ ...sections[0], name: 'Mixing section', length: 300 }]
  expect(boxOf(await place({ style: '1', symbolData }))).toEqual([10_000, 0, 10_300, 1500])
})

test('its dimensions and its text belong to it', async () => {
  const unit = await place({ style: '1', showSize: true, showDescription: true, descriptionInformation: 'AHU-1' })
  const [, minY, maxX] = boxOf(unit)
  // The dimensions hang below the floor line at 0, and the text reaches more than 3000 past the
  // right end at 14500.
  expect(minY).toBeLessThan(-700)
  expect(maxX).toBeGreaterThan(17_500)
})

test.each([50, 100])('at 1:%i its dimensions are 3 mm high on paper', async (drawingRatio) => {
  editor.drawing.updateAttrs((draft) => void (draft.systemVariable = { drawingRatio }), true)
  const unit = await place({ style: '1', showSize: true })
  const chain = unit.entities().find(({ typeName }) => typeName === 'continueDimension')
  // The first dimension of the chain stands for the others. At 1:50 its text is 150 high and its
  // line lies at -400, at 1:100 they are 300 and -800.
  const [{ dimensionInfo, dimLinePoint }] = chain?.attrs.customedProps.alignedDimensions ?? []
  expect([dimensionInfo.text.height, dimLinePoint.y]).toEqual([3 * drawingRatio, -8 * drawingRatio])
})

test('the table keeps numbers, the active row and the turn', () => {
  const given = { ...size, length: 700 }
  const first = addSection(openedTable([]), given)
  expect(first).toMatchObject({ active: 0, rows: [{ number: 1 }] })
  const turned = turnBehind(openedTable(sections), 1)
  // Deleting row 2 hands the turn to number 3. The added section gets 1 + 3 = 4, as numbers come
  // from the highest one left and not from the row count, and it takes the turn along as the new
  // active row.
  const added = addSection(deleteSection(turned), given)
  expect(added.rows.map(({ number, isTurnPoint }) => [number, isTurnPoint])).toEqual([
    [1, false],
    [3, false],
    [4, true],
  ])
  expect(moveSection(added, 1)).toBeUndefined()
  expect(moveSection(added, -1)).toMatchObject({ active: 1, rows: [{ number: 1 }, { number: 4 }, { number: 3 }] })
  // The last row was active. With two rows left, the index drops from 2 to 1.
  expect(deleteSection(openedTable(sections)).active).toBe(1)
  expect([3, 4, 8].map(scrollTo)).toEqual([0, 92, 184])
})
