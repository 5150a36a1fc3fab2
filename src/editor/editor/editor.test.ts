/*
 * Exercises the commands, panels, macro recording and loading progress of an editor against small
 * hand-made hosts, without a real drawing view. The command tests get their EditorCommands from
 * commandsOf, which also returns the arrays, mocks and pointer events through which a test sends
 * input and reads effects. Their commands are PlainCmd or subclasses of it, which count cancels
 * and end only when endEvent is dispatched. The tests of late commands start without awaiting,
 * feed keys or clicks while the code is still loading, and then await the start to see what
 * reached the command.
 */
import { describe, expect, test, vi } from 'vitest'
import { CommandTable } from '#common/program/commandTable.ts'
import { EventManager } from '#common/events.ts'
import { type CommandEntry, lazyCmd } from '#common/feature.ts'
import type { ExternalUIEntry } from '../ports.ts'
import { EditorCommands } from './commands.ts'
import type { ProgressRecord } from './events.ts'
import { ExternalUIs } from './externalUI.ts'
import { EditorMacros } from './macros.ts'
import { LoadingProgress } from './progress.ts'

/**
 * The least that a command needs. cancel() only counts and does not dispatch endEvent, so a test
 * can tell a cancelled command from one that ended itself, and can let the end come late.
 */
class PlainCmd {
  readonly endEvent = new EventManager()
  activeState = false
  cancelled = 0
  constructor(
    readonly editor: unknown,
    readonly attrs: Record<string, unknown>,
  ) {}
  execute() {}
  cancel() {
    this.cancelled++
  }
}

const pointer = () => new EventManager<[PointerEvent]>()

/**
 * Unless a test passes its own list, the names of the given entries are the allowed ones. The
 * returned arrays are the very ones that the host writes to, so they show later changes too.
 */
function commandsOf(entries: CommandEntry[], allowed = entries.map((e) => e.name)) {
  const aliases: Record<string, any>[] = []
  const typed: string[] = []
  const triggerCmd = vi.fn()
  const host = {
    services: { commands: new CommandTable(entries) },
    authorizationSetting: { loadConfig: () => {}, filterCommand: (name: string) => allowed.includes(name) },
    hotKeySetting: {
      canProcessKeyInput: true,
      // Emptied in place: a new array would leave the tests looking at the old one.
      removeRegisteredCommands: () => void aliases.splice(0),
      register: (record: Record<string, any>) => void aliases.push(record),
    },
    intl: { formatMessage: ({ id }: { id: string }) => `text of ${id}` },
    triggerCmd,
    inputViewController: { setEdgesTextInput: (text: string) => typed.push(text) } as never,
    drawingView: { events: { onMouseMove: pointer(), onMouseDown: pointer(), onMouseUp: pointer() } },
  }
  const ended = vi.fn()
  const { events } = host.drawingView
  const commands = new EditorCommands(host, ended)
  return { commands, table: host.services.commands, aliases, triggerCmd, ended, typed, events }
}

describe('commands of an editor', () => {
  test('a registered command stands before a built-in one of the same name, and only where it is allowed', () => {
    const { commands, table, aliases } = commandsOf(
      [
        { name: 'line', cmd: PlainCmd },
        { name: 'trim', cmd: PlainCmd },
      ],
      ['line'],
    )
    class OtherCmd extends PlainCmd {}
    commands.loadConfig({ allowedCommands: [] })
    // Added after the configuration was loaded, yet its short name has to be registered without
    // another loadConfig.
    table.add({ name: 'line', cmd: OtherCmd, spec: { hotkey: { key: 'L' } } })
    expect(commands.get('line')?.cmd).toBe(OtherCmd)
    expect(aliases).toMatchObject([{ defaultKey: ['L'], commandName: 'line' }])
    expect(commands.get('trim')).toBeUndefined()
    // Uncovers the built-in command again. That one has no hotkey, so the short name goes as well.
    table.remove('line')
    expect(commands.get('line')?.cmd).toBe(PlainCmd)
    expect(aliases).toEqual([])
  })

  test('a configuration registers the short names of allowed commands, each repeatable', () => {
    const hotkey = { key: 'CI', intlId: 'cmd.circle', defaultProps: { subType: 'ttr' } }
    const spec = { hotkey, defaultProps: { subType: 'radius' } }
    const { commands, aliases, triggerCmd } = commandsOf([
      { name: 'circle', cmd: PlainCmd, spec },
      { name: 'plain', cmd: PlainCmd },
      { name: 'arc', cmd: PlainCmd, spec: { ...spec, hotkey: [{ key: '' }, { key: 'A' }] } },
    ])
    commands.loadConfig({ allowedCommands: [] })
    // Three commands give two short names: 'plain' has no hotkey, and of the two that 'arc' lists
    // only 'A' is registered.
    expect(aliases).toMatchObject([
      { defaultKey: ['CI'], defaultKeyFullName: 'CI', displayName: 'text of cmd.circle', commandName: 'circle' },
      { defaultKey: ['A'], commandName: 'arc' },
    ])
    // The defaults of the hotkey win over those of the command, so subType is 'ttr' and not
    // 'radius'.
    aliases[0].handle()
    expect(triggerCmd).toHaveBeenCalledWith('circle', { subType: 'ttr', isCache: true })
    // Loading again must replace the short names; if it only added to them there would be four.
    commands.loadConfig({ allowedCommands: [] })
    expect(aliases).toHaveLength(2)
  })

  test('a command whose code comes late takes what was typed meanwhile', async () => {
    const entered: (string | undefined)[] = []
    class LateCmd extends PlainCmd {
      onKeyDown({ key }: KeyboardEvent) {
        const isAnswer = key === 'Enter' || key === 'Tab'
        // Notes the edge text as it stands when the answer arrives, which shows that typed text is
        // set before the answering key is handed over.
        if (isAnswer) entered.push(typed.at(-1))
        return isAnswer
      }
    }
    const late = { name: 'late', cmd: lazyCmd(async () => ({ default: LateCmd })) }
    const { commands, typed } = commandsOf([late])
    // Not awaited, so that the keys below arrive while the code is still loading.
    const started = commands.start('late', { size: 3 })
    const preventDefault = () => {}
    // Backspace takes the 3 away, so Tab answers with '12'. The text then begins anew: Enter
    // answers with '4', and 'c' is left standing.
    for (const key of ['1', '3', 'Backspace', '2', 'Tab', '4', 'Enter', 'c'])
      commands.active?.onKeyDown?.({ key, preventDefault } as KeyboardEvent)
    await started
    expect(commands.active).toBeInstanceOf(LateCmd)
    expect(commands.active?.attrs).toEqual({ size: 3, cmdName: 'late' })
    expect([...entered, typed.at(-1)]).toEqual(['12', '4', 'c'])
  })

  test('what was typed after a late command was answered is for the next one', async () => {
    class LateCmd extends PlainCmd {
      onKeyDown({ key }: KeyboardEvent) {
        // The command ends while the waiting keys are being handed to it, so the rest must not go
        // to it any more.
        if (key === 'Enter') this.endEvent.dispatch()
        return key === 'Enter'
      }
    }
    vi.stubGlobal(
      'KeyboardEvent',
      class {
        /**
         * Keeps what the event was made from, so that the key of an event sent again can be read
         * below.
         */
        constructor(
          readonly type: string,
          readonly init: object,
        ) {}
      },
    )
    const { commands, typed } = commandsOf([{ name: 'late', cmd: lazyCmd(async () => ({ default: LateCmd })) }])
    const started = commands.start('late', {})
    const pressed: string[] = []
    const target = { dispatchEvent: ({ init }: any) => pressed.push(init.key) } as unknown as EventTarget
    for (const key of ['5', 'Enter', 'd', 'i', 'Enter'])
      commands.active?.onKeyDown?.({ key, target, type: 'keydown', preventDefault() {} } as KeyboardEvent)
    await started
    // '5' and the first Enter belong to the command. The later keys are sent to their target
    // again, in order, and the last text set is 'di'.
    expect([commands.active, typed.at(-1)]).toEqual([undefined, 'di'])
    expect(pressed).toEqual(['d', 'i', 'Enter'])
  })

  test('clicks made before the code of a command is there count, in their order with what is typed', async () => {
    const taken: string[] = []
    class LateCmd extends PlainCmd {
      override execute() {
        // Listens only from execute() on, so earlier clicks can count only when they are repeated
        // after it.
        events.onMouseDown.addEventListener(({ clientX }) => taken.push(`click ${clientX}`))
      }
      onKeyDown({ key }: KeyboardEvent) {
        taken.push(key)
        return true
      }
    }
    const { commands, events } = commandsOf([{ name: 'late', cmd: lazyCmd(async () => ({ default: LateCmd })) }])
    const started = commands.start('late', {})
    const press = (clientX: number, button = 0) =>
      events.onMouseDown.dispatch({ type: 'pointerdown', clientX, button } as PointerEvent)
    press(10)
    commands.active?.onKeyDown?.({ key: 'Enter', preventDefault() {} } as KeyboardEvent)
    // Not the main button, hence missing from the expected list.
    press(15, 1)
    press(20)
    await started
    // A click after the start must arrive once, not a second time from the waiting.
    press(30)
    expect(taken).toEqual(['click 10', 'Enter', 'click 20', 'click 30'])
  })

  test('Esc after clicks that came before the code of a command ends what they draw, again the command, and then the waiting', async () => {
    vi.stubGlobal('KeyboardEvent', class {})
    const { commands, events } = commandsOf([{ name: 'late', cmd: lazyCmd(async () => ({ default: PlainCmd })) }])
    const dispatchEvent = vi.fn()
    const escape = () =>
      commands.active?.onKeyDown?.({ key: 'Escape', target: { dispatchEvent }, preventDefault() {} } as never)
    const started = commands.start('late', {})
    // Nothing has been clicked yet, so there is nothing that this Esc could end for the command.
    expect(escape()).toBe(false)
    events.onMouseDown.dispatch({ type: 'pointerdown', clientX: 10, button: 0 } as PointerEvent)
    // After one click, the first Esc is kept for what is being drawn and the second for the
    // command. The third is no longer taken.
    expect([escape(), escape(), escape()]).toEqual([true, true, false])
    await started
    // Only the two Esc that were taken are sent on to the target.
    expect(dispatchEvent).toHaveBeenCalledTimes(2)
  })

  test('code that comes too late or not at all starts nothing, and is asked for again', async () => {
    vi.spyOn(console, 'error').mockImplementationOnce(() => {})
    const load = vi.fn(async () => ({ default: PlainCmd }))
    load.mockRejectedValueOnce(new Error('no connection'))
    const { commands } = commandsOf([
      { name: 'late', cmd: lazyCmd(load) },
      { name: 'line', cmd: PlainCmd },
    ])
    // A failed load does not reject the start; it just leaves no active command.
    await commands.start('late', {})
    expect(commands.active).toBeUndefined()
    const superseded = commands.start('late', {})
    // Starts while 'late' is still loading. When that code arrives it must not push 'line' aside.
    commands.start('line', {})
    await superseded
    expect(commands.activeSpec?.cmd).toBe('line')
    commands.start('late', {})
    expect(commands.active).toBeInstanceOf(PlainCmd)
    // The failed load was repeated, but the third start uses the code that the second one fetched.
    expect(load).toHaveBeenCalledTimes(2)
  })

  test('a command is forgotten when it ends, when it is cancelled and when it fails to start', () => {
    class FailingCmd extends PlainCmd {
      override execute() {
        throw new Error('broken')
      }
    }
    const { commands, ended } = commandsOf([
      { name: 'line', cmd: PlainCmd },
      { name: 'bad', cmd: FailingCmd },
    ])
    commands.start('line', { layer: 'x' })
    const first = commands.active as PlainCmd
    expect(first.attrs).toEqual({ layer: 'x', cmdName: 'line' })
    first.endEvent.dispatch()
    expect(commands.active).toBeUndefined()
    // Nothing runs any more, so cancel() answers false and must not reach the ended command.
    expect(commands.cancel()).toBe(false)
    expect(first.cancelled).toBe(0)

    commands.start('line', {})
    const second = commands.active as PlainCmd
    expect(commands.cancel()).toBe(true)
    // Its end comes late and must not end whatever runs by then.
    commands.start('line', {})
    second.endEvent.dispatch()
    expect(second.cancelled).toBe(1)
    expect(commands.active).toBeDefined()
    commands.cancel()

    // The error goes on to the caller, but the broken command must not stay active.
    expect(() => commands.start('bad', {})).toThrow('broken')
    expect(commands.active).toBeUndefined()
    // One call for each of the four starts: one ended itself, two were cancelled, one failed. The
    // late endEvent adds none.
    expect(ended).toHaveBeenCalledTimes(4)
  })
})

test('panels of a command: the same key is replaced, an exclusive one stands alone', () => {
  const uis = new ExternalUIs()
  const add = (more: Partial<ExternalUIEntry>, exclusive?: boolean) =>
    uis.register({ cmd: 'offset', externalUI: {}, ...more }, exclusive)
  const listed = () => uis.list('offset').map(({ key, order }) => [key, order])
  add({ key: 'a' })
  add({ key: 'b' })
  add({ key: 'a' })
  // 'a' is taken out before its order is counted: one entry is kept, so it gets 1 + 1 = 2, the
  // same as 'b'. Sorting is stable, so 'b' stays in front.
  expect(listed()).toEqual([
    ['b', 2],
    ['a', 2],
  ])
  // Without a key the name of the command serves as one, so the second call replaces the first.
  add({})
  add({})
  add({ key: 'first', order: 0 })
  expect(listed().map(([key]) => key)).toEqual(['first', 'b', 'a', 'offset'])
  uis.unregister('offset', 'b')
  // An unknown key leaves the list as it is; only a call without a key empties it.
  uis.unregister('offset', 'nobody')
  expect(listed()).toHaveLength(3)
  add({ key: 'alone' }, true)
  expect(listed()).toEqual([['alone', 1]])
  uis.unregister('offset')
  expect(listed()).toEqual([])
})

test('a recorder is there only while it records, whoever stops it', () => {
  const statusChanged = new EventManager<[status: string]>()
  const recordAction = vi.fn()
  const service = {
    events: { statusChanged },
    recorder: { recordAction },
    // Announces the start at once, as the recorder is expected to follow the status and not the
    // call.
    record: () => statusChanged.dispatch('Started'),
  }
  const macros = new EditorMacros({
    events: { macroStatusChanged: new EventManager() },
    drawingView: { getTransform: () => ({ a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 }) },
    services: { createMacro: () => service as never },
  })
  macros.record()
  macros.command('undo')
  // The stop comes from the service and not through macros. The spelling is part of the status
  // value.
  statusChanged.dispatch('Stoped')
  macros.command('redo')
  // The view comes first, as its six numbers in the order a, b, c, d, tx, ty. 'redo' came after
  // the stop and is missing.
  expect(recordAction.mock.calls.map(([{ name, attrs }]) => [name, attrs])).toEqual([
    ['transform', '1,0,0,1,0,0'],
    ['undo', undefined],
  ])
})

test('progress keeps what was said before, until it is forgotten', () => {
  const event = new EventManager<[ProgressRecord]>()
  const told: ProgressRecord[] = []
  event.addEventListener((record) => told.push(record))
  const progress = new LoadingProgress(event)
  progress.dispatch({ percentage: 5, drawingName: 'Plan' })
  progress.dispatch({ percentage: 50 })
  // Forgets the name and the percentage and tells the listeners nothing, so the next record starts
  // from 0.
  progress.dispatch(null)
  progress.dispatch({ isExternal: true })
  // The first record still says 5, so each dispatch has to hand out an object of its own.
  expect(told).toEqual([
    { percentage: 5, drawingName: 'Plan' },
    { percentage: 50, drawingName: 'Plan' },
    { percentage: 0, isExternal: true },
  ])
})
