/*
 * Checks how many edges are found on simple shapes, tiny ones included, and that a loaded file
 * gets its edge lines only on demand and hides them with their part.
 */
import { BoxGeometry, SphereGeometry } from 'three'
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { sharpEdges } from './sharpEdges.ts'

test.each([
  ['a box', new BoxGeometry(30, 20, 10), 12],
  ['a box smaller than a hair', new BoxGeometry(3e-5, 2e-5, 1e-5), 12],
  ['a ball', new SphereGeometry(5, 32, 16), 0],
])('%s has its edges', (_, geometry, count) => {
  // Two points make an edge, so a box has 24; no geometry at all counts as 0.
  expect((sharpEdges(geometry)?.getAttribute('position').count ?? 0) / 2).toBe(count)
})

test('a file has edges once somebody wants to see them, and they go with its parts', async () => {
  const obj = 'o a\nv 0 0 0\nv 30 0 0\nv 0 20 0\nv 0 0 10\nf 1 3 2\nf 1 2 4\nf 1 4 3\nf 2 3 4\n'
  const { sceneView } = await openTestView({ objData: new Blob([obj]) })
  const lines = () => sceneView.group!.children.filter((object) => 'isLine' in object && object.isLine)
  expect(lines()).toHaveLength(0)
  sceneView.setEdgesVisible(true)
  // Repeated on purpose: the second call must not add another line object.
  sceneView.setEdgesVisible(true)
  const [edges] = lines() as unknown as [{ getVisibleAt(id: number): boolean }]
  expect([lines().length, edges.getVisibleAt(0)]).toEqual([1, true])
  const [id] = sceneView.meshDataMap.keys()
  sceneView.setBatchedMeshVisible(id, false)
  expect(edges.getVisibleAt(0)).toBe(false)
})
