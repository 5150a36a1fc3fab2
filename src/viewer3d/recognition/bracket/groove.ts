/*
 * Measures the U-shaped groove of a part and a few lengths that go with it, in the axes of a
 * LocalCS: x along the groove, y towards its opening, z across it. The main path starts in
 * getUShapeSize, which puts a middle point over the top faces, describes the U at the side faces,
 * finds the bottom edge there, and then walks over neighbouring faces to gather the bottom faces
 * and the arms, from which A and B are taken. The bottom faces must be known before the arms are
 * followed, because that walk may not cross them. Several steps that find nothing log it and go on
 * with 0 or a shorter result.
 */
import { Vector3 } from 'three'
import { getTFaceNormal } from '../../brep/model/directions.ts'
import type { TFace } from '../../brep/model/face.ts'
import { type EdgeInfo, merageCollinearEdge } from '../../brep/model/mergedEdges.ts'
import type { TEdge, TSolid, TVertex } from '../../brep/model/shapes.ts'
import type { DataStore } from '../../brep/model/store.ts'
import { getPointToPlaneDistance, getPointToPlaneFootPoint } from '../../brep/space/planes.ts'
import {
  between,
  buildVector3,
  type Coords,
  isPointCoin,
  isVectorParall,
  isVectorVertical,
  meanPoint,
} from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { facesAcross, neighboursOf, outerEdges } from '../shared/edges.ts'
import { getFaceCenter, outlinePoints } from '../shared/faces.ts'
import { getTwoPlaneDistance } from '../shared/twoPlanes.ts'
import type { BoundaryInfo } from './bounds.ts'
import { merageFacesBoundary } from './outline.ts'

interface TopPlane {
  /** Above the middle of the groove. */
  center: Vector3
  ids: string[]
}

/** One end of the groove, where the part looks like a U. */
export interface UFaceInfo {
  store: DataStore
  ids: string[]
  /** Along the groove, and so the normal of the face. */
  vDir: Vector3
  loc: Vector3
  topPlaneCenterProject: Vector3
  /** Runs through the middle of the groove towards its opening. */
  centerPartingLine: { loc: Vector3; vDir: Vector3 }
  /**
   * The search for the arms steps from the bottom edge to its neighbours in this list, so the
   * order has to follow the outline.
   */
  meragedBoundarys: EdgeInfo[]
}

interface USide {
  uFaceInfo: UFaceInfo
  uShapeEdges: EdgeInfo[]
  uShapeFaces: string[]
}

export interface UShape {
  /**
   * Narrowest distance between the arms away from the bottom of the groove; 0 when it can't be
   * measured.
   */
  A: number
  /**
   * The same distance, taken where the arms stand on the bottom.
   */
  B: number
  uShapeInfo: { bottom: { bottomFaces: string[]; bottomEdge: EdgeInfo }[]; side: USide[] }
}

const unique = <T>(items: Iterable<T>): T[] => [...new Set(items)]
/**
 * Separate merges give separate objects for the same edge, so duplicates are told by id; the later
 * object stays, at the place of the first.
 */
const uniqueEdges = (edges: readonly EdgeInfo[]) => [...new Map(edges.map((edge) => [edge.id, edge])).values()]

/** The middle of the top lies between the arms, also when one of them is much thicker. */
export function getTopPlane(topFaces: readonly TFace[], { z }: LocalCS): TopPlane {
  const center = meanPoint(topFaces.map(getFaceCenter)) ?? new Vector3()
  const spans = topFaces
    .map((face) => outlinePoints(face).map((point) => point.dot(z)))
    .filter((heights) => heights.length)
    .map((heights) => [Math.min(...heights), Math.max(...heights)])
    .toSorted((a, b) => a[0] - b[0])
  let reached = spans[0]?.[1]
  // The spans are sorted by their start, so the first that begins beyond all that was reached
  // marks the gap. Spans 0 to 10 and 30 to 32 move the center to (10 + 30) / 2 = 20 along z, where
  // the mean of their middles would be 18. Without a gap the mean stays.
  for (const [start, end] of spans.slice(1)) {
    if (start > reached) {
      center.addScaledVector(z, (reached + start) / 2 - center.dot(z))
      break
    }
    // A span can lie within an earlier one, so a smaller end must not pull the mark back and feign
    // a gap.
    reached = Math.max(reached, end)
  }
  return { center, ids: topFaces.map(({ id }) => id) }
}

/** A face that was joined of others stands for the largest of them. */
const largestPart = (face: TFace): TFace =>
  face
    .getMergedOccIds()
    .flatMap((id) => face.store.getModelByOccId<TFace>(id) ?? [])
    .toSorted((a, b) => b.area() - a.area())[0] ?? face

/** The faces that form the U at one end: the side face, and those that lie beside it in its plane. */
export function getFullUFaceIds(sideFace: TFace, topPlane: TopPlane, { x, y }: LocalCS): string[] {
  const { store } = sideFace
  // Collects what lies across the outermost edges of the tops in both directions of x. The top
  // faces themselves are taken out again below, so that a neighbour isn't counted as both.
  const outer = new Set(
    topPlane.ids.flatMap((id) => {
      const top = largestPart(store.ensure<TFace>(id))
      const ends = [x, x.clone().negate()].flatMap((direction) => top.getOutermostEdgeOnVDir(direction) ?? [])
      return ends.flatMap((edge) => facesAcross(edge, top).map((face) => face.id))
    }),
  )
  for (const id of topPlane.ids) outer.delete(id)
  if (!store.adjoin.getAdjoinFaces(sideFace)) {
    console.error(`面 ${sideFace.id} 的邻接消息有误`)
    return [sideFace.id]
  }
  const around = neighboursOf(sideFace, true)
  const tops = around.filter(({ id }) => topPlane.ids.includes(id)).length
  const outers = around.filter(({ id }) => outer.has(id)).length
  // A side face that touches two tops, or two of the outer faces and no top, counts as a whole U
  // by itself. In other cases the neighbours whose normal runs along x are added to it.
  if (tops === 2 || (outers === 2 && tops === 0)) return [sideFace.id]
  const beside = around.filter((face) => {
    const normal = face.getNormalByVertices()
    return isVectorParall(normal, x) && isVectorVertical(normal, y)
  })
  return [sideFace.id, ...beside.map(({ id }) => id)]
}

export function getUFaceInfo(topPlane: TopPlane, sideFace: TFace, localCS: LocalCS): UFaceInfo {
  const { store } = sideFace
  const ids = getFullUFaceIds(sideFace, topPlane, localCS)
  const loc = sideFace.location()
  // The foot point lies in the plane of the side face, so sides and depths at this end are
  // measured from a point on that plane.
  const topPlaneCenterProject = getPointToPlaneFootPoint(topPlane.center, loc, localCS.x)
  return {
    store,
    ids,
    vDir: localCS.x.clone(),
    loc,
    topPlaneCenterProject,
    centerPartingLine: { loc: topPlaneCenterProject, vDir: localCS.y.clone() },
    meragedBoundarys: merageFacesBoundary(store, ids),
  }
}

/** On which side of the parting line a point lies: 1, -1, or 0 when it is on it. */
function sideOf(point: Coords, { centerPartingLine: { loc, vDir }, vDir: normal }: UFaceInfo): number {
  // The cross product points across the groove, so the sign of the projection tells the arm. The
  // tolerance keeps rounding from putting a point on the line to one side.
  const aside = between(loc, point).dot(vDir.clone().cross(normal))
  return Math.abs(aside) < 1e-6 ? 0 : Math.sign(aside)
}

/**
 * A point on the parting line gives the product 0 and so shares a side with no point, not even
 * with itself.
 */
export const isSameSideOnUFace = (p1: Coords, p2: Coords, uFaceInfo: UFaceInfo) =>
  sideOf(p1, uFaceInfo) * sideOf(p2, uFaceInfo) > 0

const depthOf = (point: Coords, { topPlaneCenterProject, centerPartingLine }: UFaceInfo) =>
  getPointToPlaneDistance(point, centerPartingLine.vDir, topPlaneCenterProject)

/** The edge at the bottom of the groove. */
export function getUShapeBottomEdge(uFaceInfo: UFaceInfo): EdgeInfo | undefined {
  const { loc, vDir } = uFaceInfo.centerPartingLine
  // The ends must lie on strictly opposite sides; an edge that stops at the parting line drops
  // out. Sorting by offset puts the edge first whose middle is closest to that line.
  const candidates = uFaceInfo.meragedBoundarys
    .filter(
      (edge) =>
        sideOf(edge.startEnd.start, uFaceInfo) * sideOf(edge.startEnd.end, uFaceInfo) < 0 &&
        isVectorVertical(edge.vDir, vDir, 0.1),
    )
    .map((edge) => ({
      edge,
      depth: depthOf(edge.midPoint, uFaceInfo),
      offset: getPointToPlaneDistance(loc, edge.vDir, edge.midPoint),
    }))
    .toSorted((a, b) => a.offset - b.offset)
  const [first, second] = candidates
  // The underside of the part can cross the line just as centrally as the bottom of the groove.
  // When the offsets differ by at most 1, the edge with the smaller depth from the top wins:
  // offsets 0.2 and 0.9 with depths 40 and 35 give the second.
  const isDeeper = second && second.offset - first.offset <= 1 && second.depth < first.depth
  return (isDeeper ? second : first)?.edge
}

/** The edges of the two arms, up from the bottom of the groove. */
export function getUEdgeSideEdges(uFaceInfo: UFaceInfo, bottomEdge: EdgeInfo): EdgeInfo[] {
  const outline = uFaceInfo.meragedBoundarys
  // Found by identity, so bottomEdge must be an object out of this very outline, as
  // getUShapeBottomEdge returns it.
  const bottom = outline.indexOf(bottomEdge)
  const heightOf = (edge: EdgeInfo) => edge.midPoint.dot(uFaceInfo.centerPartingLine.vDir)
  const arms = [1, -1].map((step) => {
    const found: EdgeInfo[] = []
    let last = bottomEdge
    for (let i = 1; i < outline.length; i++) {
      // Adding i * outline.length keeps the index from going negative on the way back: with 8
      // edges, bottom 1, step -1 and i 3 it is (1 - 3 + 24) % 8 = 6.
      const next = outline[(bottom + step * i + i * outline.length) % outline.length]
      // The arm ends as soon as the outline no longer rises. Slanted or rounded edges on the way
      // aren't collected, but still move the height that the next edge has to exceed.
      if (heightOf(next) <= heightOf(last) + 1e-6) break
      if (isVectorVertical(next.vDir, bottomEdge.vDir, 0.1)) found.push(next)
      last = next
    }
    return found
  })
  if (arms.some((arm) => !arm.length)) console.error('u型面两侧边识别错误')
  return uniqueEdges(arms.flat())
}

/** Goes from an edge over the faces beside it to the edges that lie across, and on from those. */
export function getOppositeInfo(
  store: DataStore,
  visited: string[],
  edge: EdgeInfo,
): { edges: EdgeInfo[]; faces: string[] } {
  // The id of a merged edge is the ids of its parts joined by '-', and the adjacency is looked up
  // for each part.
  const joined = edge.id.split('-')
  const faces = unique(joined.flatMap((id) => store.adjoin.getEdge(id))).filter((id) => id && !visited.includes(id))
  // Has to be built before the new faces join visited; otherwise their own edges would count as
  // known and nothing could lie across.
  const known = new Set([
    ...joined,
    ...visited.flatMap((id) => outerEdges(store.ensure<TFace>(id)).map((boundary) => boundary.id)),
  ])
  // The list is shared by the whole recursion, so a face is entered once and the walk ends even
  // where faces close in a ring. Callers pass a copy, because it grows here.
  visited.push(...faces)
  const around = faces.flatMap((id) => outerEdges(store.ensure<TFace>(id))).filter(({ id }) => !known.has(id))
  // For unit vectors the limit allows an angle of about 2.5 degrees. An edge without a direction
  // would pass the cross product test with 0, hence the check of its length.
  const across = merageCollinearEdge(unique(around)).filter(
    ({ vDir }) => vDir.clone().cross(edge.vDir).lengthSq() < 2e-3 && vDir.lengthSq() > 0,
  )
  const further = across.map((next) => getOppositeInfo(store, visited, next))
  // Where nothing lies across, the walk has come to its end and the edge itself is the result.
  return {
    edges: across.length ? uniqueEdges([...across, ...further.flatMap((info) => info.edges)]) : [edge],
    faces: unique([...faces, ...further.flatMap((info) => info.faces)]),
  }
}

export function getBottomFaces(
  store: DataStore,
  excludeFaceIds: readonly string[],
  bottomEdge: EdgeInfo,
  { x, y }: LocalCS,
): string[] {
  const across = x.clone().cross(y)
  return getOppositeInfo(store, [...excludeFaceIds], bottomEdge).faces.filter((id) => {
    const face = store.ensure<TFace>(id)
    const normal = getTFaceNormal(face)
    if (!normal || !isVectorParall(normal, y)) return false
    // A face counts as bottom when it reaches to both sides of the middle of the bottom edge; one
    // that lies wholly on one side drops out.
    const asides = face.getBoundaryPoints().map((point) => between(bottomEdge.midPoint, point).dot(across))
    return asides.some((aside) => aside > 1e-6) && asides.some((aside) => aside < -1e-6)
  })
}

/** Sorts the vertices of the arms: those where they stand on the bottom of the groove, and the others. */
export function getBottomAndNotBottomVertices(edges: readonly EdgeInfo[], uFaceInfo: UFaceInfo) {
  const place = (id: string) => buildVector3(uFaceInfo.store.ensure<TVertex>(id).point())
  const depth = (id: string) => depthOf(place(id), uFaceInfo)
  const candidates = new Set(
    edges.flatMap(({ subShapes }) => {
      // The floor of 0 means that an edge with no vertex below the top center yields no candidate.
      // Of several equally deep vertices the first is taken.
      const deepest = Math.max(0, ...subShapes.map(depth))
      return subShapes.find((id) => deepest > 1e-6 && depth(id) >= deepest - 1e-6) ?? []
    }),
  )
  const bottom = new Set<string>()
  const others = new Set<string>()
  for (const id of edges.flatMap(({ subShapes }) => subShapes)) {
    if (!candidates.has(id)) {
      others.add(id)
      continue
    }
    // Arms share vertices, so one that was already ruled out must not come back through another
    // edge.
    let isBottom = !others.has(id)
    for (const known of bottom) {
      if (known === id || !isSameSideOnUFace(place(id), place(known), uFaceInfo)) continue
      const offset = between(place(known), place(id))
      // Only vertices on the same arm and in the same end plane compete. If they are also about
      // equally high, both may stay.
      if (!isVectorVertical(offset, uFaceInfo.vDir, 0.1)) continue
      if (isVectorVertical(offset, uFaceInfo.centerPartingLine.vDir, 0.05)) continue
      // With a known vertex at depth 30 and a new one at 42, the known one moves to the others;
      // the other way round the new one is refused. Deleting from a Set during its iteration is
      // well defined.
      if (depth(id) <= depth(known)) isBottom = false
      else {
        bottom.delete(known)
        others.add(known)
      }
    }
    if (isBottom) bottom.add(id)
    else others.add(id)
  }
  return { bottom, others }
}

export function getBottomAndNotBottomPoints({ uFaceInfo, uShapeEdges, uShapeFaces }: USide) {
  const { bottom, others } = getBottomAndNotBottomVertices(uShapeEdges, uFaceInfo)
  const { store } = uFaceInfo
  const bottomPoints = [...bottom].map((id) => buildVector3(store.ensure<TVertex>(id).point()))
  const otherPoints: Vector3[] = []
  for (const edge of uShapeFaces.flatMap((id) => merageCollinearEdge(outerEdges(store.ensure<TFace>(id))))) {
    const ids = edge.subShapes
    // Edges with a vertex that belongs to neither group lead away from the arms and would spoil
    // the widths.
    if (!ids.length || !ids.every((id) => bottom.has(id) || others.has(id))) continue
    const points = edge.type === 'line' ? [edge.startEnd.start, edge.startEnd.end] : edge.points
    if (ids.every((id) => bottom.has(id))) bottomPoints.push(...points)
    else otherPoints.push(...points)
  }
  return { bottomPoints, otherPoints }
}

/** The narrowest place between points on either side of the groove; 0 when there are none on one side. */
function narrowest(points: readonly Vector3[], uFaceInfo: UFaceInfo): number {
  const [first] = points
  if (!first) return 0
  // far holds whatever isn't on the side of the first point, including points on the parting line.
  // If the first point is on that line itself, near stays empty and the result is 0.
  const [near, far] = [true, false].map((same) =>
    points.filter((point) => isSameSideOnUFace(first, point, uFaceInfo) === same),
  )
  const distances = near.flatMap((point) => far.map((other) => point.distanceTo(other)))
  return distances.length ? distances.reduce((a, b) => Math.min(a, b)) : 0
}

export function getAAndB(side: readonly USide[]): { A: number; B: number } {
  if (side.length !== 2) {
    console.error('凹槽侧边数据有误')
    return { A: 0, B: 0 }
  }
  // One end serves as the reference for the sides and depths of both.
  const [{ uFaceInfo }] = side
  const { bottomPoints, otherPoints } = getBottomAndNotBottomPoints({
    uFaceInfo,
    uShapeEdges: uniqueEdges(side.flatMap(({ uShapeEdges }) => uShapeEdges)),
    uShapeFaces: unique(side.flatMap(({ uShapeFaces }) => uShapeFaces)),
  })
  return { A: narrowest(otherPoints, uFaceInfo), B: narrowest(bottomPoints, uFaceInfo) }
}

/** The arms of the U at one end, with all edges and faces that lead from them along the groove. */
export function getUShapeSideEdges(end: {
  uFaceInfo: UFaceInfo
  bottomEdge: EdgeInfo
  excludeFaceIds: readonly string[]
}): USide {
  const { uFaceInfo, bottomEdge, excludeFaceIds } = end
  const arms = getUEdgeSideEdges(uFaceInfo, bottomEdge)
  // Each arm starts with its own copy of the excluded faces, so the walk of one doesn't block the
  // other.
  const opposite = arms.map((arm) => getOppositeInfo(uFaceInfo.store, [...excludeFaceIds], arm))
  return {
    uFaceInfo,
    uShapeEdges: uniqueEdges([...arms, ...opposite.flatMap(({ edges }) => edges)]),
    uShapeFaces: unique([...uFaceInfo.ids, ...opposite.flatMap(({ faces }) => faces)]),
  }
}

/** The groove, as it is seen at both of its ends. */
export function getUShapeSize({ topFaces, sideFaces }: BoundaryInfo, localCS: LocalCS): UShape {
  const topPlane = getTopPlane(topFaces, localCS)
  const uFaces = sideFaces.map((face) => getUFaceInfo(topPlane, face, localCS))
  // Gathered from both ends before either is followed, so that a walk from one end stops at the
  // other.
  const excluded = unique([...sideFaces.map(({ id }) => id), ...topPlane.ids, ...uFaces.flatMap(({ ids }) => ids)])
  const uShapeInfo: UShape['uShapeInfo'] = { bottom: [], side: [] }
  for (const uFaceInfo of uFaces) {
    const { store } = uFaceInfo
    const bottomEdge = getUShapeBottomEdge(uFaceInfo)
    if (!bottomEdge) {
      console.error('没有找到u型底边')
      // The end is then missing from side as well, so getAAndB doesn't get its two ends and
      // returns 0 for A and B.
      continue
    }
    const bottomFaces = getBottomFaces(store, excluded, bottomEdge, localCS)
    uShapeInfo.bottom.push({ bottomFaces, bottomEdge })
    uShapeInfo.side.push(getUShapeSideEdges({ uFaceInfo, bottomEdge, excludeFaceIds: [...excluded, ...bottomFaces] }))
  }
  return { ...getAAndB(uShapeInfo.side), uShapeInfo }
}

/** The length of a part: between the faces where it ends along x. */
export function getC(solid: TSolid, { x }: LocalCS): number {
  // Very short edges are left out, so they can't decide where the part ends.
  const edges = solid.getEdges().filter((edge) => edge.length() >= 1)
  const facesAtEnd = (sense: number): TFace[] => {
    let end: { point: Vector3; reach: number } | undefined
    for (const point of edges.flatMap((edge) => edge.points())) {
      const reach = sense * point.dot(x)
      if (!end || reach > end.reach + 1e-6) end = { point, reach }
    }
    const place = end?.point
    if (!place) return []
    const through = edges.filter((edge) => edge.points().some((point) => isPointCoin(point, place)))
    // The shortest edge through the outermost point is used to pick the faces there; within the
    // tolerance the earlier edge stays.
    const shortest = through.reduce<TEdge | undefined>(
      (best, edge) => (best && best.length() <= edge.length() + 1e-6 ? best : edge),
      undefined,
    )
    return shortest ? facesAcross(shortest) : []
  }
  const lastFaces = facesAtEnd(1)
  const distances = facesAtEnd(-1).flatMap((first) =>
    lastFaces.filter((last) => last !== first).map((last) => getTwoPlaneDistance([first, last], x)),
  )
  return Math.max(0, ...distances)
}

export function getBracketVyNormalsByTFaces(faces: readonly TFace[], { y }: LocalCS): Vector3[] {
  const normals = faces.flatMap((face) => getTFaceNormal(face) ?? []).filter((normal) => isVectorParall(normal, y))
  return normals.length ? normals : [y]
}

const farthestPlane = (point: Coords, face: TFace, normals: readonly Vector3[]) =>
  Math.max(
    0,
    ...face
      .getBoundaryPoints()
      .flatMap((planePoint) => normals.map((normal) => getPointToPlaneDistance(point, normal, planePoint))),
  )

/** From a point to the bottom of the groove. */
export function getF(point: Coords, faces: readonly TFace[], localCS: LocalCS): number {
  // Also catches an empty list, for which Math.max below would give -Infinity.
  if (!faces.some((face) => face.getBoundaryPoints().length)) {
    console.error('F识别错误')
    return 0
  }
  return Math.max(...faces.map((face) => farthestPlane(point, face, getBracketVyNormalsByTFaces([face], localCS))))
}

/** From a point to the bottom of the part. */
export function getG(point: Coords, { bottomFace, topFaces }: BoundaryInfo, localCS: LocalCS): number {
  if (!bottomFace) return 0
  const isAlong = isVectorParall(getTFaceNormal(bottomFace) ?? new Vector3(), localCS.y)
  // If the bottom face doesn't lie square to y, the direction is taken from the top faces, and
  // from y itself when none of those fits.
  return farthestPlane(point, bottomFace, getBracketVyNormalsByTFaces(isAlong ? [bottomFace] : topFaces, localCS))
}
