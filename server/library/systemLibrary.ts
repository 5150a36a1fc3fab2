import { createHash } from 'node:crypto'
import { FRAME_SYMBOL_CODE } from '#common/ids.ts'
import type { LibraryFolder, Major } from '#common/protocol/library.ts'
import type { StoredRecord } from '#common/protocol/records.ts'
import { newLayer } from '../drawings.ts'
import type { Shape } from '../sample/records.ts'
import type { LibrarySymbol, SymbolSet } from './symbolSet.ts'

interface Folder extends LibraryFolder {
  symbols: StoredRecord[]
}

const hashOf = (...path: string[]) => createHash('md5').update(path.join('\n')).digest('hex')

/** What a symbol is called everywhere, by the path of its folder and its name. */
export const symbolIdOf = (major: Major, path: string, name: string): string =>
  `s:${major === 'frame' ? FRAME_SYMBOL_CODE : 1}:${hashOf(major, path, name)}`

/** The symbols that everybody has. They are part of the program, so a newer one brings its symbols by itself. */
export class SystemLibrary {
  /** Symbols by identifier. */
  readonly symbols = new Map<string, StoredRecord>()
  private readonly folders = new Map<string, Folder>()
  /** By the identifier of the folder above, or by the discipline. */
  private readonly inside = new Map<string, Folder[]>()

  constructor(sets: readonly SymbolSet[]) {
    for (const { major, folders } of sets)
      for (const [path, symbols] of Object.entries(folders)) {
        const folder = this.folderAt(major, path.split('/'))
        for (const symbol of symbols) {
          const record = { ...recordOf(symbol, major, path), parent: folder.id }
          if (this.symbols.has(record.id)) throw new Error(`Two symbols are called "${path}/${symbol.name}"`)
          this.symbols.set(record.id, record)
          folder.symbols.push(record)
        }
      }
  }

  has(folder: string): boolean {
    return this.folders.has(folder)
  }

  foldersIn(place: Major | string): LibraryFolder[] {
    return (this.inside.get(place) ?? []).map(({ symbols, ...folder }) => folder)
  }

  symbolsIn(folder: string): StoredRecord[] {
    return this.folders.get(folder)?.symbols ?? []
  }

  /** The symbols of a folder and of all below it. */
  symbolsBelow(major: Major, name: string): StoredRecord[] {
    const collect = ({ id, symbols }: Folder): StoredRecord[] => [
      ...symbols,
      ...(this.inside.get(id) ?? []).flatMap(collect),
    ]
    return (this.inside.get(major) ?? []).filter((folder) => folder.name === name).flatMap(collect)
  }

  private folderAt(major: Major, path: readonly string[]): Folder {
    const id = hashOf(major, ...path)
    const known = this.folders.get(id)
    if (known) return known
    const above = path.length > 1 ? this.folderAt(major, path.slice(0, -1)) : undefined
    if (above) above.hasSubFolders = true
    const folder: Folder = { id, name: path[path.length - 1], hasSubFolders: false, lastModified: '', symbols: [] }
    this.folders.set(id, folder)
    const place = above?.id ?? major
    this.inside.set(place, [...(this.inside.get(place) ?? []), folder])
    return folder
  }
}

/** Pages take symbols as they are, and to them the sense of an arc is true for clockwise. */
const senseOf = ({ type, isSweep }: Shape) => (type === 'arc' ? { isSweep: !isSweep } : {})

function recordOf({ shapes, id, ...symbol }: LibrarySymbol, major: Major, path: string): StoredRecord {
  const nestedEntities = shapes.map((shape) => {
    const { type, ...attrs } = shape
    const look = { layerId: '0', color: 'ByLayer', lineType: 'ByLayer', lineWeight: -1 }
    return { typeName: type, ...look, ...attrs, ...senseOf(shape) }
  })
  const layers = new Set(nestedEntities.map(({ layerId }) => layerId))
  return {
    isShow: true,
    layers: [...layers].map((name) => newLayer('', { name })),
    description: symbol.name,
    ...symbol,
    nestedEntities,
    id: id ?? symbolIdOf(major, path, symbol.name),
  }
}
