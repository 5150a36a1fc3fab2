import { expect, test } from 'vitest'
import { hvacLayerNameToIntl } from './names.ts'
import { getThetaSinCos } from './objects/fittings/trigonometric.ts'

test.each([
  ['DUCT-加压送风管', 'DUCT-hvac.word.加压送风管'],
  ['DUCT-加压送风-中心线', 'DUCT-加压送风-hvac.word.中心线'],
  ['a.b', 'a.b'],
  ['DUCT-', 'DUCT-'],
  ['', ''],
])('of the layer "%s" the last word is shown by its message', (name, shown) => {
  expect(hvacLayerNameToIntl(name)).toBe(shown)
})

test.each([
  [0, 1, 0.5, [(5 * Math.PI) / 6, Math.PI / 6]],
  [1, 0, 0, [Math.PI / 2]],
  [1, -1, 0.3, [0.5719]],
  [0, -1, 0.5, []],
  [1, 0, 1, []],
  [0, 0, 0, []],
])('%d·cos θ + %d·sin θ = %d', (a, b, c, angles) => {
  expect(getThetaSinCos(a, b, c)).toEqual(angles.map((angle) => expect.closeTo(angle, 3)))
})
