import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import type { BlockEntityAttrs } from '../block/blockEntity.ts'
import { lookKeys } from '#database/core/objects/lookKeys.ts'
import { type TableCellRecord, TableDirection } from './records.ts'

export interface TableAttrs extends BlockEntityAttrs {
  rows: number
  cols: number
  /** Sums of the columns and rows, in table units. */
  width: number
  height: number
  cells: TableCellRecord[][]
  direction: TableDirection
  tableStyleId?: string
  breakHeights: number[]
  breakPositions: Point[]
}

/** Operations of the cell menu by the values that it answers. */
export type CellOperation =
  | 'insertUpRow'
  | 'insertBottomRow'
  | 'insertLeftCol'
  | 'insertRigtCol'
  | 'RemoveRow'
  | 'RemoveCol'
  | 'mergeCell'
  | 'splitCell'

export interface AssistKeys {
  shift?: boolean
  ctrl?: boolean
  alt?: boolean
}

/** Changes of these leave the cells where they are. */
export const MUST_RESET_ATTRS_KEYS: ReadonlySet<string> = new Set(lookKeys)
/** Changes of these leave the content as it is. */
export const IGNORE_RESET_ATTRS_KEYS: ReadonlySet<string> = new Set([
  ...lookKeys,
  'position',
  'rotate',
  'sx',
  'sy',
  'sz',
  'extractId',
  'annos',
  'nestedEntities',
])

/** Whether a changed key, given with or without its path, is none of the others. */
export const isOutside = (known: ReadonlySet<string>, keys: readonly string[]): boolean =>
  keys.some((key) => !known.has(key.split('.', 1)[0]))

const isEmpty = (value: unknown) =>
  value === null || (typeof value === 'object' && !Object.keys(value as object).length)

/** Takes out of a record what says nothing. The name is spelled as its callers do. */
export function clearTableUnusedAttribuytes(attrs: ObjectAttrs): void {
  for (const key of ['breakHeights', 'breakPositions']) if (isEmpty(attrs[key])) delete attrs[key]
  for (const row of (attrs.cells ?? []) as ObjectAttrs[][])
    for (const cell of row)
      for (const key of ['contentCellMargins', 'lineStyles']) if (isEmpty(cell[key])) delete cell[key]
}

/** Fills in what a stored record may lack. */
export function fillTable(record: TableAttrs): TableAttrs {
  record.breakHeights ??= []
  record.breakPositions ??= []
  record.cells ??= []
  record.customedProps ??= {}
  record.direction ??= TableDirection.TopToBottom
  Object.assign(record, { sx: 1, sy: 1, sz: 1 })
  for (const row of record.cells)
    for (const cell of row) {
      cell.contents ??= []
      cell.contentCellMargins ??= []
      cell.lineStyles ??= []
    }
  return record
}
