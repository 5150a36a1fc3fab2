/*
 * Checks the tools of this folder on two levels. Text, line, force and cell functions are called
 * directly with small numbers that can be followed by hand. The commands then run in a fake editor
 * with clicks, drags and keys, and are judged by the entities they leave, the batches they commit
 * and the messages they give. Each of the latter tests gets a new editor, loaded with the features
 * whose entities and commands it uses.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { setNotifier } from '#common/program/notify.ts'
import core from '#database/core/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import text from '#database/entities/text/feature.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, midPoint } from '#geometry/base/vec.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import settings from '../../settings/feature.ts'
import {
  extractCellsInLines,
  filterDuplicateRectangles,
  getIntersectionPoint,
  normalizeRectangle,
  type Segment,
} from './centering/cells.ts'
import tools from './feature.ts'
import { forceIn, resultantOf } from './forces.ts'
import { toggleParts } from './labels/markers.ts'
import { calcPoints, sectionLines } from './sectionLine.ts'

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): Segment => ({ p1: p(x1, y1), p2: p(x2, y2) })

const label = '4ϕ22+2ϕ20+8ϕ18'
// Each row gives a text, the numbers of the parts pointed at, the kind and the text expected.
// Parts count from 0 and empty ones count too: in "a++b" part 1 is empty and b is part 2.
test.each([
  ['a marker joins its part', label, [1], 'CORNERBAR', '4ϕ22+2ϕ20（角筋）+8ϕ18'],
  ['and leaves it, in half-width brackets too', '4ϕ22(角筋)+8ϕ18', [0], 'CORNERBAR', '4ϕ22+8ϕ18'],
  ['each part stays in its place', 'a+b+c+d', [1, 3], 'SOLID', 'a+b（实心）+c+d（实心）'],
  ['of all parts the first stays as it is', label, [0, 1, 2], 'CORNERBAR', '4ϕ22+2ϕ20（角筋）+8ϕ18（角筋）'],
  ['hollow becomes solid', 'a+b（空心）', [1], 'SOLID', 'a+b（实心）'],
  ['solid becomes hollow', 'a+b(实心)c', [1], 'HOLLOW', 'a+b（空心）c'],
  ['an empty part stays empty', 'a++b', [1, 2], 'SOLID', 'a++b（实心）'],
  ['a leading sign has an empty part before it', '+a+b', [1], 'SOLID', '+a（实心）+b'],
  ['without a sign there are no parts', '4ϕ22', [0], 'SOLID', '4ϕ22'],
] as const)('%s', (_what, text, hit, kind, expected) => {
  // The rows are constant tuples, so their lists must be widened before any number can be looked
  // up in them.
  const at = (part: number) => (hit as readonly number[]).includes(part)
  // The look changes within a part and within a marker.
  const runs = [text.slice(0, 4), text.slice(4, 8), text.slice(8)].map((insert, i) => ({
    insert,
    attributes: { color: `${i}` },
  }))
  const changed = toggleParts(runs, at, kind)
  expect(changed.map(({ insert }) => insert).join('')).toBe(expected)
  // Each run must keep its own look and its place, even one that became empty or was so from the
  // start, as with texts of up to four letters.
  expect(changed.map(({ attributes }) => attributes?.color)).toEqual(['0', '1', '2'])
})

test('break lines run on past both clicks, and are never shorter than their break', () => {
  const ends = (points: readonly Point[]) => [points[0], points.at(-1) as Point]
  // Half the length is 1000 / 2 + 200 = 700, measured from the middle at 500.
  expect(ends(calcPoints(p(0, 0), p(1000, 0)))).toEqual([p(-200, 0), p(1200, 0)])
  const [from, to] = ends(calcPoints(p(0, 0), p(0, 100)))
  // The clicks are only 100 apart, so the minimum of 200 counts: 200 / 2 + 200 = 300 to either
  // side of the middle at 50.
  expect([distance(from, to), (from.y + to.y) / 2]).toEqual([600, 50])
  const lines = sectionLines(p(0, 0), p(1000, 0), true)
  expect(lines.map(([{ y }]) => y)).toEqual([-100, 100])
  // At a hundredth the line runs on by 2 and the pair lies 1 to either side. The third point is a
  // corner of the break, half a unit before the middle and 1.5 above its line.
  const onSheet = sectionLines(p(0, 0), p(10, 0), true, 1 / 100)
  expect(onSheet.map((points) => [points[0], points[2]])).toEqual([
    [p(-2, -1), p(4.5, 0.5)],
    [p(-2, 1), p(4.5, 2.5)],
  ])
})

test('forces are the sums of what is written, and their resultant lies nearer to the greater one', () => {
  expect(forceIn('N=1200.5 kN, -200.5')).toBe(1000)
  // The 12 belongs to the name N12 and is skipped whole; its 2 is not taken alone either, as a
  // digit stands before it.
  expect(forceIn('N12=800')).toBe(800)
  const at = (x: number, force: number) => ({ center: p(x, 0), force })
  // The place is (0 * 300 + 1000 * 100) / 400 = 250.
  expect(resultantOf([at(0, 300), at(1000, 100)])).toEqual(at(250, 400))
  expect(resultantOf([at(0, 300), at(1000, -300)])).toBeUndefined()
})

test('lines meet within a hair, and corners come in one order', () => {
  // A gap of 0.00005 still counts as meeting, one of 0.001 does not. The slanted line after them
  // does cross the first, at (4.5, 0), and yet gives no point.
  expect(getIntersectionPoint(line(0, 0, 10, 0), line(10.00005, -5, 10.00005, 5))).toEqual(p(10.00005, 0))
  expect(getIntersectionPoint(line(0, 0, 10, 0), line(10.001, -5, 10.001, 5))).toBeUndefined()
  expect(getIntersectionPoint(line(0, 0, 10, 0), line(0, -5, 9, 5))).toBeUndefined()
  const corners = [p(0, 0), p(2, 0), p(2, 1), p(0, 1)]
  expect(normalizeRectangle([corners[2], corners[0], corners[3], corners[1]])).toEqual(corners)
  // The same corners in reverse order are the same rectangle, and the first one is kept.
  expect(filterDuplicateRectangles([corners, [...corners].reverse()])).toEqual([corners])
})

test('cells lie between the lines, also where some are merged or drawn in pieces', () => {
  // Two rows; the upper one is a single cell, the lower one has a line in its middle.
  const lines = [
    line(0, 0, 20, 0),
    ...[line(0, 10, 10, 10), line(10, 10, 20, 10)],
    line(20, 20, 0, 20),
    ...[line(0, 0, 0, 20), line(20, 0, 20, 20)],
    line(10, 0, 10, 10),
  ]
  // Corners 0 and 2 are the lowest and the highest, which is enough to describe a cell.
  const boxes = extractCellsInLines(lines).map(([low, , high]) => [low.x, low.y, high.x, high.y])
  // The line at x = 10 ends at y = 10, so the upper row stays one cell from 0 to 20.
  expect(boxes).toEqual([
    [0, 0, 10, 10],
    [10, 0, 20, 10],
    [0, 10, 20, 20],
  ])
})

describe('in a drawing', () => {
  let editor: FakeEditor
  beforeEach(() => {
    editor = new FakeEditor([core, lineClass, multiText, circle, polyline, text, settings, tools])
  })
  // The counter is declared below, which works because write is not called before the tests run.
  // It is not set back between tests.
  const write = (insert: string, x: number, y: number) =>
    editor.store(ObjectNameEnum.MultiText, next++, { position: { x, y }, fontSize: 20, delta: deltaOf(insert) })
  let next = 10

  test('a click marks the part of a label at which it points, and the command goes on', async () => {
    const label = write('AAAA+BBBB+CCCC', 100, 100) as DbMultiText
    await editor.triggerCmd('labelToggle', { subType: 'SOLID' })
    // The second B takes back what the first one did, which leaves the marker on C alone.
    for (const letter of ['B', 'C', 'B']) {
      // The second letter of the part, looked up anew each time because markers shift the letters
      // behind them.
      const [from, , to] = label.getCharBboxArray()[label.getNormalString().indexOf(letter) + 1]
      const { x, y } = midPoint(from, to)
      editor.click(x, y)
    }
    editor.key('Escape')
    await editor.settled()
    expect(label.getNormalString()).toBe('AAAA+BBBB+CCCC（实心）')
    // One batch per click, so the undo below takes back only the last one and the marker returns
    // to B.
    expect(editor.batches).toHaveLength(3)
    await editor.undo()
    expect(label.getNormalString()).toBe('AAAA+BBBB（实心）+CCCC（实心）')

    // Typed without a kind it means corner bars.
    await editor.triggerCmd('labelToggle')
    // Letter 6 is the second B: four A and the sign fill 0 to 4. Corner bars have no opposite, so
    // the new marker joins the solid one instead of replacing it.
    const [from, , to] = label.getCharBboxArray()[6]
    const { x, y } = midPoint(from, to)
    editor.click(x, y)
    editor.key('Escape')
    await editor.settled()
    expect(label.getNormalString()).toBe('AAAA+BBBB（实心）（角筋）+CCCC（实心）')
  })

  // A rectangle of 400 by 200 with its middle at (300, 200).
  const frame = [p(100, 100), p(500, 100), p(500, 300), p(100, 300)]
  const draw = ([from, to]: Point[]) =>
    editor.store(ObjectNameEnum.Line, next++, { x1: from.x, y1: from.y, x2: to.x, y2: to.y })
  test.each([
    ['four lines', () => frame.forEach((from, i) => void draw([from, frame[(i + 1) % 4]])), 300],
    [
      'a frame of one piece with a line in it',
      () => {
        // The line at x = 300 halves the frame. The text at 110 lies in the left cell, from 100 to
        // 300, whose middle is 200.
        editor.store(ObjectNameEnum.PolylinePlus, next++, { closed: true, dataArray: itemsThrough(frame, true) })
        draw([p(300, 100), p(300, 300)])
      },
      200,
    ],
  ])('texts go to the middle of their cells: %s', async (_what, drawTable, middle) => {
    drawTable()
    const [inside, outside] = [write('KZ1', 110, 110), write('KZ2', 600, 110)]
    const before = outside.attrs
    await editor.triggerCmd('centerTable')
    // The window ends at x = 510, so the text at 600 is not selected and has to keep its
    // attributes.
    editor.drag({ x: 90, y: 310 }, { x: 510, y: 90 })
    editor.key('Enter')
    await editor.settled()
    const { x, y } = centerPos(inside.bbox())
    expect([Math.round(x), Math.round(y), outside.attrs]).toEqual([middle, 200, before])
  })

  test('axes of a plan are no table, and the number of a column stays beside it', async () => {
    // Three lines each way enclose fields as a table would, but their ends stick out by 100. All 6
    // are reported as left alone.
    for (const at of [100, 300, 500]) {
      draw([p(at, 0), p(at, 600)])
      draw([p(0, at), p(600, at)])
    }
    // The same frame moved 600 to the right, from 700 to 1100, so its text belongs at x = 900.
    for (const [i, from] of frame.entries())
      draw([p(from.x + 600, from.y), p(frame[(i + 1) % 4].x + 600, frame[(i + 1) % 4].y)])
    const [number, inTable] = [write('KZ1', 120, 120), write('KZ2', 720, 120)]
    const before = number.attrs
    const said = vi.fn()
    const restore = setNotifier({ tell: said, ask: async () => undefined })
    await editor.triggerCmd('centerTable')
    editor.drag({ x: -10, y: 610 }, { x: 1200, y: -10 })
    editor.key('Enter')
    await editor.settled()
    // Put back before the checks, so that a failing one does not leave the spy in place for other
    // tests.
    restore()
    expect([number.attrs, Math.round(centerPos(inTable.bbox()).x)]).toEqual([before, 900])
    expect(said).toHaveBeenCalledWith('cmd.tableCenter.left', { count: 6 }, undefined)
  })

  test('forces that cancel each other out are asked for again', async () => {
    for (const [cx, force] of [
      [200, '300'],
      [800, '-300'],
    ] as const) {
      editor.store(ObjectNameEnum.Circle, next++, { cx, cy: 500, radius: 60 })
      write(force, cx - 20, 490)
    }
    await editor.triggerCmd('resultantForce')
    // On the left edge of the circle: 200 - 60 = 140, and 800 - 60 = 740 for the other one.
    editor.click(140, 500)
    editor.click(740, 500)
    editor.key('Enter')
    // 300 and -300 add up to 0: the hint appears and nothing is committed.
    expect([editor.inputViewController.hint, editor.batches]).toEqual(['structure.resultantForce.none', []])
    // The selection was emptied, so this click chooses the first circle alone, and its 300 is
    // enough for a resultant.
    editor.click(140, 500)
    editor.key('Enter')
    await editor.settled()
    // The first two circles are the outlines; the third belongs to the symbol. With a single force
    // it stands at the centre of its own outline, x = 200.
    const [mark] = editor.drawing
      .entities()
      .filter(({ typeName }) => typeName === ObjectNameEnum.Circle)
      .slice(2)
    expect([mark.attrs.cx, mark.layer?.name]).toEqual([200, 'VST_DIM'])
  })
})
