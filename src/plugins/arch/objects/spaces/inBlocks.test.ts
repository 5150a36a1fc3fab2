/*
 * Checks, against a test server, that rooms keep up with their walls inside a block as well as
 * outside. One flat with two rooms is drawn, made into a block, edited in place and exploded, and
 * after each stage both room areas are compared with sums done by hand. The steps build on each
 * other, and each is a commit of its own, since borders are found during commits.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { BlockEditSession } from '#commands/block/editing/blockEditSession.ts'
import { apiServiceShape, RestfulApiService } from '#database/api/apiService.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import block from '#database/entities/block/feature.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import { transform } from '#geometry/base/vec.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import shared from '../../shared/feature.ts'
import walls from '../wall/feature.ts'
import type { DbWall } from '../wall/wall.ts'
import spaces from './feature.ts'
import type { DbRoom } from './room.ts'

const features = [core, line, arc, hatch, block, multiText, shared, walls, spaces]
/**
 * The service is shared by the whole process, so the former one is kept and put back at the end.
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

// Each case gives the attributes that are laid over those of the reference, on top of the move
// that all three share.
test.each([
  ['moved', {}],
  ['moved and turned', { rotate: 30 }],
  ['moved and mirrored', { sx: -1 }],
])(
  'rooms of a block that was %s follow a wall that is moved in it, and are closed when it is exploded',
  async (_, more) => {
    const { id: drawingId } = await server.newDrawing()
    const { drawing, close } = await openHeadless({ ...server, drawingId, features, socket: false })
    const step = async (fill: (t: BatchRequestTransaction) => void) => {
      const t = new BatchRequestTransaction(drawing)
      fill(t)
      await t.commit('step')
    }
    const p = (x: number, y: number) => ({ x, y })
    // An outline of 9000 by 6000 along the wall axes, with a dividing wall at x = 5000.
    const lines = [
      [p(0, 0), p(9000, 0)],
      [p(9000, 0), p(9000, 6000)],
      [p(9000, 6000), p(0, 6000)],
      [p(0, 6000), p(0, 0)],
      [p(5000, 0), p(5000, 6000)],
    ]
    await step((t) => {
      for (const [start, end] of lines) t.newEntity('wall', { customedProps: { start, end } })
      // Rooms start with a title alone, one on either side of the dividing wall. The commit finds
      // their borders from walls that are created in the same step.
      for (const x of [2000, 7000]) t.newEntity('room', { customedProps: { txtPos: p(x, 3000) } })
    })
    let reference!: DbBlockReference
    await step((t) => {
      const made = { blockName: 'Flat', basePoint: p(0, 0), entities: drawing.entities() }
      reference = createDbExtractInTransaction(t, made, drawing).blockReference as DbBlockReference
      reference.replaceAttrs({ ...reference.attrs, position: p(40_000, 5000), ...more })
    })

    // Gives the stored area and that of the hatch for each room, so that a border updated without
    // its filling shows up. A missing value counts as 0.
    const measured = (entities: readonly unknown[]) =>
      (entities as DbRoom[])
        .filter(({ typeName }) => typeName === 'room')
        .map(({ customedProps: { area }, hatch }) =>
          [area, hatch?.getArea()].map((one) => Math.round((one ?? 0) / 1e4)),
        )
    const session = new BlockEditSession(drawing)
    expect(await session.start({ reference })).toBe(true)
    // Walls 200 thick.
    const [left, right] = [4800 * 5800, 3800 * 5800].map((area) => area / 1e4)
    // Between axes 5000 apart, half a wall goes off at each end: 4800 by 5800 is 27,840,000, or
    // 2784 in these units.
    expect(measured(drawing.entities())).toEqual([left, right].map((area) => [area, area]))

    const matrix = reference.getTransformMatrix()
    const middle = transform(p(5000, 3000), matrix)
    // The difference of two transformed points is the shift without the block's position.
    // Mirrored, 1000 to the right becomes 1000 to the left.
    const [zero, by] = [p(0, 0), p(1000, 0)].map((point) => transform(point, matrix))
    await step((t) => {
      // The dividing wall is found by its place, with a tolerance of 1 for rounding in the turned
      // case.
      const wall = (drawing.entities() as DbWall[]).find(
        (one) => one.typeName === 'wall' && one.axis.getNearest(middle).minDist < 1,
      )!
      wall.translate(p(by.x - zero.x, by.y - zero.y))
      t.updateEntity(wall)
    })
    // The block has to be saved first, because the areas are then read from the reference.
    await session.save()
    // The left room gains the 1000 that the right one loses: 4800 becomes 5800 and 3800 becomes
    // 2800, whichever way the block is turned.
    const after = [5800 * 5800, 2800 * 5800].map((area) => [area / 1e4, area / 1e4])
    expect(measured(reference.entities())).toEqual(after)

    // The parts come in and the reference goes in one step. The rooms, now new objects of the
    // drawing, must show the same areas.
    await step((t) => {
      for (const part of reference.explodeModel()) t.newEntityByDbModel(part)
      t.destroyEntity(reference)
    })
    expect(measured(drawing.entities())).toEqual(after)
    close()
  },
)
