/*
 * Checks pillars and corner pillars on temporary entities first: grips, transformations, fillings
 * and the outlines read from them. The later tests commit transactions, because the links between
 * walls and pillars are brought up to date on the way to a commit. The last one calls the division
 * of a wall directly and collects the changed objects itself. All of them share the editor that is
 * made afresh before each test.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import layout from '#database/entities/layout/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { getArchSetting, setArchSetting } from '../../shared/archSettings.ts'
import shared from '../../shared/feature.ts'
import walls from '../wall/feature.ts'
import type { DbWall } from '../wall/wall.ts'
import type { DbCustomCornerPillar } from './cornerPillar.ts'
import pillars from './feature.ts'
import type { CornerPillarProps } from './geoCornerPillar.ts'
import type { PillarProps } from './geoPillar.ts'
import type { DbPillar } from './pillar.ts'

let editor: FakeEditor
beforeEach(() => {
  // A new drawing each time keeps a changed filling setting from reaching the next test.
  editor = new FakeEditor([core, line, arc, circle, polyline, hatch, block, layout, shared, walls, pillars])
})

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
 */
const round = ({ x, y }: Point) => [x, y].map((value) => Math.round(value) + 0)
/**
 * Unless told otherwise the pillar spans -300 to 300 by -200 to 200, the box from which the
 * expected numbers below follow.
 */
const make = (attrs: Partial<PillarProps> & { position?: Point; rotate?: number } = {}): DbPillar =>
  editor.drawing.createTempEntity('pillar', { position: p(0, 0), horizontalSpace: 600, verticalSpace: 400, ...attrs })
const boxOf = (entity: DbEntity) => {
  const { minX, minY, maxX, maxY } = entity.bbox()
  return [minX, minY, maxX, maxY].map((value) => Math.round(value) + 0)
}
/**
 * Changes the setting without a transaction, which is enough for entities that are made
 * afterwards.
 */
const fillByMaterial = () => {
  const setting = getArchSetting(editor.drawing)
  setting.updateProperties((draft) => void (draft.wallColumnFilling = true))
}
/**
 * An empty list means that the entity has no hatch.
 */
const patterns = (entity: DbEntity & { entities(): DbEntity[] }) =>
  entity.entities().flatMap(({ typeName, attrs }) => (typeName === 'hatch' ? attrs.patternName : []))

/**
 * Waits for the commit, so that walls and pillars are already linked when the expectations are
 * read.
 */
async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}

describe('a pillar', () => {
  // Grip 2 is the middle of the bottom side, 4 the middle of the right side and 5 the upper right
  // corner. Dragging the bottom to y = 100 leaves the top at 200, so the height shrinks from 400
  // to 100. A side ignores movement along itself: the 30 given for grip 4 has no effect.
  test.each([
    { grip: 2, to: p(0, -300), box: [-300, -300, 300, 200] },
    { grip: 2, to: p(0, 100), box: [-300, 100, 300, 200] },
    { grip: 4, to: p(500, 30), box: [-300, -200, 500, 200] },
    { grip: 5, to: p(700, 300), box: [-300, -200, 700, 300] },
  ])('grip $grip of a rectangle dragged to $to', ({ grip, to, box }) => {
    const pillar = make()
    pillar.moveGripPointsAt(grip, to)
    expect(boxOf(pillar)).toEqual(box)
  })

  test.each(['circle', 'polygon'] as const)('a grip of a %s stays under the pointer', (shape) => {
    const pillar = make({ shape, radius: 100, sideNum: 3 })
    const origin = pillar.clone()
    // The clone supplies the grip's place before the drag. For the circle grip 1 starts at (100,
    // 0) and for the triangle at (0, 100), so the same target turns them by 270 and by 180
    // degrees.
    pillar.moveGripPointsAt(1, p(0, -250), undefined, origin)
    expect(round(pillar.getGripPoints()[1])).toEqual([0, -250])
    expect(pillar.attrs.radius).toBe(250)
  })

  test('mirrored, turned and scaled', () => {
    // The first corner of a polygon stands at 90 degrees; turned by 270 it points along the x
    // axis.
    const pillar = make({ shape: 'polygon', radius: 100, sideNum: 3, position: p(0, 500), rotate: 270 })
    pillar.mirror(p(0, 0), p(1, 0))
    // -90 and 270 are the same direction; the stored angle keeps its sign.
    expect(pillar.attrs).toMatchObject({ rotate: -90, position: p(0, -500) })
    // The tip pointed to the right before and after.
    expect(boxOf(pillar)[2]).toBe(100)
    // The scale ends up in the radius, so the scale factor of the placement stays 1.
    pillar.scale(p(0, -500), 2)
    expect(pillar.attrs).toMatchObject({ radius: 200, sx: 1 })
    expect(boxOf(pillar)[2]).toBe(200)
  })

  test('one with an outline of its own takes it along', () => {
    const circle = { typeName: 'circle', cx: 100, cy: 0, radius: 50 }
    const pillar = make({ type: 'special', pathGraphics: JSON.stringify([[circle]]), position: p(100, 0) })
    // With an outline of its own the pillar offers just its position as a grip, and no sizes to
    // drag.
    expect(pillar.getGripPoints()).toHaveLength(1)
    pillar.moveGripPointsAt(0, p(300, 0))
    pillar.rotate(Math.PI / 2)
    // The circle goes from (100, 0) to (300, 0) with the grip, and the quarter turn about the
    // origin takes it to (0, 300).
    expect(boxOf(pillar)).toEqual([-50, 250, 50, 350])
    expect(JSON.parse(pillar.attrs.pathGraphics ?? '')[0][0].cy).toBeCloseTo(300)
  })

  // These pillars leave hatchVisible off, so the pattern comes from material and drawing ratio
  // alone.
  test.each([
    { material: '金属', drawingRatio: 50, expected: ['金属'] },
    { material: '金属', drawingRatio: 100, expected: [] },
    { material: '混凝土', drawingRatio: 50, expected: ['钢筋混凝土'] },
    { material: '混凝土', drawingRatio: 100, expected: ['SOLID'] },
  ])('$material at 1:$drawingRatio is filled with $expected', ({ expected, ...attrs }) => {
    fillByMaterial()
    expect(patterns(make(attrs))).toEqual(expected)
    // The area is 600 by 400 whether or not the pillar is filled.
    expect(make(attrs).getPropertyByKey('area')).toBeCloseTo(240_000)
  })

  test('what the structure reads of it', () => {
    expect(make().toVertPoints().map(round)).toEqual([
      [-300, -200],
      [300, -200],
      [300, 200],
      [-300, 200],
    ])
    // The four sides come back as one closed curve.
    expect(make().getHatchGeo()).toHaveLength(1)
    expect(make({ shape: 'circle' }).toVertPoints()).toEqual([])
  })
})

describe('a corner pillar', () => {
  // Both legs start at the origin and reach half their width to either side of their axis.
  const leg = (x: number, y: number, width = 200) => ({ startPoint: p(0, 0), endPoint: p(x, y), width })
  const corner = (props: Partial<CornerPillarProps> = {}): DbCustomCornerPillar =>
    editor.drawing.createTempEntity('customCornerPillar', {
      customedProps: { position: p(0, 0), dataArray: [leg(500, 0), leg(0, 400)], ...props },
    })

  test('two legs make one closed outline', () => {
    const points = corner().toVertPoints().map(round)
    // Compared as a set, since neither the first corner nor the direction of the outline matters.
    // The legs cover y from -100 to 100 and x from -100 to 100, which gives the inner corner (100,
    // 100) and the outer one (-100, -100).
    expect(new Set(points.map(String))).toEqual(
      new Set(['500,-100', '500,100', '100,100', '100,400', '-100,400', '-100,-100']),
    )
    expect(corner().entities()).toHaveLength(6)
  })

  test('legs are dragged in their own direction, and scaled with their width', () => {
    const pillar = corner()
    // The 120 across the leg is dropped, so its end lands on (800, 0).
    pillar.moveGripPointsAt(1, p(800, 120))
    // This target lies behind the corner, and the leg keeps its length of 400.
    pillar.moveGripPointsAt(2, p(50, -100))
    expect(pillar.getGripPoints().map(round)).toEqual([
      [0, 0],
      [800, 0],
      [0, 400],
    ])
    pillar.scale(p(0, 0), 2)
    // The lengths 800 and 400 double, and so does the half width of 100 that shows at the lower
    // left.
    expect(boxOf(pillar)).toEqual([-200, -200, 1600, 800])
  })

  test('metal is filled only when somebody wants it', () => {
    fillByMaterial()
    // A plain pillar of the same material and ratio does get a hatch, as the table above shows.
    expect(patterns(corner({ material: '金属', drawingRatio: 50 }))).toEqual([])
    expect(patterns(corner({ material: '砖', drawingRatio: 50 }))).toEqual(['普通砖'])
    expect(patterns(corner({ material: '砖', drawingRatio: 100 }))).toEqual([])
  })
})

test('walls that end in a pillar leave out what it covers, until it goes', async () => {
  await step((transaction) => {
    transaction.newEntity('wall', { customedProps: { start: p(0, 0), end: p(5000, 0) } })
    transaction.newEntity('pillar', { position: p(0, 0), horizontalSpace: 600, verticalSpace: 600 })
  })
  const [wall, pillar] = ['wall', 'pillar'].map((type) =>
    editor.drawing.entities().find(({ typeName }) => typeName === type),
  ) as [DbWall, DbPillar]
  expect([wall.customedProps.startPillarId, pillar.wallIds]).toEqual([pillar.id, [wall.id]])
  // The left end of each line the wall draws; the smallest one tells where the wall begins.
  const faces = () => wall.entities().map(({ attrs }) => Math.min(attrs.x1, attrs.x2))
  // The pillar reaches 300 to the right of the wall's start, and that much is left out.
  expect(Math.min(...faces())).toBeCloseTo(300)
  // Just the pillar is reported as updated. The wall is found through the pillar's own list, since
  // the new place is 2000 away.
  await step((transaction) => {
    pillar.translate(p(0, 2000))
    transaction.updateEntity(pillar)
  })
  expect([wall.customedProps.startPillarId, pillar.wallIds]).toEqual([null, []])
  expect(Math.min(...faces())).toBeCloseTo(0)
})

test('the end that now stands in a pillar names it, and no other, also on a sheet', async () => {
  await step((transaction) => void transaction.newLayout('sheet'))
  // The model comes first and its pillar remains there, so on the sheet a second pillar at the
  // same coordinates must not be mixed up with it.
  for (const parent_id of [undefined, editor.drawing.layouts[0].id]) {
    const made: DbEntity[] = []
    const make = (type: string, attrs: object) =>
      step((transaction) => void made.push(transaction.newEntity(type, { parent_id, ...attrs })))
    await make('pillar', { position: p(0, 0), horizontalSpace: 600, verticalSpace: 600 })
    await make('wall', { customedProps: { start: p(0, 0), end: p(5000, 0) } })
    const [pillar, wall] = made as [DbPillar, DbWall]
    const ends = () => [wall.customedProps.startPillarId ?? '', wall.customedProps.endPillarId ?? '', pillar.wallIds]
    expect(ends()).toEqual([pillar.id, '', [wall.id]])
    // Half a turn about the middle swaps the ends: the start goes to (5000, 0) and the end to the
    // pillar at the origin.
    await step((transaction) => {
      wall.rotate(Math.PI, p(2500, 0))
      transaction.updateEntity(wall)
    })
    expect(ends()).toEqual(['', pillar.id, [wall.id]])
  }
})

test('stored pillars are filled once the drawing fills by material', async () => {
  await step((transaction) => void transaction.newEntity('pillar', { position: p(0, 0) }))
  const [pillar] = editor.drawing.entities() as DbPillar[]
  expect(patterns(pillar)).toEqual([])
  // The transaction holds the setting alone; the pillar has to be picked up by the step itself.
  await step((transaction) => {
    const setting = getArchSetting(editor.drawing)
    setting.updateProperties((draft) => void (draft.wallColumnFilling = true))
    setArchSetting(setting, transaction)
  })
  expect(patterns(pillar)).toEqual(['SOLID'])
})

test('a wall that was divided at a pillar hands its far neighbours on', () => {
  const wall = (start: Point, end: Point, links: object = {}) =>
    editor.drawing.createNormalEntity<DbWall>('wall', { customedProps: { start, end, ...links } })
  // Stands at the far end of the divided wall. Its start still names the first piece, as it did
  // when the wall was whole.
  const corner = wall(p(5000, 0), p(5000, 3000))
  const first = wall(p(0, 0), p(2000, 0))
  // The second piece already carries the end links of the whole wall, which connectWalls reads to
  // find the neighbours.
  const second = wall(p(2000, 0), p(5000, 0), { endLeftId: corner.selId, endRightId: corner.selId })
  corner.write({ startLeftId: first.selId, startRightId: first.selId })
  const pillar = editor.drawing.createNormalEntity<DbPillar>('pillar', { position: p(2000, 0) })
  const updateItems = new Set<DbEntity>()
  pillar.connectWalls(first, second, { initialItems: new Set(), updateItems })
  expect(pillar.wallIds).toEqual([first.selId, second.selId])
  expect(first.customedProps).toMatchObject({ endPillarId: pillar.selId, endLeftId: second.selId })
  expect(second.customedProps).toMatchObject({ startPillarId: pillar.selId, startRightId: first.selId })
  expect(corner.customedProps).toMatchObject({ startLeftId: second.selId, startRightId: second.selId })
  // The pillar and the two pieces are not reported, and the corner wall appears once although it
  // stands on both sides.
  expect([...updateItems]).toEqual([corner])
})
