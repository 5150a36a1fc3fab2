/*
 * Plays fixed and random sequences of deeds by two people on one plan and expects tryDeeds to find
 * no faults. The server is shared by the whole file, but tryDeeds makes a new drawing for each
 * sequence, so the cases don't meet in one plan. The random ones draw from fixed seeds.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { type Deed, randomDeeds, tryDeeds } from './colleagues.ts'
import { randoms } from './randoms.ts'
import { startTestServer, type TestServer } from './server.ts'

let server: TestServer
/**
 * Handed back by setNotifier, and called at the end to undo the replacement.
 */
let restore: () => void
beforeAll(async () => {
  server = await startTestServer()
  // Nobody is there to read a message or answer a question, so telling does nothing and asking
  // yields undefined.
  restore = setNotifier({ tell: () => undefined, ask: async () => undefined })
})
afterAll(async () => {
  restore()
  await server.close()
})

/**
 * With the defaults a deed takes the first thing or bay it can, and far 0.9 means a shift of 200:
 * floor(5.4) - 3 is 2, times 100.
 */
const deed = (who: 0 | 1, kind: Deed['kind'], which = 0, where = 0.5, far = 0.9): Deed => ({
  who,
  kind,
  which,
  where,
  far,
})

// The numbers after the kind are which, where and far. In the first case person 1, while away,
// moves the partition from 4000 to 4200; then which 0.9 picks the third of three bays, and person
// 0 pulls the right wall from 12000 to 12200. The two meet when tryDeeds brings everybody back at
// the end.
test.each<[string, Deed[]]>([
  [
    'a partition is moved without a connection, the house gets longer',
    [deed(1, 'away'), deed(1, 'move'), deed(0, 'longer', 0.9)],
  ],
  ['two axes are moved at once', [deed(0, 'away'), deed(0, 'axis'), deed(1, 'axis', 0.9)]],
  ['a partition is taken back after the outer wall was moved', [deed(1, 'move'), deed(0, 'deeper'), deed(1, 'undo')]],
  [
    'a wall is divided by one and stretched by the other',
    [deed(1, 'away'), deed(0, 'draw'), deed(1, 'longer'), deed(1, 'deeper')],
  ],
  [
    'one makes two steps without a connection where the other divides a wall',
    [deed(0, 'away'), deed(0, 'deeper'), deed(1, 'draw', 0.9), deed(0, 'move', 0.6)],
  ],
  [
    'a page ends with steps that others have overtaken',
    [deed(1, 'away'), deed(1, 'move'), deed(0, 'deeper'), deed(1, 'crash')],
  ],
  [
    'a page ends with a house made deeper in which another has drawn a wall',
    [deed(1, 'away'), deed(1, 'deeper'), deed(0, 'draw'), deed(1, 'crash')],
  ],
  [
    'a partition is taken back after another has erased the next one and made the house shorter',
    [deed(0, 'move', 0.9, 0.5, 0.6), deed(1, 'erase', 0.1), deed(1, 'longer', 0.1, 0.7, 0.2), deed(0, 'undo')],
  ],
  [
    'a chain of dimensions comes back after an axis was moved',
    [deed(0, 'undo'), deed(1, 'longer', 0.8, 0.3, 0.6), deed(0, 'redo')],
  ],
  [
    'a page ends with a wall made shorter that another has moved and divided',
    [deed(0, 'away'), deed(1, 'move', 0.7, 0.7, 0.3), deed(1, 'draw', 0.4, 0.7, 0.4)].concat([
      deed(0, 'longer', 0.6, 0.5, 0),
      deed(0, 'crash'),
    ]),
  ],
  [
    'a house is made longer and taken back after another has erased a partition beside',
    [deed(1, 'longer', 0.4, 0.5, 0.6), deed(0, 'erase', 0.3), deed(1, 'undo')],
  ],
  [
    'two steps are taken back after another has erased a partition',
    [deed(1, 'longer', 0.2, 0, 0.2), deed(1, 'deeper', 0, 0, 0.2), deed(0, 'erase', 0.1)].concat([
      deed(1, 'undo'),
      deed(1, 'undo'),
    ]),
  ],
  [
    'a page ends with a wall drawn where another has made the house deeper and taken a partition away',
    [deed(1, 'away'), deed(0, 'deeper', 0.7, 0.1, 0.9), deed(1, 'draw', 0.4, 0.7, 0.7)].concat([
      deed(0, 'erase', 0.6, 0.8, 0.2),
      deed(1, 'crash'),
    ]),
  ],
  [
    'a page ends with a house made longer that another has made deeper and divided',
    [deed(0, 'away'), deed(1, 'deeper', 0.3, 0.2, 0.2), deed(1, 'draw', 0.9, 0.2, 0.7)].concat([
      deed(0, 'longer', 0.4, 0.8, 0.9),
      deed(0, 'crash'),
    ]),
  ],
  [
    'a page ends with a house made longer in which another has put a partition elsewhere',
    [deed(0, 'away'), deed(1, 'erase', 0.9, 0, 0.2), deed(1, 'draw', 0.5, 0.2, 0.8)].concat([
      deed(0, 'longer', 0.4, 0.8, 0.9),
      deed(0, 'crash'),
    ]),
  ],
  ...[11, 12, 13].map((seed): [string, Deed[]] => [`at random, ${seed}`, randomDeeds(randoms(seed * 1_103_515), 10)]),
])('two people change a plan, and everything in it stays true: %s', async (_what, deeds) => {
  // Compared with an empty list, so a failure prints the faults themselves.
  expect(await tryDeeds(server, deeds)).toEqual([])
})
