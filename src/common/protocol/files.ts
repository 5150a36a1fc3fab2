import { type ById, forAccounts, forEditors, forReaders, MAX_BODY } from './endpoints.ts'
import type { FontLists } from './records.ts'

const FILES = 'api/fileManagerHub/v1.0'

/** Pictures, fonts and other files. Their paths can't be guessed: whoever knows one may have the file. */
export const fileEndpoints = {
  images: forReaders<ById & { answer: { path: string; md5: string }[] }>(
    'GET',
    `${FILES}/previewImages/getOleImagesInfoByDrawingId/:id`,
    'path.id',
  ),
  /** Makes an uploaded picture one of the drawing's. */
  insertImage: forEditors<{
    body: { drawingId: string; path: string; type?: string; clearOld?: boolean; [key: string]: unknown }
    answer: { result: { id: string; md5: string } }
  }>('POST', `${FILES}/previewImages/insertImage`, 'body.drawingId'),
  fileByPath: forAccounts<{ query: { path: string } }>('GET', `${FILES}/fileTransfer/downloadByPath`, {
    tokenInQuery: true,
  }),
  /** A drawing as the file of its records, or the file that one of its objects shows. */
  fileById: forReaders<ById>('GET', 'uie/api/v1.0/file/:id', 'path.id', { tokenInQuery: true }),
  uploadFile: forAccounts<{ answer: { data: string } }>('POST', `${FILES}/minio/file`, { maxBody: MAX_BODY }),
  fonts: forAccounts<{
    query: { user_id?: string; organization_id?: string; isSystem?: boolean }
    answer: FontLists
  }>('GET', `${FILES}/font`),
}
