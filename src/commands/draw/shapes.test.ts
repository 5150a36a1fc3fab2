/*
 * Runs the drawing commands as a user would and checks what they leave behind. An editor made anew
 * for each test takes typed texts and clicks, and the resulting entities are read straight from
 * its drawing. The names of the committed batches are compared only after the editor has settled,
 * because commits go on behind the command.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { sessionTexts } from '#common/page/storage.ts'
import ellipseClass from '#database/entities/ellipse/feature.ts'
import ellipseArcClass from '#database/entities/ellipseArc/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import pointClass from '#database/entities/point/feature.ts'
import polygonClass from '#database/entities/polygon/feature.ts'
import polylineClass from '#database/entities/polyline/feature.ts'
import rayClass from '#database/entities/ray/feature.ts'
import rectClass from '#database/entities/rect/feature.ts'
import splineClass from '#database/entities/spline/feature.ts'
import xlineClass from '#database/entities/xline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import ellipse from './ellipse/feature.ts'
import line from './line/feature.ts'
import point from './point/feature.ts'
import polygon from './polygon/feature.ts'
import polyline from './polyline/feature.ts'
import ray from './ray/feature.ts'
import rectangle from './rectangle/feature.ts'
import spline from './spline/feature.ts'
import xline from './xline/feature.ts'

const classes = [
  ellipseClass,
  ellipseArcClass,
  lineClass,
  pointClass,
  polygonClass,
  polylineClass,
  rayClass,
  rectClass,
  splineClass,
  xlineClass,
]
let editor: FakeEditor

beforeEach(() => {
  // The number of sides is kept outside the editor, so a new editor alone would not stop the 6 of
  // one polygon case from reaching the next.
  sessionTexts.removeItem('polygonSides')
  editor = new FakeEditor([...classes, ellipse, line, point, polygon, polyline, ray, rectangle, spline, xline])
})

/** Texts are typed, points clicked. */
type Act = string | [number, number]

function act(steps: Act[]): void {
  for (const step of steps) {
    if (typeof step === 'string') editor.type(step)
    else editor.click(...step)
  }
}

/**
 * Adding 0 turns -0 into 0, which toEqual tells apart: -0.0001 rounds to -0 first.
 */
const round = (value: number) => Math.round(value * 1e3) / 1e3 + 0
const at = ({ x, y }: Point) => [round(x), round(y)]
const all = () => editor.drawing.entities()

// All three describe one ellipse with its centre at (200, 100) and radii of 100 and 50. In the
// last, a circle of radius 100 tilted by 60 degrees looks 100 · cos 60° = 50 high.
test.each([
  {
    of: 'an axis and half the other',
    acts: [
      [100, 100],
      [300, 100],
      [200, 150],
    ],
  },
  { of: 'its centre', acts: ['c', [200, 100], [300, 100], '50'] },
  { of: 'the tilt of a circle', acts: [[100, 100], [300, 100], 'r', '60'] },
] as { of: string; acts: Act[] }[])('an ellipse by $of', async ({ acts }) => {
  editor.triggerCmd('drawEllipse')
  act(acts)
  const { cx, cy, rx, ry, angle } = all()[0].attrs
  expect([cx, cy, rx, ry, angle].map(round)).toEqual([200, 100, 100, 50, 0])
  expect(editor.previews.size).toBe(0)
  // The entity was read before this wait: it is in the drawing as soon as the last answer is
  // given.
  await editor.settled()
  expect(editor.batches).toEqual(['DrawEllipseCmd'])
})

test('an elliptical arc runs counter-clockwise between two directions; a flat ellipse is refused at once', () => {
  editor.triggerCmd('drawEllipse')
  // The 0 is refused as the other half axis, and 50 takes its place. The last two clicks give
  // directions only: (500, 200) starts the arc at (300, 200) on the ellipse, and (200, 400) ends
  // it at (200, 250), a quarter further.
  act(['a', 'c', [200, 200], [300, 200], '0', '50', [500, 200], [200, 400]])
  const [{ typeName, attrs }] = all()
  expect(typeName).toBe(ObjectNameEnum.EllipseArc)
  expect([at(attrs.start), at(attrs.end), attrs.isLargeArc]).toEqual([[300, 200], [200, 250], false])
})

test.each([
  // 50 to the lowest corners, which lie at the ends of a level side.
  {
    of: 'a typed radius stands on a side',
    acts: ['6', [200, 200], '100'],
    expected: [
      [250, 113.397],
      [300, 200],
      [250, 286.603],
    ],
  },
  {
    of: 'the pointer holds a corner',
    acts: ['4', [200, 200], [300, 200]],
    expected: [
      [300, 200],
      [200, 300],
      [100, 200],
      [200, 100],
    ],
  },
  {
    of: 'the pointer holds the middle of a side',
    acts: ['', [200, 200], 'c', [300, 200]],
    expected: [
      [300, 300],
      [100, 300],
      [100, 100],
      [300, 100],
    ],
  },
  {
    of: 'an edge with the rest on its left',
    acts: ['4', 'e', [100, 100], [200, 100]],
    expected: [
      [100, 100],
      [200, 100],
      [200, 200],
      [100, 200],
    ],
  },
] as { of: string; acts: Act[]; expected: number[][] }[])('a polygon: $of', ({ acts, expected }) => {
  editor.triggerCmd('drawPolygon')
  act(acts)
  // Order counts, but only as many corners as are listed: three of the hexagon's six. With radius
  // 100 its lowest side is at 200 - 100 · sin 60° = 113.397.
  expect(all()[0].attrs.points.slice(0, expected.length).map(at)).toEqual(expected)
})

test('two sides make no polygon, and a click is no number', () => {
  editor.triggerCmd('drawPolygon')
  // Neither the 2 nor the click is kept as an answer; the command goes on asking until the 3.
  act(['2', [100, 100], '3'])
  expect(editor.activeCmd.jig.answers).toEqual([3])
})

// Three ways to the same rectangle. The typed 200,100 counts from the first corner and so means
// (300, 200). In the last case the pointer is to the lower left of (300, 200), so the size is laid
// out in that direction.
test.each([
  {
    of: 'by two corners',
    acts: [
      [300, 100],
      [100, 200],
    ],
  },
  { of: 'by typed coordinates', acts: ['100,100', '200,100'] },
  { of: 'by its size, on the side of the pointer', acts: [[300, 200], 'd', '200', '100', [250, 150]] },
] as { of: string; acts: Act[] }[])('a rectangle $of', async ({ acts }) => {
  editor.triggerCmd('drawRectangle')
  act(acts)
  const [{ typeName, attrs }] = all()
  expect(typeName).toBe(ObjectNameEnum.Rect)
  // The y of a rectangle is its upper edge: it reaches from 200 down to 100.
  expect(attrs).toMatchObject({ x: 100, y: 200, width: 200, height: 100 })
  await editor.settled()
  expect(editor.batches).toEqual(['DrawRectangleCmd'])
})

test('a turned rectangle is a closed polyline; one without a width is none', async () => {
  editor.triggerCmd('drawRectangle')
  act([
    [200, 200],
    [300, 200],
  ])
  // Both clicks have the same y, so no shape came of them and the second was not taken. The first
  // corner still stands, and the keyword goes on from it.
  expect(editor.activeCmd).toBeDefined()
  // The diagonal of 200 points straight up, and sides at 45 degrees make it a square with its
  // other corners 100 to the left and right of (200, 300).
  act(['r', '45', [200, 400]])
  const [{ typeName, attrs }] = all()
  expect(typeName).toBe(ObjectNameEnum.PolylinePlus)
  expect(attrs.closed).toBe(true)
  // Counter-clockwise from its upper left corner, as a level one.
  expect(attrs.dataArray.map((item: { startPoint: Point }) => at(item.startPoint))).toEqual([
    [100, 300],
    [200, 200],
    [300, 300],
    [200, 400],
  ])
  await editor.settled()
  expect(editor.batches).toEqual(['DrawPolylineCmd'])
})

test('a turned rectangle is given its size like any other, and another angle before that', () => {
  editor.triggerCmd('drawRectangle')
  // The second r takes back the 30, and 90 replaces it. The length of 100 then runs upwards and
  // the width of 50 to the left, where the pointer is.
  act([[200, 200], 'r', '30', 'r', '90', 'd', '100', '50', [150, 300]])
  // Which corner comes first does not matter here. The plain sort compares the pairs as text,
  // which works because all numbers have three digits.
  expect(
    all()[0]
      .attrs.dataArray.map((item: { startPoint: Point }) => at(item.startPoint))
      .sort(),
  ).toEqual([
    [150, 200],
    [150, 300],
    [200, 200],
    [200, 300],
  ])
})

test('point after point, without waiting for the server; typed ones count from the last; Enter ends', async () => {
  editor.triggerCmd('drawPoint')
  // The typed 50,20 is added to (100, 100) and gives (150, 120), while the click after it is taken
  // as it is.
  act([[100, 100], '50,20', [400, 400], ''])
  expect(editor.activeCmd).toBeUndefined()
  expect(all().map(({ attrs }) => at(attrs as never))).toEqual([
    [100, 100],
    [150, 120],
    [400, 400],
  ])
  await editor.settled()
  expect(editor.batches).toEqual(['DrawPointCmd', 'DrawPointCmd', 'DrawPointCmd'])
  expect(editor.activeCmd).toBeUndefined()
})

test('a refused point ends the command that waits for the next', async () => {
  // Only commit is replaced, by one that fails with status 403.
  Object.assign(editor.drawing.options.commitServer as object, {
    commit: async () => {
      throw Object.assign(new Error('No'), { status: 403 })
    },
  })
  editor.triggerCmd('drawPoint')
  editor.click(100, 100)
  expect(editor.activeCmd).toBeDefined()
  // The refusal arrives later, so the command is still active right after the click. Once it is
  // in, the command has ended and the point is gone from the drawing.
  await expect.poll(() => editor.activeCmd).toBeUndefined()
  expect(all()).toEqual([])
})

test('rays run from one point until Esc', () => {
  editor.triggerCmd('drawRay')
  act([
    [100, 100],
    [300, 100],
    [100, 400],
  ])
  // A third ray follows the pointer without being confirmed; Esc drops it and leaves the two that
  // were clicked.
  editor.move(300, 300)
  expect(editor.previews.size).toBe(1)
  editor.key('Escape')
  expect(editor.previews.size).toBe(0)
  expect(all().map(({ attrs }) => [at(attrs.basePoint), at(attrs.unitDir)])).toEqual([
    [
      [100, 100],
      [1, 0],
    ],
    [
      [100, 100],
      [0, 1],
    ],
  ])
})

// The bisectors have their vertex at (100, 100) and one arm along (1, 0). The click at (240, 580)
// gives the other arm (0.28, 0.96); the sum (1.28, 0.96) has length 1.6, hence (0.8, 0.6). The
// click at (72, 4) gives (-0.28, -0.96) and in the same way (0.6, -0.8).
test.each([
  {
    way: 'through',
    acts: [
      [100, 100],
      [300, 100],
      [100, 300],
    ],
    expected: [
      [1, 0],
      [0, 1],
    ],
  },
  {
    way: 'h',
    acts: [
      [100, 100],
      [300, 250],
    ],
    expected: [
      [1, 0],
      [1, 0],
    ],
  },
  { way: 'v', acts: [[100, 100]], expected: [[0, 1]] },
  { way: 'a', acts: ['30', [100, 100]], expected: [[0.866, 0.5]] },
  {
    way: 'b',
    acts: [
      [100, 100],
      [300, 100],
      [240, 580],
      [72, 4],
    ],
    expected: [
      [0.8, 0.6],
      [0.6, -0.8],
    ],
  },
] as { way: string; acts: Act[]; expected: number[][] }[])(
  'construction lines by $way, all in one batch at Enter',
  async ({ way, acts, expected }) => {
    editor.triggerCmd('drawXLine')
    if (way !== 'through') editor.type(way)
    act(acts)
    // Unlike points, these lines enter the drawing only when the command ends, which is why they
    // share one batch.
    expect(all()).toEqual([])
    editor.key('Enter')
    expect(all().map(({ attrs }) => at(attrs.unitDir))).toEqual(expected)
    await editor.settled()
    expect(editor.batches).toEqual(['DrawXLineCmd'])
  },
)

/**
 * Thirteen points, 50 apart in x, with y changing between 100 and 300; the last is (650, 100).
 */
const zigzag = Array.from({ length: 13 }, (_, i): [number, number] => [50 + 50 * i, i % 2 ? 300 : 100])

// Lines and construction lines give one entity for each point after the first, the other two a
// single one. All construction lines pass through the first point, so their expected end is (50,
// 100) and not the last click.
test.each([
  { command: 'drawLine', made: 12, last: ({ x2, y2 }: any) => [x2, y2] },
  { command: 'drawPolyline', made: 1, last: ({ dataArray }: any) => at(dataArray.at(-1).endPoint) },
  { command: 'drawSpline', made: 1, last: ({ fitPoints }: any) => at(fitPoints.at(-1)) },
  { command: 'drawXLine', made: 12, last: ({ basePoint }: any) => at(basePoint), end: [50, 100] },
])('$command: twelve segments survive Esc and the next command; undo takes them back', async (row) => {
  const { command, made, last, end = zigzag.at(-1) } = row
  for (const breakOff of [() => editor.key('Escape'), () => editor.triggerCmd('drawPoint')]) {
    editor.triggerCmd(command)
    act(zigzag)
    // This one is not confirmed.
    editor.move(900, 900)
    breakOff()
    expect(all()).toHaveLength(made)
    expect(last(all().at(-1)?.attrs)).toEqual(end)
    // In the second round drawPoint is still waiting for a click and has to be ended as well.
    editor.cancelCmd()
    expect(editor.previews.size).toBe(0)
    await editor.settled()
    await editor.undo()
    expect(all()).toEqual([])
  }
  // One batch for each of the two rounds, even where twelve entities were made, so a single undo
  // was enough.
  expect(editor.batches.filter((name) => !name.startsWith('undo'))).toHaveLength(2)
})
