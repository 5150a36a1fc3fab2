/*
 * Runs a well and two labels through a fake editor, one on the well and one 5000 away, to check
 * what a label takes over from its well. Each step commits one transaction and can be undone by
 * itself, and later steps build on the state that the undos leave. The labels are compared as
 * short strings of start, turn and texts.
 */
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import pipes from '../pipe/feature.ts'
import feature from './feature.ts'
import type { DbLayoutWell } from './well.ts'
import type { DbWellDimension } from './wellDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })

test('the label of a well goes with it and tells its number and heights, but for what somebody has written', async () => {
  const editor = new FakeEditor([...dimensionFeatures, pipes, feature])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const step = async (fill: (transaction: BatchRequestTransaction) => void) => {
    const transaction = new BatchRequestTransaction(drawing, editor.drawingView)
    fill(transaction)
    await transaction.commit('test')
  }
  const size = { rotate: 0, sx: 700, sy: 700, sz: 1 }
  // 'deep' isn't among the followed names below, so it has to survive every step.
  const texts = { serialNumber: 'Y1', topElevation: '0.000', bottomElevation: 'deep' }
  let [well, label, other]: DbEntity[] = []
  await step((transaction) => {
    const customedProps = { number: 'Y1', hight: 0, wellDiameter: 700, pipeType: '雨水' }
    well = transaction.newEntity<DbLayoutWell>('layoutWell', { ...size, position: p(0, 0), customedProps })
    const labelAt = (position: Point) =>
      transaction.newEntity<DbWellDimension>('wellDim', {
        position,
        customedProps: { ...texts, turnPoint: p(1000, 1000), followed: ['serialNumber', 'topElevation'] },
      })
    label = labelAt(p(0, 0))
    // No well stands there, so this one must stay untouched throughout.
    other = labelAt(p(5000, 0))
  })
  const told = ({ attrs: { position, customedProps } }: DbEntity) => {
    const { turnPoint, serialNumber, topElevation, bottomElevation } = customedProps
    return [position.x, turnPoint.x, serialNumber, topElevation, bottomElevation].join(' ')
  }

  await step((transaction) => {
    well.translate?.(p(300, 0))
    well.replaceAttrs({ ...well.attrs, customedProps: { ...well.attrs.customedProps, number: 'Y7', hight: 1.2 } })
    // Only the well is reported as changed; the label has to be brought along during the commit.
    transaction.updateEntity(well)
  })
  // Both points of the first label moved by 300, and the height 1.2 is written with three
  // decimals.
  expect([label, other].map(told)).toEqual(['300 1300 Y7 1.200 deep', '5000 1000 Y1 0.000 deep'])
  const number = (value: string) => (transaction: BatchRequestTransaction) => {
    well.replaceAttrs({ ...well.attrs, customedProps: { ...well.attrs.customedProps, number: value } })
    transaction.updateEntity(well)
  }

  // Moved aside it goes on beginning at its well, and telling of it.
  await step((transaction) => {
    label.translate?.(p(4000, 0))
    transaction.updateEntity(label)
  })
  await step(number('Y8'))
  // The start returned from 4300 to the well at 300, while the turn stayed at 5300.
  expect(told(label)).toBe('300 5300 Y8 1.200 deep')
  // Takes back the number and the move aside, so well and label are at 300 again, with Y7.
  await editor.commitUndo()
  await editor.commitUndo()

  // Both are moved: it doesn't go twice as far. What is written into it stays.
  await step((transaction) => {
    for (const one of [well, label]) one.translate?.(p(100, 0))
    ;(label as DbWellDimension).editEntityByUIParams({ serialNumber: 'last one' })
    for (const one of [well, label]) transaction.updateEntity(one)
  })
  // The turn went from 1300 to 1400, not to 1500, and the well's Y7 didn't replace the written
  // text.
  expect(told(label)).toBe('400 1400 last one 1.200 deep')
  await editor.commitUndo()
  await editor.commitUndo()
  expect(told(label)).toBe('0 1000 Y1 0.000 deep')

  // The label that names the well goes with it; the one that belongs to no well remains.
  await step((transaction) => transaction.destroyEntity(well))
  expect([label, other].map((one) => one.isDestroyed())).toEqual([true, false])
})
