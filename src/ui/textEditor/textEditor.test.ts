import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import multiTextClass from '#database/entities/multiText/feature.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import type { TextRun } from '#database/entities/text/delta.ts'
import textClasses from '#database/entities/text/feature.ts'
import { testDrawing } from '#testing/drawing.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { framesBetween } from './places.ts'
import { TextSession } from './textSession.ts'

/** Letters 10 high: A is 10 wide, 1, 0 and blanks are 5. The text begins at (100, 100) and grows downwards. */
function write(runs: TextRun[], more: ObjectAttrs = {}): TextSession {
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
  const updatePreview = (record: ObjectAttrs) => drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, record)
  const request = { view: undefined, drawing, editor: undefined, isCreatingText: false, isSimpleText: false }
  return new TextSession({ ...request, attrs, updatePreview })
}

const caret = ({ caretPlace: { x, y } }: TextSession) => [x, Math.round(y)]

test('the caret stands between the letters, also behind a break at the end and in an empty text', () => {
  const session = write([])
  expect(caret(session)).toEqual([0, -10])
  session.type('A1', 2)
  expect(caret(session)).toEqual([15, -10])
  session.type('A1\n', 3)
  const [x, y] = caret(session)
  expect(x).toBe(0)
  expect(y).toBeLessThan(-20)
  session.select(1, 1)
  expect(caret(session)).toEqual([10, -10])
})

test('keys lead from row to row of a wrapped text', () => {
  // "A1 " and "AA": the blank at the end of the row stays there.
  const session = write([{ insert: 'A1 AA' }], { width: 22 })
  const after = (key: string, isExtending = false) => {
    session.moveByKey(key, isExtending)
    return [session.anchor, session.caret]
  }
  session.select(4, 4)
  expect(after('ArrowUp')).toEqual([1, 1])
  expect(after('ArrowDown', true)).toEqual([1, 4])
  expect(after('Home')).toEqual([3, 3])
  expect(after('End')).toEqual([5, 5])
  expect(after('ArrowDown')).toEqual([5, 5])
  expect(session.moveByKey('ArrowLeft', false)).toBe(false)
})

test('a press finds its place in a turned text, a double one its word', () => {
  const session = write([{ insert: 'A1 A0' }], { rotate: 90 })
  // Upwards from the position: A to 110, 1 to 115, a blank to 120.
  expect(session.isAt({ x: 105, y: 112 })).toBe(true)
  expect(session.isAt({ x: 150, y: 112 })).toBe(false)
  expect(session.offsetAt({ x: 105, y: 112 })).toBe(1)
  expect(session.offsetAt({ x: 105, y: 500 })).toBe(5)
  session.selectWord({ x: 105, y: 124 })
  expect(session.selection).toEqual([3, 5])
  expect(framesBetween(session.shown, 3, 5).map(({ x, width }) => [x, width])).toEqual([
    [20, 10],
    [30, 5],
  ])
})

test('codes stand for one letter and are kept', () => {
  const session = write([{ insert: '%%cA' }])
  session.moveByKey('Home', false)
  const [first, second] = session.places
  expect([first.offset, second.offset]).toEqual([0, 3])
  session.type('%%cA1', 5)
  expect(session.runs).toEqual([{ insert: '%%cA1' }])
})

test('looks apply to the selection, to the next letter, or to the whole text', () => {
  const session = write([{ insert: 'A1' }])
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
  session.setSize(8)
  expect(session.result).toMatchObject({
    fontSize: 8,
    delta: JSON.stringify([{ insert: 'A1' }, { insert: '0', attributes: { bold: true } }]),
  })
})
