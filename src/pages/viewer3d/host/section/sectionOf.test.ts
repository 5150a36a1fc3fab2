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
