/*
 * Draws a picture as a unit square that one matrix, `frame`, carries into the drawing. Position,
 * size and rotation aren't stored: they are read out of the matrix and written back into it, so
 * both views always agree. Building makes two triangles in drawing units, applies the placement,
 * cuts them and hands them over with the picture's source.
 */
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { transformClip } from '../clip.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipped, transformBuffer } from './placing.ts'
import type { Look, PictureSource, PieceTarget, Placement } from './target.ts'

/** The first row of a picture begins at its position and runs along the rotation. */
export interface Sprite {
  position: Point
  width: number
  height: number
  rotation: number
}

export class ImageGeometry extends LeafGeometry {
  readonly rank = Rank.area

  constructor(
    look: Look,
    /** From the unit square, y up, to the drawing. */
    public frame: MatrixRecord,
    readonly source: PictureSource,
  ) {
    super(look)
  }

  get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.image
  }

  get image(): Sprite {
    const { a, b, c, d } = this.frame
    const width = Math.hypot(a, b)
    // The square's upper left corner, (0, 1), is the position. The height comes from the
    // determinant, so it is negative for a mirrored frame: a = 4, d = 2 and b = c = 0 give width 4
    // and height 8 / 4 = 2.
    const position = transform({ x: 0, y: 1 }, this.frame)
    return { position, width, height: (a * d - b * c) / width, rotation: Math.atan2(b, a) }
  }

  set image({ position, width, height, rotation }: Sprite) {
    // The first step lowers the square so that its top edge lies on the origin; scaling and
    // rotation then leave the upper left corner there until it moves to the position.
    this.frame = new Matrix().translate(0, -1).scale(width, height).rotate(rotation).translate(position)
  }

  override transformBy(position: MatrixRecord): this {
    if (this.transform) return super.transformBy(position)
    // Without a transform of its own the move is folded into the frame. The mask lies outside the
    // frame and has to be moved separately.
    this.frame = Matrix.create(position).append(this.frame)
    if (this.mask) this.setMask(transformClip(this.mask, position))
    return this
  }

  build(target: PieceTarget, at: Placement): void {
    const shape = target.shape.begin('picture')
    for (const [x, y] of [
      [0, 0],
      [1, 0],
      [0, 1],
      [1, 1],
    ]) {
      const p = transform({ x, y }, this.frame)
      const v = shape.vertex(p.x, p.y)
      shape.extraFloats[2 * v] = x
      // Picture rows count downwards, y counts upwards.
      shape.extraFloats[2 * v + 1] = 1 - y
    }
    shape.triangle(0, 1, 2)
    shape.triangle(2, 1, 3)
    transformBuffer(shape, at.matrix)
    target.addImageGeometry(clipped(shape, at, target), this, this.source)
  }
}
