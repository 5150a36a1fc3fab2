import type { Point } from '#geometry/base/types.ts'
import { packOffset } from '../lines/lines.ts'
import { ON_PIXEL } from '../meshes/mesh.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { place } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/** A mark of constant size: triangles in pixels about its place, y up. */
export class IconGeometry extends LeafGeometry {
  readonly rank = Rank.line

  constructor(
    look: Look,
    readonly position: Point,
    readonly triangles: readonly Point[],
  ) {
    super(look)
  }

  get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.icon
  }

  build(target: PieceTarget, at: Placement): void {
    const shape = target.shape.begin('wide')
    const { x, y } = place(this.position, at)
    const half = ICON_REACH / 2
    for (const p of this.triangles) shape.extra[shape.vertex(x, y, ON_PIXEL)] = packOffset(p.x / half, p.y / half)
    for (let i = 0; i < this.triangles.length; i += 3) shape.triangle(i, i + 1, i + 2)
    target.add(shape, this, ICON_REACH)
  }
}
/** The "line width" of icons; their corners lie within two of it. */
const ICON_REACH = 32
