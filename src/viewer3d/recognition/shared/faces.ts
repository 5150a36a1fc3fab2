import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import { SphericalSurface, type TopoCurvedSurface } from '../../brep/model/surfaces.ts'
import { getPointToPlaneDistance, getPointToPlaneFootPoint } from '../../brep/space/planes.ts'
import { TOLERANCE } from '../../brep/space/tolerance.ts'
import {
  between,
  buildVector3,
  type Coords,
  isVectorParall,
  isVectorVertical,
  VectorUtil,
} from '../../brep/space/vectors.ts'
import type { LocalCS } from './ax2.ts'
import { neighboursOf } from './edges.ts'

/** Sine of the angle by which parallel faces of a part may differ. */
const PARALLEL = 0.1

/** The middle of a face, by formula where there is one. */
export const getFaceCenter = (face: TFace): Vector3 =>
  buildVector3(face.get<Coords | undefined>('center') ?? face.getCenter() ?? face.location())

export const isPlane = (face: TFace) => !!face.surface()?.isFlat()
export const isParallelPlane = (a: TFace, b: TFace, tolerance = PARALLEL) =>
  isVectorParall(a.direction(), b.direction(), tolerance)
export const isPerpendicularPlanes = (a: TFace, b: TFace, tolerance?: number) =>
  isVectorVertical(a.direction(), b.direction(), tolerance)

/** All points along the outlines of a face. */
export function outlinePoints(face: TFace): Vector3[] {
  const { boundarys, holes } = face.points()
  return [...boundarys, ...holes.flat()]
}

export const distanceToFacePlane = (point: Coords, face: TFace) =>
  getPointToPlaneDistance(point, face.direction(), face.location())

/** Where the corners of a face lie, each as often as edges meet there. */
const cornersOf = (face: TFace): Vector3[] =>
  face.getEdge().boundarys.flatMap((edge) => edge.vertices().map((vertex) => buildVector3(vertex.point())))

/** Whether all corners of a face, or at least one, lie before the middle of another one. */
export function isFaceInSideOf(
  face: TFace,
  other: TFace,
  direction: Coords,
  reverse = false,
  all = true,
  tolerance = TOLERANCE,
): boolean {
  if (face.id === other.id) return false
  const ahead = buildVector3(direction).multiplyScalar(reverse ? -1 : 1)
  const center = getFaceCenter(other)
  const angles = cornersOf(face).map((corner) => between(center, corner).angleTo(ahead))
  const limit = Math.PI / 2 - tolerance
  return all ? angles.every((angle) => angle <= limit) : angles.some((angle) => angle < limit)
}

export function isFaceSideOfPlane(planePoint: Coords, normal: Coords, face: TFace): boolean {
  const points = face.getBoundaryPoints()
  const isOn = (point: Vector3) => {
    const { x, y, z } = getPointToPlaneFootPoint(point, planePoint, normal).sub(point)
    return Math.max(Math.abs(x), Math.abs(y), Math.abs(z)) <= 0.01
  }
  return (
    points.length > 0 && points.every((point) => isOn(point) || between(planePoint, point).dot(normal as Vector3) > 0)
  )
}

/** Those that lie off a face without a neighbour that would be nearer to it. */
export function getHangingFaces(faces: readonly TFace[], face: TFace): TFace[] {
  const around = neighboursOf(face)
  const distanceOf = (other: TFace) => distanceToFacePlane(getFaceCenter(other), face)
  return faces.filter((other) => {
    const distance = distanceOf(other)
    if (other === face || around.includes(other) || distance < 1) return false
    return neighboursOf(other, true).every((near) => distance < distanceOf(near))
  })
}

/** How far a face reaches from a plane, or how near it comes. */
export function getSurfaceDisToPlane(face: TFace, normal: Coords, planePoint: Coords, max = true): number {
  const pick = max ? Math.max : Math.min
  const distanceOf = (point: Coords) => getPointToPlaneDistance(point, normal, planePoint)
  const parts = face.getMergedOccIds()
  const members = parts.length > 1 ? parts.flatMap((id) => face.store.getModelByOccId<TFace>(id) ?? []) : []
  if (members.length) return pick(...members.map((part) => getSurfaceDisToPlane(part, normal, planePoint, max)))
  if (isPlane(face) && isVectorParall(face.direction(), normal)) return distanceOf(getFaceCenter(face))
  const surface = face.surface()
  if (surface instanceof SphericalSurface && max) return surface.radius() + distanceOf(getFaceCenter(face))
  const points = face.getBoundaryPoints()
  return points.length ? pick(...points.map(distanceOf)) : 0
}

/** The face that lies farthest from a plane; among equal ones that which stays farthest. */
export function getTopSurface(faces: readonly TFace[], normal: Coords, planePoint: Coords): TFace | undefined {
  const measured = faces.map((face) => ({
    face,
    far: getSurfaceDisToPlane(face, normal, planePoint),
    near: getSurfaceDisToPlane(face, normal, planePoint, false),
  }))
  const top = Math.max(...measured.map(({ far }) => far))
  const highest = measured.filter(({ far }) => top - far <= TOLERANCE)
  return highest.find(({ near }) => highest.every((other) => other.near <= near))?.face
}

/** The ends along z of those faces that reach higher along y than others begin. */
export function getHighestLocation(
  facesA: readonly TFace[],
  facesB: readonly TFace[],
  { y, z }: LocalCS,
): { min: TFace; max: TFace } | undefined {
  const heights = (face: TFace, axis: Vector3) => outlinePoints(face).map((point) => VectorUtil.project(point, axis))
  const lowest = Math.min(...facesA.flatMap((face) => heights(face, y)))
  const above = facesB
    .filter((face) => heights(face, y).some((height) => height > lowest))
    .map((face) => ({ face, start: Math.min(...heights(face, z)) }))
    .toSorted((a, b) => a.start - b.start)
  return above.length ? { min: above[0].face, max: above[above.length - 1].face } : undefined
}

type Mode = 'max' | 'min'

/** From a point to the nearest of several. */
export function getMinDistance(point: Vector3, others: readonly Vector3[]): { distance: number; other?: Vector3 } {
  let best: { distance: number; other?: Vector3 } = { distance: Number.POSITIVE_INFINITY }
  for (const other of others) {
    const distance = point.distanceTo(other)
    if (distance < best.distance) best = { distance, other }
  }
  return best
}

const extreme = (values: readonly number[], mode: Mode) =>
  values.length ? (mode === 'max' ? Math.max(...values) : Math.min(...values)) : 0

/** How far each corner lies from the nearest one of another face, measured along a direction. */
export function getPlaneDistanceSpecifyingProjectDir(
  faceA: TFace,
  faceB: TFace,
  mode: Mode,
  direction: Coords,
): number {
  const others = faceB.vertices().boundarys
  const lengths = faceA.vertices().boundarys.flatMap((corner) => {
    const { other } = getMinDistance(corner, others)
    return other ? Math.abs(VectorUtil.distanceAlong(corner, other, direction)) : []
  })
  return extreme(lengths, mode)
}

/** From a point to the nearest of several, measured over a round surface; infinite when there are none. */
export function getMinDistanceFromPointToCurveSurface(
  point: Vector3,
  others: readonly Vector3[],
  surface: TopoCurvedSurface,
): number {
  const axis = surface.direction()
  const split = (place: Vector3) => {
    const out = between(surface.location(), place)
    const height = out.dot(axis)
    return { height, out: out.addScaledVector(axis, -height) }
  }
  const a = split(point)
  const distances = others.map((other) => {
    const b = split(other)
    const around = a.out.length() * b.out.length() > 0 ? a.out.angleTo(b.out) * a.out.length() : 0
    return Math.hypot(around, a.height - b.height)
  })
  return Math.min(...distances)
}

/** How far each corner lies from the nearest one of another face, measured over a round surface. */
export function getCurve3dFaceDistance(faceA: TFace, faceB: TFace, mode: Mode, surface: TopoCurvedSurface): number {
  const others = faceB.vertices().boundarys
  if (!others.length) return 0
  return extreme(
    faceA.vertices().boundarys.map((corner) => getMinDistanceFromPointToCurveSurface(corner, others, surface)),
    mode,
  )
}

export function _getFacesDistance(faceA: TFace, faceB: TFace, mode: Mode = 'max', direction?: Coords): number {
  if (direction) return getPlaneDistanceSpecifyingProjectDir(faceA, faceB, mode, direction)
  const [plane, other] = isPlane(faceA) ? [faceA, faceB] : [faceB, faceA]
  if (!isPlane(plane)) {
    const [a, b] = [faceA.getCenterByPoints(), faceB.getCenterByPoints()]
    return a && b ? a.distanceTo(b) : 0
  }
  return extreme(
    other.vertices().boundarys.map((corner) => distanceToFacePlane(corner, plane)),
    mode,
  )
}

export type RelativeDistanceOption = 'Closest' | 'Furthest'

export interface FacePair {
  distance: number
  face1: TFace
  face2: TFace
}

/** For each flat face the one that lies nearest to it, or farthest from it. */
export function _getClosestOrFurthestFacesInfo(
  faces: readonly TFace[],
  option: RelativeDistanceOption,
  byCenters = false,
  parallelOnly = false,
  perpendicularTolerance?: number,
): FacePair[] {
  const pairs: FacePair[] = []
  const counts = (c: TFace, d: TFace) =>
    c !== d &&
    isPlane(c) &&
    isPlane(d) &&
    !(perpendicularTolerance !== undefined && isPerpendicularPlanes(c, d, perpendicularTolerance)) &&
    (!parallelOnly || isParallelPlane(c, d))
  for (const face1 of faces) {
    let best: FacePair | undefined
    for (const face2 of faces) {
      if (!counts(face1, face2)) continue
      const distance = byCenters
        ? getFaceCenter(face1).distanceTo(getFaceCenter(face2))
        : _getFacesDistance(face2, face1, 'max', face2.direction())
      const isBetter = !best || (option === 'Closest' ? distance < best.distance : distance > best.distance)
      if (isBetter) best = { distance, face1, face2 }
    }
    const found = best
    if (!found) continue
    const isKnown = pairs.some(
      ({ face1: a, face2: b, distance }) =>
        a === found.face2 && b === found.face1 && Math.abs(distance - found.distance) <= TOLERANCE,
    )
    if (!isKnown) pairs.push(found)
  }
  return pairs
}

/** The same over several groups of faces, each by itself; the pairs that lie farthest apart come first. */
export const getClosestOrFurthestFacesInfo = (
  groups: readonly (readonly TFace[])[],
  option: RelativeDistanceOption,
  byCenters = false,
  perpendicularTolerance?: number,
): FacePair[] =>
  groups
    .flatMap((group) => _getClosestOrFurthestFacesInfo(group, option, byCenters, false, perpendicularTolerance))
    .toSorted((a, b) => b.distance - a.distance)
