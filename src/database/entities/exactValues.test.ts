/*
 * Checks that editing entities gives back the coordinates that were put in, without rounding
 * noise. Curves are made in one shared test drawing, then broken, trimmed, crossed or turned, and
 * the results are compared with plain numbers; a dimension chain is dragged in a drawing of its
 * own. The comparisons allow no tolerance, so a value that is off in the last digit fails.
 */
import { describe, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import { testDrawing } from '#testing/drawing.ts'
import block from './block/feature.ts'
import type { DbCurve } from './base/curve.ts'
import type { DbContinueDimension } from './dimension/continued/continueDimension.ts'
import line from './line/feature.ts'
import polyline from './polyline/feature.ts'
import rect from './rect/feature.ts'

const p = (x: number, y: number): Point => ({ x, y })
const drawing = testDrawing([block, line, polyline, rect])
const make = (typeName: string, attrs: object) => drawing.createNormalEntity<DbCurve>(typeName, attrs)
const wall = (...corners: [number, number][]) =>
  make('polylinePlus', {
    closed: true,
    dataArray: itemsThrough(
      corners.map(([x, y]) => p(x, y)),
      true,
    ),
  })
const vertices = ({ dataArray }: { dataArray: PolylineItem[] }) => [
  dataArray[0].startPoint,
  ...dataArray.map(({ endPoint }) => endPoint),
]

describe('what was typed is stored to the last digit', () => {
  // The height is taken off y: 8990 - 8990 = 0, which is the side that the cuts lie on.
  const outline = () => make('rect', { x: 0, y: 8990, width: 11490, height: 8990 })
  const inner = () => wall([365, 365], [11125, 365], [11125, 8625], [365, 8625])
  // The first side rises 1 in 3, so both cuts lie on it: 900.3 / 3 = 300.1 and 1200.6 / 3 = 400.2.
  const sloping = () => wall([0, 0], [3000, 1000], [0, 7000])
  test.each([
    ['a rectangle', outline, [p(3020, 0), p(4030, 0)]],
    ['an outline', inner, [p(6010, 365), p(7020, 365)]],
    ['a sloping side', sloping, [p(900.3, 300.1), p(1200.6, 400.2)]],
  ])('where %s is broken or trimmed', (_of, shape, cuts) => {
    const broken = shape().getBreakCurves(cuts[0], cuts[1])
    const trimmed = shape().getTrimResult([cuts])
    for (const { attrs } of [...broken, ...trimmed]) {
      expect(vertices(attrs as unknown as { dataArray: PolylineItem[] })).toEqual(expect.arrayContaining(cuts))
    }
  })

  test('at the far end of an open polyline that loses a piece', () => {
    const end = p(15596, 6665)
    const open = make('polylinePlus', { closed: false, dataArray: itemsThrough([p(8189, 533), p(15596, 533), end]) })
    // The gap from 9914 to 10214 leaves two pieces; the second is looked at, from the cut round
    // the corner to the untouched end.
    const [, rest] = open.getTrimResult([[p(9914, 533), p(10214, 533)]])
    expect(vertices(rest.attrs as unknown as { dataArray: PolylineItem[] })).toEqual([
      p(10214, 533),
      p(15596, 533),
      end,
    ])
  })

  test('where lines along the axes cross', () => {
    const upright = make('line', { x1: 4000, y1: -123.4, x2: 4000, y2: 777.7 })
    for (const x1 of [0.1, 365, 1234.56]) {
      const level = make('line', { x1, y1: 0.3, x2: 11490, y2: 0.3 })
      expect(level.intersectWith(upright)).toEqual([p(4000, 0.3)])
      expect(upright.intersectWith(level)).toEqual([p(4000, 0.3)])
    }
  })

  test('where a point of a dimension chain is put', () => {
    const between = (from: number, to: number) => ({
      linePoint1: p(from, 0),
      linePoint2: p(to, 0),
      dimLinePoint: p(to, -800),
    })
    const alignedDimensions = [between(365, 2365), between(2365, 3905)]
    const chain = dimensionDrawing().createNormalEntity<DbContinueDimension>('continueDimension', {
      customedProps: { alignedDimensions },
    })
    for (const x of [2000, 1234.5, 2900.1]) {
      // Grip 3 is the point that both dimensions share, stored twice, so a move has to write the
      // same x to both items.
      chain.moveGripPointsAt(3, p(x, 0))
      expect([chain.items[0].linePoint2, chain.items[1].linePoint1]).toEqual([p(x, 0), p(x, 0)])
    }
  })
})

test('quarter and half turns are exact, and a whole turn is none', () => {
  // Turns the entity in place, which is why each check makes a new one.
  const turned = (entity: DbEntity, degrees: number, base: Point) => {
    entity.rotate?.((degrees * Math.PI) / 180, base)
    return entity.attrs
  }
  const level = { x1: 115, y1: -3000, x2: 9875, y2: -3000 }
  // Half a turn mirrors through the base: 2 * 4995 - 115 = 9875, and 2 * -2942.5 + 3000 = -2885.
  expect(turned(make('line', level), 180, p(4995, -2942.5))).toMatchObject({ x1: 9875, y1: -2885, x2: 115, y2: -2885 })
  // Seen from the base the start is (0, -3000); three quarters round it is (-3000, 0), and adding
  // 115 gives x -2885.
  expect(turned(make('line', level), 270, p(115, 0))).toMatchObject({ x1: -2885, y1: 0, x2: -2885, y2: -9760 })
  const door = () => make('blockReference', { position: p(100, 0), rotate: 180 })
  // 180 + 180 = 360 is stored as 0.
  expect(turned(door(), 180, p(0, 0))).toMatchObject({ position: p(-100, 0), rotate: 0 })
  expect(turned(door(), 30, p(0, 0)).rotate).toBe(210)
})
