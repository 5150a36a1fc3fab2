/*
 * Stores four numbers and exchanges them with the base class as rows, through M for reading and
 * setRowsOf for writing. Row and column numbers start at 1.
 */
import type { Rows } from './rows.ts'
import { SquareMatrix } from './squareMatrix.ts'
import { type Pair, Xy } from './xy.ts'

/** A matrix of the plane. It acts on pairs taken as columns. */
export class Mat2d extends SquareMatrix {
  M00 = 1
  M01 = 0
  M10 = 0
  M11 = 1

  /** Two columns, another matrix, or nothing for the identity. */
  constructor(...args: [Pair, Pair] | [Mat2d] | []) {
    super()
    if (args.length === 2) this.setCols(...args)
    else if (args.length) this.setRowsOf(args[0].M)
  }

  /**
   * Built anew on each read, so writing into the result leaves the matrix unchanged.
   */
  get M(): Rows {
    return [
      [this.M00, this.M01],
      [this.M10, this.M11],
    ]
  }

  protected setRowsOf([first, second]: Rows): void {
    ;[this.M00, this.M01] = first
    ;[this.M10, this.M11] = second
  }

  setRows(first: Pair, second: Pair): void {
    this.setRowsOf([first, second].map(({ x, y }) => [x, y]))
  }

  /**
   * Columns (1, 2) and (3, 4) are first laid down as rows, and transposing then gives the rows (1,
   * 3) and (2, 4).
   */
  setCols(first: Pair, second: Pair): void {
    this.setRows(first, second)
    this.transpose()
  }

  setCol(column: number, { x, y }: Pair): void {
    // Any other column number is ignored without an error.
    if (column !== 1 && column !== 2) return
    this.setValue(1, column, x)
    this.setValue(2, column, y)
  }

  row(index: number): Xy {
    const [x, y] = this.M[index - 1]
    return new Xy(x, y)
  }

  column(index: number): Xy {
    return new Xy(this.value(1, index), this.value(2, index))
  }
}
