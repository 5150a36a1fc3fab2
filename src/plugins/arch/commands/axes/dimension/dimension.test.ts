/*
 * Runs the numbering command in a fake editor with clicks and Enter, then checks the stored
 * entities: tags, places of bubbles, chains of dimensions and undo steps. `draw` supplies the
 * axes, `number` does one whole numbering, and `rows` and `stored` read the outcome back. The
 * tests share the `editor` variable, which is renewed before each of them.
 */
import { beforeEach, expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import numbers from '../../../objects/annotation/axis/feature.ts'
import chains from '../../../objects/annotation/axisNet/feature.ts'
import shared from '../../../shared/feature.ts'
import { doteLayer } from '../../../shared/axisLayers.ts'
import feature from './feature.ts'

let editor: FakeEditor
const change = (fill: (transaction: BatchRequestTransaction) => void) =>
  commitChanges(editor as never, 'other', [], fill)
/** Each from x1, y1 to x2, y2. */
const draw = (...axes: [number, number, number, number][]) =>
  change((transaction) => {
    const layerId = upsertLayerByAttrs(transaction, doteLayer)
    for (const [x1, y1, x2, y2] of axes) transaction.newEntity('line', { x1, y1, x2, y2, layerId })
  })

beforeEach(() => {
  // Parameters used in one test would otherwise carry over into the next.
  lastUsed.set('params.axisDimension', {})
  editor = new FakeEditor([...dimensionFeatures, shared, numbers, chains, feature])
  editor.drawing.fontStore = tinyFonts()
})

const stored = (type: string): DbEntity[] => editor.drawing.entities().filter(({ typeName }) => typeName === type)
/** What each row shows at the picked end, with the place of its bubbles. */
const rows = () =>
  stored('axisDimension').map(({ attrs: { customedProps: props } }) =>
    props.lIndexNames.flatMap(({ tag, position: { x, y } }: { tag: string; position: Point }, i: number) =>
      props.lefts[i].opacity ? [] : [[tag, Math.round(x), Math.round(y)].join(' ')],
    ),
  )
/**
 * With `isClose` on there is no gap, so bubble centres lie 23 + 0 + 4 = 27 sheet millimetres
 * beyond the axes: 2700 in the drawing at a ratio of 100. The command keeps running afterwards, so
 * more clicks begin another numbering.
 */
async function number(first: Point, last: Point, params: object = {}): Promise<void> {
  await editor.triggerCmd('axisDimension', { params: { isClose: true, ...params } })
  editor.click(first.x, first.y)
  editor.click(last.x, last.y)
  editor.key('Enter')
}

test('axes in pieces count once; those of a plan in line with this one, slanted and hidden ones have no part', async () => {
  // The axis at 3000 comes in two pieces with a gap from 4000 to 6000, and the one at 6000 begins
  // only at 20000, above the others. What counts is 0, 3000 and 9000.
  await draw(
    [9000, 0, 9000, 10_000],
    [0, 0, 0, 10_000],
    [3000, 0, 3000, 4000],
    [3000, 6000, 3000, 10_000],
    [6000, 20_000, 6000, 30_000],
    [4000, 0, 8000, 9000],
    [4500, 0, 4500, 10_000],
  )
  stored('line')
    .find(({ attrs }) => attrs.x1 === 4500)
    ?.setCustomDisplay(false)
  await number({ x: 9000, y: 100 }, { x: 0, y: 100 })
  // Read from left to right, whichever was picked first; 23 and the radius of 4 below the axes.
  expect(rows()).toEqual([['1 0 -2700', '2 3000 -2700', '3 9000 -2700']])
  // Three axes give a detailed chain and an overall one, at both ends.
  expect(stored('AxisNetDimension')).toHaveLength(4)
  // One batch holds the whole numbering, so the single undo below removes bubbles and chains
  // together.
  await expect.poll(() => editor.batches).toEqual(['other', 'AxisDimensionCmd'])
  await editor.undo()
  expect([rows(), stored('AxisNetDimension')]).toEqual([[], []])
})

test('in a slanted net all axes have number and dimension at both ends, but for one that ends inside', async () => {
  // The lower edge rises by 3000 for each 6000 across. At 9000 it is at 4500, so the last axis,
  // beginning at 12000, ends inside; its upper end, 20000 + 4500 = 24500, is on the edge.
  await draw(
    [0, 0, 0, 20_000],
    [6000, 3000, 6000, 23_000],
    [12_000, 6000, 12_000, 26_000],
    [9000, 12_000, 9000, 24_500],
  )
  await number({ x: 0, y: 100 }, { x: 12_000, y: 6100 })
  const [{ attrs }] = stored('axisDimension')
  const { lefts, rights } = attrs.customedProps
  expect([lefts, rights].map((side) => side.map(({ opacity }: { opacity: number }) => !opacity))).toEqual([
    [true, true, false, true],
    [true, true, true, true],
  ])
  // Number 3 belongs to the axis at 9000. It isn't shown at this end, but no other axis takes it
  // over.
  expect(rows()).toEqual([['1 0 -2700', '2 6000 -2700', '4 12000 -2700']])
  // Three axes reach the near edge, making 2 distances and 1 overall; four reach the far edge,
  // making 3 and 1.
  expect(stored('AxisNetDimension').map((chain) => chain.attrs.customedProps.alignedDimensions.length)).toEqual([
    2, 1, 3, 1,
  ])
})

test('level axes have letters from below, as the user sees them; a typed beginning counts once', async () => {
  await draw([0, 0, 10_000, 0], [0, 3000, 10_000, 3000])
  const ends: [Point, Point] = [
    { x: 9900, y: 3000 },
    { x: 9900, y: 0 },
  ]
  await number(...ends, { multipleStartNum: 'H', multipleType: 'single' })
  // Two axes get no overall dimension, and only the picked end is numbered, which leaves one
  // chain.
  expect(stored('AxisNetDimension')).toHaveLength(1)
  // No new start of the command here: the running one has cleared the typed H, so this numbering
  // begins with A.
  editor.click(ends[0].x, ends[0].y)
  editor.click(ends[1].x, ends[1].y)
  editor.key('Enter')
  // In a system that is turned by 90 degrees the same axes stand upright.
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 2, currentRotate: 90 })
  await number(...ends)
  expect(rows().map((row) => row.map((one: string) => one.split(' ')[0]))).toEqual([
    ['H', 'J'],
    ['A', 'B'],
    ['1', '2'],
  ])
})

test('numbers and dimensions go with their axes, however these are changed', async () => {
  await draw([0, 0, 0, 6000], [3000, 0, 3000, 6000], [7000, 0, 7000, 6000])
  await number({ x: 0, y: 100 }, { x: 7000, y: 100 })
  const [, middle, right] = stored('line')
  /** Of the chains at the near end, the detailed one first. */
  const distances = () =>
    stored('AxisNetDimension')
      .slice(0, 2)
      .map(({ attrs }) =>
        attrs.customedProps.alignedDimensions.map((item: any) => Math.round(item.linePoint2.x - item.linePoint1.x)),
      )
  const shift = (offset: Point, ...axes: DbEntity[]) =>
    commitChanges(editor as never, 'shift', axes, (transaction) => {
      for (const axis of axes) transaction.moveEntity(axis, offset)
    })
  await shift({ x: 600, y: 0 }, middle)
  // The middle axis is now at 3000 + 600 = 3600, which divides the unchanged 7000 into 3600 and
  // 3400.
  expect([rows(), distances()]).toEqual([[['1 0 -2700', '2 3600 -2700', '3 7000 -2700']], [[3600, 3400], [7000]]])
  await shift({ x: 500, y: 0 }, right)
  // The right axis moves to 7500, so the second distance is 7500 - 3600 = 3900 and the overall one
  // grows as well.
  expect([rows(), distances()]).toEqual([[['1 0 -2700', '2 3600 -2700', '3 7500 -2700']], [[3600, 3900], [7500]]])
  // All axes together take everything along.
  await shift({ x: 0, y: -1000 }, ...stored('line'))
  expect(rows()).toEqual([['1 0 -3700', '2 3600 -3700', '3 7500 -3700']])
  // Two undos take back the last two of the three shifts; that of the middle axis stays.
  await editor.undo()
  await editor.undo()
  expect([rows(), distances()]).toEqual([[['1 0 -2700', '2 3600 -2700', '3 7000 -2700']], [[3600, 3400], [7000]]])
  // Turned as well: what was below them is on their right then.
  const axes = stored('line')
  await commitChanges(editor as never, 'turn', axes, (transaction) => {
    for (const axis of axes) {
      axis.rotate?.(Math.PI / 2, { x: 0, y: 0 })
      transaction.updateEntity(axis)
    }
  })
  // A quarter turn about the origin takes x, y to -y, x, so 3600, -2700 becomes 2700, 3600.
  expect(rows()).toEqual([['1 2700 0', '2 2700 3600', '3 2700 7000']])
})

test('what is no family of axes is refused in words, and an axis can be taken out', async () => {
  await draw([0, 0, 0, 5000], [3000, 0, 3000, 5000], [6000, 0, 6000, 5000], [7000, 0, 9000, 5000])
  await editor.triggerCmd('axisDimension')
  editor.click(0, 100)
  // At y = 100 the slanted axis is at 7000 + 2000 * 100 / 5000 = 7040.
  editor.click(7040, 100)
  expect(editor.inputViewController.hint).toBe('arch.axisDimension.notParallel')
  // The refusal dropped the first pick, so it has to be made again.
  editor.click(0, 100)
  editor.click(1000, 100)
  expect(editor.inputViewController.hint).toBe('arch.axisDimension.noAxis')
  // The first one is still picked.
  editor.click(6000, 100)
  // With the family known, this click takes the middle axis out, leaving two numbers.
  editor.click(3000, 100)
  editor.key('Enter')
  expect(rows()[0]).toHaveLength(2)
  // A colleague erases one of the picked axes.
  editor.click(0, 100)
  editor.click(6000, 100)
  await change((transaction) => transaction.destroyEntity(stored('line')[0]))
  editor.key('Enter')
  // The second numbering was not stored; the one row is that of the first.
  expect([rows().length, editor.inputViewController.hint]).toEqual([1, 'arch.axisDimension.gone'])
})

// Centres lie (5 + 4) * 100 = 900 below the end. A touching second bubble is one diameter of 800
// further, at 1700, and the last of a row is four radii aside, at 1600.
test.each<[string, object, string[]]>([
  ['one', { singleType1: ' 7 ' }, ['7 0 -900']],
  ['two', { singleType2: '1、3' }, ['1 0 -900', '3 0 -1700']],
  ['several', { singleType3: '2 4,6' }, ['2 0 -900']],
  ['a row', { singleType4_start: 'A', singleType4_end: 'F' }, ['A 0 -900', 'F 1600 -900']],
  ['no', { singleType1: '' }, []],
])('a detail that serves %s axis names them at its end', async (kind, values, expected) => {
  await draw([0, 0, 0, 5000])
  // The place in the list gives the number of the type. 'no' isn't in it, so -1 + 1 = 0 falls back
  // to 1.
  const place = ['one', 'two', 'several', 'a row'].indexOf(kind) + 1 || 1
  const params = { type: 'single', singleType: `singleType${place}`, lineLength: 5, ...values }
  await editor.triggerCmd('axisDimension', { params })
  editor.click(0, 100)
  expect(rows().flat()).toEqual(expected)
  // Only the first number gets a bubble in this type; the others are joined into one text beside
  // it.
  expect(stored('multiText').map(({ attrs }) => JSON.parse(attrs.delta)[0].insert)).toEqual(
    kind === 'several' ? ['4, 6'] : [],
  )
})
