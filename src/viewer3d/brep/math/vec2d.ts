import type { Ax2d } from './ax2d.ts'
import { resolution } from './constants.ts'
import { Coordinates2d, type Pair, pairOf, reflected, Xy } from './xy.ts'

/** A way through the plane, from nowhere in particular; it may have no length. */
export class Vec2d extends Coordinates2d {
  readonly coord: Xy

  /** Two points give the way from the first to the second. */
  constructor(
    ...args: [x: number, y: number] | [from: Coordinates2d, to: Coordinates2d] | [Coordinates2d | Pair] | []
  ) {
    super()
    const [first, second] = args
    if (typeof first === 'number') this.coord = new Xy(first, second as number)
    else if (second) this.coord = (second as Coordinates2d).coord.subtracted((first as Coordinates2d).coord)
    else this.coord = first ? new Xy(pairOf(first)) : new Xy()
  }

  magnitude(): number {
    return this.coord.modulus()
  }

  dot(other: Vec2d): number {
    return this.coord.dot(other.coord)
  }

  /** The angle by which it turns to the other one, from −π up to π; opposite vectors are −π apart. */
  angle(other: Vec2d): number {
    const angle = Math.atan2(this.coord.crossed(other.coord), this.dot(other))
    return angle === Math.PI ? -Math.PI : angle
  }

  isEqual(other: Vec2d, linearTolerance: number, angularTolerance: number): boolean {
    const [own, its] = [this.magnitude(), other.magnitude()]
    if (Math.abs(own - its) > linearTolerance) return false
    return Math.min(own, its) <= linearTolerance || Math.abs(this.angle(other)) <= angularTolerance
  }

  /** A sum in which a number multiplies the vector after it. */
  setLinearForm(...terms: (number | Vec2d)[]): void {
    this.coord.setLinearForm(...terms.map((term) => (typeof term === 'number' ? term : term.coord)))
  }

  /** In a line along an axis or another vector; one without length changes nothing. */
  mirror(mirror: Ax2d | Vec2d): void {
    const along = new Xy((mirror instanceof Vec2d ? mirror : mirror.direction()).coord)
    if (along.modulus() <= resolution()) return
    const { x, y } = reflected(this.coord, along.normalize())
    this.coord.setCoord(x, y)
  }
}
