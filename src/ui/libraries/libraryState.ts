import { EventManager } from '#common/events.ts'
import { openingFolders } from '#common/protocol/library.ts'
import { DbUser } from '#common/user.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import {
  addFavorites,
  deleteFavorites,
  deepFindNode,
  type FolderNode,
  getAllSubFolder,
  getFavorites,
  getPrimitiveWithPreview,
  getReqParam,
  getRootFolder,
  getSubFolder,
  getSymbolPreview,
  loadSymbols,
  type Major,
  type PreviewItem,
  SymbolSourceType,
} from '#database/library/symbolLibrary.ts'

/** Folders that are no folders of the library. */
export const FAVORITES = 'FAVORITES'
export const RECENT = 'RECENT'
/** Who looks through a whole library comes back to more of it than who chooses among doors. */
const MOST_RECENT = { folder: 4, openings: 9, library: 30 }
/** Pixels. Sheets have thin lines beside thick ones, which would fill a small picture. */
const PICTURE_SIZE = { frame: 360, other: 128 }

export interface LibraryChoice {
  major: Major
  /** Only what lies in the folder of this name. */
  folder?: string
  /** Places with the same name share their favourites and what was chosen last. */
  name: string
  arrangement?: FolderArrangement
  /** The folder inside which is open at first; the first one without it. */
  begins?: string
}

/** What a folder of the program holds stands in its place, as `order` puts it. */
export interface FolderArrangement {
  folder: string
  order(inside: readonly FolderNode[]): FolderNode[]
}

/** What a panel remembers of its last choice. */
interface LastAction {
  checkedFolderId?: string
  /** The folders from the root to the checked one. */
  fullPath: string[]
  checkedSymbolId?: string
}

interface Content {
  folders: readonly FolderNode[]
  folderId?: string
  items: readonly PreviewItem[]
  /** Of all folders, once somebody looks for a name. */
  all?: readonly PreviewItem[]
  favorites: ReadonlySet<string>
  isLoading: boolean
  isFailed: boolean
}

/** The newest comes first, each once. */
const withRecent = (known: readonly string[], id: string, most: number): string[] =>
  [id, ...known.filter((other) => other !== id)].slice(0, most)

const digits = /\d/g
const numberIn = (text: string) => Number(text.replace(/\D/g, ''))
/** Alike ones beside each other, 2 before 10. */
export function byDescription({ description: a = '' }: PreviewItem, { description: b = '' }: PreviewItem): number {
  const [wordsA, wordsB] = [a.replace(digits, ''), b.replace(digits, '')]
  if (wordsA === wordsB) return numberIn(a) - numberIn(b)
  return wordsA < wordsB ? -1 : 1
}

/** Folders and symbols of one library as a panel shows them. */
export class LibraryState {
  readonly changed = new EventManager()
  content: Content = { folders: [], items: [], favorites: new Set(), isLoading: true, isFailed: false }
  private readonly last: LastAction
  /** Which answer is still wanted. */
  private asked = 0
  private search?: Promise<void>
  private started?: Promise<void>
  /** The first folders of what the account looks after itself. */
  private readonly ownRoots = new Map<string, SymbolSourceType>()

  constructor(
    private readonly drawing: DbDrawing,
    private readonly choice: LibraryChoice,
  ) {
    this.last = lastUsed.get<LastAction>(this.key, { fullPath: [] })
  }

  /** The next account of this browser has other symbols of its own. */
  private get key(): string {
    return `symbolLibrary.${DbUser.instance.account}.${this.choice.name}`
  }
  private get recentKey(): string {
    return `${this.key}.justUsed`
  }
  private set(changes: Partial<Content>): void {
    this.content = { ...this.content, ...changes }
    this.changed.dispatch()
  }
  get lastSymbolId(): string | undefined {
    return this.last.checkedSymbolId
  }

  private async load<T>(work: () => Promise<T>): Promise<T | undefined> {
    const number = ++this.asked
    this.set({ isLoading: true, isFailed: false })
    try {
      const result = await work()
      return number === this.asked ? result : undefined
    } catch (error) {
      console.warn('The library could not be read', error)
      if (number === this.asked) this.set({ isFailed: true })
      return undefined
    } finally {
      if (number === this.asked) this.set({ isLoading: false })
    }
  }

  /** The folders, and the symbols of the one that was open last time, else of the first. */
  start(): Promise<void> {
    const isSearched = Boolean(this.search)
    this.search = undefined
    this.started = this.readFolders()
    if (isSearched) void this.searchAll()
    return this.started
  }
  private async readFolders(): Promise<void> {
    const { major, folder, begins } = this.choice
    let begun: FolderNode | undefined
    const found = await this.load(async () => {
      const sources = Object.values(SymbolSourceType)
      const [lists] = await Promise.all([
        Promise.all(sources.map((source) => getRootFolder(source, major))),
        this.loadFavorites(),
      ])
      const roots = lists.flat()
      for (const [i, source] of sources.entries())
        if (source !== SymbolSourceType.system) for (const { id } of lists[i]) this.ownRoots.set(id, source)
      const below = folder
        ? ((await this.findFolder(lists[0], folder)) ?? (await this.findFolder(lists.slice(1).flat(), folder)))
        : undefined
      // What users keep under the same name belongs there as well.
      const own = roots.filter((node) => node.label === folder && node !== below && this.ownRoots.has(node.id))
      // One without folders of its own is the only one to choose from.
      const folders = folder
        ? [...(below?.children.length ? below.children : below ? [below] : []), ...own]
        : await this.arranged(roots)
      for (const id of this.last.fullPath) {
        const node = deepFindNode(folders, id)
        if (node) await this.open(node)
      }
      if (begins && !this.last.checkedFolderId) begun = await this.findFolder(folders, begins)
      return folders
    })
    if (!found) return
    this.set({ folders: found })
    const { checkedFolderId: last } = this.last
    const isKnown = last && (last === FAVORITES || last === RECENT || deepFindNode(found, last))
    const [first] = begun ? [begun] : found
    const wanted = isKnown ? last : (first?.isGroup ? first.children[0] : first)?.id
    if (wanted) await this.choose(wanted)
  }

  private async arranged(roots: readonly FolderNode[]): Promise<readonly FolderNode[]> {
    const { arrangement, major } = this.choice
    const meant = roots.find(({ id, label }) => label === arrangement?.folder && !this.ownRoots.has(id))
    if (!arrangement || !meant) return roots
    const ordered = arrangement.order((await getAllSubFolder(meant, major)).children)
    return roots.flatMap((root) => (root === meant ? ordered : root))
  }

  /** Looks at all folders of one level before those inside them. */
  private async findFolder(folders: readonly FolderNode[], name: string): Promise<FolderNode | undefined> {
    const found = folders.find(({ label }) => label === name)
    if (found) return this.open(found)
    const inside = await Promise.all(folders.map((node) => this.open(node)))
    const below = inside.flatMap(({ children }) => children)
    return below.length ? this.findFolder(below, name) : undefined
  }

  private async open(folder: FolderNode): Promise<FolderNode> {
    if (!folder.hasRequested && folder.hasSubFolders) await getSubFolder(folder, this.choice.major)
    else if (!folder.hasSubFolders) folder.children = []
    return folder
  }
  /** Asked for by the tree when somebody opens a folder. */
  async expand(id: string): Promise<void> {
    const folder = deepFindNode(this.content.folders, id)
    if (!folder) return
    await this.open(folder)
    this.set({ folders: [...this.content.folders] })
  }

  async choose(folderId: string): Promise<void> {
    this.set({ folderId })
    const items = await this.load(() => this.symbolsOf(folderId))
    if (!items) return
    this.set({ items })
    this.remember({ checkedFolderId: folderId, fullPath: this.pathTo(folderId, this.content.folders) ?? [] })
  }

  /** Where a new folder would lie: in the open one, or beside the first ones of one's own library. */
  private placeOfNew(): { path: string[]; beside: readonly FolderNode[] } {
    const { folders, folderId = '' } = this.content
    const path = this.pathTo(folderId, folders) ?? []
    if (!this.ownRoots.has(path[0])) return { path: [], beside: folders.filter(({ id }) => this.ownRoots.has(id)) }
    return { path, beside: deepFindNode(folders, folderId)?.children ?? [] }
  }
  /** Who looks after a folder of the first level. */
  sourceOf(id: string): SymbolSourceType {
    return this.ownRoots.get(id) ?? SymbolSourceType.system
  }
  get namesBesideNew(): string[] {
    return this.placeOfNew().beside.flatMap(({ label }) => label || [])
  }
  /** A failed request tells the user itself. */
  async createFolder(name: string): Promise<void> {
    const { major } = this.choice
    const { path } = this.placeOfNew()
    const { userId } = getReqParam(SymbolSourceType.personal, major)
    try {
      const [{ id }] = await ApiService.instance.createFolder({ major, name, userId, parent: path.at(-1) })
      this.remember({ checkedFolderId: id, fullPath: [...path, id] })
    } catch (error) {
      console.warn('The folder was not made', error)
      return
    }
    await this.start()
  }

  private pathTo(id: string, folders: readonly FolderNode[]): string[] | undefined {
    for (const folder of folders) {
      if (folder.id === id) return [id]
      const inside = this.pathTo(id, folder.children)
      if (inside) return [folder.id, ...inside]
    }
    return undefined
  }

  private async symbolsOf(folderId: string): Promise<PreviewItem[]> {
    if (folderId === FAVORITES) return this.loadFavorites()
    if (folderId === RECENT) return this.loadRecent()
    const folder = deepFindNode(this.content.folders, folderId)
    const symbols = folder ? await this.symbolsBelow(folder) : []
    // Where one kind is chosen from, the usual ones come first.
    return this.choice.folder || this.choice.arrangement ? symbols : symbols.sort(byDescription)
  }
  /** A folder shows what its own folders hold, too. */
  private async symbolsBelow(folder: FolderNode): Promise<PreviewItem[]> {
    const { children } = await this.open(folder)
    const { major } = this.choice
    const size = major === 'frame' ? PICTURE_SIZE.frame : PICTURE_SIZE.other
    const [own, ...inside] = await Promise.all([
      folder.isGroup ? [] : getPrimitiveWithPreview(folder.id, major, this.drawing, undefined, undefined, size, size),
      ...children.map((child) => this.symbolsBelow(child)),
    ])
    return [own, ...inside].flat()
  }

  /** What one looks for may lie in any folder. */
  searchAll(): Promise<void> {
    this.search ??= this.loadAll().catch((error) => {
      console.warn('The library could not be searched', error)
      this.search = undefined
    })
    return this.search
  }
  private async loadAll(): Promise<void> {
    // Somebody may type faster than the folders come.
    await this.started
    // The tree that is shown opens its folders itself.
    const folders = structuredClone(this.content.folders)
    const lists = await Promise.all(folders.map((folder) => this.symbolsBelow(folder)))
    const byId = new Map(lists.flat().map((item) => [item.id, item]))
    this.set({ all: [...byId.values()] })
  }

  private async loadRecent(): Promise<PreviewItem[]> {
    const ids = lastUsed.get<string[]>(this.recentKey, [])
    await loadSymbols(this.drawing, ids)
    return ids.flatMap((id) => {
      const symbol = this.drawing.getSymbol(id)
      if (!symbol) return []
      const draw = () => getSymbolPreview(this.drawing, id)
      return {
        id,
        description: symbol.attrs.description ?? symbol.attrs.name,
        get preview() {
          return draw()
        },
      }
    })
  }

  private async loadFavorites(): Promise<PreviewItem[]> {
    const { major, name } = this.choice
    const items = await getFavorites(SymbolSourceType.system, major, name, this.drawing)
    this.set({ favorites: new Set(items.map(({ id }) => id)) })
    return items
  }
  /** A failed request tells the user itself. */
  async toggleFavorite(id: string): Promise<void> {
    const { major, name } = this.choice
    const { favorites, folderId } = this.content
    const change = favorites.has(id) ? deleteFavorites : addFavorites
    try {
      await change(SymbolSourceType.system, major, name, id)
    } catch (error) {
      console.warn('The favourites stay as they are', error)
      return
    }
    const items = await this.load(() => this.loadFavorites())
    if (items && folderId === FAVORITES) this.set({ items })
  }

  /** What is chosen now comes first next time. */
  remember(changes: Partial<LastAction>): void {
    Object.assign(this.last, changes)
    lastUsed.set(this.key, this.last)
    const { checkedSymbolId } = changes
    if (!checkedSymbolId) return
    const { folder } = this.choice
    const isOpening = Object.values<string | undefined>(openingFolders).includes(folder)
    const most = isOpening ? MOST_RECENT.openings : folder ? MOST_RECENT.folder : MOST_RECENT.library
    lastUsed.set(this.recentKey, withRecent(lastUsed.get<string[]>(this.recentKey, []), checkedSymbolId, most))
  }
}
