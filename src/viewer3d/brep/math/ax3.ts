import { Ax1 } from './ax1.ts'
import { Dir } from './dir.ts'
import { Frame } from './frame.ts'
import type { Pnt } from './pnt.ts'
import type { Triple } from './xyz.ts'

/** A coordinate system whose directions are all given; it may be left-handed. */
export class Ax3 extends Frame {
  constructor(location: Pnt | Triple, direction: Dir | Triple, xDirection: Dir | Triple, yDirection: Dir | Triple) {
    super()
    this.axis = new Ax1(location, direction)
    this.vxdir = new Dir(xDirection)
    this.vydir = new Dir(yDirection)
  }
}
