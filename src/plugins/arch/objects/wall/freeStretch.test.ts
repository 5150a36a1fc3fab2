/*
 * Checks where a straight and a round wall still have room. The entities are committed to a
 * drawing in a fake editor first, because the free stretches depend on the neighbours, pillars and
 * openings linked to the wall.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import text from '#database/entities/text/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../shared/feature.ts'
import openings from '../opening/feature.ts'
import pillars from '../pillar/feature.ts'
import walls from './feature.ts'
import { freeStretchAt, freeStretches, type Stretch } from './freeStretch.ts'
import type { Wall } from './wallProps.ts'

/**
 * The tests take the first wall of the result, so the one under test has to be created first.
 */
async function build(fill: (transaction: BatchRequestTransaction) => void): Promise<Wall[]> {
  const editor = new FakeEditor([core, line, arc, text, hatch, block, shared, walls, openings, pillars])
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
  return editor.drawing.getModelsByTypeName('wall') as unknown as Wall[]
}
const p = (x: number, y: number) => ({ x, y })
const hole = (x: number, y: number, rotate: number, width = 1000) => ({
  position: p(x, y),
  rotate,
  sx: width,
  sy: 200,
  customedProps: { name: 'hole', width },
})
/**
 * Rounding to whole units keeps small errors of computed corners out of the comparison.
 */
const ends = (list: readonly Stretch[]) => list.map(({ from, to }) => [from, to].map(Math.round))

test('a wall is free between its neighbours, its pillar and its openings', async () => {
  const [wall] = await build((t) => {
    t.newEntity('wall', { customedProps: { start: p(0, 0), end: p(9000, 0) } })
    t.newEntity('wall', { customedProps: { start: p(0, 0), end: p(0, 5000), leftWidth: 150, rightWidth: 150 } })
    t.newEntity('pillar', { horizontalSpace: 600, verticalSpace: 600, position: p(9000, 0) })
    for (const x of [3000, 4000]) t.newEntity('customDoorWindow', hole(x, 0, 0))
  })
  // The crossing wall reaches 150 to each side. The holes take 2500 to 3500 and 3500 to 4500, with
  // no room between them, and half the pillar of 600 covers the wall from 8700.
  expect(ends(freeStretches(wall))).toEqual([
    [150, 2500],
    [4500, 8700],
  ])
  // The point is 90 off the centre line, but only its place along the wall counts, and 3400 lies
  // in the first hole.
  expect(freeStretchAt(wall, p(3400, 90))).toBeUndefined()
  expect(freeStretchAt(wall, p(5000, 90))?.from).toBeCloseTo(4500)
})

test('in a round wall arc lengths count', async () => {
  // A half turn with a radius of 6000, counter-clockwise from the right, and a hole at its top.
  const props = { type: 'arc', start: p(6000, 0), end: p(-6000, 0), radius: 6000, largeArc: false, sweep: false }
  const [wall] = await build((t) => {
    t.newEntity('wall', { customedProps: props })
    t.newEntity('customDoorWindow', hole(0, 6000, 0))
  })
  // The hole is straight and touches the arc at its top, so its ends at 500 to either side are
  // measured by their angle from the centre. That makes about 498.9 along the arc, and the wall is
  // free up to 8926 and again from 9924.
  const half = 6000 * Math.atan(500 / 6000)
  expect(ends(freeStretches(wall))).toEqual([
    [0, Math.round(3000 * Math.PI - half)],
    [Math.round(3000 * Math.PI + half), Math.round(6000 * Math.PI)],
  ])
})
