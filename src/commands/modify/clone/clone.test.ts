/*
 * Drives the clone command through a fake editor, from a selected line and a base point to the
 * finished copies. The tests check where the copies start, which steps are committed and what undo
 * leaves. The spacing of rows and the copying of thousands are tested without the jig, by calling
 * rowFactors and commitCopies directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { commitCopies } from '../commitMotions.ts'
import { rowFactors } from './cloneJig.ts'
import clone from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  // The single mode is remembered between runs; left over, it would end the command after the
  // first copy.
  localTexts.removeItem('CloneSingle')
  editor = new FakeEditor([lineClass, clone])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 200, y2: 100 })
  editor.click(150, 100)
  editor.triggerCmd('clone')
  editor.click(100, 100)
})

const starts = () => editor.drawing.entities().map(({ attrs: { x1, y1 } }) => [x1, y1])

test('places copies until Enter, each a step of its own', async () => {
  editor.click(300, 100)
  // The second half of a double click, with a hand that trembles.
  editor.click(301, 100)
  editor.click(100, 400)
  editor.key('Enter')
  expect(starts()).toEqual([
    [100, 100],
    [300, 100],
    [100, 400],
  ])
  expect(editor.activeCmd).toBeUndefined()
  await editor.settled()
  expect(editor.batches).toEqual(['CloneCmd', 'CloneCmd'])
  // Only the copy at (100, 400) goes, because each placement was committed by itself.
  await editor.undo()
  expect(starts()).toHaveLength(2)
})

test('a row repeats the step, or divides it when it has to fit', () => {
  editor.type('a')
  // Without a number, and with one that would fill the drawing, the question stays.
  editor.click(130, 100)
  editor.type('1e9')
  editor.type('4')
  editor.click(130, 100)
  // The step is 30, so the three copies stand 30, 60 and 90 beyond the original.
  expect(starts().map(([x]) => x)).toEqual([100, 130, 160, 190])
  editor.type('f')
  editor.click(160, 100)
  // The first four are the earlier row. The step of 60 is now divided: the copy at its end comes
  // first, then those at 1/3 and 2/3.
  expect(
    starts()
      .slice(4)
      .map(([x]) => Math.round(x)),
  ).toEqual([160, 120, 140])
})

test.each([
  { count: 5, fullInsert: true, expected: [1 / 4, 2 / 4, 3 / 4] },
  { count: 5, fullInsert: false, expected: [2, 3, 4] },
  { count: 2, fullInsert: false, expected: [] },
])('$count items, filling the distance: $fullInsert', ({ count, fullInsert, expected }) => {
  expect(rowFactors(count, fullInsert)).toEqual(expected)
})

test('thousands are copied over several turns; an undo that is asked for meanwhile means them', async () => {
  const { drawing, drawingView: view } = editor
  const line = (y: number) => editor.store(ObjectNameEnum.Line, y, { x1: 0, y1: y, x2: 9, y2: y })
  // Indexes start at 2 because the line of beforeEach has 1.
  const models = Array.from({ length: 1001 }, (_, i) => line(i + 2))
  // Not awaited, so that the undo below is asked for while copies are still being made.
  void commitCopies({ drawing, view }, 'CloneCmd', models, [[{ translate: { x: 0, y: 5000 } }]])
  await editor.undo()
  expect(starts()).toHaveLength(1002)
  await editor.commitRedo()
  expect(starts()).toHaveLength(2003)
  // What such a step brings is measured when somebody looks for it.
  const found = drawing.searchEntities({ minX: 1, minY: 6000, maxX: 2, maxY: 6000 })
  expect(found.map(({ attrs }) => attrs.y1)).toEqual([6000])
})
