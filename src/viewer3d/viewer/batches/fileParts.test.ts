/*
 * Checks how a loaded file is taken apart into parts, and that each part stands where the file
 * puts it. Most tests build a small group by hand, hand it to the class and compare the middles of
 * the parts' boxes. The last one opens a whole view, to see that lines and points obey the
 * switches for edges and parts.
 */
import {
  BoxGeometry,
  BufferGeometry,
  Group,
  InstancedMesh,
  Line,
  type LineBasicMaterial,
  LineLoop,
  type LineSegments,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  Vector3,
} from 'three'
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import { parseStl } from '../loading/meshFiles.ts'
import { BatchedMesh } from './batchedMesh.ts'
import { FileParts } from './fileParts.ts'

const material = new MeshStandardMaterial()
/**
 * Rounded, so that small errors of floating point don't count. The order is that in which the
 * parts were made.
 */
const middles = ({ parts }: FileParts) =>
  [...parts.values()].map(({ box }) => box.getCenter(new Vector3()).toArray().map(Math.round))

test('mirrored parts show their fronts, and stand where the file says', () => {
  const group = new Group()
  // The middle is off the origin, so that mirroring moves it from x = 5 to x = -5 and can be told
  // from a turn in place.
  const box = new BoxGeometry(2, 2, 2).translate(5, 0, 0)
  for (const [x, y] of [
    [1, 0],
    [1, 10],
    [-1, 0],
    [-1, 10],
  ]) {
    const mesh = new Mesh(box, material)
    mesh.scale.x = x
    mesh.position.y = y
    group.add(mesh)
  }
  const file = new FileParts(group)
  const batches = file.objects.filter((object) => object instanceof BatchedMesh)
  // Pairs of left and right are drawn apart: the graphics card asks the object which side of a triangle is its front.
  const shown = batches.flatMap((batch) => {
    // The batch sets its own matrix by hand; only this carries it into the world matrix.
    batch.updateMatrixWorld(true)
    const isMirrored = batch.matrixWorld.determinant() < 0
    return [0, 1].map((instance) => {
      // In a mirrored batch the mirror stands in the object and once more in the instance. The two
      // cancel out, and the place of the file is left.
      const place = batch.getMatrixAt(instance, new Matrix4()).premultiply(batch.matrixWorld)
      expect(place.determinant() < 0).toBe(isMirrored)
      return new Vector3(5, 0, 0).applyMatrix4(place).toArray()
    })
  })
  expect(shown).toEqual([
    [5, 0, 0],
    [5, 10, 0],
    [-5, 0, 0],
    [-5, 10, 0],
  ])
  expect(middles(file)).toEqual(shown)
})

test('what a file repeats is a part at each of its places', () => {
  const bolts = new InstancedMesh(new BoxGeometry(2, 2, 2), material, 3)
  for (let i = 0; i < 3; i++) bolts.setMatrixAt(i, new Matrix4().makeTranslation(10 * i, 0, 0))
  bolts.position.z = 7
  const nut = new Mesh(new BoxGeometry(1, 1, 1), material)
  nut.position.y = 4
  // The nut hangs on the bolts as a whole and not on one of them, so it is there once, at their z
  // of 7.
  bolts.add(nut)
  // Sorted as text, since the order of the parts doesn't matter here.
  expect(middles(new FileParts(new Group().add(bolts))).sort()).toEqual([
    [0, 0, 7],
    [0, 4, 7],
    [10, 0, 7],
    [20, 0, 7],
  ])
})

test('each body of a binary STL is a part', async () => {
  const body = (x: number) => {
    // A header of 80 bytes, the number of triangles in 4, then 50 for each triangle.
    const view = new DataView(new ArrayBuffer(84 + 50))
    view.setUint32(80, 1, true)
    const corners = [x, 0, 0, x + 2, 0, 0, x, 2, 0]
    // The normal takes the first 12 bytes of the triangle and stays zero; the corners follow,
    // little-endian.
    for (const [i, value] of corners.entries()) view.setFloat32(84 + 12 + 4 * i, value, true)
    return view
  }
  // Two complete files, one after the other. The corners span 2 in x and y, so the middles lie at
  // x + 1 and y = 1.
  const file = new FileParts(await parseStl(new Blob([body(0), body(10)])))
  expect(middles(file)).toEqual([
    [1, 1, 0],
    [11, 1, 0],
  ])
})

test('a chain of lines becomes pieces with two ends, as edges have them', () => {
  const geometry = new BufferGeometry().setFromPoints([new Vector3(), new Vector3(1, 0), new Vector3(1, 1)])
  const group = new Group().add(new Line(geometry), new LineLoop(geometry))
  const pieces = [...new FileParts(group).parts.values()].map((part) =>
    part.mergedEdges[0].geometry.index?.array.join(),
  )
  // Both lines share one geometry: the loop must not see the index that was made for the open
  // line.
  expect(pieces).toEqual(['0,1,1,2', '0,1,1,2,2,0'])
})

test('lines and points of a file are seen, whatever its edges are, and are hidden with the rest', async () => {
  // A triangle, a line and a point. Only the line and the point use the corner at z = 90.
  const obj = 'v 0 0 0\nv 10 0 0\nv 0 10 0\nv 0 0 90\no Face\nf 1 2 3\no Pole\nl 1 4\no Mark\np 4\n'
  const { sceneView, viewerStore } = await openTestView({ objData: new Blob([obj]) })
  const own = () => sceneView.group!.children.filter((object) => object.type !== 'Mesh') as LineSegments[]
  expect(own().map(({ type, visible }) => [type, visible])).toEqual([
    ['LineSegments', true],
    ['Points', true],
  ])
  // White ones would not be seen on the page.
  for (const { material } of own()) expect((material as LineBasicMaterial).color.getHex()).toBeLessThan(0x808080)
  // Lines and points count for the size of the scene: the face alone would end at z = 0.
  expect(sceneView.box.max.z).toBe(90)
  sceneView.setEdgesVisible(false)
  expect(own().every(({ visible }) => visible)).toBe(true)
  // The part that stays is the face, so the line and the point have to go.
  viewerStore.getVisibleHelper.hideAllExclude(['part-1'])
  expect(own().some(({ visible }) => visible)).toBe(false)
})
