/*
 * Lists frame symbols page by page and finds single ones by id. The program's own frames are
 * filtered out of the library once, when the handlers are set up, and are open to everyone. Stored
 * frames are looked up for each request, within folders that are shared or owned by the user.
 */
import { FRAME_SYMBOL_CODE } from '#common/ids.ts'
import { frameEndpoints } from '#common/protocol/frames.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { symbolTexts } from '../symbolTexts.ts'
import { listOf, Written } from '../written.ts'

const MOST = 1000

export default routes({
  endpoints: frameEndpoints,
  handlers: ({ db, library }) => {
    const isFrame = (id: unknown) => asText(id).startsWith(`s:${FRAME_SYMBOL_CODE}:`)
    const standard = [...library.symbols.values()].filter(({ id }) => isFrame(id))
    // The parentheses matter, because callers append further AND conditions. AND binds tighter
    // than OR, so without them any shared frame would satisfy isOpen, whatever id was asked for.
    const of = `FROM library_item item JOIN library_folder folder ON folder.id = item.folder
      WHERE folder.major = 'frame' AND (shared = 1 OR folder.owner = :user)`
    const ids = db
      .prepare<{ user: number; shared: 0 | 1 }, string>(`SELECT symbol ${of} AND shared = :shared ORDER BY item.rowid`)
      .pluck()
    const isOpen = db.prepare<{ user: number; id: string }>(`SELECT 1 ${of} AND symbol = :id`)
    const textsOf = symbolTexts(db, library)

    function* page(texts: Iterable<string | undefined>, total: number) {
      yield '{"result":{"items":'
      yield* listOf(texts)
      yield `,"total":${total}}}`
    }
    return {
      frames: ({ user, query }) => {
        const [number, size] = [Number(query.page_no ?? 1), Number(query.page_size ?? MOST)]
        mustBe(Number.isSafeInteger(number) && number > 0, 'page_no')
        mustBe(Number.isSafeInteger(size) && size > 0 && size <= MOST, 'page_size')
        // Page 2 of size 50 is slice(50, 100). A page past the end is empty, while the total still
        // counts everything.
        const onPage = <T>(all: T[]): T[] => all.slice((number - 1) * size, number * size)
        if (query.is_standard === 'true') return { result: { items: onPage(standard), total: standard.length } }
        const all = ids.all({ user: user.key, shared: query.organization_id ? 1 : 0 })
        return new Written(page(textsOf(onPage(all)), all.length))
      },
      frame: ({ user, path }) => {
        const ofProgram = standard.find(({ id }) => id === path.id)
        if (ofProgram) return ofProgram
        const [text] = isOpen.get({ user: user.key, id: path.id }) ? textsOf([path.id]) : []
        if (!text) throw new Refusal('NOT_FOUND')
        return new Written([text])
      },
    }
  },
})
