import { Matrix4, type Quaternion, Vector3 } from 'three'
import { footOnLine } from '../../brep/space/lines.ts'
import { getPointToPlaneFootPoint } from '../../brep/space/planes.ts'

export type Axis = 'X' | 'Y' | 'Z'

export interface CoordinateSystem {
  name: string
  /** Where it stands; nothing for that of the world. */
  obj?: { position: Vector3; quaternion: Quaternion }
}

export function axisOf(axis: Axis, rotation?: Quaternion): Vector3 {
  const direction = new Vector3(+(axis === 'X'), +(axis === 'Y'), +(axis === 'Z'))
  return rotation ? direction.applyQuaternion(rotation) : direction
}

/** How far the second point lies from the first along an axis, as the point there. */
export const getPointOnProjectionAxis = (p1: Vector3, p2: Vector3, axis: Axis, rotation?: Quaternion): Vector3 =>
  footOnLine(p2, p1, p1.clone().add(axisOf(axis, rotation)))

/** The second point, laid onto a plane through the first. */
export function getPointOnProjectionPlane(p1: Vector3, p2: Vector3, plane: 'XY' | 'XZ' | 'YZ', rotation?: Quaternion) {
  const normal = ({ XY: 'Z', XZ: 'Y', YZ: 'X' } as const)[plane]
  return getPointToPlaneFootPoint(p2, p1, axisOf(normal, rotation))
}

/** A point in the coordinates of a system. */
export function getObjectCoordinate(point: Vector3, system?: CoordinateSystem): Vector3 {
  if (!system?.obj) return point.clone()
  const { position, quaternion } = system.obj
  return point.clone().applyMatrix4(new Matrix4().compose(position, quaternion, new Vector3(1, 1, 1)).invert())
}

/** Lines across the picture of a face. */
const LINES = 4000

/** The area that triangles, given by their corners, cover when they are seen along an axis. */
export function seenArea(corners: readonly Vector3[], axis: Vector3): number {
  const right = new Vector3(1, 0, 0)
  if (Math.abs(axis.x) > 0.9) right.set(0, 1, 0)
  right.cross(axis).normalize()
  const up = axis.clone().cross(right)
  const flat = corners.map((corner) => [corner.dot(right), corner.dot(up)] as const)
  const heights = flat.map(([, y]) => y)
  const low = heights.reduce((a, b) => Math.min(a, b), Infinity)
  const step = (heights.reduce((a, b) => Math.max(a, b), -Infinity) - low) / LINES
  if (!(step > 0)) return 0
  /** For each line where it lies in a triangle. */
  const stretches: [from: number, to: number][][] = Array.from({ length: LINES }, () => [])
  for (let i = 0; i < flat.length; i += 3) {
    const triangle = flat.slice(i, i + 3)
    const ys = triangle.map(([, y]) => (y - low) / step - 0.5)
    const last = Math.min(LINES - 1, Math.floor(Math.max(...ys)))
    for (let line = Math.max(0, Math.ceil(Math.min(...ys))); line <= last; line++) {
      const crossings = triangle.flatMap(([x], k) => {
        const next = (k + 1) % 3
        if (ys[k] <= line === ys[next] <= line) return []
        return x + ((triangle[next][0] - x) * (line - ys[k])) / (ys[next] - ys[k])
      })
      if (crossings.length === 2) stretches[line].push([Math.min(...crossings), Math.max(...crossings)])
    }
  }
  let sum = 0
  for (const line of stretches) {
    let covered = -Infinity
    for (const [from, to] of line.sort((a, b) => a[0] - b[0])) {
      if (to <= covered) continue
      sum += to - Math.max(from, covered)
      covered = to
    }
  }
  return sum * step
}
