/*
 * Checks pipes, standpipes, their labels and branch joints in a fake editor loaded with the real
 * features. Parting, joining and the updating of labels happen when a transaction is committed, so
 * the tests change entities, await the commit and then look at the drawing again. Most pipes are
 * made by draw, and the small helpers reduce them to rounded coordinates that can be compared.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbPolyline } from '#database/entities/polyline/polyline.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import standpipeLabels from '#plugins/shared/standpipe/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import settings from '../../settings/feature.ts'
import { getPipelineProps } from '../../settings/pipelineSetting.ts'
import type { DbCondensatePipe } from './condensatePipe.ts'
import { type DbDividePipe, getBaseAllLinePts } from './dividePipe.ts'
import pipes from './feature.ts'
import { sortPipes } from './searching.ts'
import type { DbHvacStandpipe } from './standpipe.ts'

let editor: FakeEditor
beforeEach(() => {
  // A new editor for each test, so every drawing starts empty. Besides the pipes it needs the
  // features of the entities they are drawn with and labelled by.
  editor = new FakeEditor([
    core,
    block,
    line,
    polyline,
    circle,
    hatch,
    multiText,
    symbol,
    standpipeLabels,
    pipes,
    settings,
  ])
})

const p = (x: number, y: number) => ({ x, y })
type Props = Partial<DbCondensatePipe['customedProps']>
/** In one step. */
async function draw(...all: [x1: number, y1: number, x2: number, y2: number, props?: Props][]) {
  // One transaction for all, so that pipes which meet are handled together on commit instead of
  // one after the other.
  const transaction = new BatchRequestTransaction(editor.drawing)
  // Given props come last and may replace the defaults, even the points. Shelter 1 is the rank
  // that the cases below are compared with.
  const made = all.map(([x1, y1, x2, y2, props]) =>
    transaction.newEntity<DbCondensatePipe>('condensatePipe', {
      customedProps: { type: '空冷供水', shelter: 1, lineWeight: 0.5, points: [p(x1, y1), p(x2, y2)], ...props },
    }),
  )
  await transaction.commit('pipes')
  return made as DbCondensatePipe[]
}
/**
 * Asks the drawing itself, so parts made by a commit are included and erased pipes are not.
 */
const all = () => editor.drawing.getModelsByTypeName('condensatePipe') as DbCondensatePipe[]
/**
 * Flattened to [x1, y1, x2, y2], start first, so a pipe turned round gives another result.
 */
const ends = (pipe: DbCondensatePipe) => [pipe.start, pipe.end].flatMap(({ x, y }) => [Math.round(x), Math.round(y)])
/**
 * Looks at x alone, which is enough for the level pipe along the x axis that it is used on.
 */
const shown = (pipe: DbCondensatePipe) =>
  (pipe.entities() as DbPolyline[]).flatMap(({ attrs }) =>
    attrs.dataArray.map(({ startPoint, endPoint }) => [Math.round(startPoint.x), Math.round(endPoint.x)]),
  )

// Half as wide as the pipe above, 25, and half a millimetre on paper, 50, to each side.
test.each([
  { what: 'a higher one of another system', above: { elevation: 3, type: '冷媒管', shelter: 0 }, gap: true },
  { what: 'one of a higher rank', above: { shelter: 2 }, gap: true },
  { what: 'one below', above: { elevation: -1, shelter: 5 }, gap: false },
])('under $what a pipe is drawn interrupted: $gap', async ({ above, gap }) => {
  // The second pipe crosses at x = 1000, and 25 + 50 = 75 to each side leaves a gap from 925 to
  // 1075. The cases show that height comes first: the higher one interrupts even with rank 0, the
  // lower one doesn't even with rank 5, and rank decides at equal height.
  const [pipe] = await draw([0, 0, 2000, 0], [1000, -500, 1000, 500, above])
  expect(shown(pipe)).toEqual(
    gap
      ? [
          [0, 925],
          [1075, 2000],
        ]
      : [[0, 2000]],
  )
  // The gap is only drawn; a crossing doesn't part the pipe.
  expect(all()).toHaveLength(2)
})

test('pipes that end on another one of their height part it, whatever its rank; without them it is whole again', async () => {
  // The branch ends at (1000, 0), halfway along the main pipe, which makes two parts and the
  // branch.
  const [main, branch] = await draw([0, 0, 2000, 0], [1000, 0, 1000, 900, { shelter: 4 }])
  expect(all()).toHaveLength(3)
  const transaction = new BatchRequestTransaction(editor.drawing)
  transaction.destroyEntity(branch)
  await transaction.commit('erased')
  // With the branch gone nothing ends at x = 1000, and the two like parts become one run again.
  expect(all().map(ends)).toEqual([[0, 0, 2000, 0]])
  // Of a slanted one each part keeps its heights.
  main.setProperty('endElevation', 2000)
  // The end height was set in millimetres, 2000, and is stored as 2 metres. The changed pipe and
  // the standpipe that cuts it go into the same commit.
  const cut = new BatchRequestTransaction(editor.drawing)
  cut.updateEntity(main)
  cut.newEntity('hvacStandpipe', { position: p(500, 0), customedProps: { type: '空冷供水', topElevation: 3 } })
  await cut.commit('cut')
  // The pipe rises from 0 to 2 over a length of 2000, so at the cut at 500 both parts have the
  // height 0.5.
  expect(all().map((pipe) => [...ends(pipe), pipe.elevation, pipe.endElevation])).toEqual([
    [0, 0, 500, 0, 0, 0.5],
    [500, 0, 2000, 0, 0.5, 2],
  ])
})

test('what is laid on a pipe at its height is left out, and one that grows along its run is parted where others end', async () => {
  // The branch at x = 300 keeps this run and the next one apart, though they are alike and in
  // line.
  const [, branch] = await draw([0, 0, 300, 0, { elevation: 3 }], [300, 0, 300, 900, { elevation: 3 }])
  const [next] = await draw([300, 0, 700, 0, { elevation: 3 }], [700, 0, 700, -900, { elevation: 3 }])
  // From 100 to 600 it lies wholly on the two runs already there, so the count stays at four.
  await draw([100, 0, 600, 0, { elevation: 3 }])
  expect(all()).toHaveLength(4)
  const transaction = new BatchRequestTransaction(editor.drawing)
  transaction.destroyEntity(branch)
  // Grows from 700 to 1500, past the end of the pipe at x = 700, which must now part it. At the
  // same time the joint at 300 disappears with its branch.
  next.write({ points: [p(300, 0), p(1500, 0)] })
  transaction.updateEntity(next)
  await transaction.commit('longer')
  // The part from 300 to 700 has joined the first run. Sorting makes the order of the models
  // irrelevant; it compares as text, so 1500 comes before 700.
  expect(all().map(ends).toSorted()).toEqual([
    [0, 0, 700, 0],
    [700, 0, 1500, 0],
    [700, 0, 700, -900],
  ])
})

test('palette and panel show the same heights, and each may change them; the opposite flow turns a pipe round', async () => {
  const [pipe] = await draw([0, 0, 2000, 0, { elevation: 3 }])
  // The first two values are the palette's, in millimetres, the last two the panel's, in metres.
  const heights = () => [
    ...['startElevation', 'endElevation'].map((key) => pipe.getPropertyByKey(key)),
    ...['elevation', 'endElevation'].map((key) => pipe.panelValues()[key]),
  ]
  // The pipe is still level, so the one height given moves both ends.
  pipe.editEntityByUIParams({ elevation: 2.8 })
  expect(heights()).toEqual([2800, 2800, 2.8, 2.8])
  // The palette hands over text. Changing the start alone makes the pipe slanted, with the end
  // staying at 2.8.
  pipe.setProperty('startElevation', '2500')
  expect(heights()).toEqual([2500, 2800, 2.5, 2.8])
  // Unlike the first edit, this one leaves the end at 2.8, since the pipe now has two different
  // heights.
  pipe.editEntityByUIParams({ elevation: 2.6 })
  expect(heights()).toEqual([2600, 2800, 2.6, 2.8])
  // This value leaves the points as they are; the next one swaps the ends.
  pipe.setProperty('flowDirection', 'endPointToStartPoint')
  expect(ends(pipe)).toEqual([0, 0, 2000, 0])
  pipe.setProperty('flowDirection', 'startPointToEndPoint')
  expect(ends(pipe)).toEqual([2000, 0, 0, 0])
})

test('the painter makes pipes of lines and of each side of a polyline', async () => {
  // The connection is there to prove that it isn't copied: the made pipes must start with none.
  const [pipe] = await draw([0, 0, 2000, 0, { connectIds: ['1:1:1'] }])
  const corner = [p(0, 0), p(100, 0), p(100, 100)]
  // Since slice drops the first corner, index i is that of the corner before endPoint, so each
  // side starts where the last one ended.
  const dataArray = corner.slice(1).map((endPoint, i) => ({ type: 'line', startPoint: corner[i], endPoint }))
  const target = editor.store('polylinePlus', 1, { dataArray })
  const made = pipe.specialFormat(target) as DbCondensatePipe[]
  expect(made.map(ends)).toEqual([
    [0, 0, 100, 0],
    [100, 0, 100, 100],
  ])
  expect(made[0].customedProps).toMatchObject({ type: '空冷供水', connectIds: [] })
})

test.each([
  {
    way: 'level',
    places: [
      [0, 350],
      [0, 0],
      [0, 100],
    ],
    dists: [0, 100, 250],
  },
  {
    way: 'upright',
    places: [
      [0, 0],
      [-350, 0],
      [-100, 0],
    ],
    dists: [0, 100, 250],
  },
])('pipes of a bundle that is $way are measured across it', async ({ way, places, dists }) => {
  // Every pipe of a bundle is 1000 long in the same direction; only its place across that
  // direction differs.
  const to = way === 'level' ? p(1000, 0) : p(0, 1000)
  const bundle = await draw(...places.map(([x, y]): [number, number, number, number] => [x, y, x + to.x, y + to.y]))
  // The places are given out of order. Sorted across the bundle they are at 0, 100 and 350 from
  // the first pipe, and each distance is to the one before: 0, 100, 250.
  expect(sortPipes(bundle).dists).toEqual(dists)
})

test('a standpipe for refrigerant and its label tell both sizes, whichever is changed', async () => {
  const transaction = new BatchRequestTransaction(editor.drawing)
  const standpipe = transaction.newEntity<DbHvacStandpipe>('hvacStandpipe', {
    position: p(0, 0),
    customedProps: { type: '冷媒管', liquidPipe: 6.35, gasPipe: 12.7 },
  }) as DbHvacStandpipe
  // Label and standpipe must know each other: the label holds the standpipe's id, and the
  // standpipe lists the label's id in the next step.
  const label = transaction.newEntity('standpipeDimension', { customedProps: { standPipeId: standpipe.selId } })
  standpipe.write({ dimensionIds: [(label as DbHvacStandpipe).selId] })
  await transaction.commit('standpipe')
  // A function, because the text has to be read anew after each commit.
  const text = () => label?.attrs.customedProps.pipeDim
  expect(text()).toBe('∅6.35, ∅12.7')

  const written = new BatchRequestTransaction(editor.drawing)
  ;(label as DbHvacStandpipe).updateCustomedProps((props) => void Object.assign(props, { pipeDim: '9.53 / 15.88' }))
  // Only the label is handed in. Its commit has to carry the sizes 9.53 and 15.88 over to the
  // standpipe.
  written.updateEntity(label as DbHvacStandpipe)
  await written.commit('written')
  expect(standpipe.customedProps).toMatchObject({ liquidPipe: 9.53, gasPipe: 15.88 })
  // Typed with a slash, the text comes back in the standard form with ∅ and a comma.
  expect(text()).toBe('∅9.53, ∅15.88')
})

test('the label of a standpipe has the code of the system that the format painter gives it', async () => {
  const transaction = new BatchRequestTransaction(editor.drawing)
  const [standpipe, other] = ['空冷供水', '冷媒管'].map((type) =>
    transaction.newEntity<DbHvacStandpipe>('hvacStandpipe', { position: p(0, 0), customedProps: { type } }),
  ) as DbHvacStandpipe[]
  // Number, code of the system and a final L, built from the settings so that the label starts out
  // matching its standpipe.
  const dimensionPrefix = `2#-${getPipelineProps('空冷供水', editor.drawing)?.dimCode}L`
  const customedProps = { standPipeId: standpipe.selId, dimensionPrefix }
  const label = transaction.newEntity('standpipeDimension', { customedProps }) as DbHvacStandpipe
  standpipe.write({ dimensionIds: [label.selId] })
  await transaction.commit('standpipes')

  const painting = new BatchRequestTransaction(editor.drawing)
  // Painting changes the standpipe alone; the label must follow during the commit, through the ids
  // that link them.
  standpipe.format(other)
  painting.updateEntity(standpipe)
  await painting.commit('painted')
  // Only the code in the middle is exchanged; the number 2#- and the final L stay.
  expect(label.attrs.customedProps).toMatchObject({ dimensionPrefix: '2#-LML' })
})

test('a branch joint has its body, its two stubs, and is as long as somebody says', () => {
  // From these sizes the base is at 0.85 × 400 = 340 from the apex, the corners 200 to each side
  // and the second stub 400 / 4 = 100 off the axis.
  const size = { dividePipeLength: 400, branchPipeLength: 200 }
  const points = getBaseAllLinePts(p(0, 0), size)
  expect(points).toEqual([
    [p(0, 0), p(-340, 200)],
    [p(0, 0), p(-340, -200)],
    [p(-340, 200), p(-340, -200)],
    [p(-340, 0), p(-540, 0)],
    [p(-340, -100), p(-540, -100)],
  ])
  // Moved and turned, so that realPts has to apply both.
  const joint = editor.store('dividePipe', 2, {
    position: p(1000, 0),
    rotate: 90,
    customedProps: { ...size, points },
  }) as DbDividePipe
  // Setting the length through the palette must lay out the segments again too, not just store the
  // number.
  joint.setProperty('branchPipeLength', 400)
  // Index 3 is the stub on the axis. Its end is at (-340 - 400, 0) = (-740, 0) in the joint;
  // turned by 90 degrees that is (0, -740), and moved by 1000 it is (1000, -740).
  const [, end] = joint.realPts[3]
  expect([Math.round(end.x), Math.round(end.y)]).toEqual([1000, -740])
})
