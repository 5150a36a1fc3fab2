import { isSymbolId } from '#common/ids.ts'
import { FETCH_SLICE_SIZE } from '#common/limits.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

export default routes({
  endpoints: symbolEndpoints,
  handlers: ({ db }) => {
    const find = db.prepare<[string], string>('SELECT record FROM symbol WHERE id = ?').pluck()
    const save = db.prepare<[string, number, string]>(
      `INSERT INTO symbol (id, owner, record) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET record = excluded.record WHERE owner = excluded.owner`,
    )

    return {
      symbols: ({ body }) => {
        mustBe(Array.isArray(body?.ids) && body.ids.length <= FETCH_SLICE_SIZE, 'ids')
        return body.ids.flatMap((id) => find.get(String(id)) ?? []).map((record) => JSON.parse(record))
      },

      saveSymbols: ({ user, body }) => {
        mustBe(Array.isArray(body) && body.every((record) => isSymbolId(record?.id)), 'id')
        db.transaction(() => {
          for (const record of body)
            if (save.run(record.id, user.key, JSON.stringify(record)).changes === 0)
              throw new Refusal('NOT_YOURS', { id: record.id })
        })()
        return { result: true }
      },
    }
  },
})
