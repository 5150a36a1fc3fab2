/*
 * Extends lines, arcs and polylines in a fake editor and checks where their ends come to lie. Each
 * test starts with one horizontal line from 300 to 400 at y = 100, and most add upright walls for
 * it to run into. The end nearer to the click is the one that moves, so clicks at 390 mean the
 * right one. Hints, previews and the names of the commits are checked as well.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import arc from '#database/entities/arc/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import spline from '#database/entities/spline/feature.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import extend from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  // A mode remembered from an earlier run would change what the clicks below mean.
  localTexts.removeItem('ExtendQuickMode')
  editor = new FakeEditor([arc, circle, line, polyline, spline, extend])
  editor.store(ObjectNameEnum.Line, 1, { x1: 300, y1: 100, x2: 400, y2: 100 })
})

/**
 * The line of beforeEach was stored first. Rounding to a tenth hides the small errors of computed
 * crossings.
 */
const first = () => {
  const { x1, y1, x2, y2 } = editor.drawing.entities()[0].attrs
  return [x1, y1, x2, y2].map((value) => Math.round(value * 10) / 10)
}
const wall = (index: number, x: number, from = 0, to = 300) =>
  editor.store(ObjectNameEnum.Line, index, { x1: x, y1: from, x2: x, y2: to })

test('the picked end runs on to the next curve, and from there to the one after; Shift cuts', async () => {
  for (const [i, x] of [200, 500, 600].entries()) wall(i + 2, x)
  await editor.triggerCmd('extend')
  editor.move(390, 100)
  // The preview already shows the end at the wall at 500, before anything is clicked.
  expect([...editor.previews].map(({ attrs: { x1, x2 } }) => [x1, x2])).toEqual([[300, 500]])
  editor.click(390, 100)
  // The line ends at 500 by now, so a click at 490 picks the same end and takes it on to 600.
  editor.click(490, 100)
  expect(first()).toEqual([300, 100, 600, 100])
  editor.key('Shift')
  // With Shift held the piece between the walls at 500 and 600 is cut away, and the commit bears
  // the name of the trim command.
  editor.click(590, 100)
  editor.keyUp('Shift')
  expect(first()).toEqual([300, 100, 500, 100])
  editor.key('Enter')
  await editor.settled()
  expect(editor.batches).toEqual(['ExtendCmd', 'ExtendCmd', 'TrimCmd'])
  expect(editor.previews.size).toBe(0)
})

// The circle is met at its near side, 600 - 50 = 550. The last line starts at y = 200, above the
// way at y = 100, so the end stays at 400.
test.each([
  { to: 'a circle', typeName: ObjectNameEnum.Circle, attrs: { cx: 600, cy: 100, radius: 50 }, end: 550 },
  {
    to: 'a spline',
    typeName: ObjectNameEnum.Spline,
    attrs: {
      type: 'fitPoint',
      degree: 3,
      fitPoints: [0, 100, 200].map((y) => ({ x: 500, y })),
      controlPoints: [],
    },
    end: 500,
  },
  {
    to: 'nothing that ends beside its way',
    typeName: ObjectNameEnum.Line,
    attrs: { x1: 500, y1: 200, x2: 500, y2: 300 },
    end: 400,
  },
])('a line runs on to $to', async ({ typeName, attrs, end }) => {
  editor.store(typeName, 2, attrs)
  await editor.triggerCmd('extend')
  editor.click(390, 100)
  expect(first()).toEqual([300, 100, end, 100])
})

test('what can’t be extended is told', async () => {
  const fitPoints = [100, 200, 300].map((x) => ({ x, y: 300 }))
  editor.store(ObjectNameEnum.Spline, 2, { type: 'fitPoint', degree: 3, fitPoints, controlPoints: [] })
  await editor.triggerCmd('extend')
  // The two hints differ: a spline can't be extended at all, while the line could be but meets
  // nothing on its way.
  editor.click(200, 300)
  expect(editor.inputViewController.hint).toBe('cmd.extend.unsuitable')
  editor.click(390, 100)
  expect(editor.inputViewController.hint).toBe('cmd.extend.nothing')
})

test('arcs and polylines go on in the direction of their ends; a drag across both ends extends both', async () => {
  wall(2, 200)
  wall(3, 500)
  const corners = [
    { x: 300, y: 200 },
    { x: 350, y: 220 },
    { x: 400, y: 200 },
    { x: 450, y: 200 },
  ]
  const chain = editor.store(ObjectNameEnum.PolylinePlus, 4, { closed: false, dataArray: itemsThrough(corners) })
  // A quarter of the circle around (350, 450). Going on from its end at (350, 500), it meets the
  // line at y = 450 in (300, 450).
  const quarter = { start: { x: 400, y: 450 }, end: { x: 350, y: 500 }, radius: 50, isLargeArc: false, isSweep: false }
  const bow = editor.store(ObjectNameEnum.Arc, 5, quarter)
  editor.store(ObjectNameEnum.Line, 6, { x1: 250, y1: 450, x2: 340, y2: 450 })
  await editor.triggerCmd('extend')
  editor.click(440, 200)
  // The last side is level, so the polyline goes on along y = 200 to the wall at 500.
  expect(chain.attrs.dataArray.at(-1).endPoint).toEqual({ x: 500, y: 200 })
  editor.click(352, 500)
  expect(bow.attrs.end.x).toBeCloseTo(300)
  expect(bow.attrs.end.y).toBeCloseTo(450)
  // The path crosses the line twice, at 310 near its left end and at 390 near its right one, so it
  // runs to both walls.
  editor.press(310, 150)
  editor.move(310, 50)
  editor.move(390, 50)
  editor.move(390, 150)
  editor.release(390, 150)
  expect(first()).toEqual([200, 100, 500, 100])
})

test('what is selected before bounds alone, also outside the view', async () => {
  wall(2, 500)
  const far = wall(3, 5000)
  // Selected before the command starts, this wall is the only boundary, and the line passes the
  // one at 500.
  editor.drawing.selectSet.addEntity(far)
  await editor.triggerCmd('extend')
  editor.click(390, 100)
  expect(first()).toEqual([300, 100, 5000, 100])
})

test('a boundary that would have to go on itself counts when edges are extended', async () => {
  // The wall spans 200 to 300 and misses the way at y = 100, as in the last case of the table.
  // Once edges are extended its direction counts, and the line stops at 500.
  wall(2, 500, 200)
  await editor.triggerCmd('extend')
  editor.type('e')
  editor.type('e')
  editor.click(390, 100)
  expect(first()).toEqual([300, 100, 500, 100])
})
