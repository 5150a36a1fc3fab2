/*
 * Checks how a tile taken from the drawing becomes a hatch pattern, once through the whole command
 * with clicks and typed texts, and once through getHatchPatternData alone with a circle. The
 * command tests start from the same line and base point and differ in how spacings and name are
 * given.
 */
import { expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import circleClass from '#database/entities/circle/feature.ts'
import hatchClasses from '#database/entities/hatch/feature.ts'
import type { DbHatchPattern } from '#database/entities/hatch/hatchPattern.ts'
import lineClass from '#database/entities/line/feature.ts'
import { testDrawing } from '#testing/drawing.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import hatchPattern from './feature.ts'
import { getHatchPatternData } from './patternData.ts'

/**
 * Answers the first two questions, so that a test goes on with the horizontal spacing.
 */
function open() {
  const editor = new FakeEditor([lineClass, circleClass, hatchClasses, hatchPattern])
  editor.store(ObjectNameEnum.Line, 1, { x1: 110, y1: 110, x2: 130, y2: 110 })
  editor.triggerCmd('customizationHatchPattern')
  editor.click(120, 110)
  editor.key('Enter')
  editor.click(100, 100)
  return editor
}
const patternsOf = ({ drawing }: FakeEditor) => [...drawing.getHatchPatternMap().values()] as DbHatchPattern[]

test.each([
  {
    of: 'typed',
    give(editor: FakeEditor) {
      editor.type('50')
      editor.type('40')
    },
  },
  {
    of: 'picked',
    // The distances come to 50, from (0, 0) to (30, 40), and to 40, so both ways must give the
    // same pattern.
    give(editor: FakeEditor) {
      editor.click(0, 0)
      editor.click(30, 40)
      editor.click(0, 0)
      editor.click(0, 40)
    },
  },
])('a tile with $of spacings becomes a pattern under a name that is free', async ({ give }) => {
  const editor = open()
  give(editor)
  // The drawing holds no pattern yet, so this name is refused because hasName knows it.
  editor.type('BRICK')
  expect(editor.inputViewController.hint).toBe('cmd.hatchPattern.nameTaken')
  editor.type('steps')
  const [pattern] = patternsOf(editor)
  expect(pattern.attrs.name).toBe('steps')
  // The stroke lies 10 right of and above the base point, 20 long, 50 from the next and 40 below that of the next row.
  expect(pattern.getPatternLinesData()).toEqual([[0, 10, 10, 0, 40, 20, -30]])
  await editor.settled()
  expect(editor.batches).toEqual(['customizationHatchPatternCmd'])
})

test('without a name there is no pattern', async () => {
  const editor = open()
  editor.type('50')
  editor.type('40')
  // Enter without a text cancels at the question for the name, although both spacings are given.
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
  expect(patternsOf(editor)).toEqual([])
  await editor.settled()
  expect(editor.batches).toEqual([])
})

test('strokes in any direction repeat without lying too close', () => {
  const circle = testDrawing([circleClass]).createTempEntity<any>('circle', { cx: 50, cy: 50, radius: 30 })
  const lines = getHatchPatternData([circle], { x: 0, y: 0 }, 100, 100)
  // A circle has no straight strokes of its own, so it has to be split into many.
  expect(lines.length).toBeGreaterThan(8)
  for (const { patternOffset, dashes } of lines) {
    expect(Math.abs(patternOffset.y)).toBeGreaterThan(4)
    // A gap is negative, so the difference is stroke plus gap: 20 and -30 repeat after 50.
    expect(dashes[0] - dashes[1]).toBeLessThan(2500)
  }
})
