import { clear, createStore, setMany, values } from 'idb-keyval'
import { localTexts, readLocal, writeLocal } from '#common/page/storage.ts'
import type { CacheItem } from '#render/records/record.ts'
import { pictureNames } from './pictureNames.ts'
import { type Entries, getPrivateFileData, type PackedMap, writeToPrivateFile } from './privateFile.ts'

/** What a kept picture belongs to. */
export interface PictureStamp {
  /** When the snapshot was written, which tells it from others. */
  written: number
  matrix: number[]
  lastUpdate?: string
  /** Only one that somebody chose. */
  background?: string
  version: string
  /** Curves were cut for this scale. */
  scale: number
  /** Something was committed since the snapshot was written. */
  hasItems: boolean
  /** The settings that decide how things look. */
  settings: string
  user: string
}

export interface PictureStore {
  stamp: PictureStamp | undefined
  /** The picture as it was when it was last written as a whole. */
  readSnapshot(): Promise<Entries<CacheItem>>
  writeSnapshot(map: PackedMap<CacheItem>): Promise<void>
  /** Written after the snapshot; these come first. */
  items(): Promise<CacheItem[]>
  put(items: CacheItem[]): Promise<void>
  clearItems(): Promise<void>
  /** Several windows may show the drawing: only one of them writes at a time. */
  inTurn(work: () => Promise<void>): Promise<void>
}

/** Pictures take room; those of drawings that nobody opened for long go. */
const MAX_PICTURES = 30
const LIST_KEY = 'cachedDrawings'

const stampKey = (drawingId: string) => pictureNames.stamp + drawingId
const databaseName = (drawingId: string) => `cache-${drawingId}`
const getFileName = (drawingId: string) => drawingId.replace(':', '_') + pictureNames.file

function takeEarlyFile(drawingId: string): Promise<ArrayBuffer> | undefined {
  const { earlyPicture } = window
  window.earlyPicture = undefined
  // Another window may have written since.
  const isSame = earlyPicture?.stamp === localTexts.getItem(stampKey(drawingId))
  return isSame ? earlyPicture?.content : undefined
}

/** Nothing where the browser keeps no files. */
export function openPictureStore(drawingId: string): PictureStore | undefined {
  if (!globalThis.navigator?.storage?.getDirectory || typeof indexedDB === 'undefined') return undefined
  const database = createStore(databaseName(drawingId), 'items')
  return {
    get stamp() {
      return readLocal<PictureStamp | undefined>(stampKey(drawingId), undefined)
    },
    set stamp(stamp) {
      if (stamp) writeLocal(stampKey(drawingId), stamp)
      else localTexts.removeItem(stampKey(drawingId))
    },
    readSnapshot() {
      makeRoom(drawingId).catch(() => undefined)
      return getPrivateFileData(getFileName(drawingId), takeEarlyFile(drawingId))
    },
    async writeSnapshot(map) {
      await writeToPrivateFile(map, getFileName(drawingId))
      await makeRoom(drawingId)
    },
    items: () => values<CacheItem>(database),
    put: (items) =>
      setMany(
        items.map((item) => [item.id, item]),
        database,
      ),
    clearItems: () => clear(database),
    inTurn: (work) => navigator.locks.request(databaseName(drawingId), work),
  }
}

/** Puts the drawing first and lets the last ones go. */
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
