import { type BufferGeometry, DoubleSide, type Intersection, Line3, Matrix4, Ray, Vector3 } from 'three'
import { MeshBVH } from 'three-mesh-bvh'
import type { ColorIndex, EdgeLine, FaceMesh, MeshData, ModelObject } from '../../model/meshData.ts'
import { materialsOf } from '../materials.ts'
import type { SceneView } from '../sceneView.ts'
import { HALF_THRESHOLD, type Pickable } from './pickable.ts'

export interface ExactHit {
  object: ModelObject
  point: Vector3
  /** Out of the face that was hit, in the world. */
  normal?: Vector3
}

const trees = new WeakMap<BufferGeometry, MeshBVH>()
const inverse = new Matrix4()
const ownRay = new Ray()
const segment = new Line3()
const onRay = new Vector3()
const onSegment = new Vector3()

/** Where a ray meets triangles, the nearest first, in the coordinates of the world. */
function hitsOf({ geometry, matrixWorld }: FaceMesh, ray: Ray): Intersection[] {
  let tree = trees.get(geometry)
  // The index buffer stays as it is: faces are stretches of it.
  if (!tree) trees.set(geometry, (tree = new MeshBVH(geometry, { indirect: true })))
  ownRay.copy(ray).applyMatrix4(inverse.copy(matrixWorld).invert())
  const hits = tree.raycast(ownRay, DoubleSide)
  for (const hit of hits) {
    hit.point.applyMatrix4(matrixWorld)
    hit.distance = hit.point.distanceTo(ray.origin)
    hit.face?.normal.transformDirection(matrixWorld)
  }
  return hits.sort((a, b) => a.distance - b.distance)
}

/** The point of an edge that is nearest to a ray. */
function nearestOnEdge(
  edge: EdgeLine,
  ray: Ray,
  { offset, count }: Pick<ColorIndex, 'offset' | 'count'> = { offset: 0, count: Infinity },
) {
  const { geometry, matrixWorld } = edge
  const points = geometry.getAttribute('position')
  const end = Math.min(offset + count, geometry.index?.count ?? points.count)
  // Tools show lines whose pieces share their ends.
  const step = 'isLineSegments' in edge ? 2 : 1
  const at = (target: Vector3, i: number) =>
    target.fromBufferAttribute(points, geometry.index?.getX(i) ?? i).applyMatrix4(matrixWorld)
  const best = { distance: Infinity, point: new Vector3(), offRay: new Vector3() }
  for (let i = offset; i + 1 < end; i += step) {
    at(segment.start, i)
    at(segment.end, i + 1)
    // Rounding may bring it below 0.
    const distance = Math.sqrt(Math.max(0, ray.distanceSqToSegment(segment.start, segment.end, onRay, onSegment)))
    if (distance >= best.distance) continue
    best.distance = distance
    best.point.copy(onSegment)
    best.offRay.subVectors(onSegment, onRay)
  }
  return best
}

/** Whether the section has taken a point away. What tools show is cut by planes of its own, if by any. */
function isCut(view: SceneView, point: Vector3, object?: ModelObject): boolean {
  const planes = object ? materialsOf(object)[0]?.clippingPlanes : view.clippingPlanes
  return planes?.some((plane) => plane.distanceToPoint(point) < 0) ?? false
}

/** Where exactly a ray meets what was picked; for an edge the nearest point. */
export function exactHit(view: SceneView, { part, record, object }: Pickable, ray: Ray): ExactHit | undefined {
  const single = object ?? (record && view.getMeshByColorIndex(record))
  if (single && 'isLine' in single) {
    const { distance, point } = nearestOnEdge(single as EdgeLine, ray)
    return Number.isFinite(distance) ? { object: single, point } : undefined
  }
  const meshes = single ? [single as FaceMesh] : (part?.mergedMeshes ?? [])
  const [first] = meshes
    .flatMap((mesh) => hitsOf(mesh, ray).map((hit) => ({ mesh, hit })))
    .filter(({ hit }) => !isCut(view, hit.point, object))
    .sort((a, b) => a.hit.distance - b.hit.distance)
  return first && { object: first.mesh, point: first.hit.point, normal: first.hit.face?.normal }
}

interface FaceHit extends Pickable {
  distance: number
}

function nearestFace(view: SceneView, ray: Ray): FaceHit | undefined {
  let best: FaceHit | undefined
  for (const part of visibleParts(view, ray)) {
    part.mergedMeshes.forEach((mesh, i) => {
      for (const { faceIndex, point, distance } of hitsOf(mesh, ray)) {
        if (best && distance >= best.distance) return
        if (isCut(view, point)) continue
        const at = 3 * (faceIndex ?? 0)
        const record = part.faceColorIndex[i]?.find(({ offset, count }) => at >= offset && at < offset + count)
        if (!part.hiddenFaces.has(record?.id ?? '')) best = { part, record, distance }
      }
    })
  }
  for (const object of shownByTools(view)) {
    if ('isLine' in object) continue
    const hit = hitsOf(object as FaceMesh, ray).find(({ point }) => !isCut(view, point, object))
    if (hit && hit.distance <= (best?.distance ?? Infinity)) best = { object, distance: hit.distance }
  }
  return best
}

/** Faces of a cut, reference planes and axes: what stands in the picture by itself and has a key. */
function shownByTools({ scene }: SceneView): ModelObject[] {
  const found: ModelObject[] = []
  scene.traverseVisible((object) => {
    const isShape = ('isMesh' in object && object.isMesh) || ('isLine' in object && object.isLine)
    if (isShape && (object as unknown as ModelObject).occId) found.push(object as unknown as ModelObject)
  })
  return found
}

const visibleParts = (view: SceneView, ray: Ray, reach = 0): MeshData[] =>
  view.partTree.hit(ray, reach).flatMap((id) => {
    const part = view.meshDataMap.get(id)
    return part?.visible && part.alpha > 0 ? [part] : []
  })

/** What the picker finds in a picture, found without one: edges near a ray, the nearest first, then the face it meets. */
export function pickByRay(view: SceneView, ray: Ray, withEdges = false): Pickable[] {
  const face = nearestFace(view, ray)
  if (!withEdges) return face ? [face] : []
  const reach = HALF_THRESHOLD / view.camera.zoom
  const besideIt = new Ray()
  const near = (edge: EdgeLine, { part, record, object }: Pickable) => {
    const { distance, point, offRay } = nearestOnEdge(edge, ray, record)
    if (distance > reach || isCut(view, point, object)) return []
    // Unless something stands before it.
    besideIt.set(offRay.add(ray.origin), ray.direction)
    const before = nearestFace(view, besideIt)
    const depth = point.distanceTo(besideIt.origin)
    return before && before.distance < depth - reach / 5 ? [] : [{ part, record, object, distance }]
  }
  const edges = [
    ...visibleParts(view, ray, reach).flatMap((part) =>
      part.edgeColorIndex.flatMap((record) => near(part.mergedEdges[record.subIndex], { part, record })),
    ),
    ...shownByTools(view).flatMap((object) => ('isLine' in object ? near(object as EdgeLine, { object }) : [])),
  ]
  edges.sort((a, b) => a.distance - b.distance)
  return face ? [...edges, face] : edges
}
