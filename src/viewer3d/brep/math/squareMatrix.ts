import { determinant, identity, inverse, power, product, type Rows, scaled, sum, transposed } from './rows.ts'

/** What matrices of the plane and of space have in common. Rows and columns are numbered from 1. */
export abstract class SquareMatrix {
  /** The entries as rows. */
  abstract get M(): Rows
  protected abstract setRowsOf(rows: Rows): void

  protected with(rows: Rows): this {
    const copy = Object.create(Object.getPrototypeOf(this)) as this
    copy.setRowsOf(rows)
    return copy
  }

  setIdentity(): void {
    this.setRowsOf(identity(this.M.length))
  }

  value(row: number, column: number): number {
    return this.M[row - 1][column - 1]
  }

  setValue(row: number, column: number, value: number): void {
    const rows = this.M
    rows[row - 1][column - 1] = value
    this.setRowsOf(rows)
  }

  determinant(): number {
    return determinant(this.M)
  }

  transpose(): void {
    this.setRowsOf(transposed(this.M))
  }

  invert(): void {
    this.setRowsOf(inverse(this.M))
  }

  inverted(): this {
    return this.with(inverse(this.M))
  }

  add(other: SquareMatrix): void {
    this.setRowsOf(sum(this.M, other.M))
  }

  added(other: SquareMatrix): this {
    return this.with(sum(this.M, other.M))
  }

  subtracted(other: SquareMatrix): this {
    return this.with(sum(this.M, other.M, -1))
  }

  divide(scalar: number): void {
    this.multiply(1 / scalar)
  }

  divided(scalar: number): this {
    return this.multiplied(1 / scalar)
  }

  /** By a number, or by a matrix on the right. */
  multiply(other: number | SquareMatrix): void {
    this.setRowsOf(this.multiplied(other).M)
  }

  multiplied(other: number | SquareMatrix): this {
    return this.with(typeof other === 'number' ? scaled(this.M, other) : product(this.M, other.M))
  }

  /** By a matrix on the left. */
  preMultiply(other: SquareMatrix): void {
    this.setRowsOf(product(other.M, this.M))
  }

  /** Whole numbers only. */
  power(n: number): void {
    this.setRowsOf(power(this.M, n))
  }
}
