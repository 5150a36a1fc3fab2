import { Ax2d } from './ax2d.ts'
import { Dir2d } from './dir2d.ts'
import { Pnt2d } from './pnt2d.ts'
import type { Trsf2d } from './trsf2d.ts'
import { Vec2d } from './vec2d.ts'
import type { Coordinates2d } from './xy.ts'

/** A coordinate system of the plane; y is a quarter turn from x, to either side. */
export class Ax22d {
  readonly point: Pnt2d
  readonly vxdir: Dir2d
  readonly vydir: Dir2d

  /** The second direction, or `sense`, only says to which side y lies; true is counter-clockwise. */
  constructor(...args: [point: Pnt2d, vxdir: Dir2d, side: Coordinates2d] | [axis: Ax2d, sense: boolean]) {
    const [first, second, side] = args
    this.point = new Pnt2d(first instanceof Ax2d ? first.loc : first)
    this.vxdir = new Dir2d(first instanceof Ax2d ? first.dir : (second as Dir2d))
    const isLeft = side ? this.vxdir.coord.crossed(side.coord) >= 0 : second === true
    const left = this.vxdir.coord.turned()
    this.vydir = new Dir2d(isLeft ? left : left.reverse())
  }

  /** A copy that shares nothing with this one. */
  clone(): Ax22d {
    return new Ax22d(this.point, this.vxdir, this.vydir)
  }

  location(): Pnt2d {
    return this.point
  }

  xDirection(): Dir2d {
    return this.vxdir
  }

  yDirection(): Dir2d {
    return this.vydir
  }

  xAxis(): Ax2d {
    return new Ax2d(this.point, this.vxdir).clone()
  }

  /** By a vector, or from one point to another. */
  translate(...args: [Coordinates2d] | [from: Coordinates2d, to: Coordinates2d]): void {
    this.point.translate(args.length === 2 ? new Vec2d(...args) : args[0])
  }

  mirror(mirror: Pnt2d | Ax2d): void {
    for (const part of [this.point, this.vxdir, this.vydir]) part.mirror(mirror)
  }

  transform(trsf: Trsf2d): void {
    for (const part of [this.point, this.vxdir, this.vydir]) part.transform(trsf)
  }
}
