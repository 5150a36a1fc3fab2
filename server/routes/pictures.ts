import { picturePath, pictureEndpoints } from '#common/protocol/pictures.ts'
import { mustBe } from '../refusal.ts'
import { routes } from '../route.ts'

const PNG = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])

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
      mustBe(bytes.subarray(0, PNG.length).equals(PNG), 'file')
      // Of two pages the slower one may come last.
      db.prepare(
        `INSERT INTO thumbnail (holder, revision, bytes) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET revision = excluded.revision, bytes = excluded.bytes WHERE excluded.revision >= revision`,
      ).run(drawing.key, revision, bytes)
      return { result: true }
    },
  }),
})
