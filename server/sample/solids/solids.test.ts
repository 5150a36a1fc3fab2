/*
 * Builds the sample models and three further bodies, then checks each description against itself:
 * its topology, triangles, normals and edges must agree with the surfaces, curves, areas and
 * volumes stored beside them. Shapes refer to one another by their index in a single list, so the
 * checks walk down from a solid through those indices and find the drawn points by a shape's
 * identifier. A last group compares volumes, centres and heights with values worked out by hand.
 */
import { Vector3 } from 'three'
import { describe, expect, it } from 'vitest'
import type { ShapeItem, SolidModel, SolidTriangulation, TopologyItem } from '#common/protocol/solids.ts'
import { arc, bore, chain, circle, join, place, push, rectangle, standing, turn, vec, type Body } from './build.ts'
import { solidModel } from './describe.ts'
import { sampleModels } from './index.ts'

/**
 * Copies plain coordinates into a Vector3 so that its methods can be used. A missing coordinate
 * becomes 0 by the constructor's default and raises no error.
 */
const vector = (p: unknown) => new Vector3(...(['x', 'y', 'z'] as const).map((k) => (p as Vector3)[k]))

/** Shapes of one kind below another, each as often as it is named. */
function below(model: SolidModel, shape: ShapeItem, kind: string): ShapeItem[] {
  // The search stops at a match and doesn't look inside it. A shape with two parents comes twice,
  // such as an edge between two faces, so callers that count or visit shapes once put the result
  // in a Set.
  return (shape.subShapes ?? []).flatMap((index) => {
    const sub = model.topology.shapes[index]
    return sub.type === kind ? [sub] : below(model, sub, kind)
  })
}

const solidsOf = (model: SolidModel) => model.topology.shapes.filter((s) => s.type === 'solid')

/** Distance of a point from a surface or curve, reckoned from its attributes alone. */
function distanceFrom(item: TopologyItem, point: Vector3): number {
  const offset = point.clone().sub(vector(item.loc))
  const axis = vector(item.vDir)
  const along = offset.dot(axis)
  // What is left of the offset without its part along the axis, so its length is the distance from
  // the axis.
  const away = offset.clone().addScaledVector(axis, -along).length()
  const { radius, semiAngle, majorRadius, minorRadius } = item as unknown as Record<string, number>
  switch (item.type) {
    case 'plane':
      return Math.abs(along)
    case 'cylindricalSurface':
      return Math.abs(away - radius)
    case 'conicalSurface':
      // The radius grows by the tangent of the half angle for each unit along the axis. The
      // difference is taken square to the axis, so it is never less than the true distance from
      // the slope.
      return Math.abs(away - radius - along * Math.tan(semiAngle))
    case 'sphericalSurface':
      return Math.abs(offset.length() - radius)
    case 'toroidalSurface':
      // In the half plane through the axis the tube is a circle. With radii 18 and 3, a point 21
      // from the axis at height 0 gives |3 - 3| = 0.
      return Math.abs(Math.hypot(away - majorRadius, along) - minorRadius)
    case 'line3d':
      return away
    case 'circle3d':
      return Math.hypot(away - radius, along)
  }
  throw new Error(`What is a ${item.type}?`)
}

/** Points of each face or edge where they stand in the model, by its identifier. */
function pointsOf({ faces, triangulations, edges, edgeTriangulations, matrix }: SolidTriangulation) {
  const result = new Map<string, Vector3[]>()
  for (const [runs, { points, triangles }] of [
    ...faces.map((group, g) => [group, triangulations[g]] as const),
    [edges, edgeTriangulations[0]] as const,
  ]) {
    let start = 0
    for (const { id, count } of runs) {
      // The runs share one list of point numbers, and `count` is in entries of that list. The end
      // is evaluated after `start`, so this run is cut out and `start` is left at the next one.
      const numbers = triangles.slice(start, (start += count))
      result.set(
        id,
        numbers.map((k) => {
          const [x, y, z] = points.slice(3 * k, 3 * k + 3)
          if (!matrix) return new Vector3(x, y, z)
          // The matrix is taken as four columns: three for the directions, and the last for the
          // shift.
          const [a, b, c, d] = matrix
          return new Vector3(...[0, 1, 2].map((row) => a[row] * x + b[row] * y + c[row] * z + d[row]))
        }),
      )
    }
    // The runs must use up the list exactly, or some triangles would belong to no face.
    expect(start).toBe(triangles.length)
  }
  return result
}

const one = (body: Body) => () => solidModel('Body', [{ name: 'Body', body }])
const tube = bore(push(circle(0, 0, 10), 20), circle(0, 0, 6), 20, standing(vec(0, 0)))

/** What the samples don't have. */
const furtherModels: Record<string, () => SolidModel> = {
  'a tube on a disc of its size': one(join(push(circle(0, 0, 10), 5), place(tube, standing(vec(0, 0, 5))))),
  'a tube on a plate': one(join(push(rectangle(-20, -20, 20, 20, 3), 5), place(tube, standing(vec(0, 0, 5))))),
  'a hollow ring with square sides': one(turn(rectangle(10, 0, 14, 4))),
}

// Each model is built once, while the tests are collected, and its tests share it. They must
// therefore leave it unchanged.
describe.each(Object.entries({ ...sampleModels, ...furtherModels }))('%s', (_, make) => {
  const model = make()
  const { shapes, curve3ds, surfaces } = model.topology

  it('has outlines that close and edges with two sides', () => {
    shapes.forEach((shape, i) => {
      expect(shape.index).toBe(i)
      // Parts stand before the whole they belong to. This also rules out cycles, so the recursion
      // in `below` comes to an end.
      for (const sub of shape.subShapes ?? []) expect(sub).toBeLessThan(i)
    })
    expect(new Set(shapes.map((s) => s.id)).size).toBe(shapes.length)
    for (const solid of solidsOf(model)) {
      // Collects the directions in which the outlines run through each edge. A closed body needs
      // exactly two uses, one each way; a single use would be a gap, and two alike would mean that
      // neighbouring faces disagree about the outside.
      const uses = new Map<number, string>()
      for (const wire of below(model, solid, 'wire')) {
        const ends = wire.subShapes!.map((index, i) => {
          const orient = wire.subShapeOrients![i]
          uses.set(index, (uses.get(index) ?? '') + orient)
          const vertices = shapes[index].subShapes!
          return orient === '+' ? vertices : vertices.toReversed()
        })
        // The remainder leads from the last edge back to the first. An outline of one closed edge
        // is thus compared with itself.
        ends.forEach(([, end], i) => {
          expect(end).toBe(ends[(i + 1) % ends.length][0])
        })
      }
      for (const use of uses.values()) expect(['+-', '-+']).toContain(use)
    }
  })

  it('has triangles that close, on the exact surfaces and with their measures', () => {
    for (const solid of solidsOf(model)) {
      const points = pointsOf(model.triangulations[solid.id!])
      const sides = new Set<string>()
      const corners = new Set<string>()
      // Corners are the same only if their coordinates are identical to the last digit, so faces
      // that meet must give exactly equal points along their common edge.
      const name = (p: Vector3) => p.toArray().join()
      let [volume, count, farthest] = [0, 0, 0]
      for (const face of below(model, solid, 'face')) {
        const surface = surfaces[face.surface!]
        const outwards = vector(surface.vDir).multiplyScalar(face.orient === '-' ? -1 : 1)
        const own = points.get(face.id!)!
        let area = 0
        for (let i = 0; i < own.length; i += 3) {
          const triangle = own.slice(i, i + 3)
          const [a, b, c] = triangle
          const twice = b.clone().sub(a).cross(c.clone().sub(a))
          area += twice.length() / 2
          // Signed volume of the tetrahedron between the triangle and the origin. Over a closed
          // surface that faces outwards, these add up to the volume of the body, wherever the
          // origin lies.
          volume += a.dot(twice) / 6
          count++
          if (surface.type === 'plane') expect(twice.dot(outwards)).toBeGreaterThan(0)
          triangle.forEach((corner, k) => {
            farthest = Math.max(farthest, distanceFrom(surface, corner))
            sides.add(`${name(corner)} ${name(triangle[(k + 1) % 3])}`)
            corners.add(name(corner))
          })
        }
        expect(Math.abs(area / face.area! - 1)).toBeLessThan(0.01)
        expect(face.totalArea).toBe(face.area)
      }
      // Only corners are held to the exact surface. Between them flat triangles cut across the
      // curve, which is why areas and volumes may differ by 1%.
      expect(farthest).toBeLessThan(1e-6)
      // Sides have a direction, and none may occur twice. The next check wants each one's reverse,
      // so every side lies between two triangles that turn the same way.
      expect(sides.size).toBe(3 * count)
      expect([...sides].filter((side) => !sides.has(side.split(' ').reverse().join(' ')))).toEqual([])
      expect(Math.abs(volume / solid.volume! - 1)).toBeLessThan(0.01)

      // Both count the same holes: the triangles, and the exact faces, where each inner outline counts against its face.
      const number = (kind: string) => new Set(below(model, solid, kind)).size
      // A box has 8 - 12 + 2 · 6 - 6 = 2. Cut into 12 triangles it has 8 corners and 18 undirected
      // sides, and 8 - 18 + 12 is 2 as well. A hole right through lowers both by 2.
      const exact = number('vertex') - number('edge') + 2 * number('face') - number('wire')
      expect(exact).toBe(corners.size - sides.size / 2 + count)
    }
  })

  it('has normals that point out of the body', () => {
    for (const { triangulations } of Object.values(model.triangulations)) {
      for (const { points, normals, triangles } of triangulations) {
        const at = (list: number[], k: number) => new Vector3(...list.slice(3 * k, 3 * k + 3))
        for (let i = 0; i < triangles.length; i += 3) {
          const numbers = triangles.slice(i, i + 3)
          const [a, b, c] = numbers.map((k) => at(points, k))
          // `b` and `c` are changed in place, which does no harm because `at` makes new vectors
          // for each triangle.
          const across = b.sub(a).cross(c.sub(a)).normalize()
          // On round faces the normals at the corners lean away from that of the flat triangle;
          // 0.9 allows for about 25°.
          for (const k of numbers) expect(at(normals!, k).dot(across)).toBeGreaterThan(0.9)
        }
      }
    }
  })

  it('has edges on their curves, from one vertex to the other, with their face on the left', () => {
    for (const solid of solidsOf(model)) {
      const points = pointsOf(model.triangulations[solid.id!])
      for (const edge of new Set(below(model, solid, 'edge'))) {
        const own = points.get(edge.id!)!
        const curve = curve3ds[edge.geometry![0].curve3d!]
        for (const point of own) expect(distanceFrom(curve, point)).toBeLessThan(1e-6)
        const [start, end] = edge.subShapes!.map((vertex) => vector(shapes[vertex].pnt))
        expect(own[0].distanceTo(start) + own.at(-1)!.distanceTo(end)).toBeLessThan(1e-6)
        // The chords between neighbouring points add up to slightly less than a curved edge, hence
        // the tolerance.
        const length = own.reduce((sum, point, i) => sum + (i ? point.distanceTo(own[i - 1]) : 0), 0)
        expect(Math.abs(length / edge.length! - 1)).toBeLessThan(0.01)
      }
      for (const face of below(model, solid, 'face')) {
        const surface = surfaces[face.surface!]
        if (surface.type !== 'plane') continue
        const around = new Vector3()
        for (const wire of below(model, face, 'wire')) {
          wire.subShapes!.forEach((index, i) => {
            const own = points.get(shapes[index].id!)!
            const sign = wire.subShapeOrients![i] === '+' ? 0.5 : -0.5
            // Half the sum of these cross products is the area as a vector. For a rectangle of 40
            // × 25 with a corner at the origin, they are 0, 1000, 1000 and 0, which makes 1000. A
            // reversed edge only changes the sign, and inner outlines run the other way round and
            // so subtract.
            for (let k = 1; k < own.length; k++) around.addScaledVector(own[k - 1].clone().cross(own[k]), sign)
          })
        }
        // The sign counts too: an outline that ran clockwise as seen from outside would give about
        // -1 here instead of 1.
        const enclosed = around.dot(vector(surface.vDir)) * (face.orient === '-' ? -1 : 1)
        expect(Math.abs(enclosed / face.area! - 1)).toBeLessThan(0.01)
      }
    }
  })
})

describe('measures', () => {
  const hole = (diameter: number, depth: number) => (Math.PI / 4) * diameter ** 2 * depth
  // Cross-section of a quarter bend, between the inner radius 3 and the outer radius 3 + 5 of a
  // sheet 5 thick.
  const bend = (Math.PI / 4) * (8 ** 2 - 3 ** 2)

  it.each([
    ['BracketWithHoles', 'Bracket', 60 * (18 * 44 - 8 * 20) - hole(9, 18)],
    ['AluminiumAlloyBracket', 'Assembly plate', 22 * 60 * 6],
    ['TTongue', 'Tongue', 24 * 5 * (50 + 28) - hole(7, 5)],
    ['StereoscopicBentTongue', 'Tongue', 24 * (5 * (50 + 10 + 10 + 28) + 2 * bend) - hole(7, 5)],
    ['SquareSpacer', 'Spacer', 12 * 25 * 40],
    ['Fitting', 'Ring', 2 * Math.PI ** 2 * 18 * 3 ** 2],
  ])('%s: volume of the %s', (key, name, volume) => {
    // Such a narrow tolerance only suits volumes reckoned from the exact surfaces; those of the
    // triangles are up to 1% off.
    expect(solidsOf(sampleModels[key]()).find((s) => s.name === name)!.volume).toBeCloseTo(volume, 6)
  })

  it('gives faces their centres and heights', () => {
    const { topology } = one(bore(push(rectangle(0, 0, 80, 50), 10), circle(0, 0, 8), 10, standing(vec(30, 25))))()
    const faces = topology.shapes.filter((s) => s.type === 'face')
    // The hole doesn't move the centre. Counting it would shift x from 40 to about 40.5.
    expect(faces[0].center).toEqual({ x: 40, y: 25, z: 0 })
    const wall = faces.find((f) => topology.surfaces[f.surface!].type === 'cylindricalSurface')!
    // The wall's normal points to the axis, against that of its cylinder, hence the '-'.
    expect(wall).toMatchObject({ center: { x: 30, y: 25, z: 5 }, height: 10, orient: '-' })

    const [half] = one(push(chain(arc(0, 0, 3, 0, Math.PI)), 1))().topology.shapes.filter((s) => s.type === 'face')
    expect(half.center!.x).toBeCloseTo(0, 9)
    // The centroid of a half disc lies 4r / 3π above its straight side, which is 4 / π for r = 3.
    expect(half.center!.y).toBeCloseTo(4 / Math.PI, 9)
  })
})
