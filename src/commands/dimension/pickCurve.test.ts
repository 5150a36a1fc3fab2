/*
 * Checks that picking chooses by distance between two close lines, and that it looks into a block
 * while still naming the block as the entity. The lines are stored, made into one block, and then
 * picked at three heights.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { pickCurve } from './pickCurve.ts'

test('of the lines in the pick box the nearest is meant, also in a block', async () => {
  const editor = new FakeEditor([core, line, block])
  const { drawing, drawingView: view } = editor
  const across = (y: number) => ({ x1: 0, y1: y, x2: 900, y2: y })
  const transaction = new BatchRequestTransaction(drawing, view)
  const entities = [100, 104].map((y, i) => editor.store('line', i + 1, across(y)))
  // With its base point at the origin the block leaves the lines at heights 100 and 104, so the
  // expected numbers can be read directly.
  createDbExtractInTransaction(transaction, { blockName: 'Wall', basePoint: { x: 0, y: 0 }, entities }, drawing)
  await transaction.commit('block')
  const heightAt = (y: number) => {
    const { curve, entity } = pickCurve(view as never, { x: 500, y }) ?? {}
    return [(curve as { y1: number } | undefined)?.y1, entity?.typeName]
  }
  // At 103.5 the upper line is 0.5 away and the lower one 3.5. At 99 the lower one is nearer, by 1
  // against 5.
  expect([99, 103.5, 105].map(heightAt)).toEqual([
    [100, 'blockReference'],
    [104, 'blockReference'],
    [104, 'blockReference'],
  ])
})
