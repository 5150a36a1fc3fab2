/*
 * Explores what surrounds a pair of faces on a head. One half walks from face to face over shared
 * edges, ordering the first steps by their closeness to the mounting faces, to find where two
 * walks meet or how far apart they get. The other half works without walking: it lays a plane
 * midway between two faces, keeps the flat faces that cross it, and picks the parallel pair
 * farthest apart.
 */
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import { TOLERANCE } from '../../brep/space/tolerance.ts'
import { between, midpoint } from '../../brep/space/vectors.ts'
import { groupSidesOfTwoFaces } from '../shared/contours.ts'
import { neighboursOf, outerEdges } from '../shared/edges.ts'
import {
  _getClosestOrFurthestFacesInfo,
  _getFacesDistance,
  type FacePair,
  getFaceCenter,
  isPlane,
} from '../shared/faces.ts'
import { getCommonFaceFromAdjacentFaces } from '../shared/walks.ts'
import { isInBottomPlane } from './checks.ts'
import type { MountingFaces } from './mounting.ts'
import { groupEdgeEndpoints } from './stepThickness.ts'
import { edgeOfSide, MOST_STEPS, sortEdgeByLength, type Step, stepOver } from './walks.ts'

/** The faces across the two longest edges of a face; that towards the nearer mounting face comes first. */
export function getSortableAdjacentFace(face: TFace, mountingFaces: MountingFaces, extended = true): Step[] {
  // An edge without a step is dropped, so fewer than two steps may come back and callers must
  // expect gaps.
  const steps = sortEdgeByLength(outerEdges(face))
    .slice(0, 2)
    .flatMap((edge) => stepOver(face, edge, extended) ?? [])
  const distance = (a: TFace, b: TFace) => getFaceCenter(a).distanceTo(getFaceCenter(b))
  const [first, second] = mountingFaces
  // The second mounting face wins only when it is clearly nearer; a tie goes to the first.
  const nearer = distance(second, face) < distance(first, face) - TOLERANCE ? second : first
  // Steps within TOLERANCE count as equal, and the stable sort then keeps the one over the longer
  // edge first.
  return steps.toSorted((a, b) => {
    const difference = distance(a.paramFace, nearer) - distance(b.paramFace, nearer)
    return Math.abs(difference) <= TOLERANCE ? 0 : difference
  })
}

/** Where the walks meet that leave two faces to either side. */
export function traversingBothSidesFaces(face1: TFace, face2: TFace, mountingFaces: MountingFaces) {
  // Both lists are sorted by the same rule, so equal indexes belong together. A missing step
  // leaves its plane undefined.
  const [one, other] = [face1, face2].map((face) => getSortableAdjacentFace(face, mountingFaces))
  const meet = (a?: Step, b?: Step) =>
    a && b && getCommonFaceFromAdjacentFaces(a.paramFace, b.paramFace, a.paramEdge, b.paramEdge)
  return { commonPlane1: meet(one[0], other[0]), commonPlane2: meet(one[1], other[1]) }
}

/** Where the walks meet that leave two faces over sides that belong together. */
export function findTwoCommonPlaneBetweenFaces(
  face1: TFace,
  face2: TFace,
  order: 'ascending' | 'descending',
  maxSteps = MOST_STEPS,
): TFace[] {
  return (groupSidesOfTwoFaces(face1, face2, order) ?? []).map(([a, b]) =>
    getCommonFaceFromAdjacentFaces(face1, face2, edgeOfSide(face1, a), edgeOfSide(face2, b), maxSteps),
  )
}

/**
 * The edges are those crossed to get from the previous pair into the outer faces. They stay unset
 * when the first pair is already the farthest.
 */
export interface OuterSurface {
  outerFace1?: TFace
  outerEdge1?: TEdge
  outerFace2?: TFace
  outerEdge2?: TEdge
}

/** Goes outwards from two faces in parallel, to those that lie farthest apart before a face is reached. */
export function getOuterSurface(
  face1: TFace,
  face2: TFace,
  stopFace: TFace | undefined,
  mountingFaces: MountingFaces,
): OuterSurface {
  const outer: OuterSurface = {}
  let farthest = 0
  // Faces of area 2 or less, or one face met twice, count as distance 0. The walk still passes
  // over small faces but never records them.
  const distanceOf = (a: TFace, b: TFace) => (a !== b && a.area() > 2 && b.area() > 2 ? _getFacesDistance(a, b) : 0)
  let [one, other]: (Step | undefined)[] = [face1, face2].map(
    (face) => getSortableAdjacentFace(face, mountingFaces, false)[0],
  )
  // Ends when a walk finds no further step, when both stand on the same face, or after MOST_STEPS
  // rounds, which guards against circling.
  for (let i = 0; i < MOST_STEPS && one && other && one.paramFace !== other.paramFace; i++) {
    const [a, b]: [Step, Step] = [one, other]
    const distance = distanceOf(a.paramFace, b.paramFace)
    // Strictly greater, so of equal distances the first pair stays: with 10, 12, 12 the second
    // pair is kept.
    if (distance > farthest) {
      farthest = distance
      Object.assign(outer, { outerFace1: a.paramFace, outerFace2: b.paramFace })
    }
    // Tested after the pair has been recorded, so faces that border the stop face still count.
    // Leaving over one shared edge would merely make the two walks swap faces.
    const isAtEnd = stopFace && [a, b].some(({ paramFace }) => neighboursOf(paramFace).includes(stopFace))
    if (isAtEnd || a.paramEdge === b.paramEdge) break
    one = stepOver(a.paramFace, a.paramEdge, false)
    other = stepOver(b.paramFace, b.paramEdge, false)
    // Looks one round ahead: these edges lead into a wider pair, whose faces the next round
    // records.
    if (one && other && distanceOf(one.paramFace, other.paramFace) > farthest) {
      Object.assign(outer, { outerEdge1: a.paramEdge, outerEdge2: b.paramEdge })
    }
  }
  return outer
}

/**
 * If either is undefined, isInBottomPlane returns false and no face is left out on its account.
 */
export type BottomPair = readonly [TFace | undefined, TFace | undefined]

/** The flat faces that reach over the middle between two faces. */
export function findMiddleSurfaces(
  face1: TFace,
  face2: TFace,
  faces: readonly TFace[],
  bottomPair: BottomPair,
  excluded: readonly TFace[] = [],
): TFace[] {
  const [sides] = groupSidesOfTwoFaces(face1, face2, 'descending') ?? []
  if (!sides) return []
  const [a, b] = sides.map(({ startEnd }) => startEnd)
  // Midpoint of two facing ends, a point on the middle plane. For sides running along x -15 and x
  // 15 the plane is x = 0.
  const middle = midpoint(...groupEdgeEndpoints(a, b)[0])
  const normal = between(midpoint(a.start, a.end), midpoint(b.start, b.end))
  // An edge is cut when its ends lie strictly on opposite sides of the plane. Only the sign
  // matters, so the normal needs no unit length; an edge that merely touches the plane gives 0 and
  // doesn't count.
  const isCut = (edge: TEdge) => {
    const ends = edge.startEnd()
    return !!ends && between(middle, ends.start).dot(normal) * between(middle, ends.end).dot(normal) < 0
  }
  return faces.filter(
    (face) =>
      ![face1, face2, ...excluded].includes(face) &&
      isPlane(face) &&
      !isInBottomPlane(face, ...bottomPair) &&
      face.getSubEdges().some(isCut),
  )
}

/** Of the faces over the middle the two parallel ones that lie farthest apart. */
export function getOuterShapeInfo(
  [face1, face2]: readonly [TFace, TFace],
  faces: readonly TFace[],
  bottomPair: BottomPair,
  excluded: readonly TFace[] = [],
): FacePair | undefined {
  const middle = findMiddleSurfaces(face1, face2, faces, bottomPair, excluded)
  const pairs = _getClosestOrFurthestFacesInfo(middle, 'Furthest', false, true)
  // Undefined when no two faces over the middle form a pair.
  return pairs.toSorted((a, b) => b.distance - a.distance)[0]
}
