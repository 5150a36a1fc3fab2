import { type BufferGeometry, Matrix4, Vector3 } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import { getNormal } from '../../brep/space/planes.ts'
import { buildVector3, type Coords } from '../../brep/space/vectors.ts'
import { isFaceKind, isPointKind } from '../../model/kinds.ts'
import type { EdgeLine, FaceMesh, ModelObject } from '../../model/meshData.ts'
import { edgesOf } from '../../viewer/picking/candidatePoints.ts'
import type { SceneView } from '../../viewer/sceneView.ts'
import { ArcShape, ChainShape, FaceShape, PlaneShape, PointShape, type Shape } from './shapes.ts'
import { across, getTopPt, type Surface } from './surfaces.ts'

/** What the measuring records tell, where the part stands now. */
export interface Placed {
  point(coords: Coords): Vector3
  direction(coords: Coords): Vector3
}

export function placedWith(view: SceneView, { solidId }: ModelObject): Placed {
  const part = view.meshDataMap.get(solidId ?? '')
  const way = part ? new Matrix4().copy(part.matrix).invert().premultiply(part.place) : new Matrix4()
  return {
    point: (coords) => buildVector3(coords).applyMatrix4(way),
    direction: (coords) => buildVector3(coords).transformDirection(way),
  }
}

/** The corners of an edge or face in the world, in order. */
export function pointsOf({ geometry, matrixWorld }: Pick<FaceMesh | EdgeLine, 'geometry' | 'matrixWorld'>): Vector3[] {
  const points = geometry.getAttribute('position')
  return Array.from({ length: geometry.index?.count ?? points.count }, (_, i) =>
    new Vector3().fromBufferAttribute(points, geometry.index?.getX(i) ?? i).applyMatrix4(matrixWorld),
  )
}

/** Where the pointer hit a pick, or a place on it. */
export function placeOf(pick: ModelObject): Vector3 {
  if (pick.point) return pick.point.clone()
  if ('isSprite' in pick) return pick.getWorldPosition(new Vector3())
  pick.geometry.computeBoundingSphere()
  return (pick.geometry.boundingSphere?.center.clone() ?? new Vector3()).applyMatrix4(pick.matrixWorld)
}

export function shapeOf(view: SceneView, pick: ModelObject): Shape {
  const { specificType: kind = '', measureData = {} } = pick
  if (isPointKind(kind) || 'isSprite' in pick) return new PointShape(placeOf(pick))
  const placed = placedWith(view, pick)
  if (!isFaceKind(kind)) return edgeShape(pick as EdgeLine, measureData, placed)
  const surface = surfaceOf(pick as FaceMesh, measureData, placed)
  const face = new FaceShape(worldGeometry(pick as FaceMesh), surface, bordersOf(view, pick))
  return surface?.type === 'plane' ? new PlaneShape(surfacePoint(surface, pick), surface.axis, face) : face
}

const surfacePoint = ({ at, axis }: Surface, pick: ModelObject) => {
  const place = placeOf(pick)
  return place.addScaledVector(axis, -place.clone().sub(at).dot(axis))
}

function edgeShape(edge: EdgeLine, record: MeasureData, placed: Placed): ChainShape | ArcShape {
  const { startVertex, endVertex, center = record.loc, vDir, radius, length } = record
  const points = pointsOf(edge)
  const ends = startVertex && endVertex ? [startVertex, endVertex].map(placed.point) : [points[0], points.at(-1)!]
  if (edge.specificType === 'line') return new ChainShape(ends)
  // Pieces share their ends.
  if (edge.specificType !== 'circle' || !center || !vDir || !radius)
    return new ChainShape(points.filter((_, i) => i === 0 || i % 2 === 1))
  const middle = placed.point(center)
  const axis = placed.direction(vDir)
  const from = ends[0].clone().sub(middle)
  from.addScaledVector(axis, -from.dot(axis)).normalize()
  if (from.lengthSq() < 0.5) from.copy(across(axis))
  const isWhole = ends[0].distanceTo(ends[1]) < 1e-6 || !length
  const angle = isWhole ? undefined : Math.min(length / radius, 2 * Math.PI)
  const arc = new ArcShape(middle, axis, from, radius, angle)
  // Records don't say on which side of the axis an arc goes round; its lines do.
  const half = points[2 * Math.floor(points.length / 4)]
  if (isWhole || arc.nearest(half).distanceTo(half) < radius / 50) return arc
  return new ArcShape(middle, axis.negate(), from, radius, angle)
}

function surfaceOf(face: FaceMesh, record: MeasureData, placed: Placed): Surface | undefined {
  const { specificType: type, geometry, matrixWorld } = face
  const { loc = record.center, vDir, radius, SemiAngle: semiAngle, majorRadius, minorRadius } = record
  if (type === 'plane' && !(loc && vDir)) {
    const points = pointsOf({ geometry, matrixWorld })
    const axis = getNormal(points[0], points[1], points[2])
    return axis.lengthSq() ? { type, at: points[0], axis } : undefined
  }
  if (!loc || !vDir) return undefined
  const [at, axis] = [placed.point(loc), placed.direction(vDir)]
  if (type === 'plane') return { type, at, axis }
  if ((type === 'cylindricalSurface' || type === 'sphericalSurface') && radius) return { type, at, axis, radius }
  if (type === 'conicalSurface' && semiAngle)
    return { type, at: getTopPt(at, radius ?? 0, semiAngle, axis), axis, semiAngle }
  if (type === 'toroidalSurface' && majorRadius && minorRadius) return { type, at, axis, majorRadius, minorRadius }
  return undefined
}

const worldGeometry = ({ geometry, matrixWorld }: FaceMesh): BufferGeometry =>
  geometry.clone().applyMatrix4(matrixWorld)

function bordersOf(view: SceneView, face: ModelObject): Shape[] {
  const part = view.meshDataMap.get(face.solidId ?? '')
  if (!part) return []
  return edgesOf(part, face).flatMap((record) => {
    const edge = view.getMeshByColorIndex(record)
    return edge ? shapeOf(view, edge) : []
  })
}
