/*
 * Runs several headless clients against one test server to check that a label put on a pipe
 * vanishes for everybody when a colleague erases that pipe at the same time. Each client gets a
 * switch that holds back its commits, its requests for batches and the batches it receives. The
 * test runs twice, so that each of the two steps is once the late one.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { deferred } from '#database/commit/records/deferred.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import pipes from '#plugins/wsd/objects/pipe/feature.ts'
import valves from '#plugins/wsd/objects/valve/feature.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const features = [core, line, hatch, multiText, block, symbol, pipes, valves]
const p = (x: number, y: number): Point => ({ x, y })

/** Until the answer is called nothing of his leaves. */
async function enter(drawingId: string) {
  // Undefined while the client is connected, so that awaiting it goes straight on; a pending
  // promise while it is cut off.
  let online: Promise<void> | undefined
  const client = await openHeadless({
    ...{ url: server.url, token: server.token, drawingId, features },
    wrap: (inner) => ({
      ...inner,
      commit: async (request) => {
        await online
        return inner.commit(request)
      },
      batchesAfter: async (...about) => {
        await online
        return inner.batchesAfter(...about)
      },
    }),
  })
  // Bound because the method is taken off its object and replaced there by one that waits.
  const receive = client.queue.receive.bind(client.queue)
  client.queue.receive = async (batch) => {
    await online
    return receive(batch)
  }
  const cutOff = () => {
    const { promise, resolve } = deferred<void>()
    online = promise
    return () => {
      // Cleared before the promise is resolved, so that new calls no longer wait while the held
      // ones go on.
      online = undefined
      resolve()
    }
  }
  return { ...client, cutOff }
}

/**
 * The pipe runs from 0 to 1000 at height `y`; `put` sets its label in the middle, at 500.
 */
const lay = ({ transaction }: HeadlessClient, y: number) => {
  const step = transaction()
  const pipeItem = { type: 'line', startPoint: p(0, y), endPoint: p(1000, y), startWidth: 0, endWidth: 0 }
  step.newEntity('waterPipe', { customedProps: { type: '给水', pipeItem } })
  return step.commit('pipe')
}
/** As the command does it, which says of which pipe the label tells. */
const put = ({ transaction, drawing }: HeadlessClient, y: number) => {
  const step = transaction()
  const pipeId = drawing.entities()[0].selId
  step.newEntity('pipeDiameterDimension', { position: p(500, y), customedProps: { pipeId } })
  return step.commit('label')
}
const erase = ({ transaction }: HeadlessClient, pipe: DbEntity) => {
  const step = transaction()
  step.destroyEntity(pipe)
  return step.commit('erase')
}
const kinds = ({ drawing }: HeadlessClient) => drawing.entities().map(({ typeName }) => typeName)

test.each(['who puts it', 'who erases the pipe'])(
  'what is put on a pipe that a colleague erases at the same time goes with it: cut off is %s',
  async (who) => {
    const { id } = await server.newDrawing()
    const [a, b] = [await enter(id), await enter(id)]
    await lay(a, 0)
    await expect.poll(() => kinds(b)).toEqual(['waterPipe'])
    const back = (who === 'who puts it' ? a : b).cutOff()
    const done = [put(a, 0), erase(b, b.drawing.entities()[0])]
    // Only the step of the connected client can finish now. Waiting for the other one here would
    // never end, since `back` is called afterwards.
    await done[who === 'who puts it' ? 1 : 0]
    back()
    await Promise.all(done)
    for (const person of [a, b]) await expect.poll(() => kinds(person)).toEqual([])
    // A client that enters afresh shows what the server has stored, not what the two windows have
    // put right for themselves.
    const later = await enter(id)
    expect(kinds(later)).toEqual([])
    // It was no step of anybody.
    await b.undo()
    // The last step of `b` was the erasing, so undoing it must bring the pipe back; the removal of
    // the label must not have taken its place.
    for (const person of [a, b]) await expect.poll(() => kinds(person)).toContain('waterPipe')
    for (const person of [a, b, later]) person.close()
  },
)
