/*
 * Checks which stretches of a line remain once others lie on it, for straight lines and for arcs,
 * comparing only the x of their ends.
 */
import { expect, test } from 'vitest'
import { GeoArc } from '#geometry/arc/arc.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from './axis.ts'
import { leftOf } from './doubled.ts'

const line = (from: number, to: number, y = 0) => new GeoLine({ x: from, y }, { x: to, y })
/**
 * Both ends lie on a circle of radius 100 round the origin: an x of -60 gives a y of 80. Such
 * computed points are why results are rounded before comparing.
 */
const arc = (x: number) => new GeoArc({ x: 100, y: 0 }, { x, y: Math.sqrt(10_000 - x * x) }, 100, false, false)

test.each<[string, Axis, Axis[], [number, number][]]>([
  ['nothing on it', line(0, 10), [line(10, 20), line(0, 10, 1)], [[0, 10]]],
  ['all of it', line(0, 10), [line(-5, 4), line(12, 4)], []],
  ['its ends, against its direction', line(10, 0), [line(8, 12), line(-1, 1)], [[8, 1]]],
  ['a hair between long ones', line(0, 10_000), [line(0, 4990), line(5000, 10_000)], [[4990, 5000]]],
  ['an arc along it', arc(-60), [arc(-80)], []],
  ['an arc along a part of it', arc(-80), [arc(0)], [[100, -80]]],
])('what is left of a line under others: %s', (_, axis, others, expected) => {
  const left = leftOf(axis, others).map(({ start, end }) => [start.x, end.x].map((x) => Math.round(x * 1e3) / 1e3))
  expect(left).toEqual(expected)
})
