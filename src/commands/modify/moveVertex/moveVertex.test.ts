import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import moveVertex from './feature.ts'

let editor: FakeEditor

/** Two lines that meet at (200, 100), both selected. */
beforeEach(() => {
  editor = new FakeEditor([lineClass, moveVertex])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 200, y2: 100 })
  editor.store(ObjectNameEnum.Line, 2, { x1: 200, y1: 100, x2: 200, y2: 300 })
  editor.click(130, 100)
  editor.click(200, 150)
})

const lines = () => editor.drawing.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2])

test('dragging a grip takes the grips at the same place along, in one step', async () => {
  editor.press(201, 99)
  editor.move(260, 140)
  expect(lines()[0]).toEqual([100, 100, 200, 100])
  expect(editor.previews.size).toBeGreaterThan(0)
  editor.release(260, 140)
  expect(lines()).toEqual([
    [100, 100, 260, 140],
    [260, 140, 200, 300],
  ])
  expect(editor.previews.size).toBe(0)
  expect(editor.drawing.selectSet.getSelectNum()).toBe(2)
  await editor.settled()
  expect(editor.batches).toEqual(['MoveVertexCmd'])
})

test('a click on a grip carries it until the next click; with Ctrl the result comes beside the original', () => {
  editor.click(100, 100)
  editor.move(50, 50)
  editor.key('Control')
  editor.click(40, 60)
  expect(lines()).toEqual([
    [100, 100, 200, 100],
    [200, 100, 200, 300],
    [40, 60, 200, 100],
  ])
})

test('Esc puts the grip back', () => {
  editor.press(200, 100)
  editor.move(500, 500)
  editor.key('Escape')
  editor.release(500, 500)
  expect(lines()[0]).toEqual([100, 100, 200, 100])
  expect(editor.previews.size).toBe(0)
})
