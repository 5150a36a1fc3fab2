import type { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity } from '#database/core/entity.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { EntityRenderer, RenderOptions } from '#database/core/renderer.ts'
import type { Bbox } from '#geometry/types.ts'
import type { GlyphShape } from '#render/canvas.ts'
import { type GeometryRecord, type RecordHost, type RecordReader, RecordWriter } from '#render/records.ts'
import type { CacheItem } from './pictureStore.ts'

const NO_BOX: Bbox = { minX: 0, minY: 0, maxX: 0, maxY: 0 }
const BLOCK = 'block '
const LETTER = 'letter '

/** Runs over a long list while the page has nothing else to do. */
export async function nonBlockEachAsync<T>(
  list: readonly T[],
  callback: (element: T, index: number) => void,
): Promise<void> {
  let next = 0
  const slice = (deadline: Pick<IdleDeadline, 'timeRemaining'>) => {
    do callback(list[next], next++)
    while (next < list.length && deadline.timeRemaining() > 0)
  }
  while (next < list.length)
    await new Promise<void>((resolve, reject) => {
      const run = (deadline: Pick<IdleDeadline, 'timeRemaining'>) => {
        try {
          slice(deadline)
          resolve()
        } catch (error) {
          reject(error)
        }
      }
      if ('requestIdleCallback' in globalThis) requestIdleCallback(run)
      else
        setTimeout(() => {
          const end = performance.now() + FALLBACK_SLICE
          run({ timeRemaining: () => end - performance.now() })
        })
    })
}
/** Milliseconds of work between two pauses where the browser doesn't say when it is idle. */
const FALLBACK_SLICE = 10

/** Draws entities for the cache. */
export class ItemWriter {
  private readonly writer: RecordWriter

  constructor(
    drawing: DbDrawing,
    private readonly renderer: EntityRenderer,
    private readonly options: RenderOptions,
    host: Omit<RecordHost, 'isOwn'>,
  ) {
    // Library symbols and referenced drawings change by themselves.
    const isOwn = (block: string) => drawing.getObject(block.split('|')[0])?.typeName === ObjectNameEnum.Extract
    this.writer = new RecordWriter({ ...host, isOwn })
  }

  /** Nothing for what isn't shown. */
  geometryToObject(entity: DbEntity): CacheItem | undefined {
    const { id } = entity
    if (!id || !entity.typeName || !entity.display || entity.isDestroyed()) return undefined
    const { drawScale } = entity
    try {
      const { record, isForeign } = this.writer.geometryToObject(entity.draw(this.renderer, this.options))
      const isPassing = isForeign || entity.drawScale !== undefined || followsOthers.has(entity.typeName)
      const isPlainGroup = record.type === 'container' && !record.transform && !record.mask
      return {
        id,
        geos: (isPlainGroup && record.children) || [record],
        bbox: entity.bbox(),
        order: entity.order,
        status: isPassing ? 'passing' : undefined,
      }
    } catch {
      // It was reported when it was drawn for the screen.
      return undefined
    } finally {
      entity.drawScale = drawScale
    }
  }

  /** What the items need besides. */
  shared(): CacheItem[] {
    const { blocks, letters } = this.writer
    const item = (id: string, geos: unknown[]) => ({ id, geos: geos as GeometryRecord[], bbox: NO_BOX })
    return [
      ...Array.from(blocks, ([name, content]) => item(BLOCK + name, content)),
      ...Array.from(letters, ([name, shape]) => item(LETTER + name, [shape])),
    ]
  }
}
/** These are drawn in any case, since they listen from then on. */
const followsOthers = new Set<string>([ObjectNameEnum.ModelViewport, ObjectNameEnum.ExternalReference])

/** Hides what the snapshot has of an entity. */
export const placeholder = (id: string): CacheItem => ({ id, geos: [], bbox: NO_BOX, status: 'expire' })

/** Takes block content and letters; answers false for the item of an entity. */
export function readShared(reader: RecordReader, { id, geos }: CacheItem): boolean {
  if (id.startsWith(BLOCK)) reader.addBlock(id.slice(BLOCK.length), geos)
  else if (id.startsWith(LETTER)) reader.addLetter(id.slice(LETTER.length), geos[0] as unknown as GlyphShape)
  else return false
  return true
}
