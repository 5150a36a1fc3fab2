/*
 * Checks the rows of the comparison table on small inputs, from the similarity of two values up to
 * whole rows with their dashes.
 */
import { expect, test } from 'vitest'
import { computeSimilarity, getAttrInfo, getBasicInfo } from './compareInfo.ts'

test('values are compared as a share, texts as a whole', () => {
  const cases = [
    [3, 4, 0.75],
    [3, 2, 0.667],
    [0, 0, 1],
    [0, 5, 0],
    [5, undefined, 0],
    [undefined, undefined, 0],
    ['A', 'A', 1],
    ['A', 'B', 0],
  ]
  for (const [a, b, similarity] of cases) expect([a, b, computeSimilarity(a, b)]).toEqual([a, b, similarity])
})

test('rows without values are left out, and missing ones are dashes', () => {
  const box = { min: { x: 10, y: 0, z: 0 }, max: { x: 30, y: 10, z: 30 } }
  const rows = getBasicInfo({ box, volume: 6000 }, {})
  // Cuts off the 17 characters of "compareBasicInfo.". Thickness and girth have no value on either
  // side, so they give no row.
  expect(rows.map(({ title, fileFis, fileSnd }) => [title.slice(17), fileFis, fileSnd])).toEqual([
    ['xDimension', 20, '-'],
    ['yDimension', 10, '-'],
    ['zDimension', 30, '-'],
    ['minDimension', 10, '-'],
    ['maxDimension', 30, '-'],
    ['volumn', 6000, '-'],
  ])
  // The empty author is dropped, and the names of the first model come before those found only in
  // the second.
  expect(getAttrInfo({ author: '', size: 3 }, { material: 'steel' })).toEqual([
    { title: 'size', fileFis: 3, fileSnd: '-', similarity: 0 },
    { title: 'material', fileFis: '-', fileSnd: 'steel', similarity: 0 },
  ])
})
