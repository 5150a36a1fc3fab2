import { type Box3, type Object3D, type OrthographicCamera, Vector3 } from 'three'

const corner = new Vector3()
const middle = new Vector3()
const across = new Vector3()
const upwards = new Vector3()
const sight = new Vector3()

/** The share of the picture that a model fills when it is shown whole. */
export const FILLED = 0.85

/** The zoom at which a box fills this share of the picture, seen along the camera's line of sight. */
export function zoomForBox(camera: OrthographicCamera, box: Box3, share = FILLED): number {
  if (box.isEmpty()) return camera.zoom
  camera.updateMatrixWorld()
  camera.matrixWorld.extractBasis(across, upwards, sight)
  box.getCenter(middle)
  let width = 0
  let height = 0
  for (let i = 0; i < 8; i++) {
    corner.set(box[i & 1 ? 'max' : 'min'].x, box[i & 2 ? 'max' : 'min'].y, box[i & 4 ? 'max' : 'min'].z).sub(middle)
    width = Math.max(width, 2 * Math.abs(corner.dot(across)))
    height = Math.max(height, 2 * Math.abs(corner.dot(upwards)))
  }
  const zoom = share * Math.min((camera.right - camera.left) / width, (camera.top - camera.bottom) / height)
  // A point has no size that could be fitted.
  return Number.isFinite(zoom) && zoom > 0 ? zoom : camera.zoom
}

/** Brings a box into the middle of the picture and lets it fill this share. Gives the way that the camera took. */
export function fitBox(camera: OrthographicCamera, box: Box3, share = FILLED): Vector3 {
  const way = new Vector3()
  if (box.isEmpty()) return way
  camera.zoom = zoomForBox(camera, box, share)
  camera.updateProjectionMatrix()
  camera.getWorldDirection(sight)
  way.subVectors(box.getCenter(middle), camera.position)
  way.addScaledVector(sight, -way.dot(sight))
  camera.position.add(way)
  camera.updateMatrixWorld()
  return way
}

/** Keeps a mark, label or handle at its size on the screen, whatever the zoom. `factor` is in pixels. */
export function keepScreenSize(object: Object3D, zoom: number, factor = 1): void {
  object.scale.setScalar(factor / (zoom || 1))
}
