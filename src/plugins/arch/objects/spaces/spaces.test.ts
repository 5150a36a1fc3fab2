/*
 * Exercises rooms, suites, floors and their outlines against real walls and pillars on a fake
 * editor. The tests lay walls or pillars, add spaces, then change something in a committed
 * transaction and read back areas, titles and positions from the same live objects. Nothing
 * recalculates a room by hand here: what a room has become is expected to be there as soon as the
 * step has been awaited. The fixture comes first, then the tests of one house with two rooms, then
 * free-standing checks of the geometry beneath. Lengths are plain drawing units, with 1e6 square
 * units shown as one square metre.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { EdgeRecord } from '#geometry/region/record.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../shared/feature.ts'
import pillars from '../pillar/feature.ts'
import walls from '../wall/feature.ts'
import type { DbWall } from '../wall/wall.ts'
import { borderAround, type SearchOptions } from './border.ts'
import { buildAreaLine, buildRoom, roomAt } from './build.ts'
import type { DbFloor } from './floor.ts'
import { GeoZone } from './geoZone.ts'
import { Territory } from './loops.ts'
import { outlineOfWalls } from './outline.ts'
import spaces from './feature.ts'
import type { DbRoom } from './room.ts'
import type { DbSuite } from './suite.ts'

const p = (x: number, y: number): Point => ({ x, y })

/**
 * Made anew before each test, so no drawing, identifier or undo step passes from one to the next.
 */
let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, line, arc, hatch, block, multiText, shared, walls, pillars, spaces])
})

/**
 * One call is one transaction and so one step for undo. A test has to await it before reading
 * anything, since rooms and groups catch up during the commit. Objects changed in the callback
 * must also be handed to the transaction, as the callers do with updateEntity.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
/** Walls 200 thick along their axes. */
const build = (...lines: [number, number, number, number][]) =>
  step((t) => {
    for (const [x1, y1, x2, y2] of lines)
      t.newEntity('wall', { customedProps: { start: p(x1, y1), end: p(x2, y2), leftWidth: 100, rightWidth: 100 } })
  })
/**
 * Reads the drawing afresh on each call, so a list taken before a step doesn't show what the step
 * added. The cast is unchecked: the type name and T have to agree.
 */
const all = <T>(type: string) =>
  editor.drawing.entities().filter((entity) => entity.typeName === type) as unknown as T[]
/**
 * Takes the ends in either order but compares them exactly, so a wall that has been moved must be
 * asked for by its new coordinates. With no match the result is undefined in spite of its type,
 * and the test fails at the first use.
 */
const wallFrom = (x1: number, y1: number, x2: number, y2: number) =>
  all<DbWall>('wall').find((wall) => {
    const [a, b] = [wall.start(), wall.end()]
    return [a, b].some(({ x, y }) => x === x1 && y === y1) && [a, b].some(({ x, y }) => x === x2 && y === y2)
  })!
const drag = (wall: DbWall, offset: Point) =>
  step((t) => {
    const middle = wall.getGripPoints()[1]
    // The clone is made before the call begins, so it holds the wall as it was before the move.
    wall.moveGripPointsAt(1, p(middle.x + offset.x, middle.y + offset.y), undefined, wall.clone())
    t.updateEntity(wall)
  })
async function room(at: Point, name = 'Room'): Promise<DbRoom> {
  // Only a name and a title position are given. The area and the walls round the room have to come
  // from the commit, which is what most tests rely on.
  await step((t) => t.newEntity('room', { customedProps: { name, txtPos: at } }))
  // The newest entity is expected at the end of the drawing's list.
  return all<DbRoom>('room').at(-1)!
}
/**
 * Square metres to two decimals: 19.82e6 / 1e4 = 1982, and 1982 / 100 = 19.82. The rounding keeps
 * small errors of the arithmetic out of the comparisons.
 */
const square = ({ customedProps }: DbRoom) => Math.round(customedProps.area / 1e4) / 100
const titleOf = ({ txt }: DbRoom) => JSON.parse(txt!.attrs.delta)[0].insert

/**
 * Axes, not faces. With walls 200 thick the left room reaches from 100 to 4100 and the right one
 * from 4300 to 8100, both from 100 to 5100 in height: 4000 × 5000 is 20 m² and 3800 × 5000 is 19
 * m². Nearly all expected areas below start from these two, so a change here shifts them.
 */
const house: [number, number, number, number][] = [
  [0, 0, 8200, 0],
  [8200, 0, 8200, 5200],
  [8200, 5200, 0, 5200],
  [0, 5200, 0, 0],
  [4200, 0, 4200, 5200],
]

describe('a room among its walls', () => {
  let bedroom: DbRoom
  let hall: DbRoom
  beforeEach(async () => {
    await build(...house)
    bedroom = await room(p(2000, 2500), 'Bedroom')
    hall = await room(p(6000, 2500), 'Hall')
  })
  const squares = () => [square(bedroom), square(hall)]

  test('measures between their faces, and shows it', () => {
    expect([titleOf(bedroom), titleOf(hall)]).toEqual(['Bedroom\n20.00m²', 'Hall\n19.00m²'])
    expect(bedroom.customedProps.contoursIds.map((ids) => ids.length)).toEqual([4])
  })

  test('follows a dragged wall in the same step, also past its title', async () => {
    // The dividing wall goes to 5200, which gives 5000 × 5000 on the left and 2800 × 5000 on the
    // right.
    await drag(wallFrom(4200, 0, 4200, 5200), p(1000, 0))
    expect([squares(), titleOf(bedroom)]).toEqual([[25, 14], 'Bedroom\n25.00m²'])
    expect(bedroom.customedProps.txtPos).toEqual(p(2000, 2500))
    await editor.commitUndo()
    expect([squares(), titleOf(bedroom)]).toEqual([[20, 19], 'Bedroom\n20.00m²'])
    // Now the wall ends up at 1200, left of the title at 2000. The bedroom must keep the narrow
    // strip, 1000 × 5000, and take its title along, instead of becoming the room on the other
    // side.
    await drag(wallFrom(4200, 0, 4200, 5200), p(-3000, 0))
    expect(squares()).toEqual([5, 34])
    expect(bedroom.isPtInside(bedroom.customedProps.txtPos!)).toBe(true)
  })

  // The title lies at a height of 2500, so a wall at 3200 leaves the bedroom the lower part, 4000
  // × 3000. The wall that runs into the room takes 200 × 900, as its first 100 lie within the
  // outer wall; the one standing alone takes its full 200 × 1000.
  test.each<[string, [number, number, number, number], number[]]>([
    ['against the outside divides its wall and nothing else', [2000, 0, 2000, -3000], [20, 19]],
    ['through it leaves the part with the title', [0, 3200, 4200, 3200], [12, 19]],
    ['into it takes its own area', [3000, 0, 3000, 1000], [19.82, 19]],
    ['that stands alone in it is a hole', [1000, 1000, 2000, 1000], [19.8, 19]],
  ])('a wall that is built %s', async (_, wall, expected) => {
    await build(wall)
    expect(squares()).toEqual(expected)
    await editor.commitUndo()
    expect(squares()).toEqual([20, 19])
  })

  test('is narrowed by a wall that is pushed half onto another one', async () => {
    await build([300, 7000, 3900, 7000])
    // The wall comes to lie at 5150 and covers 5050 to 5250. The room's upper face is at 5100, so
    // a strip of 50 × 3600 sticks out into it: 0.18 m² less.
    await drag(wallFrom(300, 7000, 3900, 7000), p(0, -1850))
    expect(squares()).toEqual([19.82, 19])
  })

  test('is open without one of them, can still be picked, and closes again', async () => {
    await step((t) => t.destroyEntity(wallFrom(0, 5200, 0, 0)))
    // An open room has area 0 and shows a message in place of the size. No translations are
    // loaded, so the key itself appears.
    expect([square(bedroom), titleOf(bedroom)]).toEqual([0, 'Bedroom\narch.createRoom.broken'])
    expect(bedroom.isIntersectedWith({ x: 1900, y: 2600, width: 200, height: 200 })).toBe(true)
    await build([0, 5200, 0, 0])
    expect(squares()).toEqual([20, 19])
    // Farther out as well.
    await step((t) => t.destroyEntity(wallFrom(0, 5200, 0, 0)))
    await build([0, 0, -6000, 0], [0, 5200, -6000, 5200])
    await build([-6000, 0, -6000, 5200])
    // The bedroom now begins at the far wall's face at -5900 and ends at 4100: 10,000 × 5000.
    expect(squares()).toEqual([50, 19])
  })

  test('gets a title back that was dragged out, into what is left of it', async () => {
    // The title leaves the room in the same step in which a pillar takes a corner of it, 400 × 400
    // or 0.16 m². Both have to be settled together, since a title outside can no longer tell which
    // space is meant.
    await step((t) => {
      bedroom.updateCustomedProps((own) => void (own.txtPos = p(2000, 9000)))
      t.updateEntity(bedroom)
      t.newEntity('pillar', { position: p(300, 300), horizontalSpace: 400, verticalSpace: 400 })
    })
    expect([squares(), bedroom.isPtInside(bedroom.customedProps.txtPos!)]).toEqual([[19.84, 19], true])
  })

  test('knows a pillar of which another one hides the corners and the middle of its sides', async () => {
    const place = (x: number, horizontalSpace: number) =>
      step((t) => t.newEntity('pillar', { position: p(x, 300), horizontalSpace, verticalSpace: 400 }))
    // The second pillar covers 50 to 550 across and the first 300 to 700. The second one's corners
    // therefore lie in the wall or against the first pillar, yet it still bounds the room between
    // 100 and 300. Together they take 600 × 400, or 0.24 m².
    await place(500, 400)
    await place(300, 500)
    expect(squares()).toEqual([19.76, 19])
  })

  test('two rooms share the space when the wall between them goes', async () => {
    await step((t) => t.newEntity('suite', { customedProps: { roomsIds: [bedroom.id, hall.id] } }))
    const [suite] = all<DbSuite>('suite')
    expect(suite.customedProps.area).toBe(39e6)
    await step((t) => t.destroyEntity(wallFrom(4200, 0, 4200, 5200)))
    // Both rooms now measure the whole 8000 × 5000, but the suite counts that space once: 40 and
    // not 80.
    expect([squares(), suite.customedProps.area]).toEqual([[40, 40], 40e6])
  })

  test('a typed area lasts until the border changes', async () => {
    await step((t) => {
      bedroom.editEntityByUIParams({ area: 21e6, name: 'Suite' })
      t.updateEntity(bedroom)
    })
    expect(titleOf(bedroom)).toBe('Suite\n21.00m²')
    // This wall bounds the hall alone. The bedroom's measured area is still 20, so the typed 21
    // stays; only the next drag, which changes that measure, replaces it.
    await drag(wallFrom(8200, 0, 8200, 5200), p(-1000, 0))
    expect(squares()).toEqual([21, 14])
    await drag(wallFrom(4200, 0, 4200, 5200), p(1000, 0))
    expect(squares()).toEqual([25, 9])
  })

  test('is picked by its title alone, and its title stays in it', async () => {
    const hits = (x: number, y: number) => bedroom.isIntersectedWith({ x, y, width: 20, height: 20 })
    expect([hits(1990, 2510), hits(100, 5000), hits(1990, 60)]).toEqual([true, false, false])
    await step((t) => {
      bedroom.moveGripPointsAt(0, p(-3000, 0))
      t.updateEntity(bedroom)
    })
    expect([squares(), bedroom.isPtInside(bedroom.customedProps.txtPos!)]).toEqual([[20, 19], true])
  })

  // Walls at 2900 and 3200 have their lower faces at 2800 and 3100. At a text height of 400 the
  // two lines centred on 2500 reach past the first but not the second.
  test.each<[string, [number, number, number, number], boolean]>([
    ['is built across it', [0, 2900, 4200, 2900], true],
    ['ends in it', [2000, 5200, 2000, 2800], true],
    ['stands clear of it', [0, 3200, 4200, 3200], false],
  ])('has its name on free ground when a wall %s', async (_, wall, isMoved) => {
    await step((t) => {
      bedroom.updateCustomedProps((own) => void (own.fontSize = 400))
      t.updateEntity(bedroom)
    })
    await build(wall)
    const { txt } = bedroom
    const crossing = editor.drawing.searchEntities(txt!.bbox()).filter((entity) => entity.typeName === 'wall')
    expect([samePoint(txt!.attrs.position, p(2000, 2500)), crossing]).toEqual([!isMoved, []])
    await editor.commitUndo()
    expect(bedroom.customedProps.txtPos).toEqual(p(2000, 2500))
  })

  test('leaves its name across a wall where somebody has put it', async () => {
    await step((t) => {
      // At 3900 the large name already overlaps the wall whose face is at 4100. The new wall at
      // 1000 isn't what crosses it, so the name has to stay where it was put.
      bedroom.updateCustomedProps((own) => void Object.assign(own, { fontSize: 400, txtPos: p(3900, 2500) }))
      t.updateEntity(bedroom)
    })
    await build([0, 1000, 4200, 1000])
    expect(bedroom.customedProps.txtPos).toEqual(p(3900, 2500))
  })

  test('goes with its walls once, and with them alone as well', async () => {
    // The first round moves walls and rooms together, the second the walls alone. Each must shift
    // the title by 9000 exactly once, hence 2500 + 18,000 at the end; a room that moved itself and
    // then followed its walls too would overshoot.
    for (const withRoom of [true, false]) {
      await step((t) => {
        for (const entity of [...all<DbWall>('wall'), ...(withRoom ? [bedroom, hall] : [])]) {
          entity.translate(p(0, 9000))
          t.updateEntity(entity)
        }
      })
      expect(squares()).toEqual([20, 19])
    }
    expect(bedroom.customedProps.txtPos).toEqual(p(2000, 20_500))
  })

  test('copied with its walls it belongs to the copies, copied alone it is open', async () => {
    const source = [...all<DbWall>('wall'), bedroom, hall]
    await step((t) => {
      for (const entity of source) {
        const copy = entity.clone()
        copy.translate(p(20_000, 0))
        t.newEntityByDbModel(copy)
      }
      const alone = bedroom.clone()
      alone.translate(p(0, -20_000))
      t.newEntityByDbModel(alone)
    })
    const rooms = all<DbRoom>('room')
    expect(rooms.map(square)).toEqual([20, 19, 20, 19, 0])
    const ids = rooms.map(({ customedProps }) => new Set(customedProps.contoursIds.flat()))
    expect([...ids[2]].some((id) => ids[0].has(id))).toBe(false)
    // The lone copy keeps naming the walls of its source, although its title is far from them and
    // its area is 0.
    expect(ids[4]).toEqual(ids[0])
  })

  test('a floor sums rooms and suites, and covers what lies between its outer faces', async () => {
    await step((t) => t.newEntity('suite', { customedProps: { roomsIds: [hall.id], name: 'A' } }))
    const [suite] = all<DbSuite>('suite')
    await step((t) =>
      t.newEntity('floor', { customedProps: { roomsIds: [bedroom.id], suiteId: [suite.id], name: '1F' } }),
    )
    const [floor] = all<DbFloor>('floor')
    const sums = () =>
      [suite.customedProps.area, floor.customedProps.area, floor.customedProps.floorArea].map(
        (area) => Math.round(area / 1e4) / 100,
      )
    // The floor adds its own bedroom to the suite's hall, 20 + 19. The last number runs to the
    // outer faces, 8400 × 5400, and so includes the walls.
    expect(sums()).toEqual([19, 39, 45.36])
    // Six and not four, because the dividing wall splits the lower and the upper wall in two where
    // it meets them.
    expect(floor.getRoomsOutWalls(floor.getRooms())).toHaveLength(6)
    await drag(wallFrom(8200, 0, 8200, 5200), p(-1000, 0))
    expect(sums()).toEqual([14, 34, 39.96])
    // Its name can be moved off what it lies on.
    const before = floor.txt?.attrs.position as Point
    await step((t) => {
      floor.translate(p(-100, 50))
      t.updateEntity(floor)
    })
    expect(floor.txt?.attrs.position).toEqual(p(before.x - 100, before.y + 50))
    await step((t) => {
      floor.moveGripPointsAt(0, p(4000, 600))
      t.updateEntity(floor)
    })
    expect([floor.txt?.attrs.position, floor.getGripPoints()[0]]).toEqual([p(4000, 600), p(4000, 600)])
    // Who clicks on a wall means the wall.
    const hits = (x: number, y: number) => floor.isIntersectedWith({ x, y, width: 20, height: 20 })
    // The second box lies on the axis of the lower wall, where a pick must not find the floor.
    expect([hits(3990, 610), hits(3990, 10)]).toEqual([true, false])
    // Without the suite the floor keeps the rooms of its own.
    await step((t) => t.destroyEntity(suite))
    expect(sums()[1]).toBe(20)
  })
})

test('the title of a corridor stands in its middle, also between two pillars', () => {
  // Four corners of a notch 400 wide round x = 12,000. The sign of way sets the direction, so that
  // the lower and the upper notch both fit into a border that runs counter-clockwise.
  const pillar = (y: number, into: number, way: number) =>
    [p(-200 * way, y), p(-200 * way, into), p(200 * way, into), p(200 * way, y)].map(({ x, y }) => p(12_000 + x, y))
  const corners = [p(0, 0), ...pillar(0, 100, 1), p(24_000, 0), p(24_000, 1800), ...pillar(1800, 1700, -1), p(0, 1800)]
  const border = corners.map(({ x: x1, y: y1 }, i) => {
    const { x: x2, y: y2 } = corners[(i + 1) % corners.length]
    return { typeName: 'line', x1, y1, x2, y2 } as EdgeRecord
  })
  // The gap between the pillars is 1600 against 1800 elsewhere, yet the title belongs at half the
  // length and not in a wider place off to one side.
  expect(new Territory([border]).innermost()).toEqual(p(12_000, 900))
})

test.each([
  [
    'a part that is wider by just a fifth',
    [0, 0, 20e3, 0, 20e3, -200, 26e3, -200, 26e3, 2200, 20e3, 2200, 20e3, 2000, 0, 2000],
  ],
  ['next to no width', [0, 1000, 26e3, 1000, 26e3, 1000 + 1e-9, 0, 1000 + 1e-9]],
])('the middle of a space is found also with %s', (_, numbers) => {
  // The numbers are x and y in turn, so each pair makes one corner.
  const corners = Array.from({ length: numbers.length / 2 }, (_, i) => p(numbers[2 * i], numbers[2 * i + 1]))
  const border = corners.map(({ x: x1, y: y1 }, i) => {
    const { x: x2, y: y2 } = corners[(i + 1) % corners.length]
    return { typeName: 'line', x1, y1, x2, y2 } as EdgeRecord
  })
  expect(new Territory([border]).innermost().y).toBeCloseTo(1000)
})

test('commands find the space under the pointer, what is there already, and lines along axes', async () => {
  // The additional wall only sticks out into the left room. It must change neither the hall nor
  // the outline tested at the end.
  await build(...house, [2000, 0, 2000, 2000])
  const { drawing } = editor
  const near = (box: Bbox) => drawing.searchEntities(box)
  const find = (x: number, y: number, options?: SearchOptions) => borderAround(p(x, y), near, options)
  // Two points outside the house and one within the dividing wall, which covers 4100 to 4300: none
  // of them lies in a closed space.
  expect([find(-500, 2500), find(9000, 9000), find(4150, 2500)]).toEqual([undefined, undefined, undefined])
  const border = find(6000, 4000)!
  const props = buildRoom({ name: 'Hall', fontSize: 350 }, border)
  // The title goes to the middle of the hall, (4300 + 8100) / 2 = 6200 and (100 + 5100) / 2 =
  // 2600, and not to the point that was asked for.
  expect(props).toMatchObject({ area: 19e6, txtPos: p(6200, 2600) })
  expect(roomAt(drawing, p(6000, 4000))).toBeUndefined()
  await step((t) => t.newEntity('room', { customedProps: props }))
  expect(roomAt(drawing, p(4400, 200))).toBe(all<DbRoom>('room')[0])
  const byAxes = find(6000, 4000, { isByAxes: true })!
  expect([0, 100].map((width) => buildAreaLine('A', byAxes.loops[0], width).dataArray)).toEqual(
    [0, 100].map((away) => {
      // With a width of 100 each side moves outwards by that much, from 4200 to 4100 and from 8200
      // to 8300; with 0 the line stays on the axes.
      const xs = [4200 - away, 8200 + away]
      const ys = [-away, 5200 + away]
      return expect.toSatisfy((items: PolylineItem[]) =>
        items.every(({ startPoint: { x, y } }) => xs.includes(Math.round(x)) && ys.includes(Math.round(y))),
      )
    }),
  )
  const outline = outlineOfWalls(all<DbWall>('wall'))
  // Pieces of wall in line count as one edge, so four remain although other walls meet the lower
  // one on its way. The footprint is the same 8400 × 5400 as that of the floor above.
  expect([outline.edges.length, outline.footprint]).toEqual([4, 45.36e6])
})

test('lines of walls are named after them and are copies; holes count less', async () => {
  await build(...house)
  const [wall] = all<DbWall>('wall')
  const lines = GeoZone.getWallEnts([wall])
  expect(lines.map(({ id }) => id)).toEqual(lines.map((_, i) => `${wall.id}-${i}`))
  expect(GeoZone.generateContour(GeoZone.getWallEnts(all<DbWall>('wall'))).minConInfo.length).toBeGreaterThan(1)
  const ring = (size: number, height: number) => {
    const corners = [p(0, 0), p(size, 0), p(size, height), p(0, height)]
    return corners.map(({ x, y }, i) => {
      const to = corners[(i + 1) % 4]
      return { typeName: 'line' as const, x1: x, y1: y, x2: to.x, y2: to.y }
    })
  }
  // The first ring is the outside and the second a hole: 50e6 − 1e6.
  expect(GeoZone.getZoneArea([ring(10_000, 5000), ring(1000, 1000)], editor.drawing)).toBe(49e6)
  expect([GeoZone.getZoneArea([], editor.drawing), GeoZone.getCloseArea([], editor.drawing)]).toEqual([0, 0])
})
