import { linearForm } from './linearForm.ts'
import { image, type Rows } from './rows.ts'

export interface Pair {
  x: number
  y: number
}

const arrayOf = ({ x, y }: Pair) => [x, y]

/** Two coordinates. */
export class Xy implements Pair {
  x: number
  y: number

  constructor(...args: [x: number, y: number] | [Pair] | []) {
    const { x, y } = args.length === 2 ? { x: args[0], y: args[1] } : (args[0] ?? { x: 0, y: 0 })
    this.x = x
    this.y = y
  }

  setX(value: number): void {
    this.x = value
  }

  setY(value: number): void {
    this.y = value
  }

  setCoord(x: number, y: number): this {
    this.x = x
    this.y = y
    return this
  }

  add({ x, y }: Pair): this {
    return this.setCoord(this.x + x, this.y + y)
  }

  subtracted({ x, y }: Pair): Xy {
    return new Xy(this.x - x, this.y - y)
  }

  reverse(): this {
    return this.multiply(-1)
  }

  /** By a number, or by a matrix on the left. */
  multiply(arg: number | { M: Rows }): this {
    if (typeof arg === 'number') return this.setCoord(this.x * arg, this.y * arg)
    return this.setCoord(...(image(arg.M, arrayOf(this)) as [number, number]))
  }

  dot({ x, y }: Pair): number {
    return this.x * x + this.y * y
  }

  /** Positive when the other lies counter-clockwise from this one. */
  crossed({ x, y }: Pair): number {
    return this.x * y - this.y * x
  }

  modulus(): number {
    return Math.hypot(this.x, this.y)
  }

  normalize(): this {
    return this.multiply(1 / this.modulus())
  }

  /** A quarter turn counter-clockwise. */
  turned(): Xy {
    return new Xy(-this.y, this.x)
  }

  /** A sum in which a number multiplies the pair after it. */
  setLinearForm(...terms: (number | Pair)[]): void {
    const total = linearForm(terms, 5, arrayOf)
    if (total) this.setCoord(...(total as [number, number]))
  }
}

/** Points, directions and vectors of the plane: all hold one pair, which they never hand out. */
export abstract class Coordinates2d {
  abstract readonly coord: Xy

  x(): number {
    return this.coord.x
  }

  y(): number {
    return this.coord.y
  }

  xy(): Xy {
    return new Xy(this.coord)
  }
}

/** The pair of a point, direction or vector, or the plain one that was given. */
export const pairOf = (from: Coordinates2d | Pair): Pair => (from instanceof Coordinates2d ? from.coord : from)

/** The mirror image of a way in a line along a unit direction, or in a point. */
export function reflected(way: Xy, direction?: Xy): Xy {
  return direction ? new Xy(direction).multiply(2 * direction.dot(way)).subtracted(way) : new Xy(way).reverse()
}
