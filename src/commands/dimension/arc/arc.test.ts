/*
 * Runs the arc length dimension command in a fake editor, on a lone arc and on the arc of a
 * polyline. The tests check that the preview matches what is stored, that the dimension follows
 * its arc through edits and undo, and that it is still made when the arc vanishes halfway. The
 * last one measures a part of an arc with the text set apart.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { mirroring, moving, scaling, turning } from '#database/entities/base/motions.ts'
import type { DbArcLengthDimension } from '#database/entities/dimension/arc/arcLengthDimension.ts'
import entity from '#database/entities/dimension/arc/feature.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import linear from '../feature.ts'
import feature from './feature.ts'

const { Arc, ArcLengthDimension, PolylinePlus } = ObjectNameEnum

let editor: FakeEditor
// The orders 1 and 2 used below follow from the order of storing. The lone half circle is about
// (200, 200), the one in the polyline about (500, 200).
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, entity, linear, feature])
  editor.drawing.fontStore = tinyFonts()
  // The upper half of a circle, alone and behind a straight piece.
  const half = { radius: 100, isLargeArc: false, isSweep: false }
  editor.store(Arc, 1, { start: { x: 300, y: 200 }, end: { x: 100, y: 200 }, ...half })
  const [a, b, c] = [700, 600, 400].map((x) => ({ x, y: 200 }))
  const items = [
    { type: 'line', startPoint: a, endPoint: b },
    { type: 'arc', startPoint: b, endPoint: c, ...half },
  ]
  editor.store(PolylinePlus, 2, { dataArray: items })
})

const isLength = ({ typeName }: DbEntity) => typeName === ArcLengthDimension
const made = () => editor.drawing.entities().findLast(isLength) as DbArcLengthDimension
/**
 * Adding 0 turns -0 into 0, which `toEqual` would tell apart.
 */
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1000) / 1000 + 0)
const pointsOf = ({ attrs }: DbEntity) =>
  [attrs.linePoint1, attrs.linePoint2, attrs.arcPoint].map((point) => at(point as Point))
const apply = ({ a, b, c, d, tx, ty }: MatrixRecord, [x, y]: number[]) =>
  at({ x: a * x + c * y + tx, y: b * x + d * y + ty })
async function change(order: number, tf: MatrixRecord): Promise<void> {
  const changed = editor.drawing.entities()[order - 1]
  const transaction = new BatchRequestTransaction(editor.drawing)
  changed.transformBy(tf)
  transaction.updateEntity(changed)
  await transaction.commit('change')
}

// `x` is that of the arc's center, so (x, 300) is the top of either half circle.
test.each([
  { of: 'an arc', order: 1, x: 200 },
  { of: 'an arc of a polyline', order: 2, x: 500 },
])('of $of: what was shown is stored, and follows it', async ({ order, x }) => {
  await editor.triggerCmd('arcDimension')
  editor.click(x, 300)
  editor.move(x, 340)
  const points = [
    [x + 100, 200],
    [x - 100, 200],
    [x, 340],
  ]
  expect(pointsOf([...editor.previews].find(isLength) as DbEntity)).toEqual(points)
  editor.click(x, 340)
  expect(pointsOf(made())).toEqual(points)
  // Half the circumference at radius 100, about 314.16.
  expect(made().toGeoDimension().getMeasurement()).toBeCloseTo(100 * Math.PI)
  expect(made().getAssociatedEntities()).toEqual([editor.drawing.entities()[order - 1]])

  const origin = { x: 0, y: 0 }
  // Each motion is undone before the next, so all three start from the same points.
  for (const tf of [moving({ x: 30, y: -20 }), turning(Math.PI / 2, origin), mirroring(origin, { x: 0, y: 1 })]) {
    await change(order, tf)
    expect(pointsOf(made())).toEqual(points.map((point) => apply(tf, point)))
    await editor.undo()
    expect(pointsOf(made())).toEqual(points)
  }
  // It stays 40 beside the arc.
  await change(order, scaling({ x, y: 200 }, 2))
  expect(pointsOf(made())).toEqual([
    [x + 200, 200],
    [x - 200, 200],
    [x, 440],
  ])
  // The first undo takes back the scaling, the second the dimension itself.
  await editor.undo()
  await editor.undo()
  expect(made()).toBeUndefined()
})

test('an arc that a colleague has erased meanwhile is measured all the same, and nothing follows it', async () => {
  const [arc] = editor.drawing.entities()
  await editor.triggerCmd('arcDimension')
  editor.click(200, 300)
  // The erasing is committed between the pick and the placing, while the command still holds the
  // picked arc.
  const transaction = new BatchRequestTransaction(editor.drawing)
  transaction.destroyEntity(arc)
  await transaction.commit('erase')
  editor.click(200, 340)
  await editor.settled()
  expect([arc.isDestroyed(), made().isTied, editor.drawing.dimAssocs]).toEqual([true, false, []])
})

test('a part of an arc, with the text apart', async () => {
  await editor.triggerCmd('arcDimension')
  editor.click(200, 300)
  editor.type('p')
  // The point nearest to this click is the top of the arc, (200, 300), and the next click at (200,
  // 400) leads to the same one.
  editor.click(200, 320)
  // The same place of the arc measures nothing.
  editor.click(200, 400)
  expect(editor.inputViewController.hint).toBe('tips.draw.impossible')
  // This is below the half circle, so the nearest place on it is its end (100, 200). From the top
  // to there is a quarter of the circle, 50π.
  editor.click(50, 150)
  editor.type('l')
  // With the leader this click places the arc, and the next one places the text.
  editor.click(130, 280)
  editor.click(100, 400)
  expect(made().attrs).toMatchObject({ leader: true, textPt: { x: 100, y: 400 }, defaultTextPt: false })
  expect(pointsOf(made())).toEqual([
    [200, 300],
    [100, 200],
    [130, 280],
  ])
  expect(made().toGeoDimension().getMeasurement()).toBeCloseTo(50 * Math.PI)
})
