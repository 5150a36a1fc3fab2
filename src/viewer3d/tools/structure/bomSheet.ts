import type { BomRow } from './bomRows.ts'

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** In characters: as wide as the longest text, and short ones still leave room for the name of their column. */
function widthOf(column: string, rows: readonly BomRow[]): number {
  let width: number | undefined
  for (const row of rows) {
    const { length } = String(row[column])
    if (width === undefined || length > width) width = length > column.length ? length : 3 * column.length
  }
  return width ?? 3 * column.length
}

export async function bomSheet(rows: readonly BomRow[]): Promise<Blob> {
  const { default: ExcelJS } = await import('exceljs')
  const workbook = new ExcelJS.Workbook()
  const sheet = workbook.addWorksheet('Sheet1')
  sheet.columns = Object.keys(rows[0] ?? {}).map((key) => ({ key, header: key, width: widthOf(key, rows) }))
  sheet.addRows([...rows])
  return new Blob([await workbook.xlsx.writeBuffer()], { type: XLSX })
}
