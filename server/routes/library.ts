import { FRAME_SYMBOL_CODE, guid } from '#common/ids.ts'
import {
  type Favorite,
  libraries,
  type LibraryFolder,
  libraryEndpoints,
  type Major,
  type NewFolder,
  type NewSymbol,
  openingFolders,
} from '#common/protocol/library.ts'
import type { StoredRecord } from '#common/protocol/records.ts'
import type { User } from '../accounts.ts'
import { fieldOf, mustBeReadable } from '../db.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { symbolTexts } from '../symbolTexts.ts'
import { listOf, withFields, Written } from '../written.ts'

const MAX_NAME = 250
const MAX_FAVORITES = 1000
/** Folders or symbols beside each other. */
const MAX_IN_FOLDER = 2000

const majors = Object.keys(libraries) as Major[]
const newFolderOf = (major: Major) => libraries[major].newFolder ?? libraries.arch.folder

const majorOf = (library: string): Major => {
  const found = majors.find((major) => libraries[major].folder === library)
  if (!found) throw new Refusal('NOT_FOUND')
  return found
}

function nameOf(value: unknown): string {
  const name = typeof value === 'string' ? value.trim() : ''
  if (!name || name.length > MAX_NAME) throw new Refusal('BAD_NAME', { most: MAX_NAME })
  return name
}

interface FolderRow {
  id: string
  owner: number
  shared: 0 | 1
  major: Major
  name: string
  lastModified: string
  hasSubFolders: 0 | 1
}

export default routes({
  endpoints: libraryEndpoints,
  steps: {
    'library/1': `
    CREATE TABLE library_folder (
      id TEXT PRIMARY KEY,
      owner INTEGER NOT NULL REFERENCES user,
      -- For everybody on the server, or for the owner alone.
      shared INTEGER NOT NULL,
      major TEXT NOT NULL,
      parent TEXT REFERENCES library_folder,
      name TEXT NOT NULL,
      last_modified TEXT NOT NULL
    );
    CREATE INDEX library_folder_parent ON library_folder (parent);
    CREATE TABLE library_item (
      folder TEXT NOT NULL REFERENCES library_folder,
      name TEXT NOT NULL,
      symbol TEXT NOT NULL REFERENCES symbol,
      UNIQUE (folder, name)
    );
    CREATE TABLE favorite (
      user INTEGER NOT NULL REFERENCES user,
      type TEXT NOT NULL,
      symbol TEXT NOT NULL,
      UNIQUE (user, type, symbol)
    );`,
    'library/2': `
    -- Symbols may be long, and are not read to see which of them are meant.
    CREATE INDEX symbol_type ON symbol (${fieldOf('record', 'symbolType')});
    CREATE INDEX library_item_symbol ON library_item (symbol);
    CREATE INDEX library_item_name ON library_item (name);`,
  },
  handlers: ({ db, library, accounts }) => {
    const folders = `SELECT id, owner, shared, major, name, last_modified AS lastModified,
      EXISTS (SELECT 1 FROM library_folder below WHERE below.parent = folder.id) AS hasSubFolders
      FROM library_folder folder`
    const roots = db.prepare<[Major, number, number], FolderRow>(
      `${folders} WHERE parent IS NULL AND major = ? AND shared = ? AND (shared = 1 OR owner = ?) ORDER BY name`,
    )
    const inside = db.prepare<[string], FolderRow>(`${folders} WHERE parent = ? ORDER BY name`)
    const one = db.prepare<[string], FolderRow>(`${folders} WHERE id = ?`)
    const addFolder = db.prepare<[string, number, number, Major, string | null, string, string]>(
      'INSERT INTO library_folder (id, owner, shared, major, parent, name, last_modified) VALUES (?, ?, ?, ?, ?, ?, ?)',
    )
    const items = db
      .prepare<[string], string>('SELECT symbol FROM library_item WHERE folder = ? ORDER BY rowid')
      .pluck()
    const hasItem = db.prepare<[string, string]>('SELECT 1 FROM library_item WHERE folder = ? AND name = ?')
    const addItem = db.prepare<[string, string, string]>(
      'INSERT INTO library_item (folder, name, symbol) VALUES (?, ?, ?)',
    )
    const addSymbol = db.prepare<[string, number, string]>('INSERT INTO symbol (id, owner, record) VALUES (?, ?, ?)')
    const touch = db.prepare<[string, string]>('UPDATE library_folder SET last_modified = ? WHERE id = ?')
    const favorites = db
      .prepare<[number, string], string>('SELECT symbol FROM favorite WHERE user = ? AND type = ? ORDER BY rowid')
      .pluck()
    const addFavorite = db.prepare<[number, string, string]>(
      'INSERT OR IGNORE INTO favorite (user, type, symbol) VALUES (?, ?, ?)',
    )
    const deleteFavorite = db.prepare<[number, string, string]>(
      'DELETE FROM favorite WHERE user = ? AND type = ? AND symbol = ?',
    )
    const named = db
      .prepare<[string, number], string>(
        `SELECT symbol FROM library_item item JOIN library_folder folder ON folder.id = item.folder
         WHERE item.name = ? AND (folder.shared = 1 OR folder.owner = ?)`,
      )
      .pluck()
    const typed = db
      .prepare<[string, number], string>(
        `SELECT DISTINCT symbol.id FROM symbol JOIN library_item item ON item.symbol = symbol.id
         JOIN library_folder folder ON folder.id = item.folder
         WHERE ${fieldOf('record', 'symbolType')} = ? AND (folder.shared = 1 OR folder.owner = ?)`,
      )
      .pluck()
    const below = db
      .prepare<[string, number], string>(
        `WITH RECURSIVE below(id) AS (
           SELECT id FROM library_folder WHERE parent IS NULL AND major = 'arch' AND name = ? AND (shared = 1 OR owner = ?)
           UNION SELECT folder.id FROM library_folder folder JOIN below ON folder.parent = below.id)
         SELECT symbol FROM below JOIN library_item ON folder = below.id`,
      )
      .pluck()
    const textsOf = symbolTexts(db, library)
    const symbolsOf = (ids: Iterable<string>) => new Written<StoredRecord[]>(listOf(textsOf(ids)))

    /** What goes into walls, those of the program first. */
    const openings = (type: keyof typeof openingFolders, user: User) => {
      const name = openingFolders[type]
      const ids = [...library.symbolsBelow('arch', name).map(({ id }) => id), ...below.all(name, user.key)]
      function* texts() {
        let sequence = 0
        for (const text of textsOf(ids)) if (text !== undefined) yield withFields(text, { type, sequence: sequence++ })
      }
      return new Written<StoredRecord[]>(listOf(texts()))
    }
    const isSymbol = db.prepare<[string]>('SELECT 1 FROM symbol WHERE id = ?')

    const sent = ({ id, name, hasSubFolders, lastModified }: FolderRow): LibraryFolder => ({
      id,
      name,
      hasSubFolders: hasSubFolders === 1,
      lastModified,
    })
    const mayRead = (user: User, folder: FolderRow | undefined) =>
      folder !== undefined && (folder.shared === 1 || folder.owner === user.key)
    /** What all share is looked after by whoever set the server up. */
    const mayWrite = (user: User, { shared, owner }: Pick<FolderRow, 'shared' | 'owner'>) =>
      shared === 1 ? user.key === accounts.owner().key : user.key === owner

    const folderToFill = (user: User, id: string): FolderRow => {
      const folder = one.get(id)
      if (!folder || !mayWrite(user, folder)) throw new Refusal(folder || library.has(id) ? 'NOT_YOURS' : 'NOT_FOUND')
      return folder
    }

    const createFolder = (user: User, major: Major, { name: given, parent, isStandard, userId }: NewFolder) => {
      if (isStandard) throw new Refusal('NOT_YOURS')
      const above = parent ? folderToFill(user, asText(parent)) : undefined
      const shared = above?.shared ?? (userId ? 0 : 1)
      if (!mayWrite(user, { shared, owner: user.key })) throw new Refusal('NOT_YOURS')
      const name = nameOf(given)
      const beside = above ? inside.all(above.id) : roots.all(major, shared, user.key)
      if (beside.some((folder) => folder.name === name)) throw new Refusal('NAME_TAKEN', { name })
      if (beside.length >= MAX_IN_FOLDER) throw new Refusal('TOO_MANY', { most: MAX_IN_FOLDER })
      const id = guid()
      addFolder.run(id, user.key, shared, above?.major ?? major, above?.id ?? null, name, new Date().toISOString())
      return sent(one.get(id) as FolderRow)
    }

    const createSymbol = (user: User, { parent, ...given }: NewSymbol): StoredRecord => {
      const folder = folderToFill(user, asText(parent))
      mustBe(Array.isArray(given.nestedEntities) || Array.isArray(given.extracts) || given.graphics, 'nestedEntities')
      const name = nameOf(given.description || given.name)
      if (hasItem.get(folder.id, name)) throw new Refusal('NAME_TAKEN', { name })
      if (items.all(folder.id).length >= MAX_IN_FOLDER) throw new Refusal('TOO_MANY', { most: MAX_IN_FOLDER })
      const id = `s:${folder.major === 'frame' ? FRAME_SYMBOL_CODE : 1}:${guid()}`
      const record = { isShow: true, ...given, name: given.name ?? name, description: name, id, parent: folder.id }
      addSymbol.run(id, user.key, mustBeReadable(db, JSON.stringify(record)))
      addItem.run(folder.id, name, id)
      touch.run(new Date().toISOString(), folder.id)
      return record
    }

    const favoriteOf = (body: Favorite): [type: string, symbol: string] => {
      const { type, componentId } = body ?? {}
      for (const text of [type, componentId])
        mustBe(typeof text === 'string' && text && text.length <= MAX_NAME, 'type')
      return [type, componentId]
    }

    return {
      favorites: ({ user, query }) => symbolsOf(favorites.all(user.key, query.type ?? '')),
      addFavorite: ({ user, body }) => {
        const [type, symbol] = favoriteOf(body)
        if (!library.symbols.has(symbol) && !isSymbol.get(symbol)) throw new Refusal('NOT_FOUND')
        if (favorites.all(user.key, type).length >= MAX_FAVORITES)
          throw new Refusal('TOO_MANY', { most: MAX_FAVORITES })
        addFavorite.run(user.key, type, symbol)
        return { result: true }
      },
      deleteFavorite: ({ user, body }) => {
        deleteFavorite.run(user.key, ...favoriteOf(body))
        return { result: true }
      },

      libraryFolders: ({ user, path, query }) => {
        const major = majorOf(path.library)
        if (query.isStd === 'true') return library.foldersIn(major)
        return roots.all(major, query.userId ? 0 : 1, user.key).map(sent)
      },
      foldersInFolder: ({ user, path }) =>
        mayRead(user, one.get(path.folder)) ? inside.all(path.folder).map(sent) : library.foldersIn(path.folder),
      symbolsInFolder: ({ user, path }) =>
        mayRead(user, one.get(path.folder)) ? symbolsOf(items.all(path.folder)) : library.symbolsIn(path.folder),

      symbolsByName: ({ user, query: { name = '' } }) => {
        const ofProgram = [...library.symbols.values()].filter(
          (symbol) => symbol.description === name || symbol.name === name,
        )
        return symbolsOf([...ofProgram.map(({ id }) => id), ...named.all(name, user.key)])
      },

      symbolIds: ({ user, query: { symbolType = '' } }) => [
        ...[...library.symbols.values()].filter((symbol) => symbol.symbolType === symbolType).map(({ id }) => id),
        ...typed.all(symbolType, user.key),
      ],
      doors: ({ user }) => openings('door', user),
      windows: ({ user }) => openings('window', user),

      addToLibrary: ({ user, path: { place }, body }) => {
        mustBe(body && typeof body === 'object' && !Array.isArray(body), 'body')
        if (majors.some((major) => libraries[major].newItem === place))
          return db.transaction(() => createSymbol(user, body as NewSymbol))()
        const fits = majors.filter((major) => newFolderOf(major) === place)
        const major = fits.find((one) => one === (body as { major?: unknown }).major) ?? fits[0]
        if (!major) throw new Refusal('NOT_FOUND')
        return db.transaction(() => createFolder(user, major, body as NewFolder))()
      },
    }
  },
})
