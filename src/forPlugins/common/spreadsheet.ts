import type { Worksheet } from 'exceljs'

/** The reader is large, so it is loaded when the first workbook is opened. */
async function openWorkbook(bytes: ArrayBuffer) {
  const { default: ExcelJS } = await import('exceljs')
  const workbook = new ExcelJS.Workbook()
  await workbook.xlsx.load(bytes)
  return workbook
}

/** How a sheet becomes a table of the drawing; the template dialog edits it. */
const defaultRule = {
  genMode: 'global',
  leftRow: 0,
  leftColumn: 'A',
  rightRow: 0,
  rightColumn: 'A',
  /** The number of the example row, 0 while none is chosen. */
  exampleColumn: 0,
  columnConfigs: [],
  details: [],
}

export interface SheetInfo {
  sheetName: string
  /** 1 once the sheet is configured. */
  configState: number
  /** The template rule as JSON text. */
  ruleInfo: string
}

export async function getSheetInfo(file: Blob): Promise<SheetInfo[]> {
  const workbook = await openWorkbook(await file.arrayBuffer())
  const ruleInfo = JSON.stringify(defaultRule)
  return workbook.worksheets.map(({ name }) => ({ sheetName: name, configState: 0, ruleInfo }))
}

/** The text that an exported workbook carries in the first cell of its last row. */
export async function getRestoreInfo(file: Blob): Promise<string | null> {
  const workbook = await openWorkbook(await file.arrayBuffer())
  return workbook.worksheets[0]?.lastRow?.getCell(1).text ?? null
}

export interface SheetLayout {
  columnStart: number
  columnEnd: number
  /** Letters of the columns that are merged with the one before them. */
  mergeRegins: string[]
}

/** Only single letters are read: tables of drawings don't reach beyond column Z. */
function mergedColumns(sheet: Worksheet, row: number): string[] {
  const letters = new Set<string>()
  for (const range of sheet.model.merges) {
    const [, first, top, last, bottom] = /([A-Z])(\d+):([A-Z])(\d+)/.exec(range) ?? []
    if (Number(top) !== row || Number(bottom) !== row) continue
    for (let code = first.charCodeAt(0) + 1; code <= last.charCodeAt(0); code++) letters.add(String.fromCharCode(code))
  }
  return [...letters]
}

function lastBorderedColumn(sheet: Worksheet, row: number): number {
  let last = 0
  sheet.getRow(row).eachCell({ includeEmpty: true }, ({ border }, column) => {
    if (border && [border.top, border.right, border.bottom, border.left].some((side) => side?.style)) last = column
  })
  return last
}

/** The columns of an example row, `column` being the number of that row. */
export async function getSheetConfigInfo(buffer: ArrayBuffer, column: number, sheetName: string): Promise<SheetLayout> {
  const sheet = (await openWorkbook(buffer)).getWorksheet(sheetName)
  if (!sheet) return { columnStart: -1, columnEnd: -1, mergeRegins: [] }
  return {
    columnStart: 1,
    columnEnd: lastBorderedColumn(sheet, column) + 1,
    mergeRegins: mergedColumns(sheet, column),
  }
}
