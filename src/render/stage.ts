import { RenderLevel } from './canvas.ts'
import { PieceContainer } from './meshes/container.ts'
import type { Store } from './meshes/pieceSet.ts'

/** The containers of a view. */
export class GpuStage {
  /** In the order in which they were made. */
  readonly containers: PieceContainer[] = []
  private readonly layerMaps = this.initLayerMapsByShader()

  constructor(private readonly store: Store) {}

  private initLayerMapsByShader(): Map<RenderLevel, PieceContainer[]> {
    return new Map(Object.values(RenderLevel).map((level) => [level, []]))
  }

  batchCreateContainer(num: number, level: RenderLevel = RenderLevel.middle): PieceContainer[] {
    const made = Array.from({ length: num }, () => new PieceContainer(this.store, level))
    this.containers.push(...made)
    this.layerMaps.get(level)?.push(...made)
    return made
  }

  /** Whether the screen doesn't show yet what a level holds. */
  isChanged(level: RenderLevel): boolean {
    return this.layerMaps.get(level)?.some((container) => container.isChanged) ?? false
  }

  destroy(): void {
    this.containers.length = 0
    this.layerMaps.clear()
  }
}
