/*
 * Holds a place in the plane as one coordinate pair that every move writes into, so the pair
 * itself is never exchanged.
 */
import type { Ax2d } from './ax2d.ts'
import type { Trsf2d } from './trsf2d.ts'
import { Coordinates2d, type Pair, pairOf, reflected, Xy } from './xy.ts'

/** A place in the plane. */
export class Pnt2d extends Coordinates2d {
  readonly coord: Xy

  constructor(...args: [x: number, y: number] | [Coordinates2d | Pair] | []) {
    super()
    this.coord = args.length === 2 ? new Xy(...args) : args.length ? new Xy(pairOf(args[0])) : new Xy()
  }

  distance(other: Pnt2d): number {
    return this.coord.subtracted(other.coord).modulus()
  }

  translate(by: Coordinates2d): void {
    this.coord.add(by.coord)
  }

  transform(trsf: Trsf2d): void {
    trsf.transforms(this.coord)
  }

  /** In a point, or in the line of an axis. */
  mirror(mirror: Pnt2d | Ax2d): void {
    const isPoint = mirror instanceof Pnt2d
    const { coord: place } = isPoint ? mirror : mirror.location()
    // Without a direction the mirror is a point. In the line y = 1 with its location at (0, 1),
    // (3, 5) has the way (3, 4), which becomes (3, -4) and ends at (3, -3).
    const image = reflected(this.coord.subtracted(place), isPoint ? undefined : mirror.direction().coord).add(place)
    this.coord.setCoord(image.x, image.y)
  }
}
