import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { getPointToLineDistance } from '../../brep/space/lines.ts'
import { getPointToPlaneDistance, getPointToPlaneFootPoint } from '../../brep/space/planes.ts'
import type { Vector3 } from 'three'
import { calContour } from '../shared/contours.ts'
import { outerEdges } from '../shared/edges.ts'
import { getClosestOrFurthestFacesInfo, isPlane } from '../shared/faces.ts'
import { findPerpendicularPlane, stepOver } from './walks.ts'

export interface JawInfo {
  /** Its width between the two shorter sides of the hexagon. */
  dataJ: number
  /** In whole degrees. */
  dataA: number
  /** By how much the post grows below the jaw. */
  dataK: number
}

const isLine = (edge: TEdge) => edge.get3DEdge()?.type === 'line'

/** The flat faces that look along a direction or against it. */
export const getParallelFaces = (solid: TSolid, direction: Vector3, minArea = 0): TFace[] =>
  solid
    .getFaces()
    .filter((face) => isPlane(face) && face.area() >= minArea && Math.abs(face.direction().dot(direction)) > 0.999)

/** Of these the two that lie farthest apart. */
export function getFurthestParallelFaces(solid: TSolid, direction: Vector3, minArea = 0) {
  const [pair] = getClosestOrFurthestFacesInfo([getParallelFaces(solid, direction, minArea)], 'Furthest')
  if (!pair) return undefined
  const { face1, face2 } = pair
  const [furthestFaceWithMaxArea, furthestFaceWithMinArea] =
    face2.area() > face1.area() ? [face2, face1] : [face1, face2]
  return { furthestFaceWithMaxArea, furthestFaceWithMinArea }
}

/** The face in which the head ends: of all that look along the post the one farthest up. */
export function findHexagon(solid: TSolid, direction: Vector3): TFace | undefined {
  const reach = (face: TFace) => face.location().dot(direction)
  return getParallelFaces(solid, direction, 4)
    .filter((face) => face.direction().dot(direction) > 0)
    .sort((a, b) => reach(b) - reach(a))[0]
}

export function findShorterSideInHexagon(face: TFace): { shorterEdge: TEdge; midPoint: Vector3 } | undefined {
  const [shorterEdge] = outerEdges(face)
    .filter(isLine)
    .sort((a, b) => a.length() - b.length())
  const midPoint = shorterEdge?.middle()
  return midPoint && { shorterEdge, midPoint }
}

/** The side that a probe meets which leaves the shorter side at right angles. */
export function findOppositeSideInHexagon(face: TFace) {
  const shorter = findShorterSideInHexagon(face)
  const ends = shorter?.shorterEdge.startEnd()
  if (!shorter || !ends) return undefined
  const contour = outerEdges(face).filter(isLine)
  const across = face.direction().cross(ends.start.clone().sub(ends.end)).multiplyScalar(100)
  for (const way of [across, across.clone().negate()]) {
    const { interEdgeArr } = calContour(shorter.midPoint, shorter.midPoint.clone().add(way), contour)
    const longerEdge = interEdgeArr.find((edge) => edge !== shorter.shorterEdge)
    if (longerEdge) return { ...shorter, longerEdge, contour }
  }
  return undefined
}

export function getMaxCircumscribedDimensionOfMountingJaw(hexagon: TFace, edge1: TEdge, edge2: TEdge): number {
  const [one, other] = [edge1.startEnd(), edge2.startEnd()]
  if (!one || !other) return 0
  const onHexagon = (point: Vector3) => getPointToPlaneFootPoint(point, hexagon.location(), hexagon.direction())
  return getPointToLineDistance(onHexagon(one.start), onHexagon(other.start), onHexagon(other.end))
}

/** Measures the jaw in which the head of a clamp ends; all are 0 when there is none. */
export function getMountingJawInfo(solid: TSolid, direction: Vector3): JawInfo {
  const none = { dataJ: 0, dataA: 0, dataK: 0 }
  const hexagon = findHexagon(solid, direction)
  const sides = hexagon && findOppositeSideInHexagon(hexagon)
  // A head with four sides has no jaw.
  if (!sides || sides.contour.length < 6) return none
  const planeL = findPerpendicularPlane(hexagon, sides.longerEdge)
  const planeS = findPerpendicularPlane(hexagon, sides.shorterEdge)
  if (!planeL || !planeS) return none
  const next = stepOver(planeS.paramFace, planeS.paramEdge)
  const angle = next ? next.paramFace.direction().angleTo(planeL.paramFace.direction()) : Math.PI
  const start = next?.paramEdge.startEnd()?.start
  return {
    dataJ: getMaxCircumscribedDimensionOfMountingJaw(hexagon, planeS.paramEdge, planeL.paramEdge),
    dataA: Math.round((Math.max(angle, Math.PI - angle) * 180) / Math.PI),
    dataK: start ? getPointToPlaneDistance(start, planeS.paramFace.direction(), planeS.paramFace.location()) : 0,
  }
}
