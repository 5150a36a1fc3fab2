/*
 * Runs the change command on a stored line and circle, and checks the attributes that come out as
 * well as what is shown on the way. The line is stored first and the circle second, and the
 * helpers read them by that position.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import change from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  editor = new FakeEditor([circle, line, change])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 300, y2: 140 })
  editor.store(ObjectNameEnum.Circle, 2, { cx: 500, cy: 500, radius: 50 })
})

const ends = () => {
  const { x1, y1, x2, y2 } = editor.drawing.entities()[0].attrs
  return [x1, y1, x2, y2]
}
const radius = () => editor.drawing.entities()[1].attrs.radius

// From (90, 400) the start is about 300 away and the end about 334, so the start moves. (200, 120)
// is equally far from both, and then the end moves. Ortho takes y = 140 from the end that stays.
test.each([
  { of: 'the nearer end moves to the point', isOrtho: false, to: [90, 400], expected: [90, 400, 300, 140] },
  { of: 'halfway it is the end', isOrtho: false, to: [200, 120], expected: [100, 100, 200, 120] },
  { of: 'with ortho the line becomes horizontal', isOrtho: true, to: [90, 400], expected: [90, 140, 300, 140] },
])('$of', async ({ isOrtho, to: [x, y], expected }) => {
  if (isOrtho) editor.switchActiveByType('ortho', true)
  editor.triggerCmd('change')
  editor.click(100, 100)
  editor.key('Enter')
  editor.click(x, y)
  expect(ends()).toEqual(expected)
  expect([editor.activeCmd, editor.previews.size]).toEqual([undefined, 0])
  await editor.settled()
  expect(editor.batches).toEqual(['ChangeCmd'])
})

test('a circle alone runs through the point; among others it is asked for its radius', () => {
  editor.click(550, 500)
  editor.triggerCmd('change')
  editor.click(500, 580)
  expect(radius()).toBe(80)
  // The circle now has radius 80, so its outline is met at (580, 500).
  editor.click(580, 500)
  editor.click(100, 100)
  editor.triggerCmd('change')
  editor.click(90, 90)
  editor.type('25')
  expect([ends(), radius()]).toEqual([[90, 90, 300, 140], 25])
})

test('the point that the pointer suggests is no longer shown once properties are asked for', () => {
  editor.click(100, 100)
  editor.triggerCmd('change')
  editor.move(90, 400)
  expect(editor.previews.size).toBe(1)
  editor.type('p')
  expect(editor.previews.size).toBe(0)
})

test('properties are asked for one after the other; Esc leaves everything as it was', async () => {
  const start = () => {
    editor.click(100, 100)
    editor.triggerCmd('change')
    // 'nonsense' is refused and the line weight is still asked for, so 0.5 answers the same
    // question.
    for (const text of ['p', 'c', 'red', 'lw', 'nonsense', '0.5']) editor.type(text)
  }
  start()
  editor.key('Escape')
  expect(editor.drawing.entities()[0].attrs.color).toBeUndefined()
  start()
  // No property is open any more, so Enter ends the command and commits both changes.
  editor.key('Enter')
  expect(editor.drawing.entities()[0].attrs).toMatchObject({ color: 'red', lineWeight: 50 })
  await editor.settled()
  expect(editor.batches).toEqual(['ChangeCmd'])
})
