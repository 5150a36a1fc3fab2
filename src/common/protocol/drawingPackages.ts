import { getIdHash } from '../ids.ts'

/** A drawing as one file that needs no server: a header, and behind it a zip archive with these files. */

/** In bytes. Packages of models have one as well. */
export const PACKAGE_HEADER = 32

/** `info.json` */
export interface DrawingPackageInfo {
  drawingInfos: {
    id: string
    name: string
    createAt?: string
    lastUpdate?: string
    owner?: string
    ownerDisplayName?: string
    /** Identifiers of its projects. */
    parents: string[]
    project: Record<string, unknown> | null
  }
  imageRecords: Record<string, unknown>
  version: null
}

/** `images.json`: the pictures of each drawing. */
export type PackedImages = Record<string, { path: string; md5: string }[]>

export const packedFiles = {
  info: 'info.json',
  images: 'images.json',
  /** The records of library symbols. */
  symbols: 'symbols.json',
  /** The records of the drawing itself and of each one that it refers to, one a line. */
  drawing: (id: string): string => `drawings/${getIdHash(id)}`,
  /** What the server keeps under a path. */
  file: (path: string): string => `files/${path}`,
}
