/*
 * Turns a clicked object into a shape in world space that distances and angles can be computed
 * from. Its specific type decides between point, edge and face, and its measuring record supplies
 * exact centres, axes and radii where there are any. Records are placed by the part's matrices and
 * drawn corners by the mesh's world matrix; both must end up in the same space, because they are
 * mixed and compared. Directions for angles and axes for centre distances are then read off the
 * finished shapes.
 */
import { type BufferGeometry, Matrix4, Vector3 } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import { getNormal } from '../../brep/space/planes.ts'
import { buildVector3, type Coords } from '../../brep/space/vectors.ts'
import { isFaceKind, isPointKind } from '../../model/kinds.ts'
import type { EdgeLine, FaceMesh, ModelObject } from '../../model/meshData.ts'
import { edgesOf } from '../../viewer/picking/candidatePoints.ts'
import type { SceneView } from '../../viewer/sceneView.ts'
import type { Slope } from './angles.ts'
import { ArcShape, ChainShape, FaceShape, PlaneShape, PointShape, type Shape } from './shapes.ts'
import { across, nearestOnSurface, type Surface, surfaceAt } from './surfaces.ts'

/** What the measuring records tell, where the part stands now. */
export interface Placed {
  point(coords: Coords): Vector3
  /**
   * Turned but not shifted, and brought to length 1, which the projections onto an axis below rely
   * on.
   */
  direction(coords: Coords): Vector3
}

export function placedWith(view: SceneView, object: ModelObject): Placed {
  // What tools show, such as the faces of a cut, knows its own place.
  const isOfModel = view.topoMeshes.get(object.occId ?? '') === object
  const part = isOfModel ? view.meshDataMap.get(object.solidId ?? '') : undefined
  // Undoes the part's `matrix`, then applies its `place`. If they shift x by 10 and 25, a recorded
  // x of 12 becomes 2 and then 27. The copy keeps `invert` from changing the part's own matrix.
  const way = part ? new Matrix4().copy(part.matrix).invert().premultiply(part.place) : new Matrix4()
  return {
    point: (coords) => buildVector3(coords).applyMatrix4(way),
    direction: (coords) => buildVector3(coords).transformDirection(way),
  }
}

/** The corners of an edge or face in the world, in order. */
export function pointsOf({ geometry, matrixWorld }: Pick<FaceMesh | EdgeLine, 'geometry' | 'matrixWorld'>): Vector3[] {
  const points = geometry.getAttribute('position')
  // With an index, a corner comes out once for each use: index 0, 1, 1, 2 gives four points.
  // Without one, the buffer's own order counts.
  return Array.from({ length: geometry.index?.count ?? points.count }, (_, i) =>
    new Vector3().fromBufferAttribute(points, geometry.index?.getX(i) ?? i).applyMatrix4(matrixWorld),
  )
}

/** What was clicked. The object is the viewer's own and knows only where the pointer is now. */
export interface MeasurePick {
  object: ModelObject
  point: Vector3
}

export const kindOf = ({ object }: MeasurePick): string => object.specificType ?? ''

export function shapeOf(view: SceneView, { object, point }: MeasurePick): Shape {
  const { specificType: kind = '', measureData = {} } = object
  if (isPointKind(kind) || 'isSprite' in object) return new PointShape(point.clone())
  const placed = placedWith(view, object)
  if (!isFaceKind(kind)) return edgeShape(object as EdgeLine, measureData, placed)
  const surface = surfaceOf(object as FaceMesh, measureData, placed)
  // `bordersOf` calls back into `shapeOf` for the edges, which have no borders themselves, so the
  // nesting ends there. Without a known surface the face still has its triangles and borders.
  const face = new FaceShape(worldGeometry(object as FaceMesh), surface, bordersOf(view, object))
  // A flat face is anchored at the spot on its plane nearest to the click, so `slopeOf` starts
  // from where the user pointed.
  return surface?.type === 'plane' ? new PlaneShape(nearestOnSurface(surface, point), surface.axis, face) : face
}

/** A straight edge, the axis of a round face, or a flat face. */
export function slopeOf(view: SceneView, pick: MeasurePick): Slope | undefined {
  const shape = shapeOf(view, pick)
  const picked = pick.point
  if (shape.kind === 'plane') return { picked, at: shape.at, normal: shape.normal }
  if (shape.kind === 'segment') {
    const [start, end] = shape.points
    return { picked, at: start, line: end.clone().sub(start).normalize() }
  }
  // Points, spheres, toruses and bent chains have no axis and give undefined.
  const axis = axisOfShape(shape)
  return axis && { picked, ...axis }
}

/** The axis of a round face or edge. */
export function axisOfShape(shape: Shape): { at: Vector3; line: Vector3 } | undefined {
  if (shape.kind === 'arc') return { at: shape.center, line: shape.axis }
  if (shape.kind !== 'face') return undefined
  const { type, at, axis: line } = shape.surface ?? {}
  // Spheres and toruses are left out here; `centerDistance` handles them by their middle before it
  // asks for an axis.
  return at && line && (type === 'cylindricalSurface' || type === 'conicalSurface') ? { at, line } : undefined
}

function edgeShape(edge: EdgeLine, record: MeasureData, placed: Placed): ChainShape | ArcShape {
  const { startVertex, endVertex, center = record.loc, vDir, radius, length } = record
  const points = pointsOf(edge)
  // Recorded vertices need placing, while the drawn corners used in their stead are in the world
  // already.
  const ends = startVertex && endVertex ? [startVertex, endVertex].map(placed.point) : [points[0], points.at(-1)!]
  if (edge.specificType === 'line') return new ChainShape(ends)
  // Pieces share their ends.
  if (edge.specificType !== 'circle' || !center || !vDir || !radius)
    return new ChainShape(points.filter((_, i) => i === 0 || i % 2 === 1))
  const middle = placed.point(center)
  const axis = placed.direction(vDir)
  const from = ends[0].clone().sub(middle)
  // Takes out the part along the axis, leaving the direction from the centre to the start of the
  // arc. The axis must have length 1 for this.
  from.addScaledVector(axis, -from.dot(axis)).normalize()
  // After normalizing, the length is 1, or 0 if the end lies on the axis; then another direction
  // has to serve as the start.
  if (from.lengthSq() < 0.5) from.copy(across(axis))
  const isWhole = ends[0].distanceTo(ends[1]) < 1e-6 || !length
  // Length 15.708 on radius 10 gives 1.5708, a quarter turn. The cap keeps a slightly long record
  // from passing a full turn; undefined stands for the whole circle.
  const angle = isWhole ? undefined : Math.min(length / radius, 2 * Math.PI)
  const arc = new ArcShape(middle, axis, from, radius, angle)
  // Records don't say on which side of the axis an arc goes round; its lines do.
  const half = points[2 * Math.floor(points.length / 4)]
  if (isWhole || arc.nearest(half).distanceTo(half) < radius / 50) return arc
  // `negate` changes the axis in place, which is fine as the first arc isn't used any more. For a
  // quarter arc of radius 10 on the wrong side, the halfway point is about 7.65 off, far beyond
  // the 0.2 allowed.
  return new ArcShape(middle, axis.negate(), from, radius, angle)
}

function surfaceOf(face: FaceMesh, record: MeasureData, placed: Placed): Surface | undefined {
  const { specificType: type, geometry, matrixWorld } = face
  const { loc = record.center, vDir } = record
  if (type === 'plane' && !(loc && vDir)) {
    const points = pointsOf({ geometry, matrixWorld })
    // Without a recorded plane the first triangle gives the normal; if its corners lie on one
    // line, the normal has no length and there is no surface.
    const axis = getNormal(points[0], points[1], points[2])
    return axis.lengthSq() ? { type, at: points[0], axis } : undefined
  }
  if (!loc || !vDir) return undefined
  return surfaceAt(type, record, placed.point(loc), placed.direction(vDir))
}

/**
 * The clone is moved, not the geometry on display, which the mesh still places itself.
 */
const worldGeometry = ({ geometry, matrixWorld }: FaceMesh): BufferGeometry =>
  geometry.clone().applyMatrix4(matrixWorld)

function bordersOf(view: SceneView, face: ModelObject): Shape[] {
  const part = view.meshDataMap.get(face.solidId ?? '')
  if (!part) return []
  return edgesOf(part, face).flatMap((record) => {
    const edge = view.getMeshByColorIndex(record)
    // An edge's shape doesn't depend on the clicked point, so any vector will do here. Edges
    // without a mesh are skipped.
    return edge ? shapeOf(view, { object: edge, point: new Vector3() }) : []
  })
}
