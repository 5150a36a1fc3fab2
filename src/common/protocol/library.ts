import { forAccounts } from './endpoints.ts'
import type { StoredRecord } from './records.ts'

export const Major = {
  arch: 'arch',
  electric: 'electric',
  hvac: 'hvac',
  wsd: 'wsd',
  frame: 'frame',
  currencyElectrical: 'currencyElectrical',
} as const
export type Major = keyof typeof Major

/** Where the library of a discipline keeps its folders and what is in them. */
interface LibraryPaths {
  folder: string
  /** Where the folders inside a folder are asked for, when that is elsewhere. */
  folders?: string
  items: string
  /** New folders and items go here; disciplines without a place of their own use the common one. */
  newFolder?: string
  newItem?: string
}
export const libraries: Readonly<Record<Major, LibraryPaths>> = {
  electric: {
    folder: 'electrical-component-folder',
    items: 'electrical-components',
    newFolder: 'electrical-component-folder',
    newItem: 'electrical-component',
  },
  hvac: { folder: 'havc-folder', items: 'havcs', newFolder: 'havc-folder', newItem: 'havc' },
  wsd: {
    folder: 'drainage-element-folder',
    items: 'drainage-elements',
    newFolder: 'drainage-element-folder',
    newItem: 'drainage-element',
  },
  frame: { folder: 'frame-folder', folders: 'primitiveFolder', items: 'frames' },
  currencyElectrical: { folder: 'general-electric-folder', items: 'general-electrics' },
  arch: { folder: 'primitiveFolder', items: 'primitives', newItem: 'primitive' },
}

/** The folders of the architecture library, with all that is below them, whose symbols go into walls. */
export const openingFolders = { door: '二维门库', window: '二维窗库' } as const

export const CONTENT = 'api/contentHub/v1.0'

export interface LibraryFolder {
  id: string
  name: string
  hasSubFolders: boolean
  lastModified: string
}

/** A new folder. Nobody adds to the standard library, which is part of the program. */
export interface NewFolder {
  name: string
  /** The folder that it lies in. */
  parent?: string
  isStandard?: boolean
  /** Given for one's own library; whose it is says the session. Without it the folder is for everybody on the server. */
  userId?: string
  organizationId?: string
}

/** What a new symbol shows, as a block definition has it. */
export interface NewSymbol {
  /** The folder that it goes into. */
  parent: string
  name?: string
  description?: string
  [attribute: string]: unknown
}

/** A list of favourites by its name, and one of the symbols in it. They belong to the account that asks. */
export interface Favorite {
  type: string
  componentId: string
  isStd?: boolean
  userId?: string
  organizationId?: string
}

/** `library` is the `folder` of one of the libraries. */
export const libraryEndpoints = {
  favorites: forAccounts<{ query: Partial<Omit<Favorite, 'componentId'>>; answer: StoredRecord[] }>(
    'GET',
    `${CONTENT}/favorites`,
  ),
  addFavorite: forAccounts<{ body: Favorite; answer: { result: true } }>('POST', `${CONTENT}/favorites`),
  deleteFavorite: forAccounts<{ body: Favorite; answer: { result: true } }>('DELETE', `${CONTENT}/favorites`),
  libraryFolders: forAccounts<{
    path: { library: string }
    query: { isStd: boolean; userId?: string; organizationId?: string }
    answer: LibraryFolder[]
  }>('GET', `${CONTENT}/:library`),
  symbolsByName: forAccounts<{ query: { name: string }; answer: StoredRecord[] }>('GET', `${CONTENT}/symbol/named`),
  /** Symbols of a kind, such as "ElevatorDoor", wherever they are kept. */
  symbolIds: forAccounts<{ query: { symbolType: string }; answer: string[] }>('GET', `${CONTENT}/symbol/ids`),
  doors: forAccounts<{ answer: StoredRecord[] }>('GET', `${CONTENT}/door`),
  windows: forAccounts<{ answer: StoredRecord[] }>('GET', `${CONTENT}/window`),
  /** A folder or a symbol, as the address says: `newFolder` or `newItem` of one of the libraries. */
  addToLibrary: forAccounts<{
    path: { place: string }
    body: NewFolder | NewSymbol
    answer: LibraryFolder | StoredRecord
  }>('POST', `${CONTENT}/:place`),
  foldersInFolder: forAccounts<{ path: { library: string; folder: string }; answer: LibraryFolder[] }>(
    'GET',
    `${CONTENT}/:library/:folder/folders`,
  ),
  symbolsInFolder: forAccounts<{ path: { library: string; folder: string; items: string }; answer: StoredRecord[] }>(
    'GET',
    `${CONTENT}/:library/:folder/:items`,
  ),
}
