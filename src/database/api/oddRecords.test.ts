/*
 * Checks that damaged stored data does not keep a drawing from opening. One test server serves the
 * whole run: a drawing is filled with one sound line and many malformed layouts and groups, then
 * its own font path is spoilt in turn and a fresh headless client opens it each time.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import layout from '#database/entities/layout/feature.ts'
import line from '#database/entities/line/feature.ts'
import text from '#database/entities/text/feature.ts'
import { DbFontStore } from '#database/entities/text/fontStore.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

/**
 * Neither a list of records nor, but for 'x', a text: `{ length: 2 }` passes a mere length check,
 * and the last list mixes null, a number and a numeric id.
 */
const odd = [5, 'x', { a: 1 }, { length: 2 }, [null, 5, { id: 7 }], true]

test('a drawing opens whatever stands where lists and texts should be, and all else in it is there', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'log').mockReturnValue()
  const { id, objects } = await server.newDrawing([
    { typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 },
    ...odd.flatMap((value) => [
      { typeName: 'layout' as const, name: 'A', nestedEntities: value },
      { typeName: 'layout' as const, name: 'B', viewports: value, lines: value },
      { typeName: 'group' as const, name: 'C', ids: value },
    ]),
  ])
  for (const fontPath of odd) {
    const change = { action: 'update' as const, type: TypeEnum.drawing, payload: { id, fontPath } }
    expect((await server.commit(id, [change])).status).toBe(200)
    const { url, token } = server
    const features = [core, layout, line, text]
    const client = await openHeadless({ url, token, drawingId: id, socket: false, features })
    // There is no `expect` here: the assignment passes by not throwing.
    new DbFontStore().fontPath = client.drawing.attrs.fontPath
    expect(client.drawing.entities().map((entity) => entity.id)).toEqual([objects[0]])
    client.close()
  }
})
