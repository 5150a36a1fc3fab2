import type { TFace } from '../../brep/model/face.ts'
import type { EdgeInfo } from '../../brep/model/mergedEdges.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import { isEqual } from '../../brep/space/tolerance.ts'
import { outerEdges } from '../shared/edges.ts'
import { isPerpendicularPlanes, isPlane } from '../shared/faces.ts'
import { findAdjacentFaceAlongEdge, findClosestEdgeByLengthInFace } from '../shared/walks.ts'

export interface Step {
  paramFace: TFace
  /** The edge across which a walk goes on. */
  paramEdge: TEdge
}

export const MOST_STEPS = 10

/** The longest first; equal ones keep their order, whatever the rounding of a turned part. */
export const sortEdgeByLength = (edges: readonly TEdge[]): TEdge[] =>
  edges.toSorted((a, b) => (isEqual(a.length(), b.length()) ? 0 : b.length() - a.length()))

/** Whether two faces may mirror each other: they are equally large. */
export const isSymmetryFaces = (a: TFace, b: TFace, tolerance = 0.01): boolean =>
  Math.abs(a.area() - b.area()) <= tolerance * a.area()

/** The face across an edge, also when it is a rounding. */
export function stepOver(face: TFace, edge: TEdge, extended = true): Step | undefined {
  const { nextFace, nextEdge } = findAdjacentFaceAlongEdge(face, edge, extended)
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
  const [longest] = sortEdgeByLength(outerEdges(face))
  const next = longest && findAdjacentFaceAlongEdge(face, longest).nextFace
  if (!next) return []
  const first = isPlane(next) ? next : findNextPlane(face, longest, 20)?.paramFace
  const opposite = findClosestEdgeByLengthInFace(face, longest, outerEdges(next))
  const second = opposite && findNextPlane(face, opposite, 20)?.paramFace
  return [first, second].filter((plane) => plane !== undefined)
}

/** An edge of a side, which may have been joined of several. */
export const edgeOfSide = (face: TFace, { id }: EdgeInfo) => face.store.ensure<TEdge>(id.split('-')[0])

const isRounding = (face: TFace) => ['linearExtrusionSurface', 'cylindricalSurface'].includes(face.surfaceType() ?? '')

/** Two walks that mirror each other, over roundings to the next faces that count. */
export function traverseFacesBySymmetryEdges(
  face1: TFace,
  face2: TFace,
  edge1: TEdge,
  edge2: TEdge,
  maxSteps = MOST_STEPS,
): { paramFace1: TFace; paramFace2: TFace } {
  let one: Step = { paramFace: face1, paramEdge: edge1 }
  let other: Step = { paramFace: face2, paramEdge: edge2 }
  for (let i = 0; i < maxSteps; i++) {
    const left = [one.paramFace, other.paramFace]
    one = stepOver(one.paramFace, one.paramEdge, false) ?? one
    other = stepOver(other.paramFace, other.paramEdge, false) ?? other
    const [a, b] = [one.paramFace, other.paramFace]
    if (isRounding(a) || isRounding(b) || a === face1 || b === face2) continue
    const haveSwapped = a === left[1] && b === left[0]
    if (a === b || haveSwapped || isSymmetryFaces(a, b) || isPlane(a) || isPlane(b)) break
  }
  return { paramFace1: one.paramFace, paramFace2: other.paramFace }
}
