/*
 * Feeds rows of percentages through nextLoading, starting from initialLoading, and checks only the
 * state after the last one.
 */
import { expect, test } from 'vitest'
import { initialLoading, nextLoading } from './loadingState.ts'

const run = (values: number[], more = {}, allowed = true) =>
  values.reduce((state, percentage) => nextLoading(state, { percentage, ...more }, allowed), initialLoading)

// A row that starts at 5 opens the view, since 5 is below ten, and 40 then leaves it open; 20
// alone only records the number. The closing 100 isn't recorded, so 40 remains.
test.each([
  { of: 'begins below ten', values: [5, 40], shown: true, percentage: 40 },
  { of: 'ends at a hundred', values: [5, 40, 100], shown: false, percentage: 40 },
  { of: 'ends with a failure', values: [5, -1], shown: false, percentage: 5, failed: true },
  { of: 'does not begin late', values: [20], shown: false, percentage: 20 },
  { of: 'stays as it is without a percentage', values: [5, -2], shown: true, percentage: 5 },
  {
    of: 'shows references although it is switched off',
    values: [0],
    more: { isExternal: true },
    allowed: false,
    shown: true,
  },
  { of: 'is switched off', values: [5], allowed: false, shown: false, percentage: 5 },
])('the loading view $of', ({ values, more, allowed, shown, percentage = 0, failed = false }) => {
  // Rows without more or allowed pass undefined, which brings in the defaults of run.
  const state = run(values, more, allowed)
  expect(state).toMatchObject({ drawing: shown, drawingPercentage: percentage, failed })
})
