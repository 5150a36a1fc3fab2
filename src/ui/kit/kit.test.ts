/*
 * Checks rules that dialogs, floating panels, name signs, the loading cover and scrolled tables
 * keep, without rendering a component. Boxes, buttons and signs are tried as tables of input and
 * result. Dialogs run through a real `DialogManager` whose loaders answer `null`, and their calls
 * are compared as recorded lists, so that a missing or second one fails. Plain objects play the
 * document and the table.
 */
import { describe, expect, test, vi } from 'vitest'
import { memoryTextStorage } from '#common/page/storage.ts'
import { getAbbrName, getBorderWidth } from './fields/avatarRules.ts'
import { BoundDialog } from './dialogs/bindDialog.ts'
import { DialogManager } from './dialogs/dialogs.ts'
import { convertModalFooter } from './dialogs/footer.ts'
import { resizedBox, saveBox, startBox } from './dialogs/panelBox.ts'
import { tableNormalScroll, vTableScroll } from '../../forPlugins/ui/tableScroll.ts'
import { withLoading } from './state/withLoading.ts'

describe('the buttons of a dialog', () => {
  const handle = () => undefined
  // A missing footer gives three buttons, `false` gives none. Repeated plain modes merge, but
  // entries of `buttons` stay apart even with the same mode. `constructor` is a name that plain
  // objects inherit, so a bare lookup by key would find something.
  test.each([
    { of: 'nothing', footer: undefined, modes: ['apply', 'cancel', 'confirm'] },
    { of: 'false', footer: false as const, modes: [] },
    { of: 'a repeated mode', footer: ['confirm', 'confirm', 'cancel'], modes: ['confirm', 'cancel'] },
    { of: 'an unknown mode', footer: ['constructor'], modes: [] },
    {
      of: 'buttons with handlers of their own',
      footer: {
        buttons: [
          { mode: 'apply', handle },
          { mode: 'apply', handle },
        ],
      },
      modes: ['apply', 'apply'],
    },
    { of: 'a mode of its own with a label', footer: [{ mode: 'later', intlId: 'x' }], modes: ['later'] },
  ])('from $of', ({ footer, modes }) => {
    expect(convertModalFooter(footer).map((button) => button.mode)).toEqual(modes)
  })
})

describe('a floating panel', () => {
  const page = { width: 1000, height: 800 }
  const both = { key: 'panel', position: true, size: true }
  // The second box is pulled in to x = 1000 - 300 = 700. In the third, `save` names no size, so
  // the stored width of 300 gives way to the 120 asked for. Text that isn't JSON counts as nothing
  // stored, which leaves x at `left` and y at 0.
  test.each([
    { stored: { x: -20, y: 50, w: 300, h: 200 }, save: both, expected: { x: 0, y: 50, w: 300, h: 200 } },
    { stored: { x: 900, y: 700, w: 300, h: 200 }, save: both, expected: { x: 700, y: 570, w: 300, h: 200 } },
    { stored: { x: 10, y: 10, w: 300 }, save: { key: 'panel' }, expected: { x: 10, y: 10, w: 120, h: undefined } },
    { stored: 'no record', save: both, expected: { x: 5, y: 0, w: 120, h: undefined } },
  ])('starts where it was left, inside the page: $stored', ({ stored, save, expected }) => {
    const storage = memoryTextStorage()
    storage.setItem('panel', typeof stored === 'string' ? stored : JSON.stringify(stored))
    expect(startBox({ left: 5, width: 120 }, page, save, storage)).toEqual(expected)
  })

  // Unmoved, the panel begins 12 right of the canvas's left edge and 12 below its top: 200 + 12 =
  // 212, 88 + 12 = 100. A stored place wins, even one left of the canvas.
  test.each([
    { bar: 'narrow', canvas: { left: 36, top: 88 }, x: 48, y: 100 },
    { bar: 'wide', canvas: { left: 200, top: 88 }, x: 212, y: 100 },
    { bar: 'wide, once it was moved,', canvas: { left: 200, top: 88 }, stored: { x: 30, y: 50 }, x: 30, y: 50 },
  ])('beside a $bar bar it covers no tools', ({ canvas, stored, x, y }) => {
    const storage = memoryTextStorage()
    if (stored) storage.setItem('panel', JSON.stringify(stored))
    expect(startBox({ left: 48, top: 60, width: 264 }, { ...page, canvas }, both, storage)).toMatchObject({ x, y })
  })

  test('keeps only what it was told to keep', () => {
    const storage = memoryTextStorage()
    saveBox({ x: 1, y: 2, w: 3, h: 4 }, { key: 'panel', position: true }, storage)
    expect(JSON.parse(storage.getItem('panel') as string)).toEqual({ x: 1, y: 2 })
  })
})

// Pulled 30 right and 40 down. From `w` the right edge stays at 130 + 170 = 300, from `n` the
// bottom at 140 + 160 = 300.
test.each([
  { edges: 's e', expected: { x: 100, y: 100, w: 230, h: 240 } },
  { edges: 'w', expected: { x: 130, y: 100, w: 170, h: 200 } },
  { edges: 'n', expected: { x: 100, y: 140, w: 200, h: 160 } },
])('a panel pulled at "$edges" keeps its other edges', ({ edges, expected }) => {
  expect(resizedBox({ x: 100, y: 100, w: 200, h: 200 }, edges, 30, 40)).toEqual(expected)
})

// Two places hold four narrow letters or two Chinese signs, and Chinese names are read from the
// end. A single place takes the first sign instead, hence 欧 and not 明.
test.each([
  ['Anna Weber', 2, 'Anna'],
  ['Li', 2, 'Li'],
  ['欧阳明', 2, '阳明'],
  ['欧阳明', 1, '欧'],
  ['李a', 2, '李a'],
])('the sign for %s in %i places is %s', (name, max, expected) => {
  expect(getAbbrName(name, max)).toBe(expected)
})

test('the border of a sign grows with it', () => {
  expect([getBorderWidth(true, 39), getBorderWidth(true, 40), getBorderWidth(-3, 50), getBorderWidth(5, 50)]).toEqual([
    1, 2, 0, 5,
  ])
})

test('a dialog tells its opener what happens, once', () => {
  const dialogs = new DialogManager([['units', async () => ({ default: null })]])
  const callback = vi.fn()
  const onConfirm = vi.fn()
  dialogs.showDialog('units', { onConfirm }, callback)
  const [dialog] = dialogs.open
  dialog.emit('confirm', 3)
  dialog.close('done')
  dialog.close('again')
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(3)
  expect(callback.mock.calls).toEqual([
    ['confirm', 3],
    ['closed', 'done'],
  ])
  expect(dialogs.open).toEqual([])
  // An unknown key answers `closed` at once, so the opener isn't left waiting.
  dialogs.showDialog('nobody knows this', {}, callback)
  expect(callback).toHaveBeenLastCalledWith('closed')
})

test('without a key the topmost dialog closes, and panels stay', () => {
  const load = async () => ({ default: null })
  const dialogs = new DialogManager(['a', 'b', 'c'].map((key) => [key, load]))
  dialogs.showDialog('a')
  dialogs.showPanel('c')
  dialogs.showDlg('b')
  dialogs.closeDialog()
  expect(dialogs.open.map(({ key }) => key)).toEqual(['a', 'c'])
  dialogs.closePanel()
  dialogs.closeDlg('nobody')
  expect(dialogs.open.map(({ key }) => key)).toEqual(['a'])
})

describe('the dialog of a command', () => {
  const open = () => {
    const dialogs = new DialogManager([['layers', async () => ({ default: null })]])
    const bound = new BoundDialog(dialogs, 'layers', ({ drawing }) => ({ of: drawing }))
    const answers: unknown[][] = []
    // Only `drawing` goes into the inputs of the dialog; each answer is kept with its arguments in
    // order.
    bound.showModal({ view: 0, drawing: 'plan', editor: 0 }, (...answer) => answers.push(answer))
    return { dialogs, bound, answers, dialog: dialogs.open[0] }
  }

  test('changes are told at once, and its end a single time', () => {
    const { answers, dialog, dialogs } = open()
    expect(dialog.inputs.of).toBe('plan')
    dialog.emit('showed')
    dialog.emit('reset')
    dialog.emit('change', 1)
    // Held back until the dialog closes: only then is 2 answered, with the reason `confirm`.
    dialog.emit('confirm', 2)
    expect(answers).toEqual([[1, 'apply']])
    dialog.close('confirm')
    expect(answers.slice(1)).toEqual([[2, 'confirm']])
    expect(dialogs.open).toEqual([])
  })

  test('it goes with the command without a word, and is told what is new', () => {
    const { answers, dialog, dialogs, bound } = open()
    const update = vi.fn()
    dialog.inputs.handle.update = update
    // Shown again while open, the same dialog stays and hears of its new inputs through `update`.
    // `answers` belongs to the first callback, not to this one.
    bound.showModal({ view: 0, drawing: 'other', editor: 0 }, () => {})
    expect([dialogs.open.length, update.mock.lastCall?.[0].of]).toEqual([1, 'other'])
    bound.onCleanup()
    expect([dialogs.open, answers]).toEqual([[], []])
  })
})

test('the cover over the page goes when the work fails, too', async () => {
  const elements: object[] = []
  // `remove` takes the last entry, whichever element is removed; that suffices because only the
  // cover reaches `body`.
  const element = () => ({ append() {}, setAttribute() {}, remove: () => elements.pop() })
  const page = { createElement: element, body: { append: (cover: object) => elements.push(cover) } }
  const work = withLoading(() => Promise.reject(new Error('no room')), undefined, page as unknown as Document)
  // `withLoading` appends the cover before it first waits, so it is there as soon as the call
  // returns.
  expect(elements).toHaveLength(1)
  await expect(work).rejects.toThrow('no room')
  expect(elements).toEqual([])
})

test('a table tells when it is scrolled, and when its last rows are close', () => {
  const rows = Object.assign(new EventTarget(), { scrollHeight: 1000, clientHeight: 200, scrollTop: 0 })
  const table = { querySelector: () => rows as unknown as Element }
  const [moved, nearEnd] = [vi.fn(), vi.fn()]
  const ends = [tableNormalScroll(table, moved), vTableScroll(table, nearEnd)]
  const scrollTo = (scrollTop: number) => {
    rows.scrollTop = scrollTop
    rows.dispatchEvent(new Event('scroll'))
    return [moved, nearEnd].map((heard) => heard.mock.calls.length)
  }
  // At 779 there are 1000 - 200 - 779 = 21 pixels left below, at 780 just 20, where `nearEnd`
  // begins to be told.
  expect(scrollTo(779)).toEqual([1, 0])
  expect(scrollTo(780)).toEqual([2, 1])
  for (const end of ends) end?.()
  // At 800 both would be told, had their listeners not been ended.
  expect(scrollTo(800)).toEqual([2, 1])
  expect(vTableScroll({ querySelector: () => null }, nearEnd)).toBeUndefined()
})
