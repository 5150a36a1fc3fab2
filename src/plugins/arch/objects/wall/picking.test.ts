/*
 * Checks which object a click finds where a wall, a pillar and a line on the axis layer lie on top
 * of one another. The objects are committed in two steps, so the line comes after the other two,
 * and then points along y = 0 are looked up by the type name of what is found there.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { doteLayer } from '../../shared/axisLayers.ts'
import shared from '../../shared/feature.ts'
import pillars from '../pillar/feature.ts'
import walls from './feature.ts'

test('between the faces of a wall or a column they are meant, and an axis where nothing else lies', async () => {
  const editor = new FakeEditor([core, line, arc, hatch, block, shared, walls, pillars])
  const { drawing, drawingView } = editor
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(drawing, drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  await step((t) => {
    t.newEntity('wall', { customedProps: { start: { x: 0, y: 0 }, end: { x: 9000, y: 0 } } })
    t.newEntity('pillar', { horizontalSpace: 400, verticalSpace: 400, position: { x: 3000, y: 0 } })
  })
  // Drawn last, the axis lies on top.
  await step((t) => {
    // The pillar covers x from 2800 to 3200, and the line runs 2000 past the left end of the wall
    // and 3000 past the right one.
    const layerId = t.newLayer(doteLayer as LayerAttrs)?.selId
    t.newEntity('line', { x1: -2000, y1: 0, x2: 12000, y2: 0, layerId })
  })
  const pick = (x: number, y = 0) => drawingView.getSelectUtil().getEntityByPos({ x, y })?.typeName
  // Here the line lies over all four points and still must not be found.
  expect([1500, 3000, 6000, 8900].map((x) => pick(x))).toEqual(['wall', 'pillar', 'wall', 'wall'])
  // Both points are outside the wall's 0 to 9000 and inside the line's -2000 to 12000.
  expect([-1000, 10_000].map((x) => pick(x))).toEqual(['line', 'line'])
})
