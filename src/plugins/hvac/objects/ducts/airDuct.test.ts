/*
 * Tests the straight duct and the plain calculations around it: air volumes, air speed and where
 * labels stand. The ducts are temporary objects of one shared drawing, and `duct` makes a fresh
 * one for each case, so no test depends on what another has moved. Within the first test, however,
 * each grip move starts from the result of the one before.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import { calculateAirSpeed, getAirVolume } from './air.ts'
import { type DbAirDuct, isPtOnDuct } from './airDuct.ts'
import ducts from './feature.ts'
import { getDimensionPos, getRotateAngle, inDifferentArea } from '../../../../forPlugins/hvac/labelPlaces.ts'

const p = (x: number, y: number): Point => ({ x, y })
const drawing = testDrawing([core, line, polyline, block, ducts])
/**
 * The width is text on purpose, as a panel would hand it over; the first test expects the number
 * 400 back.
 */
const duct = (more = {}) =>
  drawing.createTempEntity('airDuct', {
    customedProps: { start: p(0, 0), end: p(1000, 0), width: '400', ...more },
  }) as unknown as DbAirDuct

test('it is as wide as it was typed; grips move its ends and push it aside', () => {
  const one = duct()
  expect([one.width, one.endPoints.startLeft, one.bbox()]).toEqual([
    400,
    p(0, 200),
    { minX: 0, minY: -200, maxX: 1000, maxY: 200 },
  ])
  // Grip 1 is the middle. Only the part of the move across the duct counts, so x = 800 changes
  // nothing and both ends go to y = 300.
  one.moveGripPointsAt(1, p(800, 300))
  expect([one.start, one.end]).toEqual([p(0, 300), p(1000, 300)])
  one.moveGripPointsAt(1, p(100, 300))
  expect(one.start).toEqual(p(0, 300))
  one.moveGripPointsAt(2, p(1500, 300))
  expect(one.end).toEqual(p(1500, 300))
  // The duct now runs from 0 to 1500 at y = 300. Two grips lie 100 beyond its ends, the third 100
  // beyond its side: 300 - (200 + 100) = 0.
  expect(one.getCommandGripPoints().map(({ x, y, action }) => [x, y, action])).toEqual([
    [-100, 300, 'drawAirDuct'],
    [1600, 300, 'drawAirDuct'],
    [750, 0, 'drawAirDuct'],
  ])
})

test('pieces and parallel copies keep only the fittings at ends that stayed', () => {
  // No fittings exist under these ids; only which piece carries which id is compared.
  const one = duct({ startPartnerId: 'a', endPartnerId: 'b' })
  const partners = (entities: readonly object[]) =>
    (entities as DbAirDuct[]).map(({ start, end, customedProps }) => [
      start.x,
      end.x,
      customedProps.startPartnerId,
      customedProps.endPartnerId,
    ])
  expect(partners(one.getBreakCurves(p(300, 0), p(600, 0)))).toEqual([
    [0, 300, 'a', undefined],
    [600, 1000, undefined, 'b'],
  ])
  // A cut that begins at the start leaves no first piece, and one over the whole length leaves
  // nothing.
  expect(partners(one.getBreakCurves(p(0, 0), p(600, 0)))).toEqual([[600, 1000, undefined, 'b']])
  expect(one.getBreakCurves(p(0, 0), p(1000, 0))).toEqual([])
  expect(partners(one.getOffsetCurves(500))).toEqual([[0, 1000, undefined, undefined]])
})

test.each([
  [p(0, 0), true],
  [p(500, 200), true],
  [p(500, 100), true],
  [p(500, 250), false],
  [p(1100, 0), false],
])('whether %j lies in it: %s', (point, isInside) => {
  expect(isPtOnDuct(duct(), point)).toBe(isInside)
})

test.each([
  ['m^3/h', 1000, 'L/s', 1000 / 3.6],
  ['Kg/h', 1212, 'm^3/h', 1000],
  ['L/s', 500, undefined, 0.5],
  ['L/s', 1000, 'm^3/h', 3600],
])('air in %s: %d is in %s %d', (unit, volume, target, expected) => {
  expect(getAirVolume(unit, volume, target)).toBeCloseTo(expected, 6)
})

test('how fast the air is', () => {
  const flow = { airVolume: 1000, airUnit: 'm^3/h', crossSectionType: 'rect', width: 400, height: 200 } as const
  // 1000 / 3600 cubic metres a second through 0.4 x 0.2 = 0.08 square metres gives 3.472 metres a
  // second.
  expect(calculateAirSpeed(flow)).toBeCloseTo(3.472, 3)
  expect(calculateAirSpeed({ ...flow, crossSectionType: 'circle' })).toBeCloseTo(1000 / 3600 / (Math.PI * 0.04), 6)
  expect([{ airVolume: 0 }, { height: 0 }].map((none) => calculateAirSpeed({ ...flow, ...none }))).toEqual([
    undefined,
    undefined,
  ])
})

test('labels stand beside the duct and are never upside down', () => {
  const one = { start: p(0, 0), end: p(1000, 0), width: 400 }
  const places = ['left/up', 'right/down', 'middle', 'elsewhere'].map((at) =>
    getDimensionPos(one, at, p(500, 0), 300, 100),
  )
  expect(places).toEqual([p(500, 400), p(500, -400), p(500, 0), undefined])
  // Pointing left gives 0 instead of 180, and pointing down gives 90 like pointing up.
  expect([p(-1, 0), p(0, -1), p(0, 1)].map((end) => getRotateAngle(p(0, 0), end))).toEqual([0, 90, 90])
  const up = p(Math.cos((80 * Math.PI) / 180), Math.sin((80 * Math.PI) / 180))
  expect(getRotateAngle(p(0, 0), up, 30)).toBeCloseTo(260)
  const pairs = [
    [45, 300],
    [135, 45],
    [90, 270],
    [-30, 30],
  ]
  expect(pairs.map(([a, b]) => inDifferentArea(a, b))).toEqual([false, true, false, false])
})
