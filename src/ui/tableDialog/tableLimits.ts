import { TABLE_CELL_DEFAULT_MAX } from '#database/entities/table/records.ts'

export type Dimension = 'rows' | 'cols'

/** How many rows and columns a table has, and may have at most. */
export interface TableCounts {
  rows: number
  cols: number
  limits: Record<Dimension, number>
}

/** The limits never allow more cells than a table can have, whatever is entered within them. */
export function countsOf({ rows, cols }: Record<Dimension, number>): TableCounts {
  const most = Math.max(
    rows,
    Math.min(Math.floor(Math.sqrt(TABLE_CELL_DEFAULT_MAX)), Math.floor(TABLE_CELL_DEFAULT_MAX / cols)),
  )
  return { rows, cols, limits: { rows: most, cols: Math.floor(TABLE_CELL_DEFAULT_MAX / most) } }
}

/** The limit of a dimension that is to have so many, and what it leaves for the other, which keeps its present number. */
export function calcLimitCount(other: number, wanted: number): { own: number; other: number } {
  const own = Math.min(wanted, Math.floor(TABLE_CELL_DEFAULT_MAX / other))
  return { own, other: Math.floor(TABLE_CELL_DEFAULT_MAX / own) }
}

/** A number above its limit takes from the limit of the other dimension as much as that can spare. */
export function setTableLimit(counts: TableCounts, mode: Dimension, wanted = 1): TableCounts {
  if (wanted <= counts.limits[mode]) return { ...counts, [mode]: wanted }
  const across = mode === 'rows' ? 'cols' : 'rows'
  const { own, other } = calcLimitCount(counts[across], wanted)
  return { ...counts, [mode]: own, limits: { ...counts.limits, [mode]: own, [across]: other } }
}
