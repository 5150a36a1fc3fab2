import type { Ax1 } from './ax1.ts'
import type { Ax2 } from './ax2.ts'
import { resolution } from './constants.ts'
import type { Frame } from './frame.ts'
import { Mat } from './mat.ts'
import { isAxis, isPlane, type Mirror, placeOf } from './mirrors.ts'
import { Quaternion } from './quaternion.ts'
import { orthogonal } from './rows.ts'
import type { Trsf2d } from './trsf2d.ts'
import { type HasTriple, type Triple, Xyz } from './xyz.ts'

/** What a transformation does; inverting it and transforming vectors take short cuts by it. */
export type TrsfForm =
  'Identity' | 'Translation' | 'PntMirror' | 'Scale' | 'Rotation' | 'Ax1Mirror' | 'Ax2Mirror' | 'CompoundTrsf' | 'Other'

type Twelve = [
  ...[a11: number, a12: number, a13: number, a14: number],
  ...[a21: number, a22: number, a23: number, a24: number],
  ...[a31: number, a32: number, a33: number, a34: number],
]

/** The matrix that gives coordinates within a frame. */
const into = (frame: Frame) => {
  const matrix = new Mat()
  matrix.setRows(frame.xDirection().xyz(), frame.yDirection().xyz(), frame.direction().xyz())
  return matrix
}

/** Moves, turns, mirrors and scales: first the matrix acts, then the scale, then the translation. */
export class Trsf {
  private shape: TrsfForm = 'Identity'
  private scale = 1
  private loc = new Xyz()
  /** Its inverse is its transpose. */
  private matrix = new Mat()

  constructor(flat?: Trsf2d) {
    if (!flat) return
    const { x, y } = flat.translationPart()
    const block = flat.hVectorialPart()
    const [a, b, c, d] = [block.value(1, 1), block.value(1, 2), block.value(2, 1), block.value(2, 2)]
    this.put(flat.form(), flat.scaleFactor(), new Mat(a, b, 0, c, d, 0, 0, 0, 1), new Xyz(x, y, 0))
    if (this.shape !== 'Ax1Mirror') return
    // A line of the plane mirrors it as a half turn about that line does in space.
    this.scale = 1
    this.matrix.multiply(-1)
  }

  private put(shape: TrsfForm, scale: number, matrix: Mat, loc: Xyz): void {
    this.shape = shape
    this.scale = scale
    this.matrix = matrix
    this.loc = loc
  }

  setMirror(mirror: Mirror): void {
    const place = placeOf(mirror)
    if (!isAxis(mirror) && !isPlane(mirror)) {
      this.put('PntMirror', -1, new Mat(), place.multiply(2))
      return
    }
    const matrix = new Mat()
    matrix.setDot(mirror.direction().xyz())
    matrix.multiply(2)
    matrix.add(new Mat().multiplied(-1))
    const image = mirror.location().xyz().multiply(matrix)
    if (isAxis(mirror)) this.put('Ax1Mirror', 1, matrix, place.subtracted(image))
    else this.put('Ax2Mirror', -1, matrix, place.add(image))
  }

  setRotation(...args: [axis: Ax1, angle: number] | [Quaternion]): void {
    const [turn, angle] = args
    if (turn instanceof Quaternion) this.put('Rotation', 1, turn.getMatrix(), new Xyz())
    else {
      const matrix = new Mat()
      matrix.setRotation(turn.direction().xyz(), angle!)
      const place = turn.location().xyz()
      this.put('Rotation', 1, matrix, place.subtracted(Xyz.of(place).multiply(matrix)))
    }
  }

  /** A rotation with a translation; or coordinates in one frame, by default that of space, to those in another. */
  setTransformation(...args: [Quaternion, HasTriple] | [from: Ax2, to: Ax2] | [to: Frame]): void {
    const [first, second] = args
    if (first instanceof Quaternion) {
      this.put('CompoundTrsf', 1, first.getMatrix(), Xyz.of((second as HasTriple).coord))
      return
    }
    const target = (second ?? first) as Frame
    const matrix = into(target)
    const loc = target.location().xyz().reverse()
    if (second) {
      const back = into(first)
      back.transpose()
      loc.add(first.location().xyz()).multiply(matrix)
      this.put('CompoundTrsf', 1, matrix.multiplied(back), loc)
    } else this.put('CompoundTrsf', 1, matrix, loc.multiply(matrix))
  }

  /** Moves one frame onto another. */
  setDisplacement(from: Frame, to: Frame): void {
    const matrix = into(to)
    matrix.transpose()
    matrix.multiply(into(from))
    const image = from.location().xyz().multiply(matrix)
    this.put('CompoundTrsf', 1, matrix, to.location().xyz().subtracted(image))
  }

  /** By a vector, or from one point to another. */
  setTranslation(...args: [HasTriple] | [from: HasTriple, to: HasTriple]): void {
    const way = Xyz.of(args[args.length - 1]!.coord)
    this.put('Translation', 1, new Mat(), args.length === 2 ? way.subtracted(args[0].coord) : way)
  }

  /** From three rows of four, the last of which is the translation. */
  setValues(...[a11, a12, a13, a14, a21, a22, a23, a24, a31, a32, a33, a34]: Twelve): void {
    const matrix = new Mat(a11, a12, a13, a21, a22, a23, a31, a32, a33)
    const scale = Math.cbrt(matrix.determinant())
    matrix.divide(scale)
    this.put('CompoundTrsf', scale, matrix, new Xyz(a14, a24, a34))
    this.orthogonalize()
  }

  private orthogonalize(): void {
    this.matrix = new Mat(...(orthogonal(this.matrix.M).flat() as ConstructorParameters<typeof Mat>))
  }

  private stays(): boolean {
    return this.loc.squareModulus() < resolution()
  }

  setTranslationPart(by: HasTriple): void {
    this.loc = Xyz.of(by.coord)
    if (this.shape === 'Identity' || this.shape === 'Translation')
      this.shape = this.stays() ? 'Identity' : 'Translation'
    else if (!this.stays()) this.shape = 'CompoundTrsf'
  }

  setScaleFactor(scale: number): void {
    this.scale = scale
    const isUnit = Math.abs(scale - 1) <= resolution()
    const isMinusUnit = Math.abs(scale + 1) <= resolution()
    switch (this.shape) {
      case 'Identity':
      case 'Translation':
      case 'PntMirror':
      case 'Scale':
        if (isUnit) this.shape = this.stays() ? 'Identity' : 'Translation'
        else this.shape = isMinusUnit ? 'PntMirror' : 'Scale'
        break
      // These have a matrix that turns, and a scale of their own.
      case 'Rotation':
      case 'Ax1Mirror':
        if (!isUnit) this.shape = 'CompoundTrsf'
        break
      case 'Ax2Mirror':
        if (!isMinusUnit) this.shape = 'CompoundTrsf'
    }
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

  /** Transforms a triple itself, or gives the image of three numbers. */
  transforms(...args: [Xyz] | [x: number, y: number, z: number]): Xyz {
    const triple = args.length === 3 ? new Xyz(...args) : args[0]
    return triple.multiply(this.matrix).multiply(this.scale).add(this.loc)
  }

  /** The matrix with the scale. */
  vectorialPart(): Mat {
    return this.matrix.multiplied(this.scale)
  }

  /** The matrix without the scale. */
  hVectorialPart(): Mat {
    return this.matrix
  }

  getRotation(): Quaternion
  /** Writes the axis into the triple and returns the angle. */
  getRotation(axis: Xyz): number
  getRotation(axis?: Xyz): Quaternion | number {
    const rotation = new Quaternion(this.matrix)
    return axis ? rotation.getVectorAndAngle(axis) : rotation
  }

  form(): TrsfForm {
    return this.shape
  }

  scaleFactor(): number {
    return this.scale
  }

  translationPart(): Triple {
    return this.loc
  }
}
