/*
 * Tests which operators a kind of property offers and which values each operator finds.
 */
import { expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { fits, type Operator, operatorsFor } from './conditions.ts'

test('each kind of property has its comparisons', () => {
  const offered = (kind: Parameters<typeof operatorsFor>[0]) => operatorsFor(kind).map(({ op }) => op)
  expect(offered('string')).toEqual(['include', '=', '<>', '.', '*'])
  expect(offered('linear-unit')).toEqual(['=', '<>', '.', '>', '<'])
  expect(offered('switch')).toEqual(['=', '<>', '.'])
})

// Every row runs over the same six values. The undefined one must not be found, even by '<>' or
// '.'. 'r*?2' finds 'Room 2' because "*" takes "oom" and "?" the space.
test.each<[op: Operator, value: unknown, expected: unknown[]]>([
  ['=', 0.3, [0.1 + 0.2]],
  ['=', 'room', ['Room']],
  ['<>', 'Room', [0.1 + 0.2, 7, 'Room 2', 'a.b']],
  ['>', 1, [7]],
  ['<', 1, [0.1 + 0.2]],
  ['include', 'OO', ['Room', 'Room 2']],
  ['*', 'r*?2', ['Room 2']],
  ['*', 'a.?', ['a.b']],
  ['.', '', [0.1 + 0.2, 7, 'Room', 'Room 2', 'a.b']],
])('%s %s', (op, value, expected) => {
  const entities = [0.1 + 0.2, 7, 'Room', 'Room 2', 'a.b', undefined].map(
    (own) => ({ typeName: 'text', getPropertyByKey: () => own }) as unknown as DbEntity,
  )
  const found = entities.filter(fits({ typeName: 'text', key: 'a', op, value }))
  expect(found.map((entity) => entity.getPropertyByKey('a'))).toEqual(expected)
  // The same values under another type name fit nothing, whatever the operator.
  expect(entities.some(fits({ typeName: 'line', key: 'a', op, value }))).toBe(false)
})
