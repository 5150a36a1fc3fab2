/*
 * Exercises `SnapUtil` on a fake editor: a test stores entities, asks for the snap at a pointer
 * position and compares kind, place and marks. Timers are faked because tracking starts only after
 * the pointer has rested for a while. The tests at the end run whole drawing commands by clicks,
 * which reach the same `SnapUtil` through the view that `beforeEach` prepares.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { IconKind } from '#database/core/objects/enums.ts'
import arcClass from '#database/entities/arc/feature.ts'
import circleClass from '#database/entities/circle/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import polylineClass from '#database/entities/polyline/feature.ts'
import splineClass from '#database/entities/spline/feature.ts'
import xlineClass from '#database/entities/xline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import drawCircle from '../draw/circle/feature.ts'
import drawLine from '../draw/line/feature.ts'
import { Intersections } from './intersections.ts'
import { SnapUtil } from './snapUtil.ts'

/** One drawing unit is a pixel, so points snap from 10 units away. */
let editor: FakeEditor
let snap: SnapUtil
/** Marks on the screen. */
let icons: Set<unknown>

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number) =>
  editor.store(ObjectNameEnum.Line, 0, { x1, y1, x2, y2 })
const circle = (cx: number, cy: number, radius: number) => editor.store(ObjectNameEnum.Circle, 0, { cx, cy, radius })

beforeEach(() => {
  // Comes before `SnapUtil` is made, so that its timers can be driven by `advanceTimersByTime`.
  vi.useFakeTimers()
  editor = new FakeEditor([
    lineClass,
    polylineClass,
    circleClass,
    arcClass,
    splineClass,
    xlineClass,
    drawLine,
    drawCircle,
  ])
  const view = editor.drawingView
  snap = new SnapUtil(view)
  // The fixed scale of 1 is what makes a drawing unit a pixel, for clicks as well as for direct
  // calls.
  const getSnapPos: typeof view.getSnapPos = (event, _isUseSnap, options, actionType) => ({
    snapRes: snap.getPos(view.getPosByEvent(event), 1, options, actionType),
  })
  // Commands get the same instance as the tests, so setting `snap.nextKinds` affects the next
  // `editor.click`.
  Object.assign(view, { snapUtil: snap, getSnapPos })
  icons = new Set()
  // A mark that only moves stays the same object, so the set needs no listener for moves.
  editor.drawing.events.onAddIcon.addEventListener((added) => {
    for (const icon of added) icons.add(icon)
  })
  editor.drawing.events.onRemoveIcon.addEventListener((gone) => {
    for (const icon of gone) icons.delete(icon)
  })
})
afterEach(() => void vi.useRealTimers())

/**
 * Read at each call, since every test has a new editor.
 */
const settings = () => editor.systemSetting.snapSetting
const kinds = (...snapOptions: string[]) => Object.assign(settings().objectSnap, { snapOptions })
const marks = () => [...(icons as Set<{ type: IconKind }>)].map(({ type }) => type)
/**
 * Lets a second pass with the pointer on one spot, enough for the point there to be tracked.
 */
const rest = (at: Point, startPos?: Point[]) => {
  snap.getPos(at, 1, { startPos })
  vi.advanceTimersByTime(1000)
}

describe('points of entities', () => {
  // At (204, 104) the crossing is 4.1 away and the upright line's middle at (205, 115) is 11. At
  // (600, 451) the centre is 51 away but the circle only 1, so a centre can be reached by way of
  // its curve. Exactly on the centre the distance is 0, which `centerOf` takes as no snap.
  const cases = [
    { of: 'the end in range', at: p(106, 104), expected: ['end', 100, 100] },
    { of: 'nothing beyond the range', at: p(120, 92), expected: [undefined, 120, 92] },
    { of: 'the nearer of middle and crossing', at: p(204, 104), expected: ['intersection', 205, 100] },
    { of: 'the foot of the last point', at: p(352, 96), expected: ['perpendicular', 350, 100] },
    { of: 'a centre by its circle', at: p(600, 451), expected: ['center', 600, 400] },
    { of: 'a centre by itself', at: p(604, 397), expected: ['center', 600, 400] },
    { of: 'no centre under the pointer', at: p(600, 400), expected: [undefined, 600, 400] },
  ]
  test.each(cases)('$of', ({ at, expected: [kind, x, y] }) => {
    line(100, 100, 500, 100)
    line(205, 50, 205, 180)
    circle(600, 400, 50)
    // The start at (350, 350) matters to the perpendicular alone: its foot on the level line is
    // (350, 100).
    const found = snap.getPos(at, 1, { startPos: [p(350, 350)] })
    expect([found.kind, found.snapPos]).toEqual([kind, { x, y }])
    // A mark must appear exactly when a kind was found.
    expect(icons.size > 0).toBe(kind !== undefined)
  })

  test('a place on a curve is never its centre; neither that nor a corner is held to an axis', () => {
    circle(600, 400, 50)
    Object.assign(settings().ortho, { isActive: true })
    // Held to the axis from (500, 380), this pointer would end at (600, 380), as its offsets are
    // 100 and 71. That result would show that Ortho had been applied after all.
    const asked = (options: object) => snap.getPos(p(600, 451), 1, { startPos: [p(500, 380)], ...options }).snapPos
    expect([
      asked({ isOnCurve: true }),
      asked({ isUseOrtho: false }),
      snap.getPos(p(700, 300), 1, { startPos: [p(500, 380)], isUseOrtho: false }).snapPos,
    ]).toEqual([p(600, 451), p(600, 400), p(700, 300)])
  })

  test('the nearest place of a line counts only where it has no other point', () => {
    kinds('end', 'nearest')
    line(100, 100, 500, 100)
    // The end is 8.1 away and the nearest place on the line only 1, yet the end wins.
    expect(snap.getPos(p(108, 101), 1).snapPos).toEqual(p(100, 100))
    expect(snap.getPos(p(130, 104), 1)).toMatchObject({ kind: 'nearest', snapPos: p(130, 100) })
  })

  test('more than ten entities at one place give no crossing', () => {
    kinds('intersection')
    // Each of these lines has its middle at (200, 200), so all ten meet there. Ten is still within
    // the limit; the upright line added below passes through the same point and makes eleven.
    for (let i = 0; i < 10; i++) line(100, 100 + 20 * i, 300, 300 - 20 * i)
    expect(snap.getPos(p(202, 201), 1).kind).toBe('intersection')
    line(200, 50, 200, 350)
    expect(snap.getPos(p(202, 201), 1).kind).toBeUndefined()
  })

  test('a construction line crosses a spline, whichever comes first', () => {
    const { drawing } = editor
    const xline = drawing.createTempEntity('xLine', { basePoint: p(0, 100), unitDir: p(1, 0) })
    const spline = drawing.createTempEntity('spline', { type: 'fitPoint', fitPoints: [p(50, 50), p(50, 150)] })
    // In both orders the construction line has to be the one whose `intersectWith` is called.
    for (const pair of [
      [xline, spline],
      [spline, xline],
    ]) {
      // A new instance for each order keeps a result stored for the first pair from answering the
      // second. No other points may turn up, so neither entity may cross itself.
      const [found, ...others] = new Intersections().getIntersections(pair)
      expect([found.x, found.y, others.length]).toEqual([expect.closeTo(50), expect.closeTo(100), 0])
    }
  })

  test('a point on which an entity insists wins over nearer ones', () => {
    const wall = line(0, 50, 400, 50)
    // Replaced on this one entity only. Its point lies 48 units from the pointer, far out of
    // range, so nothing but the grade of 1 can make it win.
    wall.getOsnapPoints = (kind) => [{ snapPos: p(100, 108), grade: kind === 'end' ? 1 : 0 }]
    line(100, 50, 100, 100)
    expect(snap.getPos(p(100, 60), 1)).toMatchObject({ snapPos: p(100, 108), minDist: 0, model: wall })
  })

  test('commands add kinds, take them away and choose their own; one click may have its own as well', () => {
    line(100, 100, 500, 100)
    const kindAt = (x: number, y: number) => snap.getPos(p(x, y), 1).kind
    snap.disableSnapOptions(['end'])
    snap.enableSnapOptions(['nearest'])
    expect(kindAt(101, 101)).toBe('nearest')
    // Limiting the kinds overrides what was enabled before: 'nearest' no longer answers at (101,
    // 101).
    snap.onlyEnableSomeObjSnap(['mid'])
    expect([kindAt(101, 101), kindAt(301, 101)]).toEqual([undefined, 'mid'])
    snap.resetSnapOptions()
    // Holds through pointer moves and is used up by the click, after which the usual kinds are
    // back.
    snap.nextKinds = ['mid']
    expect(kindAt(101, 101)).toBeUndefined()
    snap.getPos(p(101, 101), 1, {}, 'click')
    expect(kindAt(101, 101)).toBe('end')
  })

  test('with Ortho a place that only the command looks for lies where the axis crosses the line', () => {
    line(100, 300, 500, 340)
    line(100, 80, 500, 100)
    settings().ortho.isActive = true
    const at = (pos: Point) => snap.getPos(pos, 1, { startPos: [p(300, 100)] }).snapPos
    snap.enableSnapOptions(['nearest'])
    // Offsets of 4 and 224 from the start give the upright axis x = 300, which the line crosses at
    // y = 320.
    expect(at(p(304, 324))).toEqual(p(300, 320))
    // Along a line that is nearly parallel there is no crossing to be meant.
    expect(at(p(450, 98))).toEqual(p(450, 100))
    kinds('nearest')
    // Once the user's own settings contain the kind, the place on the line itself counts, here at
    // x ≈ 304.4.
    expect(at(p(304, 324)).x).not.toBe(300)
  })

  test('what changes in the drawing or the settings counts at once, also where the pointer already is', () => {
    // The position is the same each time, so an answer remembered by position alone would fail
    // here.
    const at = () => snap.getPos(p(101, 101), 1).kind
    expect(at()).toBeUndefined()
    const entity = line(100, 100, 500, 100)
    expect(at()).toBe('end')
    settings().objectSnap.isActive = false
    expect(at()).toBeUndefined()
    settings().objectSnap.isActive = true
    editor.drawing.destroyEntity(entity)
    expect(at()).toBeUndefined()
    expect(icons.size).toBe(0)
  })
})

describe('axes and grid', () => {
  // Offsets are taken from (100, 100): 60 against 20 runs level, 10 against 50 upright.
  test.each([
    { of: 'the smaller offset gives way', at: p(160, 120), expected: p(160, 100) },
    { of: 'upwards too', at: p(110, 150), expected: p(100, 150) },
    { of: 'equal offsets run level', at: p(140, 140), expected: p(140, 100) },
  ])('ortho: $of', ({ at, expected }) => {
    settings().ortho.isActive = true
    expect(snap.getPos(at, 1, { startPos: [p(100, 100)] }).snapPos).toEqual(expected)
  })

  test('the grid leaves the coordinate that ortho has fixed', () => {
    Object.assign(settings().grid, { isActive: true, catchSpace: { x: 50, y: 50 } })
    expect(snap.getPos(p(163, 121), 1).snapPos).toEqual(p(150, 100))
    settings().ortho.isActive = true
    // Ortho fixes y at 110, which is no multiple of 50 and must stay, while x = 163 still goes to
    // 150.
    expect(snap.getPos(p(163, 121), 1, { startPos: [p(7, 110)] }).snapPos).toEqual(p(150, 110))
  })

  test('polar angles count from the x axis or from the last segment', () => {
    Object.assign(settings().polar, { isActive: true, deltaAngle: { default: 45, list: [] } })
    const from = [p(100, 100)]
    // The offsets 103 and 98 projected on the 45° line give 100.5 each, 3.5 units from the
    // pointer.
    expect(snap.getPos(p(203, 198), 1, { startPos: from }).snapPos).toEqual(p(200.5, 200.5))
    // A step may do without them.
    expect(snap.getPos(p(203, 198), 1, { startPos: from, isUsePolar: false }).snapPos).toEqual(p(203, 198))
    // 20° off the diagonal no line is near.
    expect(snap.getPos(p(300, 200), 1, { startPos: from }).kind).toBeUndefined()
    settings().polar.measuringAngle = '2'
    settings().polar.deltaAngle.default = 90
    snap.getPos(p(100, 100), 1, {}, 'click')
    // The two clicks make a segment at 45°, which becomes 0° for the angles that follow. With
    // steps of 90° a line then runs at 135° from (200, 200), and (103, 299) falls on it at (102,
    // 298).
    snap.getPos(p(200, 200), 1, { startPos: from }, 'click')
    const square = snap.getPos(p(103, 299), 1, { startPos: [p(200, 200)] })
    expect(square).toMatchObject({ kind: 'polar', snapPos: p(102, 298) })
  })
})

describe('tracking', () => {
  const guides = () => [...editor.previews].filter(({ lineTypeName }) => lineTypeName === 'DASHED').length

  test('lines run from points on which the pointer has rested, and cross', () => {
    line(100, 100, 300, 400)
    snap.getPos(p(101, 101), 1)
    // Leaves the end before the second is over, so the time that passes next must not track it.
    snap.getPos(p(200, 104), 1)
    vi.advanceTimersByTime(1000)
    expect(snap.getPos(p(201, 104), 1).kind).toBeUndefined()
    rest(p(101, 101))
    expect(snap.getPos(p(200, 104), 1)).toMatchObject({ kind: 'hLine', snapPos: p(200, 100) })
    expect([marks(), guides()]).toEqual([['tempTracking'], 1])
    rest(p(301, 401))
    // The level line from (100, 100) and the upright one from (300, 400) meet 5 units from the
    // pointer.
    expect(snap.getPos(p(297, 104), 1)).toMatchObject({ kind: 'guidesIntersection', snapPos: p(300, 100) })
    expect(guides()).toBe(2)
    // A click ends tracking: marks and guide lines go, and the points are no longer followed.
    snap.getPos(p(297, 104), 1, {}, 'click')
    expect([icons.size, guides()]).toEqual([0, 0])
    expect(snap.getPos(p(200, 104), 1).kind).toBeUndefined()
  })

  test('along an axis a tracked point says how far', () => {
    settings().ortho.isActive = true
    line(300, 400, 500, 400)
    rest(p(301, 401))
    expect(snap.getPos(p(306, 60), 1, { startPos: [p(50, 20)] }).snapPos).toEqual(p(300, 20))
  })

  test('a line is drawn out beyond its tracked end, but not followed on itself', () => {
    kinds('end')
    line(100, 100, 400, 400)
    rest(p(401, 401))
    expect(snap.getPos(p(503, 497), 1)).toMatchObject({ kind: 'extensionPoint', snapPos: p(500, 500) })
    // Here the pointer is 4.2 from the line itself, but between its ends, where the extension does
    // not count.
    expect(snap.getPos(p(253, 247), 1).kind).toBeUndefined()
  })

  test('six points at most, the oldest goes first', () => {
    for (let i = 0; i < 7; i++) snap.addTemporaryTrackingPoint(p(100 * i, 100 * i))
    expect(marks()).toHaveLength(6)
    // Only the first point, (0, 0), would give a level line near here, so its absence shows which
    // one was dropped.
    expect(snap.getPos(p(50, 3), 1).kind).toBeUndefined()
    expect(snap.getPos(p(50, 103), 1).kind).toBe('hLine')
  })

  test('each direction can be repeated once, upright ones too', () => {
    kinds('parallelPoint')
    // Without this the upright axis through a tracked point could be taken for the parallel.
    settings().osnapTrack.isActive = false
    const from = [p(500, 100)]
    line(100, 100, 100, 400)
    // Drawn downwards, against the first line, and still the same direction, so resting on it adds
    // no second mark.
    line(200, 400, 200, 100)
    rest(p(102, 300), from)
    rest(p(202, 300), from)
    expect(marks()).toEqual(['parallePointSnap'])
    expect(snap.getPos(p(504, 300), 1, { startPos: from })).toMatchObject({
      kind: 'parallelPoint',
      snapPos: p(500, 300),
    })
  })
})

test('a line touches both circles on which it began and ended as a tangent', () => {
  circle(200, 200, 50)
  circle(600, 200, 50)
  editor.triggerCmd('drawLine')
  // Set again before the second click, because each click uses it up.
  snap.nextKinds = ['tangentPoint']
  editor.click(230, 241)
  snap.nextKinds = ['tangentPoint']
  editor.click(590, 250)
  editor.key('Enter')
  // The third entity, after the two circles. Its start is not settled by the first click near
  // (230, 241): only the second circle fixes the common tangent, which runs along y = 250.
  const { x1, y1, x2, y2 } = editor.drawing.entities()[2].attrs
  expect([x1, y1, x2, y2].map((n) => Math.round(n * 1e6) / 1e6)).toEqual([200, 250, 600, 250])
})

// The circles touch at (550, 300). As a radius from (300, 300) that gives 250; as the end of a
// diameter it gives the centre x = 425 and radius 125. A straight tangent from (300, 300) would
// touch near (591.7, 250.7) instead, so the running command has to matter to the snap.
test.each([
  { way: 'cr', expected: { cx: 300, radius: 250 } },
  { way: '2p', expected: { cx: 425, radius: 125 } },
])('a circle drawn by "$way" touches the one at whose tangent point it ends', ({ way, expected }) => {
  circle(600, 300, 50)
  kinds('tangentPoint')
  editor.triggerCmd('drawCircle', { subType: way })
  editor.click(300, 300)
  editor.click(551, 296)
  expect(editor.drawing.entities().at(-1)?.attrs).toMatchObject({ ...expected, cy: 300 })
})
