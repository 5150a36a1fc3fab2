/*
 * Runs the boundary command in a fake editor and compares the polylines it makes by their areas.
 * Clicks pick regions and Enter finishes, so the entities are looked at only after Enter. The
 * cases cover regions with holes, a region closed by a spline, and a drawing so full that the user
 * selects first.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import circle from '#database/entities/circle/feature.ts'
import ellipse from '#database/entities/ellipse/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import spline from '#database/entities/spline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import boundary from './feature.ts'

let editor: FakeEditor

/** A rectangle of 400 by 200 that a line divides in the middle; in its left half stand a circle and an ellipse. */
beforeEach(() => {
  editor = new FakeEditor([circle, ellipse, line, polyline, rect, spline, boundary])
  editor.store(ObjectNameEnum.Rect, 1, { x: 100, y: 300, width: 400, height: 200 })
  editor.store(ObjectNameEnum.Line, 2, { x1: 300, y1: 50, x2: 300, y2: 350 })
  editor.store(ObjectNameEnum.Circle, 3, { cx: 150, cy: 200, radius: 20 })
  editor.store(ObjectNameEnum.Ellipse, 4, { cx: 230, cy: 200, rx: 30, ry: 10, angle: 0 })
})

/**
 * The four entities stored before each test come first in the drawing, so what follows them was
 * made by the command.
 */
const made = () => editor.drawing.entities().slice(4) as DbCurve[]

test('a region gives its outline and one for each hole, and no region comes twice', async () => {
  editor.triggerCmd('boundary')
  editor.move(120, 120)
  // The outline of the left half, the circle and the ellipse.
  expect(editor.previews.size).toBe(3)
  for (const [x, y] of [
    [120, 120],
    [130, 250],
    [150, 200],
    [400, 200],
    [410, 200],
    [50, 50],
  ])
    editor.click(x, y)
  expect(made()).toHaveLength(0)
  editor.key('Enter')
  const areas = made().map((entity) => entity.getArea())
  // Six clicks leave four outlines: the left half (200 × 200) with its holes, then the right half.
  // The second click meets the same region, the third meets the circle already taken as a hole,
  // and (50, 50) lies in no region.
  expect(areas[0]).toBeCloseTo(40_000)
  // Straight sides stand for the ellipse.
  expect(areas[1] / (Math.PI * 300)).toBeCloseTo(1, 1)
  expect(areas[2]).toBeCloseTo(Math.PI * 400)
  expect(areas[3]).toBeCloseTo(40_000)
  expect(areas).toHaveLength(4)
  expect(made()[0].attrs).toMatchObject({ closed: true, dataArray: { length: 4 } })
  await editor.settled()
  expect([editor.batches, editor.previews.size]).toEqual([['BoundaryCmd'], 0])
})

test('a region that a spline closes is none for a polyline; Enter without a region ends the command', async () => {
  // An arch from (600, 600) over (650, 700) to (700, 600), which the line below closes.
  const fitPoints = [600, 650, 700].map((x, i) => ({ x, y: i === 1 ? 700 : 600 }))
  editor.store(ObjectNameEnum.Spline, 5, { type: 'fitPoint', degree: 3, fitPoints, controlPoints: [] })
  editor.store(ObjectNameEnum.Line, 6, { x1: 600, y1: 600, x2: 700, y2: 600 })
  editor.triggerCmd('boundary')
  editor.click(650, 650)
  expect(editor.inputViewController.hint).toBe('cmd.boundary.none')
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
  await editor.settled()
  expect(editor.batches).toEqual([])
})

test('in a large drawing the boundary is selected first', () => {
  for (let i = 0; i < 3400; i++)
    editor.store(ObjectNameEnum.Line, 10 + i, { x1: 600 + i / 10, y1: 600, x2: 600 + i / 10, y2: 700 })
  editor.triggerCmd('boundary')
  // Hits the left side of the rectangle; the next click hits the dividing line where it sticks out
  // of the rectangle.
  editor.click(100, 200)
  editor.click(300, 60)
  editor.key('Enter')
  editor.click(150, 200)
  editor.key('Enter')
  const [half, ...rest] = editor.drawing.entities().slice(3404) as DbCurve[]
  // Nothing but the selected entities counts.
  expect([half.getArea(), rest.length]).toEqual([40_000, 0])
})
