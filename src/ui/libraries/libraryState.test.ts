/*
 * Checks that byDescription compares names without their digits first, then the numbers, so 门2
 * stands before 门10.
 */
import { expect, test } from 'vitest'
import { byDescription } from './libraryState.ts'

test('symbols stand in the order in which people count', () => {
  const names = ['门10', '窗 2', '门2', '门', '窗 11', '门1']
  const items = names.map((description) => ({ id: description, description, preview: '' }))
  expect(items.sort(byDescription).map(({ id }) => id)).toEqual(['窗 2', '窗 11', '门', '门1', '门2', '门10'])
})
