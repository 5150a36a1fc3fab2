/*
 * One message brings a job, one reply goes back, and then the channel is closed. A job fills
 * sheets from JSON settings, lists the sheet names of a template, or derives column settings from
 * the borders of one row. Input that breaks a rule is thrown as `Unfit` wherever it is noticed and
 * becomes a refusal only at the end; other errors go back as a failure with their stack. When a
 * sheet is filled, its rows come first, because they decide how far the details and pictures after
 * them move down.
 */
import type { Cell, Row, Workbook, Worksheet } from 'exceljs'
import { fromBufferPromise } from 'yauzl'
import type { ColumnConfig, SheetSetting } from '#common/protocol/extraction.ts'
import type { RefusalCode } from '#common/protocol/refusals.ts'

/**
 * Fills workbooks with the rows and pictures of drawings, in a process of its own. The only place that knows their format.
 * It imports nothing that the server runs: in the build that would start a second one here.
 */

export type WorkbookJob =
  /** `content` is JSON with `sheetSettings`: millions of small things would take long to hand over. */
  | { do: 'fill'; content: string; template?: Uint8Array }
  | { do: 'names'; template: Uint8Array }
  | { do: 'columns'; template: Uint8Array; sheetName: string; row: number }

/**
 * Keyed by the `do` of a job, so that the type of an answer follows from the job that was sent.
 */
export interface WorkbookAnswer {
  fill: Uint8Array
  names: string[]
  columns: ColumnConfig[]
}

export type WorkbookReply =
  | { answer: WorkbookAnswer[WorkbookJob['do']] }
  | { refusal: RefusalCode; about?: { field: string } }
  | { failure: string }

/** Becomes a refusal of the server. */
class Unfit extends Error {
  constructor(
    readonly refusal: RefusalCode,
    readonly about?: { field: string },
  ) {
    super(refusal)
  }
}

/**
 * Also narrows the type for the lines after it, so a check has to stand before the first use of
 * the value.
 */
function mustBe(condition: unknown, field: string): asserts condition {
  if (!condition) throw new Unfit('REQUEST_FAIL', { field })
}

/** Bytes of an unpacked workbook; a packed one can be a thousand times smaller. */
const MOST_BYTES = 256 * 1024 * 1024

/** What a sheet can hold. */
const MOST_TEXT = 32_767
/**
 * Counts the rows of one setting, not those that a template already has.
 */
const MOST_ROWS = 50_000
const MOST_COLUMNS = 200
const PICTURE = /^data:image\/(png|jpeg|gif);base64,([A-Za-z0-9+/=]+)$/
/**
 * "AB12" fits; "ab12", "A0" and "$A$1" don't.
 */
const CELL = /^([A-Z]{1,3})([1-9]\d{0,6})$/

async function newWorkbook(): Promise<Workbook> {
  // It is large, and few people ever ask for one.
  const { default: excel } = await import('exceljs')
  return new excel.Workbook()
}

/** The sizes that an archive tells of its files may be wrong, so they are unpacked once just to be counted. */
async function checkSize(bytes: Buffer): Promise<void> {
  const archive = await fromBufferPromise(bytes)
  let size = 0
  for await (const entry of archive.eachEntry())
    for await (const piece of await archive.openReadStreamPromise(entry)) {
      // The pieces are dropped once counted, and counting ends with the first one over the limit,
      // so a huge archive is neither kept nor unpacked to its end.
      size += piece.length
      if (size > MOST_BYTES) throw new Unfit('TOO_LARGE')
    }
}

async function readWorkbook(given: Uint8Array): Promise<Workbook> {
  const workbook = await newWorkbook()
  // A view of the same memory. Without offset and length it would span the whole buffer beneath,
  // which may hold more than what was given.
  const bytes = Buffer.from(given.buffer, given.byteOffset, given.byteLength)
  try {
    // Has to come before `load`, which builds the whole workbook in memory.
    await checkSize(bytes)
    await workbook.xlsx.load(bytes as never)
  } catch (error) {
    // TOO_LARGE keeps its own code; whatever else is thrown while reading counts as bytes that are
    // no workbook.
    throw error instanceof Unfit ? error : new Unfit('NOT_A_WORKBOOK')
  }
  if (!workbook.worksheets.length) throw new Unfit('NOT_A_WORKBOOK')
  return workbook
}

/** "A" is 1. */
const columnNumber = (letters: string): number =>
  [...letters].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0)

/**
 * The reverse of `columnNumber`. There is no letter for zero, hence the 1 taken off before
 * dividing: 28 gives floor(27 / 26) = 1, an "A", and 27 % 26 = 1, a "B", so "AB". Zero gives an
 * empty text and ends the recursion.
 */
const columnLetters = (column: number): string =>
  column > 0 ? columnLetters(Math.floor((column - 1) / 26)) + String.fromCharCode(65 + ((column - 1) % 26)) : ''

/**
 * "AB12" becomes row 12, column 28. Anything else, a missing value included, is refused.
 */
function placeOf(cell: unknown): { row: number; column: number } {
  const match = CELL.exec(String(cell))
  mustBe(match, 'cell')
  return { row: Number(match[2]), column: columnNumber(match[1]) }
}

/** Numbers are there to be reckoned with; all else stays a text, whatever it begins with. */
function write(cell: Cell, text: unknown): void {
  const value = String(text ?? '').slice(0, MOST_TEXT)
  const number = Number(value)
  // Only a text that the number would print again unchanged becomes one: "12.5" does, while "007",
  // "1.50" and "1e3" keep their form as texts.
  const isNumber = value !== '' && Number.isFinite(number) && String(number) === value
  cell.value = isNumber ? number : value
  // So it stays one when somebody edits the cell.
  if (/^[=+\-@]/.test(value) && !isNumber) cell.numFmt = '@'
}

// ----- rows -----

interface Merge {
  top: number
  left: number
  bottom: number
  right: number
}

/**
 * Read anew at each call, since inserting and merging change the list. "A1:C2" gives top 1, left
 * 1, bottom 2, right 3; a range without a colon is a single cell and ends where it starts.
 */
function mergesOf(sheet: Worksheet): Merge[] {
  return (sheet.model.merges as unknown as string[]).map((range) => {
    const [start, end = start] = range.split(':').map(placeOf)
    return { top: start.row, left: start.column, bottom: end.row, right: end.column }
  })
}

/** Makes room above a row. What is merged below moves along. */
function insertRows(sheet: Worksheet, at: number, count: number): void {
  const moved = mergesOf(sheet).filter(({ top }) => top >= at)
  // Merges are undone at their old place before the rows go in and made again `count` lower: with
  // 3 new rows, one over rows 10 to 11 ends up over 13 to 14. One that starts above `at` is left
  // alone.
  for (const { top, left, bottom, right } of moved) sheet.unMergeCells(top, left, bottom, right)
  sheet.insertRows(
    at,
    Array.from({ length: count }, () => []),
  )
  for (const { top, left, bottom, right } of moved) sheet.mergeCells(top + count, left, bottom + count, right)
}

/**
 * Only values count: a row that has nothing but borders or fills is empty.
 */
const isEmpty = (row: Row): boolean => {
  let empty = true
  row.eachCell((cell) => {
    if (cell.value !== null && cell.value !== '') empty = false
  })
  return empty
}

/** Writes rows in the look of the first one. What stands below them moves down; answers from where on, and how far. */
function writeRows(sheet: Worksheet, setting: NonNullable<SheetSetting['dimensionSetting']>): [at: number, by: number] {
  const { firstRow, titles, columns, rows } = setting
  mustBe(Number.isInteger(firstRow) && firstRow > 0 && firstRow < 1e6, 'firstRow')
  mustBe(Array.isArray(rows) && rows.length <= MOST_ROWS && rows.every(Array.isArray), 'rows')
  mustBe(Array.isArray(columns) && columns.length <= MOST_COLUMNS, 'columns')
  // The 1 merely completes an address, so that `placeOf` checks the letters as well.
  const places = columns.map((letters) => placeOf(`${letters}1`).column)
  titles?.forEach((title, i) => {
    const cell = sheet.getCell(Math.max(1, firstRow - 1), places[i])
    write(cell, title)
    cell.font = { bold: true }
  })
  // Numbered rows are those of an earlier export.
  const isFree = (row: Row) => isEmpty(row) || typeof row.getCell(places[0]).value === 'number'
  // Counts the rows from `firstRow` on that may be written over, the model row included. With
  // `firstRow` 5, rows 6 and 7 empty and a total in row 8 it ends at 3; five rows to write then
  // lack 2, which are inserted above row 8.
  let free = 1
  while (firstRow + free <= sheet.rowCount && isFree(sheet.getRow(firstRow + free))) free++
  const hasMoreBelow = firstRow + free <= sheet.rowCount
  const missing = hasMoreBelow ? Math.max(0, rows.length - free) : 0
  if (missing) insertRows(sheet, firstRow + free, missing)

  const model = sheet.getRow(firstRow)
  const merges = mergesOf(sheet).filter(({ top, bottom }) => top === firstRow && bottom === firstRow)
  // exceljs throws when merged cells are merged again, so a merge isn't copied to where one
  // already starts.
  const taken = new Set(mergesOf(sheet).map(({ top, left }) => `${top} ${left}`))
  rows.forEach((texts, i) => {
    const row = sheet.getRow(firstRow + i)
    if (i) {
      row.height = model.height
      // Empty cells are visited too, as they may carry borders or fills.
      model.eachCell({ includeEmpty: true }, ({ style }, column) => {
        row.getCell(column).style = style
      })
      for (const { left, right } of merges)
        if (!taken.has(`${firstRow + i} ${left}`)) sheet.mergeCells(firstRow + i, left, firstRow + i, right)
    }
    for (const [k, column] of places.entries()) write(row.getCell(column), texts[k])
  })
  // Clears what a longer list left behind, in the written columns only. With no rows at all even
  // the first is emptied, though it keeps its look.
  for (let i = rows.length; i < free; i++) for (const column of places) sheet.getCell(firstRow + i, column).value = null
  return [firstRow + free, missing]
}

// ----- sheets -----

function fillSheet(workbook: Workbook, sheet: Worksheet, setting: SheetSetting): void {
  const { dimensionSetting, imageSetting, detailsSetting = [] } = setting
  // Without rows nothing moves: no row number reaches Infinity.
  const [at, by] = dimensionSetting ? writeRows(sheet, dimensionSetting) : [Infinity, 0]
  // Addresses count from before the insertion. With `at` 8 and `by` 2, row 9 becomes 11 and row 7
  // stays.
  const moved = (row: number) => (row >= at ? row + by : row)
  for (const { cellX, cellY, content } of detailsSetting) {
    // `cellX` is the row, counted from 1, and `cellY` the column, counted from 0.
    mustBe(Number.isInteger(cellX) && cellX > 0 && Number.isInteger(cellY) && cellY >= 0, 'detailsSetting')
    write(sheet.getCell(moved(cellX), cellY + 1), content)
  }
  for (const { cell, endCell, picture } of imageSetting ?? []) {
    const match = PICTURE.exec(picture?.base64 ?? '')
    mustBe(match, 'picture')
    const start = placeOf(cell)
    const end = endCell ? placeOf(endCell) : undefined
    // Anchors count from 0, so C5 starts at col 2, row 4. For the end cell nothing is taken off,
    // which puts the corner behind it and covers it whole.
    const tl = { col: start.column - 1, row: moved(start.row) - 1 }
    const isLink = /^https?:\/\//.test(picture.hyperlink)
    const hyperlinks = isLink ? { hyperlink: picture.hyperlink, tooltip: picture.hyperlink } : undefined
    const image = workbook.addImage({ base64: match[2], extension: match[1] as 'png' })
    // An end cell above or to the left of the start is passed over, and the picture's own size
    // counts instead.
    sheet.addImage(image, {
      tl,
      ...(end && end.row >= start.row && end.column >= start.column
        ? { br: { col: end.column, row: moved(end.row) } as never }
        : { ext: { width: picture.width, height: picture.height } }),
      ...(hyperlinks && { hyperlinks }),
    } as never)
  }
}

function plainSheet(workbook: Workbook, { sheetName, dimensionSetting }: SheetSetting): Worksheet {
  // Excel allows neither these characters in a sheet's name nor more than 31 of them in all.
  const name = sheetName.replace(/[*?:\\/[\]]/g, ' ').slice(0, 31) || 'Sheet1'
  const sheet = workbook.addWorksheet(name, { views: [{ state: 'frozen', ySplit: 1 }] })
  const { titles = [], rows = [] } = dimensionSetting ?? {}
  titles.forEach((title, i) => {
    // The first 200 rows speak for the rest. A longest text of 12 characters gives a width of 16,
    // and none exceeds 60.
    const longest = Math.max(title.length, ...rows.slice(0, 200).map((row) => String(row?.[i] ?? '').length))
    sheet.getColumn(i + 1).width = Math.min(60, longest + 4)
  })
  return sheet
}

async function fillWorkbook(settings: SheetSetting[], template?: Uint8Array): Promise<Uint8Array> {
  // JSON that can't be read arrives here as an empty list and is refused too.
  mustBe(
    Array.isArray(settings) && settings.length && settings.every((one) => typeof one?.sheetName === 'string'),
    'sheetSettings',
  )
  const workbook = template ? await readWorkbook(template) : await newWorkbook()
  for (const setting of settings) {
    // A list with titles can stand alone, so a missing sheet is made for it; other settings are
    // skipped without theirs.
    const isList = Boolean(setting.dimensionSetting?.titles)
    const sheet = workbook.getWorksheet(setting.sheetName) ?? (isList ? plainSheet(workbook, setting) : undefined)
    // A sheet of the template may have been taken out since.
    if (sheet) fillSheet(workbook, sheet, setting)
  }
  return new Uint8Array(await workbook.xlsx.writeBuffer())
}

async function exampleColumns(template: Uint8Array, sheetName: string, row: number): Promise<ColumnConfig[]> {
  const sheet = (await readWorkbook(template)).getWorksheet(sheetName)
  // Put this way round, the test also catches NaN and a missing row.
  if (!sheet || !(row > 0)) return []
  const bordered: number[] = []
  sheet.getRow(row).eachCell({ includeEmpty: true }, ({ border }, column) => {
    if (border && Object.values(border).some(Boolean)) bordered.push(column)
  })
  if (!bordered.length) return []
  const merges = mergesOf(sheet).filter(({ top, bottom }) => top <= row && row <= bottom)
  // Cells are visited from left to right, so these are the outermost. Borders on B and D give 2
  // and 4, hence three columns with C among them; if B and C are merged, C becomes "rowMerge".
  const [first, last] = [bordered[0], bordered[bordered.length - 1]]
  return Array.from({ length: last - first + 1 }, (_, i) => {
    const column = first + i
    const isCovered = merges.some(({ left, right }) => left < column && column <= right)
    return { label: columnLetters(column), value: [isCovered ? 'rowMerge' : 'default'] }
  })
}

/** Where the server finds this program, and what it tells it when it runs it. */
export const file = import.meta.url
export const WORKBOOKS = 'workbooks'

function settingsIn(content: string): SheetSetting[] {
  try {
    return JSON.parse(content).sheetSettings
  } catch {
    return []
  }
}

async function answerTo(job: WorkbookJob): Promise<WorkbookAnswer[WorkbookJob['do']]> {
  if (job.do === 'fill') return fillWorkbook(settingsIn(job.content), job.template)
  if (job.do === 'names') return (await readWorkbook(job.template)).worksheets.map(({ name }) => name)
  return exampleColumns(job.template, job.sheetName, job.row)
}

// Importing this module just to learn `file` and `WORKBOOKS` must not start any work.
if (process.argv[2] === WORKBOOKS)
  process.once('message', async (job: WorkbookJob) => {
    const reply: WorkbookReply = await answerTo(job).then(
      (answer) => ({ answer }),
      (error) =>
        error instanceof Unfit
          ? { refusal: error.refusal, about: error.about }
          : { failure: String(error?.stack ?? error) },
    )
    // Disconnects only once the reply is out: the parent takes an exit without a message for
    // TOO_LARGE.
    process.send?.(reply, () => process.disconnect())
  })
