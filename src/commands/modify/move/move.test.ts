/*
 * Plays the move command, and erasing as well, through clicks, keys and typed text on three lines.
 * What is checked is the drawing, the preview matrix, the selection and the names of committed
 * batches. Tests that look at batches or undo wait for settled() first, as commits finish later
 * than the input.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { memoryStore } from '#common/page/storage.ts'
import { readUndoOperationRecord } from '#database/commit/undoRecord.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import erase from '../erase/feature.ts'
import move from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  editor = new FakeEditor([lineClass, move, erase])
  // Each line has its own y as id, so a list of y values tells which lines are meant.
  for (const y of [100, 200, 300]) editor.store(ObjectNameEnum.Line, y, { x1: 100, y1: y, x2: 400, y2: y })
})

const starts = () => editor.drawing.entities().map(({ attrs: { x1, y1 } }) => [x1, y1])
const selected = () => editor.drawing.selectSet.data.map(({ attrs }) => attrs.y1)

test('selects by click until Enter, then moves by two points in one batch; Ctrl+Z takes it back', async () => {
  editor.triggerCmd('move')
  editor.click(150, 100)
  editor.click(150, 300)
  expect(selected()).toEqual([100, 300])
  // Stage 0 is the selection; two picks do not end it, Enter does.
  expect(editor.activeCmd.jig.currentStage).toBe(0)
  editor.key('Enter')
  // With the base point at (0, 0) the pointer position is the offset itself.
  editor.click(0, 0)
  editor.move(50, 7)
  // The drawing itself waits until the end; what is shown is moved by a matrix.
  expect(starts()[0]).toEqual([100, 100])
  expect(editor.transformed.entities).toHaveLength(2)
  expect(editor.transformed.matrix).toMatchObject({ tx: 50, ty: 7 })
  editor.click(50, 7)
  expect(starts()).toEqual([
    [150, 107],
    [100, 200],
    [150, 307],
  ])
  expect(editor.transformed.matrix).toBeNull()
  expect(selected()).toEqual([])
  await editor.settled()
  expect(editor.batches).toEqual(['MoveCmd'])
  await editor.undo()
  expect(starts()[0]).toEqual([100, 100])
})

// The first line starts at (100, 100). Typing 30,40 and then Enter uses (30, 40) as offset, which
// gives (130, 140); after D, -10,5 gives (90, 105).
test.each([
  { of: 'an empty Enter takes the first point as displacement', steps: ['30,40', ''], expected: [130, 140] },
  { of: 'D asks for a displacement alone', steps: ['d', '-10,5'], expected: [90, 105] },
  { of: 'a pointer at rest is no displacement', steps: ['d', ''], expected: [100, 100] },
  { of: 'so does an empty Enter in place of the base point', steps: ['', '5,5'], expected: [105, 105] },
])('what is selected before the command is taken at once: $of', ({ steps, expected }) => {
  editor.click(150, 100)
  editor.triggerCmd('move')
  // Stage 1 asks for the base point, so the selecting stage was passed over.
  expect(editor.activeCmd.jig.currentStage).toBe(1)
  for (const text of steps) editor.type(text)
  expect(starts()[0]).toEqual(expected)
})

test('Esc puts everything back, also what was shown moved', async () => {
  editor.click(150, 100)
  editor.triggerCmd('move')
  editor.click(0, 0)
  editor.move(90, 90)
  editor.key('Escape')
  expect(editor.transformed.matrix).toBeNull()
  expect(starts()[0]).toEqual([100, 100])
  await editor.settled()
  expect(editor.batches).toEqual([])
})

test('what is locked is left alone: the user hears why, and no window begins there', () => {
  const [first] = editor.drawing.entities()
  first.setLocked(true)
  editor.triggerCmd('move')
  editor.click(150, 100)
  expect(editor.inputViewController.hint).toBe('tips.select.locked')
  // Had the click on the locked line begun a window, this one would close it instead of picking
  // the line at y = 200.
  editor.click(150, 200)
  expect(selected()).toEqual([200])
})

test('erases the selection at once, or what is picked until Enter', async () => {
  editor.click(150, 200)
  editor.triggerCmd('destroy')
  expect(starts()).toEqual([
    [100, 100],
    [100, 300],
  ])
  expect(editor.activeCmd).toBeUndefined()
  editor.triggerCmd('destroy')
  editor.type('all')
  expect(selected()).toEqual([100, 300])
  editor.key('Enter')
  expect(starts()).toEqual([])
  await editor.settled()
  expect(editor.batches).toEqual(['DestroyCmd', 'DestroyCmd'])
  // One undo returns the two lines of the second erasure, not the one erased before.
  await editor.undo()
  expect(starts()).toHaveLength(2)

  const unsentStore = memoryStore()
  Object.assign(editor.drawing.options, { unsentStore })
  const [{ id: erased }] = editor.drawing.entities()
  // Given ids take the place of a selection.
  editor.triggerCmd('destroy', { entityIds: [erased] })
  await editor.settled()
  const kept = await readUndoOperationRecord(editor.drawing.id as string, unsentStore)
  // The record kept for undo holds the opposite action: an erased line is stored as a 'create'
  // with its old id.
  expect(kept).toMatchObject([{ action: 'create', payload: { id: erased } }])
})
