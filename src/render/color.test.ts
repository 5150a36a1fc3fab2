/*
 * Checks colour adaptation, parsing and packing against literal results. The table feeds stored
 * colours, a background and sometimes an explicit lightness into transformColorByBackGround; the
 * other tests cover the white fallback and the byte layout.
 */
import { describe, expect, test } from 'vitest'
import { colorRgb, packColor, transformColorByBackGround } from './color.ts'

describe('colours on the background', () => {
  test.each([
    ['"#" colours stay, on any background', '#FF0000', '#ffffff', undefined, '#FF0000'],
    ['white on white', '7', '#ffffff', undefined, '#000000'],
    ['white by name, however written', 'White', '#ffffff', undefined, '#000000'],
    ['white on dark', '7', '#212830', undefined, '7'],
    ['black on black stands out from it', '250', '#000000', undefined, '#333333'],
    ['black on dark grey', '250', '#333333', undefined, '#ffffff'],
    ['red on a light background is darker by a tenth', '1', '#ffffff', undefined, '#cc0000'],
    ['half of that where the caller says white', '1', '#000000', 100, '#e60000'],
    ['black on white stays visible as dark grey', '250', '#ffffff', undefined, '#1a1a1a'],
    ['lightness 26 counts as light', '1', '#424242', undefined, '#cc0000'],
  ])('%s', (_, color, background, light, expected) => {
    expect(transformColorByBackGround(color, background, light)).toBe(expected)
  })

  test('unreadable colours are white', () => {
    for (const text of ['', '999', 'nosuchcolour', 'ByBlock']) expect(colorRgb(text)).toEqual([255, 255, 255])
    // Each short hex digit is doubled, so "8" becomes 0x88, which is 136.
    expect(colorRgb('#f80')).toEqual([255, 136, 0])
  })

  test('packed bytes are unsigned', () => {
    // An alpha of 255 shifted by 24 bits sets the sign bit; without the unsigned shift in
    // packColor this would be -16711425.
    expect(packColor([255, 0, 1], 255)).toBe(0xff0100ff)
  })
})
