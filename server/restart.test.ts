/*
 * Checks that whatever the server has answered survives its sudden end, and that a data folder
 * serves one server at a time. The server is started with `process: true`, since the first test
 * kills and restarts it three times.
 */
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import { createServer } from '#server/app.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer({ process: true })
}, 60_000)
afterAll(() => server.close())

test('a server that is killed right after its answers has lost nothing', async () => {
  const drawing = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
  const [id] = drawing.objects
  const taken = new Set<number>()
  for (const x1 of [10, 20, 30]) {
    // The set collects the numbers of all rounds, so a restart that hands out an index for the
    // second time is noticed.
    const { body: indexes } = await server.ask(batchEndpoints.nextIds, { body: { drawingId: drawing.id, num: 5 } })
    const items = [{ action: 'update' as const, type: TypeEnum.line, payload: { id, x1 } }]
    const headers = { 'batch-id': `batch ${x1}` }
    const { body: answer } = await server.commit(drawing.id, items, { headers })
    // Nothing may come between the answer and the kill, or a late write would have time to finish.
    await server.kill()
    await server.restart()

    for (const index of indexes?.result ?? []) {
      expect(taken).not.toContain(index)
      taken.add(index)
    }
    const { body } = await server.ask(drawingEndpoints.loadDrawing, { path: { id: drawing.id } })
    expect(String(body)).toContain(JSON.stringify({ id, x1 }))
    // The page may not have seen the answer and sends the batch again.
    expect((await server.commit(drawing.id, items, { headers })).body).toEqual(answer)
  }
})

test('two servers never work in one folder', async () => {
  // Port 0 lets the system choose a free port, so the refusal comes from the folder and not from a
  // port in use.
  await expect(createServer({ dataDir: server.dataDir, port: 0 })).rejects.toThrow('already using')
})
