import type { Vector3 } from 'three'
import { Circle3d } from '../../brep/model/curves.ts'
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import { between } from '../../brep/space/vectors.ts'
import { outlinePoints } from './faces.ts'

const TURN = 2 * Math.PI

/** The points of a round edge that lie farthest along a direction, to either side. */
function outermostOfCircle(edge: TEdge, direction: Vector3): Vector3[] {
  const { curve3d, min = 0, max = TURN } = edge.get3DEdge() ?? {}
  const circle = curve3d?.getBasicCurve()
  if (!(circle instanceof Circle3d) || Math.abs(direction.dot(circle.vDir() as Vector3)) > 1e-6) return []
  return [1, -1].flatMap((sense) => {
    const point = circle.center().addScaledVector(direction, sense * circle.radius())
    const behind = (((circle.parameterOf(point) - min) % TURN) + TURN) % TURN
    return behind <= max - min + 1e-9 ? point : []
  })
}

/** The points along the outlines of a face; a round one has those that lie farthest along a direction too. */
export function pointsAlong(face: TFace, direction: Vector3): Vector3[] {
  const isRound = face.surfaceType() === 'cylindricalSurface'
  const round = isRound ? face.getEdge().boundarys.flatMap((edge) => outermostOfCircle(edge, direction)) : []
  return [...outlinePoints(face), ...round]
}

/** How far two faces are apart along a direction: between points that lie across from each other, if there are any. */
export function getTwoPlaneDistance(faces: readonly TFace[], direction: Vector3, tolerance = 1e-5): number {
  const [first, second] = faces
  if (!second) return 0
  const others = pointsAlong(second, direction)
  let aligned = 0
  let farthest = 0
  for (const point of pointsAlong(first, direction)) {
    let best: { aside: number; length: number } | undefined
    for (const other of others) {
      const offset = between(point, other)
      const length = offset.length()
      farthest = Math.max(farthest, Math.abs(offset.dot(direction)))
      const aside = offset.cross(direction).length()
      if (length > 0 && aside <= tolerance * length && (!best || aside < best.aside)) best = { aside, length }
    }
    if (best) aligned = Math.max(aligned, best.length)
  }
  return aligned || farthest
}
