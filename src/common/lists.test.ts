/*
 * Compares the in-place list helpers with a plain filter and a stable sort.
 */
import { expect, test } from 'vitest'
import { placeLast, takeOut } from './lists.ts'

const all = Array.from({ length: 100 }, (_, i) => i)

// Every third number makes 33 separate runs, more than the 16 after which takeOut filters the
// whole list.
test.each([
  ['a run', all.slice(20, 40)],
  ['runs in any order, with what is not there', [90, 91, 92, -1, 3, 4, 200, 0, 99]],
  ['backwards', all.slice(50, 60).reverse()],
  ['many here and there', all.filter((i) => i % 3 === 1)],
  ['everything', all],
  ['nothing', []],
])('takes out %s', (_, gone) => {
  const list = [...all]
  takeOut(list, new Set(gone))
  expect(list).toEqual(all.filter((i) => !gone.includes(i)))
})

test.each([
  ['a run', [20, 21, 22]],
  ['runs in any order, and equal ones', [95, 96, 3, 3, -1, 200, 50]],
  ['many here and there', all.filter((i) => i % 3 === 1)],
  ['what comes last anyway', [100, 100, 101]],
  ['nothing', []],
])('places %s', (_, orders) => {
  // The index tells equal orders apart, so the comparison also shows that they keep their
  // sequence.
  const list = [...all, ...orders].map((order, i) => ({ order, i }))
  const sorted = list.toSorted((a, b) => a.order - b.order)
  placeLast(list, orders.length, ({ order }) => order)
  expect(list).toEqual(sorted)
})
