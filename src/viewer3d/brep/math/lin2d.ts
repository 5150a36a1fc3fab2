import { Ax2d } from './ax2d.ts'
import { Dir2d } from './dir2d.ts'
import { Pnt2d } from './pnt2d.ts'

/** A straight line in the plane. */
export class Lin2d {
  readonly pos: Ax2d

  /** a·x + b·y + c = 0, or a point with a direction, or an axis. */
  constructor(...args: [a: number, b: number, c: number] | [point: Pnt2d, direction: Dir2d] | [Ax2d] | []) {
    if (args.length === 3) {
      const [a, b, c] = args
      const square = a * a + b * b
      this.pos = new Ax2d(new Pnt2d((-a * c) / square, (-b * c) / square), new Dir2d(-b, a))
    } else if (args.length === 2) this.pos = new Ax2d(...args)
    else this.pos = args[0] ?? new Ax2d()
  }
}
