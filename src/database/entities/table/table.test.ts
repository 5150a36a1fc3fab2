/*
 * Checks tables through what callers can see of them: cell texts, sizes, lines, focused cells and
 * bounding boxes. The tests share one drawing, whose tiny font gives letters a predictable size,
 * and a helper turns a grid of strings into a temporary table of 20 by 10 cells. Changes then go
 * through the entity's own methods, and the results are read back from its record or from the
 * texts and lines it builds. A few tests at the end and in between call the geometry and style
 * helpers directly.
 */
import { expect, test } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import blockFeature from '../block/feature.ts'
import lineFeature from '../line/feature.ts'
import multiTextFeature from '../multiText/feature.ts'
import textFeature from '../text/feature.ts'
import { deltaOf, deltaText } from '../text/delta.ts'
import tableFeature from './feature.ts'
import { adaptCellSize, calcCellsSize, calcIntersectedWithTable } from './geoTable.ts'
import {
  buildDefaultCell,
  type CellContent,
  type CellRange,
  getCellType,
  getContentTextStyle,
  TABLE_CELL_DEFAULT_WIDTH,
  TableCellAlignment,
  TableCellType,
  TableDirection,
  TableIntersectionType,
} from './records.ts'
import { fittedCells } from './cellContent.ts'
import { DbTable, type TableAttrs } from './table.ts'
import type { DbTableStyle } from './tableStyle.ts'

/**
 * One drawing serves the whole run. The table builds texts and lines as entities of their own, so
 * their features are registered beside its own.
 */
const drawing = testDrawing([tableFeature, blockFeature, multiTextFeature, textFeature, lineFeature])
drawing.fontStore = tinyFonts()
drawing.textStyles.push(
  drawing.createNormalEntity('textStyle', { name: 'tiny', fileName: 'tiny', standard: true, current: true }),
)

/** Columns are 20 wide and rows 10 high; the letters of a cell are 4 high. */
function table(texts: string[][], more: Partial<TableAttrs> = {}): DbTable {
  const cells = texts.map((row) =>
    row.map((text) => {
      // The explicit 4 wins over the default of half the cell height, which would be 5. That
      // difference tells these texts from ones that the table creates itself.
      const cell = buildDefaultCell(20, 10, undefined, 4)
      return { ...cell, contents: [{ ...cell.contents[0], content: deltaOf(text) }] }
    }),
  )
  const attrs = DbTable.buildTableAttributes({
    rows: texts.length,
    cols: texts[0].length,
    colWidth: 20,
    rowHeight: 10,
    cells,
  })
  // The extra attributes come last, so a test can replace what the builder has worked out.
  return drawing.createTempEntity<DbTable>('table', { ...attrs, ...more })
}
const grid = () =>
  table([
    ['A', '1', '0'],
    ['1', 'A', '0'],
    ['0', '0', 'A'],
  ])
const range = (topRow: number, bottomRow: number, leftCol: number, rightCol: number): CellRange => ({
  topRow,
  bottomRow,
  leftCol,
  rightCol,
})
const textsOf = (t: DbTable) =>
  t.attrs.cells.map((row) => row.map((cell) => cell.contents.map((c) => deltaText(c.content)).join('+')))
const lines = (t: DbTable) => t.entities().filter((e) => e.typeName === 'line')

test('a table draws its lines and its texts, once for each merged area', () => {
  const t = grid()
  // Three rows and three columns need four horizontal and four vertical lines.
  expect(lines(t)).toHaveLength(8)
  // The first cell reaches from (0, 0) to (20, -10), since rows run downwards into negative y; its
  // middle is (10, -5).
  const [first] = t.getEditTexts()
  expect(first.attrs).toMatchObject({ position: { x: 10, y: -5 }, fontSize: 4, alignment: 'middle', verticalMode: 2 })
  t.mergeCells(range(0, 1, 0, 1))
  expect(textsOf(t)[0][0]).toBe('A+1+1+A')
  // The inner lines now begin where the merged area ends.
  const ends = lines(t).map(({ attrs }) => [attrs.x1, attrs.y1, attrs.x2, attrs.y2].map((n) => n + 0))
  // The merged area covers x from 0 to 40 and y from 0 to -20. So the line under the first row
  // starts at x = 40, and the one after the first column at y = -20. Adding 0 to the ends turns -0
  // into 0, which the comparison would tell apart.
  expect(ends).toContainEqual([40, -10, 60, -10])
  expect(ends).toContainEqual([20, -20, 20, -30])
  const renderer = recordingRenderer()
  t.draw(renderer, renderOptions)
  // Merging keeps the texts separate: four in the merged area and one in each of the five other
  // cells.
  expect(renderer.ops().filter((op) => op === 'drawLetters')).toHaveLength(9)

  // Unturned, the rows would fill y from 0 to 20. Turning by 90 degrees takes (x, y) to (-y, x),
  // so the table lies between x = -20 and 0, and the middle of the second row goes from (10, 15)
  // to (-15, 10).
  const upwards = table([['A'], ['1']], { direction: TableDirection.BottomToTop, rotate: 90 })
  expect(upwards.bbox()).toMatchObject({ minX: -20, maxY: 20 })
  const [, second] = upwards.getEditTexts()
  expect([second.attrs.position.x, second.attrs.position.y].map(Math.round)).toEqual([-15, 10])
})

test('splitting leaves the text with its cell and gives the others empty ones', () => {
  const t = grid()
  t.mergeCells(range(0, 1, 0, 1))
  // Naming one cell of the area is enough to split the whole of it.
  t.splitCells(range(0, 0, 0, 0))
  // The height of 5 is half of the 10 of its row, not the 4 that the helper gives, so this content
  // is new.
  expect(t.attrs.cells[1][1]).toMatchObject({ topRow: -1, contents: [{ content: '[{"insert":""}]', textHeight: 5 }] })
  expect(t.attrs.cells[0][0].contents).toHaveLength(4)
  expect(t.tableCells).toHaveLength(9)
})

test('rows and columns come and go through merged areas', () => {
  const t = grid()
  t.mergeCells(range(0, 1, 0, 1))
  t.insertRow(1)
  expect(t.attrs).toMatchObject({ rows: 4, height: 40 })
  // A row put between the first and the last row of an area widens it, here from rows 0 to 1 to
  // rows 0 to 2. The new cell belongs to the area and holds no content.
  expect(t.attrs.cells[1][0]).toMatchObject({ ...range(0, 2, 0, 1), contents: [] })
  t.insertCol(0)
  // A column put before the area shifts it from columns 0 to 1 to columns 1 to 2 and leaves its
  // rows alone.
  expect(t.attrs.cells[2][2]).toMatchObject(range(0, 2, 1, 2))
  // With its first row goes the owner of the area, and its text stays.
  t.removeRows(0, 1)
  expect(t.attrs.cells[0][1]).toMatchObject(range(0, 0, 1, 2))
  expect(textsOf(t)[0][1]).toBe('A+1+1+A')
  t.removeCols(1)
  // One row and one column are left of the area, and a single cell counts as unmerged, which -1 in
  // all four places says.
  expect(t.attrs.cells[0][1]).toMatchObject(range(-1, -1, -1, -1))
  expect(textsOf(t)).toEqual([
    ['', 'A+1+1+A', '0'],
    ['', '0', 'A'],
  ])
})

test('a window inside a table selects the cells that it touches, whole areas at a time', () => {
  const t = grid()
  t.mergeCells(range(0, 1, 0, 1))
  const at = (x: number, y: number, width = 1, height = 1) => ({ x, y, width, height })
  // Without the second argument the call is a mere question and leaves the focus alone.
  t.isIntersectedWith(at(5, -25))
  expect(t.hasFocusCells).toBe(false)
  t.isIntersectedWith(at(5, -25), false)
  expect(t.focusCells).toHaveLength(1)
  t.isIntersectedWith(at(45, -25), true)
  // The first cell of the last row was selected before and the third one is added; the cell
  // between them comes along, as the selection is kept a rectangle.
  expect(t.focusCell?.range).toEqual(range(2, 2, 0, 2))
  // The window reaches from x = 30 to 50 in the second row. It touches the merged area and the
  // third cell of that row, and the range has to hold the whole area, so it starts at row 0.
  t.isIntersectedWith(at(30, -15, 20), false)
  expect(t.focusCell?.range).toEqual(range(0, 1, 0, 2))
  // Both rows of the focused range go, although the operation is named for one.
  t.modifyFocusCells('RemoveRow')
  expect(textsOf(t)).toEqual([['0', '0', 'A']])
  expect(t.isIntersectedWith(at(200, 0), false)).toBe(false)
})

test('a click selects one cell, however large the table is', () => {
  const t = table([['A', 'A']], { customedProps: { drawingRatio: 1000 } })
  // Divided by the ratio of 1000 the point is (25, -5), which lies in the second column, between
  // 20 and 40.
  t.isIntersectedWith({ x: 25_000, y: -5000, width: 0.5, height: 0.5 }, false)
  expect(t.focusCell?.range).toEqual(range(0, 0, 1, 1))
})

// Grips count from the left edge: 0 left, 1 lower, 2 right, 3 upper. Dragging the left edge from
// 20 to -10 adds 30 to the column and moves the table 30 to the left, so its right edge stays at
// 40. A lower edge dragged far above its row leaves a height of 2.
test.each([
  { edge: 'right', grip: 2, to: { x: 70, y: -99 }, widths: [20, 50], position: { x: 0, y: 0 } },
  { edge: 'left', grip: 0, to: { x: -10, y: 0 }, widths: [20, 50], position: { x: -30, y: 0 } },
  { edge: 'upper', grip: 3, to: { x: 0, y: 30 }, heights: [40, 10, 10], position: { x: 0, y: 30 } },
  { edge: 'lower', grip: 1, to: { x: 0, y: 500 }, heights: [10, 10, 2], position: { x: 0, y: 0 } },
])('dragging the $edge edge of selected cells', ({ grip, to, widths = [20, 20], heights = [10, 10, 10], position }) => {
  const t = table([
    ['A', 'A'],
    ['A', 'A'],
    ['A', 'A'],
  ])
  // The second column, all three rows.
  t.isIntersectedWith({ x: 30, y: -5, width: 1, height: 20 }, false)
  // Upper and lower edge belong to one cell alone.
  if (grip % 2) t.isIntersectedWith({ x: 30, y: grip === 3 ? -5 : -25, width: 1, height: 1 }, false)
  t.moveGripPointsAt(grip, to)
  expect([t.widths, t.heights]).toEqual([widths, heights])
  expect(t.attrs.position.x).toBeCloseTo(position.x)
  expect(t.attrs.position.y).toBeCloseTo(position.y)
  // The totals in the record have to agree with the single sizes after the drag.
  expect(t.attrs).toMatchObject({ width: widths[0] + widths[1], height: heights.reduce((a, b) => a + b) })
  expect(t.hasFocusCells).toBe(true)
})

test('a row that has grown with its text goes down again when the column is wide enough, and up when it is not', () => {
  const t = table([['A'], ['A A A A A A']])
  // Fits the row to the long text, which has to wrap in a column 20 wide.
  t.replaceAttrs({ ...t.attrs, cells: fittedCells(t, t.attrs.cells, 1, 0) })
  const grown = t.heights[1]
  expect(grown).toBeGreaterThan(11)
  const drag = (x: number) => {
    // The window touches both rows of the only column, so grip 2 is the right edge of the table.
    t.isIntersectedWith({ x: 1, y: -5, width: 1, height: 10 }, false)
    t.moveGripPointsAt(2, { x, y: -5 })
  }
  drag(500)
  expect(t.heights).toEqual([10, 10])
  // Back at a width of 20 the text wraps as it did at first, so the same height must return.
  drag(20)
  expect(t.heights[1]).toBeCloseTo(grown)
})

test('scaling reaches everything in the cells, and the scales stay 1', () => {
  const t = table([['A']], { position: { x: 10, y: 10 }, sx: 2 })
  // A scale given at creation is set to 1 and does not enlarge the cells: the width of 40 below
  // comes from 20 times 2.
  expect(t.attrs.sx).toBe(1)
  t.scale({ x: 0, y: 0 }, 2)
  expect(t.attrs).toMatchObject({ sx: 1, width: 40, height: 20, position: { x: 20, y: 20 } })
  expect(t.attrs.cells[0][0]).toMatchObject({ contentCellMargins: [2, 2, 2, 2], contents: [{ textHeight: 8 }] })
  t.mirror({ x: 0, y: 0 }, { x: 0, y: 1 })
  // Mirroring at the y axis takes x from 20 to 60 over to -60 to -20, while the text keeps its
  // rotation of 0.
  expect(t.bbox()).toMatchObject({ minX: -60, maxX: -20, minY: 0, maxY: 20 })
  expect(t.getEditTexts()[0].attrs.rotate).toBe(0)
  t.drawingRatioChange(10)
  // The position stays at -60 and the 40 units of width become 400 in the drawing; letters of 8
  // become 80.
  expect(t.bbox()).toMatchObject({ minX: -60, maxX: 340 })
  expect(t.getEditTexts()[0].attrs.fontSize).toBe(80)
})

test('an edited text returns to its cell, which grows with it', () => {
  const t = table([['A', '1']], { customedProps: { drawingRatio: 10 } })
  const [, text] = t.getEditTexts()
  expect(t.isIntersectedWithEditText(text, { x: 350, y: -5 })).toBe(true)
  // Fetching the texts again forgets the chosen cell, and the click at x = 350 chooses the second
  // one anew. The first text is not in it, yet the choice stays, and the edited text below is
  // written there.
  expect(t.isIntersectedWithEditText(t.getEditTexts()[0], { x: 350, y: -5 })).toBe(false)
  const written = t.getAttrsAfterChangingText({ ...text.attrs, delta: deltaOf('A\nA\nA'), width: 0 })
  expect(written.cells?.[0][1].contents).toMatchObject([{ content: '[{"insert":"A\\nA\\nA"}]', textHeight: 4 }])
  // Three lines of letters 4 high, 1.666 apart, and margins of 1.
  expect(written.cells?.[0][0].cellHeight).toBeCloseTo(4 + 2 * 4 * 1.666 + 2)
  // The call above has used up the chosen cell, so a second one has nowhere to write and changes
  // nothing.
  expect(t.getAttrsAfterChangingText(text.attrs)).toEqual({})
})

test('texts of merged cells stand apart, and the cells grow until they hold them', () => {
  const t = table([['A', 'A', 'A']])
  t.mergeCells(range(0, 0, 0, 2))
  // Three letters 4 high, two gaps as between lines, and margins of 1.
  expect(t.height).toBeCloseTo(3 * 4 + 2 * 4 * 0.666 + 2)
  const boxes = t.getEditTexts().map((text) => text.bbox())
  // The stack fills the cell exactly: the first text starts one margin below the top, and the last
  // one ends one margin above the bottom.
  expect(boxes[0].maxY).toBeCloseTo(-1)
  expect(boxes[0].minY - boxes[1].maxY).toBeCloseTo(4 * 0.666)
  expect(boxes[2].minY).toBeCloseTo(1 - t.height)

  const other = table([
    ['A', ''],
    ['', ''],
  ])
  other.mergeCells(range(0, 0, 0, 1))
  const [text] = other.getEditTexts()
  other.isIntersectedWithEditText(text, { x: 20, y: -5 })
  other.replaceAttrs({
    ...other.attrs,
    ...other.getAttrsAfterChangingText({ ...text.attrs, delta: deltaOf('A\nA\nA') }),
  })
  // Three lines need 4 + 13.328 + 2 = 19.328, which the first row takes on; the second row keeps
  // its 10.
  expect(other.heights).toEqual([expect.closeTo(4 + 2 * 4 * 1.666 + 2), 10])
})

test('searching finds every text that stands in a cell', () => {
  const t = grid()
  expect(t.getTextsBySearch('')).toHaveLength(9)
  const found = t.getTextsBySearch('A')
  // The index counts through the rows: row times 3 plus column, so the diagonal gives 0, 4 and 8.
  expect(found.map((hit) => hit.objectProps?.cellIndex)).toEqual([0, 4, 8])
})

test('contents change places with their neighbours only', () => {
  const t = grid()
  t.mergeCells(range(0, 0, 0, 1))
  // The first content has nothing before it, so moving it up changes nothing.
  t.sortContent(0, 1, 0, 'up')
  expect(textsOf(t)[0][0]).toBe('A+1')
  t.sortContent(0, 1, 0, 'down')
  expect(textsOf(t)[0][0]).toBe('1+A')
})

const square = [
  { x: 0, y: 0 },
  { x: 0, y: -10 },
  { x: 10, y: -10 },
  { x: 10, y: 0 },
]
// A region's y is its upper edge and its height goes downwards: from y = -2 with a height of 5 it
// reaches -7, inside the square.
test.each([
  { of: 'beside it', region: [20, 0, 5, 5], expected: TableIntersectionType.Disjoint },
  { of: 'inside it', region: [2, -2, 5, 5], expected: TableIntersectionType.TableContainsRegion },
  { of: 'across its edge', region: [5, 5, 20, 10], expected: TableIntersectionType.RegionIntersectsTable },
  { of: 'around it', region: [-1, 1, 20, 20], expected: TableIntersectionType.RegionContainsTable },
  { of: 'around it, simply', region: [-1, 1, 20, 20], simple: true, expected: 2 },
])('a region $of', ({ region: [x, y, width, height], simple, expected }) => {
  // The simple mode does not tell a region around the table from one that crosses it.
  expect(calcIntersectedWithTable({ x, y, width, height }, square, simple)).toBe(expected)
})

test('cells without a size, and cells that grow', () => {
  // Widths of 0 and -1 count as missing, so the column falls back to the default.
  expect(calcCellsSize([[buildDefaultCell(0, 8)], [buildDefaultCell(-1, 0)]])[0]).toEqual([TABLE_CELL_DEFAULT_WIDTH])
  const [widths, heights] = [[20], [10]]
  // A content 8 high with margins of 1 needs 10, the whole row, and that already yields true; 7
  // needs 9 and yields false.
  expect(adaptCellSize([0, 0], widths, heights, [1, 1, 1, 1], { width: 5, height: 8 })).toBe(true)
  expect(adaptCellSize([0, 0], widths, heights, [1, 1, 1, 1], { width: 5, height: 7 })).toBe(false)
  const block: CellContent = { extractId: 'x' }
  const formula: CellContent = { formula: '=A1' }
  // A formula counts as text, because the type depends on the number of blocks alone.
  expect([[], [formula], [block], [block, formula]].map(getCellType)).toEqual([
    TableCellType.None,
    TableCellType.Text,
    TableCellType.Block,
    TableCellType.Multiple,
  ])
})

test('a cell takes the text style that is nearest to it', () => {
  const own = `53:${'0'.repeat(32)}:7`
  const cellStyles = [{ cellStyle: '_DATA', textStyle: own }, { name: 'without a key' }]
  const style = drawing.createTempEntity<DbTableStyle>('tableStyle', { name: 'T', cellStyles })
  // The entry without a `cellStyle` key gets no view.
  expect(style.cellStyleViews).toHaveLength(1)
  expect(style.cellStyle()).toBe(style.cellStyle('_DATA'))
  // A name such as "arial" is no identifier, so the style of the cell is taken instead.
  expect(style.cellStyle()?.textStyle('arial')).toBe(own)
  expect(getContentTextStyle(own, {})).toBe(own)
  expect(getContentTextStyle('arial', { currentTextStyle: drawing.currentTextStyle })).toBe(drawing.textStyles[0].selId)
  style.updateRefIds({ [own]: `53:${'0'.repeat(32)}:8` })
  expect(style.cellStyle()?.attrs.textStyle).toBe(`53:${'0'.repeat(32)}:8`)
})

test('alignment puts a text into its corner, also a turned one', () => {
  const corner = (alignment: TableCellAlignment, textRotate = 0) => {
    const t = table([['A']])
    const [[cell]] = t.attrs.cells
    const contents = [{ ...cell.contents[0], textRotate }]
    t.replaceAttrs({ ...t.attrs, cells: [[{ ...cell, alignment, contents }]] })
    const { minX, minY } = t.getEditTexts()[0].bbox()
    return [minX, minY].map((n) => Math.round(n * 1e6) / 1e6)
  }
  // The cell is 20 by 10 with margins of 1, the letter 4 by 4.
  expect(corner(TableCellAlignment.LeftBottom)).toEqual([1, -9])
  // The right margin ends at 19 and the letter is 4 wide, so it starts at 15; its lower edge is at
  // -1 - 4 = -5.
  expect(corner(TableCellAlignment.RightTop)).toEqual([15, -5])
  // The letter is as wide as high, so a turned one has to fill the same box as an upright one.
  expect(corner(TableCellAlignment.LeftBottom, 90)).toEqual([1, -9])
  expect(corner(TableCellAlignment.RightTop, 270)).toEqual([15, -5])
  expect(corner(TableCellAlignment.Center, 180)).toEqual([8, -7])
})

test('the lines follow a change that nobody is told of', () => {
  const t = grid()
  const width = () => Math.max(...lines(t).map((line) => line.bbox().maxX))
  expect(width()).toBe(60)
  // The flag set here keeps the change quiet, and still the lines must not come from the old
  // widths.
  t.transformBy({ a: 2, b: 0, c: 0, d: 2, tx: 0, ty: 0 }, true)
  expect(width()).toBe(120)
})
