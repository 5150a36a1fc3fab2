import { forAccounts, MAX_BODY } from './endpoints.ts'

const PROJECTS = 'api/project-management/v1'

/** A picture that stands for an office or a person. */
export interface Stamp {
  id: string
  name: string
  /** Where the server keeps the picture. */
  path: string
  createTime: string
  /** Whether whoever asks may change it. */
  isOwn: boolean
  /** It holds stamps, and has no picture itself. */
  isFolder?: boolean
}

/** Where a stamp lies when nobody has put it into a folder. */
export const TOP_FOLDER = 'public'
export const MAX_STAMP_NAME = 100

type Listed = { answer: { result: Stamp[] } }

/** Official stamps are for everybody on the server; a signature is for the one whose it is. */
export const stampEndpoints = {
  stamps: forAccounts<Listed & { query: { sort_by?: 'name' | 'createTime'; sort_desc?: boolean } }>(
    'GET',
    `${PROJECTS}/stamp`,
  ),
  stampsInFolder: forAccounts<Listed & { path: { id: string } }>('GET', `${PROJECTS}/stamp-folder/:id`),
  /** A form with the SVG `file`, its `name` and perhaps `parent_id`. */
  importStamp: forAccounts<{ answer: { result: Stamp } }>('POST', `${PROJECTS}/stamp`, { maxBody: MAX_BODY }),
  renameStamp: forAccounts<{ query: { stamp_id: string; text: string }; answer: { result: true } }>(
    'PUT',
    `${PROJECTS}/stamp`,
  ),
  /** Folders go with their stamps. */
  deleteStamp: forAccounts<{ query: { stamp_ids?: string; folder_ids?: string }; answer: { result: true } }>(
    'DELETE',
    `${PROJECTS}/stamp`,
  ),
  addStampFolder: forAccounts<{ body: { name: string }; answer: { result: Stamp } }>(
    'POST',
    `${PROJECTS}/stamp-folder`,
  ),
  signature: forAccounts<{ answer: { result: { path: string } | null } }>('GET', `${PROJECTS}/signature`),
  /** Takes an uploaded picture, by its path, for the signature of whoever asks. */
  setSignature: forAccounts<{ query: { file_id: string }; answer: { result: { path: string } } }>(
    'POST',
    `${PROJECTS}/signature`,
  ),
}
