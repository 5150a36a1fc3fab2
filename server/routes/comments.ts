import { guid } from '#common/ids.ts'
import { commentEndpoints, MAX_COMMENT_TEXT } from '#common/protocol/comments.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

/** The value of a JSON text. */
function parsed(text: unknown, field: string): unknown {
  mustBe(typeof text === 'string', field)
  if (text.length > MAX_COMMENT_TEXT) throw new Refusal('TOO_LARGE')
  try {
    return JSON.parse(text)
  } catch {
    throw new Refusal('REQUEST_FAIL', { field })
  }
}

export default routes({
  endpoints: commentEndpoints,
  steps: {
    'comments/1': `
    CREATE TABLE comment (
      key INTEGER PRIMARY KEY,
      id TEXT NOT NULL UNIQUE,
      holder INTEGER NOT NULL REFERENCES holder,
      creator INTEGER NOT NULL REFERENCES user,
      created TEXT NOT NULL,
      -- JSON; null when the comment is about the whole drawing.
      geometry TEXT,
      title TEXT NOT NULL,
      content TEXT NOT NULL,
      resolved INTEGER NOT NULL DEFAULT 0
    );
    CREATE INDEX comment_holder ON comment (holder);`,
  },
  handlers: ({ db }) => {
    const add = db.prepare<[string, number, number, string, string | null, string, string]>(
      'INSERT INTO comment (id, holder, creator, created, geometry, title, content) VALUES (?, ?, ?, ?, ?, ?, ?)',
    )
    return {
      createComment: ({ drawing, user, body }) => {
        const { geometry = '', title = '', content } = body
        if (geometry) {
          const place = parsed(geometry, 'geometry') as { attrs?: { x?: unknown; y?: unknown } } | null
          mustBe(Number.isFinite(place?.attrs?.x) && Number.isFinite(place?.attrs?.y), 'geometry')
        }
        mustBe(typeof title === 'string' && title.length <= 1000, 'title')
        const items = parsed(content, 'content')
        mustBe(Array.isArray(items) && items.length, 'content')
        const [id, createTime] = [guid(), new Date().toISOString()]
        add.run(id, drawing.key, user.key, createTime, geometry || null, title, content)
        return {
          id,
          drawingId: drawing.id,
          creator: user.id,
          username: user.displayName,
          createTime,
          geometry,
          title,
          content,
          members: [],
          read: true,
          resolved: false,
          replies: [],
        }
      },
    }
  },
})
