/*
 * Places radius and diameter dimensions on a circle, an arc, an arc of a polyline and a circle in
 * a block, and follows them through changes of what they measure. Each shape has radius 50 and its
 * top at y 250, so one set of expected points serves them all. Changes go through real
 * transactions, since it is the commit that brings the dimension up to date, and undo is checked
 * along with them.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import erase from '#commands/modify/erase/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { mirroring, moving, scaling, turning } from '#database/entities/base/motions.ts'
import diametric from '#database/entities/dimension/diametric/feature.ts'
import entity from '#database/entities/dimension/radial/feature.ts'
import type { DbRadialDimension } from '#database/entities/dimension/radial/radialDimension.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import linear from '../feature.ts'
import feature from './feature.ts'

const { Arc, BlockReference, Circle, DiametricDimension, PolylinePlus, RadialDimension } = ObjectNameEnum

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, entity, diametric, linear, feature, erase])
  const { drawing } = editor
  drawing.fontStore = tinyFonts()
  // All of them 50 large, with their centres in a row; the arcs are their upper halves.
  editor.store(Circle, 1, { cx: 100, cy: 200, radius: 50 })
  // From the right end to the left one, 100 apart, so with radius 50 the centre lies halfway
  // between them.
  const half = { radius: 50, isLargeArc: false, isSweep: false }
  editor.store(Arc, 2, { start: { x: 450, y: 200 }, end: { x: 350, y: 200 }, ...half })
  const segment = { type: 'arc', startPoint: { x: 750, y: 200 }, endPoint: { x: 650, y: 200 }, ...half }
  editor.store(PolylinePlus, 3, { dataArray: [segment] })
  // A radius of 25, which the reference below doubles to 50. The circle sits at the block's
  // origin, so its centre falls on the position of the reference.
  const nestedEntities = [{ typeName: Circle, cx: 0, cy: 0, radius: 25 }]
  const block = drawing.createExtract({ id: `33:${'0'.repeat(32)}:8`, name: 'ring', nestedEntities })
  drawing.extracts.push(block)
  editor.store(BlockReference, 4, { extractId: block.selId, position: { x: 1000, y: 200 }, sx: 2, sy: 2, rotate: 0 })
})

const isRadial = ({ typeName }: DbEntity) => typeName === RadialDimension || typeName === DiametricDimension
/**
 * Undefined when there is none, which the tests use to show that nothing was placed or that undo
 * has removed it.
 */
const made = () => editor.drawing.entities().findLast(isRadial) as DbRadialDimension
/**
 * Rounded to thousandths against noise from turning. Adding 0 makes -0 a plain 0, as toEqual tells
 * the two apart.
 */
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1000) / 1000 + 0)
/**
 * A radius dimension has a centre and a diameter dimension the far end of its chord, so the first
 * point is whichever of them exists.
 */
const pointsOf = ({ attrs }: DbEntity) =>
  [attrs.center ?? attrs.farChordPoint, attrs.chordPoint, attrs.textPt].map((point) => at(point as Point))
/**
 * Works out the expected points from the matrix alone, independently of the code that moves the
 * dimension.
 */
const apply = ({ a, b, c, d, tx, ty }: MatrixRecord, [x, y]: number[]) =>
  at({ x: a * x + c * y + tx, y: b * x + d * y + ty })

/** Picked at its top, and placed 40 above that. */
async function place(command: string, x: number): Promise<void> {
  await editor.triggerCmd(command)
  editor.click(x, 250)
  editor.move(x, 290)
}
/**
 * The order counts from 1, like the numbers under which the shapes were stored.
 */
async function change(order: number, tf: MatrixRecord): Promise<void> {
  const changed = editor.drawing.entities()[order - 1]
  const transaction = new BatchRequestTransaction(editor.drawing)
  changed.transformBy(tf)
  transaction.updateEntity(changed)
  await transaction.commit('change')
}

test.each([
  { of: 'a circle', order: 1, x: 100 },
  { of: 'an arc', order: 2, x: 400 },
  { of: 'an arc of a polyline', order: 3, x: 700 },
  { of: 'a circle in a block', order: 4, x: 1000 },
])('of $of: what was shown is stored, and follows it', async ({ order, x }) => {
  // The lowest of the expected points: the centre at 200 for a radius, the opposite side of the
  // circle at 150 for a diameter.
  for (const [command, bottom] of [
    ['radialDimension', 200],
    ['diametricDimension', 150],
  ] as const) {
    await place(command, x)
    const points = [
      [x, bottom],
      [x, 250],
      [x, 290],
    ]
    // The preview is read before the click, so that what was shown can be compared with what is
    // stored.
    const [shown] = [...editor.previews].filter(isRadial)
    expect(pointsOf(shown)).toEqual(points)
    editor.click(x, 290)
    expect(pointsOf(made())).toEqual(points)
    expect(made().getAssociatedEntities()).toEqual([editor.drawing.entities()[order - 1]])
    expect(made().layer?.attrs.name).not.toBe('0')

    const motions = [moving({ x: 30, y: -20 }), mirroring({ x: 0, y: 0 }, { x: 1, y: 0 })]
    // A circle has nothing that shows how it was turned.
    if (order > 1) motions.push(turning(Math.PI / 2, { x: 0, y: 0 }))
    // The plain circle is only moved; the other shapes are mirrored and turned as well.
    for (const tf of order > 1 ? motions : [motions[0]]) {
      await change(order, tf)
      expect(pointsOf(made())).toEqual(points.map((point) => apply(tf, point)))
      // One undo takes back the change of the shape and that of the dimension together.
      await editor.undo()
      expect(pointsOf(made())).toEqual(points)
    }
    // Doubled about its centre the radius is 100, so the chord point goes to 300 and the far end
    // to 100. The text keeps its 40 beyond the curve and stands at 340, not at 380 as it would if
    // it were scaled too.
    await change(order, scaling({ x, y: 200 }, 2))
    expect(pointsOf(made())).toEqual([
      [x, bottom === 200 ? 200 : 100],
      [x, 300],
      [x, 340],
    ])
    // The first undo takes back the scaling and the second the placing, so the next command starts
    // without a dimension.
    await editor.undo()
    await editor.undo()
    expect(made()).toBeUndefined()
  }
})

test('it outlives its circle, and undo ties it to it again', async () => {
  await place('radialDimension', 100)
  editor.click(100, 290)
  await editor.settled()
  editor.drawing.selectSet.addEntities([editor.drawing.entities()[0]])
  editor.triggerCmd('destroy')
  await editor.settled()
  // Without its circle the dimension has no associated entity, but keeps the place of its text.
  expect([made().getAssociatedEntities(), pointsOf(made())[2]]).toEqual([[], [100, 290]])
  await editor.undo()
  // Moving the restored circle by 10 proves the tie, as the text goes from 100 to 110.
  await change(1, moving({ x: 10, y: 0 }))
  expect(pointsOf(made())[2]).toEqual([110, 290])
})

test('a typed length counts from the centre; at the centre itself nothing is placed', async () => {
  await place('radialDimension', 100)
  // A click on the centre gives no direction, so a hint appears and the command goes on waiting
  // for a place.
  editor.click(100, 200)
  expect([editor.inputViewController.hint, made()]).toEqual(['tips.draw.impossible', undefined])
  editor.move(200, 200)
  // The pointer gives the direction and the number the distance: 120 to the right of the centre at
  // 100 is 220.
  editor.type('120')
  expect(at(made().attrs.textPt as Point)).toEqual([220, 200])
})
