import { type BufferAttribute, type Matrix4, type Plane, Vector3 } from 'three'
import type { Spot } from './outlines.ts'

const a = new Vector3()
const b = new Vector3()

/** The plane of a cut with two axes in it, about the point that is nearest to the origin. */
export class Sheet {
  readonly across: Vector3
  readonly up: Vector3
  readonly origin: Vector3

  constructor(readonly plane: Plane) {
    const { normal } = plane
    this.origin = plane.coplanarPoint(new Vector3())
    const side = Math.abs(normal.z) < 0.9 ? new Vector3(0, 0, 1) : new Vector3(0, 1, 0)
    this.across = side.cross(normal).normalize()
    this.up = normal.clone().cross(this.across)
  }

  /** The same plane as a part sees it that this matrix places. */
  planeBefore(matrix: Matrix4): Plane {
    return this.plane.clone().applyMatrix4(matrix.clone().invert())
  }

  /** A point of the way from one corner to another, which lies in the plane. */
  between(corners: BufferAttribute, from: number, to: number, share: number, matrix: Matrix4): Spot {
    a.fromBufferAttribute(corners, from)
    b.fromBufferAttribute(corners, to)
    return this.spotOf(a.lerp(b, share).applyMatrix4(matrix))
  }

  spotOf(point: Vector3): Spot {
    const offset = b.copy(point).sub(this.origin)
    return [offset.dot(this.across), offset.dot(this.up)]
  }

  pointOf([x, y]: Spot): Vector3 {
    return this.origin.clone().addScaledVector(this.across, x).addScaledVector(this.up, y)
  }
}
