import { type ById, forEditors, forReaders } from './endpoints.ts'

const PICTURE = 'api/drawingHub/v1.0/drawing/:id/thumbnail'

/** Pictures of drawings for lists and cards. A page that changes a drawing makes one when it has nothing else to do. */
export const pictureEndpoints = {
  /** Where the picture is, below the server's address, and of which revision; an empty path while there is none. */
  thumbnail: forReaders<ById & { query: { isLarge?: boolean }; answer: { data: { path: string; revision?: number } } }>(
    'GET',
    PICTURE,
    'path.id',
  ),
  /** A form with a PNG as `file`. */
  setThumbnail: forEditors<ById & { query: { revision: number }; body: FormData; answer: { result: true } }>(
    'PUT',
    PICTURE,
    'path.id',
  ),
}

/** The address of a picture in the pages of its server. */
export const pictureAddress = (path: string): string => `/${path}`

/** Another picture has another address. */
export const picturePath = (drawingId: string, revision: number): string =>
  `drawings/${drawingId}/picture?of=${revision}`
