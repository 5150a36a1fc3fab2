/*
 * Keeps a vector as three numbers of its own and leaves the arithmetic on them to Xyz. Setting,
 * adding, multiplying and transforming change the vector itself, while the cross product comes
 * back as a new one. Comparison goes by length first, then by the angle, which is worked out from
 * the cross and dot products.
 */
import { Coordinates } from './coordinates.ts'
import type { Trsf } from './trsf.ts'
import { hasTriple, type HasTriple, type Triple, Xyz } from './xyz.ts'

/** A way through space, from nowhere in particular; it may have no length. */
export class Vec extends Coordinates {
  readonly coord: Xyz

  /** Two points give the way from the first to the second. */
  constructor(
    ...args: [x: number, y: number, z: number] | [from: HasTriple, to: HasTriple] | [HasTriple | Triple] | []
  ) {
    super()
    if (args.length === 3) this.coord = new Xyz(...args)
    else if (args.length === 2) this.coord = Xyz.of(args[1].coord).subtracted(args[0].coord)
    else this.coord = args[0] ? Xyz.of(hasTriple(args[0]) ? args[0].coord : args[0]) : new Xyz()
  }

  setCoord(x: number, y: number, z: number): void {
    this.coord.setCoord(x, y, z)
  }

  setX(value: number): void {
    this.coord.x = value
  }

  setY(value: number): void {
    this.coord.y = value
  }

  setZ(value: number): void {
    this.coord.z = value
  }

  magnitude(): number {
    return this.coord.modulus()
  }

  dot(other: HasTriple): number {
    return this.coord.dot(other.coord)
  }

  crossed(other: HasTriple): Vec {
    return new Vec(this.coord.crossed(other.coord))
  }

  /** From 0 to π. */
  angle(other: Vec): number {
    // Neither length has to be 1: (1, 0, 0) and (0, 2, 0) give atan2(2, 0), which is π/2.
    return Math.atan2(this.crossed(other).magnitude(), this.dot(other))
  }

  isEqual(other: Vec, linearTolerance: number, angularTolerance: number): boolean {
    const [own, its] = [this.magnitude(), other.magnitude()]
    if (Math.abs(own - its) > linearTolerance) return false
    // A vector no longer than the tolerance has no dependable direction, so lengths 0.005 and
    // 0.012 at tolerance 0.01 count as equal whatever the angle.
    return Math.min(own, its) <= linearTolerance || this.angle(other) <= angularTolerance
  }

  add(other: HasTriple): void {
    this.coord.add(other.coord)
  }

  multiply(factor: number): void {
    this.coord.multiply(factor)
  }

  /** A sum in which a number multiplies the vector after it. */
  setLinearForm(...terms: (number | Vec)[]): void {
    this.coord.setLinearForm(...terms.map((term) => (typeof term === 'number' ? term : term.coord)))
  }

  /** Moving doesn't change it. */
  transform(trsf: Trsf): void {
    const form = trsf.form()
    if (form === 'Identity' || form === 'Translation') return
    // A point mirror has the identity matrix and scale −1, so reversing gives what the full
    // product would.
    if (form === 'PntMirror') this.coord.reverse()
    else if (form === 'Scale') this.coord.multiply(trsf.scaleFactor())
    else this.coord.multiply(trsf.vectorialPart())
  }
}
