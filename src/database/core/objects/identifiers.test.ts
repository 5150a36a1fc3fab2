/*
 * Checks how a follower list is rewritten once new objects have identifiers.
 */
import { expect, test } from 'vitest'
import { withGivenIds } from './identifiers.ts'
import type { DbObject } from './object.ts'

test('what follows a new object is known to it by its identifier, stays known while it waits for one, and is forgotten when it is gone', () => {
  const [named, waiting] = [{ id: '62:d:5' }, {}] as DbObject[]
  const objectOf = (cid: string) => (cid === 'c2' ? waiting : undefined)
  // c1 has its identifier, c2 still waits, c3 is found nowhere, and the last needs no lookup.
  const reactorIds = ['c1', 'c2', 'c3', '62:d:4']
  expect(withGivenIds({ reactorIds }, new Map([['c1', named]]), objectOf)).toEqual({
    reactorIds: ['62:d:5', 'c2', '62:d:4'],
  })
})
