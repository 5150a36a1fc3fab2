import { Matrix4, Vector3 } from 'three'
import { getPointToLineDistance } from './lines.ts'
import { TOLERANCE } from './tolerance.ts'
import { between, buildVector3, type Coords, midpoint } from './vectors.ts'

/** A plane with an origin and the directions in which it is measured. */
export interface Ax2Info {
  loc: Vector3
  vDir: Vector3
  vxDir: Vector3
  vyDir: Vector3
}

/** What is known of a plane; the rest is completed. */
export interface PlaneInfo {
  vDir: Coords
  vxDir?: Coords
  vyDir?: Coords
  loc?: Coords
}

/** A·x + B·y + C·z + D = 0 */
export interface PlaneEquation {
  A: number
  B: number
  C: number
  D: number
}

/** Three points whose angle has a smaller sine are on one line: what is left is rounding, and has no direction. */
const FLAT = 1e-5
/** Radians by which the normals of parallel planes may differ. */
const PARALLEL = 1e-4

const X = new Vector3(1, 0, 0)
const Y = new Vector3(0, 1, 0)
const Z = new Vector3(0, 0, 1)

/** The normal of the plane through three points; null when they are on one line. */
export function getNormal(p1: Coords, p2: Coords, p3: Coords): Vector3 {
  const a = between(p1, p2)
  const b = between(p1, p3)
  const lengths = a.length() * b.length()
  const normal = a.cross(b)
  return normal.length() > FLAT * lengths ? normal.normalize() : normal.set(0, 0, 0)
}

/** The tolerance is that of edges one unit long; it grows with the points' distances. */
export function isPointOnLine(p1: Coords, p2: Coords, p3: Coords, tolerance = 1e-7): boolean {
  const a = between(p1, p2)
  const b = between(p2, p3)
  const limit = tolerance * Math.max(a.length() * b.length(), 1)
  const { x, y, z } = a.cross(b)
  return Math.max(Math.abs(x), Math.abs(y), Math.abs(z)) < limit
}

/** Corners of meshes are rounded, and a plane laid through close ones is off the more, the farther one looks along it. */
export function isPointOnPlane(point: Coords, normal: Coords, planePoint: Coords): boolean {
  const reach = between(planePoint, point).length()
  return getPointToPlaneDistance(point, normal, planePoint) < Math.max(TOLERANCE, PARALLEL * reach)
}

export function getAx2ByPoints(p1: Coords, p2: Coords, p3: Coords): Ax2Info {
  const vDir = getNormal(p1, p2, p3)
  const vxDir = between(p1, p2).normalize()
  return { loc: buildVector3(p1), vDir, vxDir, vyDir: vDir.clone().cross(vxDir) }
}

export function getAx2ByPtAndNormal(loc: Coords, normal: Coords): Ax2Info {
  const vDir = buildVector3(normal).normalize()
  const vyDir = vDir.clone().cross(X)
  if (vyDir.length() < FLAT) vyDir.crossVectors(vDir, Y)
  vyDir.normalize()
  return { loc: buildVector3(loc), vDir, vxDir: vyDir.clone().cross(vDir), vyDir }
}

/** The plane of two edges; nothing when they are on one line or in no common plane. */
export function getAx2ByTwoEdge(p11: Coords, p12: Coords, p21: Coords, p22: Coords): Ax2Info | null {
  const [off1, off2] = [p21, p22].map((p) => getPointToLineDistance(p, p11, p12))
  if (Math.max(off1, off2) <= TOLERANCE) return null
  // Of an end that lies nearly on the line, rounding decides in which plane it is.
  const [third, remaining] = off1 > off2 / 10 ? [p21, p22] : [p22, p21]
  const plane = getAx2ByPoints(p11, p12, third)
  return plane.vDir.lengthSq() && isPointOnPlane(remaining, plane.vDir, plane.loc) ? plane : null
}

/** The plane midway between two; the directions are those of the result when the two are parallel. */
export function getAx2ByTwoPlanes(
  point1: Coords,
  normal1: Coords,
  point2: Coords,
  normal2: Coords,
  xDir: Coords,
  yDir: Coords,
): Ax2Info {
  const loc = midpoint(point1, point2)
  const n1 = buildVector3(normal1)
  const n2 = buildVector3(normal2)
  const angle = n1.angleTo(n2)
  if (angle < PARALLEL || Math.PI - angle < PARALLEL) {
    return { loc, vDir: n1, vxDir: buildVector3(xDir), vyDir: buildVector3(yDir) }
  }
  return getAx2ByPtAndNormal(loc, n1.clone().applyAxisAngle(n1.clone().cross(n2).normalize(), -angle / 2))
}

/** Unit x and y directions of a plane and its normal, which make a right-handed frame. */
export function axesOf({ vDir, vxDir, vyDir }: PlaneInfo): [x: Vector3, y: Vector3, z: Vector3] {
  const z = buildVector3(vDir).normalize()
  const given = vxDir && buildVector3(vxDir).normalize()
  const y = vyDir && buildVector3(vyDir).normalize()
  if (given && y) return [given, y, z]
  const x = given ?? (y ?? (Math.abs(z.x) > 0.9 ? Y : X)).clone().cross(z).normalize()
  return [x, y ?? z.clone().cross(x).normalize(), z]
}

/** Carries the coordinates within a plane to those of the model. */
export function getMatrixByPlaneInfo(plane: PlaneInfo): Matrix4 {
  const { x, y, z } = plane.loc ?? { x: 0, y: 0, z: 0 }
  return new Matrix4().makeBasis(...axesOf(plane)).setPosition(x, y, z)
}

/** The 16 numbers, column by column, of the matrix that turns the z axis onto a direction. */
export function getMatrix(normal: Coords): number[] {
  const axis = Z.clone().cross(normal as Vector3)
  const sine = axis.length()
  // A half turn has no axis of its own.
  if (sine < 1e-12) axis.copy(X)
  else axis.divideScalar(sine)
  return new Matrix4().makeRotationAxis(axis, Math.atan2(sine, normal.z)).toArray()
}

export function getPlaneEquationByAx2({ x, y, z }: Coords, point: Coords): PlaneEquation {
  return { A: x, B: y, C: z, D: -(x * point.x + y * point.y + z * point.z) }
}

/** How far a point lies in front of a plane, in the sense of its normal. */
function heightOver(point: Coords, unitNormal: Vector3, planePoint: Coords): number {
  return between(planePoint, point).dot(unitNormal)
}

export function getPointToPlaneDistance(
  point: Coords,
  normal: Coords,
  planePoint: Coords = { x: 0, y: 0, z: 0 },
): number {
  return Math.abs(heightOver(point, buildVector3(normal).normalize(), planePoint))
}

export function getPointToPlaneFootPoint(point: Coords, planePoint: Coords, normal: Coords): Vector3 {
  const unit = buildVector3(normal).normalize()
  return buildVector3(point).addScaledVector(unit, -heightOver(point, unit, planePoint))
}

export function getPtProjectOnPlane(point: Coords, normal: Coords, planePoint: Coords): Coords {
  const { x, y, z } = getPointToPlaneFootPoint(point, planePoint, normal)
  return { x, y, z }
}

/** Moves the point itself onto the plane through the three others. */
export function getPtProjectOnPlaneBy3P<T extends Coords>(p1: Coords, p2: Coords, p3: Coords, point: T): T {
  return Object.assign(point, getPtProjectOnPlane(point, getNormal(p1, p2, p3), p1))
}

/** Where a point lies within a plane, measured from its origin. */
export function projectPointToPlane(point: Coords, plane: PlaneInfo): { x: number; y: number } {
  const [x, y] = axesOf(plane)
  const offset = between(plane.loc ?? { x: 0, y: 0, z: 0 }, point)
  return { x: offset.dot(x), y: offset.dot(y) }
}
