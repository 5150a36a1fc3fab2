/*
 * Checks the drawing of the column table and of the numbers in the plan on a fake editor, without
 * the jig: where a number stands under turned axes, which columns are reported for missing values,
 * and how high the letters are at different scales.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import text from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import settings from '../../../settings/feature.ts'
import { getColumnSetting } from '../../../settings/settings.ts'
import { columnReviews, drawPillarTableByData, entitiesOf } from './pillarTable.ts'

test('numbers stand at the upper right corner of their column, as the axes of the user see it', () => {
  const { drawing } = new FakeEditor([core, text, settings])
  const values = { barB: '0', barH: '0', filletBar: '0', SC_hoop: '0', ARC: '0', hoop: '0-0' }
  const column = {
    ...{ ...values, tag: 'KZ1', elevation: '0~3', sectionSize: { width: 600, height: 400 } },
    ...{ center: { x: 0, y: 0 }, place: { x: 1000, y: 0 } },
  }
  // Half the section, (300, 200), turned and added to the place (1000, 0) gives the corner (800,
  // 300), where the lead line starts.
  const [line, number] = columnReviews([column], drawing, Math.PI / 2)
  // A quarter turn puts (300, 200) to (-200, 300).
  const corners = line.dataArray.map(({ endPoint: { x, y } }: any) => [Math.round(x), Math.round(y)])
  // The bend (400, 400) turns to (-400, 400) and the end (1200, 400) to (-400, 1200); both are
  // counted from (800, 300).
  expect(corners).toEqual([
    [400, 700],
    [400, 1500],
  ])
  // The text offset (435, 450) turns to (-450, 435), which leads from the corner to (350, 735).
  expect([number.rotate, Math.round(number.position.x), Math.round(number.position.y)]).toEqual([90, 350, 735])
})

test('a column without calculated values gets no bars, however thin, and is named', () => {
  const { drawing } = new FakeEditor([core, text, settings])
  const values = { barB: '1200', barH: '1250', filletBar: '380', SC_hoop: '50', ARC: '0.4', hoop: '180-90' }
  // The last number has two columns, of which one is known.
  const missing = [{}, { barB: '0', barH: '0' }, { hoop: '0-0' }, {}, { tag: 'KZ4', filletBar: '0' }]
  const columns = missing.map((lacking, i) => ({
    ...{ ...values, tag: `KZ${i + 1}`, ...lacking, elevation: '0~3', floor: '0~3' },
    ...{ center: { x: 6000 * i, y: 0 }, sectionSize: { width: 600, height: 600 } },
  }))
  const table = drawPillarTableByData(columns, [], { drawing }, { x: 0, y: 0 }, getColumnSetting(drawing))
  const bars = table.coluDeTexts.map(({ delta }: any) => JSON.parse(delta)[0].insert).filter((said) => /@|—/.test(said))
  // Bars and stirrup of the three unknown columns. `KZ1` adds only its stirrup, as its bar text
  // has neither sign of the filter.
  const none = Array.from({ length: 6 }, () => '—')
  expect([table.lacking, table.unknown, bars]).toEqual([[], ['KZ2', 'KZ3', 'KZ4'], ['\uE5308@100/200', ...none]])
})

test.each([25, 50, 200])('letters are no higher than 3 mm on paper at 1:%d', (drawingRatio) => {
  const { drawing } = new FakeEditor([core, text, settings], { systemVariable: { drawingRatio } })
  const column = {
    ...{ barB: '1200', barH: '1250', filletBar: '380', SC_hoop: '50', ARC: '0.4', hoop: '180-90', tag: 'KZ1' },
    ...{ elevation: '0~3', center: { x: 0, y: 0 }, place: { x: 0, y: 0 }, sectionSize: { width: 600, height: 600 } },
  }
  const table = drawPillarTableByData([column], [], { drawing }, { x: 0, y: 0 }, getColumnSetting(drawing))
  const sizes = [...entitiesOf(table), ...columnReviews([column], drawing)].flatMap(({ fontSize }) => fontSize ?? [])
  // Close to 3, not just below it: the largest letters must measure 150 at 1:50.
  expect(Math.max(...sizes) / drawingRatio).toBeCloseTo(3)
})
