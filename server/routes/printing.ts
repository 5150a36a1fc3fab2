/*
 * Keeps the pen tables that accounts plot with. Two built-in tables live in memory and are offered
 * to everybody; an account's own tables lie in plot_style as JSON. What a client sends passes
 * through dataOf and penOf before it is stored, so a stored pen holds known fields only. Reading
 * one table and changing it both go through find, which decides whether the account may have it at
 * all.
 */
import { guid } from '#common/ids.ts'
import { defaultPens, type Pen, type PlotData, type PlotStyle, printingEndpoints } from '#common/protocol/printing.ts'
import { mustHaveRoom } from '../db.ts'
import { mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

const MAX_NAME = 255
/** Palette colours; a table may have fewer pens. */
const MAX_PENS = 256

/** What everybody has. */
const ofSystem: PlotStyle[] = [
  { id: 'default', name: 'default.ctb', type: 'system', plot_data: { plot_styles: defaultPens() } },
  {
    id: 'monochrome',
    name: 'monochrome.ctb',
    type: 'system',
    plot_data: { plot_styles: defaultPens().map((pen) => ({ ...pen, color: '7' })) },
  },
]

/**
 * The first default pen serves as the pattern for field names, kinds and fallback values.
 */
const [template] = defaultPens()

/** Only what a pen can say is kept of it, in the kinds that it should have. */
function penOf(given: unknown): Pen {
  const record = given as Record<string, unknown> | null
  mustBe(record !== null && typeof record === 'object', 'plot_styles')
  const entries = Object.entries(template).map(([key, usual]) => {
    // A field that is missing or null takes the usual value, so null gets through only where the
    // usual value is null itself.
    const value = record[key] ?? usual
    // Where the usual value is null it tells no kind, so null or a finite number is accepted;
    // elsewhere the typeof must match. With a usual text, '7' passes and the number 7 is refused.
    const isFitting = usual === null ? value === null || Number.isFinite(value) : typeof value === typeof usual
    mustBe(isFitting && (typeof value !== 'string' || value.length <= MAX_NAME), key)
    return [key, value]
  })
  return Object.fromEntries(entries) as Pen
}

/**
 * An empty list and one of 256 pens pass; a missing list or 257 pens are refused.
 */
function dataOf(given: Partial<PlotData> | undefined): PlotData {
  const pens = given?.plot_styles
  mustBe(Array.isArray(pens) && pens.length <= MAX_PENS, 'plot_styles')
  return { plot_styles: pens.map(penOf) }
}

type Row = { id: string; name: string; owner: string; user: number; data: string }

export default routes({
  endpoints: printingEndpoints,
  steps: {
    'printing/1': `
    CREATE TABLE plot_style (
      id TEXT PRIMARY KEY,
      owner INTEGER NOT NULL REFERENCES user,
      name TEXT NOT NULL,
      data TEXT NOT NULL
    );
    CREATE INDEX plot_style_owner ON plot_style (owner);`,
  },
  handlers: ({ db }) => {
    const list = db.prepare<[number], { id: string; name: string }>(
      'SELECT id, name FROM plot_style WHERE owner = ? ORDER BY name, id',
    )
    const one = db.prepare<[string], Row>(
      `SELECT s.id, s.name, s.data, s.owner AS user, user.account AS owner
      FROM plot_style s JOIN user ON user.key = s.owner WHERE s.id = ?`,
    )
    const add = db.prepare<[string, number, string, string]>(
      'INSERT INTO plot_style (id, owner, name, data) VALUES (?, ?, ?, ?)',
    )
    const change = db.prepare<[string, string]>('UPDATE plot_style SET data = ? WHERE id = ?')

    // The built-in tables are looked up first and need no owner; for the rest, an unknown id and
    // somebody else's table are refused differently.
    const find = (user: number, id: string): PlotStyle => {
      const known = ofSystem.find((style) => style.id === id)
      if (known) return known
      const row = one.get(id)
      if (!row) throw new Refusal('NOT_FOUND')
      if (row.user !== user) throw new Refusal('NOT_YOURS')
      return { id, name: row.name, type: 'private', owner: row.owner, plot_data: JSON.parse(row.data) }
    }

    return {
      plotStyles: ({ user }) => {
        const own = list.all(user.key).map((row) => ({ ...row, type: 'private' as const, owner: user.account }))
        return { result: [...ofSystem.map(({ plot_data: _data, ...style }) => style), ...own] }
      },
      plotStyle: ({ user, path }) => ({ result: find(user.key, path.id) }),

      createPlotStyle: async ({ user, body }) => {
        mustBe(body instanceof FormData, 'body')
        const data = body.get('data')
        let record: Partial<PlotStyle> | null = null
        try {
          record = JSON.parse(typeof data === 'string' ? data : ((await data?.text()) ?? ''))
        } catch {}
        const name = typeof record?.name === 'string' ? record.name.trim() : ''
        // Text that is no JSON leaves record null and ends here as a refusal of the name.
        mustBe(record && name && name.length <= MAX_NAME, 'name')
        const id = guid()
        mustHaveRoom(db, 'plot_style WHERE owner = ?', user.key)
        add.run(id, user.key, name, JSON.stringify(dataOf(record.plot_data)))
        return { result: [find(user.key, id)] }
      },

      updatePlotStyle: ({ user, path, body }) => {
        // find has to run first: it refuses the tables of others, and the update below goes by id
        // alone.
        if (find(user.key, path.id).type === 'system') throw new Refusal('NOT_YOURS')
        change.run(JSON.stringify(dataOf(body?.plot_data)), path.id)
        return { result: true }
      },
    }
  },
})
