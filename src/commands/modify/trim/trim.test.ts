/*
 * Drives the trim command through a fake editor with moves, clicks, drags, typed keywords and
 * keys, then reads what is left in the drawing. Most tests start from the three lines stored
 * before each of them; others clear the drawing or build another editor. Expectations pick
 * entities by draw order: a piece of the same kind keeps the place of the whole, further pieces
 * come at the end. Changes show in the drawing at once, while committing goes on asynchronously,
 * so batches are read after settled().
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { localTexts } from '#common/page/storage.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import type { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import ellipseArc from '#database/entities/ellipseArc/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import ray from '#database/entities/ray/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import spline from '#database/entities/spline/feature.ts'
import xline from '#database/entities/xline/feature.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import undo from '../../edit/undo/feature.ts'
import trim from './feature.ts'

let editor: FakeEditor

/** A horizontal line with two vertical ones across it, at x = 200 and 400. */
beforeEach(() => {
  // The mode outlives a command, so 'false' left by one test would make the next one start with
  // the choice of edges.
  localTexts.removeItem('TrimQuickMode')
  editor = new FakeEditor([core, arc, circle, ellipseArc, hatch, line, polyline, ray, rect, spline, xline, trim, undo])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 100, x2: 600, y2: 100, color: '#ff0000' })
  editor.store(ObjectNameEnum.Line, 2, { x1: 200, y1: 0, x2: 200, y2: 300 })
  editor.store(ObjectNameEnum.Line, 3, { x1: 400, y1: 0, x2: 400, y2: 300 })
})

/**
 * Ends of the lines in draw order, rounded because crossings are calculated in floating point.
 */
const lines = () =>
  editor.drawing
    .entities()
    .filter(({ typeName }) => typeName === ObjectNameEnum.Line)
    .map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map(Math.round))

test('a click takes the piece between the nearest crossings; U brings it back while the command runs', async () => {
  await editor.triggerCmd('trim')
  // Two units beside the line still aims at it. The preview holds the part that would go, not what
  // stays.
  editor.move(300, 102)
  expect([...editor.previews].map(({ attrs: { x1, x2 } }) => [x1, x2])).toEqual([[200, 400]])
  editor.click(300, 102)
  expect(lines()).toEqual([
    [100, 100, 200, 100],
    [200, 0, 200, 300],
    [400, 0, 400, 300],
    [400, 100, 600, 100],
  ])
  expect(editor.drawing.entities()[3].attrs.color).toBe('#ff0000')
  editor.click(200, 50)
  expect(lines()[1]).toEqual([200, 100, 200, 300])
  editor.type('u')
  await editor.settled()
  await editor.settled()
  expect(editor.activeCmd).toBeDefined()
  expect(lines()[1]).toEqual([200, 0, 200, 300])
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
  expect(editor.previews.size).toBe(0)
  expect(editor.batches).toEqual(['TrimCmd', 'TrimCmd', 'undo-TrimCmd'])
})

test('what is picked while a step is still being taken back is cut afterwards', async () => {
  await editor.triggerCmd('trim')
  editor.click(150, 100)
  editor.type('u')
  editor.click(500, 100)
  // Enter ends the command, yet the waiting cut must still be made; hence the polling.
  editor.key('Enter')
  await expect.poll(() => lines()[0]).toEqual([100, 100, 400, 100])
  await editor.undo()
  expect(lines()[0]).toEqual([100, 100, 600, 100])
})

test('while Shift is held the near end runs on to the next curve', async () => {
  editor.store(ObjectNameEnum.Line, 4, { x1: 250, y1: 250, x2: 300, y2: 250 })
  await editor.triggerCmd('trim')
  editor.move(290, 250)
  editor.key('Shift')
  expect([...editor.previews].map(({ attrs: { x1, x2 } }) => [x1, x2])).toEqual([[250, 400]])
  editor.click(290, 250)
  editor.click(260, 250)
  editor.keyUp('Shift')
  expect(lines()[3]).toEqual([200, 250, 400, 250])
  await editor.settled()
  expect(editor.batches).toEqual(['ExtendCmd', 'ExtendCmd'])
})

test('a drag cuts all that it crosses in one step; so do two clicks beside all curves', async () => {
  await editor.triggerCmd('trim')
  editor.drag({ x: 150, y: 200 }, { x: 450, y: 210 })
  expect(lines().slice(1)).toEqual([
    [200, 0, 200, 100],
    [400, 0, 400, 100],
  ])
  // No curve lies here, so the click starts a fence. Escape gives up that fence alone, and the
  // command goes on.
  editor.click(150, 50)
  editor.move(250, 60)
  editor.key('Escape')
  editor.click(150, 50)
  editor.click(450, 60)
  expect(lines()).toEqual([[100, 100, 600, 100]])
  await editor.settled()
  expect(editor.batches).toEqual(['TrimCmd', 'TrimCmd'])
})

test('in standard mode only what was selected cuts, and nothing disappears as a whole', async () => {
  await editor.triggerCmd('trim')
  editor.type('o')
  editor.type('s')
  // While picking the prompt stays, and all edges go on cutting.
  expect(editor.activeCmd.jig.currentStage).toBe(1)
  editor.key('Escape')
  await editor.triggerCmd('trim')
  editor.click(200, 250)
  editor.key('Enter')
  editor.click(300, 100)
  editor.click(400, 250)
  expect(lines()).toEqual([
    [100, 100, 200, 100],
    [200, 0, 200, 300],
    [400, 0, 400, 300],
  ])
  // It stays so next time; with an edge selected before, the first question is left out.
  editor.key('Escape')
  editor.click(100, 100)
  await editor.triggerCmd('trim')
  expect(editor.activeCmd.jig.currentStage).toBe(1)
  editor.click(200, 250)
  expect(lines()[1]).toEqual([200, 0, 200, 100])
  editor.key('Escape')
  expect(editor.drawing.selectSet.getSelectNum()).toBe(0)
})

test('both pieces of a chosen edge go on cutting', async () => {
  localTexts.setItem('TrimQuickMode', 'false')
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  // Stored after the selection was made, so this line is no cutting edge itself.
  editor.store(ObjectNameEnum.Line, 4, { x1: 500, y1: 50, x2: 500, y2: 150 })
  await editor.triggerCmd('trim')
  editor.click(300, 100)
  // Only the new piece from 400 to 600 crosses x = 500. If it hadn't become an edge too, this
  // click would change nothing.
  editor.click(500, 140)
  expect(lines()[3]).toEqual([500, 50, 500, 100])
})

test('edges that don’t reach cut where they would when they count as extended', async () => {
  // The edge starts at y = 200 and the line to cut lies at y = 20: they meet at (500, 20) only if
  // the edge runs on.
  const edge = editor.store(ObjectNameEnum.Line, 4, { x1: 500, y1: 200, x2: 500, y2: 300 })
  const short = editor.store(ObjectNameEnum.Line, 5, { x1: 420, y1: 20, x2: 900, y2: 20 })
  const isShort = () => short.attrs.x2 === 500
  editor.drawing.selectSet.addEntities([edge])
  await editor.triggerCmd('trim', { preSelectedEntities: [edge] })
  // Only chosen edges run on.
  editor.type('e')
  editor.click(800, 20)
  expect(isShort()).toBe(false)
  // Standard mode keeps the chosen edge and offers the keyword: the first E asks the question, the
  // second answers that edges extend.
  for (const text of ['o', 's', 'e', 'e']) editor.type(text)
  editor.click(800, 20)
  expect(isShort()).toBe(true)
})

const corners = [
  { x: 150, y: 550 },
  { x: 450, y: 550 },
  { x: 450, y: 650 },
  { x: 150, y: 650 },
]

test.each([
  { typeName: ObjectNameEnum.Circle, attrs: { cx: 300, cy: 600, radius: 50 }, left: [ObjectNameEnum.Arc], y: 650 },
  {
    typeName: ObjectNameEnum.PolylinePlus,
    attrs: { closed: true, dataArray: itemsThrough(corners, true) },
    left: [ObjectNameEnum.PolylinePlus],
    y: 650,
  },
  {
    typeName: ObjectNameEnum.Rect,
    attrs: { x: 150, y: 650, width: 300, height: 100 },
    left: [ObjectNameEnum.PolylinePlus],
    y: 650,
  },
  {
    typeName: ObjectNameEnum.XLine,
    attrs: { basePoint: { x: 0, y: 600 }, unitDir: { x: 1, y: 0 } },
    left: [ObjectNameEnum.Ray, ObjectNameEnum.Ray],
    y: 600,
  },
  {
    typeName: ObjectNameEnum.Spline,
    attrs: { type: 'fitPoint', degree: 3, fitPoints: [100, 300, 500].map((x) => ({ x, y: 600 })), controlPoints: [] },
    left: [ObjectNameEnum.Spline, ObjectNameEnum.Spline],
    y: 600,
  },
])('a $typeName loses the part between two lines', async ({ typeName, attrs, left, y }) => {
  // The shared lines must go, so that only the two at 280 and 320 cut.
  editor.drawing.destroyEntity([...editor.drawing.entities()])
  for (const x of [280, 320]) editor.store(ObjectNameEnum.Line, x, { x1: x, y1: 500, x2: x, y2: 700 })
  editor.store(typeName, 900, attrs)
  await editor.triggerCmd('trim')
  editor.click(300, y)
  // The two cutting lines come first in draw order.
  const rest = editor.drawing.entities().slice(2) as DbCurve[]
  expect(rest.map((entity) => entity.typeName)).toEqual(left)
  // The tolerance of 5 is for the circle: at x = 280 its arc ends near y = 645.8, about 4.2 from
  // the probe at 650, while the probe at 300 is some 20 away from what is left.
  const isOn = (x: number) => rest.some((entity) => entity.toGeo().getNearest({ x, y }).minDist < 5)
  expect([280, 300, 320].map(isOn)).toEqual([true, false, true])
})

test('the corners of a polyline cut nothing, its crossings with itself do', async () => {
  editor.drawing.destroyEntity([...editor.drawing.entities()])
  editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 0, x2: 100, y2: 500 })
  const points = [
    [0, 400],
    [200, 400],
    [200, 300],
    [300, 300],
    [300, 200],
  ].map(([x, y]) => ({ x, y }))
  editor.store(ObjectNameEnum.PolylinePlus, 2, { dataArray: itemsThrough(points) })
  const loop = [
    [500, 100],
    [900, 100],
    [900, 300],
    [700, 300],
    [700, 0],
  ].map(([x, y]) => ({ x, y }))
  editor.store(ObjectNameEnum.PolylinePlus, 3, { dataArray: itemsThrough(loop) })
  await editor.triggerCmd('trim')
  // All from the crossing at (100, 400) to the far end goes. If corners cut, only the side from
  // 200 to 300 would.
  editor.click(250, 300)
  // This polyline passes (700, 100) twice. The loop between the two passes goes, leaving a piece
  // before it and one after it.
  editor.click(900, 200)
  const left = editor.drawing.entities().slice(1) as DbCurve[]
  expect(left.map((entity) => entity.getEndPoints().map(({ x, y }) => [x, y].map(Math.round)))).toEqual([
    [
      [0, 400],
      [100, 400],
    ],
    [
      [500, 100],
      [700, 100],
    ],
    [
      [700, 100],
      [700, 0],
    ],
  ])
})

test('of a hatch the region under the pointer goes', async () => {
  // The first corner is repeated because without the closed flag the items would lack the last
  // side.
  const loop = itemsThrough([...corners, corners[0]]).map(({ startPoint: a, endPoint: b }) => ({
    typeName: ObjectNameEnum.Line,
    x1: a.x,
    y1: a.y,
    x2: b.x,
    y2: b.y,
  }))
  const attrs = { pathGraphics: JSON.stringify([loop]), patternName: 'SOLID', solidFill: true }
  const filled = editor.store(ObjectNameEnum.Hatch, 4, attrs)
  editor.store(ObjectNameEnum.Line, 5, { x1: 300, y1: 500, x2: 300, y2: 700 })
  await editor.triggerCmd('trim')
  editor.click(400, 600)
  // The half right of x = 300 is gone, and the same object holds the rest.
  expect(filled.bbox()).toMatchObject({ minX: 150, maxX: 300 })
})

test('a chain of dimensions is cut on its dimension line', async () => {
  // A new editor starts with an empty drawing, so the shared lines don't cut here.
  editor = new FakeEditor([...dimensionFeatures, trim])
  const between = (from: number, to: number) => ({
    linePoint1: { x: from, y: 500 },
    linePoint2: { x: to, y: 500 },
    dimLinePoint: { x: to, y: 600 },
  })
  for (const x of [250, 450]) editor.store(ObjectNameEnum.Line, x, { x1: x, y1: 550, x2: x, y2: 700 })
  const alignedDimensions = [between(200, 300), between(300, 400), between(400, 500)]
  editor.store(ObjectNameEnum.ContinueDimension, 9, { customedProps: { alignedDimensions } })
  await editor.triggerCmd('trim')
  editor.click(330, 600)
  const chains = editor.drawing.entities().slice(2) as DbContinueDimension[]
  // The cut runs from 250 to 450 across three dimensions: the outer two are shortened, the middle
  // one vanishes, and the chain falls into two.
  expect(chains.map(({ items }) => items.map((item) => [item.linePoint1.x, item.linePoint2.x]))).toEqual([
    [[200, 250]],
    [[450, 500]],
  ])
})

test('the pieces stay in the group of the whole', async () => {
  const { drawing } = editor
  const ids = drawing.entities().map(({ selId }) => selId)
  const group = drawing.createObject(ObjectNameEnum.Group, { id: `38:${'0'.repeat(32)}:9`, ids })
  drawing.onSyncItem(group, 'create')
  await editor.triggerCmd('trim')
  editor.click(300, 100)
  // The new piece is last in the group as well as in draw order, so both lists agree.
  expect(group.attrs.ids).toEqual(drawing.entities().map(({ selId }) => selId))
})

test('what is locked stays, but cuts', async () => {
  const [, edge] = editor.drawing.entities()
  edge.setLocked(true)
  await editor.triggerCmd('trim')
  // A locked curve can't be aimed at; the click gives a hint and starts no fence either.
  editor.click(200, 250)
  expect(editor.inputViewController.hint).toBe('tips.select.locked')
  editor.click(150, 100)
  expect(lines()).toEqual([
    [200, 100, 600, 100],
    [200, 0, 200, 300],
    [400, 0, 400, 300],
  ])
})
