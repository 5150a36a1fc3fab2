import type { ColumnConfig, PictureRecord, SheetRecord, SheetSetting } from '#common/protocol/extraction.ts'
import type { ExtractRow } from '../rows/row.ts'

/** What goes where in the workbook of a template. */

/** Columns of the list, in the order in which a template is filled. */
export const fields = [
  'number',
  'type',
  'specification',
  'measurement',
  'upper',
  'lower',
  'upperLimit',
  'lowerLimit',
] as const
export type Field = (typeof fields)[number]

export const orientations = ['right', 'down', 'left', 'up'] as const
export type Orientation = (typeof orientations)[number]

/** A cell that takes a text of the drawing: what stands beside `key`. */
export interface DetailRule {
  key: string
  orientation: Orientation
  isJoin: boolean
  joinStr: string
  key1: string
  orientation1: Orientation
  cellRow: number
  cellColumn: string
}

export interface SheetRule {
  /** Whether the picture shows the whole drawing or a region that is picked. */
  genMode: 'global' | 'region'
  leftRow: number
  leftColumn: string
  rightRow: number
  rightColumn: string
  /** The row whose cells show how the others look; 0 for none. */
  exampleColumn: number
  columnConfigs: ColumnConfig[]
  details: DetailRule[]
}

export const defaultRule: SheetRule = {
  genMode: 'global',
  leftRow: 0,
  leftColumn: 'A',
  rightRow: 0,
  rightColumn: 'A',
  exampleColumn: 0,
  columnConfigs: [],
  details: [],
}

export function ruleOf({ ruleInfo }: SheetRecord): SheetRule | undefined {
  if (!ruleInfo) return undefined
  try {
    return { ...defaultRule, ...(JSON.parse(ruleInfo) as Partial<SheetRule>) }
  } catch {
    return undefined
  }
}

export function sheetsOf(info: string): SheetRecord[] {
  try {
    const sheets: unknown = JSON.parse(info)
    return Array.isArray(sheets) ? sheets : []
  } catch {
    return []
  }
}

const takesPicture = ({ leftRow, rightRow }: SheetRule) => leftRow > 0 && rightRow >= leftRow

/** Whether any sheet wants a picture of the whole drawing, or of a region that somebody has to pick. */
export const needsPicture = (sheets: readonly SheetRecord[], genMode: SheetRule['genMode']): boolean =>
  sheets.map(ruleOf).some((rule) => rule?.genMode === genMode && takesPicture(rule))

/** "A" is 0. */
export const columnIndex = (letters: string): number =>
  [...letters.toUpperCase()].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1

/** Which field a column takes: its own, or the next in order. Cells that belong to a merged one take none. */
export function fieldsOfColumns(columns: readonly ColumnConfig[]): [column: string, field: Field][] {
  let next = 0
  return columns.flatMap(({ label, value: [value] }): [string, Field][] => {
    if (value === 'rowMerge' || value === 'empty') return []
    const own = fields.find((field) => field === value)
    const field = own ?? fields[next++]
    return field ? [[label, field]] : []
  })
}

export interface Content {
  rows: readonly ExtractRow[]
  numbers: ReadonlyMap<string, number>
  /** The numbers that stand in the drawing take the place of the list's own. */
  showOriginNum: boolean
  text(id: string): string
}

function textOf(row: ExtractRow, field: Field, { numbers, showOriginNum, text }: Content): string {
  if (field === 'number') return (showOriginNum && row.originNum) || String(numbers.get(row.id) ?? '')
  return field === 'type' ? text(row.type) : row[field]
}

/** A sheet of its own for a list without a template. */
export function plainList(content: Content): SheetSetting {
  const { rows, text } = content
  return {
    sheetName: text('cmd.dimensionExtract'),
    dimensionSetting: {
      firstRow: 2,
      titles: fields.map((field) => text(`noun.dimensionExtract.${field}`)),
      columns: fields.map((_, i) => String.fromCharCode(65 + i)),
      rows: rows.map((row) => fields.map((field) => textOf(row, field, content))),
    },
    imageSetting: null,
  }
}

export interface Pictures {
  region: PictureRecord | null
  global: PictureRecord | null
}

/** Settings of the sheets that have a rule. `readDetail` finds a text of the drawing beside another one. */
export function sheetSettings(
  sheets: readonly SheetRecord[],
  content: Content,
  pictures: Pictures,
  readDetail: (key: string, orientation: Orientation) => string,
): SheetSetting[] {
  return sheets.flatMap((sheet) => {
    const rule = ruleOf(sheet)
    if (!rule) return []
    const columns = fieldsOfColumns(rule.columnConfigs)
    const picture = rule.genMode === 'region' ? pictures.region : pictures.global
    const setting: SheetSetting = {
      sheetName: sheet.sheetName,
      dimensionSetting: columns.length
        ? {
            firstRow: rule.exampleColumn,
            columns: columns.map(([column]) => column),
            rows: content.rows.map((row) => columns.map(([, field]) => textOf(row, field, content))),
          }
        : null,
      imageSetting:
        picture && takesPicture(rule)
          ? [
              {
                cell: `${rule.leftColumn}${rule.leftRow}`,
                endCell: `${rule.rightColumn}${rule.rightRow}`,
                picture,
              },
            ]
          : null,
      detailsSetting: rule.details
        .filter(({ cellRow }) => cellRow > 0)
        .map((detail) => ({
          cellX: detail.cellRow,
          cellY: columnIndex(detail.cellColumn),
          content:
            readDetail(detail.key, detail.orientation) +
            (detail.isJoin ? detail.joinStr + readDetail(detail.key1, detail.orientation1) : ''),
        })),
    }
    return [setting]
  })
}

/** "size.xlsx" becomes "size(1).xlsx" when there is one already. */
export function freeFileName(name: string, taken: readonly string[]): string {
  const dot = name.indexOf('.')
  const [stem, rest] = dot < 0 ? [name, ''] : [name.slice(0, dot), name.slice(dot)]
  let free = name
  for (let i = 1; taken.includes(free); i++) free = `${stem}(${i})${rest}`
  return free
}
