/*
 * Runs six commands for stairs and dimensions against a test server and checks that nothing they
 * place outlives its erasure. The cases share the server and the silenced notifier, but each works
 * in a drawing of its own. One person places, changes and erases the mark, and a second one then
 * opens the same drawing, so that what the server still hands out is counted too.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import type { Point } from '#geometry/base/types.ts'
import { startTestServer, type TestServer } from '../server.ts'
import { Draughtsman } from './draughtsman.ts'

let server: TestServer
let restore: () => void
beforeAll(async () => {
  restore = setNotifier({ tell: () => undefined, ask: async () => undefined })
  server = await startTestServer()
})
afterAll(async () => {
  restore()
  await server.close()
})

const at = (x: number, y: number): Point => ({ x, y })

/** Blocks that are seen nowhere would stay in the stored drawing for good. */
test.each([
  { command: 'doubleRunStair', inputs: [at(0, 0)] },
  { command: 'elevationDimension', inputs: [at(0, 0), at(500, 500)] },
  { command: 'cutIndexDimension', inputs: [at(0, 0), at(3000, 0), at(1500, 500), 'Enter' as const] },
  { command: 'graphDimension', inputs: [at(0, 0)] },
  { command: 'arrowDimension', inputs: [at(0, 0), at(2000, 0), 'Enter' as const] },
  { command: 'positionDimension', inputs: [at(0, 0), at(1000, 1000)] },
])('$command: placed, moved, copied, the copy undone, and erased, it leaves nothing', async ({ command, inputs }) => {
  const { id } = await server.newDrawing()
  const person = await Draughtsman.open(server, id)
  await person.click(command, {}, ...inputs)
  const [mark] = person.entities()
  expect(mark).toBeDefined()
  await person.move([mark], at(100, 200))
  await person.use('clone', [mark], '#0,0', '#9000,0', '')
  // Proves that the copy came about, as otherwise the undo below would have something else to take
  // back.
  expect(person.entities().length).toBeGreaterThan(1)
  await person.replay('undo', 1)
  await person.use('destroy', person.entities())
  // Nothing is counted, and nobody else opens the drawing, before the queue has run empty.
  await person.client.queue.whenEmpty()
  const blocks = person.drawing.extracts.filter((one) => !one.isDestroyed())
  person.close()
  const other = await Draughtsman.open(server, id)
  expect([blocks.length, other.entities().length, other.drawing.extracts.length]).toEqual([0, 0, 0])
  other.close()
})
