/*
 * Opens the sample architecture drawing in a headless client on a test server and checks its
 * section stairs against the application's own objects. First the stored hatches must match the
 * edges that the objects compute. Then all flights and panels are moved in one transaction, after
 * which their links must be unchanged and the rails and hatches must have followed.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbSectionPanel } from '#plugins/arch/objects/stairs/section/sectionPanel.ts'
import type { DbSectionStaircase } from '#plugins/arch/objects/stairs/section/sectionStaircase.ts'
import { StairHatchUtil } from '#plugins/arch/objects/stairs/section/stairHatch.ts'
import { layerOf } from './objects.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

const features = Object.values(
  import.meta.glob<{ default: Feature }>(
    ['/src/database/**/feature.ts', '/src/plugins/arch/shared/feature.ts', '/src/plugins/arch/objects/**/feature.ts'],
    { eager: true },
  ),
).map((module) => module.default)

let server: TestServer
let client: HeadlessClient

beforeAll(async () => {
  server = await startTestServer()
  const { body: drawings } = await server.ask(drawingEndpoints.drawings)
  const { id: drawingId = '' } = drawings.find(({ name }) => name === 'Sample architecture') ?? {}
  client = await openHeadless({ url: server.url, token: server.token, drawingId, features })
})
afterAll(async () => {
  // Either may still be undefined when beforeAll failed halfway, hence the optional calls.
  client?.close()
  await server?.close()
})

test('stairs in section are linked and filled as they would be after a step', async () => {
  const { drawing } = client
  const flights = drawing.getModelsByTypeName('sectionStaircase') as DbSectionStaircase[]
  const panels = drawing.getModelsByTypeName('sectionPanel') as DbSectionPanel[]
  const parts = [...flights, ...panels]
  const links = () => parts.map(({ customedProps }) => customedProps.connectIds)
  // Of the section stairs, only the first is drawn with fills, one for its cut flight and one for
  // its landing, so just these two are compared.
  const [first, second] = [flights[0], panels[0]]
  // Rounded and sorted as text, so outlines are equal whichever corner they start from and
  // whichever way they run.
  const corners = (edges: { x1: number; y1: number }[]) =>
    edges.map(({ x1, y1 }) => `${Math.round(x1)} ${Math.round(y1)}`).sort()
  const hatches = drawing.getModelsByTypeName('hatch').map(({ attrs }) => {
    const [[{ dataArray }]] = JSON.parse(attrs.pathGraphics)
    return (dataArray ?? []).map(({ startPoint: { x, y } }: { startPoint: { x: number; y: number } }) => ({
      x1: x,
      y1: y,
    }))
  })
  for (const part of [first, second]) {
    const [edges = []] = StairHatchUtil.getHatchEdges(part) ?? []
    expect(hatches.map(corners)).toContainEqual(corners(edges))
  }

  // Rails and hatches are where the stair has them, so they go along.
  const lineLayers = new Set(['BUILDING_STANDING_RAILING', 'BUILDING_STANDING_HANDRAILS'].map(layerOf))
  const levels = () => {
    const lines = drawing.getModelsByTypeName('line').filter(({ layer }) => lineLayers.has(layer?.name ?? ''))
    return [...lines, ...drawing.getModelsByTypeName('hatch').slice(-2)].map((one) => Math.round(one.bbox().minY))
  }
  const [before, levelsBefore] = [links(), levels()]
  // Only flights and panels are handed over here; rails and hatches are not, which is what makes
  // the check of their levels meaningful.
  const t = new BatchRequestTransaction(drawing)
  for (const part of parts) {
    part.translate({ x: 0, y: -100 })
    t.updateEntity(part)
  }
  await t.commit('test')
  expect(links()).toEqual(before)
  // Two flights with 18 posts and 2 armrest edges each make 40 lines, and 2 hatches bring it to
  // 42, so an empty list cannot pass.
  expect(levelsBefore.length).toBeGreaterThan(40)
  expect(levels()).toEqual(levelsBefore.map((level) => level - 100))
  // The stair of two flights holds 3 links and that of four holds 5, which makes 8.
  expect(before.flat().length).toBeGreaterThan(7)
})
