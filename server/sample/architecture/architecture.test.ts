/*
 * Opens the sample drawings in headless clients on a test server and checks that what they store
 * agrees with what the program itself computes. The clients are opened once and shared, and `use`
 * picks the drawing that `all` and the tests read. Most checks call the program's own method for a
 * link, a tag's place or an area and expect the stored value back.
 */
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Following } from '#database/entities/dimension/following.ts'
import type { DbCustomDoorWindow } from '#plugins/arch/objects/opening/opening.ts'
import type { FloorProps } from '#plugins/arch/objects/spaces/floor.ts'
import type { DbRoom } from '#plugins/arch/objects/spaces/room.ts'
import type { DbRoomGroup } from '#plugins/arch/objects/spaces/roomGroup.ts'
import type { DbWall } from '#plugins/arch/objects/wall/wall.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

/**
 * Vite resolves the patterns and loads the modules at once, so a new `feature.ts` under these
 * folders is included without being listed here.
 */
const features = Object.values(
  import.meta.glob<{ default: Feature }>(
    ['/src/database/**/feature.ts', '/src/plugins/arch/shared/feature.ts', '/src/plugins/arch/objects/**/feature.ts'],
    { eager: true },
  ),
).map((module) => module.default)

let server: TestServer
/**
 * By name of the drawing. What one test changes in a drawing is still there for the next.
 */
const clients = new Map<string, HeadlessClient>()
let drawing: DbDrawing

beforeAll(async () => {
  server = await startTestServer()
  const { body: drawings } = await server.ask(drawingEndpoints.drawings)
  for (const { id: drawingId, name } of drawings)
    if (/architecture|house|floor plan/.test(name))
      clients.set(name, await openHeadless({ url: server.url, token: server.token, drawingId, features }))
})
afterAll(async () => {
  for (const client of clients.values()) client.close()
  // The server is undefined if its start failed, and this hook runs all the same.
  await server?.close()
})
/**
 * Must come first in each test, because `drawing` keeps the value of the test before.
 */
const use = (name: string) => {
  drawing = (clients.get(name) as HeadlessClient).drawing
}

/**
 * The type parameter is only asserted; the caller has to name the type that fits `typeName`.
 */
const all = <T extends DbEntity>(typeName: string): T[] =>
  drawing.entities().filter((entity) => entity.typeName === typeName) as T[]

test.each(['Sample architecture', 'Sample house'])(
  '%s: walls, openings and pillars name each other as they would after a step',
  (name) => {
    use(name)
    const walls = all<DbWall>('wall')
    const openings = all<DbCustomDoorWindow>('customDoorWindow')
    // With the loop below, this shows that each opening is named by its host wall once and by no
    // other.
    expect(walls.flatMap((wall) => wall.partners())).toHaveLength(openings.length)
    for (const opening of openings) {
      expect((opening.hostWall as DbWall).partners()).toContain(opening)
      expect(opening.getTagTexts().map(({ customedProps }) => customedProps.content)).toEqual([
        opening.customedProps.tag,
      ])
      // Taken before the tag is placed anew, to compare with the result.
      const { position, rotate } = opening.getTagTexts()[0].attrs
      opening.adjustDoorWindowTag()
      const placed = opening.getTagTexts()[0].attrs
      // Whole units are enough here. Angles are brought to one turn first, so a stored -90 equals
      // a placed 270.
      expect([placed.position.x, placed.position.y, placed.rotate % 360].map(Math.round)).toEqual(
        [position.x, position.y, (rotate + 360) % 360].map(Math.round),
      )
    }
    for (const wall of walls)
      for (const end of ['start', 'end'] as const) {
        const joint = wall[end]()
        // The wall itself is among them, its own end being at distance 0, so the method is
        // expected to name it too.
        const near = walls.filter((other) =>
          [other.start(), other.end()].some((p) => Math.hypot(p.x - joint.x, p.y - joint.y) < 1e-6),
        )
        // Sets, because the order of the walls doesn't matter.
        expect(new Set(wall.getRefWallHasSamePoint(end))).toEqual(new Set(near))
      }
  },
)

test.each([
  ['Sample architecture', 5],
  ['Sample house', 6],
])('%s: rooms, their suite and the storey are as they would be after a step', (name, count) => {
  use(name)
  const rooms = all<DbRoom>('room')
  expect(rooms).toHaveLength(count)
  // False is what `settle` must return for a room already stored as it should be. The name is
  // shown if the check fails.
  for (const room of rooms) expect(room.settle(room.border), room.customedProps.name).toBe(false)
  for (const group of [...all<DbRoomGroup>('suite'), ...all<DbRoomGroup>('floor')]) {
    const { area, floorArea } = group.customedProps as FloorProps
    // The floor area is expected only where the group has stored one.
    expect(group.measure()).toEqual({ area, ...(floorArea && { floorArea }) })
  }
})

test.each([
  ['Sample house', 14],
  ['Sample architecture', 10],
  ['Sample floor plan', 8],
])('%s: each dimension goes with what it measures', (name, count) => {
  use(name)
  const names = new Set(['continueDimension', 'AxisNetDimension', 'axisDimension'])
  const dimensions = drawing
    .entities()
    // The details of the bathroom measure its floor, which is a hatch.
    .filter(({ typeName, layer }) => names.has(typeName) && layer?.name !== 'Details') as (DbEntity & Following)[]
  expect(dimensions).toHaveLength(count)
  for (const dimension of dimensions) {
    const { alignedDimensions, lefts } = dimension.attrs.customedProps as { alignedDimensions?: []; lefts?: [] }
    const measured = dimension.getAssociatedEntities()
    // Goes from each measured entity back to the dimension's parts that hang on it, and collects
    // the kinds of link.
    const held = measured.flatMap((entity) =>
      dimension.getDimensionsByEntity(entity).flatMap(({ options }) => options.map((one) => one.associationType)),
    )
    // With `lefts`, two kinds for each entry. Otherwise one more than the aligned dimensions:
    // three give 4, none gives 1.
    expect(new Set(held).size).toBe(lefts ? 2 * lefts.length : (alignedDimensions?.length ?? 0) + 1)
    // The link has to exist in both directions, so the measured entity must name the dimension as
    // well.
    for (const { attrs } of measured) expect(attrs.reactorIds).toContain(dimension.id)
  }
})
