/*
 * Checks, on rows of session and command names, how many leading batches `countUndone` finds to
 * cancel each other out.
 */
import { expect, test } from 'vitest'
import { countUndone } from './undone.ts'

// The count stops where nothing is left open: in the third row `redo-move` opens `move`,
// `undo-move` closes it, giving 2 despite the last redo.
test.each([
  [2, 'a move', 'a undo-move', 'a copy'],
  [4, 'a move', 'a copy', 'a undo-copy', 'a undo-move'],
  [2, 'a redo-move', 'a undo-move', 'a redo-move'],
  [0, 'a move', 'a copy', 'a undo-copy'],
  [4, 'a undo-copy', 'a undo-move', 'a redo-move', 'a redo-copy'],
  [0, 'a undo-move', 'a undo-move'],
  [0, 'a move', 'b copy', 'a undo-move'],
  [0],
])('%i of the first steps are taken back again: %s', (count, ...steps) => {
  const batches = steps.map((step) => {
    const [sessionId, commandName] = String(step).split(' ')
    return { sessionId, commandName }
  })
  expect(countUndone(batches)).toBe(count)
})
