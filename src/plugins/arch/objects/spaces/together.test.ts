/*
 * Checks that rooms follow their walls when two clients work on one drawing at once. Both tests
 * share one server but make a drawing of their own, so nothing carries over. Edits go through
 * step, which commits them as one transaction, and results are polled on both clients, because one
 * hears of the other's commit only some time later.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { CommitServer } from '#database/commit/sending/server.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import shared from '../../shared/feature.ts'
import pillars from '../pillar/feature.ts'
import walls from '../wall/feature.ts'
import type { DbWall } from '../wall/wall.ts'
import spaces from './feature.ts'
import type { DbRoom } from './room.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const features = [core, line, arc, hatch, block, multiText, shared, walls, pillars, spaces]
const step = (client: HeadlessClient, fill: (t: BatchRequestTransaction) => void) => {
  const t = client.transaction()
  fill(t)
  return t.commit('step')
}
const ofType = <T>({ drawing }: HeadlessClient, type: string) =>
  drawing.entities().filter((entity) => entity.typeName === type) as unknown as T[]

test('two people who move a wall of one room each, and one of them back', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  const corners = [
    [0, 0, 8200, 0],
    [0, 5200, 8200, 5200],
    [1000, 0, 1000, 5200],
    [7200, 0, 7200, 5200],
  ]
  await step(a, (t) => {
    for (const [x1, y1, x2, y2] of corners)
      t.newEntity('wall', { customedProps: { start: { x: x1, y: y1 }, end: { x: x2, y: y2 } } })
    t.newEntity('room', { customedProps: { name: 'Room', txtPos: { x: 4000, y: 2500 } } })
  })
  // A room without a border gives 0.00, so the poll goes on comparing instead of throwing.
  const squares = (area = 0) => (area / 1e6).toFixed(2)
  // The stored area, the border and the written name must agree, on both clients.
  const seen = () =>
    [a, b].flatMap((client) =>
      ofType<DbRoom>(client, 'room').map(({ txt, customedProps, border }) => [
        squares(customedProps.area),
        squares(border?.area),
        JSON.parse(txt!.attrs.delta)[0].insert,
      ]),
    )
  const both = (area: string) => [0, 1].map(() => [area, area, `Room\n${area}m²`])
  // The upright walls stand 6200 apart and the level ones 5200; less 200 for the walls, that is
  // 6000 by 5000, or 30.00.
  await expect.poll(seen).toEqual(both('30.00'))
  const drag = (client: HeadlessClient, from: number, x: number) => {
    // Only an upright wall has both ends at the same x, and it must still stand at that x in this
    // client.
    const wall = ofType<DbWall>(client, 'wall').find((one) => one.start().x === from && one.end().x === from)!
    return step(client, (t) => {
      wall.translate({ x, y: 0 })
      t.updateEntity(wall)
    })
  }
  // Neither move waits for the other. The walls end at 2000 and 6200, which leaves 4000 by 5000.
  await Promise.all([drag(a, 1000, 1000), drag(b, 7200, -1000)])
  await expect.poll(seen).toEqual(both('20.00'))
  // Takes back the move of a alone: from 1000 to 6200 there remain 5000 by 5000.
  await a.undo()
  await expect.poll(seen).toEqual(both('25.00'))
  for (const client of [a, b]) client.close()
})

// Undivided, the space would be 40e6. A wall at 4200 leaves 4000 by 5000 round the name at 2000;
// one at 2000 runs through the name, and the expected area is that of the larger side, 6000 by
// 5000.
test.each([
  ['beside its name', 4200, 20e6],
  ['through its name', 2000, 30e6],
])('a room placed while a colleague divides its space %s, and is heard of only later', async (_, x, area) => {
  const { id: drawingId } = await server.newDrawing([])
  const away = { isAway: false }
  const wrap = (inner: CommitServer): CommitServer => ({
    ...inner,
    // Holds back only what this client sends. The poll has a time limit, so isAway must be cleared
    // soon.
    commit: async (request) => {
      await expect.poll(() => away.isAway).toBe(false)
      return inner.commit(request)
    },
  })
  const a = await openHeadless({ ...server, drawingId, features, wrap })
  const b = await openHeadless({ ...server, drawingId, features })
  const wall = (t: BatchRequestTransaction, x1: number, y1: number, x2: number, y2: number) =>
    t.newEntity('wall', { customedProps: { start: { x: x1, y: y1 }, end: { x: x2, y: y2 } } })
  await step(b, (t) => {
    wall(t, 0, 0, 8200, 0)
    wall(t, 8200, 0, 8200, 5200)
    wall(t, 8200, 5200, 0, 5200)
    wall(t, 0, 5200, 0, 0)
  })
  await expect.poll(() => ofType(a, 'wall').length).toBe(4)
  away.isAway = true
  // Not awaited here: the commit can't end until isAway is cleared below.
  const placed = step(a, (t) => t.newEntity('room', { customedProps: { name: 'Room', txtPos: { x: 2000, y: 2500 } } }))
  // Awaited, so that the dividing wall is committed before the room is let through.
  await step(b, (t) => wall(t, x, 0, x, 5200))
  away.isAway = false
  await placed
  const areas = () =>
    [a, b].map((client) => ofType<DbRoom>(client, 'room').map(({ customedProps }) => Math.round(customedProps.area)))
  await expect.poll(areas).toEqual([[area], [area]])
  for (const client of [a, b]) client.close()
})
