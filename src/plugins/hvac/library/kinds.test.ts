/*
 * Checks in which size and position each kind of device is stored when it is made from drawn
 * shapes. One frame of 600×300 is run through several kinds, and the box of the result is compared
 * along with the usual size that is remembered.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import circle from '#database/entities/circle/feature.ts'
import ellipse from '#database/entities/ellipse/feature.ts'
import line from '#database/entities/line/feature.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { deviceKinds } from './kinds.ts'

const { drawing } = new FakeEditor([core, line, circle, ellipse])
const drawn = (typeName: string, attrs: object) =>
  drawing.createTempEntity<DbEntity>(typeName, { color: '7', ...attrs })
/**
 * Returns the box in place of the shapes, next to whatever else the kind gives. The ratio is 100,
 * so a pipe valve 600 long is kept 6 long.
 */
const made = (name: string, shapes: DbEntity[]) => {
  const { shapes: kept = [], ...more } =
    deviceKinds(100)
      .find((kind) => kind.name === name)
      ?.make?.(shapes) ?? {}
  const { minX, minY, maxX, maxY } = mergeBboxArray(kept.map((shape) => shape.bbox()))
  return { ...more, box: [minX, minY, maxX, maxY].map((value) => Math.round(value * 100) / 100 + 0) }
}

test('a symbol of each kind is kept in the size by which it is scaled when it is placed', () => {
  // 600 × 300 with a circle that touches both long sides.
  const frame = [
    drawn('line', { x1: 0, y1: 0, x2: 600, y2: 0 }),
    drawn('line', { x1: 0, y1: 300, x2: 600, y2: 300 }),
    drawn('circle', { cx: 300, cy: 150, radius: 150 }),
  ]
  const usual = { length: 600, width: 300 }
  const vent = { usual: { ...usual, parent: '百叶风口', isCircle: false }, box: [-500, -500, 500, 500] }
  expect(made('百叶风口', frame)).toEqual(vent)
  // A damper is stretched to 500×1000 but remembers the drawn 600×300; unlike a vent it has no
  // parent.
  expect(made('风阀', frame)).toEqual({ usual, box: [-250, -500, 250, 500] })
  expect(made('室内机', frame)).toEqual({ box: [-300, -150, 300, 150] })
  // On the pipe through its middle, unless a base point says where the pipe runs.
  expect(made('水管阀件', frame)).toEqual({ box: [-3, -1.5, 3, 1.5] })
  const onBase = frame.map((shape) => shape.clone())
  // The lower left corner now lies at (-300, -100), away from the origin, so the origin counts as
  // the base point. Only x is centred, and y from -100 to 200 becomes -1 to 2.
  for (const shape of onBase) shape.transformBy(new Matrix().translate(-300, -100))
  expect(made('水管阀件', onBase)).toEqual({ box: [-3, -1, 3, 2] })
  // The shapes handed in belong to the drawing and must stay untouched; only clones are moved and
  // scaled.
  expect(frame[0].attrs).toMatchObject({ x1: 0, x2: 600 })
  // One line has no width that could be stretched.
  expect(made('条缝风口', [frame[0]]).box).toEqual([-500, 0, 500, 0])
})
