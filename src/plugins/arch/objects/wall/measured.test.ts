import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import dimensions from '#commands/dimension/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../shared/feature.ts'
import walls from './feature.ts'
import type { DbWall } from './wall.ts'

const p = (x: number, y: number): Point => ({ x, y })

test('a wall that is dragged beside another ends on its axis, and so does its dimension, whichever is older', async () => {
  const editor = new FakeEditor([...dimensionFeatures, dimensions, shared, walls])
  editor.drawing.fontStore = tinyFonts()
  const measure = async (from: Point, to: Point) => {
    await editor.triggerCmd('alignedDimension')
    for (const { x, y } of [from, to, p(from.x, from.y + 500)]) editor.click(x, y)
    await editor.settled()
    return editor.drawing.entities().findLast(({ typeName }) => typeName === ObjectNameEnum.AlignedDimension)
  }
  editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: -900, x2: 500, y2: -900 })
  await measure(p(0, -900), p(500, -900))
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  let wall: DbWall | undefined
  await step((transaction) => {
    transaction.newEntity('wall', { customedProps: { start: p(3000, -2000), end: p(3000, 2000) } })
    wall = transaction.newEntity<DbWall>('wall', { customedProps: { start: p(0, 0), end: p(2000, 0) } })
  })
  const dimension = await measure(p(0, 0), p(2000, 0))
  await step((transaction) => {
    // Just within the face of the other wall.
    wall?.write({ end: p(2950, 0) })
    transaction.updateEntity(wall as DbWall)
  })
  expect(wall?.customedProps.end).toEqual(p(3000, 0))
  expect(dimension?.attrs.linePoint2).toMatchObject(p(3000, 0))
})
