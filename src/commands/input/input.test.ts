/*
 * Checks three parts of typed input: parsing text into points, numbers, angles or words, bending
 * the pointer to locked values, and finding a command by its names. None of it needs an editor.
 * The parser cases are tables of typed text and expected result, while locks and key settings are
 * built inside their tests and changed step by step.
 */
import { expect, test } from 'vitest'
import { HotKeySetting } from './hotKeySetting.ts'
import { InputLocks } from './locks.ts'
import { isPos, parseInput } from './parse.ts'

test.each([
  { typed: '3,4', expected: { type: 'point', value: { x: 3, y: 4 } } },
  { typed: ' 3，4 ', expected: { type: 'point', value: { x: 3, y: 4 } } },
  { typed: '@2*3,-1', expected: { type: 'point', value: { x: 6, y: -1 }, coordinate: 'relative' } },
  { typed: '#3,4', expected: { type: 'point', value: { x: 3, y: 4 }, coordinate: 'absolute' } },
  { typed: '1200/4', expected: { type: 'number', value: 300 } },
  { typed: '<45', expected: { type: 'angle', value: 45 } },
  { typed: '30°', expected: { type: 'angle', value: 30 } },
  // Words that a calculation would take for numbers.
  { typed: 'e', expected: { type: 'text', value: 'e' } },
  { typed: '3,a', expected: { type: 'text', value: '3,a' } },
  { typed: '1/0', expected: { type: 'text', value: '1/0' } },
])('"$typed" is $expected.type', ({ typed, expected }) => {
  expect(parseInput(typed)).toEqual(expected)
})

test.each([
  { typed: '1,5', expected: { type: 'number', value: 1.5 } },
  { typed: '@3,4', expected: { type: 'point', value: { x: 3, y: 4 }, coordinate: 'relative' } },
  // One thousand and a half, or one and a half: nobody guesses.
  { typed: '1,500', expected: { type: 'text', value: '1,500' } },
])('where a single value is asked for, "$typed" is $expected.type', ({ typed, expected }) => {
  // The last argument is `isValue`: without "@", "#" or "<" no point is tried, so the comma is
  // left to the number reader.
  expect(parseInput(typed, {}, false, true)).toEqual(expected)
})

test('lengths and angles are read in the units of the drawing', () => {
  // Two feet are 24 inches, and 6 more make 30.
  expect(parseInput(`2'-6"`, { linearUnits: 3 })).toEqual({ type: 'number', value: 30 })
  // Clockwise from the top: 90 is to the right.
  const { value } = parseInput('<90', { angleDir: 1, angleBase: 90 }) as { value: number }
  expect(value).toBeCloseTo(0)
})

test.each([
  ['3,4', true],
  ['3，4', true],
  ['3,4,5', true],
  ['3,a', false],
  ['3,', false],
  ['', false],
])('"%s" is a pair of coordinates: %s', (text, expected) => {
  expect(isPos(text)).toBe(expected)
})

test('the first lock decides where the pointer counts; typed length and angle work together', () => {
  const locks = new InputLocks()
  const start = { x: 10, y: 10 }
  const pointer = { x: 10, y: 50 }
  // Rounded, since sines and cosines leave tiny remainders.
  const at = (p: { x: number; y: number }) => [p.x, p.y].map(Math.round)
  expect(at(locks.bend(start, pointer))).toEqual([10, 50])
  locks.length = 100
  expect(at(locks.bend(start, pointer))).toEqual([10, 110])
  locks.angle = 0
  // `getEndPos` uses the angle but keeps the pointer's distance of 40, so x is 10 + 40 = 50.
  // `bend` takes the typed length as well: 10 + 100 = 110.
  expect(at(locks.getEndPos(start, pointer))).toEqual([50, 10])
  expect(at(locks.bend(start, pointer))).toEqual([110, 10])
  locks.position = { x: 1, y: 2 }
  expect(at(locks.bend(start, pointer))).toEqual([1, 2])
})

test('commands are found by short name, full name and the name in the user’s language', () => {
  const keys = new HotKeySetting()
  const entry = (defaultKey: string, defaultKeyFullName: string, displayName: string) =>
    keys.register({ defaultKey: [defaultKey], defaultKeyFullName, displayName, commandName: displayName, handle() {} })
  entry('l', 'Line', 'Отрезок')
  entry('li', 'List', 'Список')
  entry('no good', 'has blanks', 'x')
  // Case doesn't matter, but a mere beginning such as "lis" finds nothing, and neither does empty
  // text.
  expect(['L', 'line', 'отрезок', 'li', 'lis', ''].map((text) => keys.find(text)?.defaultKeyFullName)).toEqual([
    'LINE',
    'LINE',
    'LINE',
    'LIST',
    undefined,
    undefined,
  ])
})
