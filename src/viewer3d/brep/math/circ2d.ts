import { Ax22d } from './ax22d.ts'
import { Ax2d } from './ax2d.ts'

/** A circle in the plane. */
export class Circ2d {
  pos?: Ax22d
  radius = Number.POSITIVE_INFINITY

  /** `sense` says to which side the y direction lies: true is counter-clockwise. */
  constructor(...args: [axis: Ax2d, radius: number, sense: boolean] | [frame: Ax22d, radius: number] | []) {
    if (!args.length) return
    const [place, radius, sense = true] = args
    this.pos = place instanceof Ax2d ? new Ax22d(place, sense) : place
    this.radius = radius
  }
}
