/*
 * Runs the stretch command through a fake editor, with clicks, keys and typed coordinates as a
 * user would give them. The tests then compare the ends of stored lines, and the centers and radii
 * of circles, with what the windows should have moved. They cover several windows, a selection
 * made beforehand and locked entities, and the first also checks the preview and undo.
 */
import { beforeEach, expect, test } from 'vitest'
import circleClass from '#database/entities/circle/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import polylineClass from '#database/entities/polyline/feature.ts'
import textClass from '#database/entities/multiText/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import stretch from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  // A new editor for each test keeps entities, selection and undo steps from reaching the next
  // one.
  editor = new FakeEditor([lineClass, circleClass, polylineClass, textClass, stretch])
})

const line = (index: number, x1: number, y1: number, x2: number, y2: number) =>
  editor.store('line', index, { x1, y1, x2, y2 })
/**
 * Gives the ends in the order in which line takes them, so that expectations read like the setup.
 */
const endsOf = (entity: { attrs: Record<string, any> }) => {
  const { x1, y1, x2, y2 } = entity.attrs
  return [x1, y1, x2, y2]
}
/** From right to left. */
const window = ([x1, y1]: [number, number], [x2, y2]: [number, number]) => {
  editor.click(x1, y1)
  editor.click(x2, y2)
}

test('what lies in the windows moves, what reaches into them is stretched, and one undo takes it back', async () => {
  // Its right end lies in the first window and its left end in the second, so in the end it moves
  // as a whole.
  const across = line(1, 100, 100, 600, 100)
  const inside = line(2, 550, 150, 580, 180)
  // At a height of 300 it lies outside both windows and has to stay.
  const touched = line(3, 400, 300, 900, 300)
  // The centers at 480 and 440 lie on either side of the window's edge at 460. Both circles reach
  // into it, but only the first may move.
  const [mostly, barely] = [480, 440].map((cx, i) => editor.store('circle', 4 + i, { cx, cy: 150, radius: 50 }))
  editor.triggerCmd('stretch')
  window([650, 200], [460, 90])
  // A second window takes another part of what the first has touched.
  window([150, 110], [90, 80])
  editor.key('Enter')
  editor.type('0,0')
  editor.move(30, 7)
  expect([...editor.previews].map(({ typeName }) => typeName)).toContain('line')
  // The pointer has moved, yet the stored line must not change before the second point is given.
  expect(endsOf(across)).toEqual([100, 100, 600, 100])
  editor.type('@0,40')
  expect([across, inside, touched].map(endsOf)).toEqual([
    [100, 140, 600, 140],
    [550, 190, 580, 220],
    [400, 300, 900, 300],
  ])
  // Round things never grow by the one grip that was caught.
  expect([mostly, barely].map(({ attrs: { cx, cy, radius } }) => [cx, cy, radius])).toEqual([
    [480, 190, 50],
    [440, 150, 50],
  ])
  expect([editor.previews.size, editor.drawing.selectSet.getSelectNum()]).toEqual([0, 0])
  // The command does not wait for its commit, so batches and undo can be checked only after this.
  await editor.settled()
  expect(editor.batches).toEqual(['StretchCmd'])
  await editor.undo()
  expect(endsOf(across)).toEqual([100, 100, 600, 100])
})

test('what is selected before by a window is stretched, what was clicked moves whole', () => {
  const [windowed, clicked] = [line(1, 100, 100, 600, 100), line(2, 100, 300, 600, 300)]
  // Holds only the right end of the first line, so its x goes from 600 to 610 while the left end
  // stays at 100.
  window([650, 120], [550, 80])
  editor.click(300, 300)
  editor.triggerCmd('stretch')
  editor.type('0,0')
  editor.type('10,0')
  expect([windowed, clicked].map(endsOf)).toEqual([
    [100, 100, 610, 100],
    [110, 300, 610, 300],
  ])
})

test('what is locked stays, though a window holds it', () => {
  const [free, locked] = [line(1, 100, 100, 600, 100), line(2, 100, 150, 600, 150)]
  locked.setLocked(true)
  editor.triggerCmd('stretch')
  // The window holds the right ends of both lines, so only the lock can make the difference
  // between 625 and 600.
  window([650, 200], [500, 50])
  editor.key('Enter')
  editor.type('0,0')
  editor.type('25,0')
  expect([free, locked].map((one) => endsOf(one)[2])).toEqual([625, 600])
})
