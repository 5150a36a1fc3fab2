/*
 * Checks the cut symbol on a fake editor: where its numbers, marks and lines come out, and how
 * they follow drags, mirrors and palette changes. Each test builds a symbol with make, which
 * resets the text places before the commit, and compares rounded points. The expected lengths rest
 * on the default drawingRatio of 100, so 5 on paper is 500 in the drawing.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../../shared/feature.ts'
import type { DbCutIndexSymbol } from './cutIndexSymbol.ts'
import { cornerPlace, type Triple } from './cutPath.ts'
import feature from './feature.ts'

/**
 * Short form for the many points below.
 */
const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which toEqual would tell apart: -0.4 rounds to -0.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

let editor: FakeEditor
// A new editor for each test, so no symbol or font store is carried over.
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
/** From left to right; one looks up. */
const straight: Triple[] = [
  [p(0, 400), p(0, 0), p(600, 0)],
  [p(5000, 400), p(5000, 0), p(4400, 0)],
]
/** With a step in its middle. */
const turning: Triple[] = [
  [p(0, 400), p(0, 0), p(600, 0)],
  [p(2000, 0), p(3000, 0), p(3000, 600)],
  [p(3000, 1400), p(3000, 2000), p(3600, 2000)],
  [p(4400, 2000), p(5000, 2000), p(5000, 2400)],
]
/**
 * The given properties override the straight path. textReset fills the number places and also
 * moves any sheet places that were given, so their points in the tests are only starting values.
 */
async function make(customedProps: object = {}): Promise<DbCutIndexSymbol> {
  const t = new BatchRequestTransaction(editor.drawing)
  const symbol = t.newEntity<DbCutIndexSymbol>('cutIndexSymbol', {
    customedProps: { pointArray: straight, ...customedProps },
  })
  symbol.textReset()
  await t.commit('test')
  return symbol
}
/**
 * What each text says and where it stands, in the order the symbol builds them.
 */
const texts = (symbol: DbCutIndexSymbol) =>
  symbol.getEditTexts().map((text) => [text.getNormalString(), ...round(text.attrs.position)])

// The ticks end at 400 and the numbers stand 600 further out, at 1000.
test('numbers stand beyond the ticks and outside the corners', async () => {
  expect(texts(await make())).toEqual([
    ['1', 0, 1000],
    ['1', 5000, 1000],
  ])
  // A corner number stands 400 from its vertex on the diagonal, so about 283 along each axis. At
  // (3000, 0) the arms go left and up, which leaves the lower right: (3283, -283).
  const corner = 400 / Math.SQRT2
  expect(texts(await make({ pointArray: turning, cutIndexStyle: 1, cornerAddNumber: true }))).toEqual([
    ['1', 0, 1000],
    ['1', 5000, 3000],
    ['1', Math.round(3000 + corner), Math.round(-corner)],
    ['1', Math.round(3000 - corner), Math.round(2000 + corner)],
  ])
})

// Arms to the right and down put the number at the upper left. Opposite arms have no outer side,
// and the number is then expected straight below.
test.each<[string, Triple, number[]]>([
  ['at 0 and 270 degrees', [p(9, 0), p(0, 0), p(0, -9)], [-283, 283]],
  ['opposite each other', [p(9, 0), p(0, 0), p(-9, 0)], [0, -400]],
])('a corner with arms %s', (_, triple, expected) => {
  expect(round(cornerPlace(triple, 100))).toEqual(expected)
})

test('a text is what it shows, whichever place it has', async () => {
  const images = {
    cutImageNumberStartPt: { point: p(600, 0), mode: 1 },
    cutImageNumberEndPt: { point: p(4400, 0), mode: 1 },
  }
  // Two ends, two inner corners and a sheet at both ends, so all kinds of text occur at once.
  const more = { pointArray: turning, cutIndexStyle: 1, cornerAddNumber: true, useCutIndexImage: true, ...images }
  const [bars, circles] = [await make(more), await make({ ...more, cutIndexType: 1 })]
  // Changes one text after the other to 'x' and tells which property took it.
  const changed = (symbol: DbCutIndexSymbol) =>
    symbol.getEditTexts().map((_, i) => {
      const { customedProps } = symbol.getAttrsAfterChangingText({ delta: deltaOf('x') }, i)
      return customedProps.cutIndexNumber === 'x' ? 'number' : customedProps.cutIndexImageContent === 'x' && 'sheet'
    })
  // Bars list the end numbers, then the sheets, then the corners; circles list number and sheet
  // for each end.
  expect(changed(bars)).toEqual(['number', 'number', 'sheet', 'sheet', 'number', 'number'])
  expect(changed(circles)).toEqual(['number', 'sheet', 'number', 'sheet'])
  bars.mirror(p(0, 0), p(1, 0))
  // textReset had moved the point to the end mark at (4400, 2000), hence -2000 after the mirror at
  // the x axis. The mode flips from above to below.
  expect(bars.customedProps.cutImageNumberEndPt).toEqual({ point: p(4400, -2000), mode: 3 })
})

test('circles look where the ticks point', async () => {
  const symbol = await make({ cutIndexType: 1 })
  const { minX, maxX, minY, maxY } = symbol.bbox()
  // The radius is 500. The pointed part reaches √2 times as far, about 707, to the sides and
  // upwards, while below only the circle counts.
  const far = Math.round(500 * Math.SQRT2)
  expect([minX, maxX, minY, maxY].map(Math.round)).toEqual([-far, 5000 + far, -500, far])

  // Both vertices now coincide, so the cut has no direction; the box must still be finite.
  symbol.moveGripPointsAt(1, p(0, 0))
  expect(Object.values(symbol.bbox()).every(Number.isFinite)).toBe(true)
  const turned = await make({ cutIndexType: 1, pointArray: turning, cutIndexStyle: 1 })
  turned.moveGripPointsAt(0, p(3000, 0))
  // The line between the circles is built last. It ends 500 before the last vertex, at the rim of
  // the circle.
  const line = turned.entities().findLast(({ typeName }) => typeName === 'polylinePlus')
  expect(line?.getEndPoints().map(round)).toEqual([
    [3000, 0],
    [3000, 2000],
    [4500, 2000],
  ])
})

test('a vertex that is dragged takes its number along and turns the marks', async () => {
  const symbol = await make()
  // The cut now runs upwards instead of to the right, so the ticks turn from up to left and both
  // marks change, not just the dragged one.
  symbol.moveGripPointsAt(1, p(0, 5000))
  expect(symbol.customedProps.pointArray.map((triple) => triple.map(round))).toEqual([
    [
      [-400, 0],
      [0, 0],
      [0, 600],
    ],
    [
      [-400, 5000],
      [0, 5000],
      [0, 4400],
    ],
  ])
  expect(texts(symbol)).toEqual([
    ['1', -1000, 0],
    ['1', -1000, 5000],
  ])
})

test('the cut is drawn between its marks, a cut face has no strokes, and the sheet is named where one wants it', async () => {
  const images = {
    cutImageNumberStartPt: { point: p(600, 0), mode: 1 },
    cutImageNumberEndPt: { point: p(4400, 0), mode: 1 },
  }
  const symbol = await make({ pointArray: turning, cutIndexStyle: 1, useCutIndexImage: true, ...images })
  const paths = () =>
    symbol
      .entities()
      .filter(({ typeName }) => typeName === 'polylinePlus')
      .map((line) => line.getEndPoints().map(round))
  // Counted first, so that what showCutLine adds can be told from the marks before it.
  const marks = paths()
  symbol.setProperty('showCutLine', true)
  expect(paths().slice(marks.length)).toEqual([
    [
      [600, 0],
      [2000, 0],
    ],
    [
      [3000, 600],
      [3000, 1400],
    ],
    [
      [3600, 2000],
      [4400, 2000],
    ],
  ])
  // A cut face has no ticks: the end marks begin at the vertex itself.
  symbol.setProperty('cutType', 1)
  expect(paths()[0]).toEqual([
    [0, 0],
    [600, 0],
  ])
  expect(paths()[3]).toEqual([
    [5000, 2000],
    [4400, 2000],
  ])
  const sheets = () => texts(symbol).filter(([text]) => text === 'AO1')
  expect(sheets()).toHaveLength(2)
  symbol.setProperty('dimensionPosition', 1)
  // Only the end names the sheet now. It stands 105 above the mark: 0.3 of the height 3.5 at ratio
  // 100.
  expect(sheets()).toEqual([['AO1', 4400, 2105]])
})
