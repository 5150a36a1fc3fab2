/*
 * Runs devices, wires and detectors in a fake editor and checks where they stand after real
 * transactions. Before each test a new editor gets four symbols to draw with. Tests change the
 * drawing mostly through step, which fills one transaction and commits it, and read it back
 * through placed and spans. Expected numbers follow from the scale of 500: a lamp of radius 0.5
 * reaches 250 from its middle, a box of radius 1 reaches 500, and wires end there.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import stretch from '#commands/modify/stretch/feature.ts'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import type { DbDevice } from '#database/entities/device/device.ts'
import device from '#database/entities/device/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { createWires } from '../wires/createWires.ts'
import wires from '../wires/feature.ts'
import type { DbPlaneWiring } from '../wires/planeWiring.ts'
import { createDevices, type DeviceValues } from './deviceRecord.ts'
import devices from './feature.ts'
import { replaceDevices } from './replacing.ts'

const symbolId = (letter: string) => `s:1:${letter.repeat(32)}`
const [LAMP, BOX, SET, OTHER] = ['a', 'b', 'c', 'd'].map(symbolId)

const at = (x: number, y: number): Point => ({ x, y })
const sides = (reach: number) => [at(reach, 0), at(0, reach), at(-reach, 0), at(0, -reach)]
/**
 * Adding 0 turns -0 into 0: Math.round(-0.2) is -0, which toEqual tells apart from 0.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

let editor: FakeEditor
beforeEach(() => {
  const shapes = [core, annotation, block, circle, device, line, polyline, symbol, text, viewport]
  const features = [...shapes, wires, devices, stretch]
  editor = new FakeEditor(features, { systemVariable: { drawingRatio: 100 } })
  const circleOf = (radius: number) => [{ typeName: 'circle', cx: 0, cy: 0, radius }]
  // In units of the symbol: at scale 500 it stands 1000 from the middle and is 1500 high.
  const number = { name: 'No', format: 'AL', position: at(0, 2), fontSize: 3, direction: 0 }
  const { drawing } = editor
  drawing.addSymbol(LAMP, { id: LAMP, type: '灯具', ports: sides(0.5), nestedEntities: circleOf(0.5) })
  // The second text is invisible, so a device made of this symbol must get one annotation, not
  // two.
  drawing.addSymbol(BOX, {
    ...{ id: BOX, type: '箱柜', description: 'Box', ports: sides(1), nestedEntities: circleOf(1) },
    annos: [number, { ...number, name: 'hidden', isVisible: false }],
  })
  // Its text has the same name as that of the box but another format. Words are carried over by
  // name, so this pair shows which of them stay.
  drawing.addSymbol(OTHER, { id: OTHER, nestedEntities: circleOf(1), annos: [{ ...number, format: 'AP' }] })
  const part = (x: number) => ({ typeName: 'blockReference', symbolId: LAMP, position: at(x, 0), sx: 1, sy: 1 })
  // Nothing but references to a known symbol, so createDevices takes it apart into three lamps.
  // One shape of its own among them would keep it whole.
  drawing.addSymbol(SET, { id: SET, nestedEntities: [part(-1), part(0), part(1)] })
})

async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  // The work has to be done synchronously, as the commit doesn't wait for a promise from it.
  fill(transaction)
  await transaction.commit('step')
}
/**
 * All values go into one step. What a test leaves out makes it a lamp at the origin.
 */
const place = (...values: Partial<DeviceValues>[]) =>
  step((transaction) => {
    const usual = { symbolId: LAMP, position: at(0, 0), scale: 500 }
    createDevices(
      values.map((one) => ({ ...usual, ...one })),
      transaction,
    )
  })
const placed = () => editor.drawing.getModelsByTypeName('device') as DbDevice[]
/**
 * Each wire as start x, start y, end x, end y, sorted by start x, so that a test needn't know in
 * which order wires were made.
 */
const spans = () =>
  (editor.drawing.getModelsByTypeName('planeWiring') as DbPlaneWiring[])
    .map(({ pieces }) => [...round(pieces[0].startPoint), ...round(pieces[pieces.length - 1].endPoint)])
    .sort((a, b) => a[0] - b[0])

test('a turned set of symbols becomes a device each, in their places; texts stand where the symbol has them', async () => {
  await place({ symbolId: SET, position: at(1000, 0), rotate: 90 }, { symbolId: BOX, rotate: 90 })
  const [first, , last, box] = placed()
  // The outer parts are at -1 and 1 on the x axis. Times 500 and turned by 90 degrees, they lie
  // 500 below and above (1000, 0).
  expect([round(first.attrs.position), round(last.attrs.position)]).toEqual([
    [1000, -500],
    [1000, 500],
  ])
  expect(last.attrs).toMatchObject({ symbolId: LAMP, rotate: 90, sx: 500, customedProps: { deviceType: '灯具' } })
  const [label, ...others] = box.annotations()
  expect(others).toEqual([])
  // (0, 2) times 500 is (0, 1000), which a quarter turn brings to (-1000, 0).
  expect([round(label.attrs.position), label.attrs.fontSize, label.attrs.direction]).toEqual([[-1000, 0], 1500, 90])
  // Nobody has written "AL".
  await step((transaction) => replaceDevices([box], OTHER, transaction))
  // Had "AL" counted as written it would have stayed, since both texts are called "No".
  expect(box.annotations().map(({ attrs }) => attrs.format)).toEqual(['AP'])
})

test('a stretch leaves a wire at the lamp that stays, though its window has caught the end there', async () => {
  await place({}, { position: at(3000, 0) })
  await step((transaction) => void createWires([{ path: [at(0, 0), at(3000, 0)] }], transaction))
  await editor.triggerCmd('stretch')
  // All that lies to the right of the middle of the first one.
  editor.click(4000, 1000)
  // The window spans x from 100 to 4000: it holds the start of the wire at 250, but not the middle
  // of the first lamp at 0.
  editor.click(100, -1000)
  editor.key('Enter')
  editor.type('0,0')
  editor.type('@600,0')
  await editor.settled()
  // The second lamp moves by 600 to 3600, so the wire ends at 3600 - 250 = 3350, while its start
  // stays at 250.
  expect([placed().map(({ attrs }) => round(attrs.position)), spans()]).toEqual([
    [
      [0, 0],
      [3600, 0],
    ],
    [[250, 0, 3350, 0]],
  ])
})

test('another symbol keeps place, direction and what was written; wires meet it at its edge, as bent as before', async () => {
  await place({ symbolId: BOX, rotate: 90 }, { position: at(3000, 0) }, { position: at(0, 4000) })
  const [box] = placed()
  await step((transaction) => {
    const bent = { type: 'arc' as const, startPoint: at(0, 0), endPoint: at(0, 4000), radius: 2000 }
    const look = { isLargeArc: false, isSweep: true, startWidth: 0, endWidth: 0 }
    // Both paths run from middle to middle; the spans expected below show them cut back to the
    // edges.
    createWires([{ path: [at(0, 0), at(3000, 0)] }, { path: [{ ...bent, ...look }] }], transaction)
    // Differs from the "AL" of the symbol, so it counts as written and must outlive the next
    // replacement.
    box.annotations()[0].replaceAttrs({ ...box.annotations()[0].attrs, format: 'AL3' })
    transaction.updateEntity(box)
  })
  expect(spans()).toEqual([
    [0, 500, 0, 3750],
    [500, 0, 2750, 0],
  ])
  // Chord over radius tells how strongly an arc is bent, whatever its size. The arc is the second
  // wire made, hence index 1 in the drawing, though spans sorts it first.
  const bendOf = () => {
    const { pieces } = (editor.drawing.getModelsByTypeName('planeWiring') as DbPlaneWiring[])[1]
    const [piece] = pieces
    return piece.type === 'arc' && distance(piece.startPoint, piece.endPoint) / piece.radius
  }
  const bend = bendOf()

  await step((transaction) => replaceDevices([box], OTHER, transaction))
  expect(box.annotations().map(({ attrs }) => attrs.format)).toEqual(['AL3'])
  // The lamp has no texts and is half as large as the box, so "AL3" goes and the wires start at
  // 250 instead of 500.
  await step((transaction) => replaceDevices([box], LAMP, transaction))
  expect(box.annotations()).toEqual([])
  expect(box.attrs).toMatchObject({ symbolId: LAMP, rotate: 90, customedProps: { deviceType: '灯具' } })
  expect(spans()).toEqual([
    [0, 250, 0, 3750],
    [250, 0, 2750, 0],
  ])
  // The chord has grown from 3250 to 3500, so the radius must have grown by the same factor. With
  // the former radius the ratio would be about 8 percent higher.
  expect(bendOf()).toBeCloseTo(Number(bend))
  // One undo for each replacement: back to OTHER, then to the box with its written text and its
  // wires at 500.
  for (const _ of [1, 2]) await editor.undo()
  expect(box.annotations().map(({ attrs }) => attrs.format)).toEqual(['AL3'])
  expect(spans()[1]).toEqual([500, 0, 2750, 0])
})

test('a wire ends at a device that is put onto it', async () => {
  await step((transaction) => void createWires([{ path: [at(0, 0), at(4000, 0)] }], transaction))
  await place({ position: at(1000, 0) }, { position: at(4000, 0) })
  // The lamp at 1000 cuts the wire in two and takes 250 off either side; the one at 4000 only
  // shortens the second part.
  expect(spans()).toEqual([
    [0, 0, 750, 0],
    [1250, 0, 3750, 0],
  ])
})

test('a detector is one after a reload, too', async () => {
  await place({ typeName: 'sensation', customedProps: { sensationR: 6.7, type: 1, preview: true } })
  const [{ attrs }] = editor.drawing.getModelsByTypeName('sensation') as DbDevice[]
  // DbSensation puts customType into its attributes itself, and the radius given here wins over
  // its usual 5.8.
  expect(attrs).toMatchObject({ customType: 'sensation', customedProps: { sensationR: 6.7, type: 1 } })
  expect(placed()).toEqual([])
})
