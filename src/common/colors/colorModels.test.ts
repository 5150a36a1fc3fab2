/*
 * Checks the numeric conversions, the reading of colour texts, the model classes and the palette.
 * The conversions are compared with known values and then run forth and back over a grid of
 * colours. Texts go through getColorModelInstance, once in a table of those that are read and once
 * in a table of those that are refused. The palette tests come last, together with the lenient
 * reader that gives undefined where the models throw.
 */
import { describe, expect, test } from 'vitest'
import {
  cmyk2rgb,
  hcg2rgb,
  hsl2rgb,
  hsv2rgb,
  hwb2rgb,
  rgb2cmyk,
  rgb2hcg,
  rgb2hsl,
  rgb2hsv,
  rgb2hwb,
  rgb2xyz,
  xyz2rgb,
} from './colorConversions.ts'
import { canTransformColor, getColorModelInstance, type HCG, type HSL, raw2rgb } from './colorModels.ts'
import { aci2gray, aci2rgb, hex2aci, hex2rgb, invertColor, isValidColorIndex } from './palette.ts'

/**
 * The lengths are compared first: the loop runs over the actual channels, so a missing one would
 * otherwise go unnoticed.
 */
const close = (actual: readonly number[], expected: readonly number[], digits = 6) => {
  expect(actual.length).toBe(expected.length)
  for (const [i, channel] of actual.entries()) expect(channel).toBeCloseTo(expected[i], digits)
}

describe('conversions', () => {
  // Dark green is the row in which value, lightness and chroma are neither 0 nor 100 per cent, so
  // a wrong factor shows up.
  test.each([
    { of: 'red', rgb: [255, 0, 0], hsl: [0, 100, 50], hsv: [0, 100, 100], hwb: [0, 0, 0], hcg: [0, 100, 0] },
    { of: 'white', rgb: [255, 255, 255], hsl: [0, 0, 100], hsv: [0, 0, 100], hwb: [0, 100, 0], hcg: [0, 0, 100] },
    {
      of: 'dark green',
      rgb: [0, 51, 0],
      hsl: [120, 100, 10],
      hsv: [120, 100, 20],
      hwb: [120, 0, 80],
      hcg: [120, 20, 0],
    },
  ])('$of', ({ rgb, hsl, hsv, hwb, hcg }) => {
    close(rgb2hsl(rgb), hsl)
    close(rgb2hsv(rgb), hsv)
    close(rgb2hwb(rgb), hwb)
    close(rgb2hcg(rgb), hcg)
  })

  test('every model gives back the colour that it was made from', () => {
    // Five steps for each channel make 125 colours, among them black, white and greys, where the
    // divisions need their guards.
    const steps = [0, 60, 128, 200, 255]
    for (const red of steps)
      for (const green of steps)
        for (const blue of steps) {
          const rgb = [red, green, blue]
          close(hsl2rgb(rgb2hsl(rgb)), rgb)
          close(hsv2rgb(rgb2hsv(rgb)), rgb)
          close(hwb2rgb(rgb2hwb(rgb)), rgb)
          close(hcg2rgb(rgb2hcg(rgb)), rgb)
          close(cmyk2rgb(rgb2cmyk(rgb)), rgb)
          // Fewer digits than above, because the two matrices are rounded and so are not exact
          // inverses of each other.
          close(xyz2rgb(rgb2xyz(rgb)), rgb, 2)
        }
  })

  // With all linear channels at 1 the result is the sum of each row of the matrix, times 100.
  test('the white point', () => close(rgb2xyz([255, 255, 255]), [95.047, 100, 108.883], 3))
})

// Hues are brought into one turn, so 480 becomes 120 and -90 becomes 270, and percentages stop at
// 100. A text without alpha gets 1, which is why "hsl" is written back as "hsla", while the texts
// of HWB and HSV leave the alpha out. Names keep their capitals, and an index loses its leading
// zeros.
test.each([
  { text: 'hsl(120, 50%, 25%)', model: 'HSL', data: [120, 50, 25, 1], written: 'hsla(120, 50%, 25%, 1)' },
  { text: 'hsl(480deg 150% 25%)', model: 'HSL', data: [120, 100, 25, 1], written: 'hsla(120, 100%, 25%, 1)' },
  { text: 'hsla(-90, 50%, 25% / .5)', model: 'HSL', data: [270, 50, 25, 0.5], written: 'hsla(270, 50%, 25%, 0.5)' },
  { text: 'hwb(10, 20%, 30%, 0.5)', model: 'HWB', data: [10, 20, 30, 0.5], written: 'hwb(10, 20%, 30%)' },
  { text: 'hsb(10, 20%, 30%)', model: 'HSV', data: [10, 20, 30, 1], written: 'hsv(10, 20%, 30%)' },
  { text: 'rgb(1,2,300)', model: 'RGB', data: [1, 2, 255, 1], written: 'rgba(1, 2, 255, 1)' },
  { text: 'cmyk(0,100,50,0)', model: 'CMYK', data: [0, 100, 50, 0, 1], written: 'cmyk(0,100,50,0,1)' },
  { text: '#ff000080', model: 'HEX', data: 'ff000080', written: '#ff000080' },
  { text: '007', model: 'ACI', data: 7, written: '7' },
  { text: 'Yellow', model: 'RAW', data: 'Yellow', written: 'Yellow' },
])('$text is a colour in the model $model', ({ text, model, data, written }) => {
  const color = getColorModelInstance(text)
  expect([color.modelName, color.data, color.toString()]).toEqual([model, data, written])
})

// The number 256 is too large for an index in a text and is then tried as a name, hence its
// message. Prefixes are compared in lower case, so "HSL(" belongs to no model. Each expected
// message need only be a part of the real one.
test.each([
  ['256', '256 is not a valid color name'],
  ['none', 'none is not a valid color name'],
  ['constructor', 'constructor is not a valid color name'],
  ['hwb(10 20% 30%)', 'hwb(10 20% 30%)'],
  ['hsl(10, .%, 30%)', 'hsl(10, .%, 30%)'],
  ['rgb(123)', 'rgb(123)'],
  ['rgb(255,,0)', 'rgb(255,,0)'],
  ['HSL(1, 2%, 3%)', 'HSL(1, 2%, 3%)'],
])('%s is no colour', (text, message) => {
  expect(() => getColorModelInstance(text)).toThrow(message)
})

test('models convert directly where they declare it', () => {
  const hcg = getColorModelInstance('HCG', [330, 100, 0]) as HCG
  expect(hcg.hsv().modelName).toBe('HSV')
  expect((getColorModelInstance('HSL', [0, 100, 50]) as HSL).hcg().data).toEqual([0, 100, 0])
  // HEX declares no method but rgb(), so its way to HSL is not direct.
  expect([canTransformColor('HSL', 'HCG'), canTransformColor('HEX', 'HSL'), canTransformColor('RGB', 'RAW')]).toEqual([
    true,
    false,
    true,
  ])
  // In a text 256 is no index, but given with its model it is accepted; 257 is the first that
  // fails.
  expect(() => getColorModelInstance('ACI', 257)).toThrow('257 is not a valid color index, expected 0~256')
})

test('hexadecimal digits', () => {
  // Short forms double each digit, so "a" becomes "aa", or 170. The alpha is left out, and digits
  // that can't be read give black.
  expect([hex2rgb('#abc'), hex2rgb('#f008'), hex2rgb('#ff000080'), hex2rgb('#xyz')]).toEqual([
    [170, 187, 204],
    [255, 0, 0],
    [255, 0, 0],
    [0, 0, 0],
  ])
  expect(getColorModelInstance('#ff000080').alpha).toBe(128 / 255)
  // The single alpha digit 8 is doubled to 88, which is 136.
  expect(getColorModelInstance('#f008').alpha).toBe(136 / 255)
  expect(invertColor('#ff8000')).toBe('#007fff')
})

test('the palette', () => {
  expect([1, 2, 3, 4, 5, 6, 7, 250, 255].map((index) => aci2rgb(index))).toEqual([
    [255, 0, 0],
    [255, 255, 0],
    [0, 255, 0],
    [0, 255, 255],
    [0, 0, 255],
    [255, 0, 255],
    [255, 255, 255],
    [0, 0, 0],
    [255, 255, 255],
  ])
  // A quarter of the circle from red lies between yellow and green.
  expect(aci2rgb('70')).toEqual([128, 255, 0])
  expect(aci2rgb(71)).toEqual([191, 255, 128])
  // The index 256 is valid, as the next check shows, but has no entry in the palette.
  expect([aci2rgb(256), aci2rgb(''), aci2rgb('ByLayer')]).toEqual([undefined, undefined, undefined])
  expect([isValidColorIndex(256), isValidColorIndex('12'), isValidColorIndex(1.5), isValidColorIndex('')]).toEqual([
    true,
    true,
    false,
    false,
  ])
  for (let index = 1; index < 256; index++) {
    const [red, green, blue] = aci2rgb(index)!
    const found = hex2aci(`#${[red, green, blue].map((c) => c.toString(16).padStart(2, '0')).join('')}`)
    // Colours are compared and not indexes, because several indexes can have the same colour: 7
    // and 255 are both white.
    expect(aci2rgb(found)).toEqual([red, green, blue])
  }
  // A colour that is not in the palette gets a near one, here red for "#fe0101". Texts that are no
  // hexadecimal colour come back unchanged.
  expect([hex2aci('#FFFFFF'), hex2aci('#fe0101'), hex2aci('12'), hex2aci('ByLayer')]).toEqual([
    '7',
    '1',
    '12',
    'ByLayer',
  ])
  expect(aci2gray(7)).toEqual([255, 255, 255])
})

test('colour names and other texts are read for drawing, everything else is not', () => {
  // The last text looks like a colour but lacks channels: the model throws, and the reader turns
  // that into undefined.
  expect(['red', 'Yellow', 'rgb(1,2,3)', '', 'ByLayer', 'rgb(1)'].map((text) => raw2rgb(text))).toEqual([
    [255, 0, 0],
    [255, 255, 0],
    [1, 2, 3],
    undefined,
    undefined,
    undefined,
  ])
})
