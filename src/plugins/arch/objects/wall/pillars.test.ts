/*
 * Follows one level wall while a pillar is put on it, moved and removed, and reads after each step
 * where the wall's faces begin and end. The steps build on each other in a single drawing, so
 * their order matters.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../shared/feature.ts'
import pillars from '../pillar/feature.ts'
import walls from './feature.ts'
import type { DbWall } from './wall.ts'

test('a pillar in the middle of a wall divides it, and the wall is whole when the pillar has gone', async () => {
  const editor = new FakeEditor([core, line, arc, hatch, block, shared, walls, pillars])
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(editor.drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  const stored = () => editor.drawing.entities().filter(({ typeName }) => typeName === 'wall') as DbWall[]
  // Takes the first two entities of each stored wall, which are its faces, as rounded "from-to"
  // stretches in x.
  const faces = () =>
    stored().map((wall) =>
      wall
        .extract()
        .entities()
        .map(({ attrs: { x1, x2 } }) => [x1, x2].map(Math.round).join('-'))
        .slice(0, 2),
    )
  await step((t) => t.newEntity('wall', { customedProps: { start: { x: 0, y: 0 }, end: { x: 9000, y: 0 } } }))
  const size = { horizontalSpace: 400, verticalSpace: 400 }
  // A little beside the axis.
  await step((t) => t.newEntity('pillar', { ...size, position: { x: 3000, y: 20 } }))
  // The pillar is 400 wide around 3000, so the faces stop at 2800 and go on at 3200.
  expect(faces()).toEqual([
    ['0-2800', '0-2800'],
    ['3200-9000', '3200-9000'],
  ])
  const pillar = editor.drawing.entities().find(({ typeName }) => typeName === 'pillar')
  // One piece has the pillar at its end and the other at its start, so whichever field is set is
  // taken.
  expect(stored().map(({ customedProps: own }) => own.startPillarId ?? own.endPillarId)).toEqual([
    pillar?.id,
    pillar?.id,
  ])
  await step((t) => {
    pillar?.translate?.({ x: 2000, y: 0 })
    if (pillar) t.updateEntity(pillar)
  })
  // The old cut at 3000 has closed, and the pillar now around 5000 stops the faces at 4800.
  expect(faces()[0]).toEqual(['0-4800', '0-4800'])
  await step((t) => t.destroyEntity(pillar))
  expect(faces()).toEqual([['0-9000', '0-9000']])

  // A wall that begins in a pillar and is divided farther on: the rest has nothing to do with it.
  await step((t) => t.newEntity('pillar', { ...size, position: { x: 0, y: 0 } }))
  await step((t) => t.newEntity('wall', { customedProps: { start: { x: 4000, y: 0 }, end: { x: 4000, y: 3000 } } }))
  // Three walls are stored now: 0 to 4000, 4000 to 9000 and the upright one. Only the first
  // touches the pillar.
  expect(stored().filter(({ customedProps: own }) => own.startPillarId ?? own.endPillarId)).toHaveLength(1)
})
