import { createHash } from 'node:crypto'
import type { FastifyReply } from 'fastify'
import { guid, isDrawingId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { Refusal } from '../refusal.ts'
import type { Services } from '../services.ts'
import type { StoredFile } from '../storage.ts'
import { sendLines } from './drawings.ts'
import { type Handlers, mustBe } from './route.ts'

/** Stored files come from people: none of them may run as a page of this server. */
function send({ stream, size, type }: StoredFile, reply: FastifyReply) {
  reply
    .type(type)
    .header('content-length', size)
    .header('content-security-policy', "default-src 'none'; style-src 'unsafe-inline'; img-src data:")
    .header('x-content-type-options', 'nosniff')
    .header('cache-control', 'private, max-age=3600')
  return stream
}

type Names = 'images' | 'insertImage' | 'fileByPath' | 'fileById' | 'uploadFile'

export const fileRoutes = ({ db, drawings, storage }: Services): Handlers<Names> => ({
  images: ({ user, path }) =>
    db
      .prepare<[number], { path: string; md5: string }>('SELECT path, md5 FROM image WHERE holder = ?')
      .all(drawings.open(user, path.id, 'read').key),

  insertImage: async ({ user, body }) => {
    mustBe(typeof body?.path === 'string', 'A picture has a path')
    const drawing = drawings.open(user, String(body.drawingId), 'edit')
    const hash = createHash('md5')
    for await (const piece of (await storage.read(body.path)).stream) hash.update(piece)
    const image = { id: guid(), md5: hash.digest('hex') }
    db.transaction(() => {
      if (body.clearOld) db.prepare('DELETE FROM image WHERE holder = ?').run(drawing.key)
      db.prepare('INSERT OR REPLACE INTO image (holder, path, id, md5) VALUES (?, ?, ?, ?)').run(
        drawing.key,
        body.path,
        image.id,
        image.md5,
      )
    })()
    return { result: image }
  },

  fileByPath: async ({ query, reply }) => send(await storage.read(query.path ?? ''), reply),

  /** A drawing as the file of its records, or the file that one of its objects shows. */
  fileById: async ({ user, path, reply }) => {
    const [type, hash, index] = path.id.toLowerCase().split(':')
    const drawing = drawings.open(user, `${TypeEnum.drawing}:${hash}`, 'read')
    if (isDrawingId(path.id)) return sendLines(drawings, drawing, reply)
    const href = drawings.object(drawing, Number(index), Number(type))?.href
    if (typeof href !== 'string') throw new Refusal(404, 'This object has no file')
    return send(await storage.read(href), reply)
  },

  uploadFile: async ({ body }) => {
    const form = body as unknown
    mustBe(form instanceof FormData, 'A file comes in a form')
    const file = form.get('file')
    mustBe(file instanceof Blob, 'The form holds no file')
    const bucket = String(form.get('bucket') || 'files')
    const name = 'name' in file ? String(file.name) : ''
    return { data: await storage.write(bucket, name, new Uint8Array(await file.arrayBuffer())) }
  },
})
