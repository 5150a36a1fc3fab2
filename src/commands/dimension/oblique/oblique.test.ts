/*
 * Types angles into the command in a fake editor and checks where the dimension line, its other
 * end and the text come to lie. The first test goes through both linear types, both sides and a
 * line that has to move away; the second compares stored angles of dimensions drawn in opposite
 * directions.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbLinearDimension } from '#database/entities/dimension/linear.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import feature from './feature.ts'

const { AlignedDimension, RotatedDimension } = ObjectNameEnum
const p = (x: number, y: number) => ({ x, y })
const round = ({ x, y }: { x: number; y: number }) => [x, y].map((n) => Math.round(n * 100) / 100 + 0)

// An angle of 210° points down, away from the side of the dimension line, so it is followed
// backwards and ends where 30° does. Below, 30° is reversed in the same way: 300 - 86.6 and 100 -
// 50.
test.each([
  // Extension lines 100 long: at 30° they reach 86.6 to the side and 50 up.
  { what: 'rotated', type: RotatedDimension, y1: 100, up: 100, angle: '30', end: [386.6, 150], other: [186.6, 150] },
  { what: 'aligned', type: AlignedDimension, y1: 100, up: 100, angle: '30', end: [386.6, 150], other: [186.6, 150] },
  {
    what: 'seen from the other end',
    type: RotatedDimension,
    y1: 100,
    up: 100,
    angle: '210',
    end: [386.6, 150],
    other: [186.6, 150],
  },
  { what: 'below', type: RotatedDimension, y1: 100, up: -100, angle: '30', end: [213.4, 50], other: [13.4, 50] },
  { what: 'straight again', type: RotatedDimension, y1: 100, up: 100, angle: '0', end: [300, 200], other: [100, 200] },
  // 60 at 30° reach 30 up, 20 below the first point. So the line moves on by twice the 40 that lie between.
  { what: 'too short', type: RotatedDimension, y1: 150, up: 60, angle: '30', end: [421.24, 170], other: [134.64, 170] },
])('$what', async ({ type, y1, up, angle, end, other }) => {
  const editor = new FakeEditor([...dimensionFeatures, feature])
  editor.drawing.fontStore = tinyFonts()
  const points = { linePoint1: p(100, y1), linePoint2: p(300, 100), dimLinePoint: p(300, 100 + up) }
  // The text starts far off at 5, 5, so finding it in the middle afterwards shows that it was
  // placed anew.
  const dimension = editor.store(type, 1, { ...points, rotation: 0, textPt: p(5, 5) }) as DbLinearDimension
  // Null means that the text has no place of its own, and slanting must leave it so.
  const unplaced = editor.store(type, 2, { ...points, rotation: 0, textPt: null })
  editor.drawing.selectSet.addEntities([dimension, unplaced])
  await editor.triggerCmd('dimensionOblique')
  editor.type(angle)
  expect([round(dimension.attrs.dimLinePoint), round(dimension.getOtherDimLinePoint())]).toEqual([end, other])
  // For the first case this is 286.6, 150, halfway between the two ends of the dimension line.
  expect(round(dimension.attrs.textPt as never)).toEqual(
    [(end[0] + other[0]) / 2, end[1]].map((n) => Math.round(n * 100) / 100),
  )
  expect(unplaced.attrs.textPt).toBe(null)
  await editor.settled()
  // Both dimensions go into one batch, and the previews are gone.
  expect([editor.batches, editor.previews.size]).toEqual([['dimensionOblique'], 0])
})

// The second dimension runs from right to left, at 180°. An aligned one reduces that to 0 before
// subtracting, or it would store -150° instead of 30°.
test.each([RotatedDimension, AlignedDimension])('the stored angle is the same from right to left: %s', async (type) => {
  const editor = new FakeEditor([...dimensionFeatures, feature])
  editor.drawing.fontStore = tinyFonts()
  const made = [
    [100, 300],
    [300, 100],
  ].map(([from, to], i) =>
    editor.store(type, i + 1, {
      linePoint1: p(from, 100),
      linePoint2: p(to, 100),
      dimLinePoint: p(to, 200),
      rotation: 0,
    }),
  )
  editor.drawing.selectSet.addEntities(made)
  await editor.triggerCmd('dimensionOblique')
  editor.type('30')
  for (const { attrs } of made) expect(attrs.oblique).toBeCloseTo(Math.PI / 6)
})
