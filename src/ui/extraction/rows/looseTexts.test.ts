/*
 * Checks that sizes broken into separate texts are found and joined, with records laid out by
 * hand. The first test runs the whole merge, the other two the marking of neighbours and the
 * search for a partner above or below.
 */
import { expect, test } from 'vitest'
import { findNoNeedMergeText, getNearVertical, mergeLooseTexts, type TextRecord } from './looseTexts.ts'

/** Letters are 2 high and 1 wide. */
const at = (text: string, x: number, y: number, more: Partial<TextRecord> = {}): TextRecord => ({
  text,
  position: { x, y },
  fontSize: 2,
  width: text.length,
  isSingle: true,
  ...more,
})

test('the pieces of a size become one text', () => {
  // A "25" at 0 ends at 2, and the gap may be up to 1.2 × 2 = 2.4. A piece at 2.5 follows it; one
  // at 20 leaves a gap of 18 and is not joined.
  const cases: [TextRecord[], string[]][] = [
    [[at('25', 0, 0), at('±', 2.5, 0), at('0.1', 4, 0)], ['25 ±0.1']],
    [[at('25', 0, 0), at('±0.1', 2.5, 0)], ['25 ±0.1']],
    // The deviations stand above and below the line of the size.
    [[at('+0.1', 3, 1.2), at('25', 0, 0), at('-0.2', 3, -1.2)], ['25 +0.1/-0.2']],
    [[at('25', 0, 0), at('+0.1', 2.5, 2), at('0', 2.5, 0)], ['25 +0.1/0']],
    [[at('25', 0, 0), at('+0.1', 2.5, 2), at('-0.2', 2.5, 0)], ['25 +0.1/-0.2']],
    [[at('25', 0, 0), at('-0.2', 2.5, 0)], ['25 -0.2']],
    // Too far away, and nothing to belong to.
    [[at('25', 0, 0), at('±0.1', 20, 0)], []],
    [[at('25', 0, 0), at('30', 0, 3)], []],
  ]
  for (const [records, expected] of cases)
    expect(
      mergeLooseTexts(records).map(({ text }) => text),
      records.map(({ text }) => text).join(' '),
    ).toEqual(expected)
})

test('what belongs together on a line has no partner above or below', () => {
  const marked = (records: TextRecord[]) => {
    // The marks are set on the records themselves, so each call needs new ones.
    findNoNeedMergeText(records)
    return records.map(({ skipMerge = false }) => skipMerge)
  }
  // The sign itself stays unmarked, and without a number on its right nothing is marked.
  expect(marked([at('25', 0, 0), at('±', 3, 0), at('0.1', 4, 0)])).toEqual([true, false, true])
  expect(marked([at('25', 0, 0), at('±', 3, 0)])).toEqual([false, false])
  expect(marked([at('25', 0, 0), at('-0.1', 3, 0)])).toEqual([true, true])
})

test('two deviations alone may stand further apart', () => {
  const [upper, lower] = [at('+0.1', 4, 2), at('-0.1', 0, 0)]
  expect(getNearVertical(upper, [upper, lower])).toBe(lower)
  // A third deviation narrows the sideways limit from 5 to 3, and the distance of 4 is then too
  // much.
  expect(getNearVertical(upper, [upper, lower, at('+0.3', 50, 50)])).toBeUndefined()
  // A text at the very same place is taken for the target itself.
  const twin = at('-0.1', 4, 2)
  expect(getNearVertical(upper, [upper, twin])).toBeUndefined()
})
