/*
 * Checks that a change of a line reaches a letter on it and a second letter on the first, within
 * the same commit. The letters are set up as a chain, and three commits follow: one that moves the
 * line's end, one that only recolours it, and one that takes the letters along. Undoing them all
 * must bring back the start.
 */
import { expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import lineClass from '../line/feature.ts'
import { DbLine } from '../line/line.ts'
import { followCurves } from './attached.ts'

/** Begins where its curve ends. */
class Letter extends DbLine {
  static override readonly typeName = ObjectNameEnum.DatumIdentifier
  static override readonly drawingAttributeName = 'datums'
  override onInitialized() {
    this.drawing.followers.add(followCurves, 'hosted')
  }
  followCurve({ attrs: { x2, y2 } }: DbEntity, { attrs: former }: DbEntity) {
    // Moves by as much as the curve's end did, so a change that leaves the end alone moves
    // nothing.
    this.translate({ x: x2 - former.x2, y: y2 - former.y2 })
  }
}

test('what sits on a curve follows its changes, and so does what sits on that', async () => {
  const editor = new FakeEditor([lineClass, { classes: [Letter] }])
  const { drawing } = editor
  const named = (index: number, type = TypeEnum.datumIdentifier) => buildId(type as number, drawing.id as string, index)
  const [lineId, firstId, secondId] = [named(1, TypeEnum.line), named(2), named(3)]
  // A tie counts only if both sides name each other: refEnt points to the curve, datumIds to what
  // sits on this one.
  const on = (id: string, ...datumIds: string[]) => ({ customedProps: { refEnt: { id }, datumIds } })
  const line = editor.store(ObjectNameEnum.Line, 1, {
    ...{ x1: 0, y1: 0, x2: 10, y2: 0 },
    customedProps: { datumIds: [firstId, 'gone'] },
  })
  const first = editor.store(ObjectNameEnum.DatumIdentifier, 2, {
    x1: 10,
    y1: 0,
    x2: 20,
    y2: 0,
    ...on(lineId, secondId),
  })
  const second = editor.store(ObjectNameEnum.DatumIdentifier, 3, { x1: 20, y1: 0, x2: 30, y2: 0, ...on(firstId) })
  const change = (attrs: object, ...taken: DbEntity[]) => {
    const transaction = new BatchRequestTransaction(drawing)
    line.replaceAttrs({ ...line.attrs, ...attrs })
    // Taken entities are queued as updates themselves, and followCurves passes over those.
    for (const entity of [line, ...taken]) transaction.updateEntity(entity)
    return transaction.commit('change')
  }
  await change({ y2: 5 })
  expect([first, second].map(({ attrs }) => attrs.y1)).toEqual([5, 5])
  // Neither a new colour nor a command that has placed them itself.
  await change({ color: '3' })
  first.translate?.({ x: 0, y: 1 })
  // Following would move the first letter by 95; instead it keeps the 5 + 1 it was given, and the
  // second its 5.
  await change({ y2: 100 }, first, second)
  expect([first, second].map(({ attrs }) => attrs.y1)).toEqual([6, 5])
  await editor.undo()
  await editor.undo()
  await editor.undo()
  expect([first, second].map(({ attrs }) => attrs.y1)).toEqual([0, 0])
})
