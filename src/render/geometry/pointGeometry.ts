import type { Point } from '#geometry/types.ts'
import { isInside } from '../clip.ts'
import { packOffset } from '../lines.ts'
import { ON_PIXEL } from '../mesh.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { place } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/** A square of constant size on the screen. */
export class PointGeometry extends LeafGeometry {
  readonly rank = Rank.line

  constructor(
    look: Look,
    readonly point: Point,
    readonly size: number,
  ) {
    super(look)
  }

  build(target: PieceTarget, at: Placement): void {
    const shape = target.shape.begin('wide')
    const p = place(this.point, at)
    if (this.size > 0 && at.clips.every((clip) => isInside(p, clip.rings))) {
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
    target.add(shape, this.look, this.size)
  }
}
