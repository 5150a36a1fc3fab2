/*
 * Runs the settings commands in a fake editor by typing and clicking as a user would, then reads
 * the settings, the active command or the result of the jig. The editor is built anew before each
 * test, so no setting carries over.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import input from '../input/feature.ts'
import settings from './feature.ts'
import { UpdateUnitsJig } from './updateUnitsJig.ts'

let editor: FakeEditor
beforeEach(async () => {
  // The lazy commands are loaded beforehand, because the tests type right after triggering,
  // without waiting for an import.
  for (const { cmd } of settings.commands ?? []) if ('load' in cmd) await cmd.load()
  editor = new FakeEditor([settings, input])
})

const snap = () => editor.systemSetting.snapSetting

// The second case shows that the typed order doesn't matter, the third that ` mid` with its blank
// and `Center` with its capital are not recognised.
test.each([
  { typed: 'end,mid', kinds: ['end', 'mid'] },
  { typed: 'mid,end', kinds: ['end', 'mid'] },
  { typed: 'end, mid,Center,roof', kinds: ['end'] },
  { typed: '', kinds: [] },
])('"$typed" leaves the kinds $kinds on', ({ typed, kinds }) => {
  editor.triggerCmd('setOSnap')
  editor.type(typed)
  expect([snap().objectSnap.snapOptions, editor.activeCmd]).toEqual([kinds, undefined])
})

test('a polar angle is a number from 0, and an empty answer keeps it', () => {
  const changed = vi.fn()
  editor.systemSetting.editor.events.systemSettingChanged.addEventListener(changed)
  editor.triggerCmd('setPolarAngle')
  // `1e999` overflows to Infinity, so it is refused like the negative number and the word.
  for (const wrong of ['-5', 'steep', '1e999']) {
    editor.type(wrong)
    expect(editor.activeCmd).toBeDefined()
  }
  editor.type('')
  expect([editor.activeCmd, changed.mock.calls.length]).toEqual([undefined, 0])
  editor.triggerCmd('setPolarAngle')
  editor.type('22.5')
  // Only the default is replaced; the list beside it has to survive the partial update.
  expect(snap().polar.deltaAngle).toMatchObject({ default: 22.5, list: expect.arrayContaining([90]) })
  expect(changed.mock.calls[0][0].settingType).toBe('setPolarAngle')
})

test('the command line is hidden only when that is confirmed, and comes back with undo', async () => {
  let answer = 'noun.no'
  const restore = setNotifier({ tell() {}, ask: async () => answer })
  const isShown = () => editor.systemSetting.basicSystemSetting.regular.commandBar
  const hide = async () => {
    editor.triggerCmd('switchCommandBar', { reverse: true })
    // The confirmation is answered through a promise, so a timer turn lets the command finish
    // before the setting is read.
    await new Promise((resolve) => setTimeout(resolve))
    return isShown()
  }
  expect(await hide()).toBe(true)
  answer = 'noun.yes'
  expect(await hide()).toBe(false)
  await editor.commitUndo()
  expect(isShown()).toBe(true)
  await editor.commitRedo()
  expect(isShown()).toBe(false)
  restore()
})

test('the direction of 0° is picked by two points', () => {
  const picked = vi.fn()
  class UnitsCmd extends BaseCmd {
    override initJig = (attrs: BaseCmd['attrs']) => new UpdateUnitsJig(attrs)
    override onEnd = picked
  }
  editor = new FakeEditor([lineClass, { commands: [{ name: 'units', cmd: UnitsCmd }] }])
  editor.triggerCmd('units')
  editor.click(100, 100)
  editor.click(100, 300)
  // From (100, 100) to (100, 300) is straight up, hence 90°; the computed angle is compared with a
  // tolerance.
  expect(picked.mock.calls).toEqual([[{ angleBase: expect.closeTo(90) }]])
})
