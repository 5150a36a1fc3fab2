/*
 * Checks the row columns and the warning about typed sizes against aligned dimensions that measure
 * 100 and vary in their text and tolerance. They are created in one shared drawing whose linear
 * unit has one decimal place.
 */
import { expect, test } from 'vitest'
import type { DbDimension } from '#database/entities/dimension/dimension.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import { getDimensionInfo, isSuspicious } from './dimensionRow.ts'

const toTenths = { unitFormat: 'decimal', precision: 1, trailing: true } as never
const drawing = dimensionDrawing({ primaryUnit: { linear: toTenths } })
const at = (x: number, y: number) => ({ x, y })
/**
 * The line points lie 100 apart on the x axis, so the expected values start from a measure of 100.
 * An empty text is passed on as it is, without a delta.
 */
const linear = (text = '', tolerance?: object) =>
  drawing.createObject<DbDimension>('alignedDimension', {
    linePoint1: at(0, 0),
    linePoint2: at(100, 0),
    dimLinePoint: at(0, 50),
    dimensionText: text && deltaOf(text),
    dimensionInfo: tolerance ? { tolerance } : {},
  })
const columns = (dimension: DbDimension) => {
  const { measurement, upper, lower, upperLimit, lowerLimit, specification } = getDimensionInfo(dimension).showText
  return [measurement, upper, lower, upperLimit, lowerLimit, specification]
}

test('a row tells what the dimension shows', () => {
  const symmetrical = { method: 'symmetrical', upper: 0.1, precision: 1 }
  const deviation = { method: 'deviation', upper: 0.2, lower: 0.1, precision: 1 }
  const limits = { method: 'limits', upper: 0.2, lower: 0.1, precision: 1 }
  // `H7` alone leaves the deviations and limits empty, while the same class with brackets takes
  // 0.035 and 0 from them. `see A` holds no size, so the measure fills the columns; `90` replaces
  // it.
  const cases: [text: string, tolerance: object | undefined, ...expected: string[]][] = [
    ['', undefined, '100', '0', '0', '100', '100', '100'],
    ['', symmetrical, '100', '0.1', '-0.1', '100.1', '99.9', '100±0.1'],
    ['2x%%c<>', deviation, '100', '0.2', '-0.1', '100.2', '99.9', '2x∅100 +0.2/-0.1'],
    ['', limits, '100', '0.2', '-0.1', '100.2', '99.9', '100.2/99.9'],
    ['<>-0.1', undefined, '100', '0', '-0.1', '100', '99.9', '100-0.1'],
    ['<>H7', undefined, '100', '', '', '', '', '100H7'],
    ['<>H7(+0.035/0)', undefined, '100', '0.035', '0', '100.035', '100', '100H7(+0.035/0)'],
    ['see A', undefined, '100', '0', '0', '100', '100', 'see A'],
    ['90', undefined, '90', '0', '0', '90', '90', '90'],
  ]
  for (const [text, tolerance, ...expected] of cases)
    expect(columns(linear(text, tolerance)), text || JSON.stringify(tolerance)).toEqual(expected)
})

test('sizes that were typed over the measure stand out', () => {
  // `100` stands out although it equals the measure, because the text lacks the marker; `1<>`
  // would read as 1100.
  const cases: [string, boolean][] = [
    ['', false],
    ['<>', false],
    ['%%c<>±0.1', false],
    ['100', true],
    ['1<>', true],
  ]
  for (const [text, expected] of cases) {
    const dimension = linear(text)
    expect(isSuspicious(dimension, getDimensionInfo(dimension).allShowText), text).toBe(expected)
  }
})
