/*
 * Checks what a batch draws and in which order, without a graphics card. The helper plays the
 * renderer for one pass and reads back the list that the batch prepared. One test follows opacity
 * and visibility through the solid and the clear pass, the other follows instances and geometry as
 * they come, go and make the batch grow.
 */
import { BoxGeometry, Color, Matrix4, MeshBasicMaterial, OrthographicCamera, Scene, SphereGeometry } from 'three'
import { expect, test } from 'vitest'
import { BatchedMesh } from './batchedMesh.ts'

const box = new BoxGeometry(1, 1, 1)
const at = (x: number, y: number, z: number) => new Matrix4().makeTranslation(x, y, z)

/** The instances that a pass of the renderer draws, in their order. */
function drawn(batch: BatchedMesh, materialIndex?: number): number[] {
  // The camera looks down the z axis from 50, so parts at z 30, 20, 10 and 0 lie 20, 30, 40 and 50
  // away, all within its range.
  const camera = new OrthographicCamera(-50, 50, 50, -50, 0, 100)
  camera.position.z = 50
  // The batch sorts with the inverse of the camera's world matrix, which is stale until this call.
  camera.updateMatrixWorld()
  const group = materialIndex === undefined ? null : { materialIndex }
  batch.onBeforeRender({} as never, new Scene(), camera, batch.geometry, batch.materials[0], group as never)
  const { _multiDrawCount, _indirectTexture } = batch as any
  // The texture has room for more than one pass draws; what lies past the count doesn't belong to
  // it.
  return [...(_indirectTexture.image.data as Uint32Array)].slice(0, _multiDrawCount)
}

test('what shines through is drawn last, from back to front, and hides nothing', () => {
  // Vertices and indexes for exactly one box, which all four instances share.
  const batch = new BatchedMesh({ maxGeometryCount: 4, maxVertexCount: 24, maxIndexCount: 36 }, new MeshBasicMaterial())
  const [near, middle, far, high] = [20, 10, 0, 30].map((z) => {
    const id = batch.applyGeometry(box)
    batch.setMatrixAt(id, at(0, 0, z))
    return id
  })
  expect(drawn(batch)).toEqual([high, near, middle, far])
  batch.setAlphaAt(near, 0.5).setAlphaAt(far, 0.5)
  expect([0, 1].map((pass) => drawn(batch, pass))).toEqual([
    [high, middle],
    [far, near],
  ])
  expect(batch.materials[1].depthWrite).toBe(false)
  // One of two is solid again: the other one still shines through.
  batch.setAlphaAt(near, 1)
  // The pair of materials stays as long as one instance is translucent.
  expect([0, 1].map((pass) => drawn(batch, pass))).toEqual([[high, near, middle], [far]])
  batch.setAlphaAt(far, 1).setVisibilityAt(high, false)
  expect(batch.material).toBe(batch.materials[0])
  expect(drawn(batch)).toEqual([near, middle, far])
})

test('a batch grows, shares equal geometry and takes new parts into the room of old ones', () => {
  const batch = new BatchedMesh({ maxGeometryCount: 1, maxVertexCount: 24, maxIndexCount: 36 }, new MeshBasicMaterial())
  const first = batch.applyGeometry(box)
  batch
    .setColorAt(first, new Color(1, 0, 0))
    .setAlphaAt(first, 0.25)
    .setPickNumberAt(first, 7)
  // The only place is taken, so this makes room for ceil(1 * 1.5) + 1 = 3 instances, but adds no
  // vertices.
  const second = batch.applyGeometry(box)
  expect(batch.unusedVertexCount).toBe(0)
  const ball = new SphereGeometry(1, 8, 6)
  // The ball has 63 vertices and none are free: the room becomes max(24 * 1.5, 24 + 63) = 87.
  const third = batch.applyGeometry(ball)
  // What was there before it grew is still so.
  expect(batch.getColorAt(first, new Color())).toEqual(new Color(1, 0, 0))
  expect(batch.getAlphaAt(first)).toBe(0.25)
  expect((batch.pickNumbers.image.data as Float32Array)[first]).toBe(7)

  batch.removeInstance(first)
  batch.removeInstance(third)
  expect(drawn(batch)).toEqual([second])
  const late = batch.applyGeometry(box)
  // Should this instance inherit the number and the 0.25 of the first one, it must still join the
  // clear pass, though its opacity doesn't change.
  batch.setAlphaAt(late, 0.25)
  expect(drawn(batch, 1)).toEqual([late])
  batch.removeInstance(late)
  const room = batch.geometry.getAttribute('position').count
  // Each clone counts as a new geometry. Twenty of them only fit because the gaps are closed
  // before the batch would grow.
  for (let i = 0; i < 20; i++) batch.removeInstance(batch.applyGeometry(ball.clone()))
  expect(batch.geometry.getAttribute('position').count).toBe(room)
  // Numbers of instances that are gone change nothing.
  expect(
    batch
      .setAlphaAt(99, 0.5)
      .setMatrixAt(first, at(1, 1, 1))
      .getAlphaAt(99),
  ).toBe(1)
})
