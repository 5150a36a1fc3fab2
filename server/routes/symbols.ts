import { isSymbolId } from '#common/ids.ts'
import { FETCH_SLICE_SIZE } from '#common/limits.ts'
import { Refusal } from '../refusal.ts'
import type { Services } from '../services.ts'
import { type Handlers, mustBe } from './route.ts'

export const symbolRoutes = ({ db }: Services): Handlers<'symbols' | 'saveSymbols'> => {
  const find = db.prepare<[string], string>('SELECT record FROM symbol WHERE id = ?').pluck()
  const save = db.prepare<[string, number, string]>(
    `INSERT INTO symbol (id, owner, record) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET record = excluded.record WHERE owner = excluded.owner`,
  )

  return {
    symbols: ({ body }) => {
      mustBe(
        Array.isArray(body?.ids) && body.ids.length <= FETCH_SLICE_SIZE,
        `At most ${FETCH_SLICE_SIZE} symbols a call`,
      )
      return body.ids.flatMap((id) => find.get(String(id)) ?? []).map((record) => JSON.parse(record))
    },

    saveSymbols: ({ user, body }) => {
      mustBe(Array.isArray(body) && body.every((record) => isSymbolId(record?.id)), 'Every symbol has its identifier')
      db.transaction(() => {
        for (const record of body)
          if (save.run(record.id, user.key, JSON.stringify(record)).changes === 0)
            throw new Refusal(403, `The symbol "${record.id}" belongs to somebody else`)
      })()
      return { result: true }
    },
  }
}
