/*
 * Runs jigs and dialog commands in a fake editor and checks how they treat dialogs, stored
 * parameters, menu choices and preview entities. `open` wraps a jig class in a command called
 * `test`, starts it and returns the editor. The tests then act through that editor, or through
 * `Dialogs`, which keeps each dialog's callback so that a test can answer in place of the user.
 */
import { expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import type { DialogPort } from '#editor/ports.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { BaseCmd } from '../../commands/framework/baseCmd.ts'
import { BaseContextMenuJig } from './contextMenuJig.ts'
import type { BaseJig } from '../../commands/framework/stages/baseJig.ts'
import { DialogCmd } from '../../commands/framework/panels/dialogCmd.ts'
import { BaseDlgJig } from '../../commands/framework/panels/panelJigs.ts'
import { ParamsJig } from '../../commands/framework/panels/paramsJig.ts'

function open(Jig: new (attrs: any) => BaseJig, more: object = {}) {
  class Cmd extends BaseCmd {
    override initJig(attrs: this['attrs']) {
      return new Jig(attrs)
    }
  }
  // The replacements must be in place before the command is triggered, because a jig may open its
  // dialogs while it starts.
  const editor = Object.assign(new FakeEditor([lineClass, { commands: [{ name: 'test', cmd: Cmd }] }]), more)
  editor.triggerCmd('test')
  return editor
}

class Dialogs implements DialogPort {
  readonly shown = new Map<string, { inputs: any; tell(event: string, payload?: unknown): void }>()
  showDialog: DialogPort['showDialog'] = (key, inputs, callback) => {
    // This key answers with `closed` at once, while `showDialog` is still running, and no dialog
    // is kept.
    if (key === 'missing') callback?.('closed')
    else this.shown.set(key, { inputs, tell: (event, payload) => callback?.(event, payload) })
  }
  closeDialog(key: string) {
    const dialog = this.shown.get(key)
    // The entry is removed before `closed` is told, so a callback that closes the same key again
    // finds nothing and isn't called twice.
    this.shown.delete(key)
    dialog?.tell('closed')
  }
  closeAllDialog() {}
  showPanel() {}
}

test('a jig without a panel of its command opens dialogs by key and hears only what the user does there', () => {
  const heard = vi.fn()
  class Jig extends BaseDlgJig {
    override onPrepare() {
      this.showDlg('missing', {}, heard)
      this.showDlg('first', {}, heard)
      this.showDlg('second', { size: 5 }, heard)
    }
  }
  const dialogs = new Dialogs()
  const editor = open(Jig, { dialogs })
  const { inputs, tell } = dialogs.shown.get('second') as { inputs: any; tell(event: string, data?: unknown): void }
  expect(inputs).toMatchObject({ size: 5, drawing: editor.drawing })
  // `showed` comes from the dialog itself and not from the user, so `heard` must not receive it;
  // the same holds for every `closed` in this test.
  tell('showed')
  tell('change', { size: 6 })
  editor.activeCmd.jig.closeDlg('first')
  expect([...dialogs.shown.keys()]).toEqual(['second'])
  expect(heard.mock.calls).toEqual([['change', { size: 6 }]])
  // Cancelling closes the dialog that is still open, again without a word to `heard`.
  editor.cancelCmd()
  expect(dialogs.shown.size).toBe(0)
  expect(heard).toHaveBeenCalledTimes(1)
})

test('a jig begins with the values used last, and the panel shows what the drawing changes', () => {
  const unknown = `41:${'f'.repeat(32)}:7`
  // The key ends in the command's name. Of the stored values only `size` is a field of the jig:
  // `at` and `style` are dropped, and `kind`, which isn't stored, begins with its default.
  localTexts.setItem('params.test', JSON.stringify({ size: 7, at: { x: 1, y: 2 }, style: unknown }))
  const seen: unknown[] = []
  const told: object[] = []
  class Jig extends ParamsJig<{ size: number; kind: string }> {
    readonly fields = [
      { field: 'size' as const, message: 'noun.size', kind: 'number', default: 5 },
      { field: 'kind' as const, message: 'noun.kind', kind: 'select', default: 'round' },
    ]
    override onUpdate() {
      seen.push(this.params.size)
    }
    protected override onParamsChanged(changes: object) {
      told.push(changes)
      super.onParamsChanged(changes)
    }
  }
  const dialogs = new Dialogs()
  const editor = open(Jig, { dialogs })
  const { inputs, tell } = dialogs.shown.get('paramPanel') as { inputs: any; tell(event: string, data?: unknown): void }
  expect(inputs.params).toEqual({ size: 7, kind: 'round' })
  tell('change', { size: 9, kind: 'round' })
  // The panel tells everything, and the jig hears of what is new.
  expect([seen.at(-1), told]).toEqual([9, [{ size: 9 }]])
  // The function is put in after the dialog was opened, so the jig has to look it up at the moment
  // of the change.
  inputs.handle.update = vi.fn()
  editor.activeCmd.jig.changeParams({ size: 4 })
  expect(inputs.handle.update).toHaveBeenCalledWith({ params: { size: 4, kind: 'round' } })
  expect(JSON.parse(localTexts.getItem('params.test') as string)).toEqual({ size: 4, kind: 'round' })
  // Closing the parameter panel ends the whole command.
  tell('closed')
  expect(editor.activeCmd).toBeUndefined()
})

test('a command that only opens its dialog runs until that is closed', async () => {
  const editor = new FakeEditor([{ commands: [{ name: 'layers', cmd: DialogCmd }] }])
  let answer: (data: unknown, result: string) => void = () => {}
  // `changed` is kept so that the test can answer later, and more than once.
  const showModal = vi.fn((_attrs, changed) => void (answer = changed))
  editor.externalUI = [{ cmd: 'layers', externalUI: { showModal } }]
  editor.triggerCmd('layers')
  answer({}, 'apply')
  // Waiting one turn lets pending promise reactions run, so a command that wrongly ended on
  // `apply` would be noticed here.
  await Promise.resolve()
  expect(editor.activeCmd).toBeInstanceOf(DialogCmd)
  answer(undefined, 'closed')
  await Promise.resolve()
  expect(editor.activeCmd).toBeUndefined()
})

test('the choices of a stage stand in the menu at the cursor and in the prompt; Enter takes the marked one', () => {
  const chosen: unknown[] = []
  class Jig extends BaseContextMenuJig {
    override getContextMenuKeywords() {
      return [
        { intlId: 'one row', abbreviation: 'D' },
        { intlId: 'many rows', abbreviation: 'M', skipEnter: true },
      ]
    }
    override onHandleContextMenu(value: string) {
      chosen.push(value)
      // Restarting the stage calls `initContextMenu` again, which marks D once more whatever was
      // chosen before.
      this.resetStage()
    }
    override onStartStage() {
      this.setMessage('?', this.initContextMenu({ defaultSelectedValue: 'D' }))
    }
  }
  let items: { name: string; icon?: string; handle(): void }[] = []
  const contextMenuController = {
    isShow: false,
    setMenuItems: (next: typeof items) => {
      items = next
    },
    setPosition() {},
    show() {
      this.isShow = true
    },
    hide() {
      this.isShow = false
    },
  }
  const editor = open(Jig, { contextMenuController })
  // The menu is placed by the last mouse event, so the cursor has to move before the restarted
  // stage can show it.
  editor.move(10, 10)
  editor.activeCmd.jig.resetStage()
  expect(contextMenuController.isShow).toBe(true)
  expect(items.map(({ icon }) => icon)).toEqual(['dot-selected', 'dot'])
  // The click chooses M and restarts the stage with D marked, so Enter then gives D. Typing m
  // chooses M at once because of `skipEnter`, which makes M, D, M.
  items[1].handle()
  editor.key('Enter')
  // This one doesn't wait for Enter.
  editor.inputViewController.type('m')
  expect(chosen).toEqual(['M', 'D', 'M'])
  editor.cancelCmd()
  expect(contextMenuController.isShow).toBe(false)
})

test('an object of the jig is placed in the system of the user, and goes with the jig', () => {
  class Jig extends BaseDlgJig {}
  const editor = open(Jig)
  // Turned by a quarter about 100, 0.
  Object.assign(editor.drawingView.coordinate, {
    // The end point 10, 5 becomes 100 - 5 = 95 and 10, and the start 0, 0 becomes 100, 0.
    getWCSPoint: ({ x, y }: { x: number; y: number }) => ({ x: 100 - y, y: x }),
  })
  const { jig } = editor.activeCmd
  const line = jig.createJigPreviewEntity(ObjectNameEnum.Line, { x1: 0, y1: 0, x2: 10, y2: 5 }, { ucs: true })
  expect(line.attrs).toMatchObject({ x1: 100, y1: 0, x2: 95, y2: 10 })
  expect([...editor.previews]).toEqual([line])
  editor.cancelCmd()
  expect(editor.previews.size).toBe(0)
})
