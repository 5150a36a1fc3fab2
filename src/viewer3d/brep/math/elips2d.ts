import { Ax2d } from './ax2d.ts'
import { Conic2d } from './conic2d.ts'
import { Dir2d } from './dir2d.ts'
import { Pnt2d } from './pnt2d.ts'

/** An ellipse in the plane. */
export class Elips2d extends Conic2d {
  protected readonly sign = 1

  eccentricity(): number {
    return Math.sqrt(this.majorRadius ** 2 - this.minorRadius ** 2) / this.majorRadius
  }

  /** The directrix on the side away from the x direction; an ellipse without a placement has none. */
  directrix2(): Ax2d | undefined {
    if (!this.pos) return undefined
    const away = this.pos.xDirection().xy()
    const place = away.multiply(-this.majorRadius / this.eccentricity()).add(this.pos.location().coord)
    return new Ax2d(new Pnt2d(place), new Dir2d(this.pos.yDirection()))
  }
}
