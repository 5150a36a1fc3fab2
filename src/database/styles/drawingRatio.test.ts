/*
 * Checks how a new drawing ratio reaches dimensions, leader styles and the global scale, and that
 * one undo takes it back. `plan` builds a drawing with two dimension styles, a leader style and
 * three dimensions, and hands out functions to read the text heights and change the ratio.
 */
import { expect, test } from 'vitest'
import type { SystemVariable } from '#database/core/drawing/drawing.ts'
import type { DbRotatedDimension } from '#database/entities/dimension/rotated/rotatedDimension.ts'
import { getFrameSetting } from '#database/entities/dimension/frameSetting.ts'
import mleader from '#database/entities/mleader/feature.ts'
import type { DbMLeaderStyle } from '#database/entities/mleader/style.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { createDefaultDimensionStyle, findDimensionStyle } from './dimensionStyles.ts'
import { drawingRatioOf, queueDrawingRatio } from './drawingRatio.ts'
import { createDefaultMLeaderStyle } from './mleaderStyles.ts'

const points = { linePoint1: { x: 0, y: 0 }, linePoint2: { x: 5000, y: 0 }, dimLinePoint: { x: 5000, y: 1000 } }

async function plan(systemVariable: SystemVariable) {
  const editor = new FakeEditor([...dimensionFeatures, mleader], { systemVariable })
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  const standard = await createDefaultDimensionStyle(drawing)
  const detail = await findDimensionStyle(drawing, null, { name: 'Detail', allDim: { fit: { dimScale: 20 } } })
  const leaders = (await createDefaultMLeaderStyle(drawing)) as DbMLeaderStyle
  // The style services return before their commits complete, so this waits for them before
  // dimensions refer to the styles.
  await editor.settled()
  const place = (index: number, attrs: object) =>
    editor.store('rotatedDimension', index, { ...points, ...attrs }) as DbRotatedDimension
  const dimensions = [
    place(1, { styleId: standard.selId }),
    place(2, { styleId: detail.selId }),
    place(3, { styleId: standard.selId, dimensionInfo: { text: { height: 350 }, fit: { dimScale: 1 } } }),
  ]
  // Rounded to hundredths so that floating point remainders don't break the comparison.
  const heights = () => dimensions.map((one) => Math.round(one.toGeoDimension().getFontSize() * 100) / 100)
  const change = async (ratio: number, isFollowed = true) => {
    const transaction = new BatchRequestTransaction(drawing)
    queueDrawingRatio(transaction, ratio, isFollowed)
    await transaction.commit('frameSetting')
  }
  return { editor, drawing, heights, change, leaders }
}

test('another scale of the drawing is followed once by what was made for the one before; undo takes it back', async () => {
  const { editor, drawing, heights, change, leaders } = await plan({ drawingRatio: 100 })
  // Letters of 3.5 make 350 at ratio 100. 'Detail' has its own scale, 3.5 × 20 = 70. The third
  // carries its own height, 350 × 1.
  expect(heights()).toEqual([350, 70, 350])
  await change(50)
  // The first and third are halved with the ratio, 350 × 50 / 100 = 175, while 'Detail' keeps its
  // 70.
  expect([heights(), drawingRatioOf(drawing)]).toEqual([[175, 70, 175], 50])
  expect([editor.systemSetting.globalScale, leaders.attrs.leaderInfo.leaderStructure.scale]).toEqual([50, 50])
  await editor.undo()
  expect([heights(), editor.systemSetting.globalScale]).toEqual([[350, 70, 350], 100])
  // With `isFollowed` false the ratio becomes 200 but existing dimensions keep their heights.
  await change(200, false)
  expect([heights(), drawingRatioOf(drawing)]).toEqual([[350, 70, 350], 200])
})

test('a drawing that says its scale only in the setting of its frame', async () => {
  const { drawing, heights, change } = await plan({})
  const setting = getFrameSetting(drawing)
  // No `drawingRatio` is given here, so the 100 can come only from this text.
  setting.updateProperties((draft) => {
    draft.frameScale = '1:100'
  })
  expect([heights()[0], drawingRatioOf(drawing)]).toEqual([350, 100])
  await change(50)
  expect([heights()[0], drawingRatioOf(drawing)]).toEqual([175, 50])
})
