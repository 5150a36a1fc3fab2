import { resolution } from './constants.ts'
import { type EulerSequence, translateEulerSequence } from './eulerSequence.ts'
import { Mat } from './mat.ts'
import { Vec } from './vec.ts'
import { type HasTriple, Xyz } from './xyz.ts'

type Four = [x: number, y: number, z: number, w: number]

/** Below it the first and the last axis of three angles lie in one line. */
const ALIGNED = 2 ** -48

/** A rotation. */
export class Quaternion {
  x = 0
  y = 0
  z = 0
  w = 1

  /**
   * Four numbers; an axis and an angle; the shortest turn from one vector to another, with a third one to help where they
   * are opposite; a matrix; another quaternion.
   */
  constructor(...args: Four | [HasTriple, HasTriple, HasTriple?] | [HasTriple, number] | [Mat | Quaternion] | []) {
    if (args.length === 4) this.set(...args)
    else if (args.length === 1) args[0] instanceof Quaternion ? this.set(args[0]) : this.setMatrix(args[0])
    else if (args.length && typeof args[1] === 'number') this.setVectorAndAngle(args[0], args[1])
    else if (args.length) this.setRotation(...(args as [HasTriple, HasTriple, HasTriple?]))
  }

  set(...args: Four | [Quaternion]): void {
    const { x, y, z, w } = args.length === 1 ? args[0] : { x: args[0], y: args[1], z: args[2], w: args[3] }
    Object.assign(this, { x, y, z, w })
  }

  setIdent(): void {
    this.set(0, 0, 0, 1)
  }

  squareNorm(): number {
    return this.x ** 2 + this.y ** 2 + this.z ** 2 + this.w ** 2
  }

  scale(factor: number): void {
    this.set(this.x * factor, this.y * factor, this.z * factor, this.w * factor)
  }

  normalize(): void {
    this.scale(1 / Math.sqrt(this.squareNorm()))
  }

  setVectorAndAngle(axis: HasTriple, angle: number): void {
    const { x, y, z } = Xyz.of(axis.coord)
      .normalize()
      .multiply(Math.sin(angle / 2))
    this.set(x, y, z, Math.cos(angle / 2))
  }

  /** Writes the axis into the argument and returns the angle. */
  getVectorAndAngle(axis: { setCoord(x: number, y: number, z: number): void }): number {
    const { x, y, z, w } = this
    const length = Math.hypot(x, y, z)
    if (length <= resolution()) {
      axis.setCoord(0, 0, 1)
      return 0
    }
    axis.setCoord(x / length, y / length, z / length)
    return w < 0 ? 2 * Math.atan2(-length, -w) : 2 * Math.atan2(length, w)
  }

  /** The shortest turn from one direction to another. */
  setRotation(from: HasTriple, to: HasTriple, help?: HasTriple): void {
    const start = Xyz.of(from.coord)
    const { x, y, z } = start.crossed(to.coord)
    this.set(x, y, z, start.dot(to.coord))
    this.normalize()
    // One more halves the angle, once the length is 1 again.
    this.w += 1
    if (this.w <= resolution()) {
      const across = help?.coord ?? (start.z ** 2 > start.x ** 2 ? new Xyz(1, 0, 0) : new Xyz(0, 0, 1))
      const axis = start.crossed(across)
      this.set(axis.x, axis.y, axis.z, this.w)
    }
    this.normalize()
  }

  /** Of a matrix that turns. The largest of the four parts comes first, so that nothing is divided by what is nearly 0. */
  setMatrix(matrix: Mat): void {
    const m = (row: number, column: number) => matrix.value(row, column)
    const [a, b, c] = [m(1, 1), m(2, 2), m(3, 3)]
    let largest: number
    if (a + b + c > 0) {
      largest = a + b + c + 1
      this.set(m(3, 2) - m(2, 3), m(1, 3) - m(3, 1), m(2, 1) - m(1, 2), largest)
    } else if (a > b && a > c) {
      largest = 1 + a - b - c
      this.set(largest, m(1, 2) + m(2, 1), m(1, 3) + m(3, 1), m(3, 2) - m(2, 3))
    } else if (b > c) {
      largest = 1 + b - a - c
      this.set(m(1, 2) + m(2, 1), largest, m(2, 3) + m(3, 2), m(1, 3) - m(3, 1))
    } else {
      largest = 1 + c - a - b
      this.set(m(1, 3) + m(3, 1), m(2, 3) + m(3, 2), largest, m(2, 1) - m(1, 2))
    }
    this.scale(0.5 / Math.sqrt(largest))
  }

  getMatrix(): Mat {
    const { x, y, z, w } = this
    const s = 2 / this.squareNorm()
    return new Mat(
      1 - s * (y * y + z * z),
      s * (x * y - w * z),
      s * (x * z + w * y),
      s * (x * y + w * z),
      1 - s * (x * x + z * z),
      s * (y * z - w * x),
      s * (x * z - w * y),
      s * (y * z + w * x),
      1 - s * (x * x + y * y),
    )
  }

  /** With a quaternion on its right it becomes their product; a vector comes back turned. */
  multiply(other: Quaternion): void
  multiply(other: HasTriple): Vec
  multiply(other: Quaternion | HasTriple): Vec | void {
    if (other instanceof Quaternion) this.set(this.multiplied(other))
    else return new Vec(Xyz.of(other.coord).multiply(this.getMatrix()))
  }

  multiplied({ x, y, z, w }: Quaternion): Quaternion {
    return new Quaternion(
      this.w * x + this.x * w + this.y * z - this.z * y,
      this.w * y + this.y * w + this.z * x - this.x * z,
      this.w * z + this.z * w + this.x * y - this.y * x,
      this.w * w - this.x * x - this.y * y - this.z * z,
    )
  }

  setEulerAngles(sequence: EulerSequence, alpha: number, beta: number, gamma: number): void {
    const { i, j, k, isOdd, isTwoAxes, isExtrinsic } = translateEulerSequence(sequence)
    const [a, c] = isExtrinsic ? [alpha, gamma] : [gamma, alpha]
    const b = isOdd ? -beta : beta
    const [ci, cj, ch] = [a, b, c].map((angle) => Math.cos(angle / 2))
    const [si, sj, sh] = [a, b, c].map((angle) => Math.sin(angle / 2))
    const [cc, cs, sc, ss] = [ci * ch, ci * sh, si * ch, si * sh]
    /** The parts by number: w, then those of the three axes. */
    const parts = [0, 0, 0, 0]
    if (isTwoAxes) {
      parts[i] = cj * (cs + sc)
      parts[j] = sj * (cc + ss)
      parts[k] = sj * (cs - sc)
      parts[0] = cj * (cc - ss)
    } else {
      parts[i] = cj * sc - sj * cs
      parts[j] = cj * ss + sj * cc
      parts[k] = cj * cs - sj * sc
      parts[0] = cj * cc + sj * ss
    }
    if (isOdd) parts[j] = -parts[j]
    const [w, x, y, z] = parts
    this.set(x, y, z, w)
  }

  /** Angles that `setEulerAngles` makes the same rotation of. */
  getEulerAngles(sequence: EulerSequence): [alpha: number, beta: number, gamma: number] {
    const { i, j, k, isOdd, isTwoAxes, isExtrinsic } = translateEulerSequence(sequence)
    const matrix = this.getMatrix()
    const m = (row: number, column: number) => matrix.value(row, column)
    /** What is left in a row once the turn about the first axis is taken back. */
    const rest = (row: number, alpha: number) => Math.cos(alpha) * m(row, j) - Math.sin(alpha) * m(row, k)
    const [across, along] = isTwoAxes
      ? [Math.hypot(m(i, j), m(i, k)), m(i, i)]
      : [-m(k, i), Math.hypot(m(i, i), m(j, i))]
    let [first, last] = [Math.atan2(-m(j, k), m(j, j)), 0]
    if ((isTwoAxes ? across : along) > ALIGNED) {
      first = isTwoAxes ? Math.atan2(m(i, j), m(i, k)) : Math.atan2(m(k, j), m(k, k))
      // Where the axes nearly lie in one line, the first angle is uncertain: the last one makes up for it.
      last = Math.atan2(isTwoAxes ? rest(k, first) : -rest(i, first), rest(j, first))
    }
    const angles = [first, Math.atan2(across, along), last]
    const [alpha, beta, gamma] = isOdd ? angles.map((angle) => -angle) : angles
    return isExtrinsic ? [alpha, beta, gamma] : [gamma, beta, alpha]
  }
}
