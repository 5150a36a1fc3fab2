import { Ax1 } from './ax1.ts'
import { Angular } from './constants.ts'
import { Dir } from './dir.ts'
import { Frame } from './frame.ts'
import type { Pnt } from './pnt.ts'
import { Vec } from './vec.ts'
import type { HasTriple } from './xyz.ts'

/** Some direction across another one, for which the smallest coordinate is left out. */
function across({ coord: { x, y, z } }: Dir): Dir {
  const [a, b, c] = [x, y, z].map(Math.abs)
  if (b <= a && b <= c) return a > c ? new Dir(-z, 0, x) : new Dir(z, 0, -x)
  if (a <= b && a <= c) return b > c ? new Dir(0, -z, y) : new Dir(0, z, -y)
  return a > b ? new Dir(-y, x, 0) : new Dir(y, -x, 0)
}

/** A right-handed coordinate system. */
export class Ax2 extends Frame {
  /** The x direction is the part of the hint that lies across the main direction; without one it is chosen. */
  constructor(...args: [location: Pnt | Ax1, direction: Dir, hint?: HasTriple] | []) {
    super()
    if (!args.length) return
    const [location, direction, hint] = args
    this.axis = location instanceof Ax1 ? location : new Ax1(location, direction)
    this.vxdir = hint ? direction.crossCrossed(hint, direction) : across(direction)
    this.vydir = direction.crossed(this.vxdir)
  }

  setAxis(axis: Ax1): void {
    this.fit(axis.dir)
    this.axis = axis
  }

  setDirection(direction: Dir): void {
    this.fit(direction)
    this.axis.dir = direction
  }

  setXDirection(direction: Dir): void {
    this.vxdir = this.direction().crossCrossed(direction, this.direction())
    this.vydir = this.direction().crossed(this.vxdir)
  }

  /** Turns x and y to a new main direction. */
  private fit(direction: Dir): void {
    const along = direction.dot(this.vxdir)
    const isAlong = Math.abs(Math.abs(along) - 1) <= Angular
    const hint = !isAlong ? this.vxdir : along > 0 ? this.vydir : this.direction()
    this.vxdir = direction.crossCrossed(hint, direction)
    this.vydir = direction.crossed(this.vxdir)
  }

  /** Whether another plane is this one, or the line of an axis lies in it. */
  isCoplanar(other: Ax2 | Ax1, linearTolerance: number, angularTolerance: number): boolean {
    const isAxis = other instanceof Ax1
    if (!isAxis && !(other instanceof Ax2)) return false
    const height = this.direction().dot(new Vec(this.location(), other.location()))
    if (Math.abs(height) > linearTolerance) return false
    return isAxis ? other.isNormal(this.axis, angularTolerance) : other.axis.isParallel(this.axis, angularTolerance)
  }
}
