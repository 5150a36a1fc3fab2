import { expect, test } from 'vitest'
import { frameScaleText, readFrameScale } from './frameScale.ts'

test.each([
  [' 1 : 50 ', '1:50'],
  ['2:1', '2:1'],
  ['1：2.5', '1:2.5'],
  ['1:0', undefined],
  ['50', undefined],
  ['1:50:2', undefined],
])('"%s" is the scale %s', (text, expected) => {
  expect(readFrameScale(text)).toBe(expected)
})

test.each([
  [100, '1:100'],
  [0.5, '2:1'],
  ['1:20', '1:20'],
  [undefined, '1:1'],
])('the stored scale %s is shown as %s', (stored, expected) => {
  expect(frameScaleText(stored)).toBe(expected)
})
