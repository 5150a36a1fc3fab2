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

export const CONTENT = 'api/contentHub/v1.0'

export interface LibraryFolder {
  id: string
  name: string
  hasSubFolders: boolean
  lastModified: string
}

/** `library` is the `folder` of one of the libraries. */
export const libraryEndpoints = {
  libraryFolders: forAccounts<{
    path: { library: string }
    query: { isStd: boolean; userId?: string; organizationId?: string }
    answer: LibraryFolder[]
  }>('GET', `${CONTENT}/:library`),
  foldersInFolder: forAccounts<{ path: { library: string; folder: string }; answer: LibraryFolder[] }>(
    'GET',
    `${CONTENT}/:library/:folder/folders`,
  ),
  symbolsInFolder: forAccounts<{ path: { library: string; folder: string; items: string }; answer: StoredRecord[] }>(
    'GET',
    `${CONTENT}/:library/:folder/:items`,
  ),
}
