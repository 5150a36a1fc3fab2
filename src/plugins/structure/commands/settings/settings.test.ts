/*
 * Runs the setting commands in a fake editor and checks what ends up in the drawing. The tests
 * play the user through `tell`, which each opened panel or dialog sets to its own callback, so a
 * command must be open before `tell` is called. The first test covers layers and the command that
 * follows them, the second a setting dialog.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import core from '#database/core/feature.ts'
import type { CommandExternalInterface, DialogPort } from '#editor/ports.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { StructureObjectNameEnum } from '../../names.ts'
import settings from '../../settings/feature.ts'
import { getWallColLayerSetting, getWallPillarSetting } from '../../settings/settings.ts'
import commands from './feature.ts'

const next = vi.fn()
/**
 * Serves as both "next" and "other", so `next` counts the ends of either.
 */
class NextCmd extends BaseCmd {
  override onEnd() {
    next()
  }
}

/** The panel that is open: the test answers for it. */
let tell: (event: string, data?: unknown) => void
let editor: FakeEditor
beforeEach(() => {
  next.mockClear()
  const last = { commands: ['next', 'other'].map((name) => ({ name, cmd: NextCmd })) }
  editor = new FakeEditor([core, settings, commands, last])
  const dialogs: Partial<DialogPort> = {
    showDialog: (_key, _inputs, callback) => {
      tell = (event, data) => callback?.(event, data)
    },
    closeDialog() {},
  }
  Object.assign(editor, { dialogs })
})

const layers = () => getWallColLayerSetting(editor.drawing).properties.detailLayer.table.value
/**
 * Records without an id are left out, as they are not in the drawing yet.
 */
const stored = (type: string) => editor.drawing.getUdosByType(type).filter(({ id }) => id)
const open = () => editor.triggerCmd('wallColumnLayerSetting', { afterCommandName: 'next' })

test('layers count once they are confirmed, and are stored as one setting; the next command follows in any case', async () => {
  const usual = layers()
  await open()
  tell('change', { 'detailLayer.table': 'Schedules' })
  editor.key('Escape')
  expect(layers()).toBe(usual)
  await vi.waitFor(() => expect(next).toHaveBeenCalledTimes(1))

  // The second round must update the record of the first, hence the length of 1 both times. The
  // Escape above already counted once, so the rounds expect 2 and 3 calls.
  for (const [i, name] of ['Schedules', 'Lists'].entries()) {
    await open()
    tell('change', { 'detailLayer.table': name })
    editor.key('Enter')
    await editor.settled()
    expect([layers(), stored(StructureObjectNameEnum.WALL_COLUMN_SETTING).length]).toEqual([name, 1])
    await vi.waitFor(() => expect(next).toHaveBeenCalledTimes(i + 2))
  }

  // A colleague's change of another item stays.
  const setting = getWallColLayerSetting(editor.drawing)
  // The panel has to open before the colleague's change: the command then compares with the old
  // `wallNumber`, sees no edit of it by the user and leaves "Numbers" alone.
  await open()
  tell('change', { 'detailLayer.table': 'Schedules' })
  setting.updateProperties((draft) => {
    draft.floorPlanLayer.wallNumber.value = 'Numbers'
  })
  editor.key('Enter')
  await editor.settled()
  const { floorPlanLayer } = getWallColLayerSetting(editor.drawing).properties
  expect([layers(), floorPlanLayer.wallNumber.value]).toEqual(['Schedules', 'Numbers'])
  await vi.waitFor(() => expect(next).toHaveBeenCalledTimes(4))

  // Who begins something else has had enough of it.
  await open()
  editor.triggerCmd('other')
  // Gives the timeout in `onCancel` time to fire; without the wait a wrong extra call would go
  // unnoticed.
  await new Promise((resolve) => setTimeout(resolve, 5))
  // Four calls came before, and the fifth is the end of "other" itself. Had "next" followed as
  // well, there would be six.
  expect(next).toHaveBeenCalledTimes(5)
})

test('each record that a dialog answers is stored, and what it lacks is as usual', async () => {
  const externalUI: CommandExternalInterface = {
    showModal(_attrs, changed) {
      // This callback takes the data first, unlike the one of `showDialog`; swapping here keeps
      // `tell` the same for both tests.
      tell = (event, data) => changed(data, event as 'apply')
    },
  }
  editor.externalUI = [{ cmd: 'wallPillarSetting', externalUI }]
  await editor.triggerCmd('wallPillarSetting')
  tell('apply')
  // Checked before any real record is sent: an apply without data must not commit anything.
  expect(editor.batches).toEqual([])
  tell('apply', { HTSZ: { protectionLayer: 35 } })
  tell('confirm')
  await editor.settled()
  const { HTSZ } = getWallPillarSetting(editor.drawing)
  // The answer held `protectionLayer` alone, so 3000 is the usual width. No command is active
  // because "confirm", unlike "apply", ends it.
  expect([HTSZ.protectionLayer, HTSZ.tableWidth, editor.activeCmd]).toEqual([35, 3000, undefined])
  expect(stored(StructureObjectNameEnum.WALL_PILLAR_SETTING)).toHaveLength(1)
})
