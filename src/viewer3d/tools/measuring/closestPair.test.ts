/*
 * Checks `closestPair` over the kinds of shapes it tells apart, with distances that can be worked
 * out by hand. The helpers build points, edges, planes, arcs and faces, the curved faces from
 * coarse triangles plus a description of the true surface. Each row is measured in both orders and
 * once more with a picked place, and the points found must lie on their own shapes.
 */
import { BoxGeometry, CylinderGeometry, Matrix4, SphereGeometry, TorusGeometry, Vector3 } from 'three'
import { expect, test } from 'vitest'
import { closestPair } from './closestPair.ts'
import { ArcShape, ChainShape, FaceShape, PlaneShape, PointShape, type Shape } from './shapes.ts'

const v = (x = 0, y = 0, z = 0) => new Vector3(x, y, z)
const up = v(0, 0, 1)
const segment = (...points: Vector3[]) => new ChainShape(points)
/**
 * Only a place and a normal are given, so it has no border: a point at x = 900 is still 7 above
 * it.
 */
const plane = (at: Vector3, normal: Vector3) => new PlaneShape(at, normal)
/**
 * Without an angle the circle is whole. With `Math.PI` it runs from `from` through positive y, so
 * a line at y = -4 is 4 away from its ends, not 1.
 */
const circle = (center: Vector3, radius: number, axis = up, from = v(1), angle?: number) =>
  new ArcShape(center, axis, from, radius, angle)
/** A coarse one, so that triangles alone would show. */
const ball = (center: Vector3, radius: number) =>
  new FaceShape(new SphereGeometry(radius, 16, 12).applyMatrix4(new Matrix4().setPosition(center)), {
    ...{ type: 'sphericalSurface', at: center, axis: up, radius },
  })
/**
 * An open tube with a circle at either end. The point (9, 0, 9) is nearest to the upper rim at (6,
 * 0, 5), which is 3 and 4 away and so 5 in all.
 */
const shaft = (at: Vector3, radius: number, length = 10) => {
  // The geometry is built along y; the turn brings it onto z, in line with the axis given below.
  const sheet = new CylinderGeometry(radius, radius, length, 16, 1, true).rotateX(Math.PI / 2)
  const ends = [-length / 2, length / 2].map((z) => circle(at.clone().add(v(0, 0, z)), radius))
  return new FaceShape(
    sheet.applyMatrix4(new Matrix4().setPosition(at)),
    { type: 'cylindricalSurface', at, axis: up, radius },
    ends,
  )
}
/**
 * A torus is built around z already, so it needs no turn.
 */
const ring = (center: Vector3, majorRadius: number, minorRadius: number) =>
  new FaceShape(new TorusGeometry(majorRadius, minorRadius, 8, 16).applyMatrix4(new Matrix4().setPosition(center)), {
    ...{ type: 'toroidalSurface', at: center, axis: up, majorRadius, minorRadius },
  })
/**
 * No surface is described here, so the triangles are all there is to measure. Boxes of size 2 at
 * (0, 0) and (5, 6) leave gaps of 3 and 4, hence 5.
 */
const freeForm = (center: Vector3, size: number) =>
  new FaceShape(new BoxGeometry(size, size, size).applyMatrix4(new Matrix4().setPosition(center)))

test.each<[string, Shape, Shape, number]>([
  ['two points', new PointShape(v(1, 2, 3)), new PointShape(v(1, 6, 6)), 5],
  ['a point beyond the end of an edge', new PointShape(v(13, 4)), segment(v(), v(10)), 5],
  ['a point over a face, beside it', new PointShape(v(900, 0, 7)), plane(v(), up), 7],
  ['a point within a hole', new PointShape(v(2)), shaft(v(), 6), 4],
  ['a point over the end of a shaft', new PointShape(v(9, 0, 9)), shaft(v(), 6), 5],
  ['edges that cross in the air', segment(v(-5), v(5)), segment(v(0, -5, 3), v(0, 5, 3)), 3],
  ['parallel edges, side by side', segment(v(), v(10)), segment(v(12, 4), v(6, 4)), 4],
  ['parallel edges, one behind the other', segment(v(), v(10)), segment(v(13, 4), v(20, 4)), 5],
  ['an edge over a face', segment(v(0, 0, 9), v(1, 0, 4)), plane(v(), up), 4],
  ['an edge through a face', segment(v(0, 0, -9), v(1, 0, 4)), plane(v(), up), 0],
  ['parallel faces', plane(v(), up), plane(v(50, 3, 12), up), 12],
  ['circles side by side', circle(v(), 3), circle(v(10), 4), 3],
  ['a circle within another', circle(v(1), 3), circle(v(), 5), 1],
  ['half a circle, seen from its open side', circle(v(), 3, up, v(1), Math.PI), segment(v(-9, -4), v(9, -4)), 4],
  ['a circle and a face that it stands on', circle(v(0, 0, 5), 3, v(0, 1), v(1)), plane(v(), up), 2],
  ['a ball over a face', ball(v(0, 0, 20), 14), plane(v(), up), 6],
  ['a ball and an edge', ball(v(), 14), segment(v(15, -30, 1), v(15, 40, 1)), Math.hypot(15, 1) - 14],
  ['two balls', ball(v(), 5), ball(v(9, 12), 4), 6],
  ['a shaft in its hole', shaft(v(), 5), shaft(v(), 6), 1],
  ['two shafts', shaft(v(), 5), shaft(v(8, 6, 3), 4), 1],
  ['a ring round a shaft', ring(v(), 20, 3), shaft(v(), 5), 12],
  ['faces of which only triangles are known', freeForm(v(), 2), freeForm(v(5, 6), 2), 5],
])('%s', (_, a, b, distance) => {
  // A picked place may choose another pair among equally near ones, but the distance has to stay
  // the same.
  for (const pair of [closestPair(a, b), closestPair(b, a), closestPair(a, b, v(3, 3, 3))]) {
    expect(pair.distance).toBeCloseTo(distance, 4)
    // The distance is stored beside the points, so both are checked; one could be wrong without
    // the other.
    expect(pair.p1.distanceTo(pair.p2)).toBeCloseTo(distance, 4)
  }
  // The first point lies on the first shape.
  const { p1, p2 } = closestPair(a, b)
  // A point on a shape is its own nearest point. Swapped points would pass the checks above but
  // fail here wherever the shapes are apart.
  expect(a.nearest(p1).distanceTo(p1)).toBeLessThan(1e-4)
  expect(b.nearest(p2).distanceTo(p2)).toBeLessThan(1e-4)
})
