/*
 * Exercises hatches through their public methods: area, drawing, picking, changing, cutting, and
 * following the entities that bound them. Boundaries are written as plain loop records, turned
 * into JSON for a temporary hatch, and read back from its attributes after a change, so the stored
 * form is tested along with the geometry. Most cases share one drawing, and a test that registers
 * a pattern or adds a cutter there takes it out again. The tests on following a boundary build a
 * drawing of their own and run changes through a transaction, since the hatch reacts during its
 * pre-commit step.
 */
import { describe, expect, test } from 'vitest'
import { DbTransaction } from '#database/commit/transaction/transaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import arcFeature from '../arc/feature.ts'
import circleFeature from '../circle/feature.ts'
import type { DbCurve } from '../base/curve.ts'
import ellipseFeature from '../ellipse/feature.ts'
import lineFeature from '../line/feature.ts'
import polylineFeature from '../polyline/feature.ts'
import rectFeature from '../rect/feature.ts'
import { compareHatchCon, createTrimPreviewHatch, subOtherHatch } from './contours.ts'
import hatchFeature from './feature.ts'
import { DbHatch } from './hatch.ts'
import type { HatchAttrs } from './hatchAttrs.ts'
import type { LoopRecord } from './loops.ts'

const features = [lineFeature, arcFeature, circleFeature, ellipseFeature, polylineFeature, rectFeature, hatchFeature]
const drawing = testDrawing(features)

const at = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): LoopRecord => ({ typeName: 'line', x1, y1, x2, y2 })
const circle = (cx: number, cy: number, radius: number): LoopRecord => ({ typeName: 'circle', cx, cy, radius })
/**
 * The sides run counterclockwise from the lower left corner, each starting where the one before
 * ends. Side i therefore starts at corner i, which lets later tests read the corners from x1 and
 * y1 alone.
 */
const square = (x: number, y: number, size: number): LoopRecord[] => [
  line(x, y, x + size, y),
  line(x + size, y, x + size, y + size),
  line(x + size, y + size, x, y + size),
  line(x, y + size, x, y),
]
/**
 * The given attributes are spread last, so a test can replace even the boundary made from the
 * loops.
 */
const hatch = (loops: LoopRecord[][], attrs: Partial<HatchAttrs> = {}) =>
  drawing.createTempEntity<DbHatch>('hatch', { pathGraphics: JSON.stringify(loops), ...attrs })
const loopsIn = (entity: DbHatch): LoopRecord[][] => JSON.parse(entity.attrs.pathGraphics!)
/**
 * A rectangle hangs down from its y, so half the size is added there to centre it on the point: a
 * pick at (20, 15) spans y from 15.05 down to 14.95.
 */
const pick = (x: number, y: number, size = 0.1): Rect => ({
  x: x - size / 2,
  y: y + size / 2,
  width: size,
  height: size,
})

describe('areas', () => {
  // Filling goes by nesting depth, not by the order of the loops. The pillar takes 4 from 100, and
  // the island inside it gives 1 back, hence 97. The crossing squares share a strip 2 wide and 4
  // high: it lies in two loops and stays empty, which leaves 92 of the first square and 8 of the
  // second. The old records name their kind under type instead of typeName and must still be read.
  test.each([
    { of: 'a room with a pillar', loops: [square(0, 0, 10), square(4, 4, 2)], area: 96 },
    {
      of: 'a pillar stored before its room, with an island',
      loops: [square(4, 4, 2), square(0, 0, 10), square(4.5, 4.5, 1)],
      area: 97,
    },
    { of: 'sides in any order and direction', loops: [[0, 2, 1, 3].map((i) => square(0, 0, 10)[i])], area: 100 },
    { of: 'a circle', loops: [[circle(0, 0, 1)]], area: Math.PI },
    { of: 'loops that cross', loops: [square(0, 0, 10), square(8, 0, 4)], area: 100 - 8 + 8 },
    {
      of: 'old records',
      loops: [square(0, 0, 10).map(({ typeName: type, ...rest }) => ({ type, ...rest }) as never)],
      area: 100,
    },
  ])('$of', ({ loops, area }) => expect(hatch(loops).getArea()).toBeCloseTo(area, 4))
})

/**
 * The hole lies inside the first area, while the third square stands apart from both.
 */
const [area, hole, other] = [square(0, 0, 100), square(40, 40, 20), square(200, 0, 50)]
test.each([
  { of: 'an area before its hole', loops: [area, hole, other], next: [area, hole, other] },
  { of: 'a hole before its area', loops: [hole, area], next: [area, hole] },
  { of: 'a hole behind another area', loops: [area, other, hole], next: [area, hole, other] },
  { of: 'areas beside each other', loops: [other, area], next: [other, area] },
])('$of: moved, areas are written with their holes behind them', ({ loops, next }) => {
  const moved = hatch(loops)
  // The cases reuse the same arrays, so comparing by identity tells whether a loop changes its
  // place. With area, other, hole the second entry already differs, and sorting is needed.
  expect(moved.checkAreasNeedSort()).toBe(loops.some((loop, i) => loop !== next[i]))
  // A move by nothing is enough to have the loops written again, and it keeps the coordinates
  // comparable with the input.
  moved.translate(at(0, 0))
  expect(loopsIn(moved)).toMatchObject(next)
})

describe('drawing', () => {
  const draw = (entity: DbHatch) => {
    const renderer = recordingRenderer()
    entity.draw(renderer, renderOptions)
    return renderer.calls
  }

  test('a solid area with its hole, in the colours of a gradient', () => {
    const colors = ['#ff0000', 'ByLayer']
    const [mesh] = draw(
      hatch([square(0, 0, 10), square(4, 4, 2)], { gradient: true, gradientName: 'SPHERICAL', gradientColors: colors }),
    )
    const [points, fill, { holes }] = mesh.args
    expect(mesh.op).toBe('drawMeshPoints')
    // The holes are given as start indexes into the one list of points, so the point at the first
    // index is the first corner of the pillar.
    expect(points[holes[0]]).toEqual(at(4, 4))
    // The renderer gets resolved colours: ByLayer arrives as 7, the colour of the layer here.
    expect(fill).toEqual({ type: 'SPHERICAL', colors: ['#ff0000', '7'] })
  })

  test('the lines of a pattern, scaled, turned and moved to its origin, on a background', () => {
    const calls = draw(
      hatch([square(0, 0, 10)], {
        patternName: 'BRICK',
        patternScale: 2,
        patternAngle: Math.PI / 2,
        originPoint: at(1, 0),
        backgroundColor: '3',
      }),
    )
    // The order of the calls is checked too. The last one comes for each hatch, even for one whose
    // boundary can't be read, as the test after next shows.
    expect(calls.map(({ op }) => op)).toEqual(['drawHatchPattern', 'drawMeshPoints', 'drawSubGeometries'])
    const [{ patterns, loops }] = calls[0].args
    expect(patterns[1].angle).toBeCloseTo(Math.PI)
    // Scale 2 doubles lengths along and across the lines, so at scale 1 this family has offset (2,
    // 3) and dashes 2 and -2. The base is the origin point itself, unscaled.
    expect(patterns[1]).toMatchObject({ base: at(1, 0), offset: { x: 4, y: 6 }, dashes: [4, -4] })
    expect(loops).toHaveLength(1)
    expect(calls[1].args[1]).toBe('3')
  })

  test('a boundary that can not be read draws nothing', () => {
    const broken = drawing.createTempEntity<DbHatch>('hatch', { pathGraphics: 'no loops' })
    expect(draw(broken).map(({ op }) => op)).toEqual(['drawSubGeometries'])
    expect(broken.validAttrs()).toEqual(["字段 'pathGraphics' 需要是一个非空数据"])
    // This boundary is valid JSON, but its record is no curve that can bound an area, so it's
    // reported as well.
    expect(hatch([[{ typeName: 'table' }]]).validAttrs()).toHaveLength(1)
  })
})

test('patterns by name, by identifier, by the grid, or the one that stands in', () => {
  const lines = [{ dlineAngle: 30, basePoint: at(1, 2), patternOffset: at(3, 4) }]
  const own = drawing.createObject('hatchPattern', { name: 'Own', patternLines: lines })
  own.onCreate(own.attrs)
  const patternOf = (attrs: Partial<HatchAttrs>) =>
    hatch([square(0, 0, 10)], { solidFill: false, ...attrs }).getPattern()
  // A family is a flat list: angle in degrees, base x and y, offset x and y, then dashes if it has
  // them.
  expect(patternOf({ patternName: 'Own' })).toEqual([[30, 1, 2, 3, 4]])
  // The scale doubles the four lengths and leaves the angle of 30 alone.
  expect(patternOf({ hatchPatternId: own.cid, patternScale: 2 })).toEqual([[30, 2, 4, 6, 8]])
  expect(patternOf({ patternName: 'Unknown' })).toEqual(patternOf({ patternName: 'ANGLE' }))
  drawing.config.gridSpace = { x: 10, y: 5 }
  // Without dashes the last number is the distance between lines. The first family takes it from
  // the y spacing, 5 · 2 = 10, the second from the x spacing, 10 · 2 = 20.
  expect(patternOf({ patternName: 'GRID', patternScale: 2 }).map((family) => family.at(-1))).toEqual([10, 20])
  own.onDestroy()
  expect(patternOf({ patternName: 'Own' })).toEqual(patternOf({ patternName: 'ANGLE' }))
})

describe('picking', () => {
  const loops = [square(0, 0, 100), square(40, 40, 20)]
  const lines = { patternName: 'LINE', patternScale: 10, solidFill: false }
  // A patterned hatch is hit on its lines only, unless a background fills the gaps: the same place
  // (20, 15) misses without one and hits with one.
  test.each([
    { of: 'a solid area', attrs: {}, place: at(20, 15), isHit: true },
    { of: 'its hole', attrs: {}, place: at(50, 50), isHit: false },
    { of: 'a pattern line', attrs: lines, place: at(20, 30), isHit: true },
    { of: 'the paper between the lines', attrs: lines, place: at(20, 15), isHit: false },
    { of: 'the background between them', attrs: { ...lines, backgroundColor: '7' }, place: at(20, 15), isHit: true },
  ])('$of', ({ attrs, place, isHit }) => {
    expect(hatch(loops, attrs).isIntersectedWith(pick(place.x, place.y))).toBe(isHit)
  })

  test('a window that a turned block turned', () => {
    // From its corner to the left and upwards.
    const turned = (x: number, y: number): Rect => ({ x, y, width: 20, height: 8, angle: Math.PI })
    // Turned by half a circle, the window covers x from 90 to 110 and crosses the right side at
    // 100. Read without its angle it would start at 110 and miss.
    expect(hatch(loops).isIntersectedWith(turned(110, 50))).toBe(true)
    // Here the window covers x from -21 to -1 and stays outside, though without the angle it would
    // reach in to 19.
    expect(hatch(loops).isIntersectedWith(turned(-1, 50))).toBe(false)
    expect(hatch(loops, lines).isIntersectedWith(turned(80, 11))).toBe(false)
  })

  test('the lines of a pattern are where an unevenly scaled block shows them', () => {
    const placed = hatch(loops, { ...lines, patternAngle: Math.PI / 4 })
    // Taken before the placement, because the expected distance is worked out from the unplaced
    // one.
    const from = placed.getPattern()[0]
    placed.placeBy({ a: 3, b: 0, c: 0, d: 1, tx: 0, ty: 0 })
    // The direction (1, 1) becomes (3, 1), so 45 degrees turn into about 18.4.
    const [angle, , , , spacing] = placed.getPattern()[0]
    expect([from[0], angle]).toEqual([45, expect.closeTo((Math.atan2(1, 3) * 180) / Math.PI)])
    // Lines y = x + n·d·√2 become y = x / 3 + n·d·√2, which lie 3 / √10 of that apart.
    expect(Math.abs(spacing)).toBeCloseTo((Math.abs(from[4]) * Math.SQRT2 * 3) / Math.sqrt(10))
  })
})

describe('changing', () => {
  const make = () =>
    hatch([[circle(5, 5, 2)], square(10, 0, 4)], { patternName: 'BRICK', solidFill: false, originPoint: at(1, 0) })

  test('moved and turned, the pattern goes along; scaled, its lines spread', () => {
    const one = make()
    one.translate(at(10, 0))
    one.rotate(Math.PI / 2)
    one.scale(at(0, 0), 2)
    // The centre goes from (5, 5) to (15, 5), then (-5, 15), then (-10, 30). The pattern origin
    // goes from (1, 0) to (11, 0) and (0, 11), and the scaling leaves it there.
    expect(loopsIn(one)[0][0]).toMatchObject({ cx: expect.closeTo(-10), cy: expect.closeTo(30), radius: 4 })
    expect(one.attrs).toMatchObject({ patternScale: 2, patternAngle: Math.PI / 2 })
    expect(one.attrs.originPoint!.y).toBeCloseTo(11)
  })

  test('mirrored, its outline turns and its pattern does not', () => {
    const one = make()
    one.mirror(at(0, 0), at(0, 1))
    expect(loopsIn(one)[0][0]).toMatchObject({ cx: -5, cy: 5 })
    expect(one.attrs.patternAngle).toBe(0)
  })

  test('scaled unevenly, a circle becomes an ellipse and the pattern is kept apart', () => {
    const one = make()
    one.transformBy(new Matrix().scale(2, 1))
    expect(loopsIn(one)[0][0]).toMatchObject({ typeName: 'ellipse', rx: 4, ry: 2 })
    expect(one.attrs.patternScale).toBe(1)
    // Bricks twice as long: their upright joints stand twice as far apart.
    expect(one.getPattern()[1].slice(3)).toEqual([2, 6, 2, -2].map((value) => expect.closeTo(value)))
    // An even transform after an uneven one must not fold the earlier stretching into
    // patternScale, which can't express it.
    one.transformBy(new Matrix().rotate(0.3))
    expect(one.attrs.patternScale).toBe(1)
  })

  test('a dragged corner takes both its sides along', () => {
    const one = hatch([square(0, 0, 4)])
    // The first match is the end of the second side. The third side starts at the same corner and
    // has to follow it.
    const corner = one.getGripPoints().findIndex(({ x, y }, i) => i > 0 && x === 4 && y === 4)
    one.moveGripPointsAt(corner, at(6, 6))
    expect(loopsIn(one)[0].map(({ x1, y1 }) => [x1, y1])).toEqual([
      [0, 0],
      [4, 0],
      [6, 6],
      [0, 4],
    ])
    // The window reaches from y = 7 down to 3 and takes in the corners (6, 6) and (0, 4). Each
    // belongs to two sides, yet must rise by 1 just once.
    one.updateStretchModel(one.getSelectPoints({ x: -1, y: 7, width: 8, height: 4 }), at(0, 1))
    expect(loopsIn(one)[0].map(({ x1, y1 }) => [x1, y1])).toEqual([
      [0, 0],
      [4, 0],
      [6, 7],
      [0, 5],
    ])
  })

  test('properties', () => {
    const one = make()
    one.setProperty('patternName', 'SOLID')
    // Choosing SOLID also clears the reference to a stored pattern, so that the two can't
    // disagree.
    expect(one.attrs).toMatchObject({ solidFill: true, hatchPatternId: null })
    expect(one.getPropertyByKey('patternName')).toBe('SOLID')
    // The property is in degrees, the attribute in radians.
    one.setProperty('patternAngle', 180)
    expect(one.attrs.patternAngle).toBeCloseTo(Math.PI)
    one.replaceAttrs({ ...one.attrs, gradientColors: ['1', '2'] })
    one.setProperty('secondColor', '3')
    one.setProperty('associative', true)
    expect(one.attrs).toMatchObject({ gradientColors: ['1', '3'] })
    // No entities are bound to this hatch, and the flag stays off although it was set.
    expect(one.attrs.associative).toBeFalsy()
    const other = make()
    other.format(one)
    expect(other.isSolidFill()).toBe(true)
    expect(other.checkSimilar(make())).toBe(false)
    expect(make().checkSimilar(make())).toBe(true)
    // Of two alike in two blocks only one was drawn yet.
    const [drawn, read] = [make(), make()]
    // Within this loop the name hatch means the entity and hides the helper above.
    for (const hatch of [drawn, read]) hatch.replaceAttrs({ ...hatch.attrs, color: 'ByBlock' })
    drawn.setParentStyle({ ...drawn.getRenderStyle(), color: '1' })
    // The parent style resolves ByBlock for one of them only, so their colours differ. Similarity
    // must not depend on what has been drawn so far.
    expect([drawn.color === read.color, drawn.checkSimilar(read)]).toEqual([false, true])
  })
})

describe('cutting', () => {
  test('what two hatches share is taken away', () => {
    // The shared corner is 4 by 4, which leaves 100 - 16 = 84 in an L shape with six sides.
    const rest = subOtherHatch(hatch([square(0, 0, 10)]), hatch([square(6, 6, 10)]))
    expect(rest).toHaveLength(1)
    const cut = drawing.createTempEntity<DbHatch>('hatch', rest[0].attrs)
    expect(cut.getArea()).toBeCloseTo(84)
    expect(loopsIn(cut)[0]).toHaveLength(6)
    // A hatch that lies wholly within the other leaves nothing, not an empty hatch.
    expect(subOtherHatch(hatch([square(2, 2, 1)]), hatch([square(0, 0, 10)]))).toEqual([])
  })

  test('the part under the pointer that a cutting line leaves', () => {
    const cutter = drawing.createNormalEntity('line', { ...line(-1, 3, 11, 3), parent_id: drawing.id })
    // Cutters are looked up in the drawing by identifier, so the line has to be added first. Only
    // the keys of the cuts are used, hence the empty list as value below.
    drawing.addEntity(cutter)
    const whole = hatch([square(0, 0, 10), square(4, 5, 1)])
    const preview = (p: Point) =>
      createTrimPreviewHatch(whole, { [cutter.selId]: [] }, p, drawing) as DbHatch | undefined
    // Below the line lie 10 · 3 = 30, above it 70 less the hole of 1. The last point is inside the
    // hole, where the hatch itself isn't hit.
    expect(preview(at(1, 1))?.getArea()).toBeCloseTo(30)
    expect(preview(at(1, 8))?.getArea()).toBeCloseTo(69)
    expect(preview(at(4.5, 5.5))).toBeUndefined()
    drawing.destroyEntity(cutter)
  })

  test('a polyline bounds what its segments bound', () => {
    const corners = [at(0, 0), at(4, 0), at(4, 4), at(0, 4)]
    const dataArray = corners.map((startPoint, i) => ({ type: 'line', startPoint, endPoint: corners[(i + 1) % 4] }))
    const polyline = [{ typeName: 'polylinePlus', dataArray }]
    // One polyline record stands against four line records: curves are compared, not records, and
    // each list has to cover the other. The second case fails on the number of loops, the third on
    // the sides.
    expect(compareHatchCon([polyline], [square(0, 0, 4)])).toBe(true)
    expect(compareHatchCon([polyline], [square(0, 0, 4), square(1, 1, 1)])).toBe(false)
    expect(compareHatchCon([polyline], [square(0, 0, 5)])).toBe(false)
  })
})

describe('following the boundary', () => {
  const hash = '0123456789abcdef0123456789abcdef'
  const setUp = () => {
    const plan = testDrawing(features, { id: `3:${hash}` })
    const make = (record: LoopRecord, index: number) =>
      plan.createNormalEntity<DbCurve>(record.typeName, { ...record, id: `4:${hash}:${index}`, parent_id: plan.id })
    const walls = square(0, 0, 10).map(make)
    const pillar = make(circle(5, 5, 1), 9)
    // The identifiers in assocIds run parallel to pathGraphics: one list for each loop, and in it
    // one identifier for each curve, in the same order.
    const room = plan.createNormalEntity<DbHatch>('hatch', {
      id: `22:${hash}:10`,
      parent_id: plan.id,
      associative: true,
      assocIds: [walls.map((wall) => wall.selId), [pillar.selId]],
      pathGraphics: JSON.stringify([square(0, 0, 10), [circle(5, 5, 1)]]),
    })
    plan.addEntity([...walls, pillar, room])
    // Sorts each entity by whether it's destroyed and runs only the pre-commit step, in which
    // hatches catch up with their boundary. The returned transaction shows what else was updated.
    const commit = (...changed: DbEntity[]) => {
      const transaction = new DbTransaction(plan)
      for (const entity of changed)
        entity.isDestroyed() ? transaction.destroyEntity(entity) : transaction.updateEntity(entity)
      transaction.preCommit()
      return transaction
    }
    return { plan, walls, pillar, room, commit }
  }

  test('a moved wall and a moved pillar', () => {
    const { walls, pillar, room, commit } = setUp()
    walls[1].translate(at(2, 0))
    // Grip 2 is the end of a line and grip 0 its start, so both neighbours are stretched to the
    // moved wall and the loop stays closed at 12 by 10.
    walls[0].moveGripPointsAt(2, at(12, 0))
    walls[2].moveGripPointsAt(0, at(12, 10))
    pillar.translate(at(1, 0))
    const { updateItems } = commit(walls[0], walls[1], walls[2], pillar)
    expect([...updateItems.values()]).toContain(room)
    expect(room.getArea()).toBeCloseTo(120 - Math.PI, 2)
    expect(room.isValidAssocObj()).toBe(true)
  })

  test('a room that is moved until its wall crosses the pillar keeps what the pillar leaves of it', () => {
    const { walls, room, commit } = setUp()
    // The left wall now runs through the centre of the pillar at (5, 5), so half of the circle, π
    // / 2, is cut from the room.
    for (const wall of walls) wall.translate(at(5, 0))
    commit(...walls)
    expect(room.getArea()).toBeCloseTo(100 - Math.PI / 2, 1)
    expect(room.attrs.associative).toBe(true)
  })

  test('a turned rectangle', () => {
    const { plan, commit } = setUp()
    const frame = plan.createNormalEntity<DbCurve>('rect', {
      ...{ id: `14:${hash}:20`, parent_id: plan.id },
      ...{ x: 50, y: 0, width: 10, height: 10, angle: Math.PI / 4 },
    })
    const sides = frame.explode().map(({ typeName, attributes }) => ({ typeName, ...attributes }))
    const area = plan.createNormalEntity<DbHatch>('hatch', {
      ...{ id: `22:${hash}:21`, parent_id: plan.id, associative: true },
      assocIds: [sides.map(() => frame.selId)],
      pathGraphics: JSON.stringify([sides]),
    })
    plan.addEntity([frame, area])
    frame.translate(at(20, 0))
    commit(frame)
    expect(area.bbox().minX).toBeCloseTo(frame.bbox().minX)
  })

  test('a new colour changes nothing', () => {
    const { walls, room, commit } = setUp()
    walls[0].setProperty('color', '3')
    // The wall is in the transaction, but its shape is the same, so the hatch must not be written
    // again.
    expect([...commit(walls[0]).updateItems.values()]).not.toContain(room)
  })

  test('an opened boundary leaves the hatch as it was, on its own', () => {
    const { walls, room, commit } = setUp()
    // Called with true, this marks the wall as destroyed, which is what commit looks at.
    walls[0].isDestroyed(true)
    commit(walls[0])
    expect(room.getArea()).toBeCloseTo(100 - Math.PI, 2)
    expect(room.attrs).toMatchObject({ associative: false, assocIds: [] })
  })

  test('a hatch that was moved away does not jump back', () => {
    const { walls, room, commit } = setUp()
    room.translate(at(50, 0))
    commit(room)
    room.setAttrsToOrigin()
    walls[0].translate(at(0, -1))
    commit(walls[0])
    // The hatch no longer lies on its walls, so a later change of a wall ends the association
    // instead of pulling it back.
    expect(room.bbox().minX).toBe(50)
    expect(room.attrs.associative).toBe(false)
  })

  test('client identifiers are replaced, wherever they stand among the others', () => {
    const { walls, room } = setUp()
    const fresh = room.drawing.createNormalEntity('line', line(0, 0, 1, 1))
    // Kept before the line gets its lasting identifier, because the map below is keyed by the
    // client one.
    const cid = fresh.cid
    room.replaceAttrs({ ...room.attrs, assocIds: [[walls[0].selId, cid]] })
    fresh.replaceAttrs({ ...fresh.attrs, id: `4:${hash}:20` }, true)
    room.updateAssociateCidToId(new Map([[cid, fresh]]))
    expect(room.attrs.assocIds).toEqual([[walls[0].selId, `4:${hash}:20`]])
  })
})

test('too many entities for a search', () => {
  const lines = Array.from({ length: 3334 }, () => drawing.createTempEntity('line', line(0, 0, 1, 1)))
  // The limit lies exactly between the two: 3333 entities are accepted, 3334 are too many.
  expect(DbHatch.isLimitMaxEntity(lines.slice(1))).toBe(false)
  expect(DbHatch.isLimitMaxEntity(lines)).toBe(true)
})
