import { expect, test } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import lineFeature from '../line/feature.ts'
import xlineFeature from '../xline/feature.ts'
import type { DbXLine } from '../xline/xline.ts'
import rayFeature from './feature.ts'
import type { DbRay } from './ray.ts'

const drawing = testDrawing([lineFeature, rayFeature, xlineFeature])
const p = (x: number, y: number): Point => ({ x, y })
const right = { basePoint: p(0, 0), unitDir: p(1, 0) }
const ray = (more = {}) => drawing.createTempEntity<DbRay>('ray', { ...right, ...more })
const xline = (more = {}) => drawing.createTempEntity<DbXLine>('xLine', { ...right, ...more })

test('both cross the whole canvas', () => {
  const renderer = recordingRenderer()
  ray().draw(renderer, { ...renderOptions, width: 300, height: 400 })
  xline({ color: '3' }).draw(renderer, renderOptions)
  const [first, second] = renderer.calls.map(({ op, args }) => [op, ...args.slice(0, 4)])
  expect(first).toEqual(['drawRay', p(0, 0), p(1, 0), '7', 500])
  expect(second.slice(0, 4)).toEqual(['drawXLine', p(0, 0), p(1, 0), '3'])
})

test('the line goes on behind the base point for snapping', () => {
  for (const curve of [ray(), xline()]) {
    expect(curve.getNearest(p(-7, 1), 1.1)).toEqual({ snapPos: p(-7, 0), minDist: 1 })
    expect(curve.getNearest(p(-7, 1), 1)).toBeUndefined()
    expect(curve.getPerpendicular(p(3, 9), p(5, 0), 1)).toEqual({ snapPos: p(3, 0), length: 2 })
    expect(curve.getParallelPoint(p(5, 0.5), 1)).toEqual({ snapPos: p(5, 0), start: p(-995, 0), end: p(1005, 0) })
  }
  expect(ray().getOsnapPoints('end', p(0, 5), 1)).toEqual([{ snapPos: p(0, 0), minDist: 5 }])
  expect(xline().getOsnapPoints('mid', p(0, 5), 1)).toEqual([{ snapPos: p(0, 0), minDist: 5 }])
  expect(xline().getOsnapPoints('end', p(0, 0), 1)).toEqual([])
})

test('grips move the base point or turn the direction, which needs two points', () => {
  const r = ray()
  r.moveGripPointsAt(1, p(0, -8))
  expect(r.attrs.unitDir).toEqual(p(0, -1))
  r.moveGripPointsAt(1, p(0, 0))
  expect(r.attrs.unitDir).toEqual(p(0, -1))
  r.moveGripPointsAt(0, p(2, 2))
  expect(r.attrs).toMatchObject({ basePoint: p(2, 2), unitDir: p(0, -1) })
  r.scale(p(0, 0), 3)
  expect(r.attrs).toMatchObject({ basePoint: p(6, 6), unitDir: p(0, -1) })
  r.setProperty('x2', 9)
  expect(Math.hypot(r.attrs.unitDir.x, r.attrs.unitDir.y)).toBeCloseTo(1)
  expect(r.attrs.unitDir.x).toBeGreaterThan(0)
})

test.each([
  { of: 'to the left', unitDir: p(-1, 0), at: p(-4, 0), param: 4 },
  { of: 'downwards', unitDir: p(0, -1), at: p(0, -3), param: 3 },
  { of: 'behind the base point', unitDir: p(0, 1), at: p(0, -3), param: undefined },
])('parameter of a point $of', ({ unitDir, at, param }) => {
  expect(ray({ unitDir }).getParamAtPoint(at)).toBe(param)
})

test('a ray is extended backwards to a boundary', () => {
  const wall = drawing.createTempEntity('line', { x1: -6, y1: -1, x2: -6, y2: 1 })
  const r = ray()
  const points = r.getExtendTwoPoints([p(5, 0)], [wall], { [wall.cid]: [p(-6, 0)] })
  expect(points).toEqual([p(-6, 0), p(0, 0)])
  expect(r.getExtendCurve(points).attrs).toMatchObject({ basePoint: p(-6, 0), unitDir: p(1, 0) })
  expect(r.getExtendTwoPoints([p(5, 3)], [wall], { [wall.cid]: [p(-6, 0)] })).toEqual([])
})

test('what a trim takes away', () => {
  const preview = (entity: DbRay | DbXLine, points: any[]) => {
    const { typeName, attrs } = entity.createTrimPreviewEntity(points)!
    return [typeName, attrs.basePoint ?? p(attrs.x1, attrs.y1), attrs.unitDir ?? p(attrs.x2, attrs.y2)]
  }
  expect(preview(ray(), [p(3, 0)])).toEqual(['ray', p(3, 0), p(1, 0)])
  expect(preview(ray(), [p(3, 0), p(5, 0)])).toEqual(['line', p(3, 0), p(5, 0)])
  expect(preview(xline(), [{ ...p(3, 0), type: '+' }])).toEqual(['ray', p(3, 0), p(1, 0)])
  expect(preview(xline(), [{ ...p(3, 0), type: '-' }])).toEqual(['ray', p(3, 0), { x: -1, y: -0 }])
  expect(
    xline({ color: '2' })
      .getBreakCurves(p(1, 0), p(4, 0))
      .map((e) => [e.typeName, e.attrs.color]),
  ).toEqual([
    ['ray', '2'],
    ['ray', '2'],
  ])
})
