/*
 * Plays the device commands through a FakeEditor, with clicks, keys and parameter changes, and
 * reads back where devices stand and how many wires lead between them. The tests share `editor`,
 * which is built anew before each of them with LAMP as the one symbol added to its drawing. A test
 * that needs SOCKET or DETECTOR brings it by itself, either with addSymbol or by answering the
 * replaced `apiServiceShape.service`. Such a service belongs to the module and not to the editor,
 * so the tests that replace it put the former one back at their end.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import { setNotifier } from '#common/program/notify.ts'
import { apiServiceShape } from '#database/api/apiService.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import type { DbDevice } from '#database/entities/device/device.ts'
import device from '#database/entities/device/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { FolderNode } from '#database/library/symbolLibrary.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import devices from '../../objects/devices/feature.ts'
import wires from '../../objects/wires/feature.ts'
import command from './feature.ts'
import { reBuildTree } from './libraryTree.ts'

/**
 * Three ids of one form that differ in the repeated letter alone, so a comparison of `symbolId`
 * tells which symbol a device has.
 */
const [LAMP, SOCKET, DETECTOR] = ['a', 'b', 'c'].map((letter) => `s:1:${letter.repeat(32)}`)

let editor: FakeEditor
beforeEach(() => {
  // These texts lie outside the editor, so a new FakeEditor alone wouldn't clear them, and
  // parameters from one test could reach the next.
  for (const name of ['arbitraryArrange', 'rectArrange', 'arcUniformArrange']) localTexts.removeItem(`params.${name}`)
  editor = new FakeEditor([
    ...[core, annotation, arc, block, circle, device, line, polyline, symbol, viewport, devices, wires, command],
  ])
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.01 }]
  editor.drawing.addSymbol(LAMP, { id: LAMP, nestedEntities })
})

/**
 * `params` is spread last, so a test's own `symbolId` replaces LAMP.
 */
const start = (name: string, params: object = {}) => editor.triggerCmd(name, { params: { symbolId: LAMP, ...params } })
const press = (key: string) => editor.inputViewController.type(key)
/**
 * Positions become texts such as '100 100', rounded so that tiny errors of arithmetic don't count.
 * Detectors are stored as 'sensation' and don't appear here.
 */
const places = () =>
  (editor.drawing.getModelsByTypeName('device') as DbDevice[]).map(({ attrs: { position } }) =>
    [position.x, position.y].map(Math.round).join(' '),
  )
const wireCount = () => editor.drawing.getModelsByTypeName('planeWiring').length

test('devices one by one, turned and sized by keys; a wire leads from the one before that still stands', async () => {
  await start('arbitraryArrange')
  editor.click(100, 100)
  // Together the four keys leave the second device a fiftieth larger than the first, so a scale of
  // 500 would become 510, and turned to 90.
  for (const key of ['a', 'e', 'e', 'd']) press(key)
  editor.click(300, 100)
  expect(places()).toEqual(['100 100', '300 100'])
  const [first, second] = editor.drawing.getModelsByTypeName('device') as DbDevice[]
  expect(second.attrs.sx - first.attrs.sx).toBeCloseTo(first.attrs.sx / 50)
  expect(second.attrs.rotate).toBe(90)
  expect(wireCount()).toBe(1)
  await editor.undo()
  await vi.waitFor(() => expect(places()).toEqual(['100 100']))
  // The undo took the device at 300 100 and its wire. The next device gets no wire at all, not
  // even one from 100 100, since the device placed just before it is gone.
  editor.click(300, 300)
  expect([places(), wireCount()]).toEqual([['100 100', '300 300'], 0])
})

test.each([false, true])(
  'a click before the symbol has come counts when it is there; Esc behind it: %s',
  async (isLeft) => {
    const before = apiServiceShape.service
    let send = (_: object[]) => {}
    // The promise stays open until the test calls `send`, so the test decides at which moment the
    // symbol arrives.
    const getSymbolByIds = () => new Promise<object[]>((resolve) => (send = resolve))
    apiServiceShape.service = { getSymbolByIds } as never
    await start('arbitraryArrange', { symbolId: SOCKET })
    const setHint = vi.spyOn(editor.activeCmd.jig, 'setHint')
    editor.click(700, 100)
    expect(setHint).toHaveBeenLastCalledWith('tips.symbolComing', 'info')
    editor.move(900, 100)
    // Escape comes while the click still waits for its symbol. The device at 700 100 is expected
    // all the same; just the later click at 900 100 places nothing then.
    if (isLeft) editor.key('Escape')
    send([{ id: SOCKET, nestedEntities: [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.01 }] }])
    // The answer passes through promises, so the device can't be expected in the same turn as
    // `send`.
    await vi.waitFor(() => expect(places()).toEqual(['700 100']))
    editor.click(900, 100)
    expect(places()).toEqual(isLeft ? ['700 100'] : ['700 100', '900 100'])
    apiServiceShape.service = before
  },
)

test.each([
  { comes: 'in time', expected: { places: ['700 100', '100 300'], told: [] } },
  { comes: 'late', expected: { places: ['100 300'], told: ['tips.symbolNotPlaced'] } },
])(
  'a command that is started behind such a click waits for a symbol that comes $comes',
  async ({ comes, expected }) => {
    // Only setTimeout is faked: promises go on by themselves, while the time limit for the symbol
    // passes when the test says so.
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    const told: string[] = []
    const restore = setNotifier({ tell: (id) => told.push(id), ask: async () => undefined })
    const before = apiServiceShape.service
    let send = (_: object[]) => {}
    apiServiceShape.service = { getSymbolByIds: () => new Promise((resolve) => (send = resolve)) } as never
    await start('arbitraryArrange', { symbolId: SOCKET })
    editor.click(700, 100)
    // Not awaited, because the new command waits for a symbol that is sent, or given up, only
    // further down. Awaiting it here could hold up the test for good.
    start('arbitraryArrange')
    editor.click(100, 300)
    expect(places()).toEqual([])
    // In the late case `send` is never called. Running the timers ends the wait: the first click
    // is lost with a message, and the second command still places its device at 100 300.
    if (comes === 'late') vi.runAllTimers()
    else send([{ id: SOCKET, nestedEntities: [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.01 }] }])
    vi.useRealTimers()
    await vi.waitFor(() => expect({ places: places(), told }).toEqual(expected))
    apiServiceShape.service = before
    restore()
  },
)

test('clicks from before the panel has taken the first symbol of its library all count', async () => {
  await start('arbitraryArrange', { symbolId: '' })
  editor.click(100, 100)
  editor.click(300, 100)
  editor.move(500, 100)
  expect(places()).toEqual([])
  // The waiting clicks are made good within this call, so the places are checked without any
  // waiting. The pointer's move to 500 100 adds no device.
  editor.activeCmd.jig.changeParams({ symbolId: LAMP })
  expect(places()).toEqual(['100 100', '300 100'])
})

test('two clicks fill a rectangle, a third one joins its rows; all of it is one step', async () => {
  await start('rectArrange', { rowNum: 2, colNum: 2, distanceToEdges: 0.5 })
  editor.click(100, 100)
  editor.click(500, 300)
  expect(places()).toEqual([])
  editor.click(450, 200)
  // The rectangle is 400 by 200. Two columns stand 200 apart and two rows 100 apart, and half a
  // step is left at the edges, which gives x 200 and 400, y 150 and 250.
  expect(places()).toEqual(['200 150', '400 150', '200 250', '400 250'])
  // One wire runs within each of the two rows, and the third joins the rows.
  expect(wireCount()).toBe(3)
  await editor.undo()
  await vi.waitFor(() => expect([places(), wireCount()]).toEqual([[], 0]))
})

test('hundreds of devices are shown little by little, each once, and go with the command', async () => {
  await start('rectArrange', { rowNum: 25, colNum: 20 })
  // Counts what the preview shows under 'devices', and gives 0 when no command is active or
  // nothing is shown yet.
  const shown = () => editor.activeCmd?.jig.previews.previewTagEntities.get('devices')?.length ?? 0
  editor.click(100, 100)
  editor.move(5000, 5000)
  // The third point moves none of them.
  editor.click(5000, 5000)
  editor.move(4000, 3000)
  await vi.waitFor(() => expect(shown()).toBe(500))
  // 25 rows of 20 make 500. The extra 20 ms give a leftover batch from the earlier pointer
  // position time to arrive, which would push the count above 500.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(shown()).toBe(500)
  editor.cancelCmd()
  expect(places()).toEqual([])
})

// A step of zero, a count of zero or no symbol leaves nothing that could be placed. The command
// has to say so instead of ending silently or placing something.
test.each([
  { name: 'rectArrange', params: { byDistance: true, colDis: 0 } },
  { name: 'rectArrange', params: { rowNum: 0 } },
  { name: 'arcUniformArrange', params: { arrangement: 2, interval: 0 } },
  { name: 'arcUniformArrange', params: { count: 0 } },
  { name: 'arbitraryArrange', params: { symbolId: '' } },
])('$name with $params is refused in words', async ({ name, params }) => {
  await start(name, params)
  // Spied on after the start, so the hint with which the command opens doesn't count as the
  // refusal.
  const setHint = vi.spyOn(editor.activeCmd.jig, 'setHint')
  for (const [x, y] of [
    [100, 100],
    [500, 100],
    [300, 200],
  ])
    editor.click(x, y)
  expect(setHint).toHaveBeenCalled()
  expect(places()).toEqual([])
})

test('selected devices get another symbol; without one the user is told so', async () => {
  await start('deviceReplace')
  editor.key('Enter')
  expect(editor.inputViewController.hint).toBe('archElectrical.replace.nothing')
  // Enter with nothing selected leaves the command running, so it has to be cancelled before the
  // next start.
  expect(editor.activeCmd).toBeDefined()
  editor.cancelCmd()
  editor.drawing.addSymbol(SOCKET, { id: SOCKET, nestedEntities: [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.1 }] })
  const place = (typeName: string, index: number, x: number) =>
    editor.store(typeName, index, { symbolId: LAMP, position: { x, y: 100 }, sx: 500, sy: 500, sz: 1 })
  const lamp = place('device', 1, 100)
  const line = editor.store('line', 2, { x1: 0, y1: 0, x2: 50, y2: 0 })
  const detector = place('sensation', 3, 200)
  editor.drawing.selectSet.addEntities([lamp, line, detector])
  await start('deviceReplace', { symbolId: SOCKET })
  editor.key('Enter')
  // SOCKET was added without a type, so it goes to the lamp alone: the detector keeps LAMP, and
  // the selected line doesn't disturb the command.
  expect([lamp, detector].map(({ attrs }) => attrs.symbolId)).toEqual([SOCKET, LAMP])
  expect(editor.activeCmd).toBeUndefined()
  const nestedEntities = [{ typeName: 'circle', cx: 0, cy: 0, radius: 0.1 }]
  // With the type '消防' the symbol suits detectors too, and both objects take it.
  editor.drawing.addSymbol(DETECTOR, { id: DETECTOR, type: '消防', nestedEntities })
  editor.drawing.selectSet.addEntities([lamp, detector])
  await start('deviceReplace', { symbolId: DETECTOR })
  editor.key('Enter')
  expect([lamp, detector].map(({ attrs }) => attrs.symbolId)).toEqual([DETECTOR, DETECTOR])
})

test('along an arc they stand evenly, and the command ends', async () => {
  await start('arcUniformArrange', { count: 3, distanceToEdges: 0 })
  for (const [x, y] of [
    [100, 200],
    [500, 200],
    [300, 400],
  ])
    editor.click(x, y)
  // The three points give a half circle around 300 200 with radius 200. Without distance to the
  // edges the outer devices stand on its ends and the middle one at its top.
  expect(places()).toEqual(['100 200', '300 400', '500 200'])
  expect([wireCount(), editor.activeCmd]).toEqual([2, undefined])
})

test('the folders of the library stand in two groups, then others and usual ones; strangers are left out', () => {
  // The order of the input differs on purpose: the groups follow their own lists, so '灯具' comes
  // before '开关'. '引线' is in none of them and drops out.
  const folders = ['常用', '消防', '其他', '开关', '引线', '灯具'].map((label) => ({ id: label, label }) as FolderNode)
  const tree = reBuildTree(folders).map(({ label, children }) => [label, ...(children ?? []).map((one) => one.label)])
  expect(tree).toEqual([['强电系统', '灯具', '开关'], ['弱电系统', '消防'], ['其他'], ['常用']])
})
