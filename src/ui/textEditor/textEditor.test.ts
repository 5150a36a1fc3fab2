/*
 * Drives a `TextSession` the way an editor would, by typing, selecting and pressing keys, and
 * checks its runs, caret, selection and history. The session works on a test drawing with a tiny
 * font whose letters have round widths, so that each expected coordinate can be added up by hand.
 * Nothing is shared between the tests but constants, as `write` builds a new drawing and session
 * at each call. The clipboard functions are tested along with it, without a session.
 */
import { describe, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import multiTextClass from '#database/entities/multiText/feature.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import type { TextRun } from '#database/entities/text/delta.ts'
import textClasses from '#database/entities/text/feature.ts'
import { testDrawing } from '#testing/drawing.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { runsOfText, runsToHtml } from './clipboard.ts'
import { TextSession } from './textSession.ts'

/** Letters 10 high: A is 10 wide, 1, 0 and blanks are 5. The text begins at (100, 100) and grows downwards. */
function write(runs: TextRun[], more: ObjectAttrs = {}): TextSession {
  // Both groups of classes are registered, as the preview made below is a MultiText and builds on
  // the text entities.
  const drawing = testDrawing([textClasses, multiTextClass])
  drawing.fontStore = tinyFonts()
  const attrs = {
    delta: JSON.stringify(runs),
    fontFamily: 'tiny',
    fontSize: 10,
    position: { x: 100, y: 100 },
    verticalMode: 3,
    ...more,
  }
  // The session hands over its record and gets back a temporary entity, from which the layout with
  // the places of the letters can be read.
  const updatePreview = (record: ObjectAttrs) => drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, record)
  const request = { view: undefined, drawing, editor: undefined, isCreatingText: false, isSimpleText: false }
  return new TextSession({ ...request, attrs, updatePreview })
}

/**
 * Measured from the beginning of the text and not in the drawing, so the position (100, 100) does
 * not show up in the numbers. Only y is rounded.
 */
const caret = ({ caretPlace: { x, y } }: TextSession) => [x, Math.round(y)]

test('the caret stands between the letters, also behind a break at the end and in an empty text', () => {
  const session = write([])
  // Without letters there is no row to stand in, so the place is derived from the size alone: a
  // text that hangs from its position has its base line one size below, at -10.
  expect(caret(session)).toEqual([0, -10])
  session.type('A1', 2)
  expect(caret(session)).toEqual([15, -10])
  // The break is the third character, so offset 3 lies behind it. The caret must be at the start
  // of a second row, whose base line is more than one letter height below the first.
  session.type('A1\n', 3)
  const [x, y] = caret(session)
  expect(x).toBe(0)
  expect(y).toBeLessThan(-20)
  session.select(1, 1)
  expect(caret(session)).toEqual([10, -10])
})

// The first row takes 10 + 5 + 5 = 20 of the width of 22, and another A would not fit. Offset 3 is
// therefore both the end of the first row and the beginning of the second.
test('keys lead from row to row of a wrapped text', () => {
  // "A1 " and "AA": the blank at the end of the row stays there.
  const session = write([{ insert: 'A1 AA' }], { width: 22 })
  const after = (key: string, isExtending = false) => {
    session.moveByKey(key, isExtending)
    return [session.anchor, session.caret]
  }
  session.select(4, 4)
  // Offset 4 is at x 10 in the second row, and offset 1 is at x 10 in the first. Going down again
  // while extending leaves the anchor at 1.
  expect(after('ArrowUp')).toEqual([1, 1])
  expect(after('ArrowDown', true)).toEqual([1, 4])
  expect(after('Home')).toEqual([3, 3])
  expect(after('End')).toEqual([5, 5])
  // There is no row below the last one, so the key leads to the very end, where the caret already
  // is.
  expect(after('ArrowDown')).toEqual([5, 5])
  // In a horizontal text the keys for left and right know nothing of rows. False tells the caller
  // that the key was not used.
  expect(session.moveByKey('ArrowLeft', false)).toBe(false)
})

test('from top to bottom the caret lies flat, and the next column is at the left', () => {
  const session = write([{ insert: 'A1\n0A' }], { flowDirection: 3 })
  session.select(0, 0)
  const after = (key: string) => {
    session.moveByKey(key, false)
    return session.caret
  }
  const { x, y, width } = session.caretPlace
  expect([width, y]).toEqual([10, 0])
  // The offsets are A 0, 1 1, the break 2, 0 3 and A 4. Down goes one letter on, left reaches the
  // second letter of the next column, right comes back from there, and up returns to the start.
  expect([after('ArrowDown'), after('ArrowLeft'), after('ArrowRight'), after('ArrowUp')]).toEqual([1, 4, 1, 0])
  // The point is in the drawing: 100 is the position and 5 half the width of the column. It lies
  // far below the letters, so the last place of that column is the nearest, the one before the
  // break at offset 2.
  expect(session.placeAt({ x: 100 + x + 5, y: 50 }).offset).toBe(2)
})

test('a press finds its place in a turned text, a double one its word', () => {
  const session = write([{ insert: 'A1 A0' }], { rotate: 90 })
  // Upwards from the position: A to 110, 1 to 115, a blank to 120.
  expect(session.isAt({ x: 105, y: 112 })).toBe(true)
  expect(session.isAt({ x: 150, y: 112 })).toBe(false)
  // 12 along the text is nearer to the seam at 10 than to the one at 15, so the caret goes before
  // the 1. A press far beyond the end gives the last offset.
  expect(session.placeAt({ x: 105, y: 112 }).offset).toBe(1)
  expect(session.placeAt({ x: 105, y: 500 }).offset).toBe(5)
  // 24 along the text is within the second A, which reaches from 20 to 30. Its word is "A0",
  // offsets 3 to 5, and the frames are given along the unturned text.
  session.selectWord({ x: 105, y: 124 })
  expect(session.selection).toEqual([3, 5])
  expect(session.selectedFrames.map(({ x, width }) => [x, width])).toEqual([
    [20, 10],
    [30, 5],
  ])
})

test('codes stand for one letter and are kept, also when they have just been typed', () => {
  const session = write([{ insert: '%%cA' }])
  // `type` takes the whole shown text and the caret behind the change. The ∅ that was not touched
  // must keep its code %%c in the runs.
  session.type('∅A1', 3)
  expect(session.runs).toEqual([{ insert: '%%cA1' }])
  // The last of the three letters completes the code, and they shrink to one sign: the caret ends
  // at 4, not at 6.
  for (const letter of '%%d') session.write(letter)
  expect([session.text, session.caret]).toEqual(['∅A1°', 4])
})

const bold = { bold: true }

// Each row starts from a plain "A0" and a bold "11". New letters take the look of the first letter
// they replace, or else of the one before them: in "AA1" the second A replaces the plain 0 and the
// first bold 1, and so is plain. Offsets count UTF-16 units, which is why the caret behind the
// emoji is at 4.
test.each<{ of: string; text: string; caret: number; expected: TextRun[] }>([
  { of: 'at the end', text: 'A0110', caret: 5, expected: [{ insert: 'A0' }, { insert: '110', attributes: bold }] },
  { of: 'at the seam', text: 'A0A11', caret: 3, expected: [{ insert: 'A0A' }, { insert: '11', attributes: bold }] },
  { of: 'over both', text: 'AA1', caret: 2, expected: [{ insert: 'AA' }, { insert: '1', attributes: bold }] },
  { of: 'in place of others', text: 'A0A', caret: 3, expected: [{ insert: 'A0' }, { insert: 'A', attributes: bold }] },
  // The caret tells which of the equal letters is new.
  {
    of: 'before one like it',
    text: 'A0111',
    caret: 3,
    expected: [{ insert: 'A01' }, { insert: '11', attributes: bold }],
  },
  {
    of: 'beyond the usual planes',
    text: 'A0😀11',
    caret: 4,
    expected: [{ insert: 'A0😀' }, { insert: '11', attributes: bold }],
  },
  { of: 'all gone', text: '', caret: 0, expected: [] },
])('letters look like those before them, or those that they replace: $of', ({ text, caret, expected }) => {
  const session = write([{ insert: 'A0' }, { insert: '11', attributes: bold }])
  session.type(text, caret)
  expect([session.runs, session.caret]).toEqual([expected, caret])
})

/**
 * The two halves of 1/10. They are separate runs, but next to each other they count as one sign.
 */
const up = { insert: '1', attributes: { stackType: 'horizontal', stack: 'up' } } as const
const down = { insert: '10', attributes: { stackType: 'horizontal', stack: 'down' } } as const
const circled = { insert: 'A10', attributes: { circle: true } }

describe('a sign in a circle and a fraction are one sign', () => {
  const open = () => write([{ insert: 'A' }, circled, up, down, { insert: '0' }])

  test('for the caret, for copying and for what is deleted', () => {
    const session = open()
    // Eight letters in the runs, yet four signs: A, the circle, the fraction and 0.
    expect(session.text).toHaveLength(4)
    expect(session.places.map(({ offset }) => offset)).toEqual([0, 1, 2, 3, 4])
    session.select(1, 3)
    expect(session.copied()).toEqual({ runs: [circled, up, down], text: 'A101/10' })
    // Cuts out the character at index 2, which stands for the fraction, so both of its runs have
    // to go at once.
    session.type(session.text.slice(0, 2) + session.text.slice(3), 2)
    expect(session.runs).toEqual([{ insert: 'A' }, circled, { insert: '0' }])
    session.type('A0', 1)
    expect(session.runs).toEqual([{ insert: 'A0' }])
  })

  test('and what is typed behind it is none', () => {
    const session = open()
    session.select(2, 2)
    session.write('1')
    // The 1 just written has moved the fraction to offset 3, so 4 is right behind it. The next 1
    // is plain and joins the 0 to "10".
    session.select(4, 4)
    session.write('1')
    expect(session.runs).toEqual([{ insert: 'A' }, circled, { insert: '1' }, up, down, { insert: '10' }])
  })

  test('which letters can become, and be again', () => {
    const session = write([{ insert: 'A 1/10' }])
    session.select(2, 6)
    expect(session.fraction).toEqual({ up: '1', down: '10', stackType: 'horizontal' })
    session.writeFraction(session.fraction)
    expect(session.runs).toEqual([{ insert: 'A ' }, up, down])
    // Read from the finished fraction this time and no longer from the letters "1/10", with the
    // same answer.
    expect(session.fraction).toEqual({ up: '1', down: '10', stackType: 'horizontal' })
    session.select(1, 1)
    // Nothing is selected and the caret is behind the A: the circle goes around the A and leaves
    // the blank alone. Taken off again, the two join to one run.
    session.toggleCircle()
    expect(session.runs[0]).toEqual({ insert: 'A', attributes: { circle: true } })
    session.toggleCircle()
    expect(session.runs[0]).toEqual({ insert: 'A ' })
  })
})

test('raised letters are smaller, and the ones typed behind them are raised as well until that is switched off', () => {
  const session = write([{ insert: 'A' }])
  session.toggleScript('up')
  session.write('1')
  session.write('0')
  // With nothing selected the switch concerns only what is typed next, so "10" stays raised and
  // the A after it is plain.
  session.toggleScript('up')
  session.write('A')
  const raised = { stack: 'up', height: 0.7, thickness: 0.6 }
  expect(session.runs).toEqual([{ insert: 'A' }, { insert: '10', attributes: raised }, { insert: 'A' }])
})

test('an alignment is that of the whole paragraph, and waits for the first letter of an empty one', () => {
  const session = write([{ insert: 'A1\n0\n' }])
  session.select(1, 1)
  session.setAlignment('middle')
  expect(session.runs).toEqual([{ insert: 'A1', attributes: { alignment: 'middle' } }, { insert: '\n0\n' }])
  session.select(5, 5)
  // The paragraph behind the last break has no letter that could carry the alignment, so the runs
  // stay as they are until one is written.
  session.setAlignment('end')
  expect(session.runs).toHaveLength(2)
  session.write('A')
  expect(session.runs.at(-1)).toEqual({ insert: 'A', attributes: { alignment: 'end' } })
})

test('steps are taken back one by one; letters typed in a row are one', () => {
  const session = write([{ insert: 'A' }])
  for (const letter of '10 1') session.write(letter)
  session.select(0, 1)
  session.toggle('bold')
  const seen = []
  // There are four steps: bold, the last 1, the blank, and "10" as one. The fifth undo finds
  // nothing and must change nothing, and the same goes for the fifth redo.
  for (let i = 0; i < 5; i++) {
    session.undo()
    seen.push(session.text)
  }
  expect(seen).toEqual(['A10 1', 'A10 ', 'A10', 'A', 'A'])
  expect(session.isUntouched).toBe(true)
  for (let i = 0; i < 5; i++) session.redo()
  expect(session.runs).toEqual([{ insert: 'A', attributes: bold }, { insert: '10 1' }])
})

test('an input method writes its letters again and again, in the look that was asked for, and in one step', () => {
  const session = write([{ insert: 'A' }])
  session.write('1')
  session.toggle('bold')
  // The third argument marks letters that are still being composed. Each call replaces those of
  // the call before, so "1" and "10" leave no trace, and bold must outlast all three.
  for (const letters of ['1', '10', '0']) session.type(`A1${letters}`, 2 + letters.length, true)
  session.endComposition()
  expect(session.runs).toEqual([{ insert: 'A1' }, { insert: '0', attributes: bold }])
  session.undo()
  expect(session.text).toBe('A1')
  // The second undo already removes the 1, so neither asking for bold nor the composed letters
  // have left a step in between.
  session.undo()
  expect(session.text).toBe('A')
})

test('from the clipboard only runs are taken, and of them only what is known', () => {
  const runs = [{ insert: '<b>&amp;', attributes: { font: 'gdt', onload: 'x', bold: 'yes' } }]
  const html = runsToHtml(runs as unknown as TextRun[])
  // The tag must arrive as letters and not as an element, which is why the signs are escaped.
  expect(html).not.toContain('<b>')
  expect(runsOfText(JSON.stringify(runs))).toEqual([{ insert: '<b>&amp;', attributes: { font: 'gdt' } }])
  // "[1]" and "[" get past the look at the first character and must still come to nothing; the
  // others do not begin with a bracket.
  for (const other of ['', '[1]', '[', '{"ops":[{"insert":"A"}]}', 'Text']) expect(runsOfText(other)).toBeUndefined()
})

test('looks apply to the selection, to the next letter, or to the whole text', () => {
  const session = write([{ insert: 'A1' }])
  // No selection, so bold waits for the next letter, and `has` already reports it.
  session.toggle('bold')
  expect(session.has('bold')).toBe(true)
  session.type('A10', 3)
  session.select(0, 1)
  session.setSize(20)
  expect(session.runs).toEqual([
    { insert: 'A', attributes: { fontSize: 20 } },
    { insert: '1' },
    { insert: '0', attributes: { bold: true } },
  ])
  expect(session.size).toBe(20)
  session.select(3, 3)
  // Unlike bold, a size without a selection is that of the whole text: it goes into the
  // attributes, and the 20 of the A is dropped, so that "A1" is one run again.
  session.setSize(8)
  expect(session.result).toMatchObject({
    fontSize: 8,
    delta: JSON.stringify([{ insert: 'A1' }, { insert: '0', attributes: { bold: true } }]),
  })
  // As wide as the style has them: the text needs no word of its own.
  const { widthFactor } = session.textStyle.attrs
  session.setWidthFactor(2)
  session.setLineSpacing(1.5)
  expect(session.result).toMatchObject({ widthFactor: 2, lineSpacingFactor: 1.5 })
  // Back at the value of the style, the text's own factor is left out of the result, while the
  // session still answers with the one in force.
  session.setWidthFactor(widthFactor)
  expect([session.result.widthFactor, session.widthFactor]).toEqual([undefined, widthFactor])
})
