/*
 * Opens a box model and checks that zooming, moving and turning the camera hold the right point in
 * place. The tests project a point of the model to page pixels, drive the controls, project again
 * and compare both places, with small tolerances for rounding.
 */
import { Matrix4, Vector2, Vector3 } from 'three'
import { expect, it } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import type { FileView } from '../fileView.ts'
import { getBox2D, selectionBoxZoom } from './screenSpace.ts'

const onPage = ({ sceneView: { camera } }: FileView, point: Vector3) => {
  camera.updateMatrixWorld()
  const { x, y } = point.clone().project(camera)
  // Projected coordinates run from -1 to 1 with y upwards, so on a canvas of 800 by 600 the middle
  // (0, 0) becomes (400, 300).
  return new Vector2((x + 1) * 400, (1 - y) * 300)
}

/** What the right button does: a way on the ball that lies over the picture. */
function turn({ sceneView: { controls } }: FileView, x: number, y: number): void {
  // `_rotateCamera` turns by the difference of these two, so starting from zero makes x and y the
  // whole way.
  Object.assign(controls, { _movePrev: new Vector2(), _moveCurr: new Vector2(x, y) })
  controls.update()
}

it('enlarges what is under the pointer, and makes smaller down to a seventh of the fitted view', async () => {
  const view = await openTestView('Box')
  const { camera, controls } = view.sceneView
  const corner = new Vector3(0, 0, 0)
  const place = onPage(view, corner)
  const fitted = camera.zoom
  for (let i = 0; i < 30; i++) controls.zoomBasePos(place, true)
  expect(camera.zoom / fitted).toBeCloseTo(1.2 ** 30, 6)
  expect(onPage(view, corner).distanceTo(place)).toBeLessThan(0.1)
  for (let i = 0; i < 100; i++) controls.zoomBasePos(place, false)
  expect(camera.zoom).toBeLessThanOrEqual(fitted / 7)
  // Shrinking stops once the zoom is no longer above the minimum, so the last step may pass it by
  // up to one factor of 1.2; 1.001 allows for rounding.
  expect(camera.zoom).toBeGreaterThan(fitted / 7 / 1.2 / 1.001)
  expect(onPage(view, corner).distanceTo(place)).toBeLessThan(0.1)

  const goal = new Vector2(100, 500)
  controls.moveCamera(onPage(view, corner), goal)
  expect(onPage(view, corner).distanceTo(goal)).toBeLessThan(0.01)
})

it('a rectangle of the page fills the canvas', async () => {
  const view = await openTestView('Box')
  const { controls, box } = view.sceneView
  const { min, max } = getBox2D(controls, box)
  selectionBoxZoom(controls, min, max)
  const enlarged = getBox2D(controls, box)
  const size = enlarged.getSize(new Vector2())
  expect(Math.max(size.x / 800, size.y / 600)).toBeCloseTo(0.95, 2)
  expect(enlarged.getCenter(new Vector2()).distanceTo(new Vector2(400, 300))).toBeLessThan(3)
  // A rectangle without extent gives an infinite scale, which is ignored, so the view stays as it
  // was.
  selectionBoxZoom(controls, min, min)
  expect(getBox2D(controls, box)).toEqual(enlarged)
})

// The pivot is the origin if the box holds it, else the box's middle, here (20, 15, 10) from its
// corner; a user's own system goes before both.
it.each([
  { where: 'round the origin', at: [-10, -10, -10], pivot: [0, 0, 0] },
  { where: 'beside the origin', at: [1000, 2000, 0], pivot: [1020, 2015, 10] },
  { where: 'beside the user’s own system', at: [1000, 2000, 0], own: [1000, 0, 50], pivot: [1000, 0, 50] },
])('turns a model that lies $where about the right point', async ({ at, own, pivot }) => {
  const view = await openTestView('Box')
  const { sceneView } = view
  const [id] = sceneView.meshDataMap.keys()
  sceneView.setBatchedObjectMatrix(id, new Matrix4().makeTranslation(...(at as [number, number, number])))
  sceneView.showAll()
  if (own) sceneView.controls.getPivot = () => new Vector3(...own)
  const fixed = new Vector3(...pivot)
  const before = onPage(view, fixed)
  turn(view, 0.3, 0.2)
  expect(onPage(view, fixed).distanceTo(before)).toBeLessThan(0.01)
  expect(onPage(view, new Vector3(...at)).distanceTo(before)).toBeGreaterThan(1)
})
