import { Vector3 } from 'three'
import { getTFaceNormal } from '../../brep/model/directions.ts'
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import { getPointToPlaneDistance } from '../../brep/space/planes.ts'
import { between, isPointCoin, isVectorParall, VectorUtil } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { getFacePoints, solidBoxAlong, solidCenterAlong, toLocal } from '../shared/localBox.ts'

interface Flat {
  x: number
  y: number
}

/** An edge and where it lies in the plane of the dominant faces. */
interface FlatEdge {
  direction: Vector3
  flat: Flat
  length: number
}

/** By how much weights and lengths of a turned part differ from those of the part as it was. */
const ROUNDING = 1e-6

const measuredFaces = (solid: TSolid) => solid.getFaces().filter((face) => typeof face.get('area') === 'number')

/** Where the flat faces look that make up most of the surface, the largest share first; of opposite ones only one. */
function getDominantDirections(solid: TSolid): Vector3[] {
  const groups: { direction: Vector3; area: number }[] = []
  const faces = measuredFaces(solid)
  const total = faces.reduce((sum, face) => sum + face.area(), 0)
  for (const face of faces) {
    const normal = getTFaceNormal(face)
    if (!normal) continue
    const group = groups.find(({ direction }) => VectorUtil.isSimilarDirection(direction, normal))
    if (group) group.area += face.area()
    else groups.push({ direction: normal, area: face.area() })
  }
  const found: Vector3[] = []
  for (const { direction } of groups.toSorted((a, b) =>
    Math.abs(a.area - b.area) <= total * ROUNDING ? 0 : b.area - a.area,
  ))
    if (!found.some((other) => isVectorParall(other, direction))) found.push(direction.clone().normalize())
  return found
}

/** z is where most of the surface looks if nobody says otherwise, x runs along the tightest rectangle round the part. */
export function getBracketLocalCS(solid: TSolid, z = getDominantDirections(solid)[0] ?? new Vector3(0, 0, 1)): LocalCS {
  const x = adjustSecondDirection(z, measuredFaces(solid))
  return { x, y: z.clone().cross(x).normalize(), z }
}

export function adjustSecondDirection(z: Vector3, faces: readonly TFace[]): Vector3 {
  const seed = (Math.abs(z.x) > 0.9 ? new Vector3(0, 1, 0) : new Vector3(1, 0, 0)).cross(z).normalize()
  const frame = { x: seed, y: z.clone().cross(seed), z }
  const points: Flat[] = []
  const edges: FlatEdge[] = []
  for (const edge of new Set(faces.filter(getTFaceNormal).flatMap((face) => face.getSubEdges()))) {
    const ends = edge.startEnd()
    if (!ends) continue
    const [start, end] = [toLocal(ends.start, frame), toLocal(ends.end, frame)]
    points.push(start, end)
    const flat = { x: start.x - end.x, y: start.y - end.y }
    const length = Math.hypot(flat.x, flat.y)
    if (length > ROUNDING) edges.push({ direction: between(ends.end, ends.start).normalize(), flat, length })
  }
  const rounded = (edge: FlatEdge) => Math.round(edge.length / ROUNDING / 100)
  const candidates = getNonParallelLines(
    edges.toSorted((a, b) => rounded(b) - rounded(a)),
    3,
  ).map((edge) => ({ ...edge, ...calculateBoundingBox(points, edge.flat) }))
  const [best] = candidates.toSorted((a, b) => {
    const slack = Math.min(a.width, a.height, b.width, b.height) / 10
    return Math.abs(a.size - b.size) <= slack ? b.length - a.length : a.size - b.size
  })
  return (best?.direction ?? seed).clone().projectOnPlane(z).normalize()
}

export function getNonParallelLines(edges: readonly FlatEdge[], count: number): FlatEdge[] {
  const found: FlatEdge[] = []
  for (const edge of edges) {
    if (found.length === count) break
    if (!found.some(({ direction }) => isVectorParall(direction, edge.direction))) found.push(edge)
  }
  return found
}

/** The rectangle round flat points of which one side runs along a direction. */
export function calculateBoundingBox(points: readonly Flat[], direction: Flat) {
  const length = Math.hypot(direction.x, direction.y)
  const [u, v] = [direction.x / length, direction.y / length]
  const spanOf = (values: number[]) => [Math.min(...values), Math.max(...values)]
  const [left, right] = spanOf(points.map(({ x, y }) => x * u + y * v))
  const [low, high] = spanOf(points.map(({ x, y }) => y * u - x * v))
  const [width, height] = [right - left, high - low]
  const [along, across] = [(left + right) / 2, (low + high) / 2]
  return {
    width,
    height,
    center: { x: along * u - across * v, y: along * v + across * u },
    size: Math.round(width * height),
  }
}

/** What the search for the groove knows of the part. */
interface OpeningInfo {
  localCS: LocalCS
  center: Vector3
  /** Longer than the body in any direction. */
  reach: number
  /** The middle of each face. */
  points: readonly Vector3[]
}

type Axis = 'x' | 'y'

const COLUMN = 10

/** The axes of a bracket: x along its groove, y out of its opening. */
export function getBracketDirection(solid: TSolid): LocalCS {
  const faces = solid.getFaces()
  const points = faces.flatMap((face) => {
    const area = face.get<number | undefined>('area') ?? 0
    return (!(area > 0 && area < 1) && face.getCenterByPoints()) || []
  })
  // The arms of a wide or a short bracket are smaller than its bottom or its ends.
  for (const z of getDominantDirections(solid).slice(0, 3)) {
    const localCS = getBracketLocalCS(solid, z)
    const reach = solidBoxAlong(solid, localCS).getSize(new Vector3()).length() + 1
    const found = adjustAxisForXAndY(faces, { localCS, center: solidCenterAlong(solid, localCS), reach, points })
    if (found) return found
  }
  console.error('Error: 在两个方向上都无法得到开口方向')
  return getBracketLocalCS(solid)
}

/** Turns the axes to the opening of the groove; nothing when it isn't seen across them. */
export function adjustAxisForXAndY(faces: readonly TFace[], info: OpeningInfo): LocalCS | undefined {
  const { x, y, z } = info.localCS
  const alongX = isSlotOpeningDirection(faces, info, 'x')
  const found = alongX.isSlotOpeningDir ? alongX : isSlotOpeningDirection(faces, info, 'y')
  if (!found.isSlotOpeningDir) return undefined
  const sense = found.needNegate ? -1 : 1
  const [along, opening] = found === alongX ? [y, x] : [x, y]
  return { x: along.clone().multiplyScalar(sense), y: opening.clone().multiplyScalar(sense), z }
}

/** Where rays are shot through the part: rows and columns from a face at its end. */
export function getRayInfo({ localCS, center, points }: OpeningInfo, axis: Axis) {
  const a = localCS[axis]
  const b = localCS[axis === 'x' ? 'y' : 'x']
  const sortedBy = (direction: Vector3) => points.toSorted((p, q) => p.dot(direction) - q.dot(direction))
  const [first, last] = [sortedBy(a)[0], sortedBy(a)[points.length - 1]]
  const length = getPointToPlaneDistance(last, a, first)
  const p = last.clone().addScaledVector(b, between(last, center).dot(b))
  const across = sortedBy(b)
  const room = Math.min(...[across[0], across[across.length - 1]].map((end) => getPointToPlaneDistance(p, b, end)))
  return { p, rowGap: room / 5, columnGap: length / COLUMN, COLUMN, length }
}

/** Rays across the plates cross both arms of the groove, and farther in the one body below it. */
export function isSlotOpeningDirection(
  faces: readonly TFace[],
  info: OpeningInfo,
  axis: Axis,
): { isSlotOpeningDir: boolean; needNegate: boolean } {
  const none = { isSlotOpeningDir: false, needNegate: false }
  if (info.points.length < 2) return none
  const { localCS, center, reach } = info
  const { p, rowGap, columnGap } = getRayInfo(info, axis)
  const [a, b, { z }] = [localCS[axis], localCS[axis === 'x' ? 'y' : 'x'], localCS]
  const rows: number[][] = []
  for (let row = -4; row <= 4; row++) {
    const counts: number[] = []
    for (let column = 1; column < COLUMN; column++) {
      const point = p
        .clone()
        .addScaledVector(b, rowGap * row)
        .addScaledVector(a, -columnGap * column)
      point.addScaledVector(z, between(point, center).dot(z))
      const start = point.clone().addScaledVector(z, reach)
      const count = getLineSolidIntersectionNum(faces, { start, end: point.addScaledVector(z, -reach) })
      if (count) counts.push(count)
    }
    if (counts.length < (COLUMN - 1) / 2) continue
    // A hole lies between full body on either side; a groove is open at an end.
    if (counts[0] < 4 && counts[counts.length - 1] < 4) return none
    if (!counts.some((count) => count < 4)) {
      // Where the body below the groove is shallow, a hole may take all of it from a row: that one tells nothing.
      if (counts.length < COLUMN - 1) continue
      return none
    }
    rows.push(counts)
  }
  const needNegate = rows.some((counts) => counts[0] < 4)
  return { isSlotOpeningDir: rows.length > 0, needNegate }
}

/** How often a segment passes the surface of a body. */
export function getLineSolidIntersectionNum(
  faces: readonly TFace[],
  { start, end }: { start: Vector3; end: Vector3 },
): number {
  const along = between(start, end)
  const found: Vector3[] = []
  for (const face of faces) {
    const corners = getFacePoints(face)
    for (let i = 0; i + 2 < corners.length; i += 3) {
      const point = crossTriangle(start, along, corners[i], corners[i + 1], corners[i + 2])
      if (point && !found.some((known) => isPointCoin(known, point))) found.push(point)
    }
  }
  return found.length
}

function crossTriangle(start: Vector3, along: Vector3, a: Vector3, b: Vector3, c: Vector3): Vector3 | undefined {
  const [u, v] = [between(a, b), between(a, c)]
  const normal = u.clone().cross(v)
  const slope = normal.dot(along)
  if (Math.abs(slope) <= 1e-9 * normal.length() * along.length()) return undefined
  const ratio = normal.dot(between(start, a)) / slope
  if (ratio < 0 || ratio > 1) return undefined
  const point = start.clone().addScaledVector(along, ratio)
  const w = between(a, point)
  const square = normal.lengthSq()
  const [s, t] = [w.clone().cross(v).dot(normal) / square, u.cross(w).dot(normal) / square]
  return s >= -1e-9 && t >= -1e-9 && s + t <= 1 + 1e-9 ? point : undefined
}
