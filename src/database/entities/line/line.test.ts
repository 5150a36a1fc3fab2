/*
 * Exercises the line entity through a drawing that is built from the line feature alone. Lines are
 * made as temporary entities, changed through the methods that commands would call, and compared
 * by the four numbers of their ends. The drawing is shared by the tests, while each test makes its
 * own lines. Within a test the steps build on one another, so their order matters.
 */
import { expect, test } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import lineFeature from './feature.ts'
import type { DbLine } from './line.ts'

const drawing = testDrawing([lineFeature])
const line = (x1: number, y1: number, x2: number, y2: number, more = {}) =>
  drawing.createTempEntity<DbLine>('line', { x1, y1, x2, y2, ...more })
/**
 * Takes `unknown` so that it can be handed straight to `map` on lists that are typed as general
 * entities.
 */
const ends = (e: unknown) => {
  const { x1, y1, x2, y2 } = (e as DbLine).attrs
  return [x1, y1, x2, y2]
}

test('a line draws itself and snaps to its ends, its middle and its nearest point', () => {
  const l = line(0, 0, 10, 0, { color: '1' })
  const renderer = recordingRenderer()
  l.draw(renderer, renderOptions)
  expect(renderer.calls[0]).toMatchObject({ op: 'drawPoints', args: [l.getEndPoints(), { color: '1' }] })

  const at = { x: 4, y: 2 }
  // The middle is returned although it lies √5 away and the tolerance is 0.1, while the nearest
  // point below obeys its tolerance, with the limit itself included.
  expect(l.getOsnapPoints('mid', at, 0.1)).toEqual([{ snapPos: { x: 5, y: 0 }, minDist: Math.sqrt(5) }])
  expect(l.getOsnapPoints('nearest', at, 2)).toEqual([{ snapPos: { x: 4, y: 0 }, minDist: 2 }])
  expect(l.getOsnapPoints('nearest', at, 1.99)).toEqual([])
  expect(l.getNearest({ x: 12, y: 0 }, 1)).toBeUndefined()
  expect(l.getNearest({ x: 12, y: 1 }, 1, { extend: true })?.snapPos).toEqual({ x: 12, y: 0 })
  // The foot may lie beyond the end, as long as the pointer is on the line.
  expect(l.getPerpendicular({ x: 15, y: 8 }, { x: 9, y: 0 }, 1)).toEqual({ snapPos: { x: 15, y: 0 }, length: 6 })
  // The pointer is 5 away from the line here, so the flag that is on by default rejects the foot.
  expect(l.getPerpendicular({ x: 15, y: 8 }, { x: 9, y: 5 }, 1)).toBeUndefined()
  expect(l.getExtensionWithStartPoints({ x: 14, y: 0.5 }, 1, [{ x: 10, y: 0 }])).toMatchObject({
    snapPos: { x: 14, y: 0 },
    startPos: { x: 10, y: 0 },
  })
})

test('grips, stretching and transformations', () => {
  const l = line(0, 0, 10, 0)
  // The middle goes from 5 to 15, so both ends shift by 10.
  l.moveGripPointsAt(1, { x: 15, y: 0 })
  expect(ends(l)).toEqual([10, 0, 20, 0])
  // There is no grip 7, and an unknown number has to leave the line alone.
  l.moveGripPointsAt(7, { x: 1, y: 1 })
  expect(ends(l)).toEqual([10, 0, 20, 0])
  // The box reaches from y 1 down to -1, which is why it catches the end at (20, 0). The end has
  // number 2 here, as it has in `updateStretchModel`.
  const picked = l.getSelectPoints({ x: 19, y: 1, width: 2, height: 2 })
  expect(picked).toEqual([{ index: 2, point: { x: 20, y: 0 } }])
  l.updateStretchModel(picked, { x: 0, y: 5 })
  expect(ends(l)).toEqual([10, 0, 20, 5])
  l.mirror({ x: 0, y: 0 }, { x: 0, y: 1 })
  expect(ends(l)).toEqual([-10, 0, -20, 5])
  l.scale({ x: -10, y: 0 }, 2)
  expect(ends(l)).toEqual([-10, 0, -30, 10])
})

test('pieces keep the style of the line', () => {
  const l = line(0, 0, 10, 0, { color: '3' })
  expect(l.getSplitCurves({ x: 4, y: 0 }).map(ends)).toEqual([
    [0, 0, 4, 0],
    [4, 0, 10, 0],
  ])
  // The picks are off the line and in reverse order. Their feet at 7 and 2 count, and the pieces
  // still run from start to end.
  const pieces = l.getBreakCurves({ x: 7, y: 1 }, { x: 2, y: -1 })
  expect(pieces.map(ends)).toEqual([
    [0, 0, 2, 0],
    [7, 0, 10, 0],
  ])
  expect(pieces[1].attrs.color).toBe('3')
  expect(l.getOffsetCurves(2, { x: 3, y: -9 }).map(ends)).toEqual([[0, -2, 10, -2]])
})

test.each([
  { of: 'one end', picks: [{ x: 9, y: 0 }], expected: [0, 0, 15, 0] },
  {
    of: 'both ends',
    picks: [
      { x: 9, y: 0 },
      { x: 1, y: 0 },
    ],
    expected: [-3, 0, 15, 0],
  },
])('extends $of to the nearest boundary', ({ picks, expected }) => {
  // The pick at 9 is nearer to the end at 10, which can reach 15 or 20 and takes 15. The pick at 1
  // moves the start to -3.
  const l = line(0, 0, 10, 0)
  const boundaries = [15, 20, -3].map((x) => line(x, -5, x, 5))
  const cache = Object.fromEntries(boundaries.map((b) => [b.cid, [{ x: b.attrs.x1, y: 0 }]]))
  // This boundary stops at y 3 and doesn't touch the line. Its cached point at 12 is nearer than
  // 15, so the test fails if that point is accepted.
  const off = line(12, 3, 12, 5)
  cache[off.cid] = [{ x: 12, y: 0 }]
  l.getExtendCurve(l.getExtendTwoPoints(picks, [...boundaries, off], cache))
  expect(ends(l)).toEqual(expected)
})

test('lengths and angles typed in the palette move the end', () => {
  const l = line(1, 1, 4, 5)
  expect(['length', 'deltaX', 'deltaY'].map((key) => l.getPropertyByKey(key))).toEqual([5, 3, 4])
  l.setProperty('length', 10)
  // The direction (3, 4) / 5 times 10 is (6, 8), added to the start (1, 1). Rounding removes the
  // noise of the trigonometry.
  expect(ends(l).map((n) => Math.round(n * 1e9) / 1e9)).toEqual([1, 1, 7, 9])
  l.setProperty('deltaY', 0)
  expect(l.getPropertyByKey('angle')).toBe(0)
  // The length is 6 by now, so the end goes from (7, 1) to (1, 7).
  l.setProperty('angle', 90)
  expect(l.attrs.x2).toBeCloseTo(1)
  expect(l.attrs.y2).toBeCloseTo(7)
})

test('what is drawn in a drawing with fields of its own is seen', () => {
  const named = testDrawing([lineFeature], { customedProps: { drawing: 'House' } })
  const entity = named.createObject('line', { id: '4:d:1', parent_id: '3:d', x1: 0, y1: 0, x2: 1, y2: 0 }) as DbLine
  entity.onCreate(entity.attrs)
  expect([named.entities(), entity.display]).toEqual([[entity], true])
})
