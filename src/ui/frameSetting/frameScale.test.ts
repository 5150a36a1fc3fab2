/*
 * Checks which typed texts count as scales, and that a ratio written out reads back as the same
 * number.
 */
import { expect, test } from 'vitest'
import { frameScaleText, readFrameScale } from './frameScale.ts'

test.each([
  [' 1 : 50 ', 50],
  ['2:1', 0.5],
  ['1：2.5', 2.5],
  ['1:0', undefined],
  ['50', undefined],
  ['1:50:2', undefined],
])('"%s" is the ratio %s', (text, expected) => {
  expect(readFrameScale(text)).toBe(expected)
  if (expected) expect(readFrameScale(frameScaleText(expected))).toBe(expected)
})
