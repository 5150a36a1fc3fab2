/*
 * Checks the scale in which symbols begin, given only their bounding box, their major and the
 * paper scale.
 */
import { expect, test } from 'vitest'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { Major } from './symbolLibrary.ts'
import { usualScale } from './usualScale.ts'

// The lamp is 1 wide, so 5 × 50 = 250; the valve is 4 wide, above 1.4, so plain 50.
test.each([
  ['a door', Major.arch, [-0.5, 0, 0.5, 1], 900, 900],
  ['a window', Major.arch, [-0.5, -0.5, 0.5, 0.5], 900, 200],
  ['a washbasin', Major.arch, [-300, -450, 300, 0], 1, 1],
  ['a valve', Major.wsd, [-2, -1, 2, 1], 50, 50],
  ['a lamp', Major.electric, [-0.5, -0.5, 0.5, 0.5], 250, 250],
  ['a damper', Major.hvac, [-250, -500, 250, 500], 1, 1],
] as const)('at 1:50 %s begins in a size that one can use', (_name, major, [minX, minY, maxX, maxY], sx, sy) => {
  const symbol = { bbox: () => ({ minX, minY, maxX, maxY }) } as DbSymbol
  expect(usualScale(symbol, major, 50)).toEqual({ sx, sy })
})
