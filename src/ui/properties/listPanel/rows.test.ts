import { expect, test } from 'vitest'
import { inRows } from './rows.ts'

/** "W" is a fact that takes a whole row, "h" one that takes half of it. */
test.each([
  ['hWhh', 'WWhh'],
  ['hhW', 'hhW'],
  ['hhhWh', 'hhWWh'],
  ['h', 'h'],
])('%s is shown as %s', (given, shown) => {
  const entries = [...given].map((sign) => ({ label: '', value: '', isSingleLine: sign === 'W' }))
  expect(
    inRows(entries)
      .map(({ isSingleLine }) => (isSingleLine ? 'W' : 'h'))
      .join(''),
  ).toBe(shown)
})
