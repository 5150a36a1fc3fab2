/*
 * Runs the whole mirror command on a line and a text, once for each answer to the last question,
 * and then undoes it. The setup stops with the second point still open, so each case begins by
 * clicking it.
 */
import { beforeEach, expect, test } from 'vitest'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import mirror from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, mirror])
  editor.store('line', 1, { x1: 100, y1: 100, x2: 200, y2: 150 })
  editor.store('multiText', 2, { position: { x: 100, y: 300 }, delta: '[{"insert":"A"}]', fontSize: 20, rotate: 0 })
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  editor.triggerCmd('mirror')
  editor.click(300, 0)
  // One point twice is no line.
  editor.click(300, 0)
  editor.move(300, 500)
})

const lines = () =>
  editor.drawing.entities().flatMap(({ attrs: { x1, y1, x2, y2 } }) => (x1 === undefined ? [] : [[x1, y1, x2, y2]]))
/**
 * Across the vertical x = 300 each x becomes 600 - x: 100 turns into 500 and 200 into 400, while y
 * stays.
 */
const mirrored = [500, 100, 400, 150]

// An empty answer is Enter, which means yes: two originals and two copies make 4.
test.each([
  { answer: '', expected: [[100, 100, 200, 150], mirrored], count: 4 },
  { answer: 'n', expected: [mirrored], count: 2 },
])('the originals stay unless the answer is no: "$answer"', async ({ answer, expected, count }) => {
  expect([...editor.previews].map(({ typeName }) => typeName)).toContain('multiText')
  editor.click(300, 500)
  editor.type(answer)
  expect([editor.activeCmd, lines(), editor.drawing.entities().length]).toEqual([undefined, expected, count])
  // Searched from the end, so that the copy is found when the original is still there.
  const text = editor.drawing.entities().findLast(({ typeName }) => typeName === 'multiText')
  // On the other side, and still to be read from left to right.
  expect(text?.bbox().minX).toBeGreaterThan(450)
  expect([text?.attrs.rotate, text?.attrs.backwards ?? false]).toEqual([0, false])
  await editor.settled()
  await editor.undo()
  expect(lines()).toEqual([[100, 100, 200, 150]])
})
