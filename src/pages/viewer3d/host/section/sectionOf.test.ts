import { Matrix4, Plane, Vector3 } from 'three'
import { expect, test } from 'vitest'
import type { StructureNode } from '#common/protocol/models.ts'
import { openTestView } from '#testing/viewer.ts'
import { sectionOf } from './sectionOf.ts'

const at = (x: number, y: number, z: number, point: [number, number, number]) =>
  new Plane().setFromNormalAndCoplanarPoint(new Vector3(x, y, z).normalize(), new Vector3(...point))

const round = (value = 0) => Math.round(value * 1e4) / 1e4

/** Area, outer and inner girth of each face; kinds and lengths of the edges. */
function told(structure?: StructureNode) {
  const all = (structure?.subShapes ?? []).flatMap(({ subShapes = [] }) => subShapes)
  const [faces, edges] = [true, false].map((isFace) => all.filter(({ type }) => (type === 'plane') === isFace))
  return {
    faces: faces.map(({ totalArea, outerGirth, innerGirth }) => [totalArea, outerGirth, innerGirth].map(round)),
    edges: edges.map(({ type, length }) => `${type} ${round(length)}`).sort(),
  }
}

const { PI } = Math

test('a plane cuts faces with exact measures, holes and all', async () => {
  const { sceneView: box } = await openTestView('Box')
  // 40 × 30 × 20, cut across, along its diagonal, beside it, and in its top.
  expect(told(sectionOf(box, at(1, 0, 0, [10, 0, 0])).structure)).toEqual({
    faces: [[600, 100, 0]],
    edges: ['line 20', 'line 20', 'line 30', 'line 30'],
  })
  const diagonal = told(sectionOf(box, at(3, -4, 0, [0, 0, 0])).structure)
  expect(diagonal.faces).toEqual([[1000, 140, 0]])
  expect(sectionOf(box, at(1, 0, 0, [-1, 0, 0])).structure).toBeUndefined()
  expect(told(sectionOf(box, at(0, 0, 1, [0, 0, 20])).structure).faces).toEqual([[1200, 140, 0]])

  // 80 × 50 with a hole of 8 about (30, 25).
  const { sceneView: plate } = await openTestView('PlateWithHole')
  const flat = told(sectionOf(plate, at(0, 0, 1, [0, 0, 5])).structure)
  expect(flat.faces).toEqual([[4000 - 64 * PI, 260, 16 * PI].map(round)])
  expect(flat.edges).toContain(`circle ${round(16 * PI)}`)
  // Through the hole there are two pieces: 22 and 42 of 10 high.
  const [through] = sectionOf(plate, at(0, 1, 0, [0, 25, 0])).structure?.subShapes ?? []
  expect(through.faces).toHaveLength(1)
  expect(through.faces?.[0]).toHaveLength(2)
  expect(
    told({ id: '', type: '', subShapes: [through] })
      .faces.map(([area]) => area)
      .sort(),
  ).toEqual([220, 420])
})

test('parts are cut where they stand, unless they are hidden', async () => {
  const { sceneView } = await openTestView('Fitting')
  const plane = at(0, 0, 1, [0, 0, 6])
  const areas = () => told(sectionOf(sceneView, plane).structure).faces.map(([area]) => area)
  const shank = round(25 * PI)
  // The plate has round corners of 12 and four holes of 6; in two of them stand bolts of 5.
  const plate = round(16000 - (4 - PI) * 144 - 4 * 36 * PI)
  expect(areas().sort()).toEqual([plate, shank, shank].sort())
  const [first] = sceneView.meshDataMap.keys()
  sceneView.setBatchedMeshVisible(first, false)
  expect(areas()).toEqual([shank, shank])

  // A ring of 3 about a circle of 18 is cut twice by a plane through its axis.
  const ring = [...sceneView.meshDataMap.values()].at(-2)!
  const center = ring.box.getCenter(new Vector3())
  const turned = new Matrix4().makeTranslation(0, 0, 500).multiply(ring.matrix)
  sceneView.setBatchedObjectMatrix(ring.id, turned)
  const { structure } = sectionOf(sceneView, at(0, 0, 1, [0, 0, center.z + 500]))
  expect(told(structure).faces).toEqual([[9 * PI, 6 * PI, 0].map(round), [9 * PI, 6 * PI, 0].map(round)])
})

test('files are cut as well, though nobody knows their faces', async () => {
  const tetrahedron = 'v 0 0 0\nv 30 0 0\nv 0 20 0\nv 0 0 10\nf 1 3 2\nf 1 2 4\nf 1 4 3\nf 2 3 4\n'
  const { sceneView } = await openTestView({ objData: new Blob([tetrahedron]) })
  const { structure } = sectionOf(sceneView, at(0, 0, 1, [0, 0, 5]))
  expect(told(structure).faces).toEqual([[75, 25 + Math.hypot(15, 10), 0].map(round)])
})

test('cuts askew through round bodies are as exact as straight ones', async () => {
  const { sceneView } = await openTestView('PlateWithHole')
  // The wall of the hole, 8 about (30, 25): an ellipse where the plane leans, two straight lines beside the axis.
  const leaning = at(1, 0, 4, [30, 25, 5])
  const longer = Math.hypot(1, 4) / 4
  const [sheared] = told(sectionOf(sceneView, leaning).structure).faces
  // Seen from above the plane cuts the plate within 20 to the left and to the right of the middle.
  expect(sheared[0]).toBeCloseTo((40 * 50 - 64 * PI) * longer, 3)
  const { subShapes = [] } = sectionOf(sceneView, leaning).structure?.subShapes?.[0] ?? {}
  const ellipses = subShapes.filter(({ type }) => type === 'ellipse')
  expect(ellipses[0]).toMatchObject({ majorRadius: expect.closeTo(8 * longer), minorRadius: expect.closeTo(8) })
  const aside = told(sectionOf(sceneView, at(0, 1, 0, [0, 30, 0])).structure)
  const half = Math.sqrt(64 - 25)
  expect(aside.faces.map(([area]) => area).sort((a, b) => a - b)).toEqual([300 - 10 * half, 500 - 10 * half].map(round))
  expect(new Set(aside.edges.map((edge) => edge.split(' ')[0]))).toEqual(new Set(['line']))
})

/** A ball of triangles, of which some may be missing. */
function ball(radius: number, { steps = 40, without = 0 } = {}) {
  const lines: string[] = []
  for (let row = 0; row <= steps; row++)
    for (let column = 0; column < 2 * steps; column++) {
      const [up, round] = [row, column].map((step) => (step * PI) / steps)
      const place = [Math.sin(up) * Math.cos(round), Math.sin(up) * Math.sin(round), Math.cos(up)]
      lines.push(`v ${place.map((value) => value * radius).join(' ')}`)
    }
  const vertex = (row: number, column: number) => row * 2 * steps + (column % (2 * steps)) + 1
  for (let row = 0; row < steps; row++)
    for (let column = without; column < 2 * steps; column++) {
      const [a, b] = [vertex(row, column), vertex(row, column + 1)]
      const [c, d] = [vertex(row + 1, column + 1), vertex(row + 1, column)]
      lines.push(`f ${a} ${d} ${c}`, `f ${a} ${c} ${b}`)
    }
  return openTestView({ objData: new Blob([lines.join('\n')]) })
}

test('a closed body is cut whole wherever the plane lies, and however small it is', async () => {
  for (const radius of [0.01, 1, 30, 5000]) {
    const { sceneView } = await ball(radius)
    for (let i = -19; i < 20; i++) {
      const height = (i / 20) * radius
      const direction = [Math.sin(i), Math.cos(i), i % 3 ? 0.2 * i : 0] as const
      const plane = new Plane(new Vector3(...direction).normalize(), height)
      const { structure, hasGaps } = sectionOf(sceneView, plane)
      const area = told(structure).faces.reduce((sum, [part]) => sum + part, 0)
      if (radius >= 1) expect(area / (PI * (radius ** 2 - height ** 2)), `${radius} ${i}`).toBeCloseTo(1, 1)
      expect([structure?.subShapes?.[0].faces?.[0].length, hasGaps], `${radius} ${i}`).toEqual([1, false])
    }
  }
  // One that is open has no cut there, and says so.
  const { sceneView } = await ball(10, { without: 9 })
  expect(sectionOf(sceneView, at(0, 0, 1, [0, 0, 1]))).toEqual({ hasGaps: true })
})
