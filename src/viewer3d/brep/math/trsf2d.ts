import type { Ax2d } from './ax2d.ts'
import { resolution } from './constants.ts'
import { Mat2d } from './mat2d.ts'
import { Pnt2d } from './pnt2d.ts'
import { orthogonal } from './rows.ts'
import type { Trsf, TrsfForm } from './trsf.ts'
import { type Coordinates2d, Xy } from './xy.ts'

type Forms = Partial<Record<TrsfForm, TrsfForm>>

/** What becomes of each form when it gets another scale. */
const AT_UNIT_SCALE: Forms = { Identity: 'Identity', Rotation: 'Rotation', Scale: 'Scale', PntMirror: 'Translation' }
const AT_MINUS_UNIT_SCALE: Forms = {
  PntMirror: 'PntMirror',
  Ax1Mirror: 'Ax1Mirror',
  Identity: 'PntMirror',
  Scale: 'PntMirror',
}
const AT_OTHER_SCALE: Forms = { Scale: 'Scale', Identity: 'Scale', Translation: 'Scale', PntMirror: 'Scale' }

/** The matrix that gives coordinates along an axis and a quarter turn counter-clockwise from it. */
const into = (axis: Ax2d) => {
  const matrix = new Mat2d()
  matrix.setRows(axis.direction().coord, axis.direction().coord.turned())
  return matrix
}

/** Moves, turns, mirrors and scales in the plane: first the matrix acts, then the scale, then the translation. */
export class Trsf2d {
  private shape: TrsfForm = 'Identity'
  private scale = 1
  private matrix = new Mat2d()
  private loc = new Xy()

  /** One of space loses what it does across the plane. */
  constructor(other?: Trsf2d | Trsf) {
    if (!other) return
    const block = other.hVectorialPart()
    const column = (index: number) => ({ x: block.value(1, index), y: block.value(2, index) })
    this.put(other.form(), other.scaleFactor(), new Mat2d(column(1), column(2)), new Xy(other.translationPart()))
  }

  private put(shape: TrsfForm, scale: number, matrix: Mat2d, loc: Xy): void {
    this.shape = shape
    this.scale = scale
    this.matrix = matrix
    this.loc = loc
  }

  /** In a point, or in the line of an axis. */
  setMirror(mirror: Pnt2d | Ax2d): void {
    if (mirror instanceof Pnt2d) this.put('PntMirror', -1, new Mat2d(), mirror.xy().multiply(2))
    else {
      const { x, y } = mirror.direction().coord
      const matrix = new Mat2d({ x: 1 - 2 * x * x, y: -2 * x * y }, { x: -2 * x * y, y: 1 - 2 * y * y })
      const place = mirror.location().coord
      this.put('Ax1Mirror', -1, matrix, new Xy(place).multiply(matrix).add(place))
    }
  }

  /** Coordinates along one axis, by default those of the plane, to coordinates along another. */
  setTransformation(...args: [from: Ax2d, to: Ax2d] | [to: Ax2d]): void {
    const to = args[args.length - 1]!
    const matrix = into(to)
    const loc = to.location().xy().reverse()
    if (args.length === 2) {
      const back = into(args[0])
      back.transpose()
      loc.add(args[0].location().coord).multiply(matrix)
      this.put('CompoundTrsf', 1, matrix.multiplied(back), loc)
    } else this.put('CompoundTrsf', 1, matrix, loc.multiply(matrix))
  }

  /** By a vector, or from one point to another. */
  setTranslation(...args: [Coordinates2d] | [from: Coordinates2d, to: Coordinates2d]): void {
    const way = args[args.length - 1]!.xy()
    this.put('Translation', 1, new Mat2d(), args.length === 2 ? way.subtracted(args[0].coord) : way)
  }

  /** From two rows of three, the last of which is the translation. */
  setValues(a11: number, a12: number, a13: number, a21: number, a22: number, a23: number): void {
    const matrix = new Mat2d({ x: a11, y: a21 }, { x: a12, y: a22 })
    const scale = Math.sqrt(Math.abs(matrix.determinant()))
    matrix.divide(scale)
    this.put('CompoundTrsf', scale, matrix, new Xy(a13, a23))
    this.orthogonalize()
  }

  orthogonalize(): void {
    const [[a, b], [c, d]] = orthogonal(this.matrix.M)
    this.matrix = new Mat2d({ x: a, y: c }, { x: b, y: d })
  }

  private stays(): boolean {
    return Math.max(Math.abs(this.loc.x), Math.abs(this.loc.y)) <= resolution()
  }

  setTranslationPart(by: Coordinates2d): void {
    this.loc = by.xy()
    const is = (...forms: TrsfForm[]) => forms.includes(this.shape)
    if (is('Identity', 'Translation')) this.shape = this.stays() ? 'Identity' : 'Translation'
    else if (!is('Scale', 'PntMirror') && !(this.stays() && is('Rotation', 'Ax1Mirror'))) this.shape = 'CompoundTrsf'
  }

  setScaleFactor(scale: number): void {
    this.scale = scale
    const forms = scale === 1 ? AT_UNIT_SCALE : scale === -1 ? AT_MINUS_UNIT_SCALE : AT_OTHER_SCALE
    this.shape = forms[this.shape] ?? 'CompoundTrsf'
    if (scale === 1 && this.shape === 'Scale' && this.stays()) this.shape = 'Identity'
  }

  invert(): void {
    if (this.shape === 'Identity' || this.shape === 'PntMirror') return
    if (this.shape === 'Translation') {
      this.loc.reverse()
      return
    }
    this.scale = 1 / this.scale
    if (this.shape !== 'Scale') this.matrix.transpose()
    this.loc.multiply(this.matrix).multiply(-this.scale)
  }

  /** Transforms a pair itself, or gives the image of two numbers. */
  transforms(...args: [Xy] | [x: number, y: number]): Xy {
    const pair = args.length === 2 ? new Xy(...args) : args[0]
    return pair.multiply(this.matrix).multiply(this.scale).add(this.loc)
  }

  form(): TrsfForm {
    return this.shape
  }

  scaleFactor(): number {
    return this.scale
  }

  translationPart(): Xy {
    return this.loc
  }

  hVectorialPart(): Mat2d {
    return this.matrix
  }

  /** An entry of the two rows of three, numbered from 1, with the scale; the last column is the translation. */
  value(row: number, column: number): number {
    if (column === 3) return row === 1 ? this.loc.x : this.loc.y
    return this.scale * this.matrix.value(row, column)
  }
}
