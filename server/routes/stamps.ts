/*
 * Keeps stamps, their folders and one signature per account. Accounts see each other's folders and
 * stamps; changing one takes its owner or the account that accounts.owner() gives, and mayChange
 * decides this for both the isOwn mark and the checks of mustOwn. Pictures lie in storage, and the
 * rows hold only their paths. An import therefore checks first, writes the picture next and stores
 * the row last.
 */
import { guid } from '#common/ids.ts'
import { MAX_STAMP_NAME, type Stamp, stampEndpoints, TOP_FOLDER } from '#common/protocol/stamps.ts'
import type { User } from '../accounts.ts'
import { mustHaveRoom } from '../db.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

interface Row extends Omit<Stamp, 'isOwn'> {
  owner: number
}

/**
 * The length is measured after trimming, and a name of blanks only is refused.
 */
function nameOf(value: unknown): string {
  const name = typeof value === 'string' ? value.trim() : ''
  if (!name || name.length > MAX_STAMP_NAME) throw new Refusal('BAD_NAME', { most: MAX_STAMP_NAME })
  return name
}

/**
 * A column cannot be bound as a parameter, so the text for ORDER BY comes from this table and
 * never from the client.
 */
const orders: Record<string, string> = { name: 'name COLLATE NOCASE', createTime: 'created' }

export default routes({
  endpoints: stampEndpoints,
  steps: {
    'stamps/1': `
    CREATE TABLE stamp (
      id TEXT PRIMARY KEY,
      owner INTEGER NOT NULL REFERENCES user,
      folder TEXT NOT NULL,
      name TEXT NOT NULL,
      path TEXT NOT NULL,
      created TEXT NOT NULL
    );
    CREATE TABLE signature (user INTEGER PRIMARY KEY REFERENCES user, path TEXT NOT NULL);`,
    'stamps/2': `
    CREATE TABLE stamp_folder (
      id TEXT PRIMARY KEY,
      owner INTEGER NOT NULL REFERENCES user,
      name TEXT NOT NULL,
      created TEXT NOT NULL
    );`,
  },
  handlers: ({ db, storage, accounts }) => {
    /** What all share is looked after by whoever set the server up. */
    const mayChange = (user: User, owner: number) => owner === user.key || user.key === accounts.owner().key
    const list = (user: User, folder: string, order = 'name', isFalling = false): Stamp[] => {
      // hasOwn keeps out inherited names such as 'constructor', which a plain lookup would find.
      mustBe(Object.hasOwn(orders, order), 'sort_by')
      return db
        .prepare<[string], Row>(
          `SELECT id, owner, name, path, created AS createTime FROM stamp WHERE folder = ?
           ORDER BY ${orders[order]} ${isFalling ? 'DESC' : 'ASC'}, rowid`,
        )
        .all(folder)
        .map(({ owner, ...stamp }) => ({ ...stamp, isOwn: mayChange(user, owner) }))
    }
    const folders = (user: User): Stamp[] =>
      db
        .prepare<[], Row>(
          `SELECT id, owner, name, '' AS path, created AS createTime FROM stamp_folder ORDER BY name COLLATE NOCASE, rowid`,
        )
        .all()
        .map(({ owner, ...folder }) => ({ ...folder, isOwn: mayChange(user, owner), isFolder: true }))
    // The table name goes into the SQL as it is, which is why its type allows two fixed names.
    const mustOwn = (user: User, id: string, table: 'stamp' | 'stamp_folder' = 'stamp') => {
      const owner = db.prepare<[string], number>(`SELECT owner FROM ${table} WHERE id = ?`).pluck().get(id)
      if (owner === undefined) throw new Refusal('NOT_FOUND')
      if (!mayChange(user, owner)) throw new Refusal('NOT_YOURS')
    }
    return {
      // Folders come first and stay sorted by name; the requested order applies to the stamps
      // alone.
      stamps: ({ user, query }) => ({
        result: [...folders(user), ...list(user, TOP_FOLDER, query.sort_by, query.sort_desc === 'true')],
      }),
      stampsInFolder: ({ user, path }) => ({ result: list(user, path.id) }),

      importStamp: async ({ user, body }) => {
        const form = body as unknown
        mustBe(form instanceof FormData, 'body')
        const file = form.get('file')
        mustBe(file instanceof Blob, 'file')
        const name = nameOf(form.get('name'))
        const bytes = Buffer.from(await file.arrayBuffer())
        // latin1 turns each byte into one character, so any bytes can be searched. '<svg width'
        // and '<svg>' match, '<svgx>' does not.
        mustBe(/<svg[\s>]/i.test(bytes.toString('latin1')), 'file')
        const folder = String(form.get('parent_id') || TOP_FOLDER)
        if (folder !== TOP_FOLDER && !folders(user).some(({ id }) => id === folder)) throw new Refusal('NOT_FOUND')
        mustHaveRoom(db, 'stamp WHERE owner = ?', user.key)
        // Written before the row, so that no row names a picture that failed to be stored.
        const path = await storage.write('stamps', 'stamp.svg', bytes)
        const [id, createTime] = [guid(), new Date().toISOString()]
        db.prepare('INSERT INTO stamp (id, owner, folder, name, path, created) VALUES (?, ?, ?, ?, ?, ?)').run(
          id,
          user.key,
          folder,
          name,
          path,
          createTime,
        )
        return { result: { id, name, path, createTime, isOwn: true } }
      },
      renameStamp: ({ user, query }) => {
        // The update goes by id alone, so ownership must be settled before it.
        mustOwn(user, query.stamp_id ?? '')
        db.prepare('UPDATE stamp SET name = ? WHERE id = ?').run(nameOf(query.text), query.stamp_id)
        return { result: true }
      },
      /** Its picture stays: drawings show it. */
      deleteStamp: ({ user, queryList }) => {
        const folderIds = queryList('folder_ids')
        for (const id of folderIds) mustOwn(user, id, 'stamp_folder')
        // Stamps within the folders go too, or they would stay in a folder that no longer exists.
        // The set keeps a stamp that is named both ways from being handled twice.
        const ids = new Set([
          ...queryList('stamp_ids'),
          ...folderIds.flatMap((id) => list(user, id).map((stamp) => stamp.id)),
        ])
        mustBe(ids.size + folderIds.length, 'stamp_ids')
        // This covers the stamps found in folders as well: a single stamp of somebody else stops
        // an ordinary account from deleting its folder, before anything is gone.
        for (const id of ids) mustOwn(user, id)
        db.transaction(() => {
          for (const id of ids) db.prepare('DELETE FROM stamp WHERE id = ?').run(id)
          for (const id of folderIds) db.prepare('DELETE FROM stamp_folder WHERE id = ?').run(id)
        })()
        return { result: true }
      },
      addStampFolder: ({ user, body }) => {
        const name = nameOf(body?.name)
        // Names are compared across all accounts and with their case, so 'Doors' and 'doors' can
        // stand side by side.
        if (folders(user).some((folder) => folder.name === name)) throw new Refusal('NAME_TAKEN', { name })
        mustHaveRoom(db, 'stamp_folder WHERE owner = ?', user.key)
        const [id, createTime] = [guid(), new Date().toISOString()]
        db.prepare('INSERT INTO stamp_folder (id, owner, name, created) VALUES (?, ?, ?, ?)').run(
          id,
          user.key,
          name,
          createTime,
        )
        return { result: { id, name, path: '', createTime, isOwn: true, isFolder: true } }
      },

      signature: ({ user }) => ({
        result:
          db.prepare<[number], { path: string }>('SELECT path FROM signature WHERE user = ?').get(user.key) ?? null,
      }),
      setSignature: async ({ user, query }) => {
        const path = query.file_id ?? ''
        // Only the type is of interest here; the stream is destroyed unread, or it could hold its
        // resources open.
        const { stream, type } = await storage.read(path)
        stream.destroy()
        mustBe(type.startsWith('image/'), 'file_id')
        db.prepare('INSERT OR REPLACE INTO signature (user, path) VALUES (?, ?)').run(user.key, path)
        return { result: { path } }
      },
    }
  },
})
