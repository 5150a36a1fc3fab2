/*
 * Lists, copies and updates layer standards, which come either from the fixed list `ofSystem` or
 * from the table `layer_standard`. Single reads pass through `find`, which hides other users'
 * private standards, and `mustChange` decides who may write. Items are stored as one JSON text per
 * standard: the list splices that text into its answer unparsed, while `find` parses it.
 */
import { guid } from '#common/ids.ts'
import { architectureStandard } from '#common/layerStandards/architecture.ts'
import { electricalStandard } from '#common/layerStandards/electrical.ts'
import { hvacStandard } from '#common/layerStandards/hvac.ts'
import { mechanicalStandard } from '#common/layerStandards/mechanical.ts'
import { structureStandard } from '#common/layerStandards/structure.ts'
import { waterStandard } from '#common/layerStandards/water.ts'
import {
  type LayerStandard,
  type LayerStandardItem,
  type PermissionType,
  standardEndpoints,
} from '#common/protocol/standards.ts'
import type { User } from '../accounts.ts'
import { mustHaveRoom } from '../db.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { listOf, Written } from '../written.ts'

/**
 * These have no row in the table. `find` looks here first, so an id in this list wins over a
 * stored one.
 */
const ofSystem = [
  architectureStandard,
  mechanicalStandard,
  electricalStandard,
  hvacStandard,
  waterStandard,
  structureStandard,
]

const MAX_ITEMS = 2000
const MAX_TEXT = 255

/**
 * `user` is the numeric key of the owner, needed to compare rights, while `owner` is the account
 * name that goes out.
 */
type Row = Omit<LayerStandard, 'items'> & { items: string; user: number }

const isText = (value: unknown): value is string => typeof value === 'string' && value.length <= MAX_TEXT

/** Only what a standard says of a layer is kept of it. */
function itemOf(given: Partial<LayerStandardItem & { lineWeight: number }> | null): LayerStandardItem {
  // Defaults replace only undefined. A null colour, for example, stays null and then fails
  // `isText`.
  const { funcName = '', name, color = '7', lineType = 'Continuous', desc = '' } = given ?? {}
  // Both spellings are accepted, `lineweight` first. A given 0 is kept, since only null and
  // undefined fall through to -3.
  const lineweight = given?.lineweight ?? given?.lineWeight ?? -3
  mustBe([funcName, name, color, lineType, desc].every(isText) && name && Number.isFinite(lineweight), 'items')
  return { funcName, name, color, lineType, lineweight, desc }
}

export default routes({
  endpoints: standardEndpoints,
  steps: {
    'standards/1': `
    CREATE TABLE layer_standard (
      id TEXT PRIMARY KEY,
      owner INTEGER NOT NULL REFERENCES user,
      type TEXT NOT NULL CHECK (type IN ('PRIVATE', 'COMPANY')),
      name TEXT NOT NULL,
      module INTEGER NOT NULL,
      items TEXT NOT NULL
    );
    CREATE INDEX layer_standard_owner ON layer_standard (owner);`,
  },
  handlers: ({ db, accounts }) => {
    const fields = 's.id, s.name, s.type, s.module, s.owner AS user, user.account AS owner'
    const from = 'FROM layer_standard s JOIN user ON user.key = s.owner'
    // Leaves out `items`, so that listing doesn't load every text at once; `itemsOf` fetches them
    // one by one.
    const list = db.prepare<[number], Omit<Row, 'items'>>(
      `SELECT ${fields} ${from} WHERE s.type = 'COMPANY' OR s.owner = ? ORDER BY s.name, s.id`,
    )
    const one = db.prepare<[string], Row>(`SELECT ${fields}, s.items ${from} WHERE s.id = ?`)
    const itemsOf = db.prepare<[string], string>('SELECT items FROM layer_standard WHERE id = ?').pluck()
    const add = db.prepare<[string, number, string, string, number, string]>(
      'INSERT INTO layer_standard (id, owner, type, name, module, items) VALUES (?, ?, ?, ?, ?, ?)',
    )
    const setItems = db.prepare<[string, string]>('UPDATE layer_standard SET items = ? WHERE id = ?')

    const standardOf = ({ user: _user, items, ...row }: Row): LayerStandard => ({ ...row, items: JSON.parse(items) })
    /** A server serves one company; whoever set it up looks after what all share. */
    const isAdministrator = (user: User) => user.key === accounts.owner().key

    // Another user's private standard gives the same refusal as an id that doesn't exist.
    const find = (user: User, id: string): LayerStandard => {
      const seed = ofSystem.find((standard) => standard.id === id)
      if (seed) return seed
      const row = one.get(id)
      if (!row || (row.type === 'PRIVATE' && row.user !== user.key)) throw new Refusal('NOT_FOUND')
      return standardOf(row)
    }
    // PRIVATE passes without a look at the owner, so an existing standard must have come through
    // `find` first.
    const mustChange = (user: User, type: PermissionType) => {
      if (type === 'SYSTEM' || (type === 'COMPANY' && !isAdministrator(user))) throw new Refusal('NOT_YOURS')
    }

    return {
      layerStandards: ({ user, query }) => {
        // Query values are text, so module 2 is compared as '2'. Without the parameter everything
        // passes.
        const ofModule = ({ module }: { module: number }) =>
          query.module === undefined || String(module) === query.module
        function* texts() {
          for (const { user: _user, ...row } of list.all(user.key).filter(ofModule)) {
            const items = itemsOf.get(row.id)
            // Cuts the closing brace off the row and appends the stored JSON as it is: {"id":"a"}
            // with items [] becomes {"id":"a","items":[]}.
            if (items) yield `${JSON.stringify(row).slice(0, -1)},"items":${items}}`
          }
          for (const standard of ofSystem.filter(ofModule)) yield JSON.stringify(standard)
        }
        return new Written(listOf(texts()))
      },
      layerStandard: ({ user, path }) => find(user, path.id),

      copyLayerStandard: ({ user, body }) => {
        // The length is measured before trimming. A missing body ends up as an empty name and is
        // refused here, before `body.type` is read.
        const name = isText(body?.name) ? body.name.trim() : ''
        mustBe(name, 'name')
        const type = body.type ?? 'PRIVATE'
        mustBe(type === 'PRIVATE' || type === 'COMPANY' || type === 'SYSTEM', 'type')
        // Refuses SYSTEM to everybody, so that type never reaches the table, whose CHECK doesn't
        // allow it.
        mustChange(user, type)
        mustHaveRoom(db, 'layer_standard WHERE owner = ?', user.key)
        const { module, items } = find(user, asText(body.source))
        const id = guid()
        add.run(id, user.key, type, name, module, JSON.stringify(items))
        // Read back rather than put together here, because the account name of the owner comes
        // from the join.
        return find(user, id)
      },

      updateLayerStandard: ({ user, path, body }) => {
        mustChange(user, find(user, path.id).type)
        mustBe(Array.isArray(body?.items) && body.items.length <= MAX_ITEMS, 'items')
        // Replaces the whole list. `itemOf` runs over all items before the statement does, so one
        // bad item leaves the stored list unchanged.
        setItems.run(JSON.stringify(body.items.map(itemOf)), path.id)
        return find(user, path.id)
      },
    }
  },
})
