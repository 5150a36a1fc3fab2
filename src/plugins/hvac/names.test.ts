/*
 * Checks that only what follows the last hyphen or dot of a layer name is looked up for
 * translation.
 */
import { expect, test } from 'vitest'
import { hvacLayerNameToIntl } from './names.ts'

test.each([
  ['DUCT-加压送风管', 'DUCT-hvac.word.加压送风管'],
  ['DUCT-加压送风-中心线', 'DUCT-加压送风-hvac.word.中心线'],
  ['a.b', 'a.b'],
  ['DUCT-', 'DUCT-'],
  ['', ''],
])('of the layer "%s" the last word is shown by its message', (name, shown) => {
  expect(hvacLayerNameToIntl(name)).toBe(shown)
})
