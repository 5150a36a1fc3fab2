/*
 * Runs the ordinate command in a fake editor, with clicks and typed words, and reads the dimension
 * that ends up in the drawing. The helper for placing feeds the input, and the others find the
 * newest ordinate dimension and its measured value. The cases cover which coordinate is chosen,
 * turned user axes, and independence from the line that was touched.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { moving } from '#database/entities/base/motions.ts'
import entity from '#database/entities/dimension/ordinate/feature.ts'
import type { DbOrdinateDimension } from '#database/entities/dimension/ordinate/ordinateDimension.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import linear from '../feature.ts'
import feature from './feature.ts'

const { Line, OrdinateDimension } = ObjectNameEnum

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, entity, linear, feature])
  editor.drawing.fontStore = tinyFonts()
  // An upright line from (100, 200) to (100, 300). The tests click its lower end, so x gives 100
  // and y gives 200, and the two cannot be confused.
  editor.store(Line, 1, { x1: 100, y1: 200, x2: 100, y2: 300 })
})

const isOrdinate = ({ typeName }: DbEntity) => typeName === OrdinateDimension
const made = () => editor.drawing.entities().findLast(isOrdinate) as DbOrdinateDimension
/**
 * Measured anew from the stored attributes, so it also shows whether a later change has reached
 * the dimension.
 */
const value = () => Math.round(made().toGeoDimension().getMeasurement())
async function place(...acts: (string | [number, number])[]): Promise<void> {
  // Awaited because the command is imported lazily; the input that follows needs it running.
  await editor.triggerCmd('ordinateDimension')
  for (const act of acts) typeof act === 'string' ? editor.type(act) : editor.click(...act)
}

test.each([
  { of: 'a level leader', acts: [[300, 220]], useXAxis: false, shown: 200, textRotate: 0 },
  { of: 'an upright leader', acts: [[120, 400]], useXAxis: true, shown: 100, textRotate: 90 },
  { of: 'half a right angle', acts: [[200, 300]], useXAxis: true, shown: 100, textRotate: 90 },
  { of: 'the axis that was asked for', acts: ['x', [300, 220]], useXAxis: true, shown: 100, textRotate: 90 },
  { of: 'an angle of its own', acts: ['a', '-30', [300, 220]], useXAxis: false, shown: 200, textRotate: 330 },
] as const)('$of: what was shown is stored', async ({ acts, useXAxis, shown, textRotate }) => {
  await place([100, 200], ...(acts as any))
  const { attrs } = made()
  // Exactly one of the two axis flags is set. An angle typed as -30 is stored as 330.
  expect(attrs).toMatchObject({ useXAxis, useYAxis: !useXAxis, textRotate, defaultTextPt: true })
  expect(value()).toBe(shown)
})

test('counts from the origin of the user along his axes', async () => {
  // The user's origin (0, 0) lies at (50, 100) in the world and his x axis points up there. The
  // world point (100, 200) is therefore (100, -50) to him, which is where the -50 below comes
  // from.
  const getWCSPoint = ({ x, y }: Point) => ({ x: 50 - y, y: 100 + x })
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 2, getWCSPoint })
  // Upright in the world is his x axis: the leader along it shows his y.
  await place([100, 200], [110, 400])
  expect([made().attrs.useYAxis, value()]).toEqual([true, -50])
})

test('stays with the place it was given', async () => {
  await place([100, 200], [300, 220])
  const [line] = editor.drawing.entities()
  // Neither side keeps a reference to the other, although the click was on an end of the line.
  expect([made().attrs.reactorIds, line.attrs.reactorIds, editor.drawing.dimAssocs]).toEqual([undefined, undefined, []])
  const transaction = new BatchRequestTransaction(editor.drawing)
  line.transformBy(moving({ x: 0, y: 30 }))
  transaction.updateEntity(line)
  await transaction.commit('change')
  // The end of the line is now at y 230, yet the dimension still reads 200 and its leader has not
  // moved.
  expect([value(), made().attrs.leaderEndPoint]).toEqual([200, { x: 300, y: 220 }])
})
