/*
 * Checks the offset bends laid between parallel ducts: their size, when none is possible, and
 * which way their arcs turn. The helper starts them at the origin along x with 300 to go aside, so
 * a case names just what differs from a double arc 100 wide.
 */
import { expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { getZigZagLength, layZigZag, type ZigZagShape, zigZagStrokes } from './geoZigZag.ts'

const p = (x: number, y: number): Point => ({ x, y })
const right = p(1, 0)
/**
 * The cast hides that layZigZag may give undefined, which some cases below expect.
 */
const bend = (wish: object) =>
  layZigZag(p(0, 0), right, p(0, 300), { style: '双弧', width: 100, ...wish }) as ZigZagShape

test('two arcs at an angle, or within a length; a slanted piece keeps its width across the ducts', () => {
  // 300 / 2(1 − cos 60°)
  const arcs = bend({ angle: 60 })
  expect(distance(arcs.centers?.[0] ?? p(0, 0), arcs.points[1])).toBeCloseTo(300)
  // Two end pieces of 50, and twice radius · sin 60° with the radius of 300.
  expect(getZigZagLength(arcs)).toBeCloseTo(100 + 600 * Math.sin(Math.PI / 3))
  expect(getZigZagLength(bend({ length: 900 }))).toBeCloseTo(900)
  const slanted = bend({ style: 'cornerJoint', angle: 45 })
  expect(slanted.points.map(({ x, y }) => [Math.round(x), Math.round(y)])).toEqual([
    ...[0, 50].flatMap((x) => [
      [x, 50],
      [x, -50],
    ]),
    ...[350, 400].flatMap((x) => [
      [x, 350],
      [x, 250],
    ]),
  ])
  // Narrower than half the duct, or without a way aside.
  expect([bend({ angle: 90, width: 400 }), layZigZag(p(0, 0), right, p(900, 0), { style: '双弧', width: 9 })]).toEqual([
    undefined,
    undefined,
  ])
})

test('two elbows with a duct between them are as long as somebody says, whatever their radius', () => {
  const lengthOf = (wish: object) => {
    const { points } = bend({ style: 'twoElbows', ...wish }) ?? { points: [] }
    // Measured along x, the way both ducts run, so the 300 aside don't count.
    return points.length ? distance(p(points[0].x, 0), p(points[3].x, 0)) : 0
  }
  expect(lengthOf({ length: 900 })).toBeCloseTo(900)
  // The radius is 200 and 800 are left between the end pieces. Half the angle then has the tangent
  // 0.2: the bends take 80, the slanted piece 720.
  expect(lengthOf({ length: 900, curvRadius: 2 })).toBeCloseTo(900)
  // Too short for both bends.
  expect(lengthOf({ length: 150 })).toBe(0)
})

test('its arcs turn opposite ways, and in a mirror the other way round', () => {
  const arcs = bend({ angle: 45 })
  const over = ({ x, y }: Point) => p(x, -y)
  const mirrored = { ...arcs, points: arcs.points.map(over), centers: arcs.centers?.map(over) }
  // Straight strokes carry no isSweep and drop out, which leaves the two arcs.
  const turns = (shape: ZigZagShape) => zigZagStrokes(shape).middles.flatMap(({ isSweep }) => isSweep ?? [])
  expect([turns(arcs), turns(mirrored)]).toEqual([
    [false, true],
    [true, false],
  ])
})
