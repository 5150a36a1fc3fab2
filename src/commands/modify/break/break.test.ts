/*
 * Drives the break command through a FakeEditor as a user would, with clicks, pointer moves, typed
 * text and keys, and reads the result back from the drawing. Every test starts with a new editor
 * that holds one red line from (100, 100) to (500, 100). Further entities are stored by the tests
 * themselves, so entities are read by their position in the drawing.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import arc from '#database/entities/arc/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import breaking from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  editor = new FakeEditor([arc, circle, line, polyline, rect, breaking])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 500, y2: 100, color: '#ff0000' })
})

const spans = () => editor.drawing.entities().map(({ attrs: { x1, x2 } }) => [x1, x2])

test('the part between the pick and a second point goes, and both pieces look like the whole', async () => {
  editor.triggerCmd('break')
  // The pick lies 2 beside the line; its nearest place, (200, 100), becomes the first point.
  editor.click(200, 102)
  editor.move(300, 150)
  // The whole line comes first, as the part that goes, then the two pieces. The pointer at (300,
  // 150) stands for x = 300 on the line.
  expect([...editor.previews].map(({ attrs: { x1, x2 } }) => [x1, x2])).toEqual([
    [100, 500],
    [100, 200],
    [300, 500],
  ])
  editor.click(300, 150)
  expect(spans()).toEqual([
    [100, 200],
    [300, 500],
  ])
  expect(editor.drawing.entities().map(({ attrs }) => attrs.color)).toEqual(['#ff0000', '#ff0000'])
  // The commit ends later than the click, so batches and previews are read only after waiting.
  await editor.settled()
  expect([editor.batches, editor.previews.size]).toEqual([['BreakCmd'], 0])
})

test('the first point may be given anew; twice the same point only divides', () => {
  editor.triggerCmd('break')
  editor.click(200, 100)
  // F goes back to the first point but keeps the picked line: 400 replaces 200.
  editor.type('f')
  editor.click(400, 100)
  editor.click(400, 100)
  expect(spans()).toEqual([
    [100, 400],
    [400, 500],
  ])
})

test('the second point is typed as seen from the first, or as a length towards the pointer', () => {
  editor.triggerCmd('break')
  editor.click(200, 100)
  editor.type('@50,0')
  expect(spans()).toEqual([
    [100, 200],
    [250, 500],
  ])
  editor.triggerCmd('break')
  editor.click(300, 100)
  // The pointer means (400, 100) on the line, so the typed 25 leads from x = 300 to 325.
  editor.move(400, 180)
  editor.type('25')
  expect(spans().slice(1)).toEqual([
    [250, 300],
    [325, 500],
  ])
  // Straight across, however far round the pointer is: from (350, 600) a side of the hexagon leads to (325, 643.3).
  editor.store(ObjectNameEnum.Circle, 9, { cx: 300, cy: 600, radius: 50 })
  editor.triggerCmd('break')
  editor.click(350, 600)
  editor.move(300, 650)
  editor.type('50')
  // The open arc was added last. Its start or its end may be the typed place, so either is
  // accepted.
  const open = editor.drawing.entities().at(-1)?.attrs
  expect([open?.start, open?.end]).toContainEqual({ x: expect.closeTo(325), y: expect.closeTo(643.3, 1) })
})

test('a selected polyline is asked for both points; points that would leave nothing, or divide nothing, change nothing', async () => {
  const corners = [100, 300, 500].map((x) => ({ x, y: 300 }))
  const chain = editor.store(ObjectNameEnum.PolylinePlus, 2, { closed: false, dataArray: itemsThrough(corners) })
  editor.drawing.selectSet.addEntity(chain)
  editor.triggerCmd('break')
  editor.click(100, 300)
  editor.click(500, 300)
  // Both ends of the chain would take all of it away. The command refuses and still waits for a
  // second point, so the next click works.
  expect(editor.inputViewController.hint).toBe('cmd.break.impossible')
  editor.click(450, 310)
  expect(chain.isDestroyed()).toBe(true)
  const rest = editor.drawing.entities()[1].attrs.dataArray
  expect(rest.map(({ startPoint: a, endPoint: b }: any) => [a.x, b.x])).toEqual([[450, 500]])

  const ring = editor.store(ObjectNameEnum.Circle, 3, { cx: 300, cy: 600, radius: 50 })
  editor.triggerCmd('break')
  editor.click(350, 600)
  // One point alone doesn't divide a closed circle.
  editor.click(350, 600)
  expect(editor.inputViewController.hint).toBe('cmd.break.impossible')
  editor.key('Escape')
  expect(ring.isDestroyed()).toBe(false)
  await editor.settled()
  expect(editor.batches).toEqual(['BreakCmd'])
  // The centre, to which the pointer snaps on a circle, is as far from everywhere: the pointer itself says where.
  editor.triggerCmd('break')
  editor.click(350, 600)
  editor.move(250, 600)
  editor.type('#300,600')
  const open = editor.drawing.entities().at(-1)?.attrs
  expect([open?.start, open?.end]).toContainEqual({ x: expect.closeTo(250), y: expect.closeTo(600) })
})

test('a turned rectangle is broken where its side lies nearest to the picks', () => {
  // From (600, 500) up to (700, 700), its first corner at the bottom left.
  editor.store(ObjectNameEnum.Rect, 2, { x: 600, y: 500, width: 200, height: 100, angle: Math.PI / 2 })
  editor.triggerCmd('break')
  editor.click(604, 650)
  // This is 20 from the left side, 50 from the bottom and 80 from the right, so it means (600,
  // 550).
  editor.click(620, 550)
  const ends = editor.drawing.entities()[1].getEndPoints()
  const places = [ends[0], ends[ends.length - 1]].map(({ x, y }) => [Math.round(x), Math.round(y)])
  // Sorted, because the direction of the remaining path doesn't matter here.
  expect(places.sort()).toEqual([
    [600, 550],
    [600, 650],
  ])
})
