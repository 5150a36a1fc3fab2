import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import { CylindricalSurface } from '../../brep/model/surfaces.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { footOnLine } from '../../brep/space/lines.ts'
import { getPointToPlaneDistance } from '../../brep/space/planes.ts'
import { between, buildVector3, type Coords, meanPoint, VectorUtil } from '../../brep/space/vectors.ts'
import {
  findNextVerticalPlane,
  findNormalVector,
  hasIntersectionPonit,
  isCollinear,
  isParallLine,
  outerEdges,
  pointToLineDistance,
} from '../shared/edges.ts'
import { getHoles, type Hole } from '../shared/holes.ts'

/** What the tab of a tongue measures, and where. */
export interface InsertTab {
  A: number
  B: number
  C: number
  F: number
  G: number
  holeCenter: Vector3
  /** Identifiers of the faces that the hole passes through. */
  insertingSurfaceIds: string[]
  farestLine?: TEdge
  /** Where the tab begins: one edge, or one on either side of a neck. */
  insertBottomLine: TEdge[]
  insertFrontFace?: TFace
  insertTerminalEdge?: TEdge
  /** The sides between which the width is measured. */
  insertingSurfaceWidthEdge: TEdge[]
}

export interface TabHole {
  holeFaceIds: string[]
  insertingSurfaceIds: string[]
}

/** From a point to the plane of a flat face, else to the nearest point along its outline. */
export function pointToFaceDistance(point: Coords, face: TFace): number {
  if (face.surface()?.isFlat()) return getPointToPlaneDistance(point, face.direction(), face.location())
  const distances = face.getBoundaryPoints().map((p) => p.distanceTo(point as Vector3))
  return distances.length ? Math.min(...distances) : 0
}

/** Looks for two faces with one hole each that lead into the same wall. */
export function findSameHoleFaces(
  faces: readonly TFace[],
  found = new Map<string, string>(),
): { insertingSurfaceIds: string[]; holeFaceId: string } {
  for (const face of faces) {
    const loops = face.store.adjoin.getAdjoinFaces(face) ?? []
    const inner = new Set(loops[1])
    if (loops.length === 2 && inner.size === 1) found.set(face.id, [...inner][0])
  }
  const entries = [...found]
  for (const [i, [first, wall]] of entries.entries()) {
    const second = entries.slice(i + 1).find(([, other]) => other === wall)
    if (second) return { insertingSurfaceIds: [first, second[0]], holeFaceId: wall }
  }
  return { insertingSurfaceIds: [], holeFaceId: '' }
}

export function recognitionTabThroughHole(solid: TSolid): TabHole {
  const facesAt = ({ baseFaces }: Hole) => baseFaces.map((id) => solid.store.ensure<TFace>(id))
  const holes = getHoles(solid).filter(
    (hole) =>
      hole.holeFaces.length === 1 &&
      hole.baseFaces.length === 2 &&
      facesAt(hole).every((face) => face.getEdge().holes.length === 1),
  )
  // Both sides of a tab run into the rest of the part; a base with a hole is free below.
  const hole = holes.find((other) => facesAt(other).every((face) => convergenceEdgesOf(face).length)) ?? holes[0]
  if (hole) return { insertingSurfaceIds: hole.baseFaces, holeFaceIds: hole.holeFaces.flat() }
  const { insertingSurfaceIds, holeFaceId } = findSameHoleFaces(solid.getFaces())
  return { insertingSurfaceIds, holeFaceIds: holeFaceId ? [holeFaceId] : [] }
}

const isMerged = (face: TFace) => face.getMergedOccIds().length > 1

const facesOf = (face: TFace, ids: readonly string[]) => ids.flatMap((id) => face.store.get<TFace>(id) ?? [])

export function getHoleCenter(holeFace: TFace, holeFaceIds: readonly string[]): Vector3 {
  const centerOf = (face: TFace) => face.get<Coords | undefined>('center')
  const walls = isMerged(holeFace) || holeFaceIds.length < 2 ? [holeFace] : facesOf(holeFace, holeFaceIds)
  const center = meanPoint(walls.flatMap((face) => centerOf(face) ?? []))
  return center ?? buildVector3(holeFace.getCenter() ?? holeFace.location())
}

export function getHoleCapture(holeFace: TFace, holeFaceIds: readonly string[]): number {
  const surface = holeFace.surface()
  const basis = surface?.resolve('basisSurface')
  const radius = [surface, basis].map((s) => (s instanceof CylindricalSurface ? s.radius() : 0)).find((r) => r)
  if (radius) return 2 * radius
  const edges = facesOf(holeFace, holeFaceIds).flatMap(outerEdges)
  // What lies twice in the outlines is a seam, within one wall or between two.
  const rim = edges.filter((edge) => edges.filter((e) => e === edge).length === 1)
  return rim.reduce((sum, edge) => sum + edge.length(), 0) / (2 * Math.PI)
}

/** The thickness of the tab: what lies between the two faces that the hole passes through. */
export function getTabHeight(holeFace: TFace, insertingSurfaceIds: readonly string[]): number {
  const [first, second] = facesOf(holeFace, insertingSurfaceIds)
  if (!first || !second) return holeFace.get('height', 0)
  return pointToFaceDistance(second.getCenterByPoints() ?? second.location(), first)
}

/** Where a face runs into the rest of the part: its outline has no sharp outer edge there. */
const convergenceEdgesOf = (face: TFace) =>
  outerEdges(face).filter((edge) => edge.startEnd() && face.store.adjoin.getEdgeDirection(edge)?.type !== 'convex')

export function findConvergenceEdgesOnInsertface(face: TFace, holeCenter: Coords) {
  const edges = outerEdges(face).filter((edge) => edge.startEnd())
  const convergenceEdges = convergenceEdgesOf(face)
  const farthest = (list: readonly TEdge[]) =>
    list.reduce<TEdge | undefined>(
      (best, edge) =>
        best && pointToLineDistance(holeCenter, edge) <= pointToLineDistance(holeCenter, best) + 1e-6 ? best : edge,
      undefined,
    )
  const convergenceEdge = farthest(convergenceEdges) ?? farthest(edges)
  return { convergenceEdges, convergenceEdge, farestLine: convergenceEdge }
}

export function findInsertBottomLine(face: TFace, holeCenter: Coords) {
  const { convergenceEdges, convergenceEdge, farestLine } = findConvergenceEdgesOnInsertface(face, holeCenter)
  const edges = outerEdges(face).filter((edge) => !convergenceEdges.includes(edge))
  let best: { distance: number; pair: TEdge[] } | undefined
  for (const [i, edge] of edges.entries()) {
    if (!convergenceEdge || !isParallLine(edge, convergenceEdge)) continue
    for (const other of edges.slice(i + 1)) {
      if (hasIntersectionPonit(edge, other) || Math.abs(edge.length() - other.length()) > 0.01) continue
      const { isCollinear: isPair, distance } = isCollinear(edge, other, holeCenter)
      if (isPair && (!best || distance < best.distance)) best = { distance, pair: [edge, other] }
    }
  }
  return { insertBottomLine: best?.pair ?? (farestLine ? [farestLine] : []), convergenceEdge, farestLine }
}

/** The end of the tab beyond its hole, seen from the bottom line, and how wide the tab is. */
export function findInsertTerminal(face: TFace, holeCenter: Coords, bottomLine: TEdge) {
  const ends = bottomLine.startEnd()!
  const along = between(ends.start, ends.end).normalize()
  const foot = footOnLine(holeCenter, ends.start, ends.end)
  const outwards = between(foot, holeCenter).normalize()
  const reach = (point: Coords) => VectorUtil.distanceAlong(foot, point, outwards)
  let terminal: { edge: TEdge; reach: number } | undefined
  for (const edge of outerEdges(face)) {
    const middle = edge.middle()
    if (!middle || edge === bottomLine) continue
    const far = reach(middle)
    if (!terminal || far > terminal.reach + 1e-6) terminal = { edge, reach: far }
  }
  // A neck between base and tab may be wider or narrower; it doesn't count.
  const across = face
    .getBoundaryPoints()
    .filter((point) => reach(point) > -1e-3)
    .map((point) => VectorUtil.project(point, along))
  const widthEdges = outerEdges(face)
    .filter((edge) => {
      const line = edge.startEnd()
      return line && edge.get3DEdge()?.type === 'line' && Math.abs(between(line.start, line.end).dot(along)) < 1e-3
    })
    .sort((a, b) => b.length() - a.length())
  return {
    insertTerminalEdge: terminal?.edge,
    B_tabWidth: across.length ? Math.max(...across) - Math.min(...across) : 0,
    insertingSurfaceWidthEdge: widthEdges.slice(0, 2),
  }
}

export function getTabDepth(front: TFace | undefined, terminalEdge: TEdge | undefined, bottomLine: TEdge) {
  const start = bottomLine.curveCenter()!
  if (!front) return { A_tabDepth: terminalEdge ? pointToLineDistance(start, terminalEdge) : 0 }
  const parts = isMerged(front)
    ? front
        .getMergedOccIds()
        .slice(0, 2)
        .flatMap((id) => front.store.getModelByOccId<TFace>(id) ?? [])
    : []
  const [nearest] = (parts.length ? parts : [front])
    .map((face) => ({ A_tabDepth: pointToFaceDistance(start, face), insertFrontFace: face }))
    .sort((a, b) => a.A_tabDepth - b.A_tabDepth)
  return nearest
}

/**
 * Within a face that was merged of several, the edge that ends the part to which an edge of its outline belongs: a
 * parallel one that the outline lacks, farther from the hole than the bottom of the tab. Else the given edge.
 */
export function checkMergedFace(
  faceId: string,
  edge: TEdge,
  { holeCenter, insertBottomLine: [bottomLine] }: Pick<InsertTab, 'holeCenter' | 'insertBottomLine'>,
  boundaryEdge: TEdge,
): TEdge {
  const face = edge.store.get<TFace>(faceId)
  if (!face || !bottomLine || !isMerged(face)) return edge
  const parts = face.getMergedOccIds().flatMap((id) => face.store.getModelByOccId<TFace>(id) ?? [])
  const part = parts.findLast((other) => outerEdges(other).includes(boundaryEdge))
  if (!part) return edge
  const outline = outerEdges(face)
  const bottom = pointToLineDistance(holeCenter, bottomLine)
  const isBeyond = (other: TEdge) =>
    !outline.includes(other) && isParallLine(edge, other) && pointToLineDistance(holeCenter, other) > bottom
  return outerEdges(part).findLast(isBeyond) ?? edge
}

export function computeTabSize(face: TFace, holeCenter: Coords) {
  const { insertBottomLine, farestLine } = findInsertBottomLine(face, holeCenter)
  const [bottomLine] = insertBottomLine
  if (!bottomLine) return undefined
  const terminal = findInsertTerminal(face, holeCenter, bottomLine)
  // The edges of the front may be rounded or cut off.
  const front = terminal.insertTerminalEdge && findNextVerticalPlane(face, terminal.insertTerminalEdge)
  const depth = getTabDepth(front, terminal.insertTerminalEdge, bottomLine)
  return { farestLine, insertBottomLine, ...terminal, insertFrontFace: undefined, ...depth }
}

/** Measures the tab with a hole that every tongue has; nothing when there is none. */
export function recognitionInsertTab(solid: TSolid): InsertTab | undefined {
  const { holeFaceIds, insertingSurfaceIds } = recognitionTabThroughHole(solid)
  const holeFace = solid.store.get<TFace>(holeFaceIds[0] ?? '')
  const face = solid.store.get<TFace>(insertingSurfaceIds[0] ?? '')
  const holeCenter = holeFace && getHoleCenter(holeFace, holeFaceIds)
  const size = face && holeCenter && computeTabSize(face, holeCenter)
  if (!size) {
    console.warn('未找到孔')
    return undefined
  }
  const { A_tabDepth, B_tabWidth, insertFrontFace, insertTerminalEdge, ...geometry } = size
  const toFront = () => (insertTerminalEdge ? pointToLineDistance(holeCenter, insertTerminalEdge) : 0)
  return {
    A: A_tabDepth,
    B: B_tabWidth,
    C: getTabHeight(holeFace, insertingSurfaceIds),
    F: getHoleCapture(holeFace, holeFaceIds),
    G: insertFrontFace ? pointToFaceDistance(holeCenter, insertFrontFace) : toFront(),
    holeCenter,
    insertingSurfaceIds,
    insertFrontFace,
    insertTerminalEdge,
    ...geometry,
  }
}

/** Which way the tab looks out of its hole. */
export const insertNormal = (solid: TSolid, tab: InsertTab) =>
  findNormalVector(solid.store.ensure<TFace>(tab.insertingSurfaceIds[0]))
