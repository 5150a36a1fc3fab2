/** Where a curve or surface stands; transformations and mirrors are those of the plane or of space. */
interface Placement<T, M, V> {
  clone(): this
  transform(trsf: T): void
  translate(...way: [V] | [from: V, to: V]): void
  mirror(mirror: M): void
}

/** Ellipses and whatever else has a placement and two radii. Operations that give a copy leave the original alone. */
export abstract class TwoRadii<P extends Placement<T, M, V>, T extends { scaleFactor(): number }, M, V> {
  pos?: P
  majorRadius = Number.POSITIVE_INFINITY
  minorRadius = Number.NEGATIVE_INFINITY

  protected put(pos: P, majorRadius: number, minorRadius: number): void {
    this.pos = pos
    this.majorRadius = majorRadius
    this.minorRadius = minorRadius
  }

  private copy(): this {
    const copy = Object.create(Object.getPrototypeOf(this)) as this
    return Object.assign(copy, this, { pos: this.pos?.clone() })
  }

  transformed(trsf: T): this {
    const copy = this.copy()
    copy.pos?.transform(trsf)
    copy.majorRadius = Math.abs(this.majorRadius * trsf.scaleFactor())
    copy.minorRadius = Math.abs(this.minorRadius * trsf.scaleFactor())
    return copy
  }

  translated(...way: [V] | [from: V, to: V]): this {
    const copy = this.copy()
    copy.pos?.translate(...way)
    return copy
  }

  mirrored(mirror: M): this {
    const copy = this.copy()
    copy.pos?.mirror(mirror)
    return copy
  }
}
