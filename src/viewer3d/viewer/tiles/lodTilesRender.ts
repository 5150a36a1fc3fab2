import { Frustum, Matrix4 } from 'three'
import { unpackModel } from '#common/protocol/packedModels.ts'
import { TILE_SET, type TileContent, type TileSet } from '#common/protocol/tiles.ts'
import { MeshData } from '../../model/meshData.ts'
import { createMeshes, createRefMesh, type PickNumbers } from '../loading/loadData.ts'
import type { SceneView } from '../sceneView.ts'
import { calculateError, preprocessNode, type TileNode } from './tileTree.ts'

/** Pixels by which a coarse tile may be off before a finer one is fetched. */
const MOST_ERROR = 4
const DOWNLOADS = 10
/** With more tiles than this those go that were seen longest ago, until so many are left. */
const MOST_TILES = 15_000
const KEPT_TILES = 7_500
/** Milliseconds before a tile that didn't come is asked for again; each time it takes twice as long. */
const PATIENCE = 5_000

interface TileSource {
  getTile(name: string): Promise<ArrayBuffer>
  numbers: PickNumbers
  onError(error: unknown): void
  setFileProgress?(percent: number): void
}

/** Shows each region of a large model as finely as one can see it, and fetches no more than that. */
export class LODTilesRender {
  root?: TileNode
  /** Whoever measures wants the finest form of what is seen, however small it is. */
  isExact = false
  /** Each tile in which a part is shown now. */
  private readonly shown = new Map<string, TileNode>()
  /** Those that have their content, the one seen last at the end. */
  private readonly loaded = new Set<TileNode>()
  private readonly waiting = new Set<TileNode>()
  private readonly underway = new Map<TileNode, Promise<void>>()
  private readonly endFrames: () => void
  private readonly timers = new Set<ReturnType<typeof setTimeout>>()
  private isDisposed = false

  constructor(
    private readonly sceneView: SceneView,
    private readonly source: TileSource,
  ) {
    this.endFrames = sceneView.onFrame.addEventListener(() => this.update())
  }

  /** Fetches the tile set and what of it is seen at first. */
  async load(): Promise<void> {
    const { sceneView, source } = this
    const set = JSON.parse(new TextDecoder().decode(await source.getTile(TILE_SET))) as TileSet
    this.root = preprocessNode(set.root, set)
    // No part has an extent yet.
    sceneView.surroundings.copy(this.root.box)
    sceneView.adapt(this.root.box)
    this.update()
    const total = this.waiting.size + this.underway.size
    while (this.underway.size && !this.isDisposed) {
      await Promise.race(this.underway.values())
      source.setFileProgress?.((100 * (total - this.underway.size - this.waiting.size)) / total)
    }
    source.setFileProgress?.(0)
    this.update()
    sceneView.surroundings.makeEmpty()
  }

  /** Chooses the tiles for what the camera sees now. Those that are missing are fetched, and others stand in for them. */
  update(): void {
    if (!this.root) return
    const { camera } = this.sceneView
    camera.updateMatrixWorld()
    const frustum = new Frustum().setFromProjectionMatrix(
      new Matrix4().multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse),
    )
    // What has moved out of the picture needn't come any more.
    this.waiting.clear()
    const choose = (tile: TileNode): void => {
      // Outside the picture everything stays as it is.
      if (!frustum.intersectsBox(tile.box)) return
      const mostError = this.isExact ? 0 : MOST_ERROR
      const isFine = calculateError(tile, camera.zoom) <= mostError || !tile.children.length
      if (isFine) this.show(tile)
      else if (!tile.name || tile.children.every(({ state }) => state === 'loaded')) tile.children.forEach(choose)
      else {
        this.show(tile)
        for (const child of tile.children) this.request(child)
      }
    }
    choose(this.root)
    if (this.loaded.size > MOST_TILES) this.forget()
    this.download()
  }

  private forget(): void {
    const inUse = new Set(this.shown.values())
    for (const tile of this.loaded) {
      if (this.loaded.size <= KEPT_TILES) return
      if (inUse.has(tile)) continue
      this.loaded.delete(tile)
      Object.assign(tile, { state: 'unloaded', parts: [] })
    }
  }

  private request(tile: TileNode): void {
    if (tile.state === 'unloaded') this.waiting.add(tile)
  }

  private show(tile: TileNode): void {
    this.request(tile)
    if (tile.state !== 'loaded') return
    this.loaded.delete(tile)
    this.loaded.add(tile)
    const { meshDataMap } = this.sceneView
    const changed = tile.parts.flatMap((form) => {
      const part = meshDataMap.get(form.id)
      if (!part || this.shown.get(form.id) === tile) return []
      this.shown.set(form.id, tile)
      this.sceneView.clearSingleMesh(part)
      part.showAs(form)
      return part
    })
    if (changed.length) this.sceneView.addParts(changed)
  }

  private download(): void {
    for (const tile of this.waiting) {
      if (this.underway.size >= DOWNLOADS) return
      this.waiting.delete(tile)
      tile.state = 'loading'
      this.underway.set(tile, this.fetch(tile))
    }
  }

  private async fetch(tile: TileNode): Promise<void> {
    try {
      const bytes = await this.source.getTile(tile.name ?? '')
      if (this.isDisposed) return
      tile.parts = this.parse(unpackModel<TileContent>(new Uint8Array(bytes)))
      tile.state = 'loaded'
      this.sceneView.isRender = true
    } catch (error) {
      tile.state = 'failed'
      if (!tile.failures) this.source.onError(error)
      this.tryLater(tile)
    } finally {
      this.underway.delete(tile)
      if (!this.isDisposed) this.download()
    }
  }

  /** The connection may come back. */
  private tryLater(tile: TileNode): void {
    const wait = PATIENCE * 2 ** tile.failures++
    const timer = setTimeout(() => {
      this.timers.delete(timer)
      tile.state = 'unloaded'
      this.sceneView.isRender = true
    }, wait)
    this.timers.add(timer)
  }

  private parse({ forms }: TileContent): MeshData[] {
    const { numbers } = this.source
    return Object.entries(forms).flatMap(([name, { color, triangulation, parts }]) => {
      const form = new MeshData(name, 0)
      createMeshes({ id: name, type: 'tSolid', color, ...triangulation }, form, numbers)
      return parts.map((id) => {
        const part = new MeshData(id, 0)
        createRefMesh(form, part, numbers)
        return part
      })
    })
  }

  dispose(): void {
    this.isDisposed = true
    this.waiting.clear()
    for (const timer of this.timers) clearTimeout(timer)
    this.endFrames()
  }
}
