/*
 * Checks how a selection made before a command starts, or a group picked while it runs, is cut
 * down to what the command's question accepts. One helper builds a fake editor with four lines and
 * a one-stage jig that asks for a selection set and records the numbers it ends with. The tests
 * select lines, start the command and compare the recorded answers, the hint and what stays
 * selected.
 */
import { expect, test } from 'vitest'
import type { ParamField } from '#common/program/paramFields.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import type { SelectionOptions } from '../framework/input/selectionAcquirer.ts'
import { ParamsJig } from '../framework/panels/paramsJig.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'

/** Asks for long lines, and gives their numbers. */
function askingForLong(options: SelectionOptions, hasPanel = false) {
  // Filled only when a stage stops, so an empty outer array shows that the jig is still waiting.
  const answers: number[][] = []
  const isLong = ({ attrs }: DbEntity) => attrs.x2 > 100
  const ask = (jig: BaseJig) => {
    jig.maxStage = 1
    // The options of the case are spread last, so they may replace the reset flag and the filter.
    void jig.acquireSelectionSet([], undefined, { isReset: true, filterFunction: isLong, ...options })
  }
  const take = ({ drawing }: BaseJig) => void answers.push(drawing.selectSet.data.map((one) => one.orderIndex))
  class Jig extends BaseJig {
    override onStartStage = () => ask(this)
    override onStopStage = () => take(this)
  }
  class PanelJig extends ParamsJig<{ size: number }> {
    readonly fields: readonly ParamField<{ size: number }>[] = []
    override onStartStage = () => ask(this)
    override onStopStage = () => take(this)
    /**
     * Resetting the stage must not count as an answer; the panel test expects nothing recorded
     * after a changed value.
     */
    protected override onParamsChanged = () => this.resetStage()
  }
  class Cmd extends BaseCmd {
    override initJig(attrs: this['attrs']) {
      return new (hasPanel ? PanelJig : Jig)({ ...attrs, ableToEditLocked: false })
    }
  }
  const editor = new FakeEditor([core, lineClass, { commands: [{ name: 'test', cmd: Cmd }] }])
  const lines = [50, 150, 250, 350].map((x2, i) => editor.store('line', i + 1, { x1: 0, y1: 0, x2, y2: 0 }))
  lines[3].setLocked(true)
  const start = (selected: number[]) => {
    editor.drawing.selectSet.addEntities(selected.map((i) => lines[i - 1]))
    editor.triggerCmd('test')
  }
  return { editor, answers, start }
}

// Two suitable lines where one is asked for are refused together, not cut down to the first.
test.each<{ of: string; selected: number[]; options?: SelectionOptions; answer?: number[]; hint?: string }>([
  { of: 'suits', selected: [2, 3], answer: [2, 3] },
  { of: 'suits in part', selected: [1, 2], answer: [2] },
  { of: "doesn't suit", selected: [1], hint: 'tips.selected.unsuitable' },
  { of: 'is locked', selected: [4], hint: 'tips.selected.locked' },
  { of: 'is one, where one is asked for', selected: [2], options: { maxSelectionCount: 1 }, answer: [2] },
  { of: 'is more', selected: [2, 3], options: { maxSelectionCount: 1 }, hint: 'tips.selected.tooMany' },
  { of: 'has to be picked at a place', selected: [2], options: { isAskedAnew: true } },
])('what was selected before a command $of', ({ selected, options = {}, answer, hint = '' }) => {
  const { editor, answers, start } = askingForLong(options)
  start(selected)
  expect(answers).toEqual(answer ? [answer] : [])
  expect(editor.inputViewController.hint).toBe(hint)
  // What is left out doesn't come along later.
  expect(editor.drawing.selectSet.getSelectNum()).toBe(answer?.length ?? 0)
})

test('beside a panel it waits for Enter, also when a value changes', () => {
  const { editor, answers, start } = askingForLong({}, true)
  start([1, 2])
  const { jig } = editor.activeCmd as unknown as { jig: ParamsJig<{ size: number }> }
  jig.changeParams({ size: 5 })
  expect(answers).toEqual([])
  jig.onEnter()
  expect(answers).toEqual([[2]])
})

test('of a group only what suits is taken, where one is asked for the picked one alone; so also of the last selection', async () => {
  const picking = async (options: SelectionOptions, isLast = false) => {
    const { editor, answers, start } = askingForLong(options)
    const { drawing } = editor
    const transaction = new BatchRequestTransaction(drawing)
    transaction.newGroup({ ids: drawing.entities().map(({ selId }) => selId), name: '', description: '' })
    await transaction.commit('group')
    // Adding everything and then resetting leaves nothing selected, but gives `p` a last selection
    // to call back.
    drawing.selectSet.addEntities(drawing.entities())
    drawing.selectSet.reset()
    start([])
    if (isLast) editor.type('p')
    else editor.click(200, 0)
    // Where the pick alone has ended the command, there is nothing left to confirm.
    if (editor.activeCmd) editor.key('Enter')
    return answers
  }
  expect(await picking({})).toEqual([[2, 3]])
  expect(await picking({ maxSelectionCount: 1 })).toEqual([[3]])
  expect(await picking({}, true)).toEqual([[2, 3]])
})
