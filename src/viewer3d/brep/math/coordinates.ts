import { Xyz } from './xyz.ts'

/** Points, directions and vectors: all hold one triple, which they never hand out. */
export abstract class Coordinates {
  abstract readonly coord: Xyz

  x(): number {
    return this.coord.x
  }

  y(): number {
    return this.coord.y
  }

  z(): number {
    return this.coord.z
  }

  xyz(): Xyz {
    return Xyz.of(this.coord)
  }
}
