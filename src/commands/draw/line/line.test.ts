/*
 * Drives the line command through a fake editor, with clicks, typed text and keys, and compares
 * the resulting entities as lists of x1, y1, x2, y2. Each test opens its own editor, so no lines
 * or last points carry over between tests. Batches are checked only after the editor has settled,
 * because the command does not wait for its commit.
 */
import { expect, test, vi } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { SystemVariable } from '#database/core/drawing/drawing.ts'
import lineClass from '#database/entities/line/feature.ts'
import polylineClass from '#database/entities/polyline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import line from './feature.ts'

const open = () => new FakeEditor([lineClass, polylineClass, line])

const linesOf = (editor: FakeEditor) =>
  editor.drawing.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2])

test('clicked and typed points become lines in one batch and one step of undo', async () => {
  const editor = open()
  editor.triggerCmd('drawLine')
  editor.click(10, 10)
  editor.click(110, 10)
  // Counted from the last point; a length alone goes towards the pointer.
  editor.type('0,50')
  // Only the direction of the pointer counts for the length that follows: 25 upwards from 110,60
  // ends at 110,85, far short of 500.
  editor.move(110, 500)
  editor.type('25')
  editor.key('Enter')
  expect(linesOf(editor)).toEqual([
    [10, 10, 110, 10],
    [110, 10, 110, 60],
    [110, 60, 110, 85],
  ])
  expect(editor.activeCmd).toBeUndefined()
  expect(editor.previews.size).toBe(0)
  await editor.settled()
  expect(editor.batches).toEqual(['DrawLineCmd'])
  await editor.undo()
  expect(linesOf(editor)).toEqual([])
})

test('a negative length goes where the preview shows it; "@" at a first prompt counts from the last point of all', () => {
  const draw = (...texts: string[]) => {
    editor.triggerCmd('drawLine')
    for (const text of texts) editor.type(text)
  }
  const editor = open()
  draw('#100,100')
  editor.move(300, 100)
  // Typed without being confirmed, so that the preview can be checked first: the pointer is to the
  // right of 100, hence -50 leads to x 50. The first Enter then accepts the length and the second
  // ends the chain.
  editor.inputViewController.type('-50')
  expect([...editor.previews].map(({ attrs }) => attrs.x2)).toContain(50)
  editor.key('Enter')
  editor.key('Enter')
  draw('@0,30', '20,0', '')
  draw('10,10', '20,0', '')
  expect(linesOf(editor)).toEqual([
    [100, 100, 50, 100],
    [50, 130, 70, 130],
    [10, 10, 30, 10],
  ])
})

test.each([
  {
    of: 'one line stays open',
    points: [
      [0, 0],
      [100, 0],
    ],
    expected: 1,
  },
  {
    of: 'two lines are closed by a third',
    points: [
      [0, 0],
      [100, 0],
      [100, 100],
    ],
    expected: 3,
  },
])('closing: $of', ({ points, expected }) => {
  const editor = open()
  editor.triggerCmd('drawLine')
  for (const [x, y] of points) editor.click(x, y)
  // Closed on the jig itself, so the rule for the number of lines is tested apart from the typed
  // letter.
  editor.activeCmd.jig.close()
  expect(editor.drawing.entities()).toHaveLength(expected)
  if (expected === 3) expect(linesOf(editor)[2]).toEqual([100, 100, 0, 0])
})

test('U takes the last line back while drawing, and C closes by its letter', () => {
  const editor = open()
  editor.triggerCmd('drawLine')
  for (const [x, y] of [
    [0, 0],
    [100, 0],
    [500, 500],
  ])
    editor.click(x, y)
  // Drops the line to 500,500 and puts the start back at 100,0, from where the next click draws.
  editor.type('u')
  editor.click(100, 100)
  editor.type('c')
  expect(linesOf(editor)).toEqual([
    [0, 0, 100, 0],
    [100, 0, 100, 100],
    [100, 100, 0, 0],
  ])
})

test('Esc takes back what only follows the pointer, and a second click on the same place draws nothing', async () => {
  const editor = open()
  editor.triggerCmd('drawLine')
  editor.click(0, 0)
  editor.click(0, 0)
  expect(editor.activeCmd.jig.lineLength).toBe(0)
  editor.move(50, 0)
  editor.key('Escape')
  expect(editor.activeCmd).toBeUndefined()
  expect(editor.previews.size).toBe(0)
  expect(editor.drawing.entities()).toHaveLength(0)
  await editor.settled()
  // Without a line not even an empty batch may be made, or undo would gain a step that does
  // nothing.
  expect(editor.batches).toEqual([])
})

test('Enter in place of the first point goes on from the last line; without one it says so', () => {
  const editor = open()
  editor.triggerCmd('drawLine')
  // The drawing is still empty here, so the command only gives a hint and keeps waiting. Once a
  // line is stored, the same key starts at its end, 40,0.
  editor.key('Enter')
  expect(editor.inputViewController.hint).toBe('tips.draw.nothingToContinue')
  editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 0, x2: 40, y2: 0 })
  editor.key('Enter')
  editor.click(40, 30)
  editor.key('Enter')
  expect(linesOf(editor)[1]).toEqual([40, 0, 40, 30])
})

test('the first point of a chain can be met, and is a corner then', () => {
  const editor = open()
  editor.triggerCmd('drawLine')
  const offered = vi.fn()
  // Replaced before the clicks, since the mock records only calls made after that.
  editor.drawingView.snapUtil.addModelsToSnap = offered
  for (const [x, y] of [
    [10, 10],
    [110, 10],
    [110, 90],
  ])
    editor.click(x, y)
  const [[chain]] = offered.mock.calls as [[DbEntity]]
  // Asked from 11,9 with a reach of 5, the chain must answer with its exact start, 10,10.
  expect(chain.getOsnapPoints('end', { x: 11, y: 9 }, 5).map(({ snapPos: { x, y } }) => [x, y])).toContainEqual([
    10, 10,
  ])
})

test('dashes are made for the ratio of the drawing, unless all line types have a scale', () => {
  const scaleIn = (systemVariable: SystemVariable) => {
    const editor = new FakeEditor([lineClass, polylineClass, line], { systemVariable })
    editor.triggerCmd('drawLine')
    for (const text of ['10,10', '20,0', '']) editor.type(text)
    return editor.drawing.entities()[0].getLineTypeScale()
  }
  // A ratio of 100 alone gives 25; an explicit ltscale of 50 is used instead of it.
  expect([scaleIn({ drawingRatio: 100 }), scaleIn({ drawingRatio: 100, ltscale: 50 })]).toEqual([25, 50])
})
