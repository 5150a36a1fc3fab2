/*
 * Checks library symbols through a test drawing: what a symbol brings with it, how references and
 * devices that show it answer to grips, and how a dynamic symbol finds blocks of the drawing. Each
 * test starts from a fresh drawing and registers the same square under one id. The expected
 * numbers therefore follow from the scale and position given to that square.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import annotation from '../annotation/feature.ts'
import block from '../block/feature.ts'
import type { DbExtract } from '../block/definition.ts'
import type { DbBlockReference } from '../block/reference.ts'
import type { DbDevice } from '../device/device.ts'
import device from '../device/feature.ts'
import line from '../line/feature.ts'
import text from '../text/feature.ts'
import viewport from '../viewport/feature.ts'
import symbol from './feature.ts'
import type { DbSymbol } from './symbol.ts'

const ID = `s:1:${'a'.repeat(32)}`
/**
 * Rounds to six decimals. Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
 */
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1e6) / 1e6 + 0)
let drawing: DbDrawing

beforeEach(() => {
  drawing = testDrawing([core, text, line, annotation, block, symbol, device, viewport])
})

/**
 * The layer goes by its name; only the first test supplies one called Wires.
 */
const side = (x1: number, y1: number, x2: number, y2: number) => ({
  typeName: 'line',
  x1,
  y1,
  x2,
  y2,
  layerId: 'Wires',
})
/** A square from (-1, -1) to (1, 1). */
const square = [side(-1, -1, 1, -1), side(1, -1, 1, 1), side(1, 1, -1, 1), side(-1, 1, -1, -1)]
/**
 * The given fields come last, so a test can also replace the square.
 */
const add = (record: object = {}) => drawing.addSymbol(ID, { id: ID, nestedEntities: square, ...record }) as DbSymbol

test('a symbol brings its layers and styles; of two with one name the first style and the last layer count', () => {
  const made = add({
    layers: [
      { name: 'Wires', color: '1' },
      { name: 'Wires', color: '3' },
    ],
    textStyles: [
      { name: 'S', textSize: 2 },
      { name: 'S', textSize: 9 },
    ],
  })
  expect(made.entities()[0].color).toBe('3')
  expect(made.textStyles.map((style) => [style.id, style.attrs.textSize])).toEqual([['S', 2]])
  // The layers stay with the symbol and do not join those of the drawing.
  expect(drawing.layers).toEqual([])
  expect(drawing.getSymbol(ID)).toBe(made)
})

test('its corners scale a symbol, its centre turns it to the pointer', () => {
  add()
  const reference = drawing.createNormalEntity<DbBlockReference>('blockReference', { symbolId: ID, sx: 10, sy: 10 })
  expect(reference.getGripPoints().map(at)).toEqual([
    [0, 0],
    [-10, 10],
    [-10, -10],
    [10, -10],
    [10, 10],
  ])
  // The opposite corner (-10, 10) stays, so the width grows from 20 to 40: the scale becomes 20
  // and the centre (10, -10).
  reference.moveGripPointsAt(3, { x: 30, y: -30 })
  expect([reference.attrs.sx, at(reference.attrs.position)]).toEqual([20, [10, -10]])
  // Grip 0 only turns: the pointer lies right of the centre (10, -10), which is 0 degrees, and
  // then straight above it, which is 90.
  reference.moveGripPointsAt(0, { x: 11, y: -10 })
  expect(reference.attrs.rotate).toBe(0)
  reference.moveGripPointsAt(0, { x: 10, y: 90 })
  expect(reference.attrs.rotate).toBeCloseTo(90)
})

test('a dynamic symbol names the blocks of the drawing that were made from library symbols', () => {
  const own = drawing.createExtract<DbExtract>({ name: 'valve', customedProps: { relateSymbol: { id: 'lib:1' } } })
  drawing.addExtract(own)
  const reference = (extractId: string) => ({ typeName: 'blockReference', extractId })
  const inner = { id: 'in', customedProps: { ACAD_ENHANCEDBLOCK: [{ type: 'VisibilityParameter', name: 'V' }] } }
  const made = add({
    customedProps: { ACAD_ENHANCEDBLOCK_EXTRACT_ID: 'in' },
    extracts: [{ ...inner, nestedEntities: [reference('lib:1'), reference('lib:2')] }],
  })
  // The reference to lib:1 gets the id of the drawing's own block; lib:2 has no such block, so its
  // extractId is dropped.
  expect(made.getDynamicParameters()).toHaveLength(1)
  expect(made.getDynamicEntities().map(({ attrs }) => attrs.extractId)).toEqual([own.selId, undefined])
})

test('a device: wires meet its graphics, its texts are read and moved by themselves', () => {
  add({ description: 'Lamp' })
  const label = {
    typeName: 'annotation',
    name: 'tag',
    format: 'L1',
    direction: 0,
    position: { x: 0, y: 0 },
    fontSize: 3,
  }
  const lamp = drawing.createNormalEntity<DbDevice>('device', {
    symbolId: ID,
    position: { x: 100, y: 0 },
    sx: 10,
    sy: 10,
    nestedEntities: [label],
  })
  expect(lamp.attrs.customedProps).toEqual({ tag: '', name: 'Lamp', deviceType: '' })
  const [start, end] = [
    { x: 0, y: 1 },
    { x: 200, y: 1 },
  ]
  // At scale 10 around (100, 0) the square spans x from 90 to 110. With 1 the crossing nearer to
  // the start is returned, with 0 the one nearer to the end.
  expect(at(lamp.getMeetPoints(start, end, 1) as Point)).toEqual([90, 1])
  expect(at(lamp.getMeetPoints(start, end, 0) as Point)).toEqual([110, 1])
  expect(lamp.getMeetPoints({ x: 0, y: 90 }, { x: 1, y: 90 })).toBeUndefined()

  // Position and size are in units of the symbol: 2 and 0.5 become 20 and 5 at scale 10, and the
  // turn by 90 degrees puts the text above the centre.
  lamp.updateAnos([{ x: 2, y: 0, fontSize: 0.5 }])
  lamp.setProperty('rotate', 90)
  const [tag] = lamp.annotations()
  expect([at(tag.attrs.position), tag.attrs.fontSize]).toEqual([[100, 20], 5])
  // Grip 1 belongs to the text, so the device keeps its position.
  lamp.moveGripPointsAt(1, { x: 7, y: 7 })
  lamp.setProperty('tag', 'L2')
  expect(tag.attrs).toMatchObject({ position: { x: 7, y: 7 }, format: 'L2' })
  expect(lamp.attrs.position).toEqual({ x: 100, y: 0 })
})
