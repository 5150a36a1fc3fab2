/*
 * Checks how a number is matched with its column and lines, and how it is laid out when dragged.
 * beforeEach gives every test a new drawing, ids, layers and settings, which the small makers
 * below share through module variables. The drag tests go the whole way: find the lines of a text,
 * build the logic number, work out the layout, write it to the entities and report them to the
 * drawing. Each drag finds the lines anew, so a layout that can't be recognised afterwards shows
 * up as lost.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import mleader from '#database/entities/mleader/feature.ts'
import type { DbMLeader } from '#database/entities/mleader/mleader.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import text from '#database/entities/text/feature.ts'
import { getLayerId } from '#database/layers/layers.ts'
import type { Point } from '#geometry/base/types.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import {
  type ColumnNumberSettings,
  findTextAssociatedColumnAndLine,
  isDraggableColumnNumber,
  pathOf,
} from './findNumbers.ts'
import { LineTextLogicNumber, MLeaderLogicNumber } from './logicNumber.ts'

let editor: FakeEditor
let next: number
let settings: ColumnNumberSettings
let layerIds: Record<string, string | undefined>
beforeEach(() => {
  editor = new FakeEditor([core, hatch, line, mleader, multiText, polyline, rect, text])
  next = 100
  const transaction = new BatchRequestTransaction(editor.drawing)
  const layerOf = (name: string) => [name, getLayerId(editor.drawing, { name }, transaction)]
  // ELSE is in none of the layer lists of the settings, so whatever is drawn there stands for
  // something that has nothing to do with numbers.
  layerIds = Object.fromEntries(['COLUMN', 'TEXT', 'LEAD', 'ELSE'].map(layerOf))
  void transaction.commit('layers')
  settings = {
    ...{ numberLayers: ['TEXT'], leaderLayers: ['LEAD'], outlineLayers: ['COLUMN'] },
    ...{ leaderType: 'polyline', flipText: false },
  }
})

const p = (x: number, y: number): Point => ({ x, y })
const make = (typeName: string, layer: string, attrs: object) =>
  editor.store(typeName, next++, { ...attrs, layerId: layerIds[layer] })
const straight = ([x1, y1]: number[], [x2, y2]: number[], layer = 'LEAD') => make('line', layer, { x1, y1, x2, y2 })
const bent = (...points: number[][]) =>
  make(ObjectNameEnum.PolylinePlus, 'LEAD', { closed: false, dataArray: itemsThrough(points.map(([x, y]) => p(x, y))) })
const column = () => make(ObjectNameEnum.Rect, 'COLUMN', { x: 0, y: 600, width: 600, height: 600, angle: 0 })
/**
 * Two half circles of radius 300 around 300,300. The second goes back from the end of the first
 * and both turn the same way, which closes the circle.
 */
function round() {
  const half = (startPoint: Point, endPoint: Point) => {
    const shape = { type: 'arc', radius: 300, isLargeArc: false, isSweep: false }
    return { ...shape, startPoint, endPoint, startWidth: 0, endWidth: 0 }
  }
  const dataArray = [half(p(0, 300), p(600, 300)), half(p(600, 300), p(0, 300))]
  return make(ObjectNameEnum.PolylinePlus, 'COLUMN', { closed: true, dataArray })
}
/**
 * By default the text stands 50 above and 50 to the right of 1000,1000, the point where the
 * leaders in these tests turn level.
 */
const number = (x = 1050, y = 1050, layer = 'TEXT') =>
  make(ObjectNameEnum.MultiText, layer, {
    ...{ position: p(x, y), fontSize: 300, delta: deltaOf('KZ1'), alignment: 'start', verticalMode: 1, rotate: 0 },
  }) as DbMultiText

// The last value is the number of lines that have to be found. Zero is also what a text without
// any match gives, so the cases with 0 end before the column is compared.
test.each([
  [
    'a leader and a line under the text',
    () => [straight([600, 600], [1000, 1000]), straight([1000, 1000], [1800, 1000])],
    2,
  ],
  ['the same, drawn backwards', () => [straight([1800, 1000], [1000, 1000]), straight([1000, 1000], [600, 600])], 2],
  ['one bent line', () => [bent([600, 600], [1000, 1000], [1800, 1000])], 1],
  ['a leader that ends beside the text', () => [straight([600, 600], [1000, 1100])], 1],
  ['one that ends too far from it', () => [straight([600, 600], [650, 650])], 0],
  ['one that begins beside the column', () => [straight([700, 600], [1000, 1000])], 0],
  ['a line of something else', () => [straight([600, 600], [1000, 1000], 'ELSE')], 0],
])('a number is known by %s', (_what, draw, count) => {
  const own = column()
  const lines = draw()
  const found = findTextAssociatedColumnAndLine(number(), settings)
  expect(found?.lines.length ?? 0).toBe(count)
  if (!found) return
  expect(found.column).toBe(own)
  // Compared as sets, because the order found needn't be the order drawn: in the backwards case
  // the line under the text is drawn first.
  expect(new Set(found.lines)).toEqual(new Set(lines))
})

test('a text on another layer is no number, and neither is a multileader that points into the air', () => {
  column()
  straight([600, 600], [1000, 1000])
  expect(isDraggableColumnNumber(number(1050, 1050, 'ELSE'), settings)).toBe(false)
  // Its layer is in none of the lists, yet it counts as a number when its tip is on a column. The
  // tip at 600,600 is a corner of the column, the one at 900,600 is 300 away from it.
  const leader = (x: number) =>
    make(ObjectNameEnum.MLeader, 'ELSE', {
      leaders: [[[p(x, 600)]]],
      conectBasePoint: p(2000, 2000),
      textContent: deltaOf('1'),
    })
  expect([600, 900].map((x) => isDraggableColumnNumber(leader(x), settings))).toEqual([true, false])
})

/** One drag after the other, each from where the last one left the number. */
function drag(entity: DbMultiText, offset: Point, change: Partial<ColumnNumberSettings> = {}): string {
  const found = findTextAssociatedColumnAndLine(entity, settings)
  if (!found) return 'lost'
  const own = { ...settings, ...change }
  // The changed settings hold for this drag alone, while the lines are looked up with the common
  // ones.
  const dragged = new LineTextLogicNumber(entity, found.lines, found.column.selId, () => own)
  // Only works out and remembers the layout. applyPreviewToEntities then writes it, so the two
  // have to be called in this order.
  dragged.movedBy(offset)
  const changed = dragged.applyPreviewToEntities()
  // The drawing has to hear of the new places before the next drag looks for the lines there.
  editor.drawing.updateEntity(changed)
  for (const one of changed) editor.drawing.onSyncItem(one, 'update')
  // Lines are rounded because a beginning on the outline or a gap under the text may not come out
  // whole. The place of the text is compared as it is.
  const paths = found.lines.map((one) =>
    (pathOf(one) ?? []).map(({ x, y }) => `${Math.round(x)},${Math.round(y)}`).join(' '),
  )
  const { x, y } = entity.attrs.position
  return [`${x},${y}`, ...paths].join(' | ')
}

test.each([
  [
    'two lines',
    () => [straight([600, 600], [1000, 1000]), straight([1000, 1000], [1800, 1000])],
    {
      moved: '1550,1050 | 600,600 1500,1000 | 1500,1000 2300,1000',
      oblique: '1550,1050 | 600,600 1500,1000 | 1500,1000 1500,1000',
      hidden: '1550,1550 | 600,600 600,600 | 600,600 600,600',
    },
  ],
  [
    'one bent line',
    () => [bent([600, 600], [1000, 1000], [1800, 1000])],
    {
      moved: '1550,1050 | 600,600 1500,1000 2300,1000',
      oblique: '1550,1050 | 600,600 1500,1000',
      hidden: '1550,1550 | 600,600 600,600',
    },
  ],
])('a number with %s keeps them in any shape', (_what, draw, expected) => {
  column()
  draw()
  const entity = number()
  // The text goes from 1050 to 1550 and the line under it from 1000–1800 to 1500–2300. The leader
  // starts at 600,600, the point of the column nearest to the text, and ends at 1500,1000.
  expect(drag(entity, p(500, 0))).toBe(expected.moved)
  // On the other side the text goes back as far as the line under it is long.
  expect(drag(entity, p(0, 0), { flipText: true })).toMatch(/^750,1050 \| 600,600 1500,1000/)
  // The text comes back from 750 to 1550 and the line under it would span 1500 to 2300 again. With
  // an oblique leader it shrinks to the turn at 1500,1000, the end nearer to the column.
  expect(drag(entity, p(800, 0), { leaderType: 'oblique' })).toMatch(/^1550,1050 /)
  // All lines shrink to 600,600 instead of being erased, so the next drag can still find them at
  // the column. They no longer tell where the text stood on them, so its corners are used: 0.15 of
  // the font size 300 is 45, and 1550 less 45 gives the 1505 expected below. The optional part of
  // that pattern is the turn, which two lines name twice and a bent one once.
  expect(drag(entity, p(0, 500), { leaderType: 'none' })).toBe(expected.hidden)
  // The line under the text is back with the leader.
  expect(drag(entity, p(0, 0))).toMatch(/^1550,1550 \| 600,600 1550,1505 (\| 1550,1505 )?\d+,1505$/)
})

test('the leader of a round column begins where that is nearest, also that of a multileader', () => {
  const own = round()
  const leader = make(ObjectNameEnum.MLeader, 'TEXT', {
    ...{ leaders: [[[p(600, 300)]]], conectBasePoint: p(2000, 300), textContent: deltaOf('KZ1') },
  }) as DbMLeader
  const dragged = new MLeaderLogicNumber(leader, own.selId, () => settings)
  // The text goes from 2000,300 to 300,1800, straight above the centre of the circle. The nearest
  // point is therefore its top, 300,600, although the tip was at the right side before.
  const [{ leaders, conectBasePoint }] = dragged.movedBy(p(-1700, 1500))
  expect(conectBasePoint).toEqual(p(300, 1800))
  const [[[{ x, y }]]] = leaders
  // Rounded, since a point on an arc is calculated and may be off by a tiny fraction.
  expect([Math.round(x), Math.round(y)]).toEqual([300, 600])
})
