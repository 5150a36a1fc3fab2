import type { DbEntity } from '#database/core/objects/entity.ts'
import { kindName } from './kindName.ts'
import { rowLabel, rowValue, type Text } from './rowText.ts'

/** A fact about an object. */
export interface ListEntry {
  label: string
  value: string
  /** Takes a whole row. */
  isSingleLine: boolean
}

/** Nobody reads more objects than these at once. */
const MOST = 100
/** Longer values find no room beside another. */
const SHORT = 24

/** Kind and layer of each object, then what else it says of itself. */
export function listEntries(entities: readonly DbEntity[], text: Text): ListEntry[] {
  const entries = entities.slice(0, MOST).flatMap((entity) => {
    const rows = entity.getProperty().flatMap(({ items }) => items)
    const layer = { label: text('noun.layer', { upper: true }), value: entity.layer?.name ?? '0', isSingleLine: false }
    return [
      { label: text('kind.object'), value: kindName(entity, text), isSingleLine: true },
      layer,
      ...rows.flatMap((item) => {
        if (item.name === 'layerId') return []
        const value = rowValue(item, entity, text)
        return { label: rowLabel(item, text), value, isSingleLine: value.length > SHORT }
      }),
    ]
  })
  const left = entities.length - MOST
  return left > 0
    ? [...entries, { label: text('kind.object'), value: text('tips.list.more', { count: left }), isSingleLine: true }]
    : entries
}
