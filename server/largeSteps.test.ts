/*
 * Runs steps of some 5,000 changes against a real test server and checks that each is there as a
 * whole or not at all. `someLines` makes a fresh drawing for each test, and `largeStep` builds a
 * step that updates, destroys, moves and creates in it. The tests then let the step fail at its
 * end, watch it from outside, repeat it and kill the server during it. They share one server,
 * which the last test kills and starts again.
 */
import { setTimeout as wait } from 'node:timers/promises'
import Database from 'better-sqlite3'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { MATRIX_PATCH_CODE, TypeEnum } from '#common/objectTypes.ts'
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { BatchItem, DrawingBatch, SocketReady } from '#common/protocol/records.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer({ process: true })
}, 60_000)
afterAll(() => server.close())

const type = TypeEnum.line
const COUNT = 5000

/** Several lines, one of which was moved since it was drawn. */
async function someLines() {
  // The third part of an object's id, between colons, is the index by which a move names it.
  const { id, objects } = await server.newDrawing(
    Array.from({ length: 5 }, () => ({ typeName: 'line' as const, x1: 0, y1: 0, x2: 1, y2: 1 })),
  )
  await server.commit(id, [move(id, [Number(objects[0].split(':')[2])])])
  return { id, objects }
}

const move = (id: string, indexes: number[]): BatchItem => ({
  action: 'update',
  type: MATRIX_PATCH_CODE,
  payload: { id, offset: [5, 0], moved: { [type]: indexes } },
})

/** Changes what is there in each way, and adds a few thousand lines. */
const largeStep = (id: string, [first, second, third, ...others]: string[], start = 1000): BatchItem[] => [
  { action: 'update', type, payload: { id: first, x1: 7 } },
  { action: 'destroy', type, payload: second },
  move(
    id,
    [first, third, ...others].map((one) => Number(one.split(':')[2])),
  ),
  ...Array.from({ length: COUNT }, (_, i): BatchItem => {
    // Indexes from 1000 on can't meet those of the five first lines. The texts alone make
    // 2,500,000 signs, more than twice `MOST_SIGNS`, so the step is too much for one slice. The
    // key `text` also serves the tests as a mark to count new lines by.
    const payload = { id: buildId(type, id, start + i), parent_id: id, x1: i, text: 'x'.repeat(500) }
    return { action: 'create', type, payload }
  }),
]

const load = async (id: string) => String((await server.ask(drawingEndpoints.loadDrawing, { path: { id } })).body)

test('a large step that is refused at its end has changed nothing', async () => {
  const { id, objects } = await someLines()
  const before = await load(id)
  // New lines end at index 5999, so this one is never found. It stands last, so that everything
  // before it is already worked through when the refusal comes.
  const unknown: BatchItem = { action: 'update', type, payload: { id: buildId(type, id, 999_999), x1: 1 } }
  expect((await server.commit(id, [...largeStep(id, objects), unknown])).status).toBe(422)
  expect(await load(id)).toBe(before)
  // The same ids are created once more, which would fail if the refused step had left any of them.
  expect((await server.commit(id, largeStep(id, objects))).status).toBe(200)
  expect((await load(id)).split('\n').filter((line) => line.includes('"text"'))).toHaveLength(COUNT)
})

test('meanwhile nobody sees or changes a half of it', async () => {
  const { id, objects } = await someLines()
  let isStored = false
  // Not awaited here, so that the loop below can load and change the drawing while the step is
  // being stored.
  const storing = server.commit(id, largeStep(id, objects)).then(({ status }) => {
    isStored = true
    return status
  })
  const counts = new Set<number>()
  while (!isStored) {
    const [text, { status }] = await Promise.all([
      load(id),
      server.commit(id, [{ action: 'update', type, payload: { id: objects[3], x1: 3 } }]),
    ])
    expect(status).toBe(200)
    // Splitting by the mark gives one part more than there are lines with it, hence the 1 taken
    // off.
    counts.add(text.split('"text"').length - 1)
  }
  expect(await storing).toBe(200)
  for (const count of counts) expect([0, COUNT]).toContain(count)
})

test('others hear of it as a whole and in its place, also when they were away', async () => {
  const { id, objects } = await someLines()
  const page = await server.join(id)
  const { revision } = (await page.next()) as SocketReady
  // Both commits of the large step carry this id. The second must get the answer of the first
  // instead of being carried out again.
  const headers = { 'batch-id': 'long' }
  const { body: answer } = await server.commit(id, largeStep(id, objects), { headers })
  await server.commit(id, [{ action: 'update', type, payload: { id: objects[3], x1: 3 } }])
  const heard = [await page.next(), await page.next()] as DrawingBatch[]
  // The 3 are the update, the destruction and the move that precede the new lines.
  expect(heard.map((batch) => [batch.revision, batch.content.length])).toEqual([
    [revision + 1, COUNT + 3],
    [revision + 2, 1],
  ])
  const { body } = await server.ask(batchEndpoints.batchesAfter, { path: { id }, query: { after: revision } })
  expect(body).toEqual(heard)
  expect((await server.commit(id, largeStep(id, objects), { headers })).body).toEqual(answer)
  page.socket.terminate()
})

test('when the server is killed in the midst of it, nothing of it is there', async () => {
  const { id, objects } = await someLines()
  const before = await load(id)
  const db = new Database(`${server.dataDir}/drawings.db`, { readonly: true })
  // The join has no condition, so it counts something only while both tables have rows: the
  // drawing is marked, and at least one slice with changes is committed. The mark alone would be
  // too early, as it is set before the first slice.
  const written = db.prepare<[], number>('SELECT count(*) FROM half_written JOIN before_step').pluck()
  // Both outcomes are handled at once, so the request that breaks off with the server is no
  // unhandled rejection while the test still waits for other things.
  const lost = server.commit(id, largeStep(id, objects)).then(
    () => false,
    () => true,
  )
  while (!written.get()) await wait(1)
  await server.kill()
  db.close()
  expect(await lost).toBe(true)
  await server.restart()
  expect(await load(id)).toBe(before)
  // Shows that the drawing is open to changes again and that none of the new ids was left behind.
  expect((await server.commit(id, largeStep(id, objects))).status).toBe(200)
})
