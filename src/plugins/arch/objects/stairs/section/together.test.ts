/*
 * Runs two headless clients against one test server and lets them change neighbouring flights of a
 * stair at the same moment. Each client has its own drawing and its own entity objects, matched by
 * id. The test passes when both drawings hold the same props and boxes, so it has to wait for the
 * clients to catch up before it looks at either.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import type { DbSectionPanel } from './sectionPanel.ts'
import { StairDirection, StairType } from './sectionProps.ts'
import type { DbSectionStaircase } from './sectionStaircase.ts'

const features = Object.values(
  import.meta.glob<{ default: Feature }>(
    ['/src/database/**/feature.ts', '/src/plugins/arch/shared/feature.ts', './feature.ts'],
    { eager: true },
  ),
).map((module) => module.default)

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
// The server is undefined if it failed to start, and closing must not hide that error.
afterAll(() => server?.close())

async function together(...clients: HeadlessClient[]): Promise<void> {
  // The queues are emptied first, so the highest revision read next includes what the clients had
  // waiting to be sent.
  for (const { queue } of clients) await queue.whenEmpty()
  const revision = Math.max(...clients.map(({ drawing }) => drawing.revision))
  await expect.poll(() => clients.map(({ drawing }) => drawing.revision)).toEqual(clients.map(() => revision))
}

test('two people change two flights of a stair at once, and it stays joined in both windows', async () => {
  const { id: drawingId } = await server.newDrawing()
  const open = () => openHeadless({ url: server.url, token: server.token, drawingId, features })
  const anna = await open()
  const t = anna.transaction()
  const seen = { stairsType: StairType.VISIBLE_STAIRS, direction: StairDirection.LEFT_HIGH_AND_RIGHT_LOW }
  const flight = (customedProps: object) => t.newEntity<DbSectionStaircase>('sectionStaircase', { customedProps })
  const [first, second] = [flight({ position: { x: 0, y: 0 } }), flight({ ...seen, position: { x: 2430, y: 1500 } })]
  const panel = t.newEntity<DbSectionPanel>('sectionPanel', { customedProps: { position: { x: -1200, y: 3000 } } })
  await t.commit('stair')
  // The second client opens the drawing only after the stair is stored, and both must be at the
  // same revision before his parts are looked up.
  const ben = await open()
  await together(anna, ben)

  const parts = [first, second, panel]
  const his = parts.map(({ id }) => ben.drawing.getObject(id) as DbEntity)
  const change = (client: HeadlessClient, entity: DbEntity, key: string, value: number) => {
    const step = client.transaction()
    entity.setProperty(key, value)
    step.updateEntity(entity)
    return step.commit('change')
  }
  // Neither waits for the other: one makes the lower flight higher, the other makes the upper one
  // longer.
  await Promise.all([change(anna, first, 'stepHeight', 160), change(ben, his[1], 'stepWidth', 300)])
  await together(anna, ben)
  // The result needs both changes. The lower flight now ends at 1600 and the upper one climbs 1500
  // more, to 3100. Nine treads of 300 run 2700 to the left from 2430, and the landing lies 1200
  // beyond.
  await expect.poll(() => panel.customedProps.position).toEqual({ x: 2430 - 2700 - 1200, y: 1600 + 1500 })
  // The landing was checked in one window only, so the other has to catch up before the two are
  // compared.
  await together(anna, ben)
  const seenBy = (all: DbEntity[]) => all.map((part) => [part.attrs.customedProps, part.bbox()])
  expect(seenBy(his)).toEqual(seenBy(parts))
  for (const client of [anna, ben]) client.close()
})
