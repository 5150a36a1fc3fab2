/*
 * Checks that a chain of dimensions over two sprinklers and a wall is measured anew as the wall
 * turns. Each step fills a transaction of its own and commits it, since the followers under test
 * run with a commit. The turns add up, so every expectation depends on the steps before it.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import block from '#database/entities/block/feature.ts'
import type { ChainItem } from '#database/entities/dimension/continued/chain.ts'
import dimensions from '#database/entities/dimension/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import text from '#database/entities/text/feature.ts'
import { nameFollower } from '#database/entities/dimension/following.ts'
import type { Point } from '#geometry/base/types.ts'
import walls from '#plugins/arch/objects/wall/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import valves from './feature.ts'

const p = (x: number, y: number): Point => ({ x, y })

test('sprinklers are measured straight on to a wall that turns, until it no longer stands before them', async () => {
  const editor = new FakeEditor([core, block, dimensions, line, polyline, symbol, text, walls, valves])
  const { drawing } = editor
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  let [wall, chain]: DbEntity[] = []
  await step((transaction) => {
    const nozzles = [1000, 4000].map((x) => transaction.newEntity('nozzle', { position: p(x, 0) }) as DbEntity)
    const customedProps = { start: p(6000, -2000), end: p(6000, 2000), leftWidth: 100, rightWidth: 100 }
    wall = transaction.newEntity('wall', { customedProps }) as DbEntity
    // The middle of the wall is at 6000 and its half width is 100, so the face towards the
    // sprinklers is at 5900.
    const stops = [p(1000, 0), p(4000, 0), p(5900, 0)]
    const on = [...nozzles, wall].map(({ selId }) => ({ on: [selId] }))
    // Two items for three stops: the second sprinkler ends the first item and starts the second,
    // with the same tie in both.
    const alignedDimensions = stops.slice(1).map((linePoint2, i) => ({
      ...{ linePoint1: stops[i], linePoint2, dimLinePoint: p(linePoint2.x, 500) },
      ...{ startTie: on[i], endTie: on[i + 1] },
    }))
    chain = transaction.newEntity('continueDimension', {
      customedProps: { drawingRatio: 100, alignedDimensions },
    }) as DbEntity
    // followNozzleSizes finds a chain through the names kept with the wall, so a chain not named
    // there would stay as it was.
    for (const one of [...nozzles, wall]) nameFollower(one, [chain.selId])
  })
  const lengths = () =>
    (chain.attrs.customedProps.alignedDimensions as ChainItem[]).map(({ linePoint1, linePoint2 }) =>
      Math.round(linePoint2.x - linePoint1.x),
    )
  const turn = (degrees: number) =>
    step((transaction) => {
      wall.rotate?.((degrees * Math.PI) / 180, p(6000, 0))
      transaction.updateEntity(wall)
    })
  expect(lengths()).toEqual([3000, 1900])
  // The near face now crosses the row at 6000 - 100 / cos 60° = 5800, which is 1800 from the
  // sprinkler at 4000.
  await turn(60)
  // Half of its thickness by the cosine of the angle before its middle.
  expect(lengths()).toEqual([3000, 1800])
  // Square to the row again, the wall is met at 5900 as in the beginning.
  await turn(-60)
  expect(lengths()).toEqual([3000, 1900])
  // The faces now run along the row, 100 to either side, and never cross it. The chain loses its
  // last item and keeps the 3000 between the sprinklers.
  await turn(90)
  expect(lengths()).toEqual([3000])
})
