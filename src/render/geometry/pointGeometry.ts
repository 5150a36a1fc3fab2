/*
 * Shows a point as a square whose size doesn't follow the zoom. All four corners are stored at the
 * same place, each with a packed offset, and the size is passed on as the width.
 */
import type { Point } from '#geometry/base/types.ts'
import { isInside } from '../clip.ts'
import { packOffset } from '../lines/lines.ts'
import { ON_PIXEL } from '../meshes/mesh.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { place } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/** A square of constant size on the screen. */
export class PointGeometry extends LeafGeometry {
  readonly rank = Rank.line

  constructor(
    look: Look,
    public point: Point,
    public pointSize = 1,
  ) {
    super(look)
  }

  get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.point
  }

  setPoint(point: Point): void {
    this.point = point
  }

  setPointSize(size = 1): void {
    this.pointSize = size
  }

  build(target: PieceTarget, at: Placement): void {
    const shape = target.shape.begin('wide')
    const p = place(this.point, at)
    // The square is kept or dropped whole, by its centre, and never cut at the edge of a clip. If
    // it is dropped, or the size isn't positive, an empty shape is still added.
    if (this.pointSize > 0 && at.clips.every((clip) => isInside(p, clip.rings))) {
      for (const [x, y] of [
        [-1, -1],
        [1, -1],
        [-1, 1],
        [1, 1],
      ])
        shape.extra[shape.vertex(p.x, p.y, ON_PIXEL)] = packOffset(x, y)
      shape.triangle(0, 1, 2)
      shape.triangle(2, 1, 3)
    }
    target.add(shape, this, this.pointSize)
  }
}
