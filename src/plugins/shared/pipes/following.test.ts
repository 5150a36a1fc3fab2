/*
 * Checks that pipes of one system stay a connected net when one of them is copied, moved, raised,
 * extended or destroyed. Every test lays pipes step by step, each step a transaction of its own,
 * because what is followed depends on what changed in that step against what stood before. The
 * outcome is read back from the whole drawing as sorted strings: where pipes run, and where bends
 * stand. Plan coordinates are millimetres and elevations are metres, so results are turned into
 * millimetres before they are compared.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { commitCopies } from '#commands/modify/commitMotions.ts'
import pipes from '#plugins/wsd/objects/pipe/feature.ts'
import type { DbWaterPipe } from '#plugins/wsd/objects/pipe/waterPipe.ts'
import standpipes from '#plugins/wsd/objects/standpipe/feature.ts'
import type { DbWsdStandpipe } from '#plugins/wsd/objects/standpipe/wsdStandpipe.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'

const p = (x: number, y: number): Point => ({ x, y })
let editor: FakeEditor
// Every test gets a drawing of its own, since the helpers read all pipes and bends there are.
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, pipes, standpipes])
})

async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
/**
 * Pipes are sewers of one type unless told otherwise; what is given last is spread last and so
 * overrides the type or any other property.
 */
async function lay(startPoint: Point, endPoint: Point, [startElevation, endElevation]: number[], more: object = {}) {
  let made: DbWaterPipe | undefined
  await step((transaction) => {
    const pipeItem = { type: 'line', startPoint, endPoint, startWidth: 0, endWidth: 0 }
    const customedProps = { type: '污水', diameter: 100, startElevation, endElevation, pipeItem, ...more }
    made = transaction.newEntity<DbWaterPipe>('waterPipe', { customedProps })
  })
  // The cast holds because the callback runs before the commit is awaited, so the pipe is set by
  // then.
  return made as DbWaterPipe
}
const change = (entity: DbEntity, how: () => void) =>
  step((transaction) => {
    how()
    transaction.updateEntity(entity)
  })
/** Where each pipe runs, and its heights in millimetres. */
const net = () =>
  (editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[])
    .map(({ start, end, elevation, endElevation }) => {
      // Interpolated heights carry floating-point noise, which rounding to whole millimetres
      // removes.
      const heights = [elevation, endElevation].map((height) => Math.round(height * 1000))
      return [start.x, start.y, end.x, end.y, ...heights].join(' ')
    })
    .sort()
/**
 * Gives x, bottom and top of each bend; y is left out, as the bends here stand on a main along y =
 * 0.
 */
const bends = () =>
  (editor.drawing.getModelsByTypeName('wsdStandpipe') as DbWsdStandpipe[]).map(({ position, customedProps }) =>
    [
      position.x,
      ...[customedProps.bottomElevation, customedProps.topElevation].map((one) => Math.round(one * 1000)),
    ].join(' '),
  )

test('a branch that is moved or copied along a falling main meets it at its height there, with all that hangs on it', async () => {
  await lay(p(0, 0), p(10_000, 0), [0, -0.5])
  const branch = await lay(p(2000, 0), p(2000, 3000), [-0.1, -0.1])
  const twig = await lay(p(2000, 2000), p(1000, 2000), [-0.1, -0.1])
  // The twig has cut the branch in two, so three pieces are copied. The main is left out because
  // its pieces end at y = 0.
  const models = (editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[]).filter(({ end }) => end.y > 0)
  await commitCopies({ drawing: editor.drawing, view: editor.drawingView } as never, 'copy', models, [
    [{ translate: p(4000, 0) }],
  ])
  // The main falls 0.5 over 10 000, so it lies at -0.1 at x = 2000 and at -0.3 at x = 6000. The
  // copied group is therefore lowered by 0.2 as a whole, twig included, and the main is cut once
  // more at its new place.
  expect(net()).toEqual([
    '0 0 2000 0 0 -100',
    '2000 0 2000 2000 -100 -100',
    '2000 0 6000 0 -100 -300',
    '2000 2000 1000 2000 -100 -100',
    '2000 2000 2000 3000 -100 -100',
    '6000 0 10000 0 -300 -500',
    '6000 0 6000 2000 -300 -300',
    '6000 2000 5000 2000 -300 -300',
    '6000 2000 6000 3000 -300 -300',
  ])
  expect([branch.isDestroyed(), twig.isDestroyed(), bends()]).toEqual([false, false, []])
})

// One metre lies between main and branch, so a bend from 2000 to 3000 joins them. After the move
// the cut at x = 2000 has healed and the bend stands at x = 5000. With the branch destroyed only
// the level main is left there, so the bend leads nowhere and goes.
test('a branch below its main takes its bend along, and leaves the main whole; without it the bend goes', async () => {
  await lay(p(0, 0), p(10_000, 0), [3, 3])
  const branch = await lay(p(2000, 0), p(2000, 3000), [2, 2])
  expect(bends()).toEqual(['2000 2000 3000'])
  await change(branch, () => branch.translate(p(3000, 0)))
  expect([net(), bends()]).toEqual([
    ['0 0 5000 0 3000 3000', '5000 0 10000 0 3000 3000', '5000 0 5000 3000 2000 2000'],
    ['5000 2000 3000'],
  ])
  await step((transaction) => transaction.destroyEntity(branch))
  expect([net(), bends()]).toEqual([['0 0 10000 0 3000 3000'], []])
  // A single undo brings the bend back, so it went in the same step as its branch.
  await editor.commitUndo()
  expect(bends()).toEqual(['5000 2000 3000'])
})

// The last column is the span of the expected bend, undefined where none may be made. A change of
// 0.5 or 1 is over the 0.2 a standpipe needs, so a bend is put in; one of 0.1 is taken over by
// what ends there.
test.each([
  [
    'a branch that is raised keeps its main by a bend',
    'branch',
    { startElevation: 3.5, endElevation: 3.5 },
    [3000, 3500],
  ],
  ['what ends on a main goes along when that is given a fall', 'main', { endElevation: 2.9 }, undefined],
  [
    'a main that is raised by more is led back to the rest',
    'main',
    { startElevation: 4, endElevation: 4 },
    [3000, 4000],
  ],
])('%s', async (_, which, heights, span) => {
  // The branch cuts the main at x = 4000 and this object keeps the first piece, so its end
  // elevation is the height at the joint.
  const main = await lay(p(0, 0), p(10_000, 0), [3, 3])
  const branch = await lay(p(4000, 0), p(4000, 3000), [3, 3])
  const changed = which === 'main' ? main : branch
  await change(changed, () => changed.write(heights))
  expect(bends()).toEqual(span ? [`4000 ${span.join(' ')}`] : [])
  const met = (editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[]).map((pipe) =>
    pipe.heightAt(p(4000, 0)),
  )
  if (!span) expect(met).toEqual([2.9, 2.9, 2.9])
})

// The fall of 0.04 over 4000 is 10 mm for a metre, so at 9000 the end lies 90 mm down.
test('a sewer that is extended falls on as before', async () => {
  const sewer = await lay(p(0, 0), p(4000, 0), [0, -0.04])
  await change(sewer, () => void sewer.getExtendCurve([p(0, 0), p(9000, 0)]))
  expect(net()).toEqual(['0 0 9000 0 0 -90'])
})

// The falling pipe is at 0.6 at x = 2000, above the level one, and at -0.6 at x = 8000, below it.
// Comparing start heights alone would give the wrong answer at 8000.
test('where falling pipes cross, the one that is lower there is interrupted, wherever they begin', async () => {
  const falling = await lay(p(0, 0), p(10_000, 0), [1, -1])
  const level = await lay(p(8000, -1000), p(8000, 1000), [0, 0], { type: '给水' })
  const other = await lay(p(2000, -1000), p(2000, 1000), [0, 0], { type: '给水' })
  // An interrupted pipe is drawn in more than one piece.
  const isOpened = (pipe: DbWaterPipe) => pipe.entities().length > 1
  expect([falling, level, other].map(isOpened)).toEqual([true, false, true])
})
