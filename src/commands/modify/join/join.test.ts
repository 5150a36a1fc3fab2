/*
 * Checks how curves are joined, mostly by calling mergeEntities directly and at the end through
 * the command. The function gives three lists: entities left alone, entities used up, and
 * descriptions of what to create. Chains that meet end to end become polylines, lines on one
 * straight line become a line, and arcs of one circle or ellipse become an arc or the whole curve.
 * Many cases run through each picking order, since the result should not depend on it.
 */
import { beforeEach, expect, test } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import arcClass from '#database/entities/arc/feature.ts'
import circleClass from '#database/entities/circle/feature.ts'
import ellipseClass from '#database/entities/ellipse/feature.ts'
import ellipseArcClass from '#database/entities/ellipseArc/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import polylineClass from '#database/entities/polyline/feature.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { arcBetween, arcMiddle, arcSweep } from '#geometry/arc/arcMath.ts'
import { arcAngles, ellipseArcBetween } from '#geometry/ellipse/ellipseArcMath.ts'
import { ellipsePoint } from '#geometry/ellipse/ellipseMath.ts'
import { lineItem } from '#geometry/polyline/items.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import join from './feature.ts'
import { mergeEntities } from './mergeEntities.ts'

let editor: FakeEditor
/**
 * Counts on across tests and is never reset, so that no two stored entities share an id.
 */
let index = 0

beforeEach(() => {
  editor = new FakeEditor([arcClass, circleClass, ellipseClass, ellipseArcClass, lineClass, polylineClass, join])
})

const p = (x: number, y: number): Point => ({ x, y })
const store = (type: string, attrs: object): DbEntity => editor.store(type, ++index, attrs)
const line = (x1: number, y1: number, x2: number, y2: number) => store(ObjectNameEnum.Line, { x1, y1, x2, y2 })

const center = p(500, 500)
/** Between two directions, in degrees. */
const arc = (from: number, to: number, isSweep = false, radius = 100) =>
  store(
    ObjectNameEnum.Arc,
    arcBetween(center, polar(center, radius, toRadian(from)), polar(center, radius, toRadian(to)), isSweep),
  )

const ellipse = { cx: 500, cy: 500, rx: 200, ry: 100, angle: 0.3 }
const ellipseArc = (from: number, to: number) =>
  store(
    ObjectNameEnum.EllipseArc,
    ellipseArcBetween(ellipse, ellipsePoint(ellipse, toRadian(from)), ellipsePoint(ellipse, toRadian(to)), false),
  )

/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise treat as different.
 */
const round = (value: number) => Math.round(value * 1e3) / 1e3 + 0

/** In every order in which the entities can be picked. */
function orders<T>(list: T[]): T[][] {
  // Puts each element first in turn and appends the orders of the rest, so three entities give 6
  // lists and four give 24.
  return list.length < 2
    ? [list]
    : list.flatMap((one, i) => orders(list.filter((_, k) => k !== i)).map((rest) => [one, ...rest]))
}

test('lines, arcs and polylines that meet end to end become one polyline, whatever order they were picked in', () => {
  // The first segment has the widths 2 and 3, by which it can be recognised after joining.
  const polyline = store(ObjectNameEnum.PolylinePlus, {
    dataArray: [lineItem(p(0, 0), p(50, 50), 2, 3), lineItem(p(50, 50), p(100, 0))],
  })
  const bend = store(ObjectNameEnum.Arc, {
    start: p(200, 0),
    end: p(100, 0),
    radius: 50,
    isLargeArc: false,
    isSweep: false,
  })
  // End to end the chain runs from -100 over 0, 50, 100 and 200 to 300. The two lines, the arc and
  // the two polyline segments make five items.
  const all = [line(200, 0, 300, 100), bend, polyline, line(-100, 0, 0, 0)]
  for (const picked of orders(all)) {
    const [left, consumed, [{ type, attrs }]] = mergeEntities(picked) as [DbEntity[], DbEntity[], any[]]
    expect([left, consumed.length, type, attrs.closed]).toEqual([[], 4, ObjectNameEnum.PolylinePlus, false])
    const items: any[] = attrs.dataArray
    expect(items).toHaveLength(5)
    // Compared exactly, so a segment that was turned round must have had its start and end
    // exchanged.
    for (let i = 1; i < items.length; i++) expect(items[i].startPoint).toEqual(items[i - 1].endPoint)
    // The direction of the chain depends on what was picked first, so the two outer ends are
    // sorted before comparing.
    expect([items[0].startPoint.x, items[4].endPoint.x].sort((a, b) => a - b)).toEqual([-100, 300])
    // The sum 2 + 3 stays 5 when the segment is reversed, so the test holds for both directions
    // and shows that the widths are kept.
    expect(items.filter(({ startWidth, endWidth }) => startWidth + endWidth === 5)).toHaveLength(1)
  }
})

test('separate chains become a polyline each, and one that comes back to its start is closed', () => {
  // The second line runs against the others, so the chain can only close if it is reversed.
  const square = [line(0, 0, 9, 0), line(9, 9, 9, 0), line(9, 9, 0, 9), line(0, 9, 0, 0)]
  const corner = [line(50, 0, 60, 0), line(60, 0, 60, 10)]
  const [left, consumed, created] = mergeEntities([...square, ...corner, line(80, 0, 90, 5)])
  // Four lines of the square and two of the corner are used up; the line from 80,0 touches nothing
  // and is left.
  expect([left.length, consumed.length]).toEqual([1, 6])
  expect(created.map(({ attrs }: any) => [attrs.dataArray.length, attrs.closed])).toEqual([
    [4, true],
    [2, false],
  ])
})

test.each([
  {
    of: 'with a gap',
    lines: [
      [100, 0, 300, 0],
      [900, 0, 500, 0],
    ],
    expected: [100, 0, 900, 0],
  },
  {
    of: 'that touch, which make no polyline',
    lines: [
      [0, 0, 100, 100],
      [100, 100, 300, 300],
    ],
    expected: [0, 0, 300, 300],
  },
  {
    of: 'standing upright, from the highest point down',
    lines: [
      [50, 0, 50, 100],
      [50, 500, 50, 300],
    ],
    expected: [50, 500, 50, 0],
  },
  // Sorted by x alone, the result would lose most of its length.
  {
    of: 'standing nearly upright',
    lines: [
      [50, 0, 50 + 1e-10, 100],
      [50 - 1e-10, 300, 50 + 2e-10, 200],
    ],
    expected: [50, 300, 50, 0],
  },
  {
    of: 'that are only parallel',
    lines: [
      [0, 0, 100, 0],
      [200, 1, 300, 1],
    ],
    expected: undefined,
  },
])('lines $of', ({ lines, expected }) => {
  const [left, consumed, [created]] = mergeEntities(lines.map(([x1, y1, x2, y2]) => line(x1, y1, x2, y2))) as any
  const { x1, y1, x2, y2 } = created?.attrs ?? {}
  // Where nothing is created this compares undefined with undefined; the line below then checks
  // that both entities are left.
  expect(created && [x1, y1, x2, y2].map(round)).toEqual(expected)
  expect([left.length, consumed.length]).toEqual(expected ? [0, 2] : [2, 0])
})

// Pairs are directions in degrees, counted upwards from the first to the second and past 360 if
// need be: 280 to 10 covers 90 degrees.
test.each([
  {
    of: 'two halves',
    arcs: [
      [0, 180],
      [180, 360],
    ],
    expected: 'circle',
  },
  {
    of: 'the same half twice',
    arcs: [
      [0, 180],
      [0, 180],
    ],
    expected: [0, 180],
  },
  {
    of: 'three that overlap all round',
    arcs: [
      [0, 150],
      [140, 290],
      [280, 10],
    ],
    expected: 'circle',
  },
  {
    of: 'touching ones',
    arcs: [
      [330, 30],
      [30, 100],
      [100, 120],
    ],
    expected: [330, 120],
  },
  {
    of: 'one inside another',
    arcs: [
      [10, 200],
      [50, 60],
    ],
    expected: [10, 200],
  },
])('arcs of one circle: $of, in any order and sense', ({ arcs, expected }) => {
  // Each second arc gets its ends exchanged and its sense flipped. It covers the same part of the
  // circle but is stored the other way round.
  const turned = arcs.map(([from, to], i) => (i % 2 ? arc(to, from, true) : arc(from, to)))
  for (const picked of orders(turned)) {
    const [left, consumed, [{ type, attrs }]] = mergeEntities(picked) as any
    expect([left.length, consumed.length]).toEqual([0, arcs.length])
    if (expected === 'circle') expect([type, round(attrs.cx), round(attrs.radius)]).toEqual(['circle', 500, 100])
    else {
      const [from, to] = expected as number[]
      // Adding 360 handles ranges that pass zero: from 330 to 120 gives (120 - 330 + 360) % 360 =
      // 150.
      const sweep = (to - from + 360) % 360
      expect(round((arcSweep(attrs) * 180) / Math.PI)).toBe(sweep)
      // The sweep alone would not tell where the arc lies, so its middle is compared too: 330 + 75
      // = 405, which is the direction 45.
      const { x, y } = polar(center, 100, toRadian(from + sweep / 2))
      expect([arcMiddle(attrs).x, arcMiddle(attrs).y].map(round)).toEqual([x, y].map(round))
    }
  }
})

test('half circles far from the origin, where coordinates are coarse, are a circle', () => {
  // Near 5e8 neighbouring doubles are about 6e-8 apart, so the distance between the ends is not
  // exactly 3.2, twice the radius. An exact or very tight comparison would fail to see two halves.
  const [left, right] = [p(5e8 + 0.1, 3e8), p(5e8 + 3.3, 3e8)]
  const half = { radius: 1.6, isLargeArc: false, isSweep: false }
  const halves = [
    { ...half, start: right, end: left },
    { ...half, start: left, end: right },
  ]
  expect(mergeEntities(halves.map((attrs) => store(ObjectNameEnum.Arc, attrs)))[2][0].type).toBe('circle')
})

test('over gaps arcs are joined clockwise from the first; other circles stay apart', () => {
  const [a, b] = [arc(0, 30), arc(90, 120)]
  const sweepOf = (picked: DbEntity[]) => round((arcSweep((mergeEntities(picked)[2][0] as any).attrs) * 180) / Math.PI)
  // From 30 back by 0 to 90: 300 degrees. From 120 back by 90 to 0: 120.
  expect([sweepOf([a, b]), sweepOf([b, a])]).toEqual([300, 120])
  // The center is the same but the radius is 101 instead of 100, so nothing is created.
  expect(mergeEntities([a, arc(180, 200, false, 101)])[2]).toEqual([])
})

test('elliptical arcs become one or the ellipse, and never part of a polyline', () => {
  const [quarter, rest] = [ellipseArc(0, 90), ellipseArc(90, 360)]
  const [, , [whole]] = mergeEntities([quarter, rest]) as any
  expect([whole.type, round(whole.attrs.rx), round(whole.attrs.angle)]).toEqual([ObjectNameEnum.Ellipse, 200, 0.3])
  // The arcs overlap between 80 and 90. Together they reach from 0 to 200, not the 210 that adding
  // their lengths would give.
  const [, , [part]] = mergeEntities([ellipseArc(80, 200), quarter]) as any
  const [from, to] = arcAngles(part.attrs)
  // The absolute value lets the result run in either sense.
  expect(round((Math.abs(to - from) * 180) / Math.PI)).toBe(200)
  const { x, y } = quarter.attrs.start
  // The line ends exactly where the arc starts, so a missing join is not due to a gap.
  expect(mergeEntities([quarter, line(0, 0, x, y)])[2]).toEqual([])
})

test('the command joins in one step, keeps look and group, and says so when nothing fits', async () => {
  const told: string[] = []
  // Collects the ids of messages in place of showing them. The call hands back a function that
  // undoes the replacement, which has to run at the end.
  const restore = setNotifier({ tell: (id) => void told.push(id), ask: async () => undefined })
  store(ObjectNameEnum.Line, { x1: 100, y1: 100, x2: 200, y2: 100, color: '#ff0000' })
  line(200, 100, 200, 200)
  store(ObjectNameEnum.Circle, { cx: 600, cy: 600, radius: 50 })
  editor.triggerCmd('merge')
  editor.type('all')
  editor.key('Enter')
  const types = () => editor.drawing.entities().map(({ typeName }) => typeName)
  // The circle touches nothing and stays, while both lines are replaced by one polyline that comes
  // after it.
  expect(types()).toEqual([ObjectNameEnum.Circle, ObjectNameEnum.PolylinePlus])
  // Only the first line has a color, and the polyline takes it over.
  expect(editor.drawing.entities()[1].attrs.color).toBe('#ff0000')
  await editor.settled()
  expect(editor.batches).toEqual(['MergeCmd'])

  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  // With entities selected beforehand the command runs at once, without a further Enter.
  editor.triggerCmd('merge')
  expect(told).toEqual(['tips.join.nothing'])
  await editor.settled()
  // The second run saved nothing, so the undo that follows takes back the first join and returns
  // both lines.
  expect(editor.batches).toHaveLength(1)
  await editor.undo()
  expect(types().sort()).toEqual([ObjectNameEnum.Circle, ObjectNameEnum.Line, ObjectNameEnum.Line])
  restore()
})
