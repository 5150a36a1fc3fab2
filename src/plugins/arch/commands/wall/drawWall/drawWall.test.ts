/*
 * Drives the wall drawing command through a fake editor with clicks, typed input, undo and Escape,
 * and checks the walls that end up in the drawing. Before each test a fresh editor is made in
 * which the command is already running, so a test can begin with its first click. The last test
 * calls the width arithmetic directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { SnapUtil } from '#commands/snap/snapUtil.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import walls from '../../../objects/wall/feature.ts'
import type { DbWall } from '../../../objects/wall/wall.ts'
import shared from '../../../shared/feature.ts'
import drawing from './feature.ts'
import { alignedWidths } from './wallSettings.ts'

let editor: FakeEditor

beforeEach(async () => {
  editor = new FakeEditor([core, line, arc, hatch, block, shared, walls, drawing])
  await editor.triggerCmd('drawWall')
})

const stored = () => editor.drawing.entities() as DbWall[]
/**
 * Each wall as start x, start y, end x, end y, rounded so that tiny floating-point remainders
 * don't matter.
 */
const spans = () =>
  stored().map((wall) => [wall.start(), wall.end()].flatMap(({ x, y }) => [Math.round(x), Math.round(y)]))

test('a chain of walls, then a round one; undo goes back wall by wall, Esc first leaves the chain', async () => {
  editor.click(100, 100)
  editor.click(500, 100)
  editor.click(500, 400)
  expect(spans()).toEqual([
    [100, 100, 500, 100],
    [500, 100, 500, 400],
  ])
  const [first, second] = stored()
  // The walls meet at (500, 100): the first names the second on both sides of its end, and the
  // second names the first at its start.
  expect([first.endLeft(), first.endRight(), second.startLeft()]).toEqual([second, second, first])

  // Only the end of the second wall is waiting as the next start, so this takes back that stored
  // wall and not just a point.
  await editor.undo()
  await editor.settled()
  expect(spans()).toHaveLength(1)
  // From (500, 100) again.
  editor.click(500, 900)
  expect(spans()[1]).toEqual([500, 100, 500, 900])

  // Changing to an arc keeps the point (500, 900), so the next click already sets the arc's end.
  editor.inputViewController.type('a')
  editor.click(900, 900)
  // The ends are 400 apart, so a radius below 200 can't reach from one to the other.
  editor.type('100')
  expect(editor.inputViewController.hint).toBe('arch.wall.radiusTooSmall')
  // The refused radius has dropped the end but not the start, so the end is clicked again. The arc
  // through (700, 700) then has its centre at (700, 900) and a radius of 200.
  editor.click(900, 900)
  editor.click(700, 700)
  expect(stored()[2].customedProps).toMatchObject({ type: 'arc', radius: expect.closeTo(200), sweep: false })

  // The end of the arc is waiting as the next start. The first Escape clears it, and the second
  // finds no point left and ends the command.
  editor.key('Escape')
  expect(editor.activeCmd).toBeDefined()
  editor.key('Escape')
  expect(editor.activeCmd).toBeUndefined()
})

test('a rectangle of walls is closed at its corners, and one undo takes all four back', async () => {
  editor.click(100, 100)
  editor.inputViewController.type('r')
  editor.click(600, 500)
  expect(spans()).toHaveLength(4)
  // The Set counts different neighbours, as the same wall may be named on both sides of an end.
  for (const wall of stored()) expect(new Set(wall.getConnectRelationship()).size).toBe(2)
  await editor.undo()
  await editor.settled()
  expect(stored()).toEqual([])
})

test('an inner wall begins where axes cross in an outer one, and Ortho keeps it straight to the next', async () => {
  const view = editor.drawingView
  const snapUtil = new SnapUtil(view)
  const getSnapPos: typeof view.getSnapPos = (event, _isUsed, options, action) => ({
    snapRes: snapUtil.getPos(view.getPosByEvent(event), 1, options, action),
  })
  // The view gets a real snap search, because this test is about where a click lands after
  // snapping.
  Object.assign(view, { snapUtil, getSnapPos })
  const wall = (start: [number, number], end: [number, number], index: number) => {
    const at = ([x, y]: [number, number]) => ({ x, y })
    editor.store('wall', index, { customedProps: { start: at(start), end: at(end), leftWidth: 5, rightWidth: 5 } })
  }
  wall([100, 500], [900, 500], 1)
  // Slanted, with the foot out of reach.
  wall([100, 100], [900, 140], 2)
  editor.store('line', 3, { x1: 600, y1: 50, x2: 600, y2: 900 })
  editor.store('line', 4, { x1: 50, y1: 500, x2: 950, y2: 500 })
  editor.systemSetting.snapSetting.ortho.isActive = true
  // Ends the command started before the test, so that the new run begins with the walls, lines and
  // Ortho in place.
  editor.key('Escape')
  await editor.triggerCmd('drawWall', { params: { type: 'line' } })
  // Close to (600, 500), where the two lines cross, and expected to snap there.
  editor.click(593, 503)
  // Without the lines, the second point can only come from the walls and Ortho.
  editor.drawing.destroyEntity(editor.drawing.entities().filter(({ typeName }) => typeName === 'line'))
  // Ortho holds x at 600. The slanted wall rises 40 over 800, so at 500 from its start it is at
  // 100 + 25 = 125.
  editor.click(604, 127)
  expect(spans()).toContainEqual([600, 500, 600, 125])
})

test('the buttons beside the widths keep the total, also an odd one', () => {
  // The total of 241 is halved to 120 on each side with 1 lost, and passing that 1 on gives 241 at
  // the left.
  const half = alignedWidths({ leftWidth: 121, rightWidth: 120 }, 'mid')
  expect(half.widths).toEqual({ leftWidth: 120, rightWidth: 120 })
  expect(alignedWidths(half.widths, 'left', half.lost).widths).toEqual({ leftWidth: 241, rightWidth: 0 })
  expect(alignedWidths({ leftWidth: 200, rightWidth: 40 }, 'eachOther').widths).toEqual({
    leftWidth: 40,
    rightWidth: 200,
  })
})
