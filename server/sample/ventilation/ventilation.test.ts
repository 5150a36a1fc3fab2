/*
 * Opens the sample drawing on a test server through a client without a screen and checks that
 * moving a main duct takes its fittings along and adapts a branch. Server and client are started
 * once and shared. The test undoes its change and checks that too, so the drawing ends as it
 * began.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbAirDuct } from '#plugins/hvac/objects/ducts/airDuct.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

/**
 * `eager` gives the loaded modules themselves rather than functions that load them, so `default`
 * can be read at once.
 */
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
  // Either may be unset if `beforeAll` failed halfway. The client goes first, while its server
  // still runs.
  client?.close()
  await server?.close()
})

const all = <T extends DbEntity>(typeName: string) =>
  client.drawing.entities().filter((entity) => entity.typeName === typeName) as T[]
const heights = (typeName: string) => all(typeName).map(({ attrs }) => attrs.customedProps.position.y)

test('the main duct takes all that lies in line with it, and branches become longer or shorter', async () => {
  const isMain = ({ start, end }: DbAirDuct) => start.y === end.y && Math.max(start.x, end.x) < 5000
  const [main] = all<DbAirDuct>('airDuct').filter(isMain)
  // Picked by its coordinates, so a change of the sample's layout can break this line.
  const branch = all<DbAirDuct>('airDuct').find(({ start, end }) => start.x === 5900 && end.y > 4000) as DbAirDuct
  // Has to be read before `translate`, which changes `main` itself.
  const [from, before] = [main.start.y, branch.axis.getLength()]
  const transaction = client.transaction()
  main.translate({ x: 0, y: 100 })
  transaction.updateEntity(main)
  await transaction.commit('push')
  expect([...heights('airDuctTee'), ...heights('airDuctFourWay')]).toEqual(Array(3).fill(from + 100))
  expect(branch.axis.getLength()).toBeCloseTo(before + 100, 6)
  await client.undo()
  expect([main.start.y, branch.axis.getLength()]).toEqual([from, before])
})
