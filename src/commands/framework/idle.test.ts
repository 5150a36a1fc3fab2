import { beforeEach, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { BaseCmd } from './baseCmd.ts'

let editor: FakeEditor

/** A short line inside the window of the tests and a long one that crosses it. */
beforeEach(() => {
  editor = new FakeEditor([lineClass])
  editor.store(ObjectNameEnum.Line, 1, { x1: 200, y1: 200, x2: 300, y2: 200 })
  editor.store(ObjectNameEnum.Line, 2, { x1: 200, y1: 300, x2: 900, y2: 300 })
})

/**
 * In the order of selection, so a line that is taken out and picked again comes last.
 */
const selected = () => editor.drawing.selectSet.data.map((entity) => entity.orderIndex)

test.each([
  { of: 'to the right takes what it holds', from: { x: 100, y: 400 }, to: { x: 500, y: 100 }, expected: [1] },
  { of: 'to the left also what it touches', from: { x: 500, y: 100 }, to: { x: 100, y: 400 }, expected: [1, 2] },
])('a window pulled $of', ({ from, to, expected }) => {
  editor.drag(from, to)
  expect(selected()).toEqual(expected)
  // Two clicks do the same.
  editor.drawing.selectSet.reset()
  editor.click(from.x, from.y)
  editor.click(to.x, to.y)
  expect(selected()).toEqual(expected)
})

test('what an open window would take is lit up, and dark again when it closes', () => {
  vi.useFakeTimers()
  const lit: number[][] = []
  const indexes = (entities: unknown) =>
    [entities].flat().map((entity) => (entity as { orderIndex: number }).orderIndex)
  editor.drawingView.onSetModelRenderColor = (entities) => void lit.push(indexes(entities))
  // Lines that go dark are noted with a minus sign, which keeps both kinds of event in one
  // sequence.
  editor.drawing.events.onResetSelect.addEventListener((entities) => void lit.push(indexes(entities).map((i) => -i)))
  editor.press(500, 100)
  for (const y of [250, 400]) {
    editor.move(100, y)
    vi.runAllTimers()
  }
  editor.move(100, 250)
  vi.runAllTimers()
  editor.key('Escape')
  editor.idlePointer.cancel()
  expect(lit).toEqual([[1], [2], [-2], [-1]])
  vi.useRealTimers()
})

test('clicks add to the selection; with Shift they take out what is selected, also on a grip', () => {
  // Gives a press on a grip a command to start; with Shift the press has to select instead.
  editor.services.commands.add({ name: 'moveVertex', cmd: class extends BaseCmd {} })
  editor.click(250, 200)
  editor.click(250, 300)
  expect(selected()).toEqual([1, 2])
  editor.key('Shift')
  editor.click(250, 200)
  expect(selected()).toEqual([2])
  editor.click(250, 200)
  expect(selected()).toEqual([2, 1])
})

test('a drag after holding still draws a lasso, which keeps the sense of its first stroke', () => {
  editor.press(150, 250)
  for (const [x, y] of [
    [600, 350],
    [600, 150],
    [150, 150],
  ])
    editor.move(x, y)
  editor.release(150, 240)
  expect(selected()).toEqual([1])
})

test('on top of each other the upper one is picked', () => {
  editor.store(ObjectNameEnum.Line, 9, { x1: 250, y1: 100, x2: 250, y2: 400 })
  editor.click(250, 200)
  expect(selected()).toEqual([9])
})
