/*
 * Checks that a plan drawn by each listed `Work` does not depend on how it lies or on being opened
 * again. One server serves all cases, started before them and closed after them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { startTestServer, type TestServer } from '../server.ts'
import { ductWork } from './ducts.ts'
import { electricalWork } from './electrical.ts'
import { structureWork } from './structure.ts'
import { waterWork } from './water.ts'
import { compare, reopen } from './trial.ts'

let server: TestServer
let restore: () => void
beforeAll(async () => {
  // Replaces the notifier with one that shows nothing and answers questions with undefined; the
  // returned function puts the old one back.
  restore = setNotifier({ tell: () => undefined, ask: async () => undefined })
  server = await startTestServer()
})
afterAll(async () => {
  restore()
  await server.close()
})

test.each([
  { of: 'ducts', work: ductWork },
  { of: 'electrical work', work: electricalWork },
  { of: 'water pipes', work: waterWork },
  { of: 'columns and beams', work: structureWork },
])('a plan of $of is the same when it is turned, far from the origin, or opened anew', async ({ work }) => {
  // Both calls give lists of differences, so a failure prints what differs.
  expect(await reopen(server, work)).toEqual([])
  expect(await compare(server, work, ['turned by 90°', 'turned at site coordinates'])).toEqual([])
})
