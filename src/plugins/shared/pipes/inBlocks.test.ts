/*
 * Takes a pipe with a diameter dimension on it through a block and back, against a test server
 * rather than a fake editor. The pipe is drawn and committed, made into a block, and the block's
 * reference is moved and enlarged. An edit session then shows the contents where the reference
 * stands, the pipe is lengthened there, and saving turns the result back into the block's own
 * coordinates. The order matters: each commit has to be finished before the next step builds on
 * it.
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
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import pipes from '#plugins/wsd/objects/pipe/feature.ts'
import valves from '#plugins/wsd/objects/valve/feature.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import type { DbBaseWaterPipe } from './baseWaterPipe.ts'

/**
 * The API service is shared by whatever runs in this process, so the one that was there is kept
 * and put back at the end.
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

const features = [core, line, hatch, multiText, block, symbol, pipes, valves]
const isPipe = (entity: DbEntity): entity is DbBaseWaterPipe => entity.typeName === 'waterPipe'
/**
 * Each pipe becomes one string: its start, its end, then whatever devices it finds on itself. A
 * dimension that lost its pipe would be absent from it.
 */
const shown = (entities: readonly DbEntity[]) =>
  entities.filter(isPipe).map((pipe) => {
    const places = [pipe.start, pipe.end, ...pipe.getDevices().map(({ position }) => position)]
    return places.map(({ x, y }) => `${Math.round(x) + 0} ${Math.round(y) + 0}`).join(' – ')
  })

test('in a block that is edited where it stands, moved and larger, a pipe keeps what sits on it, and its place', async () => {
  const { id: drawingId } = await server.newDrawing()
  const { drawing, transaction, close } = await openHeadless({
    url: server.url,
    token: server.token,
    drawingId,
    features,
  })
  const drawn = transaction()
  const ends = { startPoint: { x: 0, y: 0 }, endPoint: { x: 1000, y: 0 }, startWidth: 0, endWidth: 0 }
  drawn.newEntity('waterPipe', { customedProps: { type: '给水', pipeItem: { type: 'line', ...ends } } })
  drawn.newEntity('pipeDiameterDimension', { position: { x: 500, y: 0 } })
  await drawn.commit('pipe')
  const made = transaction()
  const block = { blockName: 'Net', basePoint: { x: 0, y: 0 }, entities: drawing.entities() }
  const { extract, blockReference } = createDbExtractInTransaction(made, block, drawing)
  const reference = blockReference as DbBlockReference
  // Set before the commit, so the block is first stored with its reference already moved by 5000
  // and twice as large.
  reference.replaceAttrs({ ...reference.attrs, position: { x: 5000, y: 0 }, sx: 2, sy: 2 })
  await made.commit('block')

  const session = new BlockEditSession(drawing)
  await session.start({ reference })
  // Block coordinates are doubled and moved by 5000: the end at 1000 shows at 7000 and the
  // dimension at 500 shows at 6000.
  expect(shown(drawing.entities())).toEqual(['5000 0 – 7000 0 – 6000 0'])
  const change = transaction()
  const [pipe] = drawing.entities().filter(isPipe)
  pipe.end = { x: 9000, y: 0 }
  change.updateEntity(pipe)
  await change.commit('longer')
  await session.save()
  // Going back, 5000 is taken off and the rest halved: the new end at 9000 becomes 2000. The
  // dimension, still at 6000, becomes 500, so it kept its place although the pipe grew.
  expect(shown((extract as DbExtract).entities())).toEqual(['0 0 – 2000 0 – 500 0'])
  close()
})
