import type { MatrixRecord } from '#geometry/types.ts'
import { transform } from '#geometry/vec.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipped, transformBuffer } from './placing.ts'
import type { Look, PictureSource, PieceTarget, Placement } from './target.ts'

export class ImageGeometry extends LeafGeometry {
  readonly rank = Rank.area

  constructor(
    look: Look,
    /** From the unit square, y up, to the drawing. */
    readonly frame: MatrixRecord,
    readonly source: PictureSource,
  ) {
    super(look)
  }

  get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.image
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
      shape.extraFloats[2 * v + 1] = 1 - y
    }
    shape.triangle(0, 1, 2)
    shape.triangle(2, 1, 3)
    transformBuffer(shape, at.matrix)
    target.addImageGeometry(clipped(shape, at, target), this, this.source)
  }
}
