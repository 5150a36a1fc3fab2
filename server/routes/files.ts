/*
 * Lists and records the images of a drawing, sends stored files, takes uploads and lists fonts.
 * The bytes live in storage, while the image table keeps a path, an id and an MD5 hash for each
 * image of a drawing. An upload only writes to storage; insertImage then ties a stored path to a
 * drawing. Both ways of fetching a stored file end in send, which streams it with its size and
 * type.
 */
import { createHash } from 'node:crypto'
import type { FastifyReply } from 'fastify'
import { guid, isDrawingId } from '#common/ids.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import type { FontItem } from '#common/protocol/records.ts'
import { mustHaveRoom } from '../db.ts'
import { sendLines } from '../lines.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { FONT_FOLDER, type Storage, type StoredFile } from '../storage.ts'

const MOST_IMAGES = 10_000

function send({ stream, size, type }: StoredFile, reply: FastifyReply) {
  reply.type(type).header('content-length', size).header('cache-control', 'private, max-age=3600')
  return stream
}

async function fontsIn(storage: Storage, folder: string): Promise<FontItem[]> {
  const names = (await storage.list(folder)).filter((name) => /\.(ttf|otf|woff)$/i.test(name))
  return names.map((name) => ({ id: `${folder}/${name}`, name, path: `${folder}/${name}` }))
}

export default routes({
  endpoints: fileEndpoints,
  handlers: ({ db, drawings, storage }) => ({
    images: ({ drawing }) =>
      db
        .prepare<[number], { path: string; md5: string }>('SELECT path, md5 FROM image WHERE holder = ?')
        .all(drawing.key),

    insertImage: async ({ drawing, body }) => {
      mustBe(typeof body.path === 'string', 'path')
      mustHaveRoom(db, 'image WHERE holder = ?', drawing.key, MOST_IMAGES)
      const hash = createHash('md5')
      // Hashing goes piece by piece, so the whole file need not be in memory. It has to be
      // finished here, since the transaction below runs a synchronous function and cannot await.
      for await (const piece of (await storage.read(body.path)).stream) hash.update(piece)
      const image = { id: guid(), md5: hash.digest('hex') }
      // Deleting and inserting succeed or fail together, so a failed insert leaves the old images
      // in place.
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

    fileById: async ({ drawing, path, request, reply }) => {
      // The middle part is skipped: "1:2:3" gives type 1 and index 3.
      const [type, , index] = path.id.split(':')
      if (isDrawingId(path.id)) return sendLines(drawings.lines(drawing), request, reply)
      const href = drawings.object(drawing, Number(index), Number(type))?.href
      if (typeof href !== 'string') throw new Refusal('FILE_NOT_FOUND')
      return send(await storage.read(href), reply)
    },

    uploadFile: async ({ body }) => {
      const form = body as unknown
      mustBe(form instanceof FormData, 'body')
      const file = form.get('file')
      mustBe(file instanceof Blob, 'file')
      // With || an empty field falls back to "files" just as a missing one does.
      const bucket = String(form.get('bucket') || 'files')
      const name = 'name' in file ? String(file.name) : ''
      return { data: await storage.write(bucket, name, new Uint8Array(await file.arrayBuffer())) }
    },
    /** Fonts that somebody put into the server's folder; those of the program come with its pages. */
    fonts: async ({ user }) => ({
      private: await fontsIn(storage, `${FONT_FOLDER}/${user.id}`),
      company: [],
      system: await fontsIn(storage, FONT_FOLDER),
    }),
  }),
})
