import { expect, test, vi } from 'vitest'
import { OperationHistory, type Patch } from './history.ts'

test('an undo means the step that was last when it was pressed, however late the server answers', async () => {
  const history = new OperationHistory()
  let answer = () => {}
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
  const presses = [undo(), undo()]
  step('drawn since')
  answer()
  await Promise.all(presses)
  expect(undone).toEqual(['second', 'first'])
  expect(history.actions.map(({ commandName }) => commandName)).toEqual(['drawn since'])
})

test('what was changed again while its undo waited keeps the change', async () => {
  const history = new OperationHistory()
  const move = (id: string, x: number) =>
    history.recordOperationPatches([], [{ action: 'update', type: 'line', payload: { id, x } }], `to ${x}`)
  const undone: string[] = []
  const overtaken = vi.fn()
  const undo = () => history.undo(async (_, name) => void undone.push(name), overtaken)
  move('wall', 1)
  const first = undo()
  move('wall', 2)
  expect([await first, overtaken.mock.calls.length, undone]).toEqual([false, 1, []])

  const second = undo()
  move('door', 3)
  expect([await second, overtaken.mock.calls.length, undone]).toEqual([true, 1, ['to 2']])
  expect(history.actions.map(({ commandName }) => commandName)).toEqual(['to 1', 'to 3'])
})
