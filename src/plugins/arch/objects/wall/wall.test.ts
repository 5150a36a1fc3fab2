import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../shared/feature.ts'
import walls from './feature.ts'
import type { DbWall } from './wall.ts'
import type { WallParams } from './wallProps.ts'

let editor: FakeEditor

beforeEach(() => {
  editor = new FakeEditor([core, line, arc, hatch, block, shared, walls])
})

const p = (x: number, y: number): Point => ({ x, y })
const round = ({ x, y }: Point) => [Math.round(x), Math.round(y)]

async function step(fill: (transaction: BatchRequestTransaction) => void): Promise<void> {
  const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
  fill(transaction)
  await transaction.commit('test')
}
const draw = (...list: (Partial<WallParams> & { start: Point; end: Point })[]) =>
  step((transaction) => {
    for (const customedProps of list) transaction.newEntity('wall', { customedProps })
  })
const stored = () => editor.drawing.entities().filter((entity): entity is DbWall => entity.typeName === 'wall')
const spans = () => stored().map((wall) => [...round(wall.start()), ...round(wall.end())])

test('a wall that ends on another one divides it, and leaves it whole when it goes', async () => {
  await draw({ start: p(0, 0), end: p(5000, 0) })
  await draw({ start: p(2000, 0), end: p(2000, 3000) })
  expect(spans()).toEqual([
    [0, 0, 2000, 0],
    [2000, 0, 2000, 3000],
    [2000, 0, 5000, 0],
  ])
  const [, stub] = stored()
  expect([stub.widthData.startLeft, stub.widthData.startRight].map(round)).toEqual([
    [1900, 100],
    [2100, 100],
  ])
  await step((transaction) => transaction.destroyEntity(stub))
  expect(spans()).toEqual([[0, 0, 5000, 0]])
  await editor.commitUndo()
  expect(spans()).toHaveLength(3)
})
