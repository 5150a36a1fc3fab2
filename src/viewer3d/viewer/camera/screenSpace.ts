import { Box2, type Box3, Vector2, Vector3 } from 'three'
import type { PagePoint, TrackballControls } from './trackballControls.ts'

/** The share of the picture that a rectangle fills after it was enlarged. */
const BOX_ZOOM = 0.95

/** Where a point of the model lies on the canvas, in whole pixels from its upper left corner. */
export function worldToCss({ object: camera, screen }: TrackballControls, position: Vector3): Vector2 {
  camera.updateMatrixWorld()
  const { x, y } = position.clone().project(camera)
  return new Vector2(Math.round(((x + 1) / 2) * screen.width), Math.round(((1 - y) / 2) * screen.height))
}

/** What a box of the model takes up on the canvas. */
export function getBox2D(controls: TrackballControls, { min, max }: Box3): Box2 {
  const corners = Array.from({ length: 8 }, (_, i) =>
    worldToCss(controls, new Vector3(i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z)),
  )
  return new Box2().setFromPoints(corners)
}

/** Lets a rectangle of the page fill the canvas. */
export function selectionBoxZoom(controls: TrackballControls, start: PagePoint, end: PagePoint): void {
  const { left, top, width, height } = controls.screen
  const middle = { x: left + width / 2, y: top + height / 2 }
  const scale = BOX_ZOOM * Math.min(width / Math.abs(end.x - start.x), height / Math.abs(end.y - start.y))
  // A click without a drag is no rectangle.
  if (!Number.isFinite(scale)) return
  controls.moveCamera({ x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 }, middle)
  controls.zoomBasePos(middle, true, scale)
}
