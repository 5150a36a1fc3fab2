import { Ax1 } from './ax1.ts'
import { Dir } from './dir.ts'
import { Pnt } from './pnt.ts'

/** A straight line in space. */
export class Lin {
  constructor(private readonly pos: Ax1) {}

  position(): Ax1 {
    return this.pos
  }

  /** The way from the line to a point, square to the line. */
  private wayTo(point: Pnt) {
    const way = point.xyz().subtracted(this.pos.location().coord)
    const along = this.pos.direction().xyz()
    return way.subtracted(along.multiply(along.dot(way)))
  }

  distance(point: Pnt): number {
    return this.wayTo(point).modulus()
  }

  /** The line through a point that crosses this one at a right angle; it runs towards the point. */
  normal(point: Pnt): Lin {
    return new Lin(new Ax1(new Pnt(point), new Dir(this.wayTo(point))))
  }
}
