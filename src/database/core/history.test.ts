/*
 * Two cases in which new steps are recorded while an undo is still pending. Each then compares
 * which steps are left in the history and what they would replay.
 */
import { expect, test } from 'vitest'
import { OperationHistory, type Patch } from './history.ts'

test('an undo means the step that was last when it was pressed, however late the server answers', async () => {
  const history = new OperationHistory()
  let answer = () => {}
  // Stays open until answer() is called, so the test decides when the wait ends: after both
  // presses and the third step.
  const settled = new Promise<void>((resolve) => {
    answer = resolve
  })
  history.whenSettled = () => settled
  const step = (name: string) => {
    const patch: Patch = { action: 'destroy', type: 'line', payload: { id: name } }
    history.recordOperationPatches([patch], [patch], name)
  }
  const undone: string[] = []
  const undo = () => history.undo(async (_, name) => void undone.push(name))
  step('first')
  step('second')
  // Both presses come before 'drawn since', so the expected order is 'second', then 'first', with
  // the later step left alone.
  const presses = [undo(), undo()]
  step('drawn since')
  answer()
  await Promise.all(presses)
  expect(undone).toEqual(['second', 'first'])
  expect(history.actions.map(({ commandName }) => commandName)).toEqual(['drawn since'])
})

test('steps made while an earlier one was being taken back lead to what was there before that', async () => {
  const history = new OperationHistory()
  const patch = (action: Patch['action'], id: string, x?: number): Patch => ({
    action,
    type: 'line',
    payload: { id, x },
  })
  // A line is cut in two; then one part is moved and both are erased.
  history.recordOperationPatches([], [patch('update', 'line', 1), patch('destroy', 'piece')], 'cut')
  const undone = history.undo(async () => {})
  history.recordOperationPatches([], [patch('update', 'line', 2)], 'move')
  history.recordOperationPatches([], [patch('create', 'line', 3), patch('create', 'piece', 4)], 'erase')
  await undone
  // The move is expected to lead back to x 1, which the undone cut restores, and no longer to 2.
  expect(history.actions.map(({ undoPatches }) => undoPatches)).toEqual([
    [patch('update', 'line', 1)],
    [patch('create', 'line', 3)],
  ])
})
