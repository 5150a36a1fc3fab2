/*
 * Drives the polyline command through a fake editor with clicks, typed text and keys, and checks
 * the resulting segments, widths and previews. Each test gets a new editor in which the command is
 * already running.
 */
import { beforeEach, expect, test } from 'vitest'
import { sessionTexts } from '#common/page/storage.ts'
import arcClass from '#database/entities/arc/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import polylineClass from '#database/entities/polyline/feature.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import polyline from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  // Widths are kept in session storage and outlive the editor, so those of one test would
  // otherwise carry over into the next.
  sessionTexts.removeItem('polylineWidth')
  editor = new FakeEditor([arcClass, lineClass, polylineClass, polyline])
  editor.triggerCmd('drawPolyline')
})

const items = (): PolylineItem[] => editor.drawing.entities()[0].attrs.dataArray
/**
 * Reduces a segment to its type and rounded end points, so that tiny errors in the arc arithmetic
 * don't matter.
 */
const shape = (item: PolylineItem) => [
  item.type,
  ...[item.startPoint, item.endPoint].flatMap(({ x, y }) => [Math.round(x), Math.round(y)]),
]

test('straight and round segments become one polyline; the arc goes on along the line before it', async () => {
  editor.click(0, 0)
  editor.click(100, 0)
  editor.type('a')
  editor.click(100, 60)
  editor.type('l')
  editor.click(0, 60)
  editor.type('c')
  expect(items().map(shape)).toEqual([
    ['line', 0, 0, 100, 0],
    ['arc', 100, 0, 100, 60],
    ['line', 100, 60, 0, 60],
  ])
  // Half a circle to the left of the way.
  expect(items()[1]).toMatchObject({ radius: 30, isSweep: false })
  expect(editor.drawing.entities()[0].attrs.closed).toBe(true)
  expect(editor.previews.size).toBe(0)
  // The command doesn't wait for its commit, so the batch is checked only once the editor has
  // settled.
  await editor.settled()
  expect(editor.batches).toEqual(['DrawPolylineCmd'])
})

test('a segment begins as wide as the one before it ended; undo brings its widths back', () => {
  const widths = () => editor.activeCmd.jig.lineWidth
  editor.click(0, 0)
  editor.type('w')
  editor.type('2')
  editor.type('5')
  editor.click(100, 0)
  // The segment was drawn from 2 to 5, and its end width becomes both widths of the next one.
  expect(widths()).toEqual([5, 5])
  editor.type('h')
  editor.type('4')
  editor.key('Enter')
  // A half width of 4 is stored as 8. Enter accepts the proposed end width, which follows the
  // start.
  expect(widths()).toEqual([8, 8])
  editor.type('u')
  // Undo restores the widths of the removed segment, 2 and 5, in place of the 8 set since.
  expect(widths()).toEqual([2, 5])
  editor.click(0, 100)
  editor.key('Enter')
  expect(items()).toMatchObject([{ startWidth: 2, endWidth: 5 }])
  // The next polyline begins with them.
  editor.triggerCmd('drawPolyline')
  expect(widths()).toEqual([5, 5])
})

// The polyline starts at (0,0) in each case. The first arc leaves along the x axis and ends at
// (50,50), so its centre is (0,50) and its radius 50. In the case by centre, the click at (50,70)
// is off the circle of radius 50 and only shows where the arc stops.
test.each([
  { of: 'tangent to the x axis without a segment before it', keys: [], points: [[50, 50]], radius: 50 },
  {
    of: 'through a second point',
    keys: ['s'],
    points: [
      [50, 50],
      [100, 0],
    ],
    radius: 50,
  },
  {
    of: 'by its centre',
    keys: ['ce'],
    points: [
      [50, 0],
      [50, 70],
    ],
    radius: 50,
  },
  { of: 'by its radius', keys: ['r', '80'], points: [[100, 0]], radius: 80 },
  { of: 'by its included angle', keys: ['a', '180'], points: [[100, 0]], radius: 50 },
  {
    of: 'by its direction',
    keys: ['d'],
    points: [
      [0, 50],
      [100, 0],
    ],
    radius: 50,
  },
])('an arc $of', ({ keys, points, radius }) => {
  editor.click(0, 0)
  editor.type('a')
  for (const text of keys) editor.type(text)
  for (const [x, y] of points) editor.click(x, y)
  // Once the arc is complete the jig is back in its plain arc way, where Enter ends the polyline.
  editor.key('Enter')
  const [item] = items()
  expect(item.type).toBe('arc')
  expect((item as { radius: number }).radius).toBeCloseTo(radius)
})

test('Esc leaves a way of giving a segment first, and then the polyline', () => {
  editor.click(0, 0)
  editor.type('a')
  editor.type('s')
  editor.key('Escape')
  // The second-point way leads back to the kind last in use, here the arc; the next Esc cancels.
  expect(editor.activeCmd.jig.childStageType).toBe('arc')
  editor.key('Escape')
  expect(editor.activeCmd).toBeUndefined()
  expect(editor.previews.size).toBe(0)
})
