/*
 * Runs a jig with one picky step in a fake editor and checks which hint the input view shows after
 * a single user action. Each row of the table brings its own action and expected hint, and the
 * editor, the command and the locked line are built anew for it, so no hint carries over.
 */
import { expect, test } from 'vitest'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { BaseCmd } from '../baseCmd.ts'
import { BaseJig } from './baseJig.ts'

/** Takes points to the right of 500 alone. */
class Jig extends BaseJig {
  override onStartStage() {
    this.setMessage('Where []')
  }
  override onUpdate() {
    this.acquirePoint()
  }
  override canMoveToNextStage(_stage: number, source: string) {
    const point = this.acquirePoint()?.point
    // The jig's own hint covers x below 100 alone: a click at x = 50 hears it, one at 300 is
    // refused without it and gets the general hint.
    if (point && point.x < 100) this.setHint('too far')
    return source === 'click' && point !== undefined && point.x > 500
  }
}
class Cmd extends BaseCmd {
  override initJig(attrs: this['attrs']) {
    return new Jig(attrs)
  }
}

test.each([
  { of: 'Enter alone', act: (editor: FakeEditor) => editor.type(''), hint: 'tips.answer.missing' },
  {
    of: 'an answer that leads nowhere',
    act: (editor: FakeEditor) => editor.type('300,300'),
    hint: 'tips.answer.wrong',
  },
  { of: 'a useless click', act: (editor: FakeEditor) => editor.click(300, 300), hint: 'tips.click.useless' },
  { of: 'a click on what is locked', act: (editor: FakeEditor) => editor.click(250, 200), hint: 'tips.select.locked' },
  { of: 'what the command says itself', act: (editor: FakeEditor) => editor.click(50, 300), hint: 'too far' },
  { of: 'a good click', act: (editor: FakeEditor) => editor.click(600, 300), hint: '' },
])('the user hears why nothing happens: $of', ({ act, hint }) => {
  const editor = new FakeEditor([lineClass, { commands: [{ name: 'test', cmd: Cmd }] }])
  // Runs from (200, 200) to (300, 200), so the click at (250, 200) meets its middle.
  editor.store('line', 1, { x1: 200, y1: 200, x2: 300, y2: 200 }).setLocked(true)
  editor.triggerCmd('test')
  act(editor)
  expect(editor.inputViewController.hint).toBe(hint)
})
