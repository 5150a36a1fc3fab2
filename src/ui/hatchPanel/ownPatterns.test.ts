/*
 * Checks that an own pattern counts as used, and then resists deletion, whether a hatch refers to
 * it by identifier, by name or by name inside a block. Each case commits one pattern to a fresh
 * drawing and adds at most one hatch.
 */
import { expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import block from '#database/entities/block/feature.ts'
import hatchClasses from '#database/entities/hatch/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { deletePattern, isPatternUsed, ownPatterns } from './ownPatterns.ts'

const boundary = { pathGraphics: '[]' }

test.each([
  { of: 'nowhere', hatch: undefined, isUsed: false },
  { of: 'by its identifier', hatch: 'id', isUsed: true },
  { of: 'by its name', hatch: 'name', isUsed: true },
  { of: 'in a block', hatch: 'block', isUsed: true },
])('a pattern that is named $of', async ({ hatch, isUsed }) => {
  const editor = new FakeEditor([hatchClasses, block])
  const { drawing, drawingView: view } = editor
  await commitChanges({ drawing, view }, 'pattern', [], (transaction) =>
    transaction.newHatchPattern({ name: 'Waves', patternLines: [], parent_id: drawing.id }),
  )
  const [pattern] = ownPatterns(drawing)
  // This one has no name and the next no identifier, so each case passes through one way of
  // recognition alone.
  const byId = { ...boundary, hatchPatternId: pattern.selId }
  const byName = { ...boundary, patternName: 'Waves' }
  if (hatch === 'block')
    drawing.addExtract(
      drawing.createExtract({ name: 'b', nestedEntities: [{ typeName: ObjectNameEnum.Hatch, ...byName }] }),
    )
  else if (hatch) editor.store(ObjectNameEnum.Hatch, 2, hatch === 'id' ? byId : byName)
  expect(isPatternUsed(drawing, pattern)).toBe(isUsed)
  // The commit inside is not awaited, so the next expectation also demands that the pattern leaves
  // the drawing's map at once.
  expect(deletePattern(drawing, view, pattern)).toBe(!isUsed)
  expect(ownPatterns(drawing)).toHaveLength(isUsed ? 1 : 0)
})
