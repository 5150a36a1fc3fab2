/*
 * Checks grid, ring and path arrays largely by what they show: the ends of the repeated lines are
 * collected, rounded and sorted, then compared with where they should be. A table of arrays runs
 * against a table of motions, and single tests follow for grips, counts, trimming, nested blocks
 * and the exchange with a server. A new drawing is made before each test, and `make` puts arrays
 * into it with their base at (10, 20) and one source line.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { testDrawing } from '#testing/drawing.ts'
import { type Recorded, recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { startTestServer } from '#testing/server.ts'
import arc from '../arc/feature.ts'
import block from '../block/feature.ts'
import type { DbExtract } from '../block/definition.ts'
import type { DbBlockReference } from '../block/reference.ts'
import circle from '../circle/feature.ts'
import ellipse from '../ellipse/feature.ts'
import ellipseArc from '../ellipseArc/feature.ts'
import line from '../line/feature.ts'
import { mirroring, scaling, turning } from '../base/motions.ts'
import polygon from '../polygon/feature.ts'
import polyline from '../polyline/feature.ts'
import rect from '../rect/feature.ts'
import spline from '../spline/feature.ts'
import type { DbBaseArray } from './baseArray.ts'
import array from './feature.ts'
import type { DbPathArray } from './pathArray.ts'
import type { DbPolarArray } from './polarArray.ts'
import type { DbRectArray } from './rectArray.ts'

const features = [core, line, circle, arc, ellipse, ellipseArc, polyline, polygon, rect, spline, block, array]
let drawing: DbDrawing
beforeEach(() => {
  drawing = testDrawing(features)
})

/**
 * Seen from the base: with the base at (10, 20) and no turn, the first item runs from (11, 20) to
 * (14, 22).
 */
const segment = { typeName: 'line', attrs: { x1: 1, y1: 0, x2: 4, y2: 2 } }
const dataArray = { aaa: JSON.stringify([segment]) }
const path = (typeName: string, attrs: object) => JSON.stringify({ typeName, attrs })

/**
 * The given attributes come last, so a test can replace the base or take the sources away.
 */
const make = <T extends DbBaseArray>(typeName: string, attrs: object): T =>
  drawing.createNormalEntity<T>(typeName, { base: { x: 10, y: 20 }, dataArray, ...attrs })

const grid = { rows: 3, cols: 4, rowSpacing: 7, colSpacing: 10, axisAngle: 1.2, rotate: 20 }
/**
 * The base at (10, 20) lies straight above this centre, which makes the radius 20.
 */
const ring = { center: { x: 10, y: 0 }, items: 5, itemAngle: 0.5, rows: 2, rowSpacing: 9 }
const along = { itemSpacing: 6, items: 4, rows: 2, rowSpacing: 5, alignItem: true }
const arcPath = { start: { x: 10, y: 20 }, end: { x: -10, y: 20 }, radius: 15, isLargeArc: false, isSweep: false }
const corners = [
  { x: 10, y: 20 },
  { x: 40, y: 20 },
  { x: 40, y: 35 },
]

/**
 * Plain attributes only, because the table is built before `beforeEach` has made a drawing.
 */
const kinds: [name: string, typeName: string, attrs: object][] = [
  ['slanted and turned grid', 'rectArray', grid],
  ['ring of turned items', 'polarArray', { ...ring, rotateItems: true }],
  ['clockwise ring of upright items', 'polarArray', { ...ring, sweep: true }],
  ['line', 'pathArray', { ...along, pathEntity: path('line', { x1: 10, y1: 20, x2: 30, y2: 50 }) }],
  ['arc from its end', 'pathArray', { ...along, negative: true, pathEntity: path('arc', arcPath) }],
  ['circle', 'pathArray', { ...along, pathEntity: path('circle', { cx: 0, cy: 20, radius: 10 }) }],
  ['ellipse', 'pathArray', { ...along, pathEntity: path('ellipse', { cx: 0, cy: 20, rx: 10, ry: 5, angle: 0 }) }],
  [
    'polygon',
    'pathArray',
    { ...along, alignItem: false, pathEntity: path('polygon', { points: corners, closed: true }) },
  ],
  ['rectangle', 'pathArray', { ...along, pathEntity: path('rect', { x: 10, y: 20, width: 12, height: 8 }) }],
  [
    'spline',
    'pathArray',
    {
      ...along,
      pathEntity: path('spline', { type: 'controlPoint', degree: 3, controlPoints: [...corners, { x: 60, y: 0 }] }),
    },
  ],
]

/**
 * Four decimals swallow the rounding errors of the matrices, and adding 0 turns -0 into 0.
 */
const rounded = (n: number) => Math.round(n * 1e4) / 1e4 + 0
/** Wherever something is drawn, in whatever order. */
const seen = (entities: DbEntity[], tf: MatrixRecord = new Matrix()) =>
  entities
    .map((entity) => entity.getEndPoints().map((p) => transform(p, tf)))
    .map(([a, b]) => [a.x, a.y, b.x, b.y].map(rounded).join(' '))
    .sort()

describe.each(kinds)('an array along a %s', (_, typeName, attrs) => {
  const slant: [Point, Point] = [
    { x: 3, y: 1 },
    { x: 10, y: 9 },
  ]
  // Each row pairs a change of the whole array with the matrix that does the same to a single
  // point.
  const changes: [string, (entity: DbEntity) => unknown, MatrixRecord][] = [
    ['turned', (e) => e.rotate?.(0.7), turning(0.7)],
    ['scaled', (e) => e.scale?.({ x: 5, y: 5 }, 3), scaling({ x: 5, y: 5 }, 3)],
    ['mirrored', (e) => e.mirror?.(...slant), mirroring(...slant)],
    [
      'mirrored twice',
      (e) => [e.mirror?.(...slant), e.mirror?.(slant[0], { x: 0, y: 5 })],
      Matrix.create(mirroring(...slant)).prepend(mirroring(slant[0], { x: 0, y: 5 })),
    ],
    ['moved by a matrix', (e) => e.transformBy(mirroring(...slant)), mirroring(...slant)],
    ['placed by a block', (e) => e.placeBy?.(placed) ?? (!e.placeBy && e.transformBy(placed)), placed],
  ]
  // The expected places are worked out before the change, by sending the untouched items through
  // the matrix. The array may rearrange its attributes as it likes, as long as its lines end up
  // there.
  test.each(changes)('%s shows its items where they would be on their own', (_name, change, tf) => {
    const entity = make(typeName, attrs)
    const before = seen(entity.getAllEntities(), tf)
    // The path arrays ask for 4 × 2 = 8 items, so more than 7 different places means that none of
    // them coincide. Without this check an array that shows nothing would pass.
    expect(new Set(before).size).toBeGreaterThan(7)
    change(entity)
    expect(seen(entity.getAllEntities())).toEqual(before)
  })

  test('is picked where it is drawn', () => {
    const entity = make(typeName, attrs)
    const [drawn] = recordedEnds(entity)
    for (const { x, y } of drawn) {
      // The corner is half a unit to the left and half a unit up, so with y as the upper edge the
      // drawn end is in the middle of the window.
      const window = { x: x - 0.5, y: y + 0.5, width: 1, height: 1 }
      expect(entity.isIntersectedWith(window)).toBe(true)
    }
    expect(seen(entity.explodeModel())).toEqual(seen(entity.getAllEntities()))
  })
})

/**
 * The second factor is negative, so this placement mirrors as well as enlarges.
 */
const placed = Matrix.fromScaleRotationTranslation(2, -2, 30, 5, 6)

/** The ends of all lines that are drawn. */
function recordedEnds(entity: DbEntity): Point[][] {
  const renderer = recordingRenderer()
  const top = entity.draw(renderer, renderOptions) as Recorded
  // One source must be drawn once, however many items use its geometry.
  expect(renderer.ops().filter((op) => op === 'drawPoints')).toHaveLength(1)
  // Each child of the top geometry holds a placement and the shared line, so the line's points
  // have to go through that placement to give the ends on screen.
  return [top.children.flatMap(({ args: [tf], children }) => children[0].args[0].map((p: Point) => transform(p, tf)))]
}

test('an array that lost its entities shows nothing', () => {
  const entity = make('rectArray', { ...grid, dataArray: undefined })
  expect([entity.getAllEntities(), entity.isIntersectedWith({ x: 9, y: 21, width: 2, height: 2 })]).toEqual([[], false])
})

test('a grid: distances and numbers in the palette and by its grips', () => {
  const one = make<DbRectArray>('rectArray', { ...grid, cols: 1, rotate: 0, axisAngle: Math.PI / 2 })
  // A single column still counts as one spacing, hence 10 and not 0.
  expect(one.getPropertyByKey('allColumnSpacing')).toBe(10)
  // These round to less than 1 or are no number at all, so the 3 rows must survive them.
  for (const wrong of [0, -2, 'many', 0.3]) one.setProperty('rows', wrong)
  expect(one.attrs.rows).toBe(3)
  one.setProperty('rows', 2.6)
  // Three rows have two spacings between them: 30 / 2 = 15.
  one.setProperty('allRowSpacing', 30)
  expect([one.attrs.rows, one.attrs.rowSpacing]).toEqual([3, 15])
  const count = one.getGripPoints().findIndex(({ kind }) => kind === 'row count')
  // The grip is 4.2 row spacings away from the base. That rounds to 4 spacings, which makes 5 rows
  // of one item.
  one.moveGripPointsAt(count, { x: 0, y: 20 + 15 * 4.2 })
  expect(one.getAllEntities()).toHaveLength(5)
})

test('a ring: grips, angles and rings about one centre', () => {
  const sixth = make<DbPolarArray>('polarArray', { ...ring, items: 6, itemAngle: Math.PI / 3 })
  // Six items 60° apart close the circle. At 50° they no longer do, and a fourth grip appears.
  expect(sixth.getGripPoints()).toHaveLength(3)
  sixth.setProperty('itemAngle', 50)
  expect(sixth.getGripPoints()).toHaveLength(4)
  sixth.setProperty('fillAngle', 90)
  // An open ring of 6 items has 5 steps, so 90° gives 18° a step, which is π / 10.
  expect(sixth.attrs.itemAngle).toBeCloseTo(Math.PI / 10)
  sixth.setProperty('radius', 40)
  sixth.moveGripPointsAt(2, { x: 50, y: 0 })
  // A quarter turn clockwise is three quarters the other way.
  expect(sixth.getPropertyByKey('itemAngle')).toBeCloseTo(270)
  sixth.setProperty('sweep', true)
  sixth.moveGripPointsAt(2, { x: 50, y: 0 })
  expect(sixth.getPropertyByKey('itemAngle')).toBeCloseTo(90)
  // The translation of a placement is where the item stands. The first ring keeps the radius 40,
  // and the second lies one row spacing of 9 further out.
  expect(sixth.placements().map(({ tx, ty }) => rounded(Math.hypot(tx - 10, ty)))).toEqual([
    ...Array(6).fill(40),
    ...Array(6).fill(49),
  ])
})

test('a full circle stays one whatever the number of its items', () => {
  const circle = make<DbPolarArray>('polarArray', { ...ring, items: 6, itemAngle: Math.PI / 3 })
  expect(circle.getPropertyByKey('fillAngle')).toBeCloseTo(360)
  circle.setProperty('items', 8)
  // The circle was full, so the new number of items shares out 360° again: 360 / 8 = 45.
  expect(circle.getPropertyByKey('itemAngle')).toBeCloseTo(45)
  circle.setProperty('fillAngle', 90)
  circle.setProperty('items', 10)
  // An open ring keeps its item angle instead: 8 items in 90° are 90 / 7 apart, and 10 of them
  // fill 9 such steps, about 115.7°.
  expect(circle.getPropertyByKey('fillAngle')).toBeCloseTo((90 / 7) * 9)
  circle.setProperty('fillAngle', 360)
  expect(circle.getPropertyByKey('itemAngle')).toBeCloseTo(36)
})

test('a path: as many items as fit, and rows on the side of the grip', () => {
  const upright = { x1: 0, y1: 0, x2: 0, y2: 1000 }
  const one = make<DbPathArray>('pathArray', {
    ...along,
    base: { x: 0, y: 0 },
    rows: 3,
    items: 4,
    itemSpacing: 300,
    pathEntity: path('line', upright),
  })
  const grip = (kind: string, x: number, y: number) =>
    one.moveGripPointsAt(
      one.getGripPoints().findIndex((g) => g.kind === kind),
      { x, y },
    )
  // The path runs upwards, and 21 to the right is 4.2 spacings of 5, so there are 4 spacings and 5
  // rows. Rows on the right have a negative spacing.
  grip('row count', 21, 500)
  expect([one.attrs.rows, one.attrs.rowSpacing]).toEqual([5, -5])
  grip('row spacing', -8, 70)
  expect(one.attrs.rowSpacing).toBeCloseTo(8)
  // The place of the grip along the path, 200, becomes the spacing, and the number of items grows
  // from 4 to 5.
  grip('item spacing', 3, 200)
  expect([one.attrs.items, one.attrs.itemSpacing]).toEqual([5, 200])
  const round = make<DbPathArray>('pathArray', { ...along, pathEntity: path('circle', { cx: 0, cy: 20, radius: 10 }) })
  // The opposite side is half the circumference away, about 31.4, so two items use up the circle
  // and a third would stand on the first.
  round.moveGripPointsAt(1, { x: -10, y: 20 })
  expect(round.attrs.items).toBe(2)
  one.setProperty('itemSpacing', 0)
  expect(one.getAllEntities()).toEqual([])
})

test('trimming one item leaves plain entities', () => {
  const one = make<DbRectArray>('rectArray', { ...grid, rotate: 0 })
  // Both points lie on the first item's line, from its start to its middle.
  const cut = [
    { x: 11, y: 20 },
    { x: 12.5, y: 21 },
  ]
  expect(one.getTrimTwoPoints({ x: 12, y: 20 + 2 / 3 }, [cut[1]])).toEqual(cut)
  expect(one.createTrimPreviewEntity(cut)?.getEndPoints()).toEqual(cut)
  const rest = one.getTrimResult([cut])
  // Eleven items are left whole and the cut one leaves a single piece, which makes 12 lines.
  expect(rest.map(({ type }) => type)).toEqual(Array(12).fill('line'))
  expect(rest[0].attrs).toMatchObject({ x1: 12.5, y1: 21, x2: 14, y2: 22 })
})

test('references in arrays inside a block that contains itself, unevenly scaled', () => {
  const extract = drawing.createExtract<DbExtract>({
    name: 'knot',
    nestedEntities: [{ ...segment.attrs, typeName: 'line' }],
  })
  // The extract is added before the array is made, since one of the array's sources refers to it.
  // Putting the array into the extract then closes the loop.
  drawing.addExtract(extract)
  const source = { typeName: 'blockReference', attrs: { extractId: extract.selId } }
  const own = { base: { x: 0, y: 0 }, dataArray: [segment, source], ...grid, rotate: 0 }
  extract.setEntities([...extract.entities(), drawing.createTempEntity('rectArray', own)])
  const reference = drawing.createNormalEntity<DbBlockReference>('blockReference', { extractId: extract.selId, sx: 2 })
  expect(reference.getChildrenSize()).toBeGreaterThan(1)
  const lines = reference.entities().filter(({ typeName }) => typeName === 'line')
  // One line of the block's own and one for each of the 3 × 4 items. The references back to the
  // block add no lines.
  expect(lines).toHaveLength(13)
  expect(lines.every((one) => reference.isIntersectedWith({ ...one.getEndPoints()[1], width: 0.1, height: 0.1 }))).toBe(
    true,
  )
})

test('through the server: an array follows its path', async () => {
  const server = await startTestServer()
  try {
    const { id: drawingId } = await server.newDrawing()
    const client = () => openHeadless({ url: server.url, token: server.token, drawingId, features })
    const a = await client()
    const t = a.transaction()
    const guide = t.newEntity('line', { x1: 0, y1: 0, x2: 30, y2: 0 })
    // The path is named by the client's identifier, as the line is created in the same transaction
    // and has not been stored yet.
    t.newEntity('pathArray', {
      ...along,
      base: { x: 0, y: 0 },
      dataArray,
      associateId: guide.selId,
      pathEntity: path('line', { x1: 0, y1: 0, x2: 30, y2: 0 }),
    })
    await t.commit('array', undefined, undefined, true)
    const found = (d: DbDrawing) => d.entities().find((e) => e.typeName === 'pathArray') as DbPathArray
    // The commit has put the stored identifier in place of the client's.
    expect(found(a.drawing).attrs.associateId).toBe(guide.id)

    const next = a.transaction()
    guide.moveGripPointsAt(2, { x: 0, y: 30 })
    next.updateEntity(guide)
    await next.commit('move', undefined, undefined, true)
    const array = found(a.drawing)
    // The path now points upwards, so the source turns by 90° and its ends become (0, 1) and (-2,
    // 4). The second item stands 6 further up, which gives (0, 7) and (-2, 10).
    expect(seen(array.getAllEntities())).toContain('0 7 -2 10')
    // A client that joins later builds the array from the stored record alone and must see the
    // same.
    const b = await client()
    expect(seen(found(b.drawing).getAllEntities())).toEqual(seen(array.getAllEntities()))
    await a.undo()
    // Undoing the move of the line must bring the array back too: the second item is again the
    // source shifted by 6 to the right.
    expect(seen(found(a.drawing).getAllEntities())).toContain('7 0 10 2')
    for (const one of [a, b]) one.close()
  } finally {
    await server.close()
  }
})
