/*
 * Stores values of the wrong kind in a memory-backed storage and checks that reading them with a
 * fallback yields something of the fallback's kind.
 */
import { expect, test } from 'vitest'
import { memoryTextStorage } from '#common/page/storage.ts'
import { lastUsed } from './lastUsed.ts'

test.each<[string, unknown, object | number, unknown]>([
  ['nothing in place of values', null, { size: 5 }, { size: 5 }],
  ['a value that was no number', { size: Number.NaN, name: 'A', other: null }, { size: 5 }, { size: 5, name: 'A' }],
  ['a list in place of values', [1], { size: 5 }, { size: 5 }],
  ['values in place of a list', { size: 1 }, [5], [5]],
  ['a list with gaps that mean something', [null, 2], [5], [null, 2]],
  ['nothing in place of a number', null, 5, 5],
])('%s keeps no command from starting', (_, stored, fallback, expected) => {
  // JSON turns NaN into null, so `size` takes 5 from the fallback, while `other`, unknown there,
  // is dropped.
  const storage = memoryTextStorage()
  lastUsed.set('key', stored, storage)
  expect(lastUsed.get('key', fallback, storage)).toEqual(expected)
})
