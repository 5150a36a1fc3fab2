import { toDegree, toRadian, unitAt } from './angle.ts'
import type { MatrixRecord, Point } from './types.ts'
import { transform } from './vec.ts'

export interface MatrixParts {
  translateX: number
  translateY: number
  scaleX: number
  scaleY: number
  /** Degrees. */
  rotation: number
}

export const isSameMatrix = (m: MatrixRecord, n: MatrixRecord): boolean =>
  m.a === n.a && m.b === n.b && m.c === n.c && m.d === n.d && m.tx === n.tx && m.ty === n.ty

/** Scale factors of a transform; they differ in size exactly when it distorts. */
function scaleFactors({ a, b, c, d }: MatrixRecord): [number, number] {
  const sx = Math.hypot(a, b)
  const sy = Math.hypot(c, d)
  const sign = a * d - b * c < 0 ? -1 : 1
  if (Math.abs(a * c + b * d) <= 1e-9 * sx * sy) return [sx, sign * sy]
  // Sheared: the images of the axes may be equally long although the transform distorts, its principal factors never.
  const p = Math.hypot(a + d, b - c) / 2
  const q = Math.hypot(a - d, b + c) / 2
  const large = p + q
  const small = Math.abs(p - q)
  return sx >= sy ? [large, sign * small] : [small, sign * large]
}

/** Affine transform: x' = a·x + c·y + tx, y' = b·x + d·y + ty. Operations change the matrix and return it. */
export class Matrix implements MatrixRecord {
  a: number
  b: number
  c: number
  d: number
  tx: number
  ty: number

  constructor(a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0) {
    this.a = a
    this.b = b
    this.c = c
    this.d = d
    this.tx = tx
    this.ty = ty
  }

  static identity(): Matrix {
    return new Matrix()
  }

  static create(m: MatrixRecord | readonly number[]): Matrix {
    return 'tx' in m ? new Matrix(m.a, m.b, m.c, m.d, m.tx, m.ty) : new Matrix(...m)
  }

  /** The placement of an inserted object: scaled, then turned by `rotation` degrees, then moved. */
  static fromScaleRotationTranslation(sx: number, sy: number, rotation: number, tx: number, ty: number): Matrix {
    return new Matrix().scale(sx, sy).rotate(toRadian(rotation)).translate(tx, ty)
  }

  /** The factor by which lengths grow; the mean one when the axes differ. */
  static calcScaleValue(m: MatrixRecord): number {
    return Math.sqrt(Math.abs(m.a * m.d - m.b * m.c))
  }

  set(a: number, b: number, c: number, d: number, tx: number, ty: number): this {
    this.a = a
    this.b = b
    this.c = c
    this.d = d
    this.tx = tx
    this.ty = ty
    return this
  }

  identity(): this {
    return this.set(1, 0, 0, 1, 0, 0)
  }

  translate(offset: Point): this
  translate(x: number, y: number): this
  translate(x: number | Point, y = 0): this {
    this.tx += typeof x === 'number' ? x : x.x
    this.ty += typeof x === 'number' ? y : x.y
    return this
  }

  rotate(angle: number): this {
    const { x: cos, y: sin } = unitAt(angle)
    const { a, b, c, d, tx, ty } = this
    return this.set(
      a * cos - b * sin,
      a * sin + b * cos,
      c * cos - d * sin,
      c * sin + d * cos,
      tx * cos - ty * sin,
      tx * sin + ty * cos,
    )
  }

  scale(sx: number, sy: number = sx): this {
    return this.set(this.a * sx, this.b * sy, this.c * sx, this.d * sy, this.tx * sx, this.ty * sy)
  }

  /** Afterwards `m` is applied first, then what this matrix was. */
  append(m: MatrixRecord): this {
    const { a, b, c, d, tx, ty } = this
    return this.set(
      a * m.a + c * m.b,
      b * m.a + d * m.b,
      a * m.c + c * m.d,
      b * m.c + d * m.d,
      a * m.tx + c * m.ty + tx,
      b * m.tx + d * m.ty + ty,
    )
  }

  /** Afterwards what this matrix was is applied first, then `m`. */
  prepend(m: MatrixRecord): this {
    const { a, b, c, d, tx, ty } = this
    return this.set(
      m.a * a + m.c * b,
      m.b * a + m.d * b,
      m.a * c + m.c * d,
      m.b * c + m.d * d,
      m.a * tx + m.c * ty + m.tx,
      m.b * tx + m.d * ty + m.ty,
    )
  }

  inverse(): this {
    const { a, b, c, d, tx, ty } = this
    const det = a * d - b * c
    return this.set(d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det)
  }

  clone(): Matrix {
    return new Matrix(this.a, this.b, this.c, this.d, this.tx, this.ty)
  }

  apply(p: Point): Point {
    return transform(p, this)
  }

  toArray(): [number, number, number, number, number, number] {
    return [this.a, this.b, this.c, this.d, this.tx, this.ty]
  }

  toString(): string {
    return `matrix(${this.toArray().join(',')})`
  }

  extract(): MatrixParts {
    const [scaleX, scaleY] = scaleFactors(this)
    const rotation = this.a || this.b ? Math.atan2(this.b, this.a) : Math.atan2(-this.c, this.d)
    return { translateX: this.tx, translateY: this.ty, scaleX, scaleY, rotation: toDegree(rotation) }
  }
}
