/*
 * Opens drawings of a test server without a screen and moves their entities that are flagged
 * isAlikeOnLayers through the layers of the drawing. What an entity builds on its own layer is
 * compared with what it builds on each other one, and the types that differ are collected. The
 * server is shared by the file and has to be up before the test asks for the drawings.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Feature, placeFeatures } from '#common/feature.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

const features = placeFeatures(
  import.meta.glob<{ default: Feature }>(
    ['../common/words/feature.ts', '../{database,editor,commands,ui,plugins,pages/editor}/**/feature.ts'],
    { eager: true },
  ),
)

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

type Builder = DbEntity & { isAlikeOnLayers?: boolean; getTemplateEntitiesAttributes(): unknown }

test('what keeps its content on another layer would build the same there', async () => {
  const { body } = await server.ask(drawingEndpoints.drawings)
  const seen = new Set<string>()
  const differing = new Set<string>()
  for (const { id, name } of body) {
    if (!/house|structure|ventilation|water|electrical/.test(name)) continue
    const client = await openHeadless({ ...server, drawingId: id, features, socket: false })
    const { layers } = client.drawing
    for (const entity of client.drawing.entities() as Builder[]) {
      if (!entity.isAlikeOnLayers) continue
      seen.add(entity.typeName)
      const before = entity.attrs
      const built = JSON.stringify(entity.getTemplateEntitiesAttributes())
      for (const { selId } of layers) {
        // Starts from the attributes saved above, so nothing but layerId changes from one try to
        // the next.
        entity.replaceAttrs({ ...before, layerId: selId })
        if (JSON.stringify(entity.getTemplateEntitiesAttributes()) !== built) differing.add(entity.typeName)
      }
      entity.replaceAttrs(before)
    }
    client.close()
  }
  expect([...differing]).toEqual([])
  // Without this list the test would also pass if no flagged entity was met and nothing was
  // compared.
  expect([...seen].sort()).toEqual(['axisDimension', 'beam', 'pillar', 'room', 'wall', 'waterPipe'])
})
