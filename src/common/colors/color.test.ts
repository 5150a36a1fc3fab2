/*
 * Checks stored colour values and the conversions between models through the two public classes.
 * One table follows a value from its creation to its stored text, its number and its lightness;
 * another follows typed text to the value that is stored for it. The other tests cover refused
 * input, translation and access to single channels.
 */
import { expect, test } from 'vitest'
import { Color, ColorBase, DEFAULT_COLOR } from './color.ts'

test.each([
  { value: 'ByLayer', index: null, stored: 'ByLayer', number: 0xffffff, lightness: 100 },
  { value: 'ByBlock', index: null, stored: 'ByBlock', number: 0xffffff, lightness: 100 },
  { value: '1', index: 1, stored: '1', number: 0xff0000, lightness: 50 },
  { value: '#FFF', index: null, stored: '#ffffff', number: 0xffffff, lightness: 100 },
  { value: 'black', index: null, stored: '#000000', number: 0, lightness: 0 },
  { value: [255, 255, 254.6], index: null, stored: '#ffffff', number: 0xffffff, lightness: 99.92 },
])('$value', ({ value, index, stored, number, lightness }) => {
  const color = Color.create(value)
  expect([color.colorIndex, color.colorValue, color.rgbNumber()]).toEqual([index, stored, number])
  // The last row shows that lightness comes from unrounded channels: (255 + 254.6) / 510 is 99.92
  // per cent, although the stored text is plain white.
  expect(color.lightness()).toBeCloseTo(lightness, 1)
  expect(new Color(color).colorValue).toBe(stored)
})

test('an index may be given as a number only with its model', () => {
  expect(new Color(7, 'ACI').colorIndex).toBe(7)
  expect(() => new Color('7', 'ACI')).toThrow('Expected a type number value for ACI color')
  expect(() => new Color(7)).toThrow()
  // Zero is refused like 7, because only null and undefined are replaced by a text before the type
  // is tested.
  expect(() => new Color(0)).toThrow()
  expect(() => new Color('bylayer')).toThrow()
})

test('a colour is translated into every model, directly or through red, green and blue', () => {
  const red = new ColorBase('#ff0000')
  expect(red.aci().data).toBe(1)
  expect(red.raw().data).toBe('red')
  expect(red.translate('HSL').data).toEqual([0, 100, 50])
  expect(red.hcg().hsl().toString()).toBe('hsl(0, 100%, 50%)')
  const copy = red.translate('HEX')
  expect(copy).not.toBe(red)
  expect(copy).toEqual(red)
})

test('a channel is read and written without touching the colour', () => {
  const green = new ColorBase([0, 255, 0], 'RGB')
  expect(green.lightness(0).toString('HEX')).toBe('#000000')
  // The modifier gets the 300 before it is stored, so red becomes 255 and green turns into yellow.
  expect(green.getset('RGB', 0, (value) => Math.min(value, 255))(300).data).toEqual([255, 255, 0])
  expect(green.lightness()).toBe(50)
})

// The second row has a full-width comma. An empty part must not pass as zero, and an inherited
// property such as "constructor" is no colour word.
test.each([
  ['255,0,0', '#ff0000'],
  ['255， 0，0', '#ff0000'],
  ['BYLAYER', 'ByLayer'],
  ['Красный', '1'],
  ['33', '33'],
  ['ByBlock', 'ByBlock'],
  ['1,2', null],
  ['1,,2', null],
  ['1,2,256', null],
  ['a,b,c', null],
  ['constructor', null],
])('typed colour %s', (typed, stored) => {
  expect(Color.formatColorInput(typed)).toBe(stored)
})

test('the colours of the program are stored colour values', () => {
  // The marker for no fill is not a colour; the two nested records are spread below so that their
  // values are checked too.
  const { none, boxSelect, area, ...rest } = DEFAULT_COLOR
  for (const value of Object.values({ ...rest, ...boxSelect, ...area }))
    expect(Color.create(value).colorValue).toBe(value)
})
