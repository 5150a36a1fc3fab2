import type { Rows } from './rows.ts'
import { SquareMatrix } from './squareMatrix.ts'
import { type Triple, Xyz } from './xyz.ts'

type Nine = [number, number, number, number, number, number, number, number, number]

/** A matrix of space. It acts on triples taken as columns. */
export class Mat extends SquareMatrix {
  M00 = 1
  M01 = 0
  M02 = 0
  M10 = 0
  M11 = 1
  M12 = 0
  M20 = 0
  M21 = 0
  M22 = 1

  /** Nine entries row by row, three columns, another matrix, or nothing for the identity. */
  constructor(...args: Nine | [Triple, Triple, Triple] | [Mat] | []) {
    super()
    if (args.length === 9) this.setRowsOf([args.slice(0, 3), args.slice(3, 6), args.slice(6)] as Rows)
    else if (args.length === 3) this.setCols(...args)
    else if (args.length === 1) this.setRowsOf(args[0].M)
  }

  get M(): Rows {
    return [
      [this.M00, this.M01, this.M02],
      [this.M10, this.M11, this.M12],
      [this.M20, this.M21, this.M22],
    ]
  }

  protected setRowsOf([first, second, third]: Rows): void {
    ;[this.M00, this.M01, this.M02] = first
    ;[this.M10, this.M11, this.M12] = second
    ;[this.M20, this.M21, this.M22] = third
  }

  setRow(row: number, { x, y, z }: Triple): void {
    const rows = this.M
    if (!rows[row - 1]) return
    rows[row - 1] = [x, y, z]
    this.setRowsOf(rows)
  }

  setCol(column: number, triple: Triple): void {
    this.transpose()
    this.setRow(column, triple)
    this.transpose()
  }

  setRows(...rows: [Triple, Triple, Triple]): void {
    this.setRowsOf(rows.map(({ x, y, z }) => [x, y, z]))
  }

  setCols(...columns: [Triple, Triple, Triple]): void {
    this.setRows(...columns)
    this.transpose()
  }

  row(index: number): Xyz {
    return new Xyz(...this.M[index - 1])
  }

  column(index: number): Xyz {
    return new Xyz(...this.M.map((row) => row[index - 1]))
  }

  /** Leaves the entries beside the diagonal as they are. */
  setDiagonal(d1: number, d2: number, d3: number): void {
    ;[this.M00, this.M11, this.M22] = [d1, d2, d3]
  }

  setScale(factor: number): void {
    this.setIdentity()
    this.multiply(factor)
  }

  /** Times a triple it gives the cross product of `v` with that one. */
  setCross({ x, y, z }: Triple): void {
    this.setRowsOf([
      [0, -z, y],
      [z, 0, -x],
      [-y, x, 0],
    ])
  }

  /** The products of the coordinates with each other. */
  setDot({ x, y, z }: Triple): void {
    this.setRowsOf([x, y, z].map((value) => [value * x, value * y, value * z]))
  }

  /** A turn about an axis by the right-hand rule. */
  setRotation(axis: Triple, angle: number): void {
    this.setCross(Xyz.of(axis).normalize())
    const cross = new Mat(this)
    this.multiply(Math.sin(angle))
    this.add(new Mat())
    this.add(cross.multiplied(cross).multiplied(1 - Math.cos(angle)))
  }
}
