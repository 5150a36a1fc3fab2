/*
 * Sends rows and workbooks to the extraction endpoints of a running server and reads with exceljs
 * what comes back. The helpers form a chain: a workbook is built, packed into a form with its
 * other fields, posted, and the bytes of the answer are opened as a sheet again. The tests share
 * one server and a second account made before them, so what one test stores is there for the next.
 * The last test expects exactly one level to remain, hence no other test may leave a level behind.
 */
import excel from 'exceljs'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { extractionEndpoints as endpoints, type SheetSetting, type SizeTemplate } from '#common/protocol/extraction.ts'
import { startTestServer, type TestServer, type TestUser } from '#testing/server.ts'

// Each workbook is read by a program of its own, which takes its time to start on a busy machine.
vi.setConfig({ testTimeout: 120_000 })

let server: TestServer
let anna: TestUser
beforeAll(async () => {
  server = await startTestServer()
  // A second account, whose token asks for what belongs to the first one.
  anna = await server.addUser('anna')
})
afterAll(() => {
  vi.resetConfig()
  return server.close()
})

/** A form with an example row of three columns, the first two merged, and a line to sign below. */
async function inspectionForm(): Promise<Blob> {
  const workbook = new excel.Workbook()
  const sheet = workbook.addWorksheet('Form')
  sheet.getCell('A1').value = 'Inspection'
  // These cells get a border but no value, so row 3 is known by its look alone. E3 lies outside
  // the columns filled later, which lets the test see whether the look of the whole row is
  // repeated.
  for (const cell of ['B3', 'C3', 'D3', 'E3']) sheet.getCell(cell).border = { bottom: { style: 'thin' } }
  sheet.mergeCells('B3:C3')
  sheet.getCell('B6').value = 'Checked by'
  sheet.mergeCells('B6:D6')
  return new Blob([(await workbook.xlsx.writeBuffer()) as ArrayBuffer])
}
const formOf = (fields: Record<string, string | Blob>) => {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.set(name, value)
  return form
}
async function readSheet(bytes: unknown, name: string) {
  const workbook = new excel.Workbook()
  await workbook.xlsx.load(bytes as never)
  return workbook.getWorksheet(name) as excel.Worksheet
}
/**
 * Uses fetch directly because the answer is a file, wanted as raw bytes. A form must go without a
 * content type of ours: fetch writes it together with the boundary it has chosen, and without that
 * boundary the server could not split the form.
 */
const download = async (path: string, body: object | FormData, token = server.token) => {
  const isForm = body instanceof FormData
  const response = await fetch(`${server.url}/${path}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, ...(!isForm && { 'content-type': 'application/json' }) },
    body: isForm ? body : JSON.stringify(body),
  })
  return { status: response.status, bytes: await response.arrayBuffer() }
}
/**
 * With firstRow 2 the titles land in row 1, just above the first row of data.
 */
const list = (rows: string[][], firstRow = 2): SheetSetting => ({
  sheetName: 'List',
  dimensionSetting: { firstRow, titles: ['No.', 'Text'], columns: ['A', 'B'], rows },
  imageSetting: null,
})

test('without a template rows become a plain list, in which nothing is a formula', async () => {
  const rows = [
    ['1', '=1+1'],
    ['2', '-0.1'],
  ]
  const { bytes } = await download(endpoints.exportExcelByRule.path, { templatePath: '', sheetSettings: [list(rows)] })
  const sheet = await readSheet(bytes, 'List')
  // exceljs counts rows and columns from 1, so slot 0 is empty: slice drops it for the rows, and
  // the leading undefined stands for it in the columns. '1' and '-0.1' become numbers, while
  // '=1+1' stays text.
  expect(sheet.getSheetValues().slice(1)).toEqual([
    [undefined, 'No.', 'Text'],
    [undefined, 1, '=1+1'],
    [undefined, 2, -0.1],
  ])
  // What somebody wrote beside the rows stays when they are written again.
  sheet.getCell('C2').value = 'measured'
  const file = new Blob([(await sheet.workbook.xlsx.writeBuffer()) as ArrayBuffer])
  const content = JSON.stringify({ sheetSettings: [list([['1', 'new']])] })
  const updated = await download(endpoints.updateExcel.path, formOf({ file, content }))
  // One row is sent where two stood. Row 2 gets the new text and keeps C2, which is outside
  // columns A and B; row 3, which held 2 and -0.1, is emptied instead of staying behind.
  expect((await readSheet(updated.bytes, 'List')).getSheetValues().slice(1)).toEqual([
    [undefined, 'No.', 'Text'],
    [undefined, 1, 'new', 'measured'],
    [],
  ])
})

test('a template keeps its look, and what stands below the rows makes room', async () => {
  const body = formOf({ file: await inspectionForm(), name: 'form.xlsx', is_company: 'false' })
  const template: SizeTemplate = (await server.ask(endpoints.addSizeTemplate, { body })).body.result
  expect(JSON.parse(template.info)).toEqual([{ sheetName: 'Form', configState: 0, ruleInfo: '' }])
  const columns = await server.ask(endpoints.templateColumns, {
    path: { id: template.id },
    query: { sheet: 'Form', row: 3 },
  })
  // B3:C3 is merged, so C is the covered half and is marked as such; B, which holds the value,
  // counts as an ordinary column.
  expect(columns.body.result.map(({ label, value }: any) => [label, value[0]])).toEqual([
    ['B', 'default'],
    ['C', 'rowMerge'],
    ['D', 'default'],
    ['E', 'default'],
  ])

  const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
  const picture = { base64: `data:image/png;base64,${pixel}`, width: 1, height: 1, hyperlink: 'https://example.com/a' }
  const setting: SheetSetting = {
    sheetName: 'Form',
    dimensionSetting: { firstRow: 3, columns: ['B', 'D'], rows: ['a', 'b', 'c', 'd', 'e'].map((text) => [text, '10']) },
    imageSetting: [{ cell: 'G1', endCell: 'H3', picture }],
    detailsSetting: [{ cellX: 6, cellY: 4, content: 'Anna' }],
  }
  const filled = await download(endpoints.exportExcelByRule.path, {
    templatePath: template.excelPath,
    sheetSettings: [setting],
  })
  const sheet = await readSheet(filled.bytes, 'Form')
  // Five rows from row 3 on fill rows 3 to 7. Rows 4 and 5 were blank, so the line in row 6 has to
  // move by two, to row 8.
  expect([3, 7, 8].map((row) => sheet.getCell(row, 2).value)).toEqual(['a', 'e', 'Checked by'])
  // The merge of the example row is repeated down to row 7, and B6:D6 has moved along as B8:D8.
  // Further merges in between are allowed by arrayContaining.
  expect(sheet.model.merges).toEqual(expect.arrayContaining(['B3:C3', 'B7:C7', 'B8:D8']))
  expect(sheet.getCell('E7').border.bottom?.style).toBe('thin')
  // The detail was given for row 6 and follows its line to row 8; column 4, counted from 0, is E.
  expect(sheet.getCell('E8').value).toBe('Anna')
  expect(sheet.getImages()).toHaveLength(1)

  // Nobody else gets at it, and what is no workbook is refused.
  const foreign = { templatePath: template.excelPath, sheetSettings: [setting] }
  // The answer is 404 as for a template that does not exist, so it does not tell the other account
  // that there is one.
  expect((await download(endpoints.exportExcelByRule.path, foreign, anna.token)).status).toBe(404)
  const wrong = formOf({ file: new Blob(['text']), name: 'x.xlsx' })
  expect((await server.ask(endpoints.addSizeTemplate, { body: wrong })).body).toMatchObject({
    error: { code: 'NOT_A_WORKBOOK' },
  })
  // Here the workbook comes along with the request, so no stored template is needed.
  const sent = formOf({ file: await inspectionForm(), content: JSON.stringify({ sheetSettings: [setting] }) })
  expect((await readSheet((await download(endpoints.updateExcel.path, sent)).bytes, 'Form')).getCell('B4').value).toBe(
    'b',
  )
})

test('a workbook of a few bytes that describes all cells of a sheet is refused, and nobody else waits', async () => {
  // An xlsx file is a zip archive of XML files, so one sheet can be changed by hand and packed
  // again.
  const files = unzipSync(new Uint8Array(await (await inspectionForm()).arrayBuffer()))
  const place = 'xl/worksheets/sheet1.xml'
  const rule = '<dataValidations count="1"><dataValidation type="whole" sqref="A1:XFD1048576"/></dataValidations>'
  // The rule covers 16,384 columns by 1,048,576 rows, about 17 billion cells, in a line of text.
  // It takes the place of the merges.
  files[place] = strToU8(strFromU8(files[place]).replace(/<\/sheetData>.*<\/mergeCells>/, `</sheetData>${rule}`))
  // replace returns the text unchanged when its pattern finds nothing; without this check the test
  // would then send an ordinary form.
  expect(strFromU8(files[place])).toContain(rule)
  const body = formOf({ file: new Blob([zipSync(files) as Uint8Array<ArrayBuffer>]), name: 'all.xlsx' })
  let isDone = false
  // Not awaited here, so that the next request goes out while this one is still being worked on.
  const refused = server.ask(endpoints.addSizeTemplate, { body }).finally(() => {
    isDone = true
  })
  expect((await server.ask(endpoints.keySymbolLevels)).status).toBe(200)
  // The small question was answered first, so reading the workbook did not hold up the server.
  expect(isDone).toBe(false)
  expect(await refused).toMatchObject({ status: 413, body: { error: { code: 'TOO_LARGE' } } })
})

test('levels have names of their own, and symbols go with their level', async () => {
  const [first] = (await server.ask(endpoints.addKeySymbolLevels, { body: [{ name: 'A' }, { name: 'B' }] })).body
  expect((await server.ask(endpoints.addKeySymbolLevels, { body: [{ name: 'A' }] })).status).toBe(409)
  // Renaming clashes just as adding does: B already belongs to the second level.
  expect((await server.ask(endpoints.renameKeySymbolLevels, { body: [{ id: first.id, name: 'B' }] })).status).toBe(409)
  const symbol = { symbolLevelId: first.id, symbolType: 'text' as const, symbolJson: '{}' }
  await server.ask(endpoints.addKeySymbol, { body: symbol })
  const query = { symbolLevelId: first.id }
  expect((await server.ask(endpoints.keySymbols, { query })).body).toHaveLength(1)
  expect((await server.ask(endpoints.keySymbols, { query, token: anna.token })).status).toBe(404)
  await server.ask(endpoints.deleteKeySymbolLevels, { body: [first.id] })
  expect((await server.ask(endpoints.keySymbolLevels)).body.map(({ name }: any) => name)).toEqual(['B'])
})
