/*
 * Checks with headless clients on a real test server that commits, undo and redo reach the server
 * and every other client on the same drawing. One server lasts for the whole run, while each test
 * gets a drawing of its own and its clients are closed after it. Changes arrive at the other
 * client at some later time, so comparisons between clients poll instead of looking once.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { contentOf, type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
const open: HeadlessClient[] = []

beforeAll(async () => {
  server = await startTestServer()
})
afterEach(() => {
  // Emptying the list while reading it keeps the next test from closing these clients again.
  for (const client of open.splice(0)) client.close()
})
afterAll(() => server.close())

async function client(drawingId: string, options: Partial<Parameters<typeof openHeadless>[0]> = {}) {
  const made = await openHeadless({ url: server.url, token: server.token, drawingId, ...options })
  open.push(made)
  return made
}

async function until(condition: () => boolean): Promise<void> {
  // Gives up after 500 waits of 10 ms, about five seconds; the check below then fails.
  for (let i = 0; i < 500 && !condition(); i++) await new Promise((resolve) => setTimeout(resolve, 10))
  expect(condition()).toBe(true)
}

test('what one client commits, undoes and redoes is on the server and at the other', async () => {
  const { id } = await server.newDrawing()
  const [a, b] = [await client(id), await client(id)]
  const same = () =>
    until(() => JSON.stringify([...contentOf(a.drawing)]) === JSON.stringify([...contentOf(b.drawing)]))

  const line = await a.line(0, 0, 10, 0)
  expect(line.id).toMatch(/^4:/)
  await same()
  expect(b.drawing.entities()).toHaveLength(1)
  // The box spans x 4 to 5, so it holds neither end of the line.
  expect(b.drawing.searchEntities({ minX: 4, minY: -1, maxX: 5, maxY: 1 })).toHaveLength(1)

  line.translate({ x: 0, y: 5 })
  const move = a.transaction()
  move.updateEntity(line)
  await move.commit('move')
  await same()
  expect(b.drawing.entities()[0].attrs).toMatchObject({ y1: 5, y2: 5 })

  const erase = a.transaction()
  erase.destroyEntity(line)
  await erase.commit('erase')
  expect(a.drawing.entities()).toHaveLength(0)
  await same()

  await a.undo()
  expect(a.drawing.entities()[0].attrs).toMatchObject({ id: line.id, y1: 5 })
  await a.undo()
  expect(a.drawing.entities()[0].attrs).toMatchObject({ id: line.id, y1: 0 })
  await a.undo()
  expect(a.drawing.entities()).toHaveLength(0)
  // Two of three undone steps return: the line is drawn and moved to y 5, but not erased.
  await a.redo()
  await a.redo()
  await same()
  // A client that joins only now has nothing but what the server kept.
  expect(contentOf((await client(id)).drawing)).toEqual(contentOf(a.drawing))
})
