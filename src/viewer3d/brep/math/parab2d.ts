import { Ax22d } from './ax22d.ts'
import { Ax2d } from './ax2d.ts'
import { Dir2d } from './dir2d.ts'
import { Pnt2d } from './pnt2d.ts'

/** A parabola in the plane; its apex is its location, and it opens along x. */
export class Parab2d {
  pos?: Ax22d
  focalLength = Number.POSITIVE_INFINITY

  /** Made from a directrix and a focus, its y direction lies to the side of the directrix, whatever the sense. */
  constructor(
    ...args:
      | [mirrorAxis: Ax2d, focalLength: number, sense: boolean]
      | [directrix: Ax2d, focus: Pnt2d, sense?: boolean]
      | [frame: Ax22d, focalLength: number]
      | []
  ) {
    if (!args.length) return
    const [place, size, sense = true] = args
    if (size instanceof Pnt2d) this.fit(place as Ax2d, size)
    else {
      this.pos = place instanceof Ax2d ? new Ax22d(place, sense) : place
      this.focalLength = size
    }
  }

  private fit(directrix: Ax2d, focus: Pnt2d): void {
    const along = directrix.direction()
    const offset = focus.coord.subtracted(directrix.location().coord)
    const toFocus = offset.subtracted(along.xy().multiply(along.coord.dot(offset)))
    this.focalLength = toFocus.modulus() / 2
    const apex = focus.coord.subtracted(toFocus.multiply(0.5))
    this.pos = new Ax22d(new Pnt2d(apex), new Dir2d(toFocus), along)
  }
}
