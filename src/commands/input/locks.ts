import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, pointTowards, polar } from '#geometry/base/vec.ts'

/** What was typed and stays, while the pointer gives the rest. */
export class InputLocks {
  position?: Point
  /** Degrees, counter-clockwise from the user's x axis. */
  angle?: number
  length?: number

  constructor(
    /** Direction of the user's x axis, in radians. */
    private readonly axis: () => number = () => 0,
  ) {}

  get isLocked(): boolean {
    return this.position !== undefined || this.angle !== undefined || this.length !== undefined
  }

  clear(): void {
    this.position = undefined
    this.angle = undefined
    this.length = undefined
  }

  /** The point that stands for the cursor. The first lock in this order decides alone. */
  getEndPos(start: Point | undefined, cursor: Point): Point {
    if (this.position) return { ...this.position }
    if (start && this.angle !== undefined)
      return polar(start, distance(start, cursor), toRadian(this.angle) + this.axis())
    if (start && this.length !== undefined) return pointTowards(start, cursor, this.length)
    return { x: cursor.x, y: cursor.y }
  }

  /** So far from the start, where the cursor or a typed angle leads. A negative length goes the other way. */
  getPointAt(start: Point, cursor: Point, length: number): Point {
    if (this.angle === undefined) return pointTowards(start, cursor, length)
    return polar(start, length, toRadian(this.angle) + this.axis())
  }

  /** The same with a typed length and a typed angle together. */
  bend(start: Point | undefined, mouse: Point): Point {
    const { angle, length } = this
    if (!start || angle === undefined || length === undefined || this.position) return this.getEndPos(start, mouse)
    return this.getPointAt(start, mouse, length)
  }
}
