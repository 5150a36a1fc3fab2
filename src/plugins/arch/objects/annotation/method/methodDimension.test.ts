/*
 * Checks construction notes in a fake editor with small test fonts, so that text widths are the
 * same on each run. A note is made from a leader going up, a level baseline and three rows of
 * different lengths, which makes the order of the rows visible in their contents. The tests move,
 * turn and mirror it, drag its grips by index, set palette values and rewrite rows, then compare
 * the stored points and the rows as read from above.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../../shared/feature.ts'
import feature from './feature.ts'
import type { DbMethodDimension } from './methodDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns a rounded -0 into 0, because toEqual tells the two apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

let editor: FakeEditor
beforeEach(() => {
  // A fresh drawing for each test, with its fonts in place before a note is made, because laying
  // out rows measures their text.
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
/** The leader goes up; the baseline runs to the right. */
async function make(props: object = {}): Promise<DbMethodDimension> {
  const t = new BatchRequestTransaction(editor.drawing)
  // The rows are stored from the bottom up here: the first one, "000", is read last.
  const note = t.newEntity<DbMethodDimension>('methodDimension', {
    customedProps: {
      points: [p(0, 0), p(0, 2000), p(1000, 2000)],
      texts: ['000', '00', '0'].map((content) => ({ delta: deltaOf(content), fontSize: 10 })),
      ...props,
    },
  })
  await t.commit('test')
  return note
}
/** As one reads it on the sheet. */
const read = (note: DbMethodDimension) =>
  note
    .getEditTexts()
    .toSorted((a, b) => b.attrs.position.y - a.attrs.position.y)
    .map((text) => text.getNormalString())
    .join()

// Each case names a change, the expected end of the baseline and whether the top row stands more
// than 2000 above it. The length of 1000 survives turning: a quarter round puts the turn at
// (-2000, 0) and the level end at (-3000, 0). Dragging the end to (3000, 7) drops the 7, since the
// baseline stays level.
test.each<[string, (note: DbMethodDimension) => void, number[], boolean]>([
  ['as it is made', () => {}, [1000, 2000], true],
  ['with its start above', (note) => note.moveGripPointsAt(0, p(0, 5000)), [1000, 2000], false],
  ['with its turn below', (note) => note.moveGripPointsAt(1, p(100, -1000)), [1100, -1000], false],
  ['longer', (note) => note.moveGripPointsAt(2, p(3000, 7)), [3000, 2000], true],
  ['upside down', (note) => note.mirror(p(0, 0), p(1, 0)), [1000, -2000], false],
  ['to the other side', (note) => note.mirror(p(0, 0), p(0, 1)), [-1000, 2000], true],
  ['half round', (note) => note.rotate(Math.PI, p(0, 0)), [-1000, -2000], false],
  ['a quarter round', (note) => note.rotate(Math.PI / 2, p(0, 0)), [-3000, 0], true],
  ['with a typed length', (note) => note.setProperty('lineLength', 400), [400, 2000], true],
])('the rows read from above %s', async (_, change, end, isAbove) => {
  const note = await make()
  change(note)
  expect([round(note.customedProps.points[2]), read(note)]).toEqual([end, '0,00,000'])
  // The contents are listed as they are read, from top to bottom, whichever side of the baseline
  // the rows are on.
  expect(note.getTextContents()).toBe('0\n00\n000')
  const { minY, maxY } = note.bbox()
  const level = note.customedProps.points[1].y
  // Heights are measured from the turn, as that is the level of the baseline after the change.
  const furthest = note.getEditTexts().map(({ attrs }) => attrs.position.y - level)
  expect([Math.max(...furthest) > 2000, minY < maxY]).toEqual([isAbove, true])
})

test('rows follow the end of the line or stay on it, and never come too near', async () => {
  const left = (note: DbMethodDimension) => Math.round(note.getEditTexts()[0].attrs.position.x)
  const [behind, on] = [await make(), await make({ textLocate: 2 })]
  // Both notes keep a gap of 570, one from the end of the baseline at 1000 and the other from the
  // turn at 0. That is why a longer baseline shifts just the first.
  expect([left(behind), left(on)]).toEqual([1570, 570])
  for (const note of [behind, on]) note.moveGripPointsAt(2, p(2000, 0))
  // Without dots, grip 2 is the end of the baseline and grip 3 the near side of the rows.
  expect([left(behind), left(on)]).toEqual([2570, 570])
  for (const [note, x] of [
    [behind, 3000],
    [on, 700],
  ] as const)
    note.moveGripPointsAt(3, p(x, 0))
  expect([left(behind), left(on)]).toEqual([3000, 700])
  for (const note of [behind, on]) note.moveGripPointsAt(3, p(-9000, 0))
  // A pointer far on the wrong side brings the rows back to the smallest gap: 2000 + 570 behind
  // the line, and 570 on it.
  expect([left(behind), left(on)]).toEqual([2570, 570])
})

test('dots stay on the leader, which begins at the outermost', async () => {
  // Three dots come first among the grips, so the start of the leader has index 3 in this test.
  const note = await make({ dotPts: [p(0, 500), p(0, -300), p(0, -100)] })
  const begin = () => {
    const { x1, y1 } = note.entities()[0].attrs
    return round(p(x1, y1))
  }
  expect(begin()).toEqual([0, -300])
  note.moveGripPointsAt(3, p(-2000, 2000))
  // The outermost dot was 2300 from the turn at (0, 2000). The leader now points left, and the dot
  // keeps that distance at (-2300, 2000).
  expect(begin()).toEqual([-2300, 2000])
  note.moveGripPointsAt(0, p(-1000, 9))
  // The dot is dragged to (-1000, 9) but lands on the leader, which lies at a height of 2000.
  expect(round(note.customedProps.dotPts?.[0] ?? p(0, 0))).toEqual([-1000, 2000])
})

test.each([
  [' 11 ', '11'],
  ['', ' '],
])('a row that is written as "%s"', async (written, expected) => {
  const note = await make()
  // Index 1 is the middle row. The method just returns attributes, so they have to be applied
  // here.
  note.replaceAttrs(note.getAttrsAfterChangingText({ delta: deltaOf(written) }, 1))
  expect(note.getTextContents()).toBe(`0\n${expected}\n000`)
  expect(note.getEditTexts()).toHaveLength(3)
})

test('a note from elsewhere that lacks places can be selected and dragged like any other', async () => {
  for (const points of [[], [p(5, 5)], [p(0, 0), p(0, 2000)]]) {
    const note = await make({ points })
    expect(Object.values(note.bbox()).every(Number.isFinite)).toBe(true)
    // Three places of the leader and two sides of the rows give five grips, even if no point was
    // stored.
    expect(note.getGripPoints()).toHaveLength(5)
    note.moveGripPointsAt(1, p(100, 3000))
    expect(round(note.customedProps.points[1])).toEqual([100, 3000])
  }
})
