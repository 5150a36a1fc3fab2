import { type Box3, Matrix4, OrthographicCamera, Frustum as PlaneFrustum, Vector3 } from 'three'
import type { ModelObject } from '../../model/meshData.ts'
import type { BasicSceneView } from '../basicSceneView.ts'

/** A place in the window, in pixels. */
export interface ClientPoint {
  x: number
  y: number
}

const corner = new Vector3()

/** What a rectangle on the screen holds, as deep as the camera sees. */
export class Frustum extends PlaneFrustum {
  /** From the square between -1 and 1 into which the rectangle is projected. */
  readonly projection = new Matrix4()

  /** Corners from -1 to 1, upwards. */
  setFromCorners(camera: OrthographicCamera, a: ClientPoint, b: ClientPoint): this {
    const width = camera.right - camera.left
    const height = camera.top - camera.bottom
    const part = new OrthographicCamera().copy(camera)
    const across = (x: number) => camera.left + ((x + 1) / 2) * width
    const upwards = (y: number) => camera.bottom + ((y + 1) / 2) * height
    // The zoom shrinks the frame about its middle.
    const [midX, midY] = [(camera.left + camera.right) / 2, (camera.bottom + camera.top) / 2]
    const zoomed = (value: number, middle: number) => middle + (value - middle) / camera.zoom
    part.zoom = 1
    part.left = zoomed(across(Math.min(a.x, b.x)), midX)
    part.right = zoomed(across(Math.max(a.x, b.x)), midX)
    part.bottom = zoomed(upwards(Math.min(a.y, b.y)), midY)
    part.top = zoomed(upwards(Math.max(a.y, b.y)), midY)
    part.updateProjectionMatrix()
    camera.updateMatrixWorld()
    this.projection.multiplyMatrices(part.projectionMatrix, camera.matrixWorldInverse)
    this.setFromProjectionMatrix(this.projection)
    return this
  }

  isAllContainerBox({ min, max }: Box3): boolean {
    for (let i = 0; i < 8; i++) {
      corner.set(i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z)
      if (!this.containsPoint(corner)) return false
    }
    return true
  }
}

/** Whether a triangle or, with two points, a line touches the square between -1 and 1. */
function touchesSquare(points: readonly Vector3[]): boolean {
  const apart = (x: number, y: number) => {
    const reach = Math.abs(x) + Math.abs(y)
    let [min, max] = [Infinity, -Infinity]
    for (const point of points) {
      const along = point.x * x + point.y * y
      min = Math.min(min, along)
      max = Math.max(max, along)
    }
    return min > reach || max < -reach
  }
  if (apart(1, 0) || apart(0, 1)) return false
  return !points.some((point, i) => {
    const next = points[(i + 1) % points.length]
    return apart(next.y - point.y, point.x - next.x)
  })
}

/** Selects by a rectangle: dragged to the right what lies in it whole, to the left whatever it touches. */
export class SelectionBox {
  private readonly frustum = new Frustum()

  constructor(private readonly view: BasicSceneView) {}

  select<T extends ModelObject>(start: ClientPoint, end: ClientPoint, objects: Iterable<T>): T[] {
    const { camera, canvas, width, height } = this.view
    const { left, top } = canvas?.getBoundingClientRect() ?? { left: 0, top: 0 }
    const onScreen = ({ x, y }: ClientPoint) => ({
      x: (2 * (x - left)) / width - 1,
      y: 1 - (2 * (y - top)) / height,
    })
    this.frustum.setFromCorners(camera, onScreen(start), onScreen(end))
    const isWindow = end.x > start.x
    return [...objects].filter((object) => {
      const { geometry, matrixWorld } = object
      if (!geometry.boundingBox) geometry.computeBoundingBox()
      const box = (geometry.boundingBox as Box3).clone().applyMatrix4(matrixWorld)
      if (this.frustum.isAllContainerBox(box)) return true
      return this.frustum.intersectsBox(box) && (isWindow ? this.holds(object) : this.touches(object))
    })
  }

  /** The box of a turned object is too large; its points tell. */
  private holds(object: ModelObject): boolean {
    const points = object.geometry.getAttribute('position')
    for (let i = 0; i < points.count; i++)
      if (!this.frustum.containsPoint(corner.fromBufferAttribute(points, i).applyMatrix4(object.matrixWorld)))
        return false
    return true
  }

  private touches(object: ModelObject): boolean {
    const { geometry, matrixWorld } = object
    const points = geometry.getAttribute('position')
    const toSquare = new Matrix4().multiplyMatrices(this.frustum.projection, matrixWorld)
    const size = 'isLine' in object ? 2 : 3
    const piece = Array.from({ length: size }, () => new Vector3())
    const count = geometry.index?.count ?? points.count
    for (let i = 0; i + size <= count; i += size) {
      piece.forEach((point, k) => {
        point.fromBufferAttribute(points, geometry.index?.getX(i + k) ?? i + k).applyMatrix4(toSquare)
      })
      if (touchesSquare(piece)) return true
    }
    return false
  }
}
