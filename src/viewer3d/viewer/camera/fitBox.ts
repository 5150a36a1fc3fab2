import { Box3, type Object3D, type OrthographicCamera, Vector3 } from 'three'

const corner = new Vector3()
const across = new Vector3()
const upwards = new Vector3()
const sight = new Vector3()

/** The share of the picture that a model fills when it is shown whole. */
export const FILLED = 0.85

/**
 * How boxes fill this share of the picture, seen along the camera's line of sight: the zoom, and the point that has to
 * be in the middle. What has no extent keeps the zoom.
 */
export function fitBoxes(
  camera: OrthographicCamera,
  boxes: readonly Box3[],
  share = FILLED,
): { zoom: number; center?: Vector3 } {
  camera.updateMatrixWorld()
  camera.matrixWorld.extractBasis(across, upwards, sight)
  const seen = new Box3()
  const place = new Vector3()
  for (const { min, max } of boxes) {
    if (min.x > max.x) continue
    for (let i = 0; i < 8; i++) {
      corner.set(i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z)
      seen.expandByPoint(place.set(corner.dot(across), corner.dot(upwards), corner.dot(sight)))
    }
  }
  if (seen.isEmpty()) return { zoom: camera.zoom }
  const { x: width, y: height } = seen.getSize(place)
  const zoom = share * Math.min((camera.right - camera.left) / width, (camera.top - camera.bottom) / height)
  const { x, y, z } = seen.getCenter(place)
  const center = new Vector3().addScaledVector(across, x).addScaledVector(upwards, y).addScaledVector(sight, z)
  return { zoom: Number.isFinite(zoom) && zoom > 0 ? zoom : camera.zoom, center }
}

/** Brings boxes into the middle of the picture and lets them fill this share. Gives the way that the camera took. */
export function fitBox(camera: OrthographicCamera, boxes: Box3 | readonly Box3[], share = FILLED): Vector3 {
  const way = new Vector3()
  const { zoom, center } = fitBoxes(camera, [boxes].flat() as Box3[], share)
  if (!center) return way
  camera.zoom = zoom
  camera.updateProjectionMatrix()
  way.subVectors(center, camera.position)
  way.addScaledVector(sight, -way.dot(sight))
  camera.position.add(way)
  camera.updateMatrixWorld()
  return way
}

/** Keeps a mark, label or handle at its size on the screen, whatever the zoom. `factor` is in pixels. */
export function keepScreenSize(object: Object3D, zoom: number, factor = 1): void {
  object.scale.setScalar(factor / (zoom || 1))
}
