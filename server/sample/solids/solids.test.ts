import { Vector3 } from 'three'
import { describe, expect, it } from 'vitest'
import type { ShapeItem, SolidModel, TopologyItem } from '#common/protocol/solids.ts'
import { sampleModels } from './index.ts'

const vector = (p: unknown) => new Vector3(...(['x', 'y', 'z'] as const).map((k) => (p as Vector3)[k]))

/** Shapes of one kind below another, each as often as it is named. */
function below({ topology }: SolidModel, shape: ShapeItem, kind: string): ShapeItem[] {
  return (shape.subShapes ?? []).flatMap((index) => {
    const sub = topology.shapes[index]
    return sub.type === kind ? [sub] : below({ topology } as SolidModel, sub, kind)
  })
}

const solidsOf = (model: SolidModel) => model.topology.shapes.filter((s) => s.type === 'solid')

/** Distance of a point from a surface or curve, reckoned from its attributes alone. */
function distanceFrom(item: TopologyItem, point: Vector3): number {
  const offset = point.clone().sub(vector(item.loc))
  const axis = vector(item.vDir)
  const along = offset.dot(axis)
  const away = offset.clone().addScaledVector(axis, -along).length()
  const { radius, semiAngle, majorRadius, minorRadius } = item as unknown as Record<string, number>
  switch (item.type) {
    case 'plane':
      return Math.abs(along)
    case 'cylindricalSurface':
      return Math.abs(away - radius)
    case 'conicalSurface':
      return Math.abs(away - radius - along * Math.tan(semiAngle))
    case 'sphericalSurface':
      return Math.abs(offset.length() - radius)
    case 'toroidalSurface':
      return Math.abs(Math.hypot(away - majorRadius, along) - minorRadius)
    case 'line3d':
      return away
    case 'circle3d':
      return Math.hypot(away - radius, along)
  }
  throw new Error(`What is a ${item.type}?`)
}

/** Triangles of each face of a solid where they stand in the model. */
function trianglesOf(model: SolidModel, solid: ShapeItem): Map<string, Vector3[][]> {
  const { faces, triangulations, matrix } = model.triangulations[solid.id!]
  const result = new Map<string, Vector3[][]>()
  faces.forEach((group, g) => {
    const { points, triangles } = triangulations[g]
    const corners = triangles.map((k) => {
      const [x, y, z] = points.slice(3 * k, 3 * k + 3)
      if (!matrix) return new Vector3(x, y, z)
      return new Vector3(
        ...[0, 1, 2].map((row) => matrix[0][row] * x + matrix[1][row] * y + matrix[2][row] * z + matrix[3][row]),
      )
    })
    let start = 0
    for (const { id, count } of group) {
      const own = corners.slice(start, (start += count))
      result.set(
        id,
        Array.from({ length: count / 3 }, (_, i) => own.slice(3 * i, 3 * i + 3)),
      )
    }
    expect(start).toBe(triangles.length)
  })
  return result
}

const cross = ([a, b, c]: Vector3[]) => b.clone().sub(a).cross(c.clone().sub(a))

describe.each(Object.entries(sampleModels))('%s', (_, make) => {
  const model = make()
  const { shapes, curve3ds, surfaces } = model.topology

  it('has outlines that close and edges with two sides', () => {
    shapes.forEach((shape, i) => {
      expect(shape.index).toBe(i)
      for (const sub of shape.subShapes ?? []) expect(sub).toBeLessThan(i)
    })
    expect(new Set(shapes.map((s) => s.id)).size).toBe(shapes.length)
    for (const solid of solidsOf(model)) {
      const uses = new Map<number, string>()
      for (const wire of below(model, solid, 'wire')) {
        const ends = wire.subShapes!.map((index, i) => {
          const orient = wire.subShapeOrients![i]
          uses.set(index, (uses.get(index) ?? '') + orient)
          const vertices = shapes[index].subShapes!
          return orient === '+' ? vertices : vertices.toReversed()
        })
        ends.forEach(([, end], i) => {
          expect(end).toBe(ends[(i + 1) % ends.length][0])
        })
      }
      for (const use of uses.values()) expect(['+-', '-+']).toContain(use)
    }
  })

  it('has triangles that close, on the exact surfaces and with their measures', () => {
    for (const solid of solidsOf(model)) {
      const faces = new Set(below(model, solid, 'face'))
      const mesh = trianglesOf(model, solid)
      const sides = new Set<string>()
      const corners = new Set<string>()
      const name = (p: Vector3) => p.toArray().join()
      let volume = 0
      let count = 0
      let farthest = 0
      for (const face of faces) {
        const surface = surfaces[face.surface!]
        let area = 0
        for (const triangle of mesh.get(face.id!)!) {
          count++
          const twice = cross(triangle)
          area += twice.length() / 2
          volume += triangle[0].dot(twice) / 6
          triangle.forEach((corner, i) => {
            farthest = Math.max(farthest, distanceFrom(surface, corner))
            sides.add(`${name(corner)} ${name(triangle[(i + 1) % 3])}`)
            corners.add(name(corner))
          })
        }
        expect(Math.abs(area / face.area! - 1)).toBeLessThan(0.01)
        expect(face.totalArea).toBe(face.area)
      }
      expect(farthest).toBeLessThan(1e-6)
      expect(sides.size).toBe(3 * count)
      expect([...sides].filter((side) => !sides.has(side.split(' ').reverse().join(' ')))).toEqual([])
      expect(Math.abs(volume / solid.volume! - 1)).toBeLessThan(0.01)

      // Both count the same holes: the triangles, and the exact faces, where each inner outline counts against its face.
      const number = (kind: string) => new Set(below(model, solid, kind)).size
      const exact = number('vertex') - number('edge') + 2 * number('face') - number('wire')
      expect(exact).toBe(corners.size - sides.size / 2 + count)
    }
  })

  it('has edges whose points lie on their curves, from one vertex to the other', () => {
    for (const solid of solidsOf(model)) {
      const { edges, edgeTriangulations, matrix } = model.triangulations[solid.id!]
      const [{ points, triangles }] = edgeTriangulations
      let start = 0
      for (const { id, count } of edges) {
        const numbers = triangles.slice(start, (start += count))
        if (matrix) continue
        const edge = shapes.find((s) => s.id === id)!
        const own = numbers.map((k) => new Vector3(...points.slice(3 * k, 3 * k + 3)))
        const curve = curve3ds[edge.geometry![0].curve3d!]
        for (const point of own) expect(distanceFrom(curve, point)).toBeLessThan(1e-6)
        expect([own[0], own.at(-1)!].map((p) => ({ ...p }))).toEqual(edge.subShapes!.map((v) => shapes[v].pnt))
        const length = own.reduce((sum, p, i) => sum + (i ? p.distanceTo(own[i - 1]) : 0), 0)
        expect(length / edge.length!).toBeCloseTo(1, 2)
      }
      expect(start).toBe(triangles.length)
    }
  })
})
