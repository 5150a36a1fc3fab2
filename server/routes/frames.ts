import { FRAME_SYMBOL_CODE } from '#common/ids.ts'
import { frameEndpoints } from '#common/protocol/frames.ts'
import type { StoredRecord } from '#common/protocol/records.ts'
import type { User } from '../accounts.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

const MOST = 1000

export default routes({
  endpoints: frameEndpoints,
  handlers: ({ db, library }) => {
    const isFrame = ({ id }: StoredRecord) => String(id).startsWith(`s:${FRAME_SYMBOL_CODE}:`)
    const standard = [...library.symbols.values()].filter(isFrame)
    const stored = (user: User, shared: 0 | 1): StoredRecord[] =>
      db
        .prepare<[number, number], string>(
          `SELECT record FROM library_item item JOIN library_folder folder ON folder.id = item.folder
           JOIN symbol ON symbol.id = item.symbol
           WHERE folder.major = 'frame' AND shared = ? AND (shared = 1 OR folder.owner = ?) ORDER BY item.rowid`,
        )
        .pluck()
        .all(shared, user.key)
        .map((record) => JSON.parse(record))
    return {
      frames: ({ user, query }) => {
        const [page, size] = [Number(query.page_no ?? 1), Number(query.page_size ?? MOST)]
        mustBe(Number.isSafeInteger(page) && page > 0, 'page_no')
        mustBe(Number.isSafeInteger(size) && size > 0 && size <= MOST, 'page_size')
        const all = query.is_standard === 'true' ? standard : stored(user, query.organization_id ? 1 : 0)
        return { result: { items: all.slice((page - 1) * size, page * size), total: all.length } }
      },
      frame: ({ user, path }) => {
        const found = [...standard, ...stored(user, 1), ...stored(user, 0)].find(({ id }) => id === path.id)
        if (!found) throw new Refusal('NOT_FOUND')
        return found
      },
    }
  },
})
