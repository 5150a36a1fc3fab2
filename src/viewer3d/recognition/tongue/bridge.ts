/*
 * Measures a tongue whose base spans between two ends, together with how the tab sits on it. The
 * ends come first: the parallel faces of nearly equal area that lie farthest apart give the
 * length, and from them follow the upper and lower base face, the width and a vector across the
 * base. Height and angle of the tab are then taken against that result, so the order of the base
 * faces matters to the later steps. Without a pair of ends the measures fall to 0 and the front
 * view is left out.
 */
import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { footOnLine } from '../../brep/space/lines.ts'
import { getPointToPlaneFootPoint } from '../../brep/space/planes.ts'
import { between, type Coords, isVectorParall } from '../../brep/space/vectors.ts'
import { findNextVerticalPlane, findNormalVector, findParallelEdge, outerEdges } from '../shared/edges.ts'
import {
  centerOf,
  checkBaseToHoleDir,
  edgeNormal,
  findFirstPlane,
  findSideEdges,
  lengthBetween,
  roundWidth,
  totalArea,
  viewAxis,
  type ViewAxis,
} from './base.ts'
import { type InsertTab, pointToFaceDistance } from './insertTab.ts'

export interface BridgeBase {
  /** The one towards the tab comes first. */
  baseFaces: TFace[]
  I_baseWidth: number
  H_baseLong: number
  isRound: boolean
  /** Lies in the base, across its length. */
  baseCenterVector?: Vector3
}

export interface BridgeMeasures {
  D: number
  E: number
  H: number
  I: number
  frontViewAxis?: ViewAxis
}

/** The upper and the lower face of the base between two of its ends. */
export function findBridgeTongueBaseFaces(
  [first, second]: readonly [TFace, TFace],
  holeCenter: Coords,
  isRound: boolean,
): { baseFaces: TFace[]; baseCenterVector: Vector3 } {
  const edges = outerEdges(first)
  const longest = edges.toSorted((a, b) => b.length() - a.length())[0]
  const { parallelEdge } = findParallelEdge(longest, edges)
  // The two finders take edge and face in opposite order, so one of them is wrapped to match the
  // other.
  const across = isRound ? findFirstPlane : (edge: TEdge, face: TFace) => findNextVerticalPlane(face, edge)
  // Round ends are bounded by arcs above and below.
  const rims = isRound ? edges.filter((edge) => edge.get3DEdge()?.type !== 'line') : [longest, parallelEdge]
  // One face may border several rims, and the set lists it once. A rim without such a neighbour
  // drops out, so there can be fewer than two faces.
  const baseFaces = [...new Set(rims.flatMap((edge) => (edge && across(edge, first)) || []))]
  const up = checkBaseToHoleDir(baseFaces, holeCenter)
  // The larger projection on the direction towards the hole goes first. Callers rely on index 0
  // being the face on the side of the tab; without a direction the order stays as found.
  baseFaces.sort((a, b) => (up ? centerOf(b).dot(up) - centerOf(a).dot(up) : 0))
  const along = between(centerOf(first), centerOf(second)).normalize()
  return { baseFaces, baseCenterVector: up ? up.clone().cross(along).normalize() : along }
}

/**
 * Takes the width between the first two planes next to the side edges of the first end. Round ends
 * give 0 here, because getBaseInfo already has their width from the rounding; fewer than two
 * planes give 0 as well.
 */
export function getBridgeTongueBaseWidth(pair: readonly [TFace, TFace], holeCenter: Coords, isRound: boolean) {
  const found = findBridgeTongueBaseFaces(pair, holeCenter, isRound)
  if (isRound) return { ...found, baseWidth: 0 }
  const planes = findSideEdges(pair[0]).flatMap((edge) => findNextVerticalPlane(pair[0], edge) ?? [])
  if (planes.length < 2) return { ...found, baseWidth: 0 }
  const [first, second] = planes
  const longest = outerEdges(first).toSorted((a, b) => b.length() - a.length())[0]
  const [base] = found.baseFaces
  const baseCenterVector = base ? edgeNormal(base, longest) : found.baseCenterVector
  if (isVectorParall(findNormalVector(first), findNormalVector(second))) {
    return { ...found, baseCenterVector, baseWidth: pointToFaceDistance(centerOf(first), second) }
  }
  // Planes at an angle have no single distance, so the widest gap between an edge of one and its
  // parallel in the other counts.
  const widths = outerEdges(first).map((edge) => findParallelEdge(edge, outerEdges(second)).distance)
  return { ...found, baseCenterVector, baseWidth: Math.max(0, ...widths) }
}

export function getBaseInfo(solid: TSolid, holeCenter: Coords): BridgeBase {
  const faces = solid.getFaces().filter((face) => findNormalVector(face).lengthSq())
  let best: { pair: [TFace, TFace]; length: number; width: number } | undefined
  for (const [i, face] of faces.entries()) {
    // Undefined rules a face out as an end, 0 stands for a straight end, and a positive number is
    // the width of a round one.
    const width = roundWidth(face)
    if (width === undefined) continue
    for (const other of faces.slice(i + 1)) {
      if (Math.abs(totalArea(face) - totalArea(other)) > 0.2) continue
      if (!isVectorParall(findNormalVector(face), findNormalVector(other))) continue
      if (width && other.surfaceType() !== face.surfaceType()) continue
      const length = lengthBetween(face, other, width)
      // The margin lets the earlier pair win a tie, so rounding noise can't choose between equally
      // long ones.
      if (!best || length > best.length + 1e-6) best = { pair: [face, other], length, width }
    }
  }
  if (!best) return { baseFaces: [], I_baseWidth: 0, H_baseLong: 0, isRound: false }
  const isRound = best.width > 0
  const { baseWidth, ...found } = getBridgeTongueBaseWidth(best.pair, holeCenter, isRound)
  return { ...found, I_baseWidth: isRound ? best.width : baseWidth, H_baseLong: best.length, isRound }
}

export function getViewAxis(tab: InsertTab, baseFace: TFace, baseCenterVector: Vector3): ViewAxis {
  const { holeCenter, insertTerminalEdge } = tab
  const x = baseCenterVector.clone()
  const ends = insertTerminalEdge?.startEnd()
  // The vector across the base has no preferred sense; it is turned to point from the hole towards
  // the end of the tab.
  if (ends && between(holeCenter, footOnLine(holeCenter, ends.start, ends.end)).dot(x) < 0) x.negate()
  const foot = getPointToPlaneFootPoint(holeCenter, centerOf(baseFace), findNormalVector(baseFace))
  const y = between(foot, holeCenter).normalize()
  return viewAxis({ x, y, z: x.clone().cross(y) })
}

/** By how many degrees the base is turned against the tab. */
export function getEAngle(widthEdge: TEdge, baseCenterVector: Vector3): number {
  const angle = (widthEdge.direction().angleTo(baseCenterVector) * 180) / Math.PI
  // An edge may run either way, so 150 and 30 degrees mean the same tilt. Folding keeps the result
  // between 0 and 90.
  return Math.min(angle, 180 - angle)
}

/** How high above the base the tab leaves the bridge. */
export function getDHeight(solid: TSolid, tab: InsertTab, [base]: readonly TFace[]): number {
  if (!base) return 0
  const heights = tab.insertingSurfaceIds.map((id) =>
    pointToFaceDistance(centerOf(solid.store.ensure<TFace>(id)), base),
  )
  return heights.length ? Math.min(...heights) : 0
}

export function recognitionBridgeTongue(solid: TSolid, tab: InsertTab): BridgeMeasures {
  const { baseFaces, baseCenterVector, H_baseLong, I_baseWidth } = getBaseInfo(solid, tab.holeCenter)
  const [widthEdge] = tab.insertingSurfaceWidthEdge
  return {
    D: getDHeight(solid, tab, baseFaces),
    E: widthEdge && baseCenterVector ? getEAngle(widthEdge, baseCenterVector) : 0,
    H: H_baseLong,
    I: I_baseWidth,
    frontViewAxis: baseFaces[0] && baseCenterVector && getViewAxis(tab, baseFaces[0], baseCenterVector),
  }
}
