/** A rotation as four plain numbers. */
export class Quaternion {
  x = 0
  y = 0
  z = 0
  w = 1

  constructor(x?: number, y?: number, z?: number, w?: number) {
    this.set(x, y, z, w)
  }

  set(x = 0, y = 0, z = 0, w = 1): this {
    this.x = x
    this.y = y
    this.z = z
    this.w = w
    return this
  }

  /** The axis has length 1. */
  setFromAxisAngle(x: number, y: number, z: number, angle: number): this {
    const sine = Math.sin(angle / 2)
    return this.set(x * sine, y * sine, z * sine, Math.cos(angle / 2))
  }
}
