import type { BlockTransform } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { GEOMETRY_TYPE } from './geometry/geometryType.ts'
import { GpuGeometry } from './geometry/gpuGeometry.ts'

/** Who keeps the content of block definitions and puts it in its place. */
interface BlockKeeper {
  getExtract(extractId: string): readonly unknown[]
  drawWithBlockGeometry(block: BlockGeometry): GpuGeometry[]
}

/** One insertion of a block definition: shows whatever the definition looks like when it is placed. */
export class BlockGeometry extends GpuGeometry {
  constructor(
    private readonly renderer: BlockKeeper,
    /** Under this name the content is kept. */
    readonly extractId: string,
    readonly blockTransform: BlockTransform,
    /** What belongs to this insertion alone, such as the texts of its attributes. It isn't transformed. */
    readonly annotations: readonly GpuGeometry[],
    /** Cuts off what lies outside; not transformed either. */
    readonly boundary?: Point[],
  ) {
    super()
  }

  get content(): readonly GpuGeometry[] {
    return this.renderer.getExtract(this.extractId) as readonly GpuGeometry[]
  }

  override get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.blockReference
  }

  override get geometries(): readonly GpuGeometry[] {
    return this.renderer.drawWithBlockGeometry(this)
  }
}
