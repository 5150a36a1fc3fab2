/*
 * Drives the corner command through a fake editor as a user would, by typing values and clicking
 * two walls, and compares the walls that result. Both walls are drawn with the real wall command
 * before each test. Within the first test the steps build on one another, so their order matters.
 */
import { beforeEach, expect, test } from 'vitest'
import { localTexts } from '#common/page/storage.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import walls from '../../../objects/wall/feature.ts'
import type { DbWall } from '../../../objects/wall/wall.ts'
import shared from '../../../shared/feature.ts'
import drawing from '../drawWall/feature.ts'
import corner from './feature.ts'

let editor: FakeEditor

/** Two walls whose axes cross at (600, 200): the first ends before it, the second runs past it. */
beforeEach(async () => {
  // The command keeps its values under this key; left there, they would carry over from one test
  // to the next.
  localTexts.removeItem('WallChamfer')
  editor = new FakeEditor([core, line, arc, hatch, block, shared, walls, drawing, corner])
  const widths = { leftWidth: 10, rightWidth: 10 }
  await editor.triggerCmd('drawWall', { params: { type: 'line', widths } })
  for (const [x, y] of [
    [100, 200],
    [500, 200],
  ])
    editor.click(x, y)
  editor.key('Escape')
  for (const [x, y] of [
    [600, 100],
    [600, 800],
  ])
    editor.click(x, y)
  editor.key('Escape')
  editor.key('Escape')
  await editor.settled()
  // Forgets the drawing of the walls, so that only corner commands are counted later.
  editor.batches.length = 0
})

/**
 * Rounded to whole units; an arc has its radius as the last number.
 */
const now = () =>
  (editor.drawing.entities() as DbWall[]).map(({ customedProps: { type, start, end, radius } }) =>
    [type, ...[start.x, start.y, end.x, end.y, ...(radius ? [radius] : [])].map(Math.round)].join(' '),
  )

/**
 * Typed words come before the clicks, since the preview and the result use the values in force at
 * that time.
 */
const join = async (...typed: string[]) => {
  await editor.triggerCmd('wallChamfer')
  for (const text of typed) editor.type(text)
  editor.click(200, 200)
  editor.click(600, 700)
  await editor.settled()
}

test('walls meet, are cut off and rounded; each bridge takes the place of the one before', async () => {
  await join()
  const meeting = ['line 100 200 600 200', 'line 600 200 600 800']
  expect(now()).toEqual(meeting)
  expect(new Set((editor.drawing.entities() as DbWall[]).flatMap((wall) => wall.getConnectRelationship())).size).toBe(2)

  await join('d', '100', '150')
  // The corner is at (600, 200): 100 back along the first wall gives x = 500, and 150 along the
  // second gives y = 350.
  expect(now()).toEqual(['line 100 200 500 200', 'line 600 350 600 800', 'line 500 200 600 350'])

  await join('r', '100')
  // At a right angle an arc of radius 100 begins 100 from the corner on both walls.
  expect(now()).toEqual(['line 100 200 500 200', 'line 600 300 600 800', 'arc 500 200 600 300 100'])

  await join('r', '0')
  // Radius 0 also clears the distances, so the walls meet and the bridge goes.
  expect(now()).toEqual(meeting)
  expect(editor.batches).toEqual(Array(4).fill('WallChamferCmd'))
  await editor.undo()
  await editor.settled()
  // One undo brings back the arc as the third wall.
  expect(now()).toHaveLength(3)
})

test('what leads to no corner is said and changes nothing; an erased wall is asked for again', async () => {
  const before = now()
  // This radius needs far more length than either wall has.
  await join('r', '5000')
  expect(now()).toEqual(before)
  expect(editor.activeCmd).toBeUndefined()

  await editor.triggerCmd('wallChamfer')
  editor.type('r')
  editor.type('0')
  editor.click(200, 200)
  editor.drawing.entities()[0].isDestroyed(true)
  // Moving the pointer is enough to notice the erased wall; no second click is needed.
  editor.move(600, 700)
  expect(editor.inputViewController.hint).toBe('arch.fittings.wallGone')
  expect(editor.activeCmd).toBeDefined()
})
