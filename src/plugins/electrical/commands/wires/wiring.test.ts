/*
 * Drives the wiring commands through a fake editor with clicks, typed words and Enter, and checks
 * the planeWiring objects that end up in the drawing. A fresh editor and cleared stored texts come
 * before each test, so a layer or number goes over from one command to the next only within a
 * test. Most checks compare wires as short rounded strings of their first piece. The stepping of
 * loop numbers is checked directly, without an editor.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import wires from '../../objects/wires/feature.ts'
import { stepLoopNumber } from '../../objects/wires/loopNumbers.ts'
import type { DbPlaneWiring } from '../../objects/wires/planeWiring.ts'
import command from './feature.ts'

let editor: FakeEditor
beforeEach(() => {
  // These texts are kept outside the editor, so a new editor alone would still begin with the
  // layer and panel values of the test before.
  for (const key of ['lastPlaneWiring', 'currentWireLayerName']) localTexts.removeItem(key)
  editor = new FakeEditor([core, arc, block, line, polyline, wires, command])
})

/** A word that needs no Enter. */
const press = (key: string) => editor.inputViewController.type(key)
const stored = () => editor.drawing.getModelsByTypeName('planeWiring') as DbPlaneWiring[]
const spans = () =>
  stored().map(({ pieces: [{ type, startPoint, endPoint }] }) =>
    [type, ...[startPoint, endPoint].flatMap(({ x, y }) => [Math.round(x), Math.round(y)])].join(' '),
  )

test('straight and round wires in a chain, each a step; U takes back the last and what is open', async () => {
  await editor.triggerCmd('planeWiring')
  editor.click(100, 100)
  editor.click(300, 100)
  press('a')
  editor.click(500, 100)
  // The end (500, 100) came first and this is the point on the way. It lies 100 above the middle
  // of a chord that is 200 long, which makes a half circle with radius 100.
  editor.click(400, 200)
  editor.click(700, 100)
  const first = ['line 100 100 300 100', 'arc 300 100 500 100']
  expect(spans()).toEqual(first)
  expect(stored()[1].pieces[0]).toMatchObject({ radius: 100, isSweep: true })
  // An arc without its third point is dropped.
  press('l')
  editor.click(500, 400)
  expect(spans()).toEqual([...first, 'line 500 100 500 400'])
  press('u')
  // Undo works asynchronously, so the drawing has to be polled before the next key is pressed.
  await vi.waitFor(() => expect(spans()).toEqual(first))
  press('u')
  await vi.waitFor(() => expect(spans()).toEqual(first.slice(0, 1)))
  // The start went back together with the arc, so this wire begins at (300, 100) and not at (500,
  // 100).
  editor.click(300, 500)
  expect(spans()[1]).toBe('line 300 100 300 500')
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
})

test('keys choose layer, crossings and ends between two clicks; the layer is there in the next run', async () => {
  await editor.triggerCmd('planeWiring')
  editor.click(100, 100)
  // Two layers on and one back is one layer on; the position goes from 0 to 1 and the connection
  // from 1 to 0.
  for (const key of ['w', 'w', 's', 'd', 'f']) press(key)
  editor.click(300, 100)
  const [{ layer, customedProps }] = stored()
  expect(layer?.name).toBe('WIRE-应急照明')
  expect(customedProps).toMatchObject({ loopNumber: 'WLE1', wiringPosition: 1, connectionType: 0 })
  press('s')
  press('s')
  editor.cancelCmd()
  await editor.triggerCmd('arbitraryWiring')
  expect(editor.activeCmd.jig.params).toMatchObject({ wireLayer: 'WIRE-其他', wiringCategory: '1', loopNumber: '' })
})

test('a net is stored with Enter in one step, along curves as well; a click beside them goes on', async () => {
  editor.store('line', 1, { x1: 100, y1: 700, x2: 900, y2: 700 })
  await editor.triggerCmd('arbitraryWiring')
  editor.click(100, 100)
  editor.click(300, 100)
  press('c')
  // Nothing lies at (500, 500), so this click picks no curve and the choice stays open for the
  // next one, which hits the line at y = 700.
  editor.click(500, 500)
  editor.click(500, 700)
  // From a place that is measured from another one.
  press('r')
  // This point is just the base to measure from. The wires begin at (600, 100), and none of them
  // touches (500, 100).
  editor.click(500, 100)
  editor.click(600, 100)
  editor.click(600, 900)
  editor.click(900, 900)
  press('u')
  expect(stored()).toHaveLength(0)
  editor.key('Enter')
  // Sorted, because the order in which the net is stored does not matter here. The wire to (900,
  // 900) is missing since U took it back.
  expect(spans().sort()).toEqual(['line 100 100 300 100', 'line 100 700 900 700', 'line 600 100 600 900'])
  await editor.settled()
  expect(editor.batches).toEqual(['ArbitraryWiringCmd'])
})

test('a wire on another layer has its label, until it gets one of its own', async () => {
  await editor.triggerCmd('planeWiring')
  editor.click(100, 100)
  editor.click(300, 100)
  editor.cancelCmd()
  const [wire] = stored()
  await editor.triggerCmd('updatePlaneWiring', { entity: wire })
  const change = (changes: object) => {
    editor.activeCmd.onEnd({ original: wire, changes })
    const { annotation, loopNumber } = wire.customedProps
    return [wire.layer?.name, annotation, loopNumber]
  }
  expect(change({ wireLayer: 'WIRE-动力', loopNumber: 'WP3' })).toEqual(['WIRE-动力', 'YJV-5x6-SC32-FC', 'WP3'])
  expect(change({ spec: '5x10', wireMaterialKind: '2' })).toEqual(['WIRE-动力', 'ZR-YJV-5x10-SC32-FC', 'WP3'])
  // Spec and material now belong to the wire itself, so another layer no longer changes the label.
  expect(change({ wireLayer: 'WIRE-照明' })).toEqual(['WIRE-照明', 'ZR-YJV-5x10-SC32-FC', 'WP3'])
})

// The last digit goes round from 9 to 1 and a single letter round the alphabet in its own case. A
// number with two digits, a Chinese numeral and an empty text come back unchanged.
test.each([
  ['WL9', 1, 'WL1'],
  ['WL1', -1, 'WL9'],
  ['Z', 1, 'A'],
  ['a', -1, 'z'],
  ['WL10', 1, 'WL10'],
  ['一', 1, '一'],
  ['', 1, ''],
] as const)('the loop number after "%s", by %i, is "%s"', (text, step, next) => {
  expect(stepLoopNumber(text, step)).toBe(next)
})

test.each([
  // Once round the corner, then 50 to the inside.
  { cmd: 'flashover', ends: ['side', '50'], path: '100 150 450 150, 450 150 450 500', layer: 'WIRE-接闪' },
  { cmd: 'flashover', ends: ['side', '-5'], path: '100 100 500 100, 500 100 500 500', layer: 'WIRE-接闪' },
  { cmd: 'flashover', ends: [], path: '100 100 500 100, 500 100 500 500', layer: 'WIRE-接闪' },
  { cmd: 'groundWire', ends: undefined, path: '100 100 500 100, 500 100 500 500', layer: 'WIRE-接地' },
])('$cmd: a path becomes one wire on $layer, also beside itself', async ({ cmd, ends, path, layer }) => {
  await editor.triggerCmd(cmd)
  for (const [x, y] of [
    [100, 100],
    [500, 100],
    [500, 500],
  ])
    editor.click(x, y)
  editor.key('Enter')
  const [side, distance] = ends ?? []
  // The click at (300, 300) chooses the inside. With 50, the run at y = 100 moves to 150 and the
  // one at x = 500 to 450, so the corner lands on (450, 150).
  if (side) editor.click(300, 300)
  if (distance) editor.type(distance as string)
  else if (ends) editor.key('Enter')
  const [wire] = stored()
  // Takes in every piece, because here the corner has to lie within one wire.
  const shown = wire.pieces.map(({ startPoint: a, endPoint: b }) => [a.x, a.y, b.x, b.y].map(Math.round).join(' '))
  expect([shown.join(', '), wire.layer?.name, wire.customedProps.wiringName]).toEqual([path, layer, cmd])
  expect([stored().length, editor.activeCmd]).toEqual([1, undefined])
})
