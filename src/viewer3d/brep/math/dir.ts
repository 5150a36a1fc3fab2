/*
 * Keeps a triple at unit length through every change. Methods named in the past tense, such as
 * crossed, return a new direction, while their counterparts change this one, which others may hold
 * as well.
 */
import { Coordinates } from './coordinates.ts'
import { type Mirror, mirrored } from './mirrors.ts'
import type { Trsf } from './trsf.ts'
import { hasTriple, type HasTriple, type Triple, Xyz } from './xyz.ts'

/** A direction in space; its triple always has length 1. */
export class Dir extends Coordinates {
  readonly coord: Xyz

  constructor(...args: [x: number, y: number, z: number] | [HasTriple | Triple] | []) {
    super()
    const [given] = args
    // Another direction already has unit length, so its triple is copied without being normalized
    // again.
    if (given instanceof Dir) this.coord = given.xyz()
    else if (args.length === 3) this.coord = new Xyz(...args).normalize()
    else if (args[0]) this.coord = Xyz.of(hasTriple(args[0]) ? args[0].coord : args[0]).normalize()
    else this.coord = new Xyz(0, 0, 1)
  }

  setCoord(x: number, y: number, z: number): void {
    this.coord.setCoord(x, y, z)
    this.coord.normalize()
  }

  dot(other: HasTriple): number {
    return this.coord.dot(other.coord)
  }

  /** From 0 to π. */
  angle(other: Dir): number {
    // The arctangent of sine and cosine stays accurate near 0 and π, where an arccosine alone
    // would lose digits.
    return Math.atan2(this.coord.crossed(other.coord).modulus(), this.dot(other))
  }

  /**
   * The two must not be parallel, since their product is then zero and has no direction.
   */
  cross(other: HasTriple): void {
    this.coord.cross(other.coord).normalize()
  }

  crossed(other: HasTriple): Dir {
    return new Dir(this.coord.crossed(other.coord))
  }

  /** The cross product with that of the two others. */
  crossCross(first: HasTriple, second: HasTriple): void {
    this.coord.crossCross(first.coord, second.coord).normalize()
  }

  /**
   * Works on a copy because crossCross changes its triple. With z as this and second, and (1, 0,
   * 1) as first, the inner product is (0, -1, 0) and the result (1, 0, 0).
   */
  crossCrossed(first: HasTriple, second: HasTriple): Dir {
    return new Dir(this.xyz().crossCross(first.coord, second.coord))
  }

  reverse(): void {
    this.coord.reverse()
  }

  reversed(): Dir {
    return new Dir(this.xyz().reverse())
  }

  transform(trsf: Trsf): void {
    // Only the vectorial part is applied, as a direction has no place to shift; setCoord then
    // removes any scaling.
    const { x, y, z } = this.xyz().multiply(trsf.vectorialPart())
    this.setCoord(x, y, z)
  }

  mirror(mirror: Mirror): void {
    const { x, y, z } = mirrored(this.xyz(), mirror)
    this.setCoord(x, y, z)
  }
}
