/*
 * Builds balconies, railings and rain-water pipes in a bare test drawing and checks the geometry
 * they produce, also after a grip has been dragged. Expected points are in drawing coordinates,
 * while the paths handed in are relative to the object's position.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import details from './feature.ts'
import { GeoRainWaterPipe } from './rainWaterPipe.ts'

const drawing = () => testDrawing([core, line, polyline, block, details])
const p = (x: number, y: number): Point => ({ x, y })
/**
 * Each point after the first ends a segment that starts at the point before it, so four points
 * give three segments.
 */
const path = (...points: Point[]): PolylineItem[] =>
  points.slice(1).map((endPoint, i) => ({ type: 'line', startPoint: points[i], endPoint, startWidth: 0, endWidth: 0 }))

test('the band of a balcony lies on both sides of its path, a rail on it', () => {
  const make = (type: string, customedProps: object) =>
    drawing().createNormalEntity<DbCustomBlockEntity>(type, { position: p(100, 0), customedProps })
  const balcony = make('balcony', { dataArray: path(p(0, 0), p(500, 0)), width: 120 })
  const [band] = balcony.entities()
  const items: PolylineItem[] = band.attrs.dataArray
  expect(items.map(({ startPoint, endPoint }) => [startPoint, endPoint])).toEqual([
    [p(100, -60), p(600, -60)],
    [p(600, 60), p(100, 60)],
  ])
  // The grip carries the position from (100, 0) to (0, 50), and the band of 60 to either side then
  // spans y from -10 to 110.
  balcony.moveGripPointsAt(0, p(0, 50))
  expect(balcony.bbox()).toMatchObject({ minX: 0, minY: -10, maxY: 110 })
  const rail = make('rail', { dataArray: path(p(0, 0), p(500, 0), p(500, 500), p(0, 500)) })
  expect(rail.entities()[0].attrs).toMatchObject({ closed: false, dataArray: { length: 3 } })
})

test('a rain-water pipe runs from its head, and knows when it crosses itself', () => {
  const sides = (...points: Point[]) => GeoRainWaterPipe.sideLines(points, 100)
  const down = sides(p(0, -330), p(0, -3000))
  expect(GeoRainWaterPipe.crossesItself(down)).toBe(false)
  // The last stretch runs at y -500 from x 500 to -500 and so cuts the first one, which goes down
  // at x 0.
  expect(GeoRainWaterPipe.crossesItself(sides(p(0, 0), p(0, -900), p(500, -900), p(500, -500), p(-500, -500)))).toBe(
    true,
  )
  const pipe = drawing().createNormalEntity<DbCustomBlockEntity>('FacadeRainWaterPipe', {
    customedProps: { dataArr: down },
  })
  pipe.moveGripPointsAt(1, p(700, -4000))
  // The dragged end follows only in height: the box reaches down to -4000, but the x of 700 does
  // not widen it.
  expect(pipe.bbox()).toMatchObject({ minX: -150, minY: -4000, maxX: 150, maxY: 0 })
})
