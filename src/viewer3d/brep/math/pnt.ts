/*
 * Holds a place as one coordinate object that is created with the point and never replaced;
 * moving, transforming and mirroring write into it.
 */
import { Coordinates } from './coordinates.ts'
import { type Mirror, mirrored, placeOf } from './mirrors.ts'
import type { Trsf } from './trsf.ts'
import { hasTriple, type HasTriple, type Triple, Xyz } from './xyz.ts'

/** A place in space. */
export class Pnt extends Coordinates {
  readonly coord: Xyz

  constructor(...args: [x: number, y: number, z: number] | [HasTriple | Triple] | []) {
    super()
    if (args.length === 3) this.coord = new Xyz(...args)
    else this.coord = args[0] ? Xyz.of(hasTriple(args[0]) ? args[0].coord : args[0]) : new Xyz()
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

  distance(other: Pnt): number {
    return this.coord.subtracted(other.coord).modulus()
  }

  translate(by: HasTriple): void {
    this.coord.add(by.coord)
  }

  transform(trsf: Trsf): void {
    trsf.transforms(this.coord)
  }

  mirror(mirror: Mirror): void {
    const place = placeOf(mirror)
    // For (0, 2, -1) and the mirror point (1, 0, 0) the way is (-1, 2, -1), its image (1, -2, 1),
    // and the result (2, -2, 1).
    const { x, y, z } = mirrored(this.coord.subtracted(place), mirror).add(place)
    this.coord.setCoord(x, y, z)
  }
}
