/*
 * Checks the sample as a client receives it, not the functions that draw it. A test server and a
 * headless client are started once, and the tests share the opened drawing and only read from it.
 * They compare entities found by layer with each other and with figures worked out by hand from
 * the wall positions.
 */
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import type { DbTable } from '#database/entities/table/table.ts'
import { transform } from '#geometry/base/vec.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

const features = Object.values(
  import.meta.glob<{ default: Feature }>('/src/database/**/feature.ts', { eager: true }),
).map((module) => module.default)

let server: TestServer
let client: HeadlessClient
let drawing: DbDrawing

beforeAll(async () => {
  server = await startTestServer()
  const { body: all } = await server.ask(drawingEndpoints.drawings)
  const { id: drawingId = '' } = all.find(({ name }) => name === 'Sample floor plan') ?? {}
  client = await openHeadless({ url: server.url, token: server.token, drawingId, features })
  drawing = client.drawing
})
// The optional calls matter when beforeAll fails halfway, since client or server may then still be
// unset.
afterAll(async () => {
  client?.close()
  await server?.close()
})

const on = (layer: string, typeName?: string): DbEntity[] =>
  drawing.entities().filter((entity) => entity.layer?.name === layer && (!typeName || entity.typeName === typeName))

test('everything in it is known and sound', () => {
  const [sheet] = drawing.layouts
  const all = [
    ...drawing.entities(),
    ...sheet.entities(),
    ...drawing.extracts.flatMap((block: any) => block.entities()),
  ]
  // Flattened into one list, so that a failure shows what was reported for all entities at once.
  expect(all.flatMap((entity) => entity.validAttrs())).toEqual([])
  expect(sheet.entities().map(({ typeName }) => typeName)).toContain('viewport')
})

test('every door and window fills its opening from wall to wall', () => {
  const corners = [...on('Walls'), ...on('Partitions')].flatMap((wall) => wall.getEndPoints())
  // The tolerance absorbs rounding from the turned and mirrored matrices.
  const isCorner = (x: number, y: number) => corners.some((p) => Math.hypot(p.x - x, p.y - y) < 1e-6)
  const widths: Record<string, number> = {
    'Door D1': 1000,
    'Door D2': 900,
    'Window W1': 1200,
    'Window W2': 1800,
    'Window W3': 900,
    'Window W4': 2400,
  }
  // A door hangs at one end of its opening; a window stands in the middle, on the facade 120 before the masonry.
  const placed = [
    ...on('Doors', 'blockReference').map((entity) => ({ entity, from: 0, y: 0 })),
    ...on('Windows').map((entity) => ({ entity, from: -0.5, y: 120 })),
  ]
  // Six doors and eight windows. The count keeps the loop from passing on an empty list, and the
  // type filter leaves out the dashed passage lines, which are also on the layer Doors.
  expect(placed).toHaveLength(14)
  for (const { entity, from, y } of placed) {
    const name = String(entity.getPropertyByKey('blockName'))
    const matrix = (entity as DbBlockReference).getTransformMatrix()
    // These are the two ends of the opening in block units: 0 and 1000 for Door D1, -900 and 900
    // for Window W2.
    for (const part of [from, from + 1]) {
      const end = transform({ x: part * widths[name], y }, matrix)
      expect(isCorner(end.x, end.y), `${name} at ${end.x}, ${end.y}`).toBe(true)
    }
  }
})

test('the areas of the rooms are those between the walls', () => {
  const [schedule] = on('Schedules') as DbTable[]
  // The first two rows are the title and the column heads.
  const rows = schedule.attrs.cells
    .slice(2)
    .map((row) => row.map(({ contents }) => JSON.parse(contents[0].content!)[0].insert))
  const areas = Object.fromEntries(rows.map(([, name, , area]) => [name, area]))
  // Written as products of metres between wall faces, so a moved wall has to be followed here by
  // hand.
  expect(areas).toEqual({
    // The corridor and the part behind the door.
    Hall: `${(2.82 * 1.5 + 1.74 * 3.66).toFixed(2)} m²`,
    'Living room': `${(6.36 * 4.26).toFixed(2)} m²`,
    Kitchen: `${(3.06 * 3.66).toFixed(2)} m²`,
    Bathroom: `${(2.7 * 2.04).toFixed(2)} m²`,
    'Bedroom 1': `${(4.56 * 4.26).toFixed(2)} m²`,
    'Bedroom 2': `${(3.18 * 3.66).toFixed(2)} m²`,
    Total: '85.46 m²',
  })
  // The floor without what stands on it: tub, washbasin, and a toilet with a round front.
  const [floor] = on('Floor finish') as DbHatch[]
  const covered = 1.7 * 0.75 + 0.8 * 0.48 + 0.36 * 0.38 + (Math.PI * 0.18 ** 2) / 2
  // About 5.508 - 1.847 = 3.661 m², compared to within 0.0005.
  expect(floor.getArea() / 1e6).toBeCloseTo(2.7 * 2.04 - covered, 3)
})
