/*
 * Runs a small command wrapped by modelCmd through a fake editor in four situations: in the model,
 * on a sheet, on a sheet with an entity given, and in an open viewport. Each start yields how
 * often the command ended normally and which command is still active.
 */
import { afterEach, expect, test } from 'vitest'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { feature } from '#common/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import layout from '#database/entities/layout/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { modelCmd } from './modelCmd.ts'

const runs: string[] = []
class BuildCmd extends BaseCmd {
  override onEnd(): void {
    runs.push(this.attrs.cmdName)
  }
}
afterEach(() => runs.splice(0))

test('what has a size in the building is drawn in the model and in a viewport, not on the sheet itself', async () => {
  const build = feature({ commands: [{ name: 'build', cmd: modelCmd(async () => ({ default: BuildCmd })) }] })
  const editor = new FakeEditor([layout, build])
  const { drawing } = editor
  const start = async (attrs = {}) => {
    // Emptied first, so that the count covers this start alone.
    runs.splice(0)
    await editor.triggerCmd('build', attrs)
    return [runs.length, editor.activeCmd]
  }
  expect(await start()).toEqual([1, undefined])
  const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
  transaction.newLayout('sheet')
  await transaction.commit('test')
  drawing.activeLayoutIndex = 0
  // No run and no active command: the refused command has also been cancelled.
  expect(await start()).toEqual([0, undefined])
  // What lies there is still edited.
  expect(await start({ entityId: 'x' })).toEqual([1, undefined])
  // An empty object is enough for the sheet to count as having an open viewport.
  Object.defineProperty(drawing.layouts[0], 'activeViewport', { value: {} })
  expect(await start()).toEqual([1, undefined])
})
