/*
 * Pins down how axis numbers count on and how a row is renamed when axes are removed, added or
 * switched between main and attached. Rows are mostly written as one string with spaces between
 * the numbers, and places count from 0. Small helpers split such a row, call the function and join
 * the result for comparison.
 */
import { expect, test } from 'vitest'
import { numberAfter, numbersFrom, numbersSwitched, numbersWith, numbersWithout, proposedNumber } from './counting.ts'

test.each([
  ['A', 'B'],
  ['H', 'J'],
  ['n', 'p'],
  ['Y', 'AA'],
  ['1y', '1aa'],
  ['9', '10'],
  ['A09', 'A10'],
  ['1A', '1B'],
  ['1/A', '1/B'],
  ['-', '-1'],
  ['', '1'],
])('after %s comes %s', (number, next) => {
  expect(numberAfter(number)).toBe(next)
})

test('the number in front counts where that is the rule', () => {
  expect(numbersFrom('9A', 3, 'changeNum')).toEqual(['9A', '10A', '11A'])
  expect(numberAfter('A1', 'changeNum')).toBe('A2')
})

const without = (row: string, ...gone: number[]) =>
  numbersWithout(row.split(' '), (place) => gone.includes(place), true).join(' ')

test('axes close up when others lose their numbers', () => {
  // 1 1/2 3 4 are left; the main ones count 1 2 3, and the attached one now follows 1.
  expect(without('1 2 1/2 3 4', 1)).toBe('1 1/1 2 3')
  expect(without('1 2 3 1/3', 1)).toBe('1 2 1/2')
  // 2/0A and B are left. Counting begins with the first main number of the old row, so B becomes
  // A.
  expect(without('2/0A 1/0A A B', 1, 2)).toBe('1/0A A')
  expect(numbersWithout(['1', '2', '3'], (place) => place === 1, false)).toEqual(['1', '3'])
})

test('an additional axis is named after its neighbours, and those beside it count on', () => {
  const added = (row: string, place: number, isReorder = false) =>
    numbersWith(row.split(' '), place, { isAttached: true, isReorder }).join(' ')
  expect(added('1 2 3', 2)).toBe('1 2 1/2 3')
  expect(added('1 2 1/2 3', 2)).toBe('1 2 1/2 2/2 3')
  expect(added('1 2 3', 3)).toBe('1 2 3 1/3')
  expect(added('A B', 0)).toBe('1/0A A B')
  expect(added('1/0A A B', 1)).toBe('2/0A 1/0A A B')
})

test('a new main axis has the number that is given, or the others make room', () => {
  const main = { isAttached: false, isReorder: true }
  expect(numbersWith(['1', '2', '1/2', '3'], 1, main)).toEqual(['1', '2', '3', '1/3', '4'])
  // The new axis comes between 1/1 and 2/1. The latter now follows 1a and is renamed; 1/1 still
  // follows 1 and keeps its name.
  expect(numbersWith(['1', '1/1', '2/1', '2'], 2, { ...main, isReorder: false, number: '1a' })).toEqual([
    ...['1', '1/1', '1a', '1/1a', '2'],
  ])
  // 4 is free at the end, but after 1 the next number 2 is taken, so an attached name is proposed.
  expect([proposedNumber(['1', '2', '3'], 3), proposedNumber(['1', '2', '3'], 1)]).toEqual(['4', '1/1'])
})

const switched = (row: string, places: number[], mode: 'MAIN_TO_ATTACH' | 'ATTACH_TO_MAIN', isReorder = false) =>
  numbersSwitched(row.split(' '), (place) => places.includes(place), { mode, isReorder }).join(' ')

test('main axes become secondary ones of the main axis before them, and main ones again', () => {
  expect(switched('1 2 3 4', [1, 3], 'MAIN_TO_ATTACH')).toBe('1 1/1 3 1/3')
  expect(switched('1 2 3 4', [2, 3], 'MAIN_TO_ATTACH')).toBe('1 2 1/2 2/2')
  expect(switched('1 2 1/2 3', [1], 'MAIN_TO_ATTACH')).toBe('1 1/1 2/1 3')
  // No main axis stands before these two, so each keeps its own number behind the slash, which
  // lets the next case restore them.
  expect(switched('1 2 3 4', [0, 1], 'MAIN_TO_ATTACH')).toBe('1/1 1/2 3 4')
  expect(switched('1/1 1/2 3 4', [0, 1], 'ATTACH_TO_MAIN')).toBe('1 2 3 4')
  expect(switched('1 2 3 4', [1], 'MAIN_TO_ATTACH', true)).toBe('1 1/1 2 3')
  expect(switched('1 1/1 2 3', [1], 'ATTACH_TO_MAIN', true)).toBe('1 2 3 4')
  expect(switched('1 2', [0], 'ATTACH_TO_MAIN')).toBe('1 2')
})
