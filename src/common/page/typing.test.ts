/*
 * Checks how typed text becomes what commands, number fields and shortcuts understand, whatever
 * the input method or keyboard layout.
 */
import { expect, test } from 'vitest'
import { figuresOf, plainNumber, plainSigns, shortcutLetter } from './typing.ts'

test('signs of an input method are those that a command reads', () => {
  expect(plainSigns('＠１００，２００　《45 。5 ＋（－3）＊2 2’-6”')).toBe(`@100,200 <45 .5 +(-3)*2 2'-6"`)
  expect(plainSigns('墙体 ß')).toBe('墙体 ß')
})

// A comma becomes a point only where it can't separate thousands or arguments: "0,125" is a
// fraction despite its three digits, while "1,250" stays as typed.
test.each([
  ['12,5', '12.5'],
  ['1250,5+0,125*2', '1250.5+0.125*2'],
  ['-,5', '-.5'],
  ['12，5', '12.5'],
  // One thousand two hundred, or a little more than one.
  ['1,250', '1,250'],
  ['1,250,000', '1,250,000'],
  ['1,2,3', '1,2,3'],
  ['max(1,5)', 'max(1,5)'],
])('the number "%s" is "%s"', (typed, expected) => expect(plainNumber(typed)).toBe(expected))

test('a number keeps its point from the first key to the last', () => {
  // Each key is added to the previous result, so a separator must survive while no digit follows
  // it yet.
  const type = (keys: string) => [...keys].reduce((known, key) => figuresOf(known + key), '')
  expect([type('12,5'), type('3。5'), type('１２ m')]).toEqual(['12.5', '3.5', '12'])
})

// The Latin letter of `key` wins over the position in `code`; "я" falls back to the position. Ctrl
// with Alt may be AltGr typing a character, so it gives no shortcut.
test.each([
  { on: 'a Russian keyboard', press: { key: 'я', code: 'KeyZ', ctrlKey: true }, letter: 'z' },
  { on: 'a German keyboard', press: { key: 'z', code: 'KeyY', ctrlKey: true }, letter: 'z' },
  { on: 'a Mac, with capitals', press: { key: 'Z', code: 'KeyZ', metaKey: true }, letter: 'z' },
  { on: 'a keyboard with AltGr', press: { key: 'ż', code: 'KeyZ', ctrlKey: true, altKey: true }, letter: undefined },
  { on: 'a keyboard without Ctrl', press: { key: 'z', code: 'KeyZ' }, letter: undefined },
])('the letter pressed on $on is $letter', ({ press, letter }) => {
  expect(shortcutLetter({ ctrlKey: false, altKey: false, metaKey: false, ...press })).toBe(letter)
})
