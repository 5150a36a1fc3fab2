/*
 * Pins the numbers and rules of text layout with small made-up fonts whose letter widths are
 * round. Strings or runs go through layoutText, and the tests read back row contents, letter
 * positions and the decoration lines derived from the rows. The last two tests mostly call the
 * helpers for control codes and run contents directly, without any layout. Positions are relative
 * to the text's position, with y growing upwards, so rows below it have negative values.
 */
import { expect, test } from 'vitest'
import { tinyFonts } from '#testing/tinyFont.ts'
import { decorationLines } from './decoration.ts'
import { type Alignment, deltaEqual, getDelta, scaleDelta, type TextRun } from './delta.ts'
import { replaceTextContent, symbolReplace } from './controlCodes.ts'
import { layoutText } from './layout.ts'
import type { LayoutOptions } from './layoutTypes.ts'
import { getSpecialSymbol } from './specialSymbols.ts'

const fonts = tinyFonts()
/**
 * Options are spread last, so a case can override any default. With size 10 hung from the top, the
 * first base line lies at -10.
 */
const layout = (content: string | TextRun[], options: Partial<LayoutOptions> = {}) =>
  layoutText(
    typeof content === 'string' ? [{ insert: content }] : content,
    {
      fontSize: 10,
      fontFamily: 'tiny',
      verticalDirection: 'top',
      ...options,
    },
    fonts,
  )
const words = (rows: ReturnType<typeof layout>) => rows.map((row) => row.letters.map((l) => l.character).join(''))
/**
 * Rounding to thousandths lets sums of fractions be compared with toEqual.
 */
const round = (n: number) => Math.round(n * 1000) / 1000

// A is 10 wide, 1, 0 and a blank 5, a Chinese letter 12.
test.each([
  { of: 'between words', text: 'A1 10 A', width: 30, rows: ['A1 10 ', 'A'] },
  { of: 'blanks at the margin take no room', text: 'AA AA', width: 20, rows: ['AA ', 'AA'] },
  { of: 'a word moves whole, sign and all', text: 'A A1-1', width: 25, rows: ['A ', 'A1-1'] },
  { of: 'a word wider than the text sticks out', text: 'AAAA A', width: 25, rows: ['AAAA ', 'A'] },
  { of: 'unless words may be cut', text: 'A AAA', width: 25, slice: true, rows: ['A ', 'AA', 'A'] },
  { of: 'between Chinese letters', text: '口口口', width: 25, rows: ['口口', '口'] },
  { of: 'a comma never begins a line', text: '口口，口', width: 25, rows: ['口', '口，', '口'] },
  { of: 'a negative width wraps nothing', text: 'AA AA', width: -20, rows: ['AA AA'] },
  { of: 'at line breaks', text: 'A\n\nA\n', width: 0, rows: ['A\n', '\n', 'A\n'] },
])('lines break $of', ({ text, width, slice, rows }) => {
  // Blanks and breaks stay in their rows, so they appear in the expected strings. In 'A AAA' at
  // width 25, the third A would make 35, so the word's first A is carried along to a new row. That
  // row holds two letters, and the next A is cut off only because forceSliceLine allows it. The
  // comma likewise takes the letter before it along.
  expect(words(layout(text, { width, forceSliceLine: slice }))).toEqual(rows)
})

// The second base line is one pitch plus one ascent down: 10 × 1.666 + 10 = 26.66. Strokes shrink
// the pitch by 0.975 to 16.2435. Middle adds half of 26.66 to both lines, bottom adds all of it.
test.each([
  { of: 'lines stand 1.666 letters apart', options: {}, expected: [-10, -26.66] },
  { of: 'a factor widens that', options: { lineSpacingFactor: 2 }, expected: [-10, -43.32] },
  {
    of: 'strokes a little less',
    options: { fontFamily: 'pen', lineSpacingStyle: 'kAtLeast' },
    expected: [-10, -26.2435],
  },
  { of: 'the middle at the position', options: { verticalDirection: 'middle' }, expected: [3.33, -13.33] },
  { of: 'the bottom at the position', options: { verticalDirection: 'bottom' }, expected: [16.66, 0] },
] as { of: string; options: Partial<LayoutOptions>; expected: number[] }[])('$of', ({ options, expected }) => {
  const lines = layout('A\nA', options).map((row) => row.letters[0].y)
  for (const [i, y] of lines.entries()) expect(y).toBeCloseTo(expected[i])
})

test('letters below the line keep above the lower edge, except in single lines', () => {
  // The g reaches 2 below its base line. Bottom alignment lifts the row by that much, but a single
  // line ignores it and rests on the base line.
  const base = (isSingle: boolean) => layout('g', { verticalDirection: 'bottom', isSingle })[0].letters[0].y
  expect([base(false), base(true)]).toEqual([2, 0])
})

test('letters of vertical texts stand in columns, as many as the height asks for', () => {
  const columns = (height?: number) => words(layout('AA1\nA', { vertical: true, height }))
  // An A takes 12.5 of the height, 1.25 times its size, so two fill 25 exactly and the 1 starts a
  // new column. The break takes no height and stays with the 1. A limit of 1 still gives each
  // column one letter, and the first column stands furthest right.
  expect(columns()).toEqual(['AA1\n', 'A'])
  expect(columns(25)).toEqual(['AA', '1\n', 'A'])
  expect(layout('AA', { vertical: true, height: 1 }).map(({ x }) => round(x))).toEqual([16.66, 0])
})

test('centred texts side by side stand on one line, whichever letters they have', () => {
  // Middle alignment halves the distance to the last base line, leaving out what hangs below it.
  const base = (text: string) => layout(text, { verticalDirection: 'middle' }).map((row) => row.letters[0].y)
  expect(base('g')).toEqual(base('A'))
  expect(base('A\ng')).toEqual(base('g\nA'))
})

test.each([
  { anchor: 'start', paragraph: undefined, width: 0, expected: [0, 0] },
  { anchor: 'middle', paragraph: undefined, width: 0, expected: [-10, -5] },
  { anchor: 'end', paragraph: undefined, width: 0, expected: [-20, -10] },
  { anchor: 'start', paragraph: 'end', width: 40, expected: [20, 30] },
  { anchor: 'middle', paragraph: 'start', width: 40, expected: [-20, -20] },
  { anchor: 'start', paragraph: 'distribute', width: 40, expected: [0, 0] },
] as { anchor: Alignment; paragraph?: Alignment; width: number; expected: number[] }[])(
  'a text anchored at its $anchor with paragraphs at $paragraph',
  ({ anchor, paragraph, width, expected }) => {
    const rows = layout([{ insert: 'AA\nA', attributes: { alignment: paragraph } }], { alignment: anchor, width })
    // The rows are 20 and 10 wide. With no width given, the widest row sets the frame: anchored in
    // the middle, the second starts at -20 / 2 + 10 / 2 = -5.
    expect(rows.map((row) => row.letters[0].x)).toEqual(expected)
    // The gap of 20 goes between the two letters, moving the second from 10 to 30. The break at
    // the row's end must not count, or the gap would be halved.
    if (paragraph === 'distribute') expect(rows[0].letters[1].x).toBe(30)
  },
)

test('a fraction stands about the middle of the letters, with a bar between its parts', () => {
  const part = (insert: string, stack: 'up' | 'down'): TextRun => ({
    insert,
    attributes: { stack, stackType: 'horizontal', height: 0.5 },
  })
  // The upper part reaches 5 + 1.3 + 5 = 11.3 above the base line, which pushes the whole row down
  // from -10 to -11.3.
  const rows = layout([{ insert: 'A' }, part('1', 'up'), part('10', 'down'), { insert: 'A' }])
  // Parts are 5 high and 2.5 and 5 wide; the gaps at the bar are 0.26 of that. The upper one stands out by 1.3.
  expect(rows[0].letters.map(({ x, y }) => [x, round(y)])).toEqual([
    [0, -11.3],
    [11.25, -5],
    [10, -12.6],
    [12.5, -12.6],
    [15, -11.3],
  ])
  // The bar lies 5 above the base line, half the height of an A, and is as wide as the wider part.
  const [bar] = decorationLines(rows)
  expect([bar.x1, round(bar.y1), bar.x2, round(bar.y2)]).toEqual([10, -6.3, 15, -6.3])
})

test('lines below, through and above letters run on while the letters do', () => {
  const rows = layout([
    { insert: 'A', attributes: { underline: true } },
    { insert: '1', attributes: { underline: true, strike: true } },
    { insert: 'A' },
  ])
  // The underline spans two runs yet comes out as one line from 0 to 15, while the strike covers
  // only the 1.
  expect(decorationLines(rows).map(({ x1, y1, x2 }) => [x1, round(y1), x2])).toEqual([
    [10, -5, 15],
    [0, -12.6, 15],
  ])
  expect(layout('%%uA%%u1', { isSingle: true })[0].letters.map((l) => l.underline)).toEqual([true, false])
})

test('codes stand for signs', () => {
  expect(replaceTextContent('%%C20%%p5%%k')).toBe('∅20±5%%k')
  expect(symbolReplace('%%%25 \\U+00B0')).toBe('%25 °')
  expect(symbolReplace('\\U+00B0')).toBe('\\U+00B0')
  const letters = layout('A%%65')[0].letters
  expect(letters.map((l) => [l.character, l.placeholderChar])).toEqual([
    ['A', undefined],
    ['A', '%%65'],
  ])
  // While editing, the code stays as typed so that its characters can be changed.
  expect(words(layout('%%65', { inEdit: true }))).toEqual(['%%65'])
  expect(getSpecialSymbol('m2', 'superscript', 1, 2)).toBe('m^U2^U')
  // An empty selection leaves the text as it was.
  expect(getSpecialSymbol('m2', 'superscript', 1, 1)).toBe('m2')
})

test('contents are compared by their letters, and a broken one is empty', () => {
  const bold = { bold: true }
  // Two bold runs equal one joined run, and empty attributes equal missing ones.
  const cut: TextRun[] = [{ insert: 'A', attributes: bold }, { insert: '1', attributes: bold }, { insert: '0' }]
  expect(
    deltaEqual(cut, [
      { insert: 'A1', attributes: bold },
      { insert: '0', attributes: {} },
    ]),
  ).toBe(true)
  expect(deltaEqual(cut, [{ insert: 'A10' }])).toBe(false)
  expect(getDelta('[{"insert":')).toEqual([])
  // Only fontSize is a length, 5 × 3 = 15; height is a factor and must not scale.
  expect(scaleDelta('[{"insert":"A","attributes":{"fontSize":5,"height":2}}]', 3)).toEqual([
    { insert: 'A', attributes: { fontSize: 15, height: 2 } },
  ])
})
