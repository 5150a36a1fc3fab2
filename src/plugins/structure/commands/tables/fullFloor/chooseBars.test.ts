/*
 * Checks how needed steel areas turn into bar and stirrup texts, how bars are counted along two
 * sides, and how calculated values are read out of a text.
 */
import { expect, test } from 'vitest'
import { defineColumnSetting } from '../../../settings/defaults.ts'
import { makeMuscleCamp } from '../../bars/rebar.ts'
import type { ColumnInfo } from '../records.ts'
import { type BarCount, chooseBars, chooseStirrup } from './chooseBars.ts'
import { getMAndN } from './pillarTable.ts'
import { valuesOf } from './readColumns.ts'

/**
 * By default both spacings ask for the same: 180 where stirrups stand close, and 90 doubled for
 * the wide spacing. Over four legs that is 45 each, and an 8 has 50. Cases that pass other values
 * make one side decide.
 */
const needs = (barB: string, barH: string, filletBar: string, hoop = '180-90', SC_hoop = '0'): ColumnInfo => ({
  ...{ elevation: '', center: { x: 0, y: 0 }, SC_hoop, ARC: '0' },
  ...{ barB, barH, filletBar, hoop },
})
/**
 * Two bars between the corners on each side, so twelve in all.
 */
const four: BarCount = { m: 4, n: 4 }

// With 2400 along H, 1640 is left for two bars, and 820 takes a 36. With corners alone 900 / 2 =
// 450 takes a 25. Needs of zero still give bars of 12, and equal diameters merge into one count.
test.each<[string, ColumnInfo, BarCount, string | undefined, string | undefined]>([
  // A corner of 380 is a 22; of 1200 and 1250 two bars each have 440 and 490 left, and an 18 has 254. Four legs of 8
  // have 201 for each 100 of height, and at twice the spacing 101.
  ['as calculated', needs('1200', '1250', '380'), four, '4\uE53222+8\uE53218', '\uE5308@100/200'],
  [
    'sides of different strength',
    needs('1200', '2400', '380'),
    four,
    '4\uE53222+4\uE53218+4\uE53236',
    '\uE5308@100/200',
  ],
  ['nothing between the corners', needs('900', '900', '200'), { m: 2, n: 2 }, '4\uE53225', '\uE53212@100/200'],
  ['the wide spacing decides', needs('0', '0', '0', '180-180'), four, '12\uE53212', '\uE53212@100/200'],
  ['the joint decides', needs('0', '0', '0', '180-90', '400'), four, '12\uE53212', '\uE53212@100/200'],
  ['a round column', needs('1200', '1200', '400'), { ...four, around: 8 }, '8\uE53225', '\uE53212@100/200'],
  ['more than there is', needs('90000', '0', '0', '9000-0'), four, undefined, undefined],
])('bars and stirrups of a column: %s', (_what, column, count, bars, stirrup) => {
  const { XJCS } = defineColumnSetting
  expect([chooseBars(column, count, XJCS)?.text, chooseStirrup(column, count, XJCS)]).toEqual([bars, stirrup])
})

test('bars are counted along the left and the lower side', () => {
  const dots = [
    [0, 0],
    [0, 100],
    [0, 200],
    [0, 300],
    [100, 0],
    [200, 0],
    [200, 300],
  ]
  // Four dots share x 0 and three share y 0, the corner counting twice; the last lies on neither
  // side.
  expect(getMAndN(dots.map(([x, y]) => makeMuscleCamp({ x, y })))).toEqual({ m: 4, n: 3 })
  expect(getMAndN([])).toEqual({ m: 1, n: 1 })
})

test('what calculation says of a column is told by its form', () => {
  const all = { ARC: '0.45', hoop: '180-90', barB: '1200', barH: '1250.5', SC_hoop: '50', filletBar: '380' }
  expect(valuesOf('(0.45)\nG180-90\n1200-1250.5 SC50 380')).toEqual(all)
  // A size such as 600x600 must not be taken for a pair of values.
  expect(valuesOf('KZ1 600x600')).toEqual({})
})
