import { picturePath, pictureEndpoints } from '#common/protocol/pictures.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

/** Pages send 640 × 480 dots. A few bytes can stand for so many that every list with them hangs. */
const MOST_DOTS = 2048

const PNG = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
/** It ends with width and height. */
const HEAD = 24

export default routes({
  endpoints: pictureEndpoints,
  handlers: ({ db, drawings }) => ({
    thumbnail: ({ drawing }) => {
      const picture = drawings.picture(drawing)
      return { data: picture ? { path: picturePath(drawing.id, picture.revision), ...picture } : { path: '' } }
    },
    setThumbnail: async ({ drawing, query, body }) => {
      const revision = Number(query.revision)
      mustBe(Number.isSafeInteger(revision) && revision >= 0 && revision <= drawing.revision, 'revision')
      mustBe(body instanceof FormData, 'body')
      const file = body.get('file')
      mustBe(file instanceof Blob, 'file')
      const bytes = Buffer.from(await file.arrayBuffer())
      mustBe(bytes.length > HEAD && bytes.subarray(0, PNG.length).equals(PNG), 'file')
      mustBe(bytes.toString('latin1', 12, 16) === 'IHDR', 'file')
      if (bytes.readUInt32BE(16) > MOST_DOTS || bytes.readUInt32BE(20) > MOST_DOTS) throw new Refusal('TOO_LARGE')
      // Of two pages the slower one may come last.
      db.prepare(
        `INSERT INTO thumbnail (holder, revision, bytes) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET revision = excluded.revision, bytes = excluded.bytes WHERE excluded.revision >= revision`,
      ).run(drawing.key, revision, bytes)
      return { result: true }
    },
  }),
})
