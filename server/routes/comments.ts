/*
 * Keeps the comments and replies of drawings in SQLite and serves them page by page, with what
 * each user has already seen. Handlers that get a comment or reply by its id resolve it through
 * `open`, which checks the drawing's read right, and then `mayChange` where the change is not
 * everybody's. Creating, resolving and deleting are written first and then announced to the other
 * pages by `tellOthers`; marking as read concerns one user and is not announced. Deletion only
 * sets a flag, so rows stay and the statements have to filter them.
 */
import { guid } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import {
  commentEndpoints,
  CommentFilterTypeEnum,
  COMMENTS_CHANGED,
  MAX_COMMENT_PAGE,
  MAX_COMMENT_TEXT,
  type StoredComment,
  type StoredReply,
} from '#common/protocol/comments.ts'
import type { User } from '../accounts.ts'
import { type Db, mustBeReadable, mustHaveRoom } from '../db.ts'
import type { Holder } from '../drawings.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

/** Characters of one answer, unless a single comment has more. */
const MOST_TEXT = 2 * 1024 * 1024

const MOST_COMMENTS = 10_000

/** The value of a JSON text. */
function parsed(text: unknown, field: string): unknown {
  mustBe(typeof text === 'string', field)
  // The length is compared before parsing, so an overlong text costs no parse. It gets its own
  // refusal, TOO_LARGE, apart from the one for broken JSON.
  if (text.length > MAX_COMMENT_TEXT) throw new Refusal('TOO_LARGE')
  try {
    return JSON.parse(text)
  } catch {
    throw new Refusal('REQUEST_FAIL', { field })
  }
}

/**
 * Accepts only the text of a JSON array with at least one item: "[]" and "{}" are both refused.
 * The assertion lets callers go on with `text` as a string, and it is that text, not the parsed
 * value, that they store.
 */
function mustHaveItems(db: Db, text: unknown, field: string): asserts text is string {
  const items = parsed(text, field)
  mustBe(Array.isArray(items) && items.length, field)
  mustBeReadable(db, text as string)
}

/**
 * One result of the `one` statement. SQLite has no booleans, so `resolved`, `destroyed` and `seen`
 * come as 0 or 1 and `commentOf` converts them. `creator` is the user's public id here, not the
 * numeric key in the table's column of the same name.
 */
interface CommentRow {
  key: number
  id: string
  creator: string
  username: string
  created: string
  geometry: string | null
  title: string
  content: string
  resolved: number
  destroyed: number
  seen: number
}

interface ReplyRow {
  id: string
  comment: number
  sender: string
  username: string
  created: string
  message: string
  seen: number
}

/** What a comment or a reply says of itself, for whoever wants to change it. */
interface Origin {
  key: number
  /**
   * The author's numeric key, to be compared with `user.key`; in CommentRow the field of this name
   * holds the public id instead.
   */
  creator: number
  drawing: string
}

const replyOf = ({ id, sender, username, created, message, seen }: ReplyRow, reviewId: string): StoredReply => ({
  id,
  reviewId,
  sender,
  username,
  createTime: created,
  message,
  read: Boolean(seen),
})

/** Which comments each `review_type` lists. */
const kinds: Record<number, string> = {
  [CommentFilterTypeEnum.All]: 'NOT destroyed',
  [CommentFilterTypeEnum.Global]: 'NOT destroyed AND geometry IS NULL',
  [CommentFilterTypeEnum.Local]: 'NOT destroyed AND geometry IS NOT NULL',
  [CommentFilterTypeEnum.Unresolved]: 'NOT destroyed AND NOT resolved',
  [CommentFilterTypeEnum.Resolved]: 'NOT destroyed AND resolved',
  [CommentFilterTypeEnum.Destroyed]: 'destroyed',
}

/**
 * ORDER BY texts, put into the statement of `comments` as they stand. Sorting by `resolved` brings
 * the open comments first, since 0 sorts before 1, and equal rows follow newest first.
 */
const orders: Record<string, string> = {
  createTime: 'c.created DESC',
  creator: 'user.display_name COLLATE NOCASE, c.created DESC',
  resolved: 'resolved, c.created DESC',
}

/** A time in milliseconds as comments keep theirs. */
function timeOf(text: string | undefined, otherwise: string, field: string): string {
  // Without a text the caller's own bound is used. The end bound "~" sorts after every digit, so
  // no ISO time starting with its year exceeds it.
  if (!text) return otherwise
  // Times are stored as ISO texts in UTC and compared as texts, so a bound must have the same
  // form: "0" becomes "1970-01-01T00:00:00.000Z". Words, and numbers beyond the range of Date,
  // give NaN and are refused.
  const time = new Date(Number(text))
  mustBe(Number.isFinite(time.getTime()), field)
  return time.toISOString()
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
    'comments/2': `
    ALTER TABLE comment ADD COLUMN destroyed INTEGER NOT NULL DEFAULT 0;
    CREATE TABLE reply (
      key INTEGER PRIMARY KEY,
      id TEXT NOT NULL UNIQUE,
      comment INTEGER NOT NULL REFERENCES comment,
      creator INTEGER NOT NULL REFERENCES user,
      created TEXT NOT NULL,
      message TEXT NOT NULL,
      destroyed INTEGER NOT NULL DEFAULT 0
    );
    CREATE INDEX reply_comment ON reply (comment);
    CREATE TABLE comment_seen (
      user INTEGER NOT NULL REFERENCES user,
      comment INTEGER NOT NULL REFERENCES comment,
      PRIMARY KEY (user, comment)
    ) WITHOUT ROWID;
    CREATE TABLE reply_seen (
      user INTEGER NOT NULL REFERENCES user,
      reply INTEGER NOT NULL REFERENCES reply,
      PRIMARY KEY (user, reply)
    ) WITHOUT ROWID;`,
  },
  handlers: ({ db, drawings, coedit }) => {
    const add = db.prepare<[string, number, number, string, string | null, string, string]>(
      'INSERT INTO comment (id, holder, creator, created, geometry, title, content) VALUES (?, ?, ?, ?, ?, ?, ?)',
    )
    const addReply = db.prepare<[string, number, number, string, string]>(
      'INSERT INTO reply (id, comment, creator, created, message) VALUES (?, ?, ?, ?, ?)',
    )
    // OR IGNORE makes a second reading of the same comment a no-op; without it the primary key of
    // user and comment would raise an error.
    const see = db.prepare<[number, number]>('INSERT OR IGNORE INTO comment_seen (user, comment) VALUES (?, ?)')
    const seeReply = db.prepare<[number, number]>('INSERT OR IGNORE INTO reply_seen (user, reply) VALUES (?, ?)')
    // Both statements pass over what is destroyed, and a reply also counts as gone once its
    // comment is. Deleting something twice, or replying to a deleted comment, therefore ends in
    // NOT_FOUND.
    const origins = {
      comment: db.prepare<[string], Origin>(
        `SELECT c.key, c.creator, holder.id AS drawing FROM comment c JOIN holder ON holder.key = c.holder
         WHERE c.id = ? AND NOT c.destroyed`,
      ),
      reply: db.prepare<[string], Origin>(
        `SELECT r.key, r.creator, holder.id AS drawing
         FROM reply r JOIN comment c ON c.key = r.comment JOIN holder ON holder.key = c.holder
         WHERE r.id = ? AND NOT r.destroyed AND NOT c.destroyed`,
      ),
    }
    // A comment counts as seen by its author without a row in `comment_seen`, which is why
    // `createComment` can answer `read: true` and insert none. There is no filter on `destroyed`
    // here, because the Destroyed listing reads its rows through this statement too.
    const one = db.prepare<{ key: number; user: number }, CommentRow>(
      `SELECT c.key, c.id, user.id AS creator, user.display_name AS username, c.created, geometry, title, content,
         resolved, destroyed,
         c.creator = :user OR EXISTS (SELECT 1 FROM comment_seen s WHERE s.comment = c.key AND s.user = :user) AS seen
       FROM comment c JOIN user ON user.key = c.creator WHERE c.key = :key`,
    )
    const repliesOf = db.prepare<{ user: number; comment: number }, ReplyRow>(
      `SELECT r.id, r.comment, user.id AS sender, user.display_name AS username, r.created, r.message,
         r.creator = :user OR EXISTS (SELECT 1 FROM reply_seen s WHERE s.reply = r.key AND s.user = :user) AS seen
       FROM reply r JOIN user ON user.key = r.creator WHERE r.comment = :comment AND NOT r.destroyed ORDER BY r.key`,
    )
    // The sum is null, not 0, while a comment has no replies, so the caller has to supply the 0.
    const textOfReplies = db
      .prepare<[number], number | null>('SELECT sum(length(message)) FROM reply WHERE comment = ? AND NOT destroyed')
      .pluck()
    const update = {
      resolved: db.prepare<[number, number]>('UPDATE comment SET resolved = ? WHERE key = ?'),
      destroyed: db.prepare<[number]>('UPDATE comment SET destroyed = 1 WHERE key = ?'),
      replyDestroyed: db.prepare<[number]>('UPDATE reply SET destroyed = 1 WHERE key = ?'),
    }

    /** The comment or reply that somebody names, when he may read its drawing. */
    const open = (kind: keyof typeof origins, id: string, user: User) => {
      // An unknown id is refused before the drawing is looked at. The result keeps `key` and
      // `creator` but replaces the drawing's id by the opened drawing, which `mayChange` and
      // `tellOthers` need.
      const found = origins[kind].get(id)
      if (!found) throw new Refusal('NOT_FOUND')
      return { ...found, drawing: drawings.open(user, found.drawing, 'read', 'drawing') }
    }
    /** The author may always do it, others with such a right to the drawing. */
    const mayChange = ({ creator, drawing }: ReturnType<typeof open>, user: User, right: 'edit' | 'own') => {
      if (creator !== user.key) drawings.open(user, drawing.id, right)
    }
    // Sends a notice with the id alone, not the changed text, under the drawing's present
    // revision. Call it after the write, so that a page which reloads on the notice finds the new
    // state.
    const tellOthers = (drawing: Holder, user: User, id: string, sessionId = '') =>
      coedit.handOn(
        {
          notice: true,
          drawingId: drawing.id,
          revision: drawing.revision,
          sessionId,
          commandName: COMMENTS_CHANGED,
          operator: user.displayName,
          username: user.account,
          content: [{ action: COMMENTS_CHANGED, type: TypeEnum.drawing, payload: JSON.stringify({ id }) }],
        },
        user,
      )
    // Runs one query for the replies of each row, so it belongs on a page of comments rather than
    // on a whole table. `destroyed` appears in the result only when it is set: spreading the 0 of
    // a living comment adds no field.
    const commentOf = (row: CommentRow, drawing: Holder, user: User): StoredComment => ({
      id: row.id,
      drawingId: drawing.id,
      creator: row.creator,
      username: row.username,
      createTime: row.created,
      geometry: row.geometry ?? '',
      title: row.title,
      content: row.content,
      members: [],
      read: Boolean(row.seen),
      resolved: Boolean(row.resolved),
      ...(row.destroyed && { destroyed: true }),
      replies: repliesOf.all({ user: user.key, comment: row.key }).map((reply) => replyOf(reply, row.id)),
    })
    // Builds the two handlers that differ only in the value they write. Setting a comment to the
    // state it already has succeeds and is announced all the same.
    const resolve =
      (value: 0 | 1) =>
      ({ path, user }: { path: { id: string; sessionId: string }; user: User }) => {
        const comment = open('comment', path.id, user)
        mayChange(comment, user, 'edit')
        update.resolved.run(value, comment.key)
        tellOthers(comment.drawing, user, path.id, path.sessionId)
        return { result: true } as const
      }

    return {
      createComment: ({ drawing, user, query, body }) => {
        const { geometry = '', title = '', content } = body
        if (geometry) {
          // The text may be valid JSON and still be `null` or have no `attrs`, hence the optional
          // steps. Number.isFinite does not convert, so a coordinate given as "12" is refused
          // while 12 passes.
          const place = parsed(geometry, 'geometry') as { attrs?: { x?: unknown; y?: unknown } } | null
          mustBe(Number.isFinite(place?.attrs?.x) && Number.isFinite(place?.attrs?.y), 'geometry')
        }
        mustBe(typeof title === 'string' && title.length <= 1000, 'title')
        mustHaveItems(db, content, 'content')
        // The condition does not mention `destroyed`, so deleted comments match it as well as
        // living ones.
        mustHaveRoom(db, 'comment WHERE holder = ?', drawing.key, MOST_COMMENTS)
        const [id, createTime] = [guid(), new Date().toISOString()]
        // An absent geometry is stored as null, since the Global and Local listings tell the two
        // sorts of comment apart by IS NULL.
        add.run(id, drawing.key, user.key, createTime, geometry || null, title, content)
        tellOthers(drawing, user, id, query.sessionId)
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

      comments: ({ drawing, user, query, body }) => {
        const kind = kinds[Number(query.review_type)]
        const order = orders[query.sort_by ?? 'createTime']
        const [size, page] = [Number(query.page_size), Number(query.page_no)]
        mustBe(kind, 'review_type')
        mustBe(order, 'sort_by')
        mustBe(Number.isSafeInteger(size) && size > 0 && size <= MAX_COMMENT_PAGE, 'page_size')
        mustBe(Number.isSafeInteger(page) && page > 0 && page < 1e9, 'page_no')
        // How many comments of this page the caller already has. It must stay below `size`, which
        // keeps the LIMIT at 1 or more.
        const known = Number(query.known ?? 0)
        mustBe(Number.isSafeInteger(known) && known >= 0 && known < size, 'known')
        // An empty list of people means no filter, the same as none at all, rather than a search
        // that finds nobody.
        const people = Array.isArray(body) && body.length ? body : undefined
        mustBe(!people || people.every((id) => typeof id === 'string'), 'user_ids')
        // There are neither departments nor people from outside.
        if (query.dept_id && query.dept_id !== '0') return { items: [], total: 0 }
        const filter = {
          holder: drawing.key,
          start: timeOf(query.start_date, '', 'start_date'),
          end: timeOf(query.end_date, '~', 'end_date'),
          people: people ? JSON.stringify(people) : null,
        }
        // Shared by the count and the page, so that `total` and `items` follow the same
        // conditions. The ids of people travel as one JSON parameter and are unpacked by
        // json_each, which spares a placeholder for each.
        const listed = `FROM comment c JOIN user ON user.key = c.creator
          WHERE c.holder = :holder AND ${kind} AND c.created >= :start AND c.created <= :end
            AND (:people IS NULL OR user.id IN (SELECT value FROM json_each(:people)))`
        const total = db.prepare<object, number>(`SELECT count(*) ${listed}`).pluck().get(filter) ?? 0
        // Sorted without their texts, which may be long.
        const keys = db
          .prepare<object, number>(`SELECT c.key ${listed} ORDER BY ${order}, c.key DESC LIMIT :size OFFSET :skipped`)
          .pluck()
          .all({ ...filter, size: size - known, skipped: (page - 1) * size + known })
        const items: StoredComment[] = []
        let length = 0
        for (const key of keys) {
          const row = one.get({ key, user: user.key }) as CommentRow
          const comment = commentOf(row, drawing, user)
          length += comment.content.length + comment.replies.reduce((sum, { message }) => sum + message.length, 0)
          // The first comment is sent whatever its length, otherwise a very long one could never
          // be listed. With texts of 1.5 and 1 million characters the second would bring the sum
          // to 2.5 million, above 2,097,152, so only the first is sent; asking again with `known`
          // 1 starts at the second.
          if (items.length && length > MOST_TEXT) break
          items.push(comment)
        }
        return { items, total }
      },

      readAllComments: ({ drawing, user }) => {
        // Both inserts take effect together or not at all. They cover every comment and reply of
        // the drawing, whatever a listing was filtered by, and OR IGNORE skips those already
        // marked.
        db.transaction(() => {
          db.prepare('INSERT OR IGNORE INTO comment_seen SELECT ?, key FROM comment WHERE holder = ?').run(
            user.key,
            drawing.key,
          )
          db.prepare(
            `INSERT OR IGNORE INTO reply_seen
             SELECT ?, r.key FROM reply r JOIN comment c ON c.key = r.comment WHERE c.holder = ?`,
          ).run(user.key, drawing.key)
        })()
        return { result: true }
      },

      // A public drawing lists every user, because `:open` alone then satisfies the condition; any
      // other lists its owner and its members.
      commentMembers: ({ drawing }) =>
        db
          .prepare<{ holder: number; owner: number; open: number }, { id: string; displayName: string }>(
            `SELECT id, display_name AS displayName FROM user u
             WHERE :open OR u.key = :owner OR EXISTS (SELECT 1 FROM member WHERE holder = :holder AND user = u.key)
             ORDER BY display_name COLLATE NOCASE`,
          )
          .all({ holder: drawing.key, owner: drawing.owner, open: drawing.public }),

      readComment: ({ path, user }) => {
        see.run(user.key, open('comment', path.id, user).key)
        return { result: true }
      },
      resolveComment: resolve(1),
      unresolveComment: resolve(0),
      deleteComment: ({ path, user }) => {
        const comment = open('comment', path.id, user)
        // Resolving asks others for the right to edit, deleting for the right to own. An author
        // needs neither and passes with read access.
        mayChange(comment, user, 'own')
        update.destroyed.run(comment.key)
        tellOthers(comment.drawing, user, path.id, path.sessionId)
        return { result: true }
      },

      createReply: ({ user, query, body }) => {
        mustBe(typeof body?.reviewId === 'string', 'reviewId')
        const comment = open('comment', body.reviewId, user)
        mustHaveItems(db, body.message, 'message')
        mustHaveRoom(db, 'reply WHERE comment = ?', comment.key)
        // They are listed together.
        if ((textOfReplies.get(comment.key) ?? 0) + body.message.length > MOST_TEXT) throw new Refusal('TOO_LARGE')
        const [id, created] = [guid(), new Date().toISOString()]
        addReply.run(id, comment.key, user.key, created, body.message)
        tellOthers(comment.drawing, user, body.reviewId, query.sessionId)
        const { id: sender, displayName: username } = user
        // Shaped like a row of `repliesOf`, so that a new reply goes through `replyOf` and looks
        // as it will in later listings. `seen` is 1 since authors have seen their own.
        const row = { id, comment: comment.key, sender, username, created, message: body.message, seen: 1 }
        return replyOf(row, body.reviewId)
      },
      readReply: ({ path, user }) => {
        seeReply.run(user.key, open('reply', path.id, user).key)
        return { result: true }
      },
      deleteReply: ({ path, user }) => {
        const reply = open('reply', path.id, user)
        mayChange(reply, user, 'own')
        update.replyDestroyed.run(reply.key)
        tellOthers(reply.drawing, user, path.id, path.sessionId)
        return { result: true }
      },
    }
  },
})
