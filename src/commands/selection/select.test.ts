/*
 * Tries out picking at points, by window, by lasso and on grips, and the limits for size on the
 * screen. Before each test a fresh editor gets two crossing lines, an endless line and a table,
 * numbered 1 to 4 in draw order, and the results are compared by these numbers. Two small classes
 * with fixed boxes bring their own hit rules, so that the special treatment of tables and of
 * letters can be checked.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { DbIcon } from '#database/core/objects/icon.ts'
import lineClass from '#database/entities/line/feature.ts'
import pointClass from '#database/entities/point/feature.ts'
import xlineClass from '#database/entities/xline/feature.ts'
import type { Rect } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { filterByViewBox, isInViewBBox } from './screenSize.ts'
import { getModeAfterRotate, rectOnScreen, SelectionArea } from './selectionArea.ts'
import { SelectUtil } from './selectUtil.ts'

/** Takes a window only when it covers the lower left cell. */
class Table extends DbEntity {
  static override readonly typeName = ObjectNameEnum.Table
  override calculateBbox = () => ({ minX: 400, minY: 400, maxX: 500, maxY: 500 })
  override isIntersectedWith(rect: Rect): boolean {
    // Looks at the left edge alone; the tests choose their windows to suit.
    return rect.x <= 400
  }
}

/** Taken by its box, as letters are. */
class Sign extends DbEntity {
  static override readonly typeName = ObjectNameEnum.Annotation
  override get isText(): boolean {
    return true
  }
  override calculateBbox = () => ({ minX: 53, minY: 190, maxX: 90, maxY: 210 })
  override isIntersectedWith({ x, width }: Rect): boolean {
    // Only the right edge of the rectangle counts: it has to reach the box, which begins at 53.
    return x + width >= 53
  }
}

let editor: FakeEditor
let select: SelectUtil
const indexes = (entities: DbEntity[]) => entities.map((entity) => entity.orderIndex)

beforeEach(() => {
  editor = new FakeEditor([lineClass, pointClass, xlineClass, { classes: [Table, Sign] }])
  editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 50, x2: 100, y2: 50 })
  editor.store(ObjectNameEnum.Line, 2, { x1: 50, y1: 0, x2: 50, y2: 300 })
  editor.store(ObjectNameEnum.XLine, 3, { basePoint: { x: 0, y: 80 }, unitDir: { x: 1, y: 0 } })
  editor.store(ObjectNameEnum.Table, 4, {})
  select = new SelectUtil(editor.drawingView)
})

test('at a point the topmost comes first; what can’t be selected or changed is left out', () => {
  const [first, second] = editor.drawing.entities()
  // One unit away from both lines, so both are hit and the order decides.
  const at = { x: 51, y: 51 }
  expect(indexes(select.getEntitiesByPos(at))).toEqual([2, 1])
  expect(select.getEntityByPos(at, undefined, [second])).toBe(first)
  second.setCustomDisplay(false)
  expect(indexes(select.getEntitiesByPos(at))).toEqual([1])
  // An own property overrides what the class answers, for this one entity.
  Object.defineProperty(first, 'editable', { value: false })
  expect(select.getEntityByPos(at)).toBeUndefined()
  expect(select.setRequireEditable(false).getEntityByPos(at)).toBe(first)
})

test('letters beside the pointer give way to all else that a click takes', () => {
  editor.store(ObjectNameEnum.Annotation, 5, {})
  // The hit square reaches the sign, but the smaller square around x = 50 stops short of 53. The
  // sign counts as beside the pointer and goes behind the line, although it was stored later.
  expect(indexes(select.getEntitiesByPos({ x: 50, y: 200 }))).toEqual([2, 5])
  expect(indexes(select.getEntitiesByPos({ x: 54, y: 200 }))).toEqual([5, 2])
})

const window = { x: -10, y: 100, width: 200, height: 110 }

test('a window holds; a crossing one also touches, however long a line is', () => {
  expect(indexes(select.getEntitiesInRect(window, { mode: 'enclose' }))).toEqual([1])
  expect(indexes(select.getEntitiesInRect(window, { mode: 'intersect' }))).toEqual([1, 2, 3])
  // Turned by 45 degrees about its corner it no longer holds the line.
  const turned = { x: 0, y: 60, width: 110, height: 20, angle: Math.PI / 4 }
  expect(indexes(select.getEntitiesInRect(turned, { mode: 'enclose' }))).toEqual([])
})

test('a table says itself whether a window takes it; a click needs only its box', () => {
  const all = { x: 450, y: 600, width: 300, height: 300 }
  // Spans 390 to 690, so the table's rule says yes. No mode is given, since that rule is asked in
  // either mode.
  expect(indexes(select.getEntitiesInRect({ ...all, x: 390 }))).toEqual([4])
  // From 450 on the window still overlaps the box, but the rule wants a left edge of at most 400.
  // With `builtinSelect` the rule isn't asked.
  expect(indexes(select.getEntitiesInRect(all, { mode: 'intersect' }))).toEqual([])
  expect(indexes(select.getEntitiesInRect(all, { mode: 'intersect', builtinSelect: true }))).toEqual([4])
})

test('a lasso takes points inside it, and what its line crosses when it was drawn to the left', () => {
  editor.store(ObjectNameEnum.Point, 5, { x: 20, y: 20 })
  editor.store(ObjectNameEnum.Point, 6, { x: 90, y: 90 })
  // The slanted side runs along x + y = 100. The point (20, 20) is inside; (90, 90) is outside,
  // though within the box of the lasso.
  const triangle = [
    { x: -10, y: -10 },
    { x: 110, y: -10 },
    { x: -10, y: 110 },
  ]
  expect(indexes(select.getEntitiesInPolygon(triangle, { mode: 'enclose' }))).toEqual([5])
  expect(indexes(select.getEntitiesInPolygon(triangle, { mode: 'intersect' }))).toEqual([1, 2, 3, 5])
})

test('the nearest grip within reach is caught', () => {
  const icons = DbIcon.createByPoints(undefined, 'vertex', [
    { x: 0, y: 0 },
    { x: 6, y: 0 },
  ])
  const grips = new Map([['a', icons]])
  // The grips are 4 and 2 away, so the second wins. From x = 15 the nearer one is 9 away, which is
  // out of reach.
  expect(select.selectGripPoints({ x: 4, y: 0 }, undefined, grips)?.icon).toBe(icons[1])
  expect(select.selectGripPoints({ x: 15, y: 0 }, undefined, grips)).toBeNull()
})

test('on a turned view the direction on the screen counts, and the window stands upright there', () => {
  // The drawing's y axis points to the right.
  const turned = { a: 0, b: 1, c: 1, d: 0, tx: 0, ty: 0 }
  // The matrix swaps the axes: (-50, 10) becomes (10, -50) on the screen. That runs to the right,
  // although x falls in the drawing.
  expect(getModeAfterRotate({ x: 0, y: 0 }, { x: -50, y: 10 }, turned)).toBe('enclose')
  const { angle, width, height } = rectOnScreen({ x: 0, y: 0 }, { x: -50, y: 10 }, turned)
  expect([width, height, angle].map((v) => Math.round((v ?? 0) * 100) / 100)).toEqual([10, 50, 1.57])
})

test('a lasso gets a vertex only every so often', () => {
  const area = new SelectionArea(editor.drawingView, { x: 0, y: 0 }, false)
  for (const x of [10, 29, 40, 60, 80]) area.moveTo({ x, y: 0 })
  // 10 and 29 are too close to the vertex at 0, and 60 is too close to the one at 40.
  expect(area.freedomGraPoints.map(({ x }) => x)).toEqual([0, 40, 80])
  area.moveTo({ x: -500, y: 0 })
  expect(area.mode).toBe('enclose')
})

test('the more entities, the larger one has to be on the screen', () => {
  const [line] = editor.drawing.entities()
  const view = { minX: 0, minY: 0, maxX: 30_000, maxY: 30_000 }
  // 100 of 30,000 units: 300 times that share is 1.
  expect(isInViewBBox(line, 30_000, 30_000)).toBe(true)
  // 1000 / 5000 is below the least limit of 0.5, which the line's 1 exceeds. With 10,000 entities
  // the limit is 2 and nothing is left.
  expect(filterByViewBox(Array(1000).fill(line), view)).toHaveLength(1000)
  expect(filterByViewBox(Array(10_000).fill(line), view)).toHaveLength(0)
})
