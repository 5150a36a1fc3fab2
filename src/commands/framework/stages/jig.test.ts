/*
 * Drives jigs and commands through a fake editor the way a user would, with moves, clicks, typed
 * text and Enter, and then checks the values taken, the prompt or hint, and which command is still
 * active. Many cases share one small jig that puts the same question on every update and once more
 * when its step stops; only the last answer is noted. Its list of answers lives outside the jig,
 * so it outlasts the command and can be read after the end. Order matters in these cases: a
 * pointer move before typing gives a bare length its direction. The thinning of large previews is
 * checked by direct calls, without an editor.
 */
import { expect, test, vi } from 'vitest'
import type { CommandEntry } from '#common/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { BaseCmd } from '../baseCmd.ts'
import { BaseJig } from './baseJig.ts'
import { SwitchModeCmd } from '../switchMode.ts'
import { thinned } from '../previews/thinned.ts'

const open = (cmd: CommandEntry['cmd']) => new FakeEditor([lineClass, { commands: [{ name: 'test', cmd }] }])

/** Asks for one value and notes what came. */
function asking(ask: (jig: BaseJig) => unknown) {
  // Belongs to the call of asking and not to a jig, so answers from several runs of the same
  // command gather in one list.
  const taken: unknown[] = []
  class Jig extends BaseJig {
    override onPrepare() {
      this.maxStage = 1
      // Gives relative input a base: lengths, angles and plain coordinates in the cases below
      // count from (100, 100).
      this.startPos = { x: 100, y: 100 }
    }
    /**
     * The question has to be put again on each update, because update() reads the input mode right
     * after this hook to choose the fields and the rubber band.
     */
    override onUpdate() {
      ask(this)
    }
    /**
     * Here the same question yields the final answer. Values seen during updates are not noted, so
     * a refused or merely previewed value leaves the list empty.
     */
    override onStopStage() {
      taken.push(ask(this))
    }
  }
  class Cmd extends BaseCmd {
    override initJig(attrs: this['attrs']) {
      return new Jig(attrs)
    }
  }
  return { taken, cmd: Cmd }
}

test.each([
  { of: 'coordinates from the last point', typed: '10,20', expected: { x: 110, y: 120 } },
  { of: 'coordinates from the origin', typed: '#10,20', expected: { x: 10, y: 20 } },
  { of: 'length and direction', typed: '@50<90', expected: { x: 100, y: 150 } },
  { of: 'a length towards the pointer', typed: '30', expected: { x: 130, y: 100 } },
  { of: 'a calculated length', typed: '2*25', expected: { x: 150, y: 100 } },
])('a point typed as $of', ({ typed, expected }) => {
  const { taken, cmd } = asking((jig) => jig.acquirePoint()?.point)
  const editor = open(cmd)
  editor.triggerCmd('test')
  editor.move(400, 100)
  editor.type(typed)
  expect(taken).toHaveLength(1)
  const { x, y } = taken[0] as { x: number; y: number }
  // Rounded to six decimals, since a point worked out from a length and an angle can carry a tiny
  // floating-point remainder that toEqual would reject.
  expect([x, y].map((v) => Math.round(v * 1e6) / 1e6)).toEqual([expected.x, expected.y])
})

test('a length is refused and forgotten while the pointer rests where it counts from', () => {
  const { taken, cmd } = asking((jig) => jig.acquirePoint()?.point)
  const editor = open(cmd)
  editor.triggerCmd('test')
  // The pointer sits exactly on the start, so a bare length has no direction and onEnter() takes
  // its aimless branch.
  editor.move(100, 100)
  editor.type('30')
  expect(editor.inputViewController.hint).toBe('tips.noDirection')
  // The click has to count by its own place. A 30 that was still remembered would pull the point
  // to x = 130.
  editor.click(150, 100)
  expect(taken).toEqual([{ x: 150, y: 100 }])
})

test('an extension is added to the length that was there', () => {
  const { taken, cmd } = asking((jig) => jig.acquirePoint(undefined, { extendFrom: { x: 150, y: 100 } })?.point)
  const editor = open(cmd)
  editor.triggerCmd('test')
  editor.move(400, 100)
  // In this mode the number is added to the existing length instead of replacing it: 50 from the
  // start to (150, 100), plus 30, ends at x = 180. Read as a plain length it would end at 130.
  editor.inputViewController.setInputMode('EXTEND_LENGTH')
  editor.type('30')
  expect(taken).toEqual([{ x: 180, y: 100 }])
})

test('a typed direction holds the pointer until the next point; what is no value is refused', () => {
  const { taken, cmd } = asking((jig) => jig.acquirePoint()?.point)
  const editor = open(cmd)
  editor.triggerCmd('test')
  editor.move(400, 100)
  editor.type('nonsense')
  expect(editor.inputViewController.hint).toBe('noun.inputErr')
  editor.type('<90')
  // A direction alone is accepted but is no complete value, so onEnter() only updates and the step
  // stays open.
  expect(taken).toEqual([])
  // 50 to the right and 120 up: as far as that, straight up.
  editor.click(150, 220)
  // The click is 130 away from the start, the root of 50² + 120², and 130 straight up from y = 100
  // is 230. toBeCloseTo allows for the rounding of the angle.
  const { x, y } = taken[0] as { x: number; y: number }
  expect(x).toBeCloseTo(100)
  expect(y).toBeCloseTo(230)
})

test.each([
  {
    of: 'a distance',
    ask: (jig: BaseJig) => jig.acquireDistance()?.distance,
    typed: '2*6+1',
    expected: 13,
    clicked: 50,
  },
  {
    of: 'an angle',
    // While nothing has been answered there may be no angle yet, and the 0 keeps Math.round from
    // returning NaN.
    ask: (jig: BaseJig) => Math.round(jig.acquireAngle()?.angle ?? 0),
    typed: '30',
    expected: 30,
    clicked: 53,
  },
])('$of is typed or shown', ({ ask, typed, expected, clicked }) => {
  const { taken, cmd } = asking(ask)
  const editor = open(cmd)
  editor.triggerCmd('test')
  // The calculator interrupts the waiting command, and the result of the expression typed next
  // goes to that command as its answer.
  editor.type("'cal")
  expect(editor.inputViewController.prompt).toBe('>>expression:')
  editor.type(typed)
  // The typed value has ended the first run, so the click needs a new one. Seen from (100, 100) it
  // lies 30 right and 40 up: distance 50, angle about 53.13, rounded to 53.
  editor.triggerCmd('test')
  editor.click(130, 140)
  expect(taken).toEqual([expected, clicked])
})

test('a distance that only typing gives is there before Enter, and not before typing', () => {
  const seen: unknown[] = []
  // Every question is recorded here, also those during updates. What push returns is only a count,
  // so the list of taken answers is of no use in this case.
  const { cmd } = asking((jig) =>
    seen.push(jig.acquireDistance(undefined, { isUseDynamicInputValueOnly: true })?.distance),
  )
  const editor = open(cmd)
  editor.triggerCmd('test')
  editor.move(400, 100)
  // splice(0) hands over the answers so far and empties the list, so the check after typing sees
  // new ones alone.
  expect(seen.splice(0).some((distance) => distance !== undefined)).toBe(false)
  // Typing on the controller itself sends no Enter, unlike editor.type, so the 25 can only have
  // come from an update.
  editor.inputViewController.type('25')
  expect(seen).toEqual([25])
})

test('two presses on one pixel within an instant are one', () => {
  const { taken, cmd } = asking((jig) => jig.acquirePoint()?.point)
  const editor = open(cmd)
  editor.triggerCmd('test')
  // With a single step the first point would end the jig and the later presses would prove
  // nothing.
  editor.activeCmd.jig.maxStage = 9
  const event = { clientX: 5, clientY: 5, button: 0, timeStamp: 10_000, preventDefault() {} } as PointerEvent
  // The press 100 ms after the first is swallowed as a repeat and the one at 250 ms counts again,
  // which makes two points out of three presses.
  for (const delay of [0, 100, 250])
    editor.drawingView.events.onMouseDown.dispatch({ ...event, timeStamp: event.timeStamp + delay })
  expect(taken).toHaveLength(2)
})

test('keywords go by letters in any case, by their text, and by an empty Enter', () => {
  const chosen: string[] = []
  const handle = (value: string) => void chosen.push(value)
  class Jig extends BaseJig {
    override onStartStage() {
      // The first keyword has no value of its own, so its handler receives the abbreviation C; the
      // second hands over back, however it was chosen.
      this.setMessage('?', [
        { intlId: 'cmd.close', abbreviation: 'C', handle },
        { intlId: 'cmd.undo', abbreviation: 'U', value: 'back', handle, isDefault: true },
      ])
    }
  }
  class Cmd extends BaseCmd {
    override initJig(attrs: this['attrs']) {
      return new Jig(attrs)
    }
  }
  const editor = open(Cmd)
  editor.triggerCmd('test')
  editor.type('c')
  editor.type('cmd.undo')
  editor.key('Enter')
  editor.inputViewController.events.onClickKeyWord.dispatch('C')
  expect(chosen).toEqual(['C', 'back', 'back', 'C'])
})

test('a command works on its own record, and what it starts itself is not taken down with it', async () => {
  vi.useFakeTimers()
  const given = { value: 1 }
  const ended = vi.fn()
  class Cmd extends BaseCmd {
    override onEnd(data?: unknown) {
      ended(data)
      // The new command starts while the first is still ending, and the cleanup of the first must
      // not reach it. Its value of 0 keeps it from starting yet another one when it ends.
      if (this.attrs.value) this.editor.triggerCmd('test', { value: 0, next: true })
    }
    override initJig(attrs: this['attrs']) {
      // Without a jig the first command has nothing to wait for and ends by itself; the second
      // gets one and therefore stays active.
      return attrs.next ? new (class extends BaseJig {})(attrs) : undefined
    }
  }
  const editor = open(Cmd)
  editor.triggerCmd('test', given)
  vi.runAllTimers()
  vi.useRealTimers()
  expect(given).toEqual({ value: 1 })
  expect(ended).toHaveBeenCalledOnce()
  expect(editor.activeCmd.attrs.next).toBe(true)
})

test('a result that can not be written ends the command all the same', () => {
  class Cmd extends BaseCmd {
    override initJig(attrs: this['attrs']) {
      return new (class extends BaseJig {})(attrs)
    }
    override onEnd() {
      throw new Error('broken')
    }
  }
  const editor = open(Cmd)
  editor.triggerCmd('test')
  // The error has to reach the caller, and still the command must be gone afterwards, or it would
  // go on receiving input.
  expect(() => editor.activeCmd.jig.end()).toThrow('broken')
  expect(editor.activeCmd).toBeUndefined()
})

test('a command starts again unless the user did something meanwhile', async () => {
  // Replaced each time a command ends, so finish() settles the promise of the command that ended
  // last.
  let answer = (_done: unknown) => {}
  class Cmd extends BaseCmd {
    override initJig(attrs: this['attrs']) {
      return new (class extends BaseJig {})(attrs)
    }
    override onEnd() {
      this.restartCmd('test', { again: true }, new Promise((resolve) => (answer = resolve)))
    }
  }
  const editor = open(Cmd)
  const finish = async (done: unknown) => {
    answer(done)
    // What waits for the promise runs in microtasks; two turns let a short chain of them finish
    // before the checks.
    await Promise.resolve()
    await Promise.resolve()
  }
  editor.triggerCmd('test')
  editor.activeCmd.jig.end()
  await finish({})
  expect(editor.activeCmd?.attrs.again).toBe(true)

  editor.activeCmd.jig.end()
  // The user is quicker than the promise. When it resolves, the restart has to give way to the
  // command that is already running.
  editor.triggerCmd('test', { mine: true })
  await finish({})
  expect(editor.activeCmd.attrs.mine).toBe(true)

  editor.activeCmd.jig.end()
  // Resolving with undefined means that there is nothing to repeat, so no command follows.
  await finish(undefined)
  expect(editor.activeCmd).toBeUndefined()
})

test.each([
  { of: 'turns over', attrs: { reverse: true }, typed: [], expected: false },
  { of: 'is set without a question', attrs: { status: true }, typed: [], expected: true },
  { of: 'takes the word', attrs: {}, typed: ['maybe', 'OFF '], expected: false },
  { of: 'takes the number', attrs: {}, typed: ['0'], expected: false },
  { of: 'stays as it is, as the prompt proposes', attrs: {}, typed: [''], expected: true },
])('a switch $of', ({ attrs, typed, expected }) => {
  let isOn = true
  class Cmd extends SwitchModeCmd {
    getCurrentStatus = () => isOn
    setCurrentStatus = (value: boolean) => void (isOn = value)
  }
  const editor = open(Cmd)
  editor.triggerCmd('test', attrs)
  for (const text of typed) editor.type(text)
  expect([isOn, editor.activeCmd?.jig]).toEqual([expected, undefined])
})

test('the panel of a command starts it with what the user chose there', () => {
  const { taken, cmd } = asking((jig) => jig.attrs.size)
  const editor = open(cmd)
  const externalUI = {
    checkAttrs: () => undefined,
    showModal: vi.fn(),
    onCleanup: vi.fn(),
    onEnd: vi.fn(),
  }
  editor.externalUI = [
    { cmd: 'test', externalUI: {}, isExternalCmd: () => false },
    { cmd: 'test', externalUI },
  ]
  editor.triggerCmd('test', { subType: 'a', cancelCmd: true })
  const [uiAttrs, answer] = externalUI.showModal.mock.calls[0]
  expect(uiAttrs.attrs).toEqual({ subType: 'a', cmdName: 'test' })
  expect(editor.activeCmd.jig).toBeUndefined()
  answer({ size: 7 }, 'confirm')
  editor.click(1, 1)
  expect(taken).toEqual([7])
  expect(externalUI.onEnd).toHaveBeenCalledOnce()
  expect(externalUI.onCleanup).toHaveBeenCalledOnce()

  editor.triggerCmd('test')
  externalUI.showModal.mock.calls[1][1](undefined, 'closed')
  expect(editor.activeCmd).toBeUndefined()
})

test('TT asks for a tracking point in between where a place is wanted; elsewhere it is a text', () => {
  const { taken, cmd } = asking((jig) => jig.acquirePoint()?.point)
  const editor = open(cmd)
  const { snapUtil } = editor.drawingView
  editor.triggerCmd('test')
  editor.move(400, 100)
  editor.type('tt')
  expect([editor.inputViewController.prompt, snapUtil.tempTrackActive]).toEqual(['tips.typeTrackPoint', true])
  editor.click(200, 300)
  expect([taken, snapUtil.tempTrackActive]).toEqual([[], false])
  editor.click(50, 50)
  expect(taken).toEqual([{ x: 50, y: 50 }])

  const naming = asking((jig) => jig.acquireString())
  const other = open(naming.cmd)
  other.triggerCmd('test')
  other.type('tt')
  expect(naming.taken).toEqual(['tt'])
})

test('a preview of very many entities leaves out what nobody could see, unless little would be left', () => {
  const entity = (width: number) => ({ bbox: () => ({ minX: 0, minY: 0, maxX: width, maxY: 0 }) }) as DbEntity
  const small = Array.from({ length: 6000 }, () => entity(1))
  const large = Array.from({ length: 400 }, () => entity(100))
  expect(thinned([...small, ...large], 2)).toEqual(large)
  expect(thinned([...small, ...large.slice(0, 100)], 2)).toHaveLength(6100)
  expect(thinned(small.slice(0, 100), 2)).toHaveLength(100)
})

test('a click that misses the snap chosen for it gives no point', () => {
  const { taken, cmd } = asking((jig) => jig.acquirePoint()?.point)
  const editor = open(cmd)
  const override = { isShow: false, originSetting: ['mid'] as unknown, show() {}, hide() {}, restoreSetting() {} }
  const view = editor.drawingView
  const { getSnapPos } = view
  view.getSnapPos = (...question) => {
    // The snap engine forgets the wish with the click.
    if (question[3] === 'click') override.originSetting = undefined
    return getSnapPos(...question)
  }
  Object.assign(editor, { snapOverrideView: override })
  editor.triggerCmd('test')
  editor.click(300, 300)
  expect(taken).toEqual([])
  editor.click(300, 300)
  expect(taken).toEqual([{ x: 300, y: 300 }])
})

test('a selection that is too large is given up, and the user hears why', () => {
  class Jig extends BaseJig {
    override maxSelectEntities = 1
  }
  class Cmd extends BaseCmd {
    override initJig(attrs: this['attrs']) {
      return new Jig(attrs)
    }
  }
  const editor = open(Cmd)
  const { selectSet } = editor.drawing
  selectSet.addEntities([1, 2].map((i) => editor.store('line', i, { x1: 0, y1: 0, x2: i, y2: 9 })))
  editor.triggerCmd('test')
  expect(selectSet.getSelectNum()).toBe(0)
  expect(editor.inputViewController.hint).toBe('tips.select.tooMany')
})

test('a number is typed on the line, also while a segment follows the pointer', () => {
  const { taken, cmd } = asking((jig) => jig.acquireNumber({ clearInput: false }))
  const editor = open(cmd)
  editor.triggerCmd('test')
  editor.inputViewController.setInputMode('LENGTH')
  editor.move(400, 100)
  expect(editor.inputViewController.inputMode).toBe('INPUT')
  editor.type('6')
  expect(taken).toEqual([6])
})
