import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { CacheItem } from '#render/records/record.ts'
import { RecordWriter, type WriterHost } from '#render/records/writer.ts'
import type { GpuDrawingView } from '../view/gpuDrawingView.ts'
import { nonBlockEachAsync } from './idleTime.ts'
import type { PictureStore } from './pictureStore.ts'

const NO_BOX: Bbox = { minX: 0, minY: 0, maxX: 0, maxY: 0 }

export type PicturedView = Pick<GpuDrawingView, 'canvas' | 'drawing' | 'scene' | 'restsFor'>

/** Nobody should feel that a picture is written: it waits until pointer and view have stood still for so long, in milliseconds. */
const REST = 1000

export interface ItemOptions {
  pathOf: WriterHost['pathOf']
  /** Curves are cut for this scale. */
  scale: number
  signal?: AbortSignal
}

/** These are drawn in any case, since they listen from then on. */
const followsOthers = new Set<string>([ObjectNameEnum.ModelViewport, ObjectNameEnum.ExternalReference])

/** Fills a map with what the entities look like, and with what they share. */
export async function entitiesToCacheDataMap<M extends { set(id: string, item: CacheItem): unknown }>(
  entities: readonly DbEntity[],
  view: PicturedView,
  { pathOf, scale, signal }: ItemOptions,
  map: M,
): Promise<M> {
  const { canvas, drawing, scene } = view
  const options = { ...scene.getRenderOption(), scale, viewBbox: undefined }
  const writer = new RecordWriter({
    glyphs: canvas.glyphs,
    background: canvas.backgroundColor,
    pathOf,
    // Library symbols and referenced drawings change by themselves.
    isOwn: (block) => drawing.getObject(block.split('|')[0])?.typeName === ObjectNameEnum.Extract,
  })
  const itemOf = (entity: DbEntity): CacheItem | undefined => {
    const { drawScale } = entity
    try {
      const item = writer.geometryToObject(entity, entity.draw(canvas.renderer, options))
      // What a command is changing may yet be as it was.
      const isPassing = entity.isChanged || entity.drawScale !== undefined || followsOthers.has(entity.typeName)
      return isPassing ? { ...item, status: 'passing' } : item
    } catch {
      // It was reported when it was drawn for the screen.
      return undefined
    } finally {
      entity.drawScale = drawScale
    }
  }
  const write = (entity: DbEntity) => {
    signal?.throwIfAborted()
    if (!entity.id || !entity.typeName || !entity.display || entity.isDestroyed()) return
    const item = itemOf(entity)
    // What the item needs comes before it.
    for (const shared of writer.takeShared()) map.set(shared.id, shared)
    if (item) map.set(item.id, item)
  }
  // Others may wait for the end of one that was given up.
  await nonBlockEachAsync(entities, write, () => !signal?.aborted && view.restsFor < REST)
  return map
}

/** Hides what the snapshot has of an entity. */
const placeholder = (id: string): CacheItem => ({ id, geos: [], bbox: NO_BOX, status: 'expire' })

/** Placeholders come first: should the page be closed now, the old looks are gone already. */
export async function updateCacheToIndexDB(
  drawing: DbDrawing,
  view: PicturedView,
  ids: readonly string[],
  { store, ...options }: ItemOptions & { store: PictureStore },
): Promise<true> {
  if (!ids.length) return true
  await store.put(ids.map(placeholder))
  const entities = new Set(ids.map((id) => drawing.getObject(id)).filter((object) => object instanceof DbEntity))
  const items = await entitiesToCacheDataMap([...entities], view, options, new Map<string, CacheItem>())
  if (items.size) await store.put([...items.values()])
  return true
}
