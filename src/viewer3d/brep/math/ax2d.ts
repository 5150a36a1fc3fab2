import { Dir2d } from './dir2d.ts'
import { Pnt2d } from './pnt2d.ts'
import type { Trsf2d } from './trsf2d.ts'
import type { Coordinates2d } from './xy.ts'
import { Vec2d } from './vec2d.ts'

/** A place and a direction in the plane. */
export class Ax2d {
  constructor(
    readonly loc = new Pnt2d(),
    readonly dir = new Dir2d(),
  ) {}

  /** A copy that shares nothing with this one. */
  clone(): Ax2d {
    return new Ax2d(new Pnt2d(this.loc), new Dir2d(this.dir))
  }

  location(): Pnt2d {
    return this.loc
  }

  direction(): Dir2d {
    return this.dir
  }

  /** By a vector, or from one point to another. */
  translate(...args: [Coordinates2d] | [from: Coordinates2d, to: Coordinates2d]): void {
    this.loc.translate(args.length === 2 ? new Vec2d(...args) : args[0])
  }

  mirror(mirror: Pnt2d | Ax2d): void {
    this.loc.mirror(mirror)
    this.dir.mirror(mirror)
  }

  transform(trsf: Trsf2d): void {
    this.loc.transform(trsf)
    this.dir.transform(trsf)
  }
}
