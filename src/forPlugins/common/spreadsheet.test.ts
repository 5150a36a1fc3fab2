/*
 * Writes small workbooks with ExcelJS and reads them back through the functions under test, which
 * covers the sheet list, the restore text and the column layout of a row.
 */
import ExcelJS from 'exceljs'
import { expect, test } from 'vitest'
import { getRestoreInfo, getSheetConfigInfo, getSheetInfo } from './spreadsheet.ts'

async function workbook() {
  const book = new ExcelJS.Workbook()
  const sheet = book.addWorksheet('Doors')
  book.addWorksheet('Windows')
  sheet.getCell('A1').value = 'title'
  // F is the sixth column and the last with a border, so row 3 ends at 6 + 1 = 7; the text in H3
  // doesn't count.
  for (const cell of ['A3', 'B3', 'F3']) sheet.getCell(cell).border = { top: { style: 'thin' } }
  sheet.getCell('H3').value = 'no border'
  // Only B3:D3 yields letters, C and D. A5:C6 spans two rows, and AA3:AB3 has double letters.
  for (const range of ['B3:D3', 'A5:C6', 'AA3:AB3']) sheet.mergeCells(range)
  // Row 9 is the last one, so its first cell holds the restore text.
  sheet.getCell('A9').value = 'restore me'
  return (await book.xlsx.writeBuffer()) as ArrayBuffer
}

test('sheets of a workbook', async () => {
  const bytes = await workbook()
  const sheets = await getSheetInfo(new Blob([bytes]))
  expect(sheets.map(({ sheetName, configState }) => [sheetName, configState])).toEqual([
    ['Doors', 0],
    ['Windows', 0],
  ])
  // The rule is compared as text, so the order of its keys matters too.
  expect(sheets[0].ruleInfo).toBe(
    '{"genMode":"global","leftRow":0,"leftColumn":"A","rightRow":0,"rightColumn":"A","exampleColumn":0,"columnConfigs":[],"details":[]}',
  )
  expect(await getRestoreInfo(new Blob([bytes]))).toBe('restore me')
  await expect(getSheetInfo(new Blob(['no workbook']))).rejects.toThrow()
})

test('an empty sheet has nothing to restore', async () => {
  const book = new ExcelJS.Workbook()
  book.addWorksheet('Empty')
  expect(await getRestoreInfo(new Blob([(await book.xlsx.writeBuffer()) as ArrayBuffer]))).toBeNull()
})

test.each([
  { row: 3, sheet: 'Doors', layout: { columnStart: 1, columnEnd: 7, mergeRegins: ['C', 'D'] } },
  { row: 4, sheet: 'Doors', layout: { columnStart: 1, columnEnd: 1, mergeRegins: [] } },
  { row: 5, sheet: 'Doors', layout: { columnStart: 1, columnEnd: 1, mergeRegins: [] } },
  { row: 3, sheet: 'Gates', layout: { columnStart: -1, columnEnd: -1, mergeRegins: [] } },
])('columns of row $row in $sheet', async ({ row, sheet, layout }) => {
  expect(await getSheetConfigInfo(await workbook(), row, sheet)).toEqual(layout)
})
