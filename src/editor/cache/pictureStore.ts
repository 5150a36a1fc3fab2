import { decodeMulti, Encoder } from '@msgpack/msgpack'
import { clear, createStore, setMany, values } from 'idb-keyval'
import { localTexts, readLocal, writeLocal } from '#common/storage.ts'
import type { Bbox } from '#geometry/types.ts'
import type { GeometryRecord } from '#render/records.ts'

/** What an entity looks like, or something that the looks of many need. */
export interface CacheItem {
  id: string
  geos: GeometryRecord[]
  bbox: Bbox
  order?: number
  /** "expire": gone or being drawn anew. "passing": shown until the drawing is there, and then drawn in any case. */
  status?: 'expire' | 'passing'
}

/** What a kept picture belongs to. */
export interface PictureStamp {
  matrix: number[]
  lastUpdate?: string
  background: string
  version: string
  /** Curves were cut for this scale. */
  scale: number
  /** The settings that decide how things look. */
  settings: string
  user: string
}

export interface PictureStore {
  stamp: PictureStamp | undefined
  /** Items are read from the file's content one by one, as they are asked for. */
  getPrivateFileData(): Promise<Iterable<CacheItem>>
  writeToPrivateFile(content: Blob): Promise<void>
  /** Written after the snapshot; these come first. */
  items(): Promise<CacheItem[]>
  put(items: CacheItem[]): Promise<void>
  clearItems(): Promise<void>
}

/** A map from identifiers to items as it stands in the file, packed one by one so that nothing takes long. */
export class PackedItems {
  private readonly encoder = new Encoder({ ignoreUndefined: true })
  private readonly parts: Uint8Array<ArrayBuffer>[] = []
  private part = new Uint8Array(0)
  private used = 0
  private count = 0

  add(item: CacheItem): void {
    this.write(item.id)
    this.write(item)
    this.count++
  }

  /** Into large parts: the browser takes long to join many small ones. */
  private write(value: unknown): void {
    const bytes = this.encoder.encodeSharedRef(value)
    if (this.used + bytes.length > this.part.length) {
      this.close()
      this.part = new Uint8Array(Math.max(PART_SIZE, bytes.length))
    }
    this.part.set(bytes, this.used)
    this.used += bytes.length
  }

  private close(): Uint8Array<ArrayBuffer>[] {
    if (this.used) this.parts.push(this.part.subarray(0, this.used))
    this.part = new Uint8Array(0)
    this.used = 0
    return this.parts
  }

  /** What the items of `first` hold is needed for the others. */
  toBlob(first: PackedItems): Blob {
    const head = new DataView(new ArrayBuffer(HEAD_SIZE))
    head.setUint8(0, MAP_WITH_LONG_COUNT)
    head.setUint32(1, first.count + this.count)
    return new Blob([head, ...first.close(), ...this.close()])
  }
}
const PART_SIZE = 1 << 20
const MAP_WITH_LONG_COUNT = 0xdf
const HEAD_SIZE = 5

function* unpackItems(content: ArrayBuffer): Generator<CacheItem> {
  if (content.byteLength <= HEAD_SIZE) return
  // Behind the head of the map keys and values take turns.
  for (const value of decodeMulti(new Uint8Array(content, HEAD_SIZE)))
    if (typeof value === 'object') yield value as CacheItem
}

/** Pictures take room; those of drawings that nobody opened for long go. */
const MAX_PICTURES = 30
const LIST_KEY = 'cachedDrawings'

const stampKey = (drawingId: string) => `cache-drawing-${drawingId}`
const databaseName = (drawingId: string) => `cache-${drawingId}`
const getFileName = (drawingId: string) => `${drawingId.replace(/[^\w-]/g, '_')}.picture`

/** Nothing where the browser keeps no files. */
export function openPictureStore(drawingId: string): PictureStore | undefined {
  if (!globalThis.navigator?.storage?.getDirectory || typeof indexedDB === 'undefined') return undefined
  const database = createStore(databaseName(drawingId), 'items')
  const file = async () => {
    const directory = await navigator.storage.getDirectory()
    return directory.getFileHandle(getFileName(drawingId), { create: true })
  }
  return {
    get stamp() {
      return readLocal<PictureStamp | undefined>(stampKey(drawingId), undefined)
    },
    set stamp(stamp) {
      if (stamp) writeLocal(stampKey(drawingId), stamp)
      else localTexts.removeItem(stampKey(drawingId))
    },
    async getPrivateFileData() {
      try {
        return unpackItems(await (await (await file()).getFile()).arrayBuffer())
      } catch (error) {
        console.warn(`File could not be read! Code ${(error as DOMException).code ?? error}`)
        return []
      }
    },
    async writeToPrivateFile(content) {
      const writable = await (await file()).createWritable()
      // What was there stays until the new content is complete.
      await writable.write(content)
      await writable.close()
      await makeRoom(drawingId)
    },
    items: () => values<CacheItem>(database),
    put: (items) =>
      setMany(
        items.map((item) => [item.id, item]),
        database,
      ),
    clearItems: () => clear(database),
  }
}

async function makeRoom(latest: string): Promise<void> {
  const list = [latest, ...readLocal<string[]>(LIST_KEY, []).filter((id) => id !== latest)]
  const directory = await navigator.storage.getDirectory()
  for (const old of list.splice(MAX_PICTURES)) {
    localTexts.removeItem(stampKey(old))
    indexedDB.deleteDatabase(databaseName(old))
    await directory.removeEntry(getFileName(old)).catch(() => undefined)
  }
  writeLocal(LIST_KEY, list)
}
