import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbAirDuct } from '#plugins/hvac/objects/ducts/airDuct.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

const features = Object.values(
  import.meta.glob<{ default: Feature }>(
    [
      '/src/database/**/feature.ts',
      '/src/plugins/hvac/objects/**/feature.ts',
      '/src/plugins/hvac/settings/feature.ts',
      '/src/plugins/shared/standpipe/feature.ts',
    ],
    { eager: true },
  ),
).map((module) => module.default)

let server: TestServer
let client: HeadlessClient
beforeAll(async () => {
  server = await startTestServer()
  const { body: drawings } = await server.ask(drawingEndpoints.drawings)
  const { id: drawingId } = drawings.find(({ name }) => name === 'Sample ventilation') as { id: string }
  client = await openHeadless({ url: server.url, token: server.token, drawingId, features })
})
afterAll(async () => {
  client?.close()
  await server?.close()
})

const all = <T extends DbEntity>(typeName: string) =>
  client.drawing.entities().filter((entity) => entity.typeName === typeName) as T[]
const ductAt = (x: number, y: number) =>
  all<DbAirDuct>('airDuct').find(({ start }) => start.x === x && start.y === y) as DbAirDuct
/** What lies where. */
const places = () =>
  client.drawing
    .entities()
    .map(({ selId, attrs: { position, customedProps } }) =>
      JSON.stringify([selId, position, customedProps], (_key, value) =>
        typeof value === 'number' ? Math.round(value) + 0 : value,
      ),
    )
    .sort()

async function push(duct: DbAirDuct, x: number, y: number): Promise<void> {
  const transaction = client.transaction()
  duct.translate({ x, y })
  transaction.updateEntity(duct)
  await transaction.commit('push')
}

test('everything in it holds together as if it had been drawn by hand', async () => {
  const before = places()
  const last = ductAt(18_000, 550)
  // Nothing moves but what follows from the push: the elbow, the duct before it and the vent.
  await push(last, 500, 0)
  expect(all('airDuctElbow')[0].attrs.customedProps.position).toEqual({ x: 18_500, y: 0 })
  expect(ductAt(15_000, 0).end.x).toBe(17_950)
  expect(all('vent').map(({ attrs }) => attrs.position.x)).toContain(18_500)
  await client.undo()
  expect(places()).toEqual(before)

  // The main duct takes all that lies in line with it, and its label; branches become longer or shorter.
  await push(ductAt(1200, 0), 0, 300)
  const inLine = ['fan', 'ariValve', 'customAirDuctDimension'].flatMap((type) =>
    all(type).map(({ attrs }) => attrs.position.y),
  )
  // The damper, the fan with its two soft connections, and two labels.
  expect(inLine).toEqual(Array(6).fill(300))
  expect(
    ['airDuctFourWay', 'airDuctTee', 'airDuctElbow'].map((type) => all(type)[0].attrs.customedProps.position.y),
  ).toEqual([300, 300, 300])
  expect(ductAt(6000, 950).end).toEqual({ x: 6000, y: 4500 })
  await client.undo()
  expect(places()).toEqual(before)
})
