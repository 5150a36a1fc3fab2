/*
 * Holds a point and a direction and changes them in place. The accessors and setters pass the
 * objects themselves, so whoever shares one sees later moves; clone is the way to get an
 * independent axis.
 */
import { Dir } from './dir.ts'
import type { Mirror } from './mirrors.ts'
import { Pnt } from './pnt.ts'
import type { Trsf } from './trsf.ts'
import { type HasTriple, isTriple, type Triple } from './xyz.ts'

/** A place and a direction. */
export class Ax1 {
  loc: Pnt
  dir: Dir

  /** A point and a direction are taken as they are, plain coordinates are copied. */
  constructor(loc?: Pnt | Triple, dir?: Dir | Triple) {
    // Both must be given: a location without a direction is dropped, and the defaults are used for
    // both.
    const isGiven = loc && dir
    this.loc = isGiven ? (isTriple(loc) ? new Pnt(loc) : loc) : new Pnt()
    this.dir = isGiven ? (isTriple(dir) ? new Dir(dir) : dir) : new Dir()
  }

  /**
   * The constructor keeps instances it is given, so the copies have to be made here.
   */
  clone(): Ax1 {
    return new Ax1(new Pnt(this.loc), new Dir(this.dir))
  }

  location(): Pnt {
    return this.loc
  }

  direction(): Dir {
    return this.dir
  }

  setLocation(point: Pnt): void {
    this.loc = point
  }

  setDirection(direction: Dir): void {
    this.dir = direction
  }

  isParallel(other: Ax1, angularTolerance: number): boolean {
    const angle = this.dir.angle(other.dir)
    // Opposite directions count as parallel too: an angle of 179° is compared as 1°.
    return Math.min(angle, Math.PI - angle) <= angularTolerance
  }

  isNormal(other: Ax1, angularTolerance: number): boolean {
    return Math.abs(this.dir.angle(other.dir) - Math.PI / 2) <= angularTolerance
  }

  translate(by: HasTriple): void {
    this.loc.translate(by)
  }

  mirror(mirror: Mirror): void {
    this.loc.mirror(mirror)
    this.dir.mirror(mirror)
  }

  transform(trsf: Trsf): void {
    this.loc.transform(trsf)
    this.dir.transform(trsf)
  }
}
