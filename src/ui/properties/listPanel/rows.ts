import type { ListEntry } from '#commands/query/list/entries.ts'

const COLUMNS = 2

/** In rows of two; a fact that would stand alone before one with a row of its own gets a row as well. */
export function inRows(entries: readonly ListEntry[]): ListEntry[] {
  let column = 0
  return entries.map((entry, i) => {
    if (column === COLUMNS) column = 0
    column = entry.isSingleLine ? COLUMNS : column + 1
    if (!entries[i + 1]?.isSingleLine || column === COLUMNS) return entry
    column = COLUMNS
    return { ...entry, isSingleLine: true }
  })
}
