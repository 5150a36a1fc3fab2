/*
 * Checks the formatter and the parser of each angle unit, first apart against fixed texts and
 * values, then together by writing an angle and reading it back. Both are fetched by unit number,
 * so the lookup is tested too, with 9 as a unit that falls back to decimal degrees.
 */
import { expect, test } from 'vitest'
import { normalizeDegrees } from './angles.ts'
import { AngleUnitEnum, getDegreeToParser, getToDegreeParser } from './angleUnits.ts'

const { Degree, DMS, Grad, Radian, Survey } = AngleUnitEnum

// In DMS, precision 1 adds minutes and 3 adds seconds, which are left out if they are zero beside
// other minutes. Above 4 each step adds a decimal: 15.26 seconds become 15.3 at precision 5.
test.each<[AngleUnitEnum, number, number, string]>([
  [DMS, 45.5, 4, `45d30'`],
  [DMS, 45, 4, `45d0'0"`],
  [DMS, 45.9, 0, '45d'],
  [DMS, 10.1, 2, `10d6'`],
  [DMS, 10.1, 1, `10d6'`],
  [DMS, 10.1, 4, `10d6'`],
  [DMS, 10 + 15.26 / 3600, 5, `10d0'15.3"`],
  [DMS, 10 + 15.26 / 3600, 3, `10d0'15"`],
  [DMS, -30.5, 2, `329d30'`],
  // A direction that comes out of an arc tangent lies a hair beside its whole degree.
  [DMS, (Math.atan2(Math.sin((35 * Math.PI) / 180), Math.cos((35 * Math.PI) / 180)) * 180) / Math.PI, 4, `35d0'0"`],
  [Survey, 0, 0, 'N 90d E'],
  [Survey, 90, 0, 'N 0d E'],
  [Survey, 180, 0, 'N 90d W'],
  [Survey, 270, 0, 'S 0d W'],
  [Survey, 300, 0, 'S 30d E'],
  [Degree, 12.345, 2, '12.35'],
  [Degree, -1e-14, 1, '0.0'],
  [Degree, 360, 0, '360'],
  [Grad, 45, 1, '50.0g'],
  [Radian, 180, 4, '3.1416r'],
  [9 as AngleUnitEnum, 45, 0, '45'],
])('unit %i writes %d with precision %i as %s', (unit, degree, precision, text) => {
  expect(getDegreeToParser(unit)(degree, precision)).toBe(text)
})

test.each<[AngleUnitEnum, string, number]>([
  [DMS, `10d6'36"`, 10.11],
  [DMS, '-10d', -10],
  [DMS, `1d0'22,5"`, 1.00625],
  [DMS, '12.5d', 5],
  [DMS, '12', Number.NaN],
  [Survey, 'N 10d W', 100],
  [Survey, 's 30D e', 300],
  [Survey, 'N 10d S', Number.NaN],
  [Survey, 'N10d W', Number.NaN],
  [Degree, '-30', -30],
  [Degree, '45°', 45],
  [Degree, '360/16', 22.5],
  [Degree, 'abc', Number.NaN],
  [Grad, '50g', 45],
  [Radian, '0r', 0],
  [Radian, 'r', Number.NaN],
])('unit %i reads %s as %d', (unit, text, degree) =>
  expect(Number(getToDegreeParser(unit)(text).toFixed(9))).toBe(degree),
)

test('clockwise angles from a base direction', () => {
  // Seen from north, turning clockwise, east is 90.
  expect(getDegreeToParser(Degree)(0, 0, 1, 90)).toBe('90')
  // The way back subtracts from the base again: 90 - 90 = 0.
  expect(getToDegreeParser(Degree)('90', 1, 90)).toBe(0)
  for (const unit of [Degree, DMS, Grad, Radian, Survey])
    for (const [angleDir, angleBase] of [
      [0, 0],
      [1, 0],
      [0, 30],
      [true, 270],
    ] as const)
      for (const degree of [0, 20.25, 90, 135, 200, 300]) {
        const text = getDegreeToParser(unit)(degree, 8, angleDir, angleBase)
        // An angle of 0 may come back as 360 or a hair less, as in radians from base 30. The small
        // addition carries it over the turn before normalizing, and four digits of closeness
        // tolerate it.
        expect(normalizeDegrees(getToDegreeParser(unit)(text, angleDir, angleBase) + 1e-5)).toBeCloseTo(degree, 4)
      }
})
