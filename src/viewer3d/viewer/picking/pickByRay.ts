import { type Intersection, type Ray, Raycaster, type Vector3 } from 'three'
import type { ColorIndex, EdgeLine, FaceMesh, MeshData, ModelObject } from '../../model/meshData.ts'
import type { SceneView } from '../sceneView.ts'

/** How near a pointer has to come to an edge, in pixels. */
const EDGE_PIXELS = 5

export interface RayHit {
  object: ModelObject
  point: Vector3
  distance: number
}

interface Nearest {
  hit: Intersection
  part: MeshData
  record?: ColorIndex
}

/** The face or edge to which the triangle or segment belongs. */
function recordOf({ faceIndex, index = 0 }: Intersection, records: readonly ColorIndex[]): ColorIndex | undefined {
  const at = typeof faceIndex === 'number' ? 3 * faceIndex : index
  return records.find(({ offset, count }) => at >= offset && at < offset + count)
}

/** The face or edge that a ray meets first. Exact, and needs no picture; looks at every triangle of what it crosses. */
export function pickByRay(view: SceneView, ray: Ray, withEdges = false): RayHit | undefined {
  const reach = EDGE_PIXELS / view.camera.zoom
  const raycaster = new Raycaster(ray.origin, ray.direction)
  raycaster.params.Line.threshold = reach
  const isCut = (point: Vector3) => view.clippingPlanes.some((plane) => plane.distanceToPoint(point) < 0)
  const nearest = (objectsOf: (part: MeshData) => readonly (FaceMesh | EdgeLine)[]): Nearest | undefined => {
    let best: Nearest | undefined
    for (const part of view.meshDataMap.values()) {
      if (!part.visible || !ray.intersectsBox(part.box.clone().expandByScalar(reach))) continue
      objectsOf(part).forEach((object, i) => {
        const records = 'isLine' in object ? part.edgeColorIndex : (part.faceColorIndex[i] ?? [])
        for (const hit of raycaster.intersectObject(object, false)) {
          if (isCut(hit.point) || (best && hit.distance >= best.hit.distance)) continue
          const record = recordOf(hit, records)
          if (!part.hiddenFaces.has(record?.id ?? '')) best = { hit, part, record }
        }
      })
    }
    return best
  }
  const face = nearest((part) => part.mergedMeshes)
  const edge = withEdges ? nearest((part) => part.mergedEdges) : undefined
  // An edge lies in its faces, and is what one means when the pointer is close to it.
  const best = edge && (!face || edge.hit.distance - 2 * reach < face.hit.distance) ? edge : face
  if (!best) return undefined
  const { hit, part, record } = best
  const object = record ? view.getMeshByColorIndex(record) : part.mergedMeshes[0]
  return object && { object, point: hit.point, distance: hit.distance }
}
