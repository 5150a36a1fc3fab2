/*
 * Checks macros from the notation up to whole drawings. The first tests only compile and parse
 * text; the others run commands in a FakeEditor. Round trips record gestures in one editor,
 * compile the steps, play the script in a newly opened one and compare the entities. What the
 * program tells the user is collected in a shared list, emptied before each test, so that a test
 * can demand silence or one exact message.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { setNotifier } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import multiTextClass from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import textClasses from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import drawLine from '../draw/line/feature.ts'
import multiText from '../draw/multiText/feature.ts'
import erase from '../modify/erase/feature.ts'
import move from '../modify/move/feature.ts'
import moveVertex from '../modify/moveVertex/feature.ts'
import trim from '../modify/trim/feature.ts'
import selection from '../selection/feature.ts'
import { MacroService } from './macroService.ts'
import { compileFlow, convertRegExp, parseScript } from './script.ts'
import type { MacroNode } from './vocabulary.ts'

const option = (name: string, attrs?: unknown): MacroNode => ({ type: 'option', name, attrs })

// Percent codes carry what would collide with the notation: `1,2` becomes `1%2C2`, and the dot in
// 1.5 becomes `%2E`. A semicolon closes a command, and after typed text it is Enter. Fractions of
// a pause are cut off, 500.9 to 500.
test.each([
  { of: 'a command', nodes: [{ type: 'command', name: 'drawLine' }], text: '_.drawLine;' },
  { of: 'attributes', nodes: [{ type: 'command', name: 'a', attrs: { x: 1.5 } }], text: '_.a,%7B%22x%22%3A1%2E5%7D;' },
  { of: 'interface', nodes: [{ type: 'ui', name: 'open' }, { type: 'ui' }], text: 'U.open;' },
  { of: 'a pause in time', nodes: [{ type: 'sleep', attrs: 500.9 }], text: 'S.500;' },
  { of: 'a click', nodes: [option('input', '1,2'), option('click')], text: '1%2C2^K' },
  { of: 'text like a pause', nodes: [option('input', 'S.5'), option('enter')], text: 'S%2E5;' },
  {
    of: 'signs',
    nodes: ['backspace', 'esc', 'tab', 'pause'].map((name) => option(name)),
    text: '^H^C^I\\',
  },
  { of: 'values', nodes: [option('select', ['a']), option('transform', '1,0')], text: '^S%5B%22a%22%5D;^T1%2C0;' },
])('a script says and reads $of', ({ nodes, text }) => {
  // The first node lies in a nested array and the rest in a flow, and still the text has to be
  // that of a flat list.
  expect(compileFlow([nodes.slice(0, 1), { type: 'flow', children: nodes.slice(1) }])).toBe(text)
  // Reading is checked by writing again, so the nodes themselves may be cut differently as long as
  // the text is the same.
  expect(compileFlow(parseScript(text))).toBe(text)
})

test('a text is found literally, signs included', () => {
  // Nothing may be left once the match is cut out, so the pattern has to cover the text from its
  // first sign to its last.
  const text = '\\^K.*(a|b)[c]{1}+?$-,'
  expect(text.replace(convertRegExp(text), '')).toBe('')
})

let told: string[]

/**
 * Gives a new editor with one line from (300, 300) to (400, 300), and a service of its own because
 * `single` is not asked for. Recording and playing thus begin with equal drawings.
 */
function open() {
  const features = [core, lineClass, polyline, textClasses, multiTextClass, selection]
  const editor = new FakeEditor([...features, drawLine, erase, move, moveVertex, multiText, trim])
  editor.drawing.fontStore = tinyFonts()
  editor.store(ObjectNameEnum.Line, 1, { x1: 300, y1: 300, x2: 400, y2: 300 })
  return { editor, service: MacroService.getInstance(editor as any) }
}

const linesOf = (editor: FakeEditor) =>
  editor.drawing.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2])

/**
 * Resolves when the script is over, so the editor is handed back in its final state. An unreadable
 * script leaves load with a message and start with nothing to do.
 */
async function play({ editor, service }: ReturnType<typeof open>, script: string): Promise<FakeEditor> {
  await service.load(script)
  await service.start()
  return editor
}

beforeEach(() => {
  told = []
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Joins the id and the value A to one string, such as `tips.macro.unknown eval`; without A the
  // id stands alone.
  setNotifier({ tell: (id, values) => void told.push(`${id} ${values?.A ?? ''}`.trim()), ask: async () => undefined })
})

test('what was recorded happens again when it is played: points, lengths, keywords, picks and windows', async () => {
  const { editor, service } = open()
  service.record()
  // Has to follow record, which puts a new recorder in place of the earlier one.
  Object.assign(editor, { macroRecorder: service.recorder })
  editor.triggerCmd('drawLine', {})
  editor.click(10, 10)
  // The pointer above (10, 10) gives the typed 50 its direction, so the line ends at (10, 60).
  // `30,0` counts from there and leads to (40, 60).
  editor.move(10, 500)
  editor.type('50')
  editor.type('30,0')
  editor.click(700, 700)
  // Takes back the segment to (700, 700), which is therefore not expected below.
  editor.type('u')
  editor.key('Enter')
  editor.triggerCmd('move', {})
  editor.drag({ x: 250, y: 350 }, { x: 450, y: 250 })
  editor.click(10, 30)
  editor.key('Enter')
  editor.click(0, 0)
  editor.click(100, 0)
  // The window caught the line at y 300 and the click at (10, 30) the upright one. Both moved by
  // 100 in x, while the segment to (40, 60) stayed.
  const expected = [
    [400, 300, 500, 300],
    [110, 10, 110, 60],
    [10, 60, 40, 60],
  ]
  expect(linesOf(editor)).toEqual(expected)
  const script = await service.interpreter.compile(service.stop())
  expect(linesOf(await play(open(), script))).toEqual(expected)
  expect(told).toEqual([])
})

test('commands that are over at once, and what is written in the text editor, happen again as well', async () => {
  const delta = (insert: string) => JSON.stringify([{ insert }])
  const { editor, service } = open()
  const write = (text: string) => {
    // The last call holds the request and the callback through which the dialog returns its text.
    const [request, answer] = showModal.mock.lastCall ?? []
    answer({ ...request.attrs, delta: delta(text) }, 'apply')
  }
  const showModal = vi.fn()
  editor.externalUI = [{ cmd: 'createMultiText', externalUI: { showModal } }]
  service.record()
  Object.assign(editor, { macroRecorder: service.recorder })
  editor.click(350, 300)
  editor.triggerCmd('destroy')
  editor.triggerCmd('createMultiText')
  editor.click(100, 100)
  write('A')
  editor.click(102, 98)
  editor.triggerCmd('updateMultiText', { entity: editor.drawing.entities()[0], dbPoint: { x: 102, y: 98 } })
  write('A1')
  const texts = ({ drawing }: FakeEditor) => drawing.entities().map(({ attrs: a }) => [a.delta, a.position])
  // The line was picked at (350, 300) and erased, and `A` became `A1` in the same place.
  const expected = [[delta('A1'), { x: 100, y: 100 }]]
  expect(texts(editor)).toEqual(expected)
  const script = await service.interpreter.compile(service.stop())
  // The dialog was set on the recording editor alone, so here the text has to come from the
  // script.
  expect(texts(await play(open(), script))).toEqual(expected)
  expect(told).toEqual([])
})

test('drags and clicks with Shift are played as they were made', async () => {
  const crossed = () => {
    const opened = open()
    for (const x of [320, 350, 380]) opened.editor.store(ObjectNameEnum.Line, x, { x1: x, y1: 200, x2: x, y2: 400 })
    opened.editor.store(ObjectNameEnum.Line, 9, { x1: 300, y1: 250, x2: 340, y2: 250 })
    return opened
  }
  const { editor, service } = crossed()
  service.record()
  Object.assign(editor, { macroRecorder: service.recorder })
  await editor.triggerCmd('trim', {})
  // Crosses the uprights at 320 and 350 above the line at y 300, so their upper parts go and they
  // end at 300.
  editor.drag({ x: 310, y: 380 }, { x: 360, y: 380 })
  editor.key('Shift')
  // With Shift the command extends instead: the short line ends at 340 and grows to the upright at
  // 350.
  editor.click(335, 250, { shiftKey: true })
  editor.keyUp('Shift')
  editor.key('Enter')
  editor.click(380, 370)
  // Pulls the upper end of the line picked just before to (400, 450).
  editor.drag({ x: 380, y: 400 }, { x: 400, y: 450 })
  const expected = linesOf(editor)
  expect(expected).toEqual([
    [300, 300, 400, 300],
    [320, 200, 320, 300],
    [350, 200, 350, 300],
    [380, 200, 400, 450],
    [300, 250, 350, 250],
  ])
  const script = await service.interpreter.compile(service.stop())
  expect(linesOf(await play(crossed(), script))).toEqual(expected)
})

test('a written script starts commands by their names, and waits where the user is to go on', async () => {
  const opened = open()
  const { editor, service } = opened
  const states: string[] = []
  service.events.statusChanged.addEventListener((status) => states.push(status))
  const played = play(opened, '_.drawLine;0%2C0^K\\50%2C50^K;')
  // The click has to wait for this status, because the listeners that end a pause exist only while
  // the script is paused.
  await vi.waitFor(() => expect(states.at(-1)).toBe('Paused'))
  editor.click(20, 0)
  await played
  expect(linesOf(editor).slice(1)).toEqual([
    [0, 0, 20, 0],
    [20, 0, 50, 50],
  ])
  expect(states).toEqual(['Started', 'Paused', 'Started', 'Stoped'])
})

test.each([
  { of: 'a command that is not there', script: '_.format;', message: 'tips.macro.unknown format' },
  {
    of: 'a function that nobody registered',
    script: '^F%7B%22name%22%3A%22eval%22%7D;',
    message: 'tips.macro.unknown eval',
  },
  { of: 'something else', script: '_.%7B', message: 'tips.macro.unreadable' },
  { of: 'an end that was lost', script: '_.drawLine;0%2C0^K50%2C', message: 'tips.macro.unreadable' },
  { of: 'nothing in it', script: '', message: 'tips.macro.unreadable' },
  { of: 'other words', script: 'Dear all;', message: 'tips.macro.unknown Dear all' },
])('a script with $of ends with a message', async ({ script, message }) => {
  const editor = await play(open(), script)
  // No command may be left running either. The script that breaks off after `50,` is refused on
  // loading, before its drawLine starts.
  expect([told, editor.activeCmd]).toEqual([[message], undefined])
})

test('one shared service at a time; its waiting script goes on even when the callback fails', async () => {
  const { editor } = open()
  const shared = MacroService.getInstance(editor as any, { single: true })
  expect(MacroService.getInstance(editor as any, { single: true })).toBe(shared)
  await shared.load('\\')
  // Not awaited, since it can't end before the pause does. Everything up to the pause runs within
  // this call, so the next lines already find the script waiting.
  const played = shared.start()
  const fail = () => MacroService.resumePausedMacroScript(() => expect.fail('callback'))
  expect(fail).toThrow('callback')
  await played
  // Nothing waits any more, so the callback is not even called.
  expect(fail).not.toThrow()
  expect(MacroService.getInstance(editor as any, { single: true, type: 'lt' })).not.toBe(shared)
})
