import type { TFace } from '../../brep/model/face.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import { outerEdges } from '../shared/edges.ts'
import { isPerpendicularPlanes, isPlane } from '../shared/faces.ts'
import { findAdjacentFaceAlongEdge, findClosestEdgeByLengthInFace } from '../shared/walks.ts'

export interface Step {
  paramFace: TFace
  /** The edge across which a walk goes on. */
  paramEdge: TEdge
}

const MOST_STEPS = 10

/** The face across an edge, also when it is a rounding. */
export function stepOver(face: TFace, edge: TEdge): Step | undefined {
  const { nextFace, nextEdge } = findAdjacentFaceAlongEdge(face, edge, true)
  return nextFace && nextEdge ? { paramFace: nextFace, paramEdge: nextEdge } : undefined
}

/** The first flat face across an edge that is larger than an area; after many steps whatever is reached. */
export function findNextPlane(face: TFace, edge: TEdge, minArea = Number.NEGATIVE_INFINITY): Step | undefined {
  let step = stepOver(face, edge)
  for (let i = 0; step && i < MOST_STEPS; i++) {
    if (isPlane(step.paramFace) && step.paramFace.area() > minArea) break
    step = stepOver(step.paramFace, step.paramEdge)
  }
  return step
}

export function findPerpendicularPlane(face: TFace, edge: TEdge): Step | undefined {
  let step = findNextPlane(face, edge)
  for (let i = 0; step && i <= MOST_STEPS && !isPerpendicularPlanes(step.paramFace, face); i++) {
    step = findNextPlane(step.paramFace, step.paramEdge) ?? step
  }
  return step
}

/** The flat faces on both long sides of a face. */
export function findPlanesOfTwoSides(face: TFace): TFace[] {
  const [longest] = outerEdges(face).toSorted((a, b) => b.length() - a.length())
  const next = longest && findAdjacentFaceAlongEdge(face, longest).nextFace
  if (!next) return []
  const first = isPlane(next) ? next : findNextPlane(face, longest, 20)?.paramFace
  const opposite = findClosestEdgeByLengthInFace(face, longest, outerEdges(next))
  const second = opposite && findNextPlane(face, opposite, 20)?.paramFace
  return [first, second].filter((plane) => plane !== undefined)
}
