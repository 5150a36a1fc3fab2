/*
 * Checks the chamfer geometry on its own, then the rank and chamfer commands through a fake
 * editor. The geometry test needs no drawing. The other two commit pipes to a drawing, run a
 * command as a user would, by selection, clicks and keys, and compare the pipes that are left once
 * the editor has settled.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { GeoArc } from '#geometry/arc/arc.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import pipes from '../../objects/pipe/feature.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { chamfered } from './chamfer.ts'
import feature from './feature.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

test('a branch turns into its main pipe by a straight piece or a bend, to the side that is pointed at', () => {
  const [main, branch] = [new GeoLine(p(0, 0), p(1000, 0)), new GeoLine(p(500, 0), p(500, 800))]
  // The corner is (500, 0). The point lies to the right of it, so the branch is cut 200 up and the
  // piece lands 200 to the right.
  const cut = chamfered(main, branch, p(900, 300), { size: 200, isRound: false })
  expect([cut?.branch.start, cut?.piece.end].map((point) => round(point as Point))).toEqual([
    [500, 200],
    [700, 0],
  ])
  // Pointing left turns the bend the other way. At a right angle the cut is 200 / tan(45°) = 200,
  // so the arc ends at (300, 0) around (300, 200).
  const bend = chamfered(main, branch, p(0, 0), { size: 200, isRound: true })
  const arc = bend?.piece as GeoArc
  expect([round(arc.end), round(arc.center())]).toEqual([
    [300, 0],
    [300, 200],
  ])
  // The cut would use up the whole branch of 800, and a branch of no length is refused.
  expect(chamfered(main, branch, p(0, 0), { size: 800, isRound: false })).toBeUndefined()
  // This branch runs parallel to the main pipe, so there is no corner.
  expect(chamfered(main, new GeoLine(p(0, 5), p(9, 5)), p(0, 0), { size: 1, isRound: false })).toBeUndefined()
})

// The numbers picked are x positions on the horizontal pipe. Expected are the start, the end and
// the shelter of the pipe on top, then the count of all pipes.
test.each([
  ['one piece goes on to the next crossing', [200], [0, 0, 1000, 0, 1], 5],
  ['all of its pieces are one pipe again', [200, 700, 1500], [0, 0, 2000, 0, 1], 3],
])('a pipe is put over those that it crosses: %s; one undo takes it back', async (_, picked, expected, count) => {
  const editor = new FakeEditor([core, line, polyline, multiText, block, pipes, feature])
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  const add = (startPoint: Point, endPoint: Point) =>
    transaction.newEntity('waterPipe', {
      customedProps: { type: '给水', pipeItem: { type: 'line', startPoint, endPoint, startWidth: 0, endWidth: 0 } },
    })
  add(p(0, 0), p(2000, 0))
  for (const x of [500, 1000]) add(p(x, -500), p(x, 500))
  await transaction.commit('test')
  const all = () => editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[]
  // Crossings at 500 and 1000 cut the horizontal pipe into three and each vertical one into two: 3
  // + 2 + 2 = 7.
  expect(all()).toHaveLength(7)
  const under = (x: number) => all().find(({ axis }) => axis.isPtOn(p(x, 0))) as DbWaterPipe
  editor.drawing.selectSet.addEntities(picked.map(under))
  await editor.triggerCmd('pipeLineShelter')
  await editor.settled()
  expect(all().map(({ start, end, customedProps }) => [...round(start), ...round(end), customedProps.shelter])).toEqual(
    expect.arrayContaining([expected]),
  )
  // With one piece picked, two horizontal pieces remain, the vertical pipe at 500 is whole again
  // and the one at 1000 is still in two: 2 + 1 + 2 = 5. With all picked, each of the three pipes
  // is whole.
  expect(all()).toHaveLength(count)
  await editor.commitUndo()
  expect(all()).toHaveLength(7)
})

test('a sloping branch that is chamfered still meets its main pipe, in its own material', async () => {
  const editor = new FakeEditor([core, line, polyline, multiText, block, pipes, feature])
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  const add = (startPoint: Point, endPoint: Point, more: object) =>
    transaction.newEntity('waterPipe', {
      customedProps: {
        ...{ type: '污水', pipeItem: { type: 'line', startPoint, endPoint, startWidth: 0, endWidth: 0 } },
        ...more,
      },
    })
  add(p(0, 0), p(8000, 0), { startElevation: 0.8, endElevation: 0 })
  // Both pipes are at 0.4 where they meet: the main pipe falls from 0.8 to 0 over 8000 and is
  // halfway there.
  add(p(4000, 6000), p(4000, 0), { startElevation: 1, endElevation: 0.4, material: 'PVC-U' })
  await transaction.commit('test')
  await editor.triggerCmd('pipelineChamfer')
  editor.click(1000, 0)
  const all = () => editor.drawing.getModelsByTypeName('waterPipe') as DbWaterPipe[]
  editor.drawing.selectSet.addEntities(all().filter(({ start }) => start.y === 6000))
  editor.key('Enter')
  editor.type('1000')
  editor.key('Enter')
  editor.click(8000, 500)
  await editor.settled()
  const told = all().map(({ start, end, elevation, endElevation, customedProps: { material } }) =>
    [...round(start), ...round(end), elevation.toFixed(2), endElevation.toFixed(2), material === 'PVC-U'].join(' '),
  )
  // Cut 1000 before its end, the branch is at 1 - 0.6 × 5000 / 6000 = 0.5. At x = 5000 the main
  // pipe is at 0.8 × 3 / 8 = 0.3, so the new piece falls from 0.5 to 0.3.
  expect(told.sort()).toEqual([
    '0 0 5000 0 0.80 0.30 false',
    '4000 1000 5000 0 0.50 0.30 true',
    '4000 6000 4000 1000 1.00 0.50 true',
    '5000 0 8000 0 0.30 0.00 false',
  ])
})
