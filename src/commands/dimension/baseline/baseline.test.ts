/*
 * Checks dimensions stacked from one measured point: which end of the picked base they share, how
 * far apart their lines lie, and what is stored. The command is driven by clicks and keys in a
 * fake editor, and the stored models are read afterwards.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import dimension from '../feature.ts'
import feature from './feature.ts'

const { Line, RotatedDimension } = ObjectNameEnum

// A pick at x 110 is near the extension line at 100, so 100 becomes the shared point; 290 is near
// the one at 300.
test.each([
  { nearest: 'first', pick: [110, 200], to: [500, 700], lines: [100, 500, 700] },
  { nearest: 'second', pick: [290, 200], to: [500, 700], lines: [300, 500, 700] },
])('dimensions from the $nearest extension line, one above the other, in one step', async ({ pick, to, lines }) => {
  const editor = new FakeEditor([...dimensionFeatures, dimension, feature])
  editor.drawing.fontStore = tinyFonts()
  const ground = editor.store(Line, 1, { x1: 500, y1: 100, x2: 700, y2: 100 })
  const base = { linePoint1: { x: 100, y: 100 }, linePoint2: { x: 300, y: 100 }, dimLinePoint: { x: 300, y: 200 } }
  editor.store(RotatedDimension, 2, { ...base, rotation: 0, color: '3', dimensionInfo: { fit: { dimScale: 10 } } })
  await editor.triggerCmd('baselineDimension')
  // Nothing lies here, so the stage gives a hint and goes on waiting for a base.
  editor.click(800, 800)
  expect(editor.inputViewController.hint).toBe('tips.draw.impossible')
  editor.click(pick[0], pick[1])
  for (const x of to) editor.click(x, 100)
  // Taken back, and placed again.
  await editor.undo()
  editor.click(700, 100)
  // One of its own is a base too; then nothing more is wanted.
  editor.key('Enter')
  // This hits the second new dimension, whose line lies at 200 + 2 * 47.5 = 295, near its end at
  // 700. So the next one measures from 700 and lies at 342.5.
  editor.click(690, 295)
  editor.click(400, 100)
  editor.key('Enter')
  editor.key('Enter')
  const made = editor.drawing.getModelsByTypeName(RotatedDimension).slice(1)
  // The letters are 35 high, with 6.25 below and above them.
  expect(
    made.map(({ attrs: { linePoint1, linePoint2, dimLinePoint } }) => [linePoint1.x, linePoint2.x, dimLinePoint]),
  ).toEqual([
    [lines[0], 500, { x: 500, y: 247.5 }],
    [lines[0], 700, { x: 700, y: 295 }],
    [700, 400, { x: 400, y: 342.5 }],
  ])
  expect([made[0].attrs.color, editor.activeCmd, editor.previews.size]).toEqual(['3', undefined, 0])
  // Each of the three new dimensions has a measured point on an end of this line: 500, 700 and
  // again 700.
  expect(ground.attrs.reactorIds).toHaveLength(3)
  await editor.settled()
  expect(editor.batches).toEqual(['BaselineDimensionCmd'])
})

// Above, the letters of the base reach 6.25 + 35 = 41.25 beyond its line, and a gap of 6.25 makes
// 47.5. Below, the letters of the next dimension reach back by 41.25; with 12.5 of extension line
// and the gap that makes 60.
test.each([
  { side: 'above', at: 200, step: 47.5 },
  // Extension lines go on for 12.5.
  { side: 'below', at: -100, step: 60 },
])('$side an object the letters keep clear of the lines', async ({ at, step }) => {
  const editor = new FakeEditor([...dimensionFeatures, dimension, feature])
  editor.drawing.fontStore = tinyFonts()
  const base = { linePoint1: { x: 100, y: 100 }, linePoint2: { x: 300, y: 100 }, dimLinePoint: { x: 300, y: at } }
  editor.store(RotatedDimension, 2, { ...base, rotation: 0, dimensionInfo: { fit: { dimScale: 10 } } })
  await editor.triggerCmd('baselineDimension')
  editor.click(110, at)
  for (const x of [500, 700]) editor.click(x, 100)
  editor.key('Enter')
  editor.key('Enter')
  const heights = editor.drawing
    .getModelsByTypeName(RotatedDimension)
    .map(({ attrs }) => attrs.dimLinePoint.y as number)
  // Letters of 35, with 6.25 on both sides.
  expect(heights.map((y) => Math.abs(y - at))).toEqual([0, step, 2 * step])
})
