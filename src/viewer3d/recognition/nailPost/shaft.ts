/*
 * Measures the round shaft of a post, its notches and the step under the head. The widest round
 * faces are found first and then serve as the walls from which notches are searched. Lengths along
 * the axis all come down to projecting boundary points on a direction.
 */
import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import { ConicalSurface, CylindricalSurface } from '../../brep/model/surfaces.ts'
import { isEqual } from '../../brep/space/tolerance.ts'
import { isVectorParall, isVectorVertical } from '../../brep/space/vectors.ts'
import { facesAcross, neighboursOf, outerEdges } from '../shared/edges.ts'
import { isPlane } from '../shared/faces.ts'
import type { MountingFaces } from './mounting.ts'

/**
 * Surfaces other than cylinders and cones give 0 and so can never be the largest.
 */
const radiusOf = (face: TFace): number => {
  const surface = face.surface()
  return surface instanceof CylindricalSurface || surface instanceof ConicalSurface ? surface.radius() : 0
}

/**
 * The diameter considers every round face, the list only those with an area above 2, so the list
 * may be empty although the diameter isn't 0.
 */
export function getCylinderOrConicalSurfaceWithMaxRadius(faces: readonly TFace[]) {
  const largest = Math.max(0, ...faces.map(radiusOf))
  return {
    maxRadiusFaces: largest ? faces.filter((face) => isEqual(radiusOf(face), largest) && face.area() > 2) : [],
    maxDiameter: 2 * largest,
  }
}

/** Notches run along the shaft and part its round wall; the flat faces of each hang together. */
export function getNotchNum(walls: readonly TFace[], axis: Vector3): number {
  const isInNotch = (face: TFace) => isPlane(face) && isVectorVertical(face.direction(), axis)
  // The same notch usually turns up several times here, once for each of its flanks that borders a
  // wall.
  const sides = walls.flatMap((wall) =>
    outerEdges(wall)
      .filter((edge) => edge.get3DEdge()?.type === 'line' && isVectorParall(edge.direction(), axis))
      .flatMap((edge) => facesAcross(edge, wall))
      .filter(isInNotch),
  )
  const seen = new Set<TFace>()
  let count = 0
  for (const side of sides) {
    // A notch with two flanks and a floor counts once: starting from the first flank, the loop
    // below marks the floor and the other flank, which is then skipped here.
    if (seen.has(side)) continue
    count++
    seen.add(side)
    // What is added on the way is visited too.
    const notch = [side]
    for (const face of notch) {
      for (const next of neighboursOf(face)) {
        // Only flat faces along the axis are followed. Passing over a round wall or an end face
        // would join separate notches into one.
        if (seen.has(next) || !isInNotch(next)) continue
        seen.add(next)
        notch.push(next)
      }
    }
  }
  return count
}

/** How thick the step is on which the head stands. */
export function getStepThickness(mountingFaces: MountingFaces, axis: Vector3): number {
  // The head itself may end in another such face.
  const [floor] = mountingFaces
    .flatMap((face) => neighboursOf(face))
    .filter((face) => isPlane(face) && face.direction().dot(axis) > 0.999)
    .sort((a, b) => a.location().dot(axis) - b.location().dot(axis))
  // A flat neighbour must stand upright along the axis, so leaning ones are passed over; a curved
  // one is accepted as it is.
  const wall = floor && neighboursOf(floor).find((face) => !isPlane(face) || isVectorVertical(face.direction(), axis))
  return wall ? extentAlong(wall.getBoundaryPoints(), axis) : 0
}

/**
 * The direction should have unit length, or the result is scaled by it.
 */
export function extentAlong(points: readonly Vector3[], direction: Vector3): number {
  let [min, max] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY]
  for (const point of points) {
    const reach = point.dot(direction)
    min = Math.min(min, reach)
    max = Math.max(max, reach)
  }
  // Without points the difference is minus infinity, which becomes 0 here.
  return Math.max(0, max - min)
}
