/*
 * Opens small models in a test view and checks the scene as a caller meets it: the tree of parts,
 * the place of each part, picking and the camera. Each test opens its own view and then works on
 * it step by step, so within a test a later expectation often rests on the moves before it.
 */
import { Matrix4, Vector3 } from 'three'
import { expect, it } from 'vitest'
import { openTestView } from '#testing/viewer.ts'

/**
 * Adding 0 turns -0 into 0, which `toEqual` tells apart: -0.0002 becomes -0.2, rounds to -0 and
 * ends as 0.
 */
const round = ({ x, y, z }: Vector3) => [x, y, z].map((value) => Math.round(value * 1000) / 1000 + 0)

it('opens an assembly, tells its parts and where they stand', async () => {
  const view = await openTestView('Fitting')
  const { sceneView, structureStore } = view
  expect(sceneView.meshDataMap.size).toBe(6)
  const [root] = structureStore.getStructureTreeData
  expect(root.subShapes.map(({ name }) => name)).toEqual(['Plate', 'Bracket', 'Bolts', 'Ring', 'Ball'])
  const plate = root.subShapes[0].occId
  expect(round(sceneView.boxOf(plate).getSize(new Vector3()))).toEqual([160, 100, 12])

  // The second bolt repeats the first, and is measured and picked as itself.
  const [first, second] = root.subShapes[2].subShapes.map(({ occId }) => sceneView.meshDataMap.get(occId)!)
  // `toBe` asks for the very same object: repeated parts share one geometry, so their places must
  // be kept outside it.
  expect(second.mergedMeshes[0].geometry).toBe(first.mergedMeshes[0].geometry)
  const middle = (part: typeof first) => round(part.box.getCenter(new Vector3())).slice(0, 2)
  expect([middle(first), middle(second)]).toEqual([
    [-62, -34],
    [62, 34],
  ])
  expect(sceneView.measureDataMap.get(second.id)?.volume).toBe(sceneView.measureDataMap.get(first.id)?.volume)
})

it('keeps one place for each part, whatever moves it', async () => {
  const { sceneView } = await openTestView('Box')
  const [id] = sceneView.meshDataMap.keys()
  const low = () => round(sceneView.boxOf(id).min)
  expect(low()).toEqual([0, 0, 0])
  // Offsets add up: 5 and 5 give 10. A position or a matrix replaces what was there, so the next
  // step ends at 1, 2, 3 and not at 11, 2, 3.
  sceneView.setBatchedObjectOffset(id, new Vector3(5, 0, 0))
  sceneView.setBatchedObjectOffset(id, new Vector3(5, 0, 0))
  expect(low()).toEqual([10, 0, 0])
  sceneView.setBatchedObjectPosition(id, new Vector3(1, 2, 3))
  expect(low()).toEqual([1, 2, 3])
  sceneView.setBatchedObjectMatrix(id, new Matrix4().makeTranslation(0, 0, 7))
  expect(low()).toEqual([0, 0, 7])
  // Without a matrix the part goes back to where it was loaded.
  sceneView.setBatchedObjectMatrix(id)
  expect(low()).toEqual([0, 0, 0])
})

it('finds the face under the pointer', async () => {
  const view = await openTestView('Box')
  view.selectJig.selectType = ['plane']
  const at = new Vector3(20, 15, 20).project(view.sceneView.camera)
  // Projected coordinates run from -1 to 1 with y upwards, pixels from the top left downwards. On
  // 800 × 600, the middle (0, 0) becomes (400, 300).
  const event = { clientX: (at.x + 1) * 400, clientY: (1 - at.y) * 300 }
  const { intersectObj } = view.selectJig.getIntersect(event)
  expect(intersectObj?.measureData).toMatchObject({ totalArea: 1200, vDir: { x: 0, y: 0, z: 1 } })
  expect(round(intersectObj!.point!)).toEqual([20, 15, 20])

  // A face that is hidden lets the one behind it be picked, and comes back.
  const { sceneView } = view
  const { occId } = intersectObj!
  sceneView.setSingleMeshVisible(occId!, false)
  const behind = view.selectJig.getIntersect(event).intersectObj
  expect(behind?.occId).not.toBe(occId)
  // The ray goes on through the same solid and meets another of its faces.
  expect(behind?.solidId).toBe(intersectObj?.solidId)
  sceneView.setSingleMeshVisible(occId!, true)
  expect(view.selectJig.getIntersect(event).intersectObj?.occId).toBe(occId)
})

it('shows a model that lies far away like one at the origin', async () => {
  const near = await openTestView('Box')
  const { sceneView } = await openTestView('Box')
  const [id] = sceneView.meshDataMap.keys()
  sceneView.setBatchedObjectMatrix(id, new Matrix4().makeTranslation(1e6, -2e6, 5e5))
  sceneView.showAll()
  expect(sceneView.camera.zoom).toBeCloseTo(near.sceneView.camera.zoom, 3)
  // The corner that lies at the origin in the near model must land on the same spot of the
  // picture.
  const corner = new Vector3(1e6, -2e6, 5e5).project(sceneView.camera)
  expect(corner.distanceTo(new Vector3().project(near.sceneView.camera))).toBeLessThan(0.01)
  const middle = sceneView.unProjectionFromScreen({ x: '400px', y: '300px' })!
  expect(middle.distanceTo(sceneView.box.getCenter(new Vector3()))).toBeLessThan(1)
})
