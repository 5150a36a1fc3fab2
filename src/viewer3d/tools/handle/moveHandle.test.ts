/*
 * Drives the move handle with made-up pointer events and checks where it ends up, which listeners
 * hear of it and whether the camera controls come back. Points are chosen in the model and
 * projected to the screen, so the tests pass through the same picking as a real pointer. The last
 * test checks the ray on its own, with no view.
 */
import { Plane, Quaternion, Vector3 } from 'three'
import { expect, test } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { type HandlePart, MoveHandle } from './moveHandle.ts'
import { Ray } from './ray.ts'

/** Where a point of the model lies under the pointer. */
function pointerAt({ sceneView }: FileView, point: Vector3, button = 0) {
  const { x, y } = point.clone().project(sceneView.camera)
  // Projection gives -1 to 1 with y pointing up, while pixels count from the top left: the middle
  // (0, 0) becomes half the width and half the height.
  return { clientX: ((x + 1) / 2) * sceneView.width, clientY: ((1 - y) / 2) * sceneView.height, button, buttons: 1 }
}

test('the handle follows the pointer along an axis, about an arc and freely', async () => {
  const view = await openTestView('Box')
  const { camera, controls } = view.sceneView
  const heard: string[] = []
  const handle = new MoveHandle(view, {
    onStart: (part) => heard.push(`start ${part}`),
    onMove: () => {},
    onEnd: (part) => heard.push(`end ${part}`),
  })
  // The length in the model that covers one pixel. The handle is measured in pixels, so places on
  // it have to be scaled by this.
  const pixel = 1 / camera.zoom
  const start = new Vector3(20, 15, 10)
  // A quarter turn about z: its own x axis points along y.
  const quarter = new Quaternion().setFromAxisAngle(new Vector3(0, 0, 1), Math.PI / 2)
  const drag = (from: Vector3, to: Vector3) => {
    handle.place(start, quarter)
    expect(handle.grasp(pointerAt(view, from))).toBe(true)
    expect(controls.enabled).toBe(false)
    handle.drag(pointerAt(view, to))
    handle.release()
  }

  // 60 pixels out lies on the shaft of the x axis, which the quarter turn has laid along y.
  // Dragging by 7 therefore takes y from 15 to 22.
  const onX = start.clone().add(new Vector3(0, 60 * pixel, 0))
  drag(onX, onX.clone().add(new Vector3(0, 7, 0)))
  expect(handle.position.distanceTo(new Vector3(20, 22, 10))).toBeLessThan(1e-6)

  // The arc about z begins at its x axis, which is y, and ends at -x.
  const arc = (degrees: number) =>
    new Vector3(Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180), 0)
      .multiplyScalar(62 * pixel)
      .add(start)
  // The radius of 62 is that of the ring, and both angles lie within the arc from 90 to 180
  // degrees. The sweep is 30 degrees.
  drag(arc(110), arc(140))
  expect(handle.position.distanceTo(start)).toBe(0)
  const turnedX = new Vector3(1, 0, 0).applyQuaternion(handle.quaternion)
  expect(turnedX.angleTo(new Vector3(0, 1, 0))).toBeCloseTo(Math.PI / 6, 5)
  // The angle between two vectors has no sign, so this tells that the turn went towards -x and not
  // back.
  expect(turnedX.x).toBeLessThan(0)

  // To the right on the screen: the ball moves in the plane that faces the viewer, so such a way
  // is followed in full.
  const across = new Vector3(5, 0, 0).applyQuaternion(camera.quaternion)
  drag(start, start.clone().add(across))
  expect(handle.position.distanceTo(start.clone().add(across))).toBeLessThan(1e-6)
  // The arc about z goes by the name rotateX.
  const parts: HandlePart[] = ['xAxis', 'rotateX', 'origin']
  expect(heard).toEqual(parts.flatMap((part) => [`start ${part}`, `end ${part}`]))
  expect(controls.enabled).toBe(true)

  handle.show(false)
  expect(handle.grasp(pointerAt(view, start))).toBe(false)
  handle.dispose()
  expect(view.sceneView.movePartMesh).toBeUndefined()
})

test('a ray meets planes behind it by turning round, unless it must not', () => {
  // The plane z = 5. From z = 8 looking up, the distance along the ray is -3: either the ray turns
  // round and goes 3, or it keeps its direction and goes -3, to the same point.
  const plane = new Plane(new Vector3(0, 0, 1), -5)
  const from = new Vector3(1, 2, 8)
  const ray = new Ray(from, new Vector3(0, 0, 1))
  expect(ray.ptIntersectPlane(plane, new Vector3()).toArray()).toEqual([1, 2, 5])
  expect(ray.direction.z).toBe(-1)
  const kept = new Ray(from, new Vector3(0, 0, 1))
  expect(kept.ptIntersectPlane(plane, new Vector3(), true).toArray()).toEqual([1, 2, 5])
  expect(kept.direction.z).toBe(1)
})
