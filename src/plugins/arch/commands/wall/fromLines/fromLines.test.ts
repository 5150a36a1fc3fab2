/*
 * Runs the command SINGLE_LINE_TO_WALL in a fake editor and compares the walls that stand
 * afterwards, with their direction and widths. The helper axes draws the plan, convert plays the
 * user's part, and wallsNow reads the result as sorted strings. The last test needs no editor and
 * checks how linkWidths keeps total and sides in step.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import walls from '../../../objects/wall/feature.ts'
import type { DbWall } from '../../../objects/wall/wall.ts'
import shared from '../../../shared/feature.ts'
import fromLines from './feature.ts'
import { type LineWallSettings, linkWidths } from './lineWallSettings.ts'

let editor: FakeEditor
/**
 * Not reset between tests, while the editor is new for each one, so no number is used twice.
 */
let index = 0

beforeEach(() => {
  editor = new FakeEditor([core, line, arc, circle, rect, hatch, block, shared, walls, fromLines])
})

/**
 * All lines share the layer DOTE, because in axis mode the command picks entities by axisTest and
 * not by their type.
 */
const axes = (...lines: [number, number, number, number][]) => {
  const layer = editor.drawing.createLayer({ name: 'DOTE' })
  editor.drawing.addLayer(layer)
  return lines.map(([x1, y1, x2, y2]) => editor.store('line', ++index, { x1, y1, x2, y2, layerId: layer.selId }))
}
/**
 * Start comes before end in each string, since left and right widths mean something only with the
 * direction. Rounding hides floating-point noise, and sorting makes the order of creation
 * irrelevant.
 */
const wallsNow = () =>
  (editor.drawing.entities().filter(({ typeName }) => typeName === 'wall') as DbWall[])
    .map(({ customedProps: { start, end, leftWidth, rightWidth } }) =>
      [start.x, start.y, end.x, end.y, leftWidth, rightWidth].map(Math.round).join(' '),
    )
    .sort()

async function convert(params: Partial<LineWallSettings>) {
  await editor.triggerCmd('SINGLE_LINE_TO_WALL', { params })
  editor.type('all')
  editor.key('Enter')
  await editor.settled()
}

/** An L of 600 by 400 with a wing up to 800, whose axes run on past its corners. */
test('axes become walls, thicker outside; what runs on past the corners carries only numbers', async () => {
  // Each axis overruns the outline by 90 at both ends. The upright one at 300 changes its part on
  // the way: from 0 to 400 it lies inside and gets 10 and 10, from 400 to 800 it bounds the wing
  // and gets 12 on the left and 20 on the right.
  const plan = axes(
    [0, -90, 0, 890],
    [300, -90, 300, 890],
    [600, -90, 600, 490],
    [-90, 0, 690, 0],
    [-90, 400, 690, 400],
    [-90, 800, 390, 800],
  )
  const widths = { leftWidth: 10, rightWidth: 10, outerWallOuterWidth: 20, outerWallInterWidth: 12 }
  await convert({ cmdType: 'axis', ...widths })
  const expected = [
    // Upwards the outside of the left wall is on its left.
    ...['0 0 0 400 20 12', '0 400 0 800 20 12', '300 400 300 800 12 20', '600 0 600 400 12 20'],
    ...['0 0 300 0 12 20', '300 0 600 0 12 20', '300 400 600 400 20 12', '0 800 300 800 20 12'],
    ...['300 0 300 400 10 10', '0 400 300 400 10 10'],
  ].sort()
  expect(wallsNow()).toEqual(expected)
  expect(plan.some((axis) => axis.isDestroyed())).toBe(false)
  expect(editor.batches).toEqual(['SingleLineToWallCmd'])

  // A second time nothing is made, and that is said.
  await convert({ cmdType: 'axis', ...widths })
  expect(wallsNow()).toEqual(expected)
  expect(editor.inputViewController.hint).toBe('arch.singleLineToWall.nothing')
})

test('a round plan is thicker outside as well', async () => {
  // The circle becomes two half arcs that meet at x = 200 and 800, where the spoke cuts it too.
  // The spoke's ends beyond it, from 50 and up to 950, give no wall.
  const [spoke] = axes([50, 500, 950, 500])
  editor.store('circle', ++index, { cx: 500, cy: 500, radius: 300, layerId: spoke.attrs.layerId })
  await convert({ cmdType: 'axis', leftWidth: 10, rightWidth: 10, outerWallOuterWidth: 20, outerWallInterWidth: 12 })
  // Counter-clockwise the outside is on the right.
  expect(wallsNow()).toEqual(['200 500 800 500 10 10', '200 500 800 500 12 20', '800 500 200 500 12 20'])
})

test('drawn lines go once they are walls; one that lies on a wall stays', async () => {
  editor.store('rect', ++index, { x: 100, y: 400, width: 500, height: 300 })
  await convert({ cmdType: 'line', leftWidth: 10, rightWidth: 10 })
  expect(wallsNow()).toHaveLength(4)
  expect(editor.drawing.entities().map(({ typeName }) => typeName)).not.toContain('rect')
  // The rect reaches from y = 400 down to 100, so this line lies on the wall along that side. It
  // yields no wall, and only lines that yield one are destroyed.
  const double = editor.store('line', ++index, { x1: 100, y1: 100, x2: 400, y2: 100 })
  await convert({ cmdType: 'line' })
  expect(wallsNow()).toHaveLength(4)
  expect(double.isDestroyed()).toBe(false)
})

test('widths always add up to their total', () => {
  const params = { totalWidth: 240, leftWidth: 120, rightWidth: 120 } as LineWallSettings
  // 100 + 120 does not exceed 240, so the total stays and the right side takes 240 - 100 = 140.
  const left = linkWidths(params, 'leftWidth', 100)
  expect(left).toMatchObject({ totalWidth: 240, rightWidth: 140 })
  // 300 + 140 exceeds 240, so now the right side stays and the total grows to 440.
  const thicker = linkWidths(left, 'leftWidth', 300)
  expect(thicker).toMatchObject({ totalWidth: 440, rightWidth: 140 })
  expect(linkWidths(thicker, 'totalWidth', 200)).toMatchObject({ leftWidth: 100, rightWidth: 100 })
})
