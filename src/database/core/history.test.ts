import { expect, test } from 'vitest'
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
