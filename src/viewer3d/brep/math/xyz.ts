import { linearForm } from './linearForm.ts'
import { image, type Rows } from './rows.ts'

export interface Triple {
  x: number
  y: number
  z: number
}

const AXES = ['x', 'y', 'z'] as const
const arrayOf = ({ x, y, z }: Triple) => [x, y, z]

/** Three coordinates. */
export class Xyz implements Triple {
  constructor(
    public x = 0,
    public y = 0,
    public z = 0,
  ) {}

  static of({ x, y, z }: Triple): Xyz {
    return new Xyz(x, y, z)
  }

  /** All three, or one by its index, which runs from 0. */
  setCoord(...args: [x: number, y: number, z: number] | [index: number, value: number]): void {
    if (args.length === 3) [this.x, this.y, this.z] = args
    else if (AXES[args[0]]) this[AXES[args[0]]] = args[1]
    else console.error('OutOfRange')
  }

  coord(): Triple
  coord(index: number): number | undefined
  coord(index?: number): Triple | number | undefined {
    if (index === undefined) return { x: this.x, y: this.y, z: this.z }
    if (AXES[index]) return this[AXES[index]]
    console.error('OutOfRange')
    return undefined
  }

  add({ x, y, z }: Triple): this {
    return this.put(this.x + x, this.y + y, this.z + z)
  }

  subtracted({ x, y, z }: Triple): Xyz {
    return new Xyz(this.x - x, this.y - y, this.z - z)
  }

  reverse(): this {
    return this.multiply(-1)
  }

  /** By a number, by a matrix on the left, or by the coordinates of another triple, each by its own. */
  multiply(arg: number | { M: Rows } | Rows | Triple): this {
    if (typeof arg === 'number') return this.put(this.x * arg, this.y * arg, this.z * arg)
    if ('M' in arg) return this.multiply(arg.M)
    if (Array.isArray(arg)) return this.put(...(image(arg, arrayOf(this)) as [number, number, number]))
    return 'x' in arg ? this.put(this.x * arg.x, this.y * arg.y, this.z * arg.z) : this
  }

  dot({ x, y, z }: Triple): number {
    return this.x * x + this.y * y + this.z * z
  }

  cross({ x, y, z }: Triple): this {
    return this.put(this.y * z - this.z * y, this.z * x - this.x * z, this.x * y - this.y * x)
  }

  crossed(other: Triple): Xyz {
    return Xyz.of(this).cross(other)
  }

  /** The cross product with that of the two others. */
  crossCross(coord1: Triple, coord2: Triple): this {
    return this.cross(Xyz.of(coord1).cross(coord2))
  }

  squareModulus(): number {
    return this.dot(this)
  }

  modulus(): number {
    return Math.hypot(this.x, this.y, this.z)
  }

  normalize(): this {
    return this.multiply(1 / this.modulus())
  }

  normalized(): Xyz {
    return Xyz.of(this).normalize()
  }

  /** A sum in which a number multiplies the triple after it. */
  setLinearForm(...terms: (number | Triple)[]): void {
    const total = linearForm(terms, 7, arrayOf)
    if (total) this.put(...(total as [number, number, number]))
  }

  private put(x: number, y: number, z: number): this {
    this.x = x
    this.y = y
    this.z = z
    return this
  }
}

/** What has a place or a direction of its own. */
export interface HasTriple {
  coord: Triple
}

export const isTriple = (value: unknown): value is Triple =>
  typeof value === 'object' && value !== null && typeof (value as Triple).x === 'number'

export const hasTriple = (value: unknown): value is HasTriple =>
  typeof value === 'object' && value !== null && isTriple((value as HasTriple).coord)
