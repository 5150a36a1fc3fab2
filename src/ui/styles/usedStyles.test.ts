/*
 * Checks usedStyles against a drawing with three text styles: one current, one named by a line,
 * and one left alone that must not be returned.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import lineClass from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import textClasses from '#database/entities/text/feature.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { usedStyles } from './usedStyles.ts'

test('a style is in use when it is current, or when an object names it', async () => {
  const editor = new FakeEditor([lineClass, textClasses, multiText])
  const { drawing, drawingView: view } = editor
  await commitChanges({ drawing, view }, 'styles', [], (transaction) => {
    for (const name of ['current', 'named', 'left'])
      transaction.newTextStyle({ name, current: name === 'current', parent_id: drawing.id }, true)
  })
  const named = drawing.textStyles.find(({ attrs }) => attrs.name === 'named')
  // The id sits one level down, inside note, so the test passes only if nested attributes are
  // searched too. The expected order is that of the style list.
  editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 0, x2: 1, y2: 1, note: { textStyleId: named?.selId } })
  expect(usedStyles(drawing, drawing.textStyles).map(({ attrs }) => attrs.name)).toEqual(['current', 'named'])
})
