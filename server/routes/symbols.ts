/*
 * Serves symbols by id and saves those that users send. Saving takes two passes: the first checks
 * every record and collects its text, the second writes, so a refused record leaves nothing of the
 * request stored.
 */
import { isSymbolId } from '#common/ids.ts'
import { FETCH_SLICE_SIZE } from '#common/limits.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { mustBeReadable } from '../db.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { inSlices } from '../slices.ts'
import { symbolTexts } from '../symbolTexts.ts'
import { listOf, Written } from '../written.ts'

/** Of one symbol. The largest title blocks have a tenth of it. */
const MOST_SIGNS = 4 * 1024 * 1024

export default routes({
  endpoints: symbolEndpoints,
  handlers: ({ db, library }) => {
    const textsOf = symbolTexts(db, library)
    // An existing row is replaced only for its owner. For anybody else the statement changes
    // nothing and raises no error, hence the check with `ownerOf` beforehand.
    const save = db.prepare<[string, number, string]>(
      `INSERT INTO symbol (id, owner, record) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET record = excluded.record WHERE owner = excluded.owner`,
    )

    const ownerOf = db.prepare<[string], number>('SELECT owner FROM symbol WHERE id = ?').pluck()

    return {
      symbols: ({ body }) => {
        mustBe(Array.isArray(body?.ids) && body.ids.length <= FETCH_SLICE_SIZE, 'ids')
        // The set drops repeated ids, so each is asked for once.
        return new Written(listOf(textsOf(new Set(body.ids.map(asText)))))
      },

      saveSymbols: async ({ user, body }) => {
        mustBe(Array.isArray(body) && body.every((record) => isSymbolId(record?.id)), 'id')
        // Keyed by id: if a request names a symbol twice, the later record wins.
        const texts = new Map<string, string>()
        await inSlices(body, (record) => {
          const text = JSON.stringify(record)
          if (text.length > MOST_SIGNS) throw new Refusal('TOO_LARGE')
          // A symbol without a row counts as the user's own, and one of the library can't be
          // replaced by anybody.
          if (library.symbols.has(record.id) || (ownerOf.get(record.id) ?? user.key) !== user.key)
            throw new Refusal('NOT_YOURS', { id: record.id })
          texts.set(record.id, mustBeReadable(db, text))
        })
        // Whoever hears that this failed sends all of them again.
        await inSlices(texts, ([id, text]) => save.run(id, user.key, text))
        return { result: true }
      },
    }
  },
})
