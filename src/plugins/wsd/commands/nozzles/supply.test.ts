/*
 * Checks that a pipe lying over two others is reported as doubled and left out of the counts. The
 * pipes and sprinklers are committed to a fake editor first, since supplyBehind searches the
 * drawing for them.
 */
import { expect, test, vi } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import pipes from '../../objects/pipe/feature.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import nozzles from '../../objects/valve/feature.ts'
import { supplyBehind } from './supply.ts'

test('pipes that older drawings have on each other are one for sizing, and the one on top is told', async () => {
  const editor = new FakeEditor([core, block, symbol, pipes, nozzles])
  const { drawing } = editor
  const pipe = (x1: number, y1: number, x2: number, y2: number) => {
    const [startPoint, endPoint] = [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]
    const pipeItem = { type: 'line', startPoint, endPoint, startWidth: 0, endWidth: 0 }
    return { typeName: 'waterPipe', customedProps: { type: '喷淋', pipeItem } }
  }
  // They are stored as they are, as older programs did.
  vi.spyOn(drawing.followers, 'add').mockImplementation(() => undefined)
  const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
  // The first two make a line from 0 to 9000, the third branches off at 4000, and the fourth
  // covers the whole line.
  const stored = [pipe(0, 0, 4000, 0), pipe(4000, 0, 9000, 0), pipe(4000, 0, 4000, 3000), pipe(0, 0, 9000, 0)]
  const made = stored.map(({ typeName, ...attrs }) => transaction.newEntity<DbWaterPipe>(typeName, attrs))
  // One sprinkler at the end of the branch, (4000, 3000), and one at the end of the line, (9000,
  // 0).
  for (const x of [4000, 9000])
    transaction.newEntity('nozzle', { position: { x, y: x === 4000 ? 3000 : 0 }, customedProps: { pipeIds: [] } })
  await transaction.commit('test')
  const supply = supplyBehind(made[3], drawing)
  // The covering pipe is the one asked about, yet counting starts at the first piece, which shares
  // its start. That one feeds both sprinklers, the next two feed one each, and the covering pipe
  // has no count.
  expect(made.map((one) => supply?.counts.get(one))).toEqual([2, 1, 1, undefined])
  expect([...(supply?.doubled ?? [])]).toEqual([made[3]])
})
