/*
 * Checks that two clients working on one drawing can change neighbouring parts, or the same part,
 * at the same moment and still end with fittings that hold. One server serves all the tests, but
 * each test makes its own drawing, so nothing carries over between them. The first client lays the
 * run and commits it; once the second has received it, both commit a change without waiting for
 * each other. Polls then wait until both clients show the outcome of the two changes together.
 */
import { isDeepStrictEqual } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { DbAirDuct } from '#plugins/hvac/objects/ducts/airDuct.ts'
import ducts from '#plugins/hvac/objects/ducts/feature.ts'
import type { DbFlange } from '#plugins/hvac/objects/ducts/flange.ts'
import type { DbFan } from '#plugins/hvac/objects/fans/fan.ts'
import fans from '#plugins/hvac/objects/fans/feature.ts'
import fittings from '#plugins/hvac/objects/fittings/feature.ts'
import type { DbAirValve } from '#plugins/hvac/objects/valves/airValve.ts'
import valves from '#plugins/hvac/objects/valves/feature.ts'
import type { DbBridge } from '#plugins/electrical/objects/trays/bridge.ts'
import trays from '#plugins/electrical/objects/trays/feature.ts'
import traySettings from '#plugins/electrical/settings/trays/feature.ts'
import { contentOf, type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { isFitting } from './contacts.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const features = [core, line, polyline, block, hatch, ducts, fittings, valves, fans, traySettings, trays]
const p = (x: number, y: number): Point => ({ x, y })

/** A run of ducts that turns at each of the points. */
async function lay({ transaction }: HeadlessClient, corners: readonly Point[]): Promise<void> {
  const t = transaction()
  // Shifts by 450 on each axis where the points differ, so a leg has to run along x or y: from
  // (3000, 0) towards (3000, 3000) gives (3000, 450), but a slanted leg would shift on both.
  const towards = (from: Point, to: Point) => ({
    x: from.x + Math.sign(to.x - from.x) * 450,
    y: from.y + Math.sign(to.y - from.y) * 450,
  })
  for (const [i, end] of corners.slice(1).entries()) {
    const start = corners[i]
    const isLast = i === corners.length - 2
    // Only the outer ends reach their corners; at a turn a duct stops 450 short to leave room for
    // the elbow. The first duct runs from (0, 0) to (2550, 0), the second from (3000, 450) to
    // (3000, 2550).
    const props = { start: i ? towards(start, end) : start, end: isLast ? end : towards(end, start), width: 400 }
    t.newEntity('airDuct', { customedProps: props })
    if (isLast) continue
    // These are the very points at which the two ducts stop, so mouths and ends coincide. The
    // corner after next exists here, since the last leg has already been passed over.
    const endPoints = [start, corners[i + 2]].map((other) => ({ point: towards(end, other), width: 400 }))
    t.newEntity('airDuctElbow', { customedProps: { position: end, endPoints } })
  }
  await t.commit('lay')
}
const runs = ({ drawing }: HeadlessClient) =>
  drawing.entities().filter((one): one is DbAirDuct => one.typeName === 'airDuct')

/**
 * The run has to come from the drawing of the same client: it is moved in place and then handed to
 * that client's own transaction.
 */
async function push({ transaction }: HeadlessClient, run: DbAirDuct | DbBridge, offset: Point): Promise<void> {
  const t = transaction()
  run.translate(offset)
  t.updateEntity(run)
  await t.commit('push')
}

/** The ends that are in the mouths which name them. */
const tied = ({ drawing }: HeadlessClient): number =>
  drawing.entities().flatMap((one) =>
    isFitting(one)
      ? one.joint.mouths.filter(({ point, partnerId }) => {
          // The link must hold from both sides: the mouth names the run, and an end of the run
          // names the fitting and stands at the mouth. If no object is found, the mouth is not
          // counted.
          const run = drawing.getObject(partnerId) as DbAirDuct | undefined
          return (['start', 'end'] as const).some(
            (end) => run?.partnerId(end) === one.selId && samePoint(run[end], point, 1e-3),
          )
        })
      : [],
  ).length

// The first push is (0, -250) in both cases, so the second duct starts at 450 - 250 = 200. Pushed
// by -300 itself, it also draws the start of the third from 3450 to 3150.
test.each([
  { what: 'the neighbours of one duct', second: 2, by: p(0, 300), starts: [p(0, -250), p(3000, 200), p(3450, 3300)] },
  { what: 'two ducts that meet', second: 1, by: p(-300, 0), starts: [p(0, -250), p(2700, 200), p(3150, 3000)] },
])('two people push $what at once: both pushes hold, and everything fits', async ({ second, by, starts }) => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  await lay(a, [p(0, 0), p(3000, 0), p(3000, 3000), p(6000, 3000), p(6000, 6000)])
  // The second client picks its duct by index, so all four must have arrived first.
  await expect.poll(() => runs(b)).toHaveLength(4)
  // Each push runs up to its first await at once, so both moves are made before either client can
  // take in the other's.
  await Promise.all([push(a, runs(a)[0], p(0, -250)), push(b, runs(b)[second], by)])
  await expect.poll(() => isDeepStrictEqual(contentOf(a.drawing), contentOf(b.drawing)), { timeout: 5000 }).toBe(true)
  await expect.poll(() => [a, b].map(tied)).toEqual([6, 6])
  // The last duct starts 450 beyond the third one's line: 3300 gives 3750.
  const placed = [...starts, p(6000, starts[2].y + 450)]
  expect(runs(a).map(({ start }) => start)).toEqual(placed)
  // Each takes back his own push alone.
  await a.undo()
  // Undoing gives the first two ducts their 250 back, 200 becoming 450, while an x of 2700 from
  // the other person's push stays.
  const back = placed.map(({ x, y }, i) => p(x, i < 2 ? y + 250 : y))
  for (const client of [a, b]) await expect.poll(() => runs(client).map(({ start }) => start)).toEqual(back)
  await expect.poll(() => [a, b].map(tied)).toEqual([6, 6])
  for (const client of [a, b]) client.close()
})

test('a tray between a tee and an elbow goes with both when one of two people pushes it and the other its neighbour', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  const t = a.transaction()
  const tray = (start: Point, end: Point) => t.newEntity('bridge', { customedProps: { start, end, elevation: 3000 } })
  const corner = (position: Point, ...ends: Point[]) =>
    t.newEntity('bridgeCorner', {
      customedProps: { position, endPoints: ends.map((point) => ({ point, width: 200 })) },
    })
  tray(p(0, 0), p(2600, 0))
  tray(p(3400, 0), p(6600, 0))
  tray(p(7000, -400), p(7000, -4000))
  tray(p(3000, -400), p(3000, -4000))
  corner(p(7000, 0), p(6600, 0), p(7000, -400))
  corner(p(3000, 0), p(2600, 0), p(3400, 0), p(3000, -400))
  await t.commit('lay')
  const traysOf = ({ drawing }: HeadlessClient) => drawing.getModelsByTypeName('bridge') as DbBridge[]
  await expect.poll(() => traysOf(b)).toHaveLength(4)
  await Promise.all([push(a, traysOf(a)[1], p(0, -300)), push(b, traysOf(b)[2], p(500, 0))])
  await expect.poll(() => isDeepStrictEqual(contentOf(a.drawing), contentOf(b.drawing)), { timeout: 5000 }).toBe(true)
  // Two mouths of the elbow and three of the tee.
  await expect.poll(() => [a, b].map(tied)).toEqual([5, 5])
  // The first push shifts tee and elbow by -300, and the trays at their other mouths follow; the
  // second shifts the elbow by 500. The third tray thus starts at 7000 + 500 and -400 - 300.
  expect(traysOf(a).map(({ start }) => start)).toEqual([p(0, -300), p(3400, -300), p(7500, -700), p(3000, -700)])
  for (const client of [a, b]) client.close()
})

test('a fan keeps its flanges and soft connections when one widens its duct and the other pushes it', async () => {
  const { id: drawingId } = await server.newDrawing([])
  const [a, b] = await Promise.all([0, 1].map(() => openHeadless({ ...server, drawingId, features })))
  const t = a.transaction()
  const run = t.newEntity<DbAirDuct>('airDuct', { customedProps: { start: p(0, 0), end: p(6000, 0), width: 400 } })
  const size = { length: 400, width: 400, height: 200 }
  const ends = [0, 1].map(() => ({ airDuctId: run?.selId, width: 400 }))
  const fan = t.newEntity<DbFan>('fan', { position: p(3000, 0), customedProps: { ...size, ends } }) as DbFan
  for (const port of [0, 1]) {
    const { customedProps, ...record } = fan.connectionAt(port)
    t.newEntity('ariValve', { ...record, customedProps: { ...customedProps, fanId: fan.selId } })
  }
  await t.commit('lay')
  // Only one duct was laid, so a count of two means that the fan has divided it.
  await expect.poll(() => runs(b)).toHaveLength(2)

  const widening = a.transaction()
  runs(a)[0].write({ width: 600 })
  widening.updateEntity(runs(a)[0])
  // Both change the same duct, and the expected places need both changes: 2300 depends on the new
  // width, -250 on the push.
  await Promise.all([widening.commit('widen'), push(b, runs(b)[0], p(0, -250))])
  // 400 from the middle to the mouth, and 300 of a reducer to the wider duct.
  const places = ({ drawing }: HeadlessClient) => {
    const all = <T>(typeName: string) => drawing.entities().filter((one) => one.typeName === typeName) as unknown as T[]
    const flanges = all<DbFlange>('flange').map((one) => one.center())
    // Flanges are listed before valves, so sorting by x is what makes the order comparable.
    return [...flanges, ...all<DbAirValve>('ariValve').map(({ attrs }) => attrs.position)].sort((c, d) => c.x - d.x)
  }
  for (const client of [a, b])
    await expect.poll(() => places(client)).toEqual([2300, 2700, 3300, 3400].map((x) => p(x, -250)))
  for (const client of [a, b]) client.close()
})
