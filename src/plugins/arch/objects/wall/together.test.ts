/*
 * Runs several headless clients on one drawing of a test server and checks that they end with the
 * same walls when their steps overlap, arrive late or are undone. Clients with a socket are polled
 * until the expected state appears; those opened without one take in the others' work only when a
 * test tells them to, which fixes the order of events. Each test makes its own drawing and closes
 * its clients, while the server is shared.
 */
import { isDeepStrictEqual } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { contentOf, type HeadlessClient, meet, openHeadless } from '#testing/headlessClient.ts'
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
 * The transaction is filled at once, and the promise of its commit is handed back, so a test can
 * wait for it or go on without it.
 */
const step = (client: HeadlessClient, fill: (t: BatchRequestTransaction) => void) => {
  const t = client.transaction()
  fill(t)
  return t.commit('step')
}
type Ends = [number, number, number, number]
/**
 * All the walls of one call go into a single transaction, so one undo takes them back together.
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

// Here `left` is what remains after both have drawn. Partitions at the same place must give one
// cut, with no empty piece between two cuts at 3000.
test.each([
  { what: 'at two places', first: [3000], second: [7000], left: ['0-3000', '3000-7000', '7000-10000'] },
  { what: 'at the same place', first: [3000], second: [3000], left: ['0-3000', '3000-10000'] },
  {
    what: 'several times',
    first: [3000, 5000],
    second: [4000, 8000],
    left: ['0-3000', '3000-4000', '4000-5000', '5000-8000', '8000-10000'],
  },
])('two people who divide one wall $what at once', async ({ first, second, left }) => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  await draw(a, [0, 0, 10_000, 0])
  // The second client must have the wall before both draw, or it would have nothing to divide.
  await expect.poll(() => level(b)).toEqual(['0-10000'])
  // One person's partitions go up and the other's go down, so two at the same place meet in a
  // point and don't lie on each other.
  const partitions = (places: number[], way: number) => places.map((x): Ends => [x, 0, x, way * 4000])
  await Promise.all([draw(a, ...partitions(first, 1)), draw(b, ...partitions(second, -1))])
  await expect.poll(() => [level(a), level(b)]).toEqual([left, left])
  // His own places are gone, the colleague's stay.
  await a.undo()
  // Only the second person's cuts count now. With 7000 the list is 0, 7000, 10000, and pairing
  // each entry with the one before it gives 0-7000 and 7000-10000.
  const others = [0, ...second, 10_000]
  const kept = others.slice(1).map((to, i) => `${others[i]}-${to}`)
  await expect.poll(() => [level(a), level(b)]).toEqual([kept, kept])
  for (const client of [a, b]) client.close()
})

test('one who takes back his partition after a colleague has divided the rest of its wall', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  await draw(a, [0, 0, 10_000, 0])
  await draw(a, [3000, 0, 3000, 4000])
  // Waiting here makes sure that the colleague divides the piece from 3000 to 10000, and not the
  // wall as it was before.
  await expect.poll(() => level(b)).toEqual(['0-3000', '3000-10000'])
  await draw(b, [7000, 0, 7000, 4000])
  await expect.poll(() => level(a)).toHaveLength(3)
  // The piece that the first partition left behind no longer exists as such, since it was divided
  // at 7000. Undoing must close the cut at 3000 and keep the later one.
  await a.undo()
  const left = ['0-7000', '7000-10000']
  await expect.poll(() => [level(a), level(b)]).toEqual([left, left])
  for (const client of [a, b]) client.close()
})

test('three people whose walls cross while none has seen the others', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const all = await Promise.all([0, 1, 2].map(() => openHeadless({ ...server, drawingId, features })))
  const [a, b, c] = all
  const upright = (x: number): Ends => [x, -4000, x, 4000]
  await Promise.all([draw(a, [0, 0, 10_000, 0]), draw(b, upright(3000)), draw(c, upright(7000))])
  // Nothing waits for the walls of the others to arrive between the two rounds, so their steps may
  // cross in either of them.
  await Promise.all([draw(a, upright(5000)), draw(b, [0, 2000, 10_000, 2000]), draw(c, [0, -2000, 10_000, -2000])])
  // Three level walls, at y = -2000, 0 and 2000, are each cut by the uprights at 3000, 5000 and
  // 7000. As `level` leaves out y and sorts by the beginning, every stretch comes three times in a
  // row.
  const joined = [0, 3000, 5000, 7000].flatMap((from, i) => Array(3).fill(`${from}-${[3000, 5000, 7000, 10_000][i]}`))
  await expect.poll(() => all.map(level), { timeout: 5000 }).toEqual([joined, joined, joined])
  // The stretches tell only the x of level walls; this compares the whole contents of two
  // drawings.
  await endAlike(a, b)
  for (const client of all) client.close()
})

test('a wall that a colleague has drawn up to another one shows its end again when that one is taken back', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  await draw(a, [5000, -3000, 5000, 0])
  // The colleague has to know the upright wall before drawing up to it.
  await expect.poll(() => b.drawing.entities()).toHaveLength(1)
  await draw(b, [0, 0, 5000, 0])
  await expect.poll(() => level(a)).toEqual(['0-5000'])
  await a.undo()
  // Each line of a wall is reduced to the sum of its two x values. For the wall from 0 to 5000 a
  // face gives 0 + 5000, the end at 0 gives 0, and the end at 5000 gives 10000, which is the one
  // that must be there again.
  const ends = ({ drawing }: HeadlessClient) =>
    (drawing.entities() as DbWall[]).map((wall) =>
      wall
        .extract()
        .entities()
        .map(({ attrs }) => attrs.x1 + attrs.x2),
    )
  // Both faces, and both ends.
  await expect.poll(() => [a, b].map(ends)).toEqual(Array(2).fill([[5000, 5000, 0, 10_000]]))
  for (const client of [a, b]) client.close()
})

test('a wall that begins where a colleague has just divided another one is joined to the piece that ends there', async () => {
  const { id: drawingId } = await server.newDrawing([])
  // They hear of each other only when somebody says so.
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features, socket: false })))
  // Fetches what the server has after the client's own revision and receives it batch by batch, in
  // order. Without a limit all of it is taken.
  const hear = async (client: HeadlessClient, limit?: number) => {
    const { drawing, queue } = client
    for (const batch of (await queue.server.batchesAfter(drawingId, drawing.revision)).slice(0, limit))
      await queue.receive(batch)
    await queue.whenEmpty()
  }
  // The two walls cross at (1000, 4000), so the first is divided into a piece from there to (0,
  // 3000) and the rest. The third wall will begin at (0, 3000).
  await draw(a, [3000, 6000, 0, 3000])
  await draw(b, [3000, 0, 0, 6000])
  await b.queue.whenEmpty()
  // The first knows the other wall, and not yet that both were divided.
  await hear(a, 1)
  // For this client the first wall still runs in one piece from x = 3000 to 0, so the new wall is
  // joined to something that is already divided on the server.
  await draw(a, [0, 3000, -3000, 3000])
  await a.queue.whenEmpty()
  // The second client hears of the new wall first, and then the first one catches up with
  // everything it has not received yet.
  await hear(b)
  await hear(a)
  const joint = ({ drawing }: HeadlessClient) => {
    const walls = drawing.entities() as DbWall[]
    const last = walls.find((wall) => wall.end().x === -3000)
    return last?.getRefWallHasSamePoint('start').map(({ axis }) => [axis.start.x, axis.end.x])
  }
  // The wall itself is listed along with the one it meets. That one must be the piece from x =
  // 1000 to 0; a link to the undivided wall would show 3000 instead.
  const joined = [
    [0, -3000],
    [1000, 0],
  ]
  expect([a, b].map(joint)).toEqual([joined, joined])
  for (const client of [a, b]) client.close()
})

test('who takes back a wall that a colleague has divided takes back all of it, and has it whole again by redoing', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  await draw(a, [0, 0, 10_000, 0])
  await expect.poll(() => level(b)).toHaveLength(1)
  // Both partitions belong to one step of the colleague, and the wall they divide belongs to the
  // other person.
  await draw(b, [4000, 0, 4000, 4000], [7000, 0, 7000, 4000])
  const divided = ['0-4000', '4000-7000', '7000-10000']
  await expect.poll(() => level(a)).toEqual(divided)
  await a.undo()
  // Just the two partitions are left: none of the three pieces may outlive the wall they came
  // from.
  await expect.poll(() => [a, b].map(({ drawing }) => drawing.entities().length)).toEqual([2, 2])
  expect(level(b)).toEqual([])
  await a.redo()
  // The wall comes back already divided, because the partitions still stand at 4000 and 7000.
  await expect.poll(() => [level(a), level(b)]).toEqual([divided, divided])
  await endAlike(a, b)
  for (const client of [a, b]) client.close()
})

test('a hole that a colleague has made in a divided wall is one in the whole wall when the division is taken back', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  await draw(a, [0, 0, 10_000, 0])
  await draw(a, [4000, 0, 4000, 4000])
  await expect.poll(() => level(b)).toHaveLength(2)
  await step(b, (t) => {
    const hole = { sx: 1000, sy: 200, customedProps: { name: 'hole', width: 1000 } }
    // The hole lies in the piece from 4000 to 10000, which ceases to exist when the division is
    // undone.
    t.newEntity('customDoorWindow', { position: { x: 7000, y: 0 }, ...hole })
  })
  // Two pieces, the partition and the hole.
  await expect.poll(() => a.drawing.entities()).toHaveLength(4)
  await a.undo()
  // Gives one number for each wall, so a single 1 says both that the wall is whole and that the
  // hole belongs to it.
  const holes = ({ drawing }: HeadlessClient) =>
    (drawing.entities() as DbWall[]).flatMap((one) => (one.typeName === 'wall' ? one.partners().length : []))
  await expect.poll(() => [a, b].map(holes)).toEqual([[1], [1]])
  await endAlike(a, b)
  for (const client of [a, b]) client.close()
})

test('a wall that is moved takes none along that a colleague has drawn in a block, though it lies alike there', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features, socket: false })))
  await draw(a, [0, 0, 10_000, 0])
  await step(a, (t) => {
    // The block needs some content of its own; the line in it is passed over when the walls inside
    // are read.
    const nestedEntities = [{ typeName: 'line', x1: 0, y1: 0, x2: 10, y2: 0 }]
    a.drawing.addExtract(t.newExtractByModel(a.drawing.createExtract({ name: 'Flat', nestedEntities })))
  })
  // The second client must know the block before it can draw in it.
  await b.hear()
  a.leave()
  // The commit is not awaited, because the client has left and goes on only after it has come
  // back.
  void step(a, (t) => {
    const [wall] = a.drawing.entities() as DbWall[]
    wall.translate({ x: 0, y: 1000 })
    t.updateEntity(wall)
  })
  const flat = ({ drawing }: HeadlessClient) => drawing.extracts.find(({ attrs }) => attrs.name === 'Flat') as DbExtract
  await step(b, (t) => {
    const customedProps = { start: { x: 2000, y: 0 }, end: { x: 5000, y: 0 } }
    // The coordinates lie on the old axis of the moved wall, but they belong to the block, as the
    // parent says. Moving by 1000 in y must not reach them.
    t.newEntity('wall', { customedProps, parent_id: flat(b).selId })
  })
  await a.comeBack()
  await b.hear()
  const inside = (client: HeadlessClient) =>
    flat(client)
      .entities()
      .flatMap((one) => (one.typeName === 'wall' ? [(one as DbWall).start(), (one as DbWall).end()] : []))
  const left = [
    { x: 2000, y: 0 },
    { x: 5000, y: 0 },
  ]
  expect([a, b].map(inside)).toEqual([left, left])
  for (const client of [a, b]) client.close()
})

test('a stretch takes along what a colleague has built on there meanwhile, and nothing of his far away', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const a = await openHeadless({ ...server, drawingId, features, socket: false })
  // A closed rectangle of four walls, made before the second client opens the drawing.
  await draw(a, [0, 0, 9000, 0], [9000, 0, 9000, 6000], [9000, 6000, 0, 6000], [0, 6000, 0, 0])
  const b = await openHeadless({ ...server, drawingId, features, socket: false })
  for (const client of [a, b]) client.leave()
  // Two of these walls go on from the corner at (9000, 6000), the second touching only the first.
  // The third lies far off, though its x values span 9000 too.
  void draw(a, [9000, 6000, 12_000, 6000], [12_000, 6000, 12_000, 8000], [8000, 30_000, 9500, 30_000])
  const t = b.transaction()
  for (const wall of b.drawing.entities() as DbWall[]) {
    // Only points at x = 9000 move, by 1000 to the right, which widens the rectangle and takes its
    // right side along.
    const longer = ({ x, y }: Point) => ({ x: x === 9000 ? 10_000 : x, y })
    wall.write({ start: longer(wall.start()), end: longer(wall.end()) })
    t.updateEntity(wall)
  }
  void t.commit('StretchCmd')
  await meet([a, b])
  // The rectangle's four walls come first, so what follows them are the three that the other
  // person drew.
  const ends = (b.drawing.entities() as DbWall[]).map((wall) => [wall.start(), wall.end()].map(({ x, y }) => [x, y]))
  // The two connected walls have moved by 1000 as a whole, even at x = 12000, where the stretch
  // itself changed nothing. The far one keeps its 8000 and 9500.
  expect(ends.slice(4)).toEqual([
    [
      [10_000, 6000],
      [13_000, 6000],
    ],
    [
      [13_000, 6000],
      [13_000, 8000],
    ],
    [
      [8000, 30_000],
      [9500, 30_000],
    ],
  ])
  for (const client of [a, b]) client.close()
})
