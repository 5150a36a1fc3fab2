/*
 * Drags grips of lines, a group, a polyline and a dimension and compares the drawing before,
 * during and after. A grip can be held with the button down or carried from one click to the next.
 * During a drag just previews change, and Ctrl at the end adds a copy instead of changing the
 * original. The vertex editor is loaded too, since letters typed at a polyline's grip start it.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import vertexEditor from '../vertexEditor/feature.ts'
import moveVertex from './feature.ts'

let editor: FakeEditor

/** Two lines that meet at (200, 100), both selected. */
beforeEach(() => {
  editor = new FakeEditor([core, lineClass, polyline, moveVertex, vertexEditor])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 200, y2: 100 })
  editor.store(ObjectNameEnum.Line, 2, { x1: 200, y1: 100, x2: 200, y2: 300 })
  editor.click(130, 100)
  editor.click(200, 150)
})

const lines = () => editor.drawing.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2])

test('dragging a grip takes the grips at the same place along, in one step', async () => {
  // One unit beside the grip at (200, 100) still catches it, and the corner ends exactly where the
  // pointer is released, without that unit of difference.
  editor.press(201, 99)
  editor.move(260, 140)
  expect(lines()[0]).toEqual([100, 100, 200, 100])
  expect(editor.previews.size).toBeGreaterThan(0)
  editor.release(260, 140)
  expect(lines()).toEqual([
    [100, 100, 260, 140],
    [260, 140, 200, 300],
  ])
  expect(editor.previews.size).toBe(0)
  expect(editor.drawing.selectSet.getSelectNum()).toBe(2)
  await editor.settled()
  expect(editor.batches).toEqual(['MoveVertexCmd'])
})

test('a click on a grip carries it until the next click; with Ctrl the result comes beside the original', () => {
  editor.click(100, 100)
  editor.move(50, 50)
  // Ctrl is still down at the click, so both lines stay and a third runs from (40, 60) to the end
  // that was not dragged.
  editor.key('Control')
  editor.click(40, 60)
  expect(lines()).toEqual([
    [100, 100, 200, 100],
    [200, 100, 200, 300],
    [40, 60, 200, 100],
  ])
})

test('the end of a line is given by the length of the whole line, or by how much longer it gets', () => {
  const { selectSet } = editor.drawing
  selectSet.reset()
  editor.click(130, 100)
  const pullFrom = (x: number) => {
    // The line has changed since the last pull, so the selection is drawn anew before its end is
    // clicked at the new place.
    selectSet.rerender(selectSet.data[0])
    editor.click(x, 100)
    editor.move(400, 100)
  }
  pullFrom(200)
  // The first value is the whole length: 150 from x = 100 puts the end at 250.
  editor.type('150')
  expect(lines()[0]).toEqual([100, 100, 250, 100])
  pullFrom(250)
  // Tab goes on to the second value, the growth: 250 + 50 = 300.
  editor.key('Tab')
  editor.type('50')
  expect(lines()[0]).toEqual([100, 100, 300, 100])
  // Coordinates count from the grip.
  pullFrom(300)
  editor.type('@50,0')
  expect(lines()[0]).toEqual([100, 100, 350, 100])
})

test('Esc puts the grip back', () => {
  editor.press(200, 100)
  editor.move(500, 500)
  editor.key('Escape')
  // The button comes up after Esc has ended the drag, and must not move anything.
  editor.release(500, 500)
  expect(lines()[0]).toEqual([100, 100, 200, 100])
  expect(editor.previews.size).toBe(0)
})

test('a group is dragged by its grip; with Ctrl its copies are a group of their own', async () => {
  const { drawing } = editor
  const ids = drawing.entities().map(({ selId }) => selId)
  const group = drawing.createObject(ObjectNameEnum.Group, { id: `38:${'0'.repeat(32)}:9`, ids })
  drawing.onSyncItem(group, 'create')
  const drag = () => {
    // The command is started directly with the grip in the middle of both lines, (150, 200);
    // moving to (160, 205) is thus an offset of 10 and 5.
    editor.triggerCmd('moveVertex', { entity: group, index: 0, gripPoint: { x: 150, y: 200 } })
    editor.move(160, 205)
  }
  drag()
  expect(editor.transformed.matrix).toMatchObject({ tx: 10, ty: 5 })
  editor.click(160, 205)
  expect(lines()[0]).toEqual([110, 105, 210, 105])
  drag()
  editor.key('Control')
  // From the same grip point this is 100 to the right, so the copies start at 210 and 310 while
  // the lines moved before stay.
  editor.click(250, 200)
  expect(lines().slice(2)).toEqual([
    [210, 105, 310, 105],
    [310, 105, 310, 305],
  ])
  await editor.settled()
  // Two groups of two: the copies were not added to the group of their originals.
  expect(drawing.groups.map(({ attrs }) => attrs.ids.length)).toEqual([2, 2])
  expect(editor.batches).toEqual(['MoveVertexCmd', 'MoveVertexCmd'])
})

test('vertices are added and deleted, and segments bent, from the prompt of a grip', async () => {
  const corners = [100, 200, 300].map((x) => ({ x, y: 500 }))
  const chain = editor.store(ObjectNameEnum.PolylinePlus, 3, { closed: false, dataArray: itemsThrough(corners) })
  const vertices = () => chain.getEndPoints().map(({ x, y }) => [x, y])
  editor.click(150, 500)
  const press = (x: number, letter: string, y = 500) => {
    // The view does so whenever it draws a selected entity anew.
    editor.drawing.selectSet.rerender(chain)
    editor.click(x, y)
    editor.type(letter)
  }
  // At x = 150 lies the middle of the first segment. The new vertex goes between its ends, and the
  // polyline keeps three vertices until the click.
  press(150, 'a')
  editor.move(150, 550)
  expect(vertices()).toHaveLength(3)
  editor.click(150, 550)
  expect(vertices()).toEqual([
    [100, 500],
    [150, 550],
    [200, 500],
    [300, 500],
  ])
  press(200, 'd')
  expect(vertices()).toEqual([
    [100, 500],
    [150, 550],
    [300, 500],
  ])
  // (225, 525) is the middle between (150, 550) and (300, 500), the segment left by the deletion.
  // Bending turns it from a line into an arc.
  press(225, 'c', 525)
  editor.click(250, 600)
  expect(chain.attrs.dataArray.map(({ type }: { type: string }) => type)).toEqual(['line', 'arc'])
  await editor.settled()
  // Each of the three edits is a batch of its own.
  expect(editor.batches).toEqual(['VertexEditorCmd', 'VertexEditorCmd', 'VertexEditorCmd'])
})

test('while a point of a dimension moves, only its new number is seen; with Ctrl both dimensions stay', () => {
  // The editor of the setup knows no dimensions, so this test builds another.
  editor = new FakeEditor([...dimensionFeatures, moveVertex])
  const opacities: number[] = []
  editor.drawingView.onSetModelRenderOpacity = (_entities, opacity) => opacities.push(opacity)
  const points = { linePoint1: { x: 100, y: 100 }, linePoint2: { x: 300, y: 100 }, dimLinePoint: { x: 300, y: 200 } }
  editor.store(ObjectNameEnum.AlignedDimension, 1, points)
  editor.click(150, 200)
  editor.click(300, 100)
  editor.move(350, 100)
  editor.move(360, 100)
  // Two moves but one call: the opacity is set when the drag begins, not again with each move.
  expect(opacities).toEqual([100])
  editor.key('Control')
  expect(opacities).toEqual([100, 0])
  editor.keyUp('Control')
  editor.click(360, 100)
  // Letting go of Ctrl gives way to the preview again with 100, and the final click restores 0.
  // Without that last step the dimension would keep the opacity of the drag.
  expect(opacities).toEqual([100, 0, 100, 0])
})
