import { isSymbolId } from '#common/ids.ts'
import { FETCH_SLICE_SIZE } from '#common/limits.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { mustBeReadable } from '../db.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

export default routes({
  endpoints: symbolEndpoints,
  handlers: ({ db, library }) => {
    const find = db.prepare<[string], string>('SELECT record FROM symbol WHERE id = ?').pluck()
    const save = db.prepare<[string, number, string]>(
      `INSERT INTO symbol (id, owner, record) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET record = excluded.record WHERE owner = excluded.owner`,
    )

    return {
      symbols: ({ body }) => {
        mustBe(Array.isArray(body?.ids) && body.ids.length <= FETCH_SLICE_SIZE, 'ids')
        const stored = (id: string) => {
          const record = find.get(id)
          return record ? JSON.parse(record) : []
        }
        return body.ids.flatMap((id) => library.symbols.get(String(id)) ?? stored(String(id)))
      },

      saveSymbols: ({ user, body }) => {
        mustBe(Array.isArray(body) && body.every((record) => isSymbolId(record?.id)), 'id')
        db.transaction(() => {
          for (const record of body)
            if (
              library.symbols.has(record.id) ||
              !save.run(record.id, user.key, mustBeReadable(db, JSON.stringify(record))).changes
            )
              throw new Refusal('NOT_YOURS', { id: record.id })
        })()
        return { result: true }
      },
    }
  },
})
