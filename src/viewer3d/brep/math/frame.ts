import { Ax1 } from './ax1.ts'
import { Dir } from './dir.ts'
import type { Mirror } from './mirrors.ts'
import type { Pnt } from './pnt.ts'
import type { Trsf } from './trsf.ts'
import { Vec } from './vec.ts'
import type { HasTriple } from './xyz.ts'

/** A coordinate system: an axis with two directions across it. */
export abstract class Frame {
  axis = new Ax1()
  vxdir = new Dir()
  vydir = new Dir()

  location(): Pnt {
    return this.axis.loc
  }

  direction(): Dir {
    return this.axis.dir
  }

  xDirection(): Dir {
    return this.vxdir
  }

  yDirection(): Dir {
    return this.vydir
  }

  /** A copy that shares no point or direction with this one. */
  clone(): this {
    const copy = Object.create(Object.getPrototypeOf(this)) as this
    return Object.assign(copy, { axis: this.axis.clone(), vxdir: new Dir(this.vxdir), vydir: new Dir(this.vydir) })
  }

  /** By a vector, or from one point to another. */
  translate(...args: [HasTriple] | [from: HasTriple, to: HasTriple]): void {
    this.axis.translate(args.length === 2 ? new Vec(...args) : args[0])
  }

  translated(...args: [HasTriple] | [from: HasTriple, to: HasTriple]): this {
    const copy = this.clone()
    copy.translate(...args)
    return copy
  }

  /** It stays as right- or left-handed as it was. */
  mirror(mirror: Mirror): void {
    this.change((part) => part.mirror(mirror))
  }

  private change(part: (part: Pnt | Dir) => void): void {
    const isRight = this.vxdir.crossed(this.vydir).dot(this.direction()) > 0
    for (const each of [this.vxdir, this.vydir, this.axis.loc]) part(each)
    this.axis.dir = this.vxdir.crossed(this.vydir)
    if (!isRight) this.axis.dir.reverse()
  }

  mirrored(mirror: Mirror): this {
    const copy = this.clone()
    copy.mirror(mirror)
    return copy
  }

  /** Keeps its hand too. */
  transform(trsf: Trsf): void {
    this.change((part) => part.transform(trsf))
  }

  transformed(trsf: Trsf): this {
    const copy = this.clone()
    copy.transform(trsf)
    return copy
  }
}
