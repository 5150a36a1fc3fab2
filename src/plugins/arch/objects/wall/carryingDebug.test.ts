/*
 * Lets three clients on one server draw crossing walls at the same time, and waits until each of
 * them shows the same stretches. Afterwards it compares the full contents of the first two by id
 * and prints what differs, together with the batches that touched an entity found in only one of
 * them. The printing is there for reading and asserts nothing; the test passes or fails on the
 * stretches.
 */
import { isDeepStrictEqual } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { contentOf, type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import shared from '../../shared/feature.ts'
import openings from '../opening/feature.ts'
import pillars from '../pillar/feature.ts'
import walls from './feature.ts'
import type { DbWall } from './wall.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const features = [core, line, arc, hatch, block, symbol, shared, walls, pillars, openings]
/**
 * `fill` has to add its requests synchronously, because the commit follows at once.
 */
const step = (client: HeadlessClient, fill: (t: BatchRequestTransaction) => void) => {
  const t = client.transaction()
  fill(t)
  return t.commit('step')
}
type Ends = [number, number, number, number]
/**
 * All walls of one call go into a single commit.
 */
const draw = (client: HeadlessClient, ...list: Ends[]) =>
  step(client, (t) => {
    for (const [x1, y1, x2, y2] of list)
      t.newEntity('wall', { customedProps: { start: { x: x1, y: y1 }, end: { x: x2, y: y2 } } })
  })

/** The stretches of the level wall, in order. */
const level = ({ drawing }: HeadlessClient) =>
  (drawing.entities() as DbWall[])
    .filter((wall) => wall.typeName === 'wall' && wall.start().y === wall.end().y)
    .map((wall) => [wall.start().x, wall.end().x].map(Math.round).join('-'))
    .sort((a, b) => Number.parseInt(a, 10) - Number.parseInt(b, 10))

/** What the windows do by themselves may come last. */
const endAlike = (a: HeadlessClient, b: HeadlessClient) =>
  expect.poll(() => isDeepStrictEqual(contentOf(a.drawing), contentOf(b.drawing))).toBe(true)

test('three people whose walls cross while none has seen the others', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const all = await Promise.all([0, 1, 2].map(() => openHeadless({ ...server, drawingId, features })))
  const [a, b, c] = all
  const upright = (x: number): Ends => [x, -4000, x, 4000]
  // The second round starts only when all three commits of the first have resolved.
  await Promise.all([draw(a, [0, 0, 10_000, 0]), draw(b, upright(3000)), draw(c, upright(7000))])
  await Promise.all([draw(a, upright(5000)), draw(b, [0, 2000, 10_000, 2000]), draw(c, [0, -2000, 10_000, -2000])])
  // Three level walls, at 0, 2000 and −2000, are each crossed at 3000, 5000 and 7000. That makes
  // four stretches, and each appears three times in a row because the list is sorted by its start.
  const joined = [0, 3000, 5000, 7000].flatMap((from, i) => Array(3).fill(`${from}-${[3000, 5000, 7000, 10_000][i]}`))
  await expect.poll(() => all.map(level), { timeout: 5000 }).toEqual([joined, joined, joined])
  // Equal stretches don't prove that all follow-up work has arrived, so the contents are read a
  // little later.
  await new Promise((r) => setTimeout(r, 1500))
  const [one, two] = [contentOf(a.drawing), contentOf(b.drawing)]
  for (const id of new Set([...one.keys(), ...two.keys()]))
    if (!isDeepStrictEqual(one.get(id), two.get(id)))
      console.log(id, JSON.stringify(one.get(id)), '\n', JSON.stringify(two.get(id)))
  // Ids that only one of the two drawings holds, in either direction.
  const odd = [...two.keys()].filter((id) => !one.has(id)).concat([...one.keys()].filter((id) => !two.has(id)))
  if (odd[0])
    for (const { revision, sessionId, commandName, content } of await a.queue.server.batchesAfter(drawingId, 0)) {
      // Payloads are searched as text, for the entity or its parent. The id is in one of the two
      // maps by the way it was found, so the fallback has an entry to read.
      const mine = content.filter(
        ({ payload }) => payload.includes(odd[0]) || payload.includes((two.get(odd[0]) ?? one.get(odd[0])).parent_id),
      )
      // The letter names the client whose session sent the batch.
      console.log(
        revision,
        'abc'[all.findIndex((x) => x.queue.sessionId === sessionId)],
        commandName,
        mine.map(({ action, payload }) => action + ' ' + payload.slice(0, 700)).join('\n  '),
      )
    }
  for (const client of all) client.close()
})
