import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { CylindricalSurface } from '../../brep/model/surfaces.ts'
import { getPointToPlaneFootPoint } from '../../brep/space/planes.ts'
import { between, buildVector3, type Coords, isVectorParall, isVectorVertical } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import {
  facesAcross,
  findNextVerticalPlane,
  findNormalVector,
  findParallelEdge,
  hasEqualLengthParallelEdge,
  hasIntersectionPonit,
  isParallLine,
  neighboursOf,
  outerEdges,
} from '../shared/edges.ts'

/** Directions of a view: to the right, up, and towards the one who looks. */
export interface ViewAxis {
  xAxis: Vector3
  yAxis: Vector3
  zAxis: Vector3
}

export const viewAxis = ({ x, y, z }: LocalCS): ViewAxis => ({ xAxis: x, yAxis: y, zAxis: z })

/** The two ends of a base. */
export interface BaseSides {
  type: string
  area: number
  direction: Vector3
  faces: [TFace, TFace]
  /** The length of the base. */
  distance: number
  /** Of a round base its diameter, else 0. */
  width: number
  isRound: boolean
}

export interface BaseFaces {
  baseFaces: [TFace, TFace][]
  baseWidth: number
  length_edges: [TEdge, TEdge][]
  frontFaces: TFace[]
}

export interface Base {
  length: number
  width: number
  baseFaces: [TFace, TFace][]
  length_edges: [TEdge, TEdge][]
  baseViewAxis?: ViewAxis
}

export const centerOf = (face: TFace): Vector3 => buildVector3(face.getCenter() ?? face.location())
export const totalArea = (face: TFace): number => face.get('totalArea', face.area())
const byLength = (edges: readonly TEdge[]) => edges.toSorted((a, b) => b.length() - a.length())

/** The diameter of a face that covers more than half a cylinder, else nothing; 0 for any other face. */
export function roundWidth(face: TFace): number | undefined {
  const surface = face.surface()
  if (!(surface instanceof CylindricalSurface)) return 0
  const area = totalArea(face)
  const half = surface.radius() * Math.PI * face.get('height', 0)
  // Half a cylinder, the end of a base with round ends, still counts.
  return area < 1 || half > area + 1e-3 ? undefined : 2 * surface.radius()
}

/** How far two ends of a base are apart, with their roundings. */
export function lengthBetween(first: TFace, second: TFace, width: number): number {
  if (width) return centerOf(first).distanceTo(centerOf(second)) + width
  return Math.abs(between(centerOf(second), centerOf(first)).dot(findNormalVector(second)))
}

/** Lies in a face, at right angles to one of its edges, and points out of the face. */
export function edgeNormal(face: TFace, edge: TEdge): Vector3 {
  const normal = findNormalVector(face).clone().cross(edge.direction()).normalize()
  const outwards = between(face.getCenterByPoints() ?? face.location(), edge.middle() ?? face.location())
  return normal.dot(outwards) < 0 ? normal.negate() : normal
}

/**
 * The faces at either end of the base, known by sides as long as the sheet is thick. Two that both bound the tab are
 * no ends of the base.
 */
export function findBaseSideFace(
  solid: TSolid,
  edgeLength: number,
  aroundTab: readonly TFace[] = [],
): BaseSides | undefined {
  const faces = solid
    .getFaces()
    .filter(
      (face) =>
        face.surface() && findNormalVector(face).lengthSq() && hasEqualLengthParallelEdge(face, edgeLength).hasFound,
    )
  let best: BaseSides | undefined
  for (const [i, face] of faces.entries()) {
    const width = roundWidth(face)
    if (width === undefined) continue
    const [area, direction, type] = [totalArea(face), findNormalVector(face), face.surfaceType()!]
    for (const other of faces.slice(i + 1)) {
      if (area <= 1 || Math.abs(totalArea(other) - area) > 0.1 || other.surfaceType() !== type) continue
      if (!isVectorParall(direction, findNormalVector(other))) continue
      if (aroundTab.includes(face) && aroundTab.includes(other)) continue
      const distance = lengthBetween(face, other, width)
      if (!best || distance > best.distance + 1e-6) {
        best = { type, area, direction, faces: [face, other], distance, width, isRound: width > 0 }
      }
    }
  }
  return best
}

export function findLongestParallelEdge(edge: TEdge, candidates: readonly TEdge[]): TEdge | undefined {
  return byLength(candidates).find((other) => other !== edge && isParallLine(edge, other))
}

export function getSideEdgeFaceInfo(face: TFace): { length_edges: TEdge[]; baseFaces: TFace[] } {
  const edges = byLength(outerEdges(face))
  const length_edges = [edges[0], findLongestParallelEdge(edges[0], edges) ?? edges[1]].filter((edge) => edge)
  return { length_edges, baseFaces: length_edges.flatMap((edge) => findNextVerticalPlane(face, edge) ?? []) }
}

/** The short sides of an end of the base. */
export function findSideEdges(face: TFace): TEdge[] {
  const edges = byLength(outerEdges(face).filter((edge) => edge.get3DEdge()?.type !== 'circle')).reverse()
  const longest = edges.at(-1)
  if (!longest) return []
  const normal = edgeNormal(face, longest)
  const across = edges.filter((edge) => isVectorVertical(edgeNormal(face, edge), normal))
  return (across.length ? across : edges).slice(0, 2)
}

export function findBaseFaces([first, second]: readonly [TFace, TFace]): BaseFaces | undefined {
  const [one, other] = [first, second].map(getSideEdgeFaceInfo)
  if ([one, other].some(({ length_edges, baseFaces }) => length_edges.length < 2 || baseFaces.length < 2)) {
    return undefined
  }
  const start = one.length_edges[0].middle()!
  const [near, far] = other.length_edges.map((edge) => edge.middle()!.distanceTo(start))
  const k = far > near + 1e-6 ? 1 : 0
  const pairs = <T>(a: T[], b: T[]): [T, T][] => [
    [a[0], b[1 - k]],
    [a[1], b[k]],
  ]
  const baseFaces = pairs(one.baseFaces, other.baseFaces)
  const length_edges = pairs(one.length_edges, other.length_edges)
  const widths = baseFaces.flatMap(([face], i) => {
    const normal = edgeNormal(face, length_edges[i][0])
    const edges = outerEdges(face)
    return edges
      .filter((edge) => isVectorVertical(edgeNormal(face, edge), normal))
      .map((edge) => findParallelEdge(edge, edges).distance)
  })
  const frontFaces = findSideEdges(first).flatMap((edge) => findNextVerticalPlane(first, edge) ?? [])
  return { baseFaces, length_edges, baseWidth: Math.max(0, ...widths), frontFaces }
}

/** Square to a base, from it towards the hole. */
export function checkBaseToHoleDir(planes: readonly TFace[], holeCenter: Coords): Vector3 | undefined {
  const [face] = planes
  if (!face) return undefined
  const direction = findNormalVector(face).clone().normalize()
  const foot = getPointToPlaneFootPoint(holeCenter, centerOf(face), direction)
  return between(foot, holeCenter).dot(direction) < 0 ? direction.negate() : direction
}

/** From the hole to the nearest of the front faces. */
export function checkHoleToFrontDir(frontFaces: readonly TFace[], holeCenter: Coords): Vector3 | undefined {
  const ways = frontFaces.map((face) =>
    between(holeCenter, getPointToPlaneFootPoint(holeCenter, centerOf(face), findNormalVector(face))),
  )
  return ways.sort((a, b) => a.length() - b.length())[0]?.normalize()
}

/** The first flat face on the way across an edge, or the last face that there is. */
export function findFirstPlane(edge: TEdge, from: TFace): TFace | undefined {
  const visited = new Set([from])
  let crossed = edge
  let [face]: (TFace | undefined)[] = facesAcross(edge, from)
  while (face && face.surfaceType() !== 'plane' && !visited.has(face)) {
    visited.add(face)
    const next: TEdge | undefined = byLength(outerEdges(face)).find((other) => other !== crossed)
    const beyond: TFace | undefined = next && facesAcross(next).find((other) => !visited.has(other))
    if (!next || !beyond) break
    crossed = next
    face = beyond
  }
  return face
}

export function FindRoundBaseFace(face: TFace, holeCenter: Coords): Vector3 | undefined {
  const [longest, ...others] = byLength(outerEdges(face))
  const opposite = others.find((edge) => !hasIntersectionPonit(longest, edge))
  const planes = [longest, opposite].flatMap((edge) => (edge && findFirstPlane(edge, face)) || [])
  return checkBaseToHoleDir(planes, holeCenter)
}

export function getAxis(holeCenter: Coords, base: BaseFaces | undefined, sides: BaseSides): ViewAxis | undefined {
  if (sides.isRound) {
    const z = FindRoundBaseFace(sides.faces[0], holeCenter)
    const x = between(centerOf(sides.faces[1]), centerOf(sides.faces[0])).normalize()
    return z && viewAxis({ x, y: z.clone().cross(x), z })
  }
  if (!base) return undefined
  const [face] = base.baseFaces[0]
  const z = checkBaseToHoleDir(base.baseFaces[0], holeCenter)!
  const y = edgeNormal(face, base.length_edges[0][0])
  const toFront = checkHoleToFrontDir(base.frontFaces, holeCenter)
  if (toFront && toFront.dot(y) < -1e-6) y.negate()
  return viewAxis({ x: y.clone().cross(z), y, z })
}

/** The faces that the hole of the tab passes through tell the tab from the base. */
export function recognitionBase(
  solid: TSolid,
  tabHeight: number,
  holeCenter: Coords,
  insertingSurfaceIds: readonly string[] = [],
): Base {
  const aroundTab = insertingSurfaceIds.flatMap((id) => neighboursOf(solid.store.ensure<TFace>(id)))
  // Rounded edges leave less of an end than the sheet is thick.
  const lengths = new Set(solid.getEdges().map((edge) => Math.round(edge.length() * 100) / 100))
  const shorter = [...lengths].filter((length) => length > tabHeight / 2 && length < tabHeight - 0.01)
  let sides: BaseSides | undefined
  for (const height of [tabHeight, ...shorter.sort((a, b) => b - a)]) {
    // A sheet that is bent only once has no other pair than that round its tab.
    sides ??= findBaseSideFace(solid, height, aroundTab) ?? findBaseSideFace(solid, height)
  }
  if (!sides) return { length: 0, width: 0, baseFaces: [], length_edges: [] }
  const base = sides.isRound ? undefined : findBaseFaces(sides.faces)
  const [width, length] = [sides.distance, base?.baseWidth ?? sides.width].sort((a, b) => a - b)
  return {
    length,
    width,
    baseFaces: base?.baseFaces ?? [],
    length_edges: base?.length_edges ?? [],
    baseViewAxis: getAxis(holeCenter, base, sides),
  }
}
