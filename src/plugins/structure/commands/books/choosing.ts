import type { Resource } from '#common/protocol/projects.ts'
import { plainNumber } from '#common/page/typing.ts'
import type { CalcFileListRow, CalculationFileImportParams, FolderChoice } from '../../objects/frame/params.ts'

/** Which drawings are brought in, in which order, and which of them are merged. */
export interface FileList {
  drawingList: readonly CalcFileListRow[]
  /** The row from which Shift reaches; -1 without one. */
  selectIndex: number
  importMerge: boolean
}

const inOrder = new Intl.Collator(undefined, { numeric: true })
export const sortByNumbers = (rows: readonly CalcFileListRow[]): CalcFileListRow[] =>
  rows.toSorted((a, b) => inOrder.compare(a.drawingName, b.drawingName))

/** All drawings of a folder but the open one. */
export const rowsOf = (drawings: readonly Pick<Resource, 'id' | 'name'>[], openId?: string): CalcFileListRow[] =>
  sortByNumbers(
    drawings
      .filter(({ id }) => id !== openId)
      .map(({ id, name }) => ({
        ...{ checked: true, drawingName: `${name}.dwg`, drawingId: id },
        ...{ titleSelected: false, showColor: '' as const },
      })),
  )

/** Each ticked row begins a group, which the unticked ones behind it join. One before all ticked rows is in none. */
export function groupsIn(rows: readonly CalcFileListRow[], importMerge: boolean): CalcFileListRow[][] {
  const groups: CalcFileListRow[][] = []
  for (const row of rows)
    if (row.checked) groups.push([row])
    else if (importMerge) groups.at(-1)?.push(row)
  return groups
}

/** Rows of a group share a colour. */
export function changeStatus({ drawingList, importMerge }: FileList): CalcFileListRow[] {
  let color: CalcFileListRow['showColor'] = ''
  return drawingList.map((row, i) => {
    if (importMerge && row.checked) color = i % 2 ? 'red' : 'blue'
    return row.showColor === color ? row : { ...row, showColor: color }
  })
}

const withRows = (list: FileList, drawingList: readonly CalcFileListRow[], more: Partial<FileList> = {}): FileList => {
  const next = { ...list, ...more, drawingList }
  return { ...next, drawingList: changeStatus(next) }
}

/** A new folder, where neighbours begin with different colours. */
export const listOf = (rows: readonly CalcFileListRow[], importMerge: boolean): FileList => ({
  drawingList: importMerge ? rows.map((row, i) => ({ ...row, showColor: i % 2 ? 'blue' : 'red' })) : rows,
  selectIndex: -1,
  importMerge,
})

export const tick = (list: FileList, ids: readonly unknown[]): FileList =>
  withRows(
    list,
    list.drawingList.map((row) => ({ ...row, checked: ids.includes(row.drawingId) })),
  )

export function clickDrawingItem(
  { ctrlKey, metaKey, shiftKey }: Pick<MouseEvent, 'ctrlKey' | 'metaKey' | 'shiftKey'>,
  index: number,
  list: FileList,
): FileList {
  const { drawingList, selectIndex } = list
  const mark = (isMarked: (row: CalcFileListRow, i: number) => boolean, more?: Partial<FileList>) =>
    withRows(
      list,
      drawingList.map((row, i) => ({ ...row, titleSelected: isMarked(row, i) })),
      more,
    )
  if (ctrlKey || metaKey) return mark((row, i) => row.titleSelected !== (i === index))
  if (!shiftKey) return mark((row, i) => i === index && !row.titleSelected, { selectIndex: index })
  const start = Math.max(selectIndex, 0)
  return mark((_row, i) => i >= Math.min(start, index) && i <= Math.max(start, index))
}

/** Marked rows change places with the one above, unless the first of them has none. */
export function upSide(list: FileList): FileList {
  const rows = [...list.drawingList]
  if (rows.findIndex(({ titleSelected }) => titleSelected) < 1) return list
  for (let i = 1; i < rows.length; i++) if (rows[i].titleSelected) [rows[i - 1], rows[i]] = [rows[i], rows[i - 1]]
  return withRows(list, rows)
}
export function downSide(list: FileList): FileList {
  const rows = [...list.drawingList]
  const last = rows.findLastIndex(({ titleSelected }) => titleSelected)
  if (last < 0 || last === rows.length - 1) return list
  for (let i = rows.length - 2; i >= 0; i--) if (rows[i].titleSelected) [rows[i], rows[i + 1]] = [rows[i + 1], rows[i]]
  return withRows(list, rows)
}

/** Drawings of another folder: each is merged into that of its name, or stands for itself at the end. */
export function withOther(list: FileList, others: readonly CalcFileListRow[], folder: FolderChoice): FileList {
  const rows = [...list.drawingList]
  const known = new Set(rows.map(({ drawingId }) => drawingId))
  for (const other of others) {
    if (known.has(other.drawingId)) continue
    const at = rows.findLastIndex(({ drawingName }) => drawingName === other.drawingName)
    rows.splice(at < 0 ? rows.length : at + 1, 0, { ...other, checked: at < 0, folder })
  }
  return withRows(list, rows)
}

export const withoutFolder = (list: FileList, id: string): FileList =>
  withRows(
    list,
    list.drawingList.filter(({ folder }) => folder?.value !== id),
  )

export const DEFAULT_GAP = 'default'

const numberOf = (value: unknown, otherwise: number): number => {
  const text = plainNumber(String(value ?? '')).trim()
  return text !== '' && Number.isFinite(Number(text)) ? Number(text) : otherwise
}

/** What is no number counts as 0. A scale of 0 would make a point of everything. */
export function validNumber(params: CalculationFileImportParams): CalculationFileImportParams {
  const { scale, rotate, outsideOffestDis, outsideDis } = params
  return {
    ...params,
    scale: numberOf(scale, 1) || 1,
    rotate: numberOf(rotate, 0),
    outsideOffestDis: numberOf(outsideOffestDis, 0),
    outsideDis: outsideDis === DEFAULT_GAP ? outsideDis : String(numberOf(outsideDis, 0)),
  }
}
