/*
 * Checks against a test server that a duct pushed during a block editing session takes its elbow
 * and the next duct along, and that the saved block definition shows it. The test draws two ducts
 * and an elbow, turns them into a block, opens it, moves the upright duct in a commit of its own
 * and saves. It runs twice, with everything opened and with that one duct alone.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { BlockEditSession } from '#commands/block/editing/blockEditSession.ts'
import { apiServiceShape, RestfulApiService } from '#database/api/apiService.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbAirDuct } from '#plugins/hvac/objects/ducts/airDuct.ts'
import ducts from '#plugins/hvac/objects/ducts/feature.ts'
import fittings from '#plugins/hvac/objects/fittings/feature.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

/**
 * The service is a shared global, so the former one is kept here and put back in `afterAll`.
 */
const before = apiServiceShape.service
let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
  apiServiceShape.service = new RestfulApiService({ gateway: server.url, token: () => server.token })
})
afterAll(async () => {
  apiServiceShape.service = before
  await server.close()
})

const features = [core, line, polyline, block, ducts, fittings]
const p = (x: number, y: number): Point => ({ x, y })
const runs = (entities: readonly DbEntity[]) => entities.filter((one): one is DbAirDuct => one.typeName === 'airDuct')
/**
 * Adding 0 turns a rounded -0 into 0, which `toEqual` would otherwise tell apart.
 */
const shown = (entities: readonly DbEntity[]) =>
  runs(entities).map(({ start, end }) => [start.x, start.y, end.x, end.y].map((value) => Math.round(value) + 0))

test.each([
  { opened: 'all', isOpen: () => true },
  { opened: 'that duct alone', isOpen: (one: DbEntity) => runs([one]).some(({ start }) => start.x === 3000) },
])('a duct that is pushed aside in a block takes its elbow along; opened is $opened', async ({ isOpen }) => {
  const { id: drawingId } = await server.newDrawing()
  const { drawing, transaction, close } = await openHeadless({ ...server, drawingId, features })
  const drawn = transaction()
  drawn.newEntity('airDuct', { customedProps: { start: p(0, 0), end: p(2550, 0), width: 400 } })
  drawn.newEntity('airDuct', { customedProps: { start: p(3000, 450), end: p(3000, 3000), width: 400 } })
  const endPoints = [p(2550, 0), p(3000, 450)].map((point) => ({ point, width: 400 }))
  drawn.newEntity('airDuctElbow', { customedProps: { position: p(3000, 0), endPoints } })
  await drawn.commit('lay')
  const made = transaction()
  const { extract, blockReference } = createDbExtractInTransaction(
    made,
    { blockName: 'Net', basePoint: p(0, 0), entities: drawing.entities() },
    drawing,
  )
  await made.commit('block')

  const session = new BlockEditSession(drawing)
  // Ids come from the block definition, not from the drawing. In the second case the set holds one
  // id, that of the duct starting at x = 3000.
  const only = new Set(
    (extract as DbExtract)
      .entities()
      .filter(isOpen)
      .map(({ selId }) => selId),
  )
  await session.start({ reference: blockReference as DbBlockReference, only })
  const change = transaction()
  const upright = runs(drawing.entities()).find(({ start }) => start.x === 3000) as DbAirDuct
  upright.translate(p(1000, 0))
  change.updateEntity(upright)
  await change.commit('push')
  await session.save()
  // The corner moves from x = 3000 to 4000, so the lying duct grows from 2550 to 3550. This is
  // expected even when that duct was not among the opened ones, and it is read from the definition
  // after saving.
  expect(shown((extract as DbExtract).entities())).toEqual([
    [0, 0, 3550, 0],
    [4000, 450, 4000, 3000],
  ])
  close()
})
