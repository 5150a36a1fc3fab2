import { Matrix4, Vector3 } from 'three'
import type { HitPointInfo } from 'three-mesh-bvh'
import { nearestOnSegment } from '../../brep/space/lines.ts'
import { midpoint } from '../../brep/space/vectors.ts'
import type { ChainShape, FiniteShape, PlaneShape, PointShape, Shape } from './shapes.ts'

/** `p1` lies on the first shape, `p2` on the second. */
export interface ClosestPair {
  p1: Vector3
  p2: Vector3
  distance: number
}

/** Sine of the angle by which parallel shapes may differ. */
const PARALLEL = 1e-6
/** Millimetres; a step that gains less is the last one. */
const SETTLED = 1e-10
const MOST_STEPS = 20_000
/** Millimetres. */
const SAME = 1e-6

const pairOf = (p1: Vector3, p2: Vector3): ClosestPair => ({ p1, p2, distance: p1.distanceTo(p2) })

/** Each shape gives its point that is nearest to the other's, as long as this brings them nearer. */
function approach(a: Shape, b: Shape, start: Vector3): ClosestPair {
  let best = pairOf(a.nearest(start), b.nearest(a.nearest(start)))
  for (let step = 0; step < MOST_STEPS; step++) {
    const p1 = a.nearest(best.p2)
    const next = pairOf(p1, b.nearest(p1))
    const gain = best.distance - next.distance
    if (gain > 0) best = next
    if (gain < SETTLED) break
  }
  return best
}

/** Where two segments are nearest to each other; side by side, the middle of what they have in common. */
export function closestPointOfLineToLine([a1, b1]: readonly Vector3[], [a2, b2]: readonly Vector3[]): ClosestPair {
  const crossing = getIntersectionBetweenLineAndLine([a1, b1, a2, b2])
  const ends = [
    ...[a1, b1].map((end) => pairOf(end.clone(), nearestOnSegment(end, a2, b2))),
    ...[a2, b2].map((end) => pairOf(nearestOnSegment(end, a1, b1), end.clone())),
  ].sort((a, b) => a.distance - b.distance)
  const [best] = ends
  if (crossing) {
    const p1 = nearestOnSegment(crossing, a1, b1)
    const inner = pairOf(p1, nearestOnSegment(p1, a2, b2))
    return inner.distance < best.distance ? inner : best
  }
  const alike = ends.filter(({ distance }) => distance - best.distance < SAME)
  const last = alike.findLast(({ p1 }) => p1.distanceTo(best.p1) > SAME) ?? best
  return pairOf(midpoint(best.p1, last.p1), midpoint(best.p2, last.p2))
}

/** The point of the first line that is nearest to the second; nothing when they are parallel. */
export function getIntersectionBetweenLineAndLine([a1, b1, a2, b2]: readonly Vector3[]): Vector3 | undefined {
  const d1 = b1.clone().sub(a1)
  const d2 = b2.clone().sub(a2)
  const offset = a1.clone().sub(a2)
  const [A, B, E] = [d1.dot(d1), d1.dot(d2), d2.dot(d2)]
  const determinant = A * E - B * B
  if (determinant <= PARALLEL ** 2 * A * E) return undefined
  return a1.clone().addScaledVector(d1, (B * offset.dot(d2) - E * offset.dot(d1)) / determinant)
}

const pointToShape = (a: PointShape, b: Shape) => pairOf(a.nearest(), b.nearest(a.at))
const closestPointOfSegments = (a: ChainShape, b: ChainShape) => closestPointOfLineToLine(a.points, b.points)

/** Parallel ones are as far apart as endless planes; of others the faces themselves count. */
function planeToPlane(a: PlaneShape, b: PlaneShape): ClosestPair {
  const leans = a.normal.clone().cross(b.normal).length() > 1e-4
  if (leans && a.face && b.face) return meshToMesh(a.face, b.face)
  return pairOf(a.at.clone(), b.nearest(a.at))
}

/** From the point nearest to the plane, or from where the shape goes through it. */
function planeToFinite(plane: PlaneShape, other: FiniteShape): ClosestPair {
  const { geometry } = other.mesh
  const points = geometry.getAttribute('position')
  const count = geometry.index?.count ?? points.count
  const cornerAt = (i: number) => new Vector3().fromBufferAttribute(points, geometry.index?.getX(i) ?? i)
  let best = cornerAt(0)
  let least = Infinity
  for (let i = 0; i < count; i++) {
    const [corner, next] = [cornerAt(i), cornerAt(i % 3 === 2 ? i - 2 : i + 1)]
    const [height, other] = [plane.heightOf(corner), plane.heightOf(next)]
    const isThrough = height * other < 0
    if (!isThrough && Math.abs(height) >= least) continue
    best = isThrough ? corner.lerp(next, height / (height - other)) : corner
    least = isThrough ? 0 : Math.abs(height)
  }
  return approach(plane, other, best)
}

const same = new Matrix4()

function meshToMesh(a: FiniteShape, b: FiniteShape): ClosestPair {
  const [onA, onB] = [{}, {}] as HitPointInfo[]
  a.mesh.closestPointToGeometry(b.mesh.geometry, same, onA, onB)
  return approach(a, b, onA.point)
}

type Group = 'point' | 'plane' | 'segment' | 'finite'
const groupOf = ({ kind }: Shape): Group =>
  kind === 'point' || kind === 'plane' || kind === 'segment' ? kind : 'finite'

/** Each pair stands here once. */
const pairs: Partial<Record<`${Group} ${Group}`, (a: never, b: never) => ClosestPair>> = {
  'point point': pointToShape,
  'point plane': pointToShape,
  'point segment': pointToShape,
  'point finite': pointToShape,
  'plane plane': planeToPlane,
  'plane segment': planeToFinite,
  'plane finite': planeToFinite,
  'segment segment': closestPointOfSegments,
  'segment finite': meshToMesh,
  'finite finite': meshToMesh,
}

/**
 * What a caliper between two shapes would show. Where many places are as near, as between a shaft and its hole, the one
 * beside `picked` is given.
 */
export function closestPair(a: Shape, b: Shape, picked?: Vector3): ClosestPair {
  const measure = pairs[`${groupOf(a)} ${groupOf(b)}`] as ((a: Shape, b: Shape) => ClosestPair) | undefined
  if (!measure) {
    const { p1, p2, distance } = closestPair(b, a, picked)
    return { p1: p2, p2: p1, distance }
  }
  const pair = measure(a, b)
  if (!picked || a.kind === 'plane' || groupOf(b) !== 'finite') return pair
  const beside = approach(a, b, picked)
  return beside.distance <= pair.distance + SAME ? beside : pair
}
