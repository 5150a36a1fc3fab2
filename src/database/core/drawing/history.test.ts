/*
 * Drives `OperationHistory` without a server: `whenSettled` stands in for its answer, and the
 * replay callbacks only note what they are given. Undo is pressed without awaiting it, so steps
 * recorded right after count as drawn while it waits. Each test then compares what was replayed
 * with what is still listed.
 */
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
    // Each step has an id of its own, since an undo is refused when a later step touches the same
    // object.
    const patch: Patch = { action: 'destroy', type: 'line', payload: { id: name } }
    history.recordOperationPatches([patch], [patch], name)
  }
  const undone: string[] = []
  const undo = () => history.undo(async (_, name) => void undone.push(name))
  step('first')
  step('second')
  // Both presses note two steps made, so the third is out of reach; the second press runs after
  // the first has removed 'second' and finds 'first'.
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
  // `first` is awaited before the other elements are read, so they show the state after the
  // refusal.
  expect([await first, overtaken.mock.calls.length, undone]).toEqual([false, 1, []])

  const second = undo()
  move('door', 3)
  expect([await second, overtaken.mock.calls.length, undone]).toEqual([true, 1, ['to 2']])
  expect(history.actions.map(({ commandName }) => commandName)).toEqual(['to 1', 'to 3'])
})

test('a step that changed only the view is taken back and done again while the server is silent', async () => {
  const history = new OperationHistory()
  // This never resolves, so an undo that waited for it would hang the test.
  history.whenSettled = () => new Promise(() => {})
  const patch: Patch = { action: 'destroy', type: 'line', payload: { id: 'wall' } }
  history.recordOperationPatches([patch], [patch], 'draw')
  const views: string[] = []
  const show = (view: string) => () => void views.push(view)
  history.recordOperation(show('near'), show('far'), 'zoom')
  const replay = async (patches: Patch[]) => {
    for (const { operation } of patches) await operation?.()
  }
  expect([await history.undo(replay), await history.redo(replay), await history.undo(replay)]).toEqual([
    true,
    true,
    true,
  ])
  expect(views).toEqual(['far', 'near', 'far'])
  expect([history.isLocalNext('undo'), history.isLocalNext('redo')]).toEqual([false, true])
})
