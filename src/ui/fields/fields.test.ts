/*
 * Checks the reading of typed colours and the sorting, searching and sampling of line types,
 * without rendering a component.
 */
import { expect, test } from 'vitest'
import { readColor } from './colors.ts'
import { handleFilterData, sampleOf, sortLineTypes } from './lineTypes.ts'

test('colours are read as drawings store them', () => {
  // A leading zero is dropped, and 0 and 300 are no usable indexes.
  expect(['12', '012', '0', '300', '#FF0000', 'red', '255,0,0', 'abc', ''].map(readColor)).toEqual([
    '12',
    '12',
    undefined,
    undefined,
    '#ff0000',
    '1',
    '#ff0000',
    undefined,
    undefined,
  ])
})

test('line types are found by the beginning of their names first, and are shown in any measure', () => {
  const names = (list: { name: string }[]) => list.map(({ name }) => name)
  const list = ['ByLayer', 'ByBlock', 'HIDDEN_DA', 'DASHDOT', 'CENTER', 'DASHED'].map((name) => ({ name }))
  expect(names(sortLineTypes(list))).toEqual(['ByLayer', 'ByBlock', 'CENTER', 'DASHDOT', 'DASHED', 'HIDDEN_DA'])
  expect(names(handleFilterData(list, 'da'))).toEqual(['DASHED', 'DASHDOT', 'HIDDEN_DA'])
  // At unit 1 the scale is 120 / 3 / 4 = 10, so the dash gives 20 and the two adjoining gaps merge
  // into 10 + 10 = 20. The unit cancels out.
  const dashed = (unit: number) => ({
    name: '',
    patternLength: 4 * unit,
    shapeItems: [2, -1, -1].map((dash) => ({ dashLength: dash * unit })),
  })
  for (const unit of [0.001, 1, 1000])
    expect(sampleOf(dashed(unit), 120).dashes).toEqual([20, 20].map((n) => expect.closeTo(n)))
})
