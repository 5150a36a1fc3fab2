/*
 * Checks line patterns inside a fake editor: how many cells are laid and what box they fill, when
 * the bare path is shown instead, and how grips, stretching, offset, trimming and motions change
 * the path. A new editor with two symbols is set up before each test, so that no test sees
 * another's drawing. The helper make commits a pattern before handing it over, and the tests then
 * read its derived entities, its box or its stored path.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { arcItem, lineItem } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../../shared/feature.ts'
import feature from './feature.ts'
import type { LinePatternProps } from './laying.ts'
import type { DbLinePattern } from './linePattern.ts'

const p = (x: number, y: number): Point => ({ x, y })
/** 100 wide and 200 high, about its origin. */
const SYMBOL = `s:1:${'0'.repeat(32)}`
/**
 * A symbol as wide as the other but without height, for the case in which no scale can be derived
 * from the height.
 */
const FLAT = `s:2:${'0'.repeat(32)}`

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, line, block, polyline, symbol, shared, feature])
  // The diagonal spans the box from (-50, -100) to (50, 100). The flat symbol reuses it with both
  // y values at 0, which leaves a width of 100 and a height of 0.
  const diagonal = { typeName: 'line', x1: -50, y1: -100, x2: 50, y2: 100 }
  editor.drawing.addSymbol(SYMBOL, { id: SYMBOL, nestedEntities: [diagonal] })
  editor.drawing.addSymbol(FLAT, { id: FLAT, nestedEntities: [{ ...diagonal, y1: 0, y2: 0 }] })
})
/**
 * The length of 1040 is no multiple of the cell length of 100, so each alignment has 40 units left
 * over to deal with in its own way.
 */
const straight = [lineItem(p(0, 0), p(1040, 0))]
/**
 * A quarter of a circle about the origin with radius 1000, so a point lies on it when its distance
 * from the origin is 1000.
 */
const quarter = [arcItem(p(1000, 0), p(0, 1000), 0, 0, false, false, 1000)]
async function make(dataArray: PolylineItem[], props: Partial<LinePatternProps> = {}): Promise<DbLinePattern> {
  const t = new BatchRequestTransaction(editor.drawing)
  // A height of 200 equals that of the symbol, so the scale is 1 unless a test passes other props;
  // these come last and win.
  const customedProps = { symbolId: SYMBOL, patternWidth: 200, dataArray, ...props }
  const made = t.newEntity<DbLinePattern>('linePattern', { customedProps })
  await t.commit('test')
  return made
}
/**
 * The fallback is a polyline and not a block reference, so a pattern without cells counts as 0
 * here.
 */
const cells = (pattern: DbLinePattern) => pattern.entities().filter(({ typeName }) => typeName === 'blockReference')
/**
 * The values come as minX, minY, maxX, maxY. Rounding hides the small errors that the rotation of
 * cells brings in.
 */
const box = (pattern: DbLinePattern) => Object.values(pattern.bbox()).map(Math.round)

// Filling the line rounds 10.4 to 10 cells of 104 each. From both ends, ten cells of 100 have nine
// gaps of about 4.4 between them, and from the middle, 20 units stay free at either end. With a
// ratio of 2 a cell is 200 long, 5.2 rounds to 5, and the height doubles to 400.
test.each<[string, PolylineItem[], Partial<LinePatternProps>, number, number[]]>([
  ['fill a line', straight, {}, 10, [0, -100, 1040, 100]],
  ['stand at both ends', straight, { alignment: 1 }, 10, [0, -100, 1040, 100]],
  ['stand in the middle', straight, { alignment: 2 }, 10, [20, -100, 1020, 100]],
  ['lie on the right of it', straight, { baselineLocation: 1 }, 10, [0, -200, 1040, 0]],
  ['lie on the left of it', straight, { baselineLocation: 2 }, 10, [0, 0, 1040, 200]],
  ['are as large as told', straight, { hatchRatio: 2 }, 5, [0, -200, 1040, 200]],
  ['keep their size without a height', straight, { symbolId: FLAT }, 10, [0, 0, 1040, 0]],
])('the cells of a pattern %s', async (_, path, props, count, expected) => {
  const pattern = await make(path, props)
  expect(cells(pattern)).toHaveLength(count)
  expect(box(pattern)).toEqual(expected)
})

test('cells follow an arc, each from where the last one ends', async () => {
  const matrices = cells(await make(quarter)).map((cell) => (cell as DbBlockReference).getTransformMatrix())
  // In the symbol's own coordinates these are the two ends of its middle line, which is the line
  // put on the path by the default baseline.
  const ends = matrices.map((matrix) => [p(-50, 0), p(50, 0)].map((end) => transform(end, matrix)))
  // The quarter is about 1571 long, which is 15.7 cells of 100 and rounds to 16.
  expect(ends).toHaveLength(16)
  ends.forEach(([start, end], i) => {
    expect([start, end].map(({ x, y }) => Math.round(Math.hypot(x, y)))).toEqual([1000, 1000])
    // The first cell has no predecessor. For the others, start and previous end must meet, because
    // filling the path leaves no gaps.
    if (i) expect(Math.hypot(start.x - ends[i - 1][1].x, start.y - ends[i - 1][1].y)).toBeLessThan(1e-6)
  })
})

// The last case has a cell of 100 * 0.001 / 200, far below the shortest length of 1. It is laid as
// 1, and a path of 1000000 would need more cells than the limit of 10000.
test.each<[string, Partial<LinePatternProps>]>([
  ['its symbol has not arrived', { symbolId: `s:9:${'0'.repeat(32)}` }],
  ['its scale is 0', { hatchRatio: 0 }],
  ['nobody could tell its cells apart', { patternWidth: 1e-3, dataArray: [lineItem(p(0, 0), p(1e6, 0))] }],
])('a pattern shows its bare path when %s', async (_, props) => {
  const pattern = await make(straight, props)
  expect(pattern.entities().map(({ typeName }) => typeName)).toEqual(['polylinePlus'])
})

test('another symbol and another size are taken over at once, and 0 is refused', async () => {
  const pattern = await make(straight)
  expect(pattern.baseblock?.attrs.sy).toBe(1)
  // 500 / 200 gives the scale of 2.5. The ratio of 0 set next is ignored, so the scale stays at
  // that value both in the base block and in the cells.
  pattern.setProperty('patternWidth', 500)
  pattern.setProperty('hatchRatio', 0)
  expect([pattern.baseblock?.attrs.sy, cells(pattern)[0].attrs.sy]).toEqual([2.5, 2.5])
  expect([(await make([])).baseblock, (await make([])).entities()]).toEqual([undefined, []])
})

test('grips: an arc has one in its middle and keeps its angle; the corner of a closed path stays closed', async () => {
  const arc = await make(quarter)
  expect(arc.getGripPoints()).toHaveLength(3)
  // Grip 2 is the end of the open path. Its chord grows from about 1414 to 2828, hence the radius
  // doubles from 1000 to 2000 while both flags stay.
  arc.moveGripPointsAt(2, p(-1000, 2000), undefined, arc.clone())
  expect(arc.customedProps.dataArray[0]).toMatchObject({ radius: 2000, isLargeArc: false, isSweep: false })
  const corners = [p(0, 0), p(1000, 0), p(1000, 1000), p(0, 1000)]
  // The modulo makes the fourth line end at the first corner, which closes the path by its points
  // alone.
  const ring = await make(corners.map((corner, i) => lineItem(corner, corners[(i + 1) % 4])))
  expect(ring.getGripPoints()).toEqual(corners)
  // The first corner is the start of item 0 and the end of item 3, and both have to move or the
  // ring would open.
  ring.moveGripPointsAt(0, p(-500, 0), undefined, ring.clone())
  const items = ring.customedProps.dataArray
  expect([items[0].startPoint, items[3].endPoint]).toEqual([p(-500, 0), p(-500, 0)])
  // The rectangle reaches down from y, so it covers -100 to 1100 and takes in the two corners at x
  // = 1000.
  ring.updateStretchModel(ring.getSelectPoints({ x: 900, y: 1100, width: 200, height: 1200 }), p(100, 0))
  expect(ring.getGripPoints()[2]).toEqual(p(1100, 1000))
})

test('is offset, trimmed and moved by its path', async () => {
  const pattern = await make(straight)
  // The distance is given without a side; the point above the line decides that the copy lies at y
  // = 300.
  const [copy] = pattern.getOffsetCurves(300, p(500, 900)) as DbLinePattern[]
  expect(copy.getEndPoints()).toEqual([p(0, 300), p(1040, 300)])
  expect(copy.attrs.extractId).not.toBe(pattern.attrs.extractId)
  // The picked point lies 80 off the path and is first brought onto it at (500, 0), between the
  // two meetings.
  const cut = pattern.getTrimTwoPoints(p(500, 80), [p(400, 0), p(600, 0)])
  expect(cut).toEqual([p(400, 0), p(600, 0)])
  const pieces = pattern.getTrimResult([cut]).map(({ attrs }) => attrs.customedProps)
  expect(
    pieces.map(({ dataArray, symbolId }) => [dataArray[0].startPoint.x, dataArray[0].endPoint.x, symbolId]),
  ).toEqual([
    [0, 400, SYMBOL],
    [600, 1040, SYMBOL],
  ])
  pattern.translate(p(0, 50))
  // The rotation is about the origin, so the line moved up to y = 50 ends up at x = -50.
  pattern.rotate(Math.PI / 2)
  expect(pattern.getEndPoints().map(({ x, y }) => [Math.round(x), Math.round(y)])).toEqual([
    [-50, 0],
    [-50, 1040],
  ])
})
