import { Matrix4, type Quaternion, Vector3 } from 'three'
import { footOnLine } from '../../brep/space/lines.ts'
import { getPointToPlaneFootPoint } from '../../brep/space/planes.ts'
import { nearestOnSurface, type Surface } from './surfaces.ts'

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

/** Each triangle as four, with the new corners on the surface. */
function halved(corners: readonly Vector3[], surface: Surface): Vector3[] {
  const refined: Vector3[] = []
  for (let i = 0; i < corners.length; i += 3) {
    const [a, b, c] = [corners[i], corners[i + 1], corners[i + 2]]
    const between = (from: Vector3, to: Vector3) => nearestOnSurface(surface, from.clone().lerp(to, 0.5))
    const [ab, bc, ca] = [between(a, b), between(b, c), between(c, a)]
    refined.push(a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca)
  }
  return refined
}

/** More would take longer than one wants to wait. */
const MOST_CORNERS = 100_000

/** The corners of a round face's triangles, so small that its area is right to a few parts in ten thousand. */
export function fineCorners(corners: readonly Vector3[], surface: Surface): readonly Vector3[] {
  let fine = corners
  for (let level = 0; level < 3 && 4 * fine.length < MOST_CORNERS; level++) fine = halved(fine, surface)
  return fine
}

/** Rows and columns of the picture in which a face is looked at. */
const CELLS = 1000

/** Coordinates in cells, whose middles are whole numbers, and the size of one. */
function inCells(values: Float64Array): number {
  const low = values.reduce((a, b) => Math.min(a, b), Infinity)
  const size = (values.reduce((a, b) => Math.max(a, b), -Infinity) - low) / CELLS
  for (let i = 0; i < values.length; i++) values[i] = (values[i] - low) / size - 0.5
  return size
}

/** The area that triangles, given by their corners, cover when they are seen along an axis. */
export function seenArea(corners: readonly Vector3[], axis: Vector3): number {
  const right = new Vector3(1, 0, 0)
  if (Math.abs(axis.x) > 0.9) right.set(0, 1, 0)
  right.cross(axis).normalize()
  const up = axis.clone().cross(right)
  const xs = Float64Array.from(corners, (corner) => corner.dot(right))
  const ys = Float64Array.from(corners, (corner) => corner.dot(up))
  const cell = inCells(xs) * inCells(ys)
  if (!(cell > 0)) return 0
  const picture = new Uint8Array(CELLS * CELLS)
  for (let i = 0; i < xs.length; i += 3) {
    const last = Math.min(CELLS - 1, Math.max(ys[i], ys[i + 1], ys[i + 2]))
    for (let row = Math.max(0, Math.ceil(Math.min(ys[i], ys[i + 1], ys[i + 2]))); row <= last; row++) {
      let [from, to] = [Infinity, -Infinity]
      for (let k = i; k < i + 3; k++) {
        const next = k === i + 2 ? i : k + 1
        if (ys[k] <= row === ys[next] <= row) continue
        const x = xs[k] + ((xs[next] - xs[k]) * (row - ys[k])) / (ys[next] - ys[k])
        from = Math.min(from, x)
        to = Math.max(to, x)
      }
      for (let column = Math.ceil(from); column <= to; column++) picture[row * CELLS + column] = 1
    }
  }
  let covered = 0
  for (let i = 0; i < picture.length; i++) covered += picture[i]
  return covered * cell
}
