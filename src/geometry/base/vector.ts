import { numberEqual } from '#common/numbers/tolerance.ts'
import { normalizeRadian, sweepBetween, toRadian, TWO_PI } from './angle.ts'
import type { Point } from './types.ts'
import { cross, dot, pointTowards, unit } from './vec.ts'

type Vector3 = Point & { z?: number }

/** Directions this close to +x read as exactly 0, also from below. */
const ANGLE_SNAP = 1e-4

function readAngle(x: number, y: number): number {
  const angle = normalizeRadian(Math.atan2(y, x))
  return angle < ANGLE_SNAP || angle > TWO_PI - ANGLE_SNAP ? 0 : angle
}

/** A vector of three numbers; operations on an instance change it and return it. */
export class Vector implements Point {
  x: number
  y: number
  z: number

  constructor(x: number | Vector3, y = 0, z?: number | null) {
    const v = typeof x === 'number' ? { x, y, z: z ?? 0 } : x
    this.x = v.x
    this.y = v.y
    this.z = v.z ?? 0
  }

  static xAxis(): Vector {
    return new Vector(1, 0, 0)
  }

  static zAxis(): Vector {
    return new Vector(0, 0, 1)
  }

  static createByPoint(p1: Point, p2: Point): Vector {
    return new Vector(p2.x - p1.x, p2.y - p1.y)
  }

  /** For comparing and showing directions; what is built from an angle needs `directionAngle`, which doesn't snap. */
  static angle(p1: Point, p2: Point): number {
    return readAngle(p2.x - p1.x, p2.y - p1.y)
  }

  /** The turn from `a` to `b`, positive when clockwise, in (-π, π]. */
  static angleBetween(a: Point, b: Point): number {
    const turn = -Math.atan2(cross(a, b), dot(a, b))
    return turn === -Math.PI ? Math.PI : turn
  }

  static angleToVector(angle: number): Vector {
    return new Vector(Math.cos(angle), Math.sin(angle))
  }

  static getUnitVector(v: Vector3): Vector {
    return new Vector(v).normalize()
  }

  static getPointInLineDistance(p1: Point, p2: Point, d: number): Point {
    return pointTowards(p1, p2, d)
  }

  static parallelVectorsDistance(vectors: Point[], reference: Point): number[] {
    const direction = unit(reference)
    return vectors.map((v) => dot(v, direction))
  }

  static crossProduct2D(a: Point, b: Point): number {
    return cross(a, b)
  }

  static dotProduct2D(a: Point, b: Point): number {
    return dot(a, b)
  }

  magnitude(): number {
    return Math.sqrt(this.x * this.x + this.y * this.y + this.z * this.z)
  }

  normalize(): this {
    const l = this.magnitude()
    return l === 0 ? this : this.scale(1 / l)
  }

  rotateZ(angle: number): this {
    const cos = Math.cos(angle)
    const sin = Math.sin(angle)
    const { x, y } = this
    this.x = x * cos - y * sin
    this.y = x * sin + y * cos
    return this
  }

  scale(sx: number, sy: number = sx, sz: number = sx): this {
    this.x *= sx
    this.y *= sy
    this.z *= sz
    return this
  }

  add(v: Vector3): this {
    this.x += v.x
    this.y += v.y
    this.z += v.z ?? 0
    return this
  }

  dotProduct(w: Vector3): number {
    return this.x * w.x + this.y * w.y + this.z * (w.z ?? 0)
  }

  crossProduct(w: Vector3): Vector {
    const wz = w.z ?? 0
    return new Vector(this.y * wz - this.z * w.y, this.z * w.x - this.x * wz, this.x * w.y - this.y * w.x)
  }

  crossDot(w: Point): number {
    return cross(this, w)
  }

  angle(): number {
    return readAngle(this.x, this.y)
  }

  /** The coordinate of `p` on an axis in this direction. */
  getPointCoordinateOnVector(p: Vector3): number {
    return this.dotProduct(p) / this.magnitude()
  }
}

export function areVectorsSameDirection(a: Point, b: Point): boolean {
  const u1 = unit(a)
  const u2 = unit(b)
  return numberEqual(cross(u1, u2), 0, 1e-7) && dot(u1, u2) > 0
}

/**
 * Whether the test point is seen from the vertex inside the smaller angle of the two arms. For opposite arms this is
 * the half turn counter-clockwise from the second arm.
 */
export function isPointInAngle(arm1: Point, arm2: Point, vertex: Point, test: Point): boolean {
  const direction = (p: Point) => Math.atan2(p.y - vertex.y, p.x - vertex.x)
  let l = direction(arm1)
  let d = direction(arm2)
  const h = direction(test)
  if (sweepBetween(d, l) <= sweepBetween(l, d)) [l, d] = [d, l]
  if (numberEqual(d - l, Math.PI, 1e-7)) return true
  const tol = toRadian(0.1)
  return d < l ? h < d + tol || h > l - tol : h > l - tol && h < d + tol
}
