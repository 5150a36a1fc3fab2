import type { Ax2d } from './ax2d.ts'
import type { Trsf2d } from './trsf2d.ts'
import { Coordinates2d, type Pair, pairOf, reflected, Xy } from './xy.ts'

/** A direction in the plane; its pair always has length 1. */
export class Dir2d extends Coordinates2d {
  readonly coord: Xy

  constructor(...args: [x: number, y: number] | [Coordinates2d | Pair] | []) {
    super()
    const [given] = args
    if (given instanceof Dir2d) this.coord = given.xy()
    else if (args.length === 2) this.coord = new Xy(...args).normalize()
    else this.coord = args.length ? new Xy(pairOf(args[0])).normalize() : new Xy(0, 1)
  }

  setCoord(x: number, y: number): void {
    this.coord.setCoord(x, y).normalize()
  }

  /** Positive when the other lies counter-clockwise from this one. */
  crossed(other: Dir2d): number {
    return this.coord.crossed(other.coord)
  }

  transform(trsf: Trsf2d): void {
    const { x, y } = this.xy().multiply(trsf.hVectorialPart()).multiply(trsf.scaleFactor())
    this.setCoord(x, y)
  }

  /** In a point, or in the line of an axis. */
  mirror(mirror: Coordinates2d | Ax2d): void {
    const { x, y } = reflected(this.coord, mirror instanceof Coordinates2d ? undefined : mirror.direction().coord)
    this.setCoord(x, y)
  }
}
