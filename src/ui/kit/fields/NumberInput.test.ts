/*
 * Pins how a number field writes values: rounding noise goes, while tiny, huge and half-typed ones
 * keep their meaning.
 */
import { expect, test } from 'vitest'
import { shownNumber } from './NumberInput.tsx'

test.each([
  [-0.905999987410503, '-0.906'],
  [0.1 + 0.2, '0.3'],
  [1234567.891234, '1234567.891234'],
  [0.0000123456, '0.0000123456'],
  [1e21, '1e+21'],
  ['12.50', '12.5'],
  [undefined, ''],
  ['-', '-'],
])('%s is shown as %s', (value, shown) => {
  expect(shownNumber(value)).toBe(shown)
})
