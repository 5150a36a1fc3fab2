/*
 * Tests the setting that ties new dimensions to what they measure, and the command that unties
 * them. The tests share an editor that is made anew before each one and holds a single level line.
 * A dimension is placed on the ends of that line, and moving the line by 10 then shows whether the
 * dimension follows.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { moving } from '#database/entities/base/motions.ts'
import type { DbAlignedDimension } from '#database/entities/dimension/aligned/alignedDimension.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import linear from '../feature.ts'
import feature from './feature.ts'

const { AlignedDimension, Line } = ObjectNameEnum

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, linear, feature])
  editor.drawing.fontStore = tinyFonts()
  editor.store(Line, 1, { x1: 100, y1: 100, x2: 300, y2: 100 })
})

/**
 * The last aligned dimension is the new one; a test may place several.
 */
async function place(): Promise<DbAlignedDimension> {
  await editor.triggerCmd('alignedDimension')
  for (const x of [100, 300]) editor.click(x, 100)
  editor.click(200, 150)
  return editor.drawing.entities().findLast(({ typeName }) => typeName === AlignedDimension) as DbAlignedDimension
}
async function moveLine(): Promise<void> {
  const [line] = editor.drawing.entities()
  const transaction = new BatchRequestTransaction(editor.drawing)
  line.transformBy(moving({ x: 0, y: 10 }))
  transaction.updateEntity(line)
  await transaction.commit('change')
}

test('the setting says whether new dimensions are tied', async () => {
  await editor.triggerCmd('dimensionAssociation')
  // Neither may be accepted: 3 is no key of the value table, and 'constructor' is a name that
  // plain objects inherit. The command has to stay open after both.
  for (const other of ['3', 'constructor']) editor.type(other)
  expect(editor.activeCmd).toBeDefined()
  editor.type('1')
  expect([editor.activeCmd, (await place()).isTied]).toEqual([undefined, false])
  await editor.triggerCmd('dimensionAssociation')
  editor.type('2')
  expect((await place()).isTied).toBe(true)
})

test('dissociated dimensions stay, and nothing remembers them; undo ties them again', async () => {
  const dimension = await place()
  const [line] = editor.drawing.entities()
  editor.drawing.selectSet.addEntities([line, dimension])
  await editor.triggerCmd('dimensionDissociation')
  expect(editor.activeCmd).toBeUndefined()
  expect([dimension.isTied, line.attrs.reactorIds, editor.drawing.dimAssocs]).toEqual([false, [], []])
  await moveLine()
  expect(dimension.attrs.linePoint1).toEqual({ x: 100, y: 100 })
  // The move was committed after the dissociation, so the first undo takes back the move and the
  // second the untying. The next move carries the point from y 100 to 110.
  await editor.undo()
  await editor.undo()
  await moveLine()
  expect(dimension.attrs.linePoint1).toEqual({ x: 100, y: 110 })
})
