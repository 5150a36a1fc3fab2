/*
 * Checks the limits on the size of one step with 6000 lines, first short ones, where the number of
 * changes decides, then ones with long notes, where their content does.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { canErase, canTransform, mostCopies } from './stepSize.ts'

const editor = new FakeEditor([lineClass])
const lines = (count: number, note = '') =>
  Array.from({ length: count }, () =>
    editor.drawing.createTempEntity(ObjectNameEnum.Line, { x1: 0, y1: 0, x2: 1, y2: 1, note }),
  )

test('what one step can take is known before the work', () => {
  const plain = lines(6000)
  expect([mostCopies(plain), canErase(plain), canTransform(plain)]).toEqual([undefined, true, true])
  // 250,000 changes, of which copies may make seven tenths.
  expect(mostCopies(plain, 30)).toBe(170_000)
  // 250 million signs.
  const large = lines(6000, 'x'.repeat(100_000))
  // Together the notes hold 600 million signs. At most 2500 such lines fit into 250 million, and
  // seven tenths of that is 1750, told as the rounder 1700.
  expect(mostCopies(large)).toBe(1700)
  expect(canErase(large)).toBe(false)
})
