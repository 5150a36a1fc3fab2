/*
 * Builds a parabola from a ready frame and focal length, or derives both from a directrix and a
 * focus; without arguments it has no place and an infinite focal length.
 */
import { Ax1 } from './ax1.ts'
import { Ax2 } from './ax2.ts'
import { Lin } from './lin.ts'
import { Pnt } from './pnt.ts'

/** A parabola in space; its apex is its location, and it opens along x. */
export class Parab {
  pos?: Ax2
  focalLength = Number.POSITIVE_INFINITY

  constructor(...args: [pos: Ax2, focalLength: number] | [directrix: Ax1, focus: Pnt] | []) {
    const [place, size] = args
    if (place instanceof Ax2) {
      this.pos = place
      this.focalLength = size as number
    } else if (place instanceof Ax1) {
      const directrix = new Lin(place)
      const focus = size as Pnt
      this.focalLength = directrix.distance(focus) / 2
      const opening = directrix.normal(focus).position().direction()
      // The apex lies halfway: the x axis as directrix and focus (0, 4, 0) give focal length 2 and
      // apex (0, 2, 0).
      const apex = focus.xyz().subtracted(opening.xyz().multiply(this.focalLength))
      this.pos = new Ax2(new Pnt(apex), opening.crossed(place.direction()), opening)
    }
  }
}
