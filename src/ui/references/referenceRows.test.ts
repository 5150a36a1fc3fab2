/*
 * Checks which actions stay enabled for loaded, unloaded, lost and nested references, and how
 * typed text becomes an opacity from 0 to 90.
 */
import { expect, test } from 'vitest'
import { isDisabledButton, readOpacity, type RowAction } from './referenceRows.ts'

/**
 * The order counts: filter keeps it, and toEqual compares the arrays position by position.
 */
const actions: RowAction[] = ['open', 'unload', 'load', 'type', 'versions', 'bind', 'reattach', 'remove']

test.each<{ of: string; level: number; status: 'loaded' | 'unloaded' | 'delate'; allowed: RowAction[] }>([
  { of: 'loaded', level: 0, status: 'loaded', allowed: ['open', 'unload', 'type', 'versions', 'bind', 'remove'] },
  { of: 'unloaded', level: 0, status: 'unloaded', allowed: ['open', 'load', 'type', 'versions', 'remove'] },
  { of: 'lost', level: 0, status: 'delate', allowed: ['reattach', 'remove'] },
  { of: 'inside another one', level: 1, status: 'loaded', allowed: ['open', 'unload'] },
])('what can be done with a reference that is $of', ({ level, status, allowed }) => {
  expect(actions.filter((action) => !isDisabledButton({ level, status }, action))).toEqual(allowed)
})

// '12a5' loses its letter and becomes 125, which is cut to 90; the empty text gives 0.
test.each([
  ['12a5', 90],
  ['4x2', 42],
  ['', 0],
])('%j is read as %d percent', (typed, value) => {
  expect(readOpacity(typed)).toBe(value)
})
