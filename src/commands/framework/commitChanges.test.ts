/*
 * Checks that a step on many objects, which takes several turns of the page, counts as a whole for
 * whoever comes in between. `begun` opens two clients on one drawing and stops while the first is
 * still recolouring. A case then acts in that gap, and `settled` waits until both clients have the
 * same revision before colours and contents are compared. The last two tests cover a page that
 * closes meanwhile and a change that throws.
 */
import { isAboutSteps } from '#common/objectTypes.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type KeyValueStore, memoryStore } from '#common/page/storage.ts'
import { nextTurn } from '#common/slices.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { contentOf, type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { commitEach } from './commitChanges.ts'
import type { ViewHost } from './host.ts'

/**
 * Has to stay above the 1000 up to which `commitEach` works in one go; otherwise the step would be
 * over before anything could come between.
 */
const COUNT = 1200
const line = { typeName: 'line', x1: 0, y1: 0, x2: 10, y2: 0, color: '1' } as const

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const recolor = ({ drawing }: HeadlessClient, lines: readonly DbEntity[], color: string) =>
  commitEach({ drawing, view: { rerender: () => undefined } as ViewHost }, 'recolor', lines, (one, transaction) => {
    // Only the line with x2 of -1 in the last test gets here; it makes the step fail from inside.
    if (one.attrs.x2 < 0) throw new Error('This line has no colour')
    one.replaceAttrs({ ...one.attrs, color })
    transaction.updateEntity(one)
  })
const colors = ({ drawing }: HeadlessClient) => [...new Set(drawing.entities().map(({ attrs }) => attrs.color))]

async function settled(...clients: HeadlessClient[]): Promise<void> {
  const isSame = () => new Set(clients.map(({ drawing }) => drawing.revision)).size === 1
  for (const { queue } of clients) await queue.whenEmpty()
  // Empty queues only mean that the own changes were answered; those of the other client may still
  // be on their way. This gives up silently after 500 waits of 10 ms, about five seconds, and
  // leaves the failure to the expectations that follow.
  for (let i = 0; i < 500 && !isSame(); i++) await new Promise((resolve) => setTimeout(resolve, 10))
}

/** A step in the middle of its work. */
async function begun(store?: KeyValueStore) {
  const { id } = await server.newDrawing(Array.from({ length: COUNT }, () => line))
  const enter = (own?: KeyValueStore) =>
    openHeadless({ url: server.url, token: server.token, drawingId: id, store: own })
  const [a, b] = [await enter(store), await enter()]
  // Each look at the clock ends a slice.
  let time = 0
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (time += 100))
  const done = recolor(a, a.drawing.entities(), '2')
  for (let i = 0; i < 20; i++) await nextTurn()
  // From here on slices have their usual length again, so the rest of the step is not cut up at
  // every look.
  clock.mockRestore()
  expect(a.drawing.longSteps.isBusy).toBe(true)
  expect(a.queue.isEmpty).toBe(false)
  return { a, b, done }
}

test.each<[string, (a: HeadlessClient, b: HeadlessClient) => unknown, string[]]>([
  ['whoever waits', () => undefined, ['2']],
  [
    'an own step on one of its objects',
    (a) => {
      const transaction = a.transaction()
      // Opening the transaction has already brought the long step to its end, without an await: no
      // line still has colour 1.
      expect(colors(a)).toEqual(['2'])
      const [one] = a.drawing.entities()
      one.replaceAttrs({ ...one.attrs, color: '3' })
      transaction.updateEntity(one)
      return transaction.commit('one')
    },
    ['3', '2'],
  ],
  [
    'a colleague',
    async (a, b) => {
      // Notes the colours at the moment of each update, since a state that is half done would be
      // gone again by the end.
      const seen = vi.fn(() => colors(a))
      a.drawing.events.onUpdateEntity.addEventListener(seen)
      const [one] = b.drawing.entities()
      const transaction = b.transaction()
      // Another attribute than the colour, so that both changes can be found afterwards on the
      // same line.
      one.replaceAttrs({ ...one.attrs, y2: 20 })
      transaction.updateEntity(one)
      await transaction.commit('one')
      await settled(a, b)
      expect(a.drawing.entities()[0].attrs.y2).toBe(20)
      for (const { value } of seen.mock.results) expect(value).toEqual(['2'])
    },
    ['2'],
  ],
  ['an undo', (a) => a.undo(), ['1']],
])('a step on many objects is never seen half done by %s', async (_, between, expected) => {
  const { a, b, done } = await begun()
  // `done` is awaited only after this, because the case has to act while the step is unfinished.
  await between(a, b)
  await done
  await settled(a, b)
  expect(colors(a)).toEqual(expected)
  expect(contentOf(b.drawing)).toEqual(contentOf(a.drawing))
  for (const client of [a, b]) client.close()
})

test('a page that closes leaves the whole of a step that it was still making', async () => {
  const store = memoryStore()
  const { a, b } = await begun(store)
  a.close()
  await nextTurn()
  const [key] = await store.keys()
  const { items } = (await store.get<{ items: string }>(key)) ?? {}
  // Entries about steps are stored among the changes; without them one entry for each of the 1200
  // lines has to remain.
  const changes = JSON.parse(items ?? '[]').filter(({ type }: { type: number }) => !isAboutSteps(type))
  expect(changes).toHaveLength(COUNT)
  b.close()
})

test('a step on many objects that fails leaves them as they were', async () => {
  // The failing line is appended after 1200 good ones, so that there are colours to put back when
  // it throws.
  const { id } = await server.newDrawing([...Array.from({ length: COUNT }, () => line), { ...line, x2: -1 }])
  const client = await openHeadless({ url: server.url, token: server.token, drawingId: id })
  await expect(recolor(client, client.drawing.entities(), '2')).rejects.toThrow()
  expect(colors(client)).toEqual(['1'])
  client.close()
})
