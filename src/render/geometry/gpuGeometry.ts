import type { RenderGeometry } from '#database/core/renderer.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { MatrixRecord } from '#geometry/types.ts'
import { type Clip, transformClip } from '../clip.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/**
 * Something drawn, or a group of such things. Block content is shared by all insertions: a further use is a copy with a
 * transform of its own, the content itself is never changed.
 */
export class GpuGeometry implements RenderGeometry {
  private static last = 0
  readonly id = ++GpuGeometry.last
  /** An entity of a block definition: its parts stay together in the draw order. */
  isEntity = false
  /** Above everything else in its container. */
  displayInTopLevel = false

  constructor(
    private readonly parts: readonly GpuGeometry[] = [],
    /** From its own coordinates to those of its parent. */
    public transform?: MatrixRecord,
    /** Cuts it to a region, in the coordinates of its parent. */
    public mask?: Clip,
  ) {}

  get geometries(): readonly GpuGeometry[] {
    return this.parts
  }

  clone(): this {
    return Object.assign(Object.create(Object.getPrototypeOf(this)), this, { id: ++GpuGeometry.last })
  }

  transformBy(position: MatrixRecord): this {
    this.transform = this.transform ? Matrix.create(position).append(this.transform) : position
    if (this.mask) this.mask = transformClip(this.mask, position)
    return this
  }

  /** A further use of the same thing elsewhere. */
  useGeometry(position: MatrixRecord): this {
    return this.clone().transformBy(position)
  }
}

/** Within one entity areas lie below lines, and lines below texts. */
export const Rank = { area: 0, line: 1, text: 2 } as const
export type Rank = (typeof Rank)[keyof typeof Rank]

/** One thing in one look. */
export abstract class LeafGeometry extends GpuGeometry {
  abstract readonly rank: Rank
  /** How many pieces `build` hands over. */
  readonly pieces: number = 1

  constructor(readonly look: Look) {
    super()
  }

  abstract build(target: PieceTarget, at: Placement): void
}
