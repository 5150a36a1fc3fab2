import type { RenderGeometry } from '#database/core/renderer.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { MatrixRecord } from '#geometry/types.ts'
import { type Clip, transformClip } from '../clip.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

const NO_PARTS: readonly GpuGeometry[] = []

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
    private readonly parts = NO_PARTS,
    /** From its own coordinates to those of its parent. */
    public transform?: MatrixRecord,
    /** Cuts it to a region, in the coordinates of its parent. */
    public mask?: Clip,
  ) {}

  get geometries(): readonly GpuGeometry[] {
    return this.parts
  }

  /** A group is of the kind of its first part. */
  get geometryType(): GEOMETRY_TYPE {
    return this.geometries[0]?.geometryType ?? GEOMETRY_TYPE.line
  }

  /** It has a place or a border of its own, so that it can't be joined with its neighbours. */
  get needNewContainer(): boolean {
    return Boolean(this.transform || this.mask)
  }

  setMask(mask: Clip | undefined): void {
    this.mask = mask
  }

  clone(): this {
    return this.cloneSelfImp(Object.create(Object.getPrototypeOf(this)))
  }

  /** Makes another one the same, but for its number. */
  cloneSelfImp<T extends GpuGeometry>(target: T): T {
    return Object.assign(target, this, { id: target.id ?? ++GpuGeometry.last })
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

  /** Itself, or a group of it and what belongs to it. */
  returnInitGeometryRes(others: readonly GpuGeometry[]): GpuGeometry {
    return others.length ? new GpuGeometry([this, ...others]) : this
  }
}

/** Within one entity areas lie below lines, and lines below texts. */
export const Rank = { area: 0, line: 1, text: 2 } as const
export type Rank = (typeof Rank)[keyof typeof Rank]

/** One thing in one look. */
export abstract class LeafGeometry extends GpuGeometry implements Look {
  abstract readonly rank: Rank
  abstract override get geometryType(): GEOMETRY_TYPE
  color: string
  originColor: string
  opacity?: number
  fixColor?: boolean

  constructor({ color, originColor = color, opacity, fixColor }: Look) {
    super()
    this.color = color
    this.originColor = originColor
    this.opacity = opacity
    this.fixColor = fixColor
  }

  /** How many pieces `build` hands over. */
  get pieces(): number {
    return 1
  }

  /** As plain data. */
  get look(): Look {
    const { color, originColor, opacity, fixColor } = this
    return { color, originColor: originColor === color ? undefined : originColor, opacity, fixColor }
  }

  /** Without `originColor` the colour is a stored one, which is fitted to the background. */
  setColor(color: string, originColor = color): void {
    this.color = color
    this.originColor = originColor
  }

  setOpacity(opacity: number | undefined): void {
    this.opacity = opacity
  }

  abstract build(target: PieceTarget, at: Placement): void
}
