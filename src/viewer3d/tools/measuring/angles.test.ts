/*
 * Checks `angleBetween` on edges and flat faces whose angle is known beforehand, including pairs
 * that count as parallel and give nothing. Small helpers build the slopes, and each row is
 * measured in both orders.
 */
import { Vector3 } from 'three'
import { expect, test } from 'vitest'
import { angleBetween, type Slope } from './angles.ts'

const v = (x = 0, y = 0, z = 0) => new Vector3(x, y, z)
const line = (picked: Vector3, direction: Vector3): Slope => ({ picked, at: picked, line: direction.normalize() })
const face = (picked: Vector3, normal: Vector3): Slope => ({ picked, at: picked, normal: normal.normalize() })
/**
 * A side of an upright prism, 10 from the z axis, facing outward at the given turn. Sides at 0 and
 * 60 degrees enclose 120; those at 0 and 120 meet only when extended, at 60.
 */
const side = (degrees: number) => {
  const turn = (degrees * Math.PI) / 180
  return face(v(10 * Math.cos(turn), 10 * Math.sin(turn), 5), v(Math.cos(turn), Math.sin(turn)))
}

test.each<[string, Slope, Slope, number | undefined]>([
  ['edges at a corner', line(v(5), v(1)), line(v(3, 3), v(1, 1)), 45],
  ['edges that open wide', line(v(5), v(1)), line(v(-3, 3), v(1, -1)), 135],
  ['edges that pass each other in the air', line(v(5), v(1)), line(v(0, 8, 3), v(0, 1)), 90],
  ['parallel edges', line(v(5), v(1)), line(v(5, 3), v(-1)), undefined],
  ['an edge that leans on a face', line(v(3, 0, 3), v(1, 0, 1)), face(v(9, 9), v(0, 0, 1)), 45],
  ['an edge that stands on a face', line(v(3, 0, 3), v(0, 0, 1)), face(v(9, 9), v(0, 0, 1)), 90],
  ['an edge along a face', line(v(3, 0, 3), v(1)), face(v(9, 9), v(0, 0, 1)), undefined],
  ['sides of a hexagon that meet', side(0), side(60), 120],
  ['sides of a hexagon that don’t', side(0), side(120), 60],
  ['faces that lie opposite', side(0), side(180), undefined],
  ['faces that lean by less than can be told', side(0), side(0.005), undefined],
])('%s', (_, a, b, angle) => {
  // Swapping the two may swap the arms but mustn't change the angle.
  for (const found of [angleBetween(a, b), angleBetween(b, a)]) {
    if (angle === undefined) expect(found).toBeUndefined()
    else expect(found?.angle).toBeCloseTo(angle, 6)
  }
})
