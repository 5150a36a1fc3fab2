/*
 * Checks both kinds of viewport on a small drawing with one sheet, which is built anew before each
 * test. The helpers add model lines and paper windows of a known size, so the expected numbers can
 * be worked out by hand. The tests go through fitting, scales, moving, snapping, frozen layers,
 * properties and deletion, and last through a detail that has to follow its source after a commit.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { systemValues } from '../annotation/systemMarks.ts'
import circle from '../circle/feature.ts'
import layoutFeature from '../layout/feature.ts'
import type { DbLayout } from '../layout/layout.ts'
import line from '../line/feature.ts'
import polyline from '../polyline/feature.ts'
import rect from '../rect/feature.ts'
import feature from './feature.ts'
import type { DbModelViewport } from './modelViewport.ts'
import { atUsualScale } from './fit.ts'
import { DbViewport } from './viewport.ts'

const HASH = 'a'.repeat(32)
let drawing: DbDrawing
let sheet: DbLayout

beforeEach(() => {
  drawing = testDrawing([core, line, circle, rect, polyline, layoutFeature, feature], { id: `3:${HASH}` })
  sheet = drawing.createObject<DbLayout>('layout', { id: `32:${HASH}:1`, parent_id: drawing.id, name: 'A1' })
  drawing.layouts.push(sheet)
})

/**
 * Rounds to six decimals to hide floating-point noise. Adding 0 turns -0 into 0, which toEqual
 * would otherwise tell apart.
 */
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1e6) / 1e6 + 0)
const addLine = (x1: number, y1: number, x2: number, y2: number, more: object = {}) => {
  const made = drawing.createNormalEntity('line', { parent_id: drawing.id, x1, y1, x2, y2, ...more })
  drawing.addEntity(made)
  return made
}
/** A window 100 by 100 whose lower left corner is the paper's. */
const window = (more: object = {}) => {
  // A rect's `y` is its upper edge: y 100 with height 100 reaches down to 0.
  const border = { type: 'rect', attrs: { x: 0, y: 100, width: 100, height: 100 } }
  const attrs = DbViewport.getDefaultViewportAttrs(drawing, border, border.attrs)
  const made = drawing.createNormalEntity<DbViewport>('viewport', { ...attrs, parent_id: sheet.id, ...more })
  drawing.addEntity(made)
  return made
}

test('the whole model is fitted into the border', () => {
  addLine(0, 0, 200, 100)
  const viewport = window()
  // The width decides: 100 / 200 = 0.5, while the height alone would allow 1. At 0.5 the window's
  // height of 100 shows 200 units of the model.
  expect(viewport.attrs).toMatchObject({ innerHeight: 200, customScale: 0.5, center: { x: 50, y: 50 } })
  // The model's middle (100, 50) is seen at (50, 50), so its corner (0, 0) lies at 50 - 100 * 0.5
  // = 0 and 50 - 50 * 0.5 = 25.
  const matrix = viewport.getTransformMatrix()
  expect([matrix.apply({ x: 0, y: 0 }), matrix.apply({ x: 200, y: 100 })].map(at)).toEqual([
    [0, 25],
    [100, 75],
  ])
  // The way back: from the matrix and its scale comes the inner centre that the matrix was built
  // with.
  expect(at(viewport.calcInnerCenter(matrix, 0.5))).toEqual([100, 50])
})

test.each([
  { fitted: 1 / 105.26, usual: 1 / 150 },
  { fitted: 1 / 100, usual: 1 / 100 },
  { fitted: 3, usual: 2 },
  { fitted: 1 / 9000, usual: 1 / 9000 },
])('the first view of a sheet has a usual scale that still shows everything: $usual', ({ fitted, usual }) => {
  // A fitted scale goes down to a usual one, since going up would cut off part of the model:
  // 1/105.26 becomes 1/150, and 3 becomes 2. The inner height follows, here 190 * 150 = 28500.
  // 1/9000 stays as it is.
  expect(atUsualScale({ customScale: fitted, height: 190 })).toMatchObject({
    customScale: usual,
    innerHeight: 190 / usual,
  })
})

test('a title block tells the scale of the largest view on its sheet, and in the model its own', () => {
  addLine(0, 0, 200, 100)
  window({ customScale: 0.02 })
  // This window has the greater scale but the smaller area, so the 1:50 of the first one, 1 /
  // 0.02, has to win.
  window({ customScale: 0.1, width: 20, height: 20 })
  const scaleOf = (parent: object, sx: number) =>
    systemValues(drawing, { typeName: 'frame', parent, attrs: { sx } }).scale
  expect([scaleOf(sheet, 1), scaleOf(drawing, 200)]).toEqual(['1:50', '1:200'])
})

describe('the model goes with its window', () => {
  // The upper right corner of the model, seen at (100, 75) before anything is done to the window.
  const corner = { x: 200, y: 100 }
  test.each([
    { of: 'moved', work: (v: DbViewport) => v.translate({ x: 10, y: 0 }), to: [110, 75] },
    {
      of: 'turned twice by 45°',
      work: (v: DbViewport) => {
        // Two steps show that the twist adds up. Together they are a quarter turn about the
        // origin, which takes (100, 75) to (-75, 100).
        v.rotate(Math.PI / 4)
        v.rotate(Math.PI / 4)
      },
      to: [-75, 100],
    },
    {
      of: 'turned by a matrix',
      // The same quarter turn as a matrix: x becomes -y and y becomes x.
      work: (v: DbViewport) => void v.transformBy({ a: 0, b: 1, c: -1, d: 0, tx: 0, ty: 0 }),
      to: [-75, 100],
    },
  ])('$of', ({ work, to }) => {
    addLine(0, 0, 200, 100)
    const viewport = window()
    work(viewport)
    expect(at(viewport.getTransformMatrix().apply(corner))).toEqual(to)
    // The stored centre and the outline are changed separately, so they are checked against each
    // other.
    const { center } = viewport.attrs
    const box = viewport.bbox()
    expect(at({ x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 })).toEqual(at(center))
  })
})

test('snapping finds the model on the paper, inside the border only', () => {
  addLine(0, 0, 200, 100)
  // Model point (0, 0) is seen at (50, 50), which is 1 away from the cursor at (51, 50). The
  // line's other end would be at (250, 150), outside the border.
  const viewport = window({ innerCenter: { x: 0, y: 0 }, customScale: 1 })
  const ends = viewport.getOsnapPoints('end', { x: 51, y: 50 }, 5)
  expect(ends.map(({ snapPos }) => at(snapPos))[0]).toEqual([50, 50])
  expect(ends[0].minDist).toBeCloseTo(1)
  expect(ends.some(({ snapPos }) => snapPos.x > 100)).toBe(false)
})

test('layers frozen in one viewport alone', () => {
  // The first and third viewport freeze the same two layers in a different order and must share a
  // key. The second freezes two others.
  const ids = [10, 25, 12, 23].map((i) => drawing.createLayer({ id: `7:${HASH}:${i}`, name: `${i}` }, true).selId)
  const viewports = [ids.slice(0, 2), ids.slice(2), [ids[1], ids[0]]].map((frozenLayerIds) =>
    window({ customedProps: { frozenLayerIds } }),
  )
  const [a, b, c] = viewports.map((v) => v.getFrozeLayerKey())
  expect([a === b, a === c]).toEqual([false, true])
  const frozen = addLine(0, 0, 1, 1, { layerId: ids[0] })
  expect(viewports[0].getFrozenEntities()).toEqual([frozen])
})

test('properties: scales from the list, others are custom', () => {
  const viewport = window({ standardScale: 1, customScale: 0.02, annotationScale: 0.123 })
  // The scale shown comes from customScale, not from the stored standardScale of 1. 0.123 isn't in
  // the list.
  expect(['standardScale', 'annotationScale'].map((key) => viewport.getPropertyByKey(key))).toEqual([0.02, 'custom'])
  viewport.setProperty('standardScale', 0.01)
  expect(viewport.attrs).toMatchObject({ customScale: 0.01, innerHeight: 10000 })
  viewport.setProperty('standardScale', 'custom')
  // Choosing 'custom' changes nothing, so the scale set before is still there.
  expect(viewport.attrs.standardScale).toBe(0.01)
  addLine(0, 0, 1000, 0)
  viewport.setProperty('standardScale', 'zoomToFull')
  // The line is 1000 long and the window 100 wide, which gives 0.1.
  expect(viewport.attrs.customScale).toBe(0.1)
  viewport.setProperty('twistAngle', Math.PI / 2)
  viewport.setProperty('standardScale', 'zoomToFull')
  // After a quarter turn the line stands upright with its middle at (0, 500), so its end is seen
  // 500 * 0.1 = 50 above the window's centre.
  expect(at(viewport.getTransformMatrix().apply({ x: 1000, y: 0 }))).toEqual([50, 100])
})

test('a sheet leaves its active viewport when that is deleted', () => {
  const viewport = window()
  sheet.activeViewport = viewport
  sheet.hideViewport()
  expect(sheet.activeViewport).toBeUndefined()
  sheet.reActiveViewport()
  expect(sheet.viewports).toEqual([viewport])
  viewport.onDestroy(true)
  expect([sheet.activeViewport, sheet.viewports]).toEqual([undefined, []])
  const paper = sheet.createViewport()
  expect(paper.isNameActive()).toBe(true)
  // Nobody sees it, so whoever selects everything doesn't mean it.
  expect([paper.selectable, window().selectable]).toEqual([false, true])
})

test('a detail shows what its source is now', () => {
  const inside = addLine(1, 1, 9, 1)
  // This one lies outside the border and must not show up in the detail.
  addLine(50, 50, 60, 60)
  const border = JSON.stringify({ type: 'rect', attrs: { x: 0, y: 10, width: 10, height: 10 } })
  const position = { x: 100, y: 0 }
  const attrs = { border, sourcePosition: { x: 0, y: 0 }, position, scale: 2, parent_id: drawing.id }
  const detail = drawing.createNormalEntity<DbModelViewport>('modelViewport', attrs)
  const ends = () => detail.entities().map((e: DbEntity) => [e.attrs.x1, e.attrs.y1, e.attrs.x2, e.attrs.y2])
  // Each point is moved by 100 along x and then doubled about (100, 0): (1, 1) becomes (102, 2).
  expect(ends()).toEqual([[102, 2, 118, 2]])
  expect(detail.bbox()).toEqual({ minX: 100, minY: 0, maxX: 120, maxY: 20 })

  const shown = vi.fn()
  drawing.events.onUpdateEntity.addEventListener(shown)
  inside.translate?.({ x: 0, y: 4 })
  // The detail finds its sources by searching the drawing, so the moved line is indexed again
  // before the commit.
  drawing.dataStore.reindexEntity(inside)
  const added = addLine(2, 2, 3, 3)
  const commit = (...entities: DbEntity[]) =>
    drawing.events.onCompleteCommit.dispatch(
      entities.map((entity) => ({ action: 'update', type: 'line', payload: entity.attrs, entity })),
      'move',
    )
  commit(inside, added)
  expect(ends()).toEqual([
    [102, 10, 118, 10],
    [104, 4, 106, 6],
  ])
  // One commit with two changed sources leads to one update of the detail.
  expect(shown).toHaveBeenCalledTimes(1)
  // A line far from the source border changes no copy, so no further update may follow.
  commit(addLine(80, 80, 90, 90))
  expect(shown).toHaveBeenCalledTimes(1)
  const renderer = recordingRenderer()
  detail.draw(renderer, renderOptions)
  // One for the outline and one for each of the two lines.
  expect(renderer.ops().filter((op) => op === 'drawPoints')).toHaveLength(3)
})
