/*
 * Checks the plain functions behind the pipe panels, without rendering one: choice of size and
 * hazard, the start of a slope run, and the text of a length label.
 */
import { expect, test } from 'vitest'
import { pipeLengthText } from './labelFields.ts'
import { startingSlope } from './slopeFields.ts'
import { hazardOf, type SpraySize, sizeOf, sizesFor, wrongSize } from './spraySizes.ts'

test('a sprinkler pipe gets the smallest size that may feed all behind it', () => {
  const diameters = (hazard: 'light' | 'medium', counts: number[]) =>
    counts.map((count) => sizeOf(count, sizesFor(hazard))?.diameter)
  // Size 32 feeds 3, so 5 sprinklers need 40. Size 80 feeds 48, so 49 need 100, which has no limit
  // and takes 1000 too.
  expect(diameters('light', [1, 2, 5, 48, 49, 1000])).toEqual([25, 32, 40, 80, 100, 100])
  expect(diameters('medium', [1, 2, 5, 48, 64, 65])).toEqual([25, 32, 50, 100, 100, 150])
})

test('changed limits are one’s own, and must grow with the pipe; chosen materials stay for another danger', () => {
  const change = (diameter: number, changes: Partial<SpraySize>) =>
    sizesFor('medium').map((size) => (size.diameter === diameter ? { ...size, ...changes } : size))
  const copper = change(40, { material: 'copper' })
  // Only limits are compared, so copper leaves 'medium' as it is, while 5 instead of 4 at size 40
  // fits no hazard.
  expect([hazardOf(copper), hazardOf(sizesFor('light', copper)), hazardOf(change(40, { nozzles: 5 }))]).toEqual([
    'medium',
    'light',
    undefined,
  ])
  expect(sizesFor('light', copper).map(({ material }) => material === 'copper')).toEqual(
    [25, 32, 40, 50, 65, 80, 100].map((diameter) => diameter === 40),
  )
  // Size 32 feeds 3, so 3 at size 40 still passes and 2 does not. With 9 at size 40 it is the next
  // one, 50 with its 8, that is reported.
  expect([change(40, { nozzles: 3 }), change(40, { nozzles: 2 }), change(40, { nozzles: 9 })].map(wrongSize)).toEqual([
    undefined,
    expect.objectContaining({ diameter: 40 }),
    expect.objectContaining({ diameter: 50 }),
  ])
})

test('slopes are labelled one by one at first, with the other values of last time', () => {
  const last = { labelType: '1', changeKeys: ['labelType'], slope: '0.01', LabelHeight: 5 } as const
  expect(startingSlope(last)).toMatchObject({ labelType: '0', changeKeys: [], slope: '0.01', LabelHeight: 5 })
})

// `Number` drops the zeros that rounding leaves at the end: 2000 mm give '2.000', then 2.
test.each([
  [12_345, 2, 'L=12.35m'],
  [12_345, 0, 'L=12m'],
  [2000, 3, 'L=2m'],
])('a pipe of %d mm with %d decimals is labelled %s', (length, decimals, label) => {
  expect(pipeLengthText(length, { prefix: 'L=', decimals })).toBe(label)
})
