/*
 * Tests the way from drawn lines to the exported record: recognising trays, grouping those that
 * hang together, reading devices and schedules, and writing them out. The larger tests store
 * entities in a fake editor and follow them through several of these steps, so a failure may come
 * from any step on the way. The table near the end checks the small geometric helpers by
 * themselves.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import arcs from '#database/entities/arc/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import walls from '../../objects/wall/feature.ts'
import shared from '../../shared/feature.ts'
import { groupGeometryWalls, groupWidthWall, linkedLines } from './groups.ts'
import {
  createGeoLine,
  filterSameLine,
  findParallelAngle,
  findVerticalAngle,
  haveWidthPolyline,
  overlapRect,
} from './lines.ts'
import { toJSON, toOutlineJson } from './pathRecords.ts'
import { recognizeTrays } from './recognition.ts'
import { devicesIn, getTableData } from './schedule.ts'

/**
 * Made anew before each test; the helpers below read it when called, so they work only inside a
 * test.
 */
let editor: FakeEditor
/**
 * Runs on through all tests, so no two stored entities get the same number.
 */
let index = 0
beforeEach(() => {
  editor = new FakeEditor([core, arcs, line, multiText, polyline, block, shared, walls])
})

const p = (x: number, y: number) => ({ x, y })
type Flat = [x1: number, y1: number, x2: number, y2: number]
/**
 * Gives the entities back in the order of the coordinates, which lets tests compare them with what
 * was recognised.
 */
const lines = (...all: Flat[]) => all.map(([x1, y1, x2, y2]) => editor.store('line', ++index, { x1, y1, x2, y2 }))
const text = (x: number, y: number, words: string) =>
  editor.store('multiText', ++index, { position: { x, y }, delta: deltaOf(words), fontSize: 100 })

test('sides of trays become paths that hang together where one branches off', () => {
  const drawn = lines(
    // A tray with its ends closed, whose upper side is open where another one leaves.
    ...([
      [10_000, 0, 0, 0],
      [0, 300, 4000, 300],
      [4300, 300, 10_000, 300],
      [0, 0, 0, 300],
      [10_000, 0, 10_000, 300],
      [4000, 300, 4000, 3000],
      [4300, 3000, 4300, 300],
    ] as Flat[]),
    // One that meets neither.
    [0, 9000, 5000, 9000],
    [0, 9200, 5000, 9200],
  )
  // The returned lines include the closing ends, which belong to no pair of sides.
  const { sided, lines: all } = recognizeTrays(editor.drawing, drawn)
  const sides = sided.flatMap((tray) => tray.sides)
  // Linking is given all lines, so the two closing ends join the outline of the tray they touch.
  const groups = groupGeometryWalls(sided, linkedLines(sides, all))
  // Reduced to axes with half widths and the number of outline entities. Axes are sorted by their
  // start, as the order of recognition does not matter here.
  const shape = groups.map(({ pipelines, outlines }) => [
    pipelines
      .map(({ start, end, leftWidth }) => [start.x, start.y, end.x, end.y, leftWidth])
      .sort((a, b) => a[0] - b[0]),
    outlines[0].length,
  ])
  // The interrupted upper side is one again, so the axis runs from 0 to 10000 at y = 150. The
  // branch between 4000 and 4300 has its axis at 4150. Seven entities make the outline: three for
  // the long sides, two closing ends and two sides of the branch.
  expect(shape.sort((a, b) => Number(b[1]) - Number(a[1]))).toEqual([
    [
      [
        [0, 150, 10_000, 150, 150],
        [4150, 300, 4150, 3000, 150],
      ],
      7,
    ],
    [[[0, 9100, 5000, 9100, 100]], 2],
  ])
})

test('a bend between two arcs joins the trays before and behind it', () => {
  // Round (0, 0) from the right to the top; one arc is drawn backwards.
  const arc = (radius: number, isSweep: boolean) => {
    // Swapping the ends together with isSweep keeps the same quarter circle and only turns its
    // direction.
    const ends = [p(radius, 0), p(0, radius)]
    const [start, end] = isSweep ? ends.reverse() : ends
    return editor.store('arc', ++index, { start, end, radius, isLargeArc: false, isSweep })
  }
  // Two straight trays 400 wide, one below the right end of the bend and one to the left of its
  // top, with the arcs 1000 and 1400 between them.
  const drawn = [
    ...lines([1000, -3000, 1000, 0], [1400, -3000, 1400, 0], [0, 1000, -3000, 1000], [0, 1400, -3000, 1400]),
    ...[arc(1000, false), arc(1400, true)],
  ]
  const { sided, lines: all } = recognizeTrays(editor.drawing, drawn)
  const [group, ...others] = groupGeometryWalls(sided, linkedLines(drawn, all))
  expect(others).toEqual([])
  expect(group.pipelines.map(({ type }) => type).sort()).toEqual(['arc', 'line', 'line'])
  // Compared as sets, since only membership counts and not the order round the outline.
  expect(new Set(group.outlines[0])).toEqual(new Set(drawn))
  const bend = group.pipelines.find(({ type }) => type === 'arc')
  // Midway between radii 1000 and 1400 lies 1200, with half of the width 400 on either side.
  expect(bend).toMatchObject({ start: p(1200, 0), end: p(0, 1200), leftWidth: 200, rightWidth: 200 })
  // On the bend itself, and on its chord, where nothing runs.
  const device = (name: string, at: number) => ({ name, bbox: { minX: at, minY: at, maxX: at + 20, maxY: at + 20 } })
  // The axis crosses the diagonal at about 848, within the box from 840 to 860. The box from 600
  // to 620 touches the chord at (600, 600), but even its far corner is only 877 from the centre,
  // short of the inner arc.
  const devices = [device('on', 840), device('inside', 600)]
  const [{ devices: related }] = toJSON([], [{ ...group, devices: devices as never }])
  expect(related.map(({ pipelines }) => pipelines)).toEqual([[bend?.cid], []])
})

test('a file names the trays on which each device lies, and the cables between devices', () => {
  const item = (x1: number, y1: number, x2: number, y2: number) => ({
    ...{ type: 'line', startPoint: { x: x1, y: y1 }, endPoint: { x: x2, y: y2 }, startWidth: 300, endWidth: 300 },
  })
  // Two segments of width 300 that meet at (5000, 0); each becomes a tray of its own.
  const dataArray = [item(0, 0, 5000, 0), item(5000, 0, 5000, 4000)]
  const tray = editor.store('polylinePlus', ++index, { dataArray })
  // Four loose lines round the first name; the field has to be found from them, as no block or
  // closed polyline is there.
  const box = lines(
    [4800, 3500, 5600, 3500],
    [4800, 4500, 5600, 4500],
    [5600, 3500, 5600, 4500],
    [4800, 3500, 4800, 4500],
  )
  // The second name has nothing round it, so its own text box serves as the device.
  const devices = devicesIn([text(5200, 3900, 'AL1'), text(20_000, 0, 'AL2'), ...box])
  const rows = getTableData(
    ['No.', 'Start', 'End', 'Type', 'W1', 'AL1', 'AL2', 'YJV', 'W2', 'AL1'].map((words, i) =>
      text(1000 * (i % 4), -5000 - 500 * Math.floor(i / 4), words),
    ),
  )
  const { wide } = recognizeTrays(editor.drawing, [tray])
  const [record] = toJSON(rows, [{ ...groupWidthWall(wide, editor.drawing), devices }])
  expect(record.relation).toEqual([{ num: 'W1', start: 'AL1', end: 'AL2', standard: 'YJV' }])
  expect(record.pipelines).toMatchObject([
    { type: 'line', start: { x: 0, y: 0 }, end: { x: 5000, y: 0 }, leftWidth: 150, rightWidth: 150 },
    { start: { x: 5000, y: 0 }, end: { x: 5000, y: 4000 } },
  ])
  // The box of AL1 begins at x = 4800 and y = 3500, so it meets the upright tray but not the level
  // one, which reaches only to y = 150. AL2 lies far from both.
  expect(record.devices.map(({ name, pipelines }) => [name, pipelines])).toEqual([
    ['AL1', [wide[1].cid]],
    ['AL2', []],
  ])
  const arc = { start: { x: 0, y: 0 }, end: { x: 1, y: 1 }, radius: 1, isLargeArc: false, isSweep: true }
  // An outline arc is written with isSweep turned round, while its ends and radius stay.
  expect(toOutlineJson({ typeName: 'arc', attrs: arc })).toEqual({ ...arc, isSweep: false })
})

/**
 * Stands in for a polyline with just the one method that haveWidthPolyline is given to read.
 */
const widths = (...pairs: [number, number][]) => ({
  dataArray: () => pairs.map(([startWidth, endWidth]) => ({ startWidth, endWidth }) as never),
})
const rect = (x: number, y: number) => ({ x, y, width: 10, height: 10 })

// The results are worked out while the table is built, before beforeEach has run, so no case may
// use the editor. The first overlap is 4 by 3, thus 12. The rectangles apart in both directions
// guard against multiplying two negative overlaps, where -10 by -10 would give 100.
test.each<[string, unknown, unknown]>([
  ['a width that is the same but for rounding', haveWidthPolyline(widths([300, 300], [300.005, 300])), true],
  ['a hairline', haveWidthPolyline(widths([0.5, 0.5])), false],
  ['a taper', haveWidthPolyline(widths([300, 200])), false],
  ['rectangles that share a corner', overlapRect(rect(0, 0), rect(6, -7)), 12],
  ['rectangles apart in both directions', overlapRect(rect(0, 0), rect(20, 20)), 0],
  ['a line that is nearly upright', createGeoLine(5, 10, 5.1, 0).p1, { x: 5.1, y: 0 }],
  ['the opposite direction', findParallelAngle(Math.PI, new Map([['0', 1]])), '0'],
  ['a whole turn but for rounding', findParallelAngle(2 * Math.PI - 0.001, new Map([['0', 1]])), '0'],
  [
    'a right angle',
    findVerticalAngle(
      0,
      new Map([
        ['0.5', 1],
        [String(Math.PI / 2), 1],
      ]),
    ),
    String(Math.PI / 2),
  ],
])('%s', (_name, found, expected) => expect(found).toEqual(expected))

test('of lines on one place the last stays', () => {
  // The array is changed in place: starts 0 and 0.1 count as one place and the earlier goes, while
  // 5 is far enough away to stay.
  const all = [0, 0.1, 5].map((x1) => ({ x1, y1: 0, x2: 9, y2: 9 }))
  filterSameLine(all)
  expect(all.map(({ x1 }) => x1)).toEqual([0.1, 5])
})
