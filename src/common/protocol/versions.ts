import { type ById, forEditors, forOwners, forReaders } from './endpoints.ts'

const VERSIONS = 'api/drawingHub/v1.0/drawing/:id/versions'

/** Versions that the server keeps by itself are of this type. */
export const AUTOMATIC_BACKUP = '自动备份'

export interface VersionRecord {
  id: string
  /** Automatic ones have none. */
  name?: string
  description: string
  /** Under which its content is read, like that of any drawing. */
  versionDrawingId: string
  /** Milliseconds. */
  createdAt: number
  type: string
  creator: string
}

type OfVersion = { path: { id: string; version: string } }

/** States of a drawing that somebody wanted to keep. */
export const versionEndpoints = {
  /** The newest first. A version answers with those of its drawing. */
  versions: forReaders<ById & { query: { all?: boolean }; answer: VersionRecord[] }>('GET', VERSIONS, 'path.id'),
  createVersion: forEditors<ById & { body: { name: string; description?: string }; answer: VersionRecord }>(
    'POST',
    VERSIONS,
    'path.id',
  ),
  deleteVersion: forOwners<OfVersion & { answer: { result: true } }>('DELETE', `${VERSIONS}/:version`, 'path.id'),
  /** What the drawing showed is kept as a version first. The page with this session is not told. */
  restoreVersion: forEditors<OfVersion & { body: { sessionId?: string }; answer: { result: true } }>(
    'POST',
    `${VERSIONS}/:version/restore`,
    'path.id',
  ),
  /** A new drawing of whoever asks, in one of his projects. */
  saveAsVersion: forReaders<OfVersion & { body: { targetId?: string; name: string }; answer: { id: string } }>(
    'POST',
    `${VERSIONS}/:version/copy`,
    'path.id',
  ),
}
