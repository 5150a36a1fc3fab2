/*
 * Checks that going to the middle clears the side between B and D but keeps C, and that going back
 * fills empty choices.
 */
import { expect, test } from 'vitest'
import { switchMiddle } from './sideAlignment.ts'

test('the middle has no side between B and D; back at the sides, an empty choice is filled', () => {
  const middle = switchMiddle({ isMid: false, AC_Switch: 'C', BD_Switch: 'B' })
  expect(middle).toEqual({ isMid: true, AC_Switch: 'C', BD_Switch: '' })
  expect(switchMiddle(middle)).toEqual({ isMid: false, AC_Switch: 'C', BD_Switch: 'D' })
  expect(switchMiddle({ ...middle, AC_Switch: '' })).toMatchObject({ AC_Switch: 'A' })
})
