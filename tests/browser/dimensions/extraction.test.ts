/*
 * Turns the dimensions of a plate into a list, numbers them with balloons in the drawing, adds
 * tolerances and writes the result to Excel, either as a new sheet or into an uploaded template.
 * It also finds key dimensions by a symbol beside them and tries an assistant supplied by the
 * page. The tests share one window and one drawing and depend on their order: the template test
 * expects the numbers and tolerances that the first test left behind. The assistant test opens a
 * window of its own on the same drawing.
 */
import excel from 'exceljs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { BrowserContext } from 'playwright-core'
import type { AssistantProvider } from '#ui/assistant/assistantSession.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

/** The dimensions of a part as an inspection list. */

const at = (x: number, y: number) => ({ x, y })
/**
 * Gives the height of 60 its own tolerance, shown as 60±0.1 with the limits 60.1 and 59.9.
 */
const symmetrical = { tolerance: { method: 'symmetrical', upper: 0.1, precision: 1 } }
const plate: TestObject[] = [
  { typeName: 'dimensionStyle', name: 'Standard', standard: true, current: true, allDim: {} },
  { typeName: 'rect', x: 0, y: 60, width: 100, height: 60 },
  { typeName: 'circle', cx: 30, cy: 30, radius: 10 },
  { typeName: 'alignedDimension', linePoint1: at(0, 60), linePoint2: at(100, 60), dimLinePoint: at(100, 75) },
  {
    typeName: 'alignedDimension',
    linePoint1: at(100, 0),
    linePoint2: at(100, 60),
    dimLinePoint: at(115, 60),
    dimensionInfo: symmetrical,
  },
  {
    typeName: 'diametricDimension',
    chordPoint: at(20, 30),
    farChordPoint: at(40, 30),
    dimensionText: '[{"insert":"2x<>H7"}]',
  },
  { typeName: 'multiText', delta: '[{"insert":"KC"}]', fontSize: 2.5, position: at(116, 30) },
  {
    typeName: 'customBlockEntity',
    customType: 'GB fcf',
    position: at(45, 22),
    customedProps: {
      fcf: { location: at(0, 0), text: '{\\Fgdt;j}%%v0.05%%vA' },
      guideLine: { points: [at(55, -10)] },
      topText: '',
      bottomText: '',
    },
  },
]

let program: Program
let user: EditorWindow
/**
 * Kept outside the setup because the last test opens the same drawing again.
 */
let id: string
beforeAll(async () => {
  program = await startProgram()
  id = (await program.server.newDrawing(plate)).id
  user = await program.open(id, { width: 1400, height: 900 })
})
afterAll(() => program?.close())

const menu = async (button: string, item: string) => {
  await user.page.getByRole('button', { name: button, exact: true }).click()
  await user.page.getByRole('menuitem', { name: item }).click()
}
/** What the balloons in the drawing say. */
const balloons = () =>
  user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter((entity: any) => entity.typeName === 'multiText' && entity.attrs.customedProps?.isSeqNum)
      .map((entity: any) => entity.getNormalString()),
  )
/**
 * Takes the rows inside row groups and gives one string for each, with its cells separated by line
 * breaks.
 */
const rows = () => user.page.locator('.extraction-list [role=rowgroup] [role=row]').allInnerTexts()

/** A button of a dialog, which closes with it or stays. */
const press = (name: string) => user.page.getByRole('button', { name, exact: true }).click()
const type = async (label: string, value: string) => {
  const field = user.page.getByLabel(label, { exact: true })
  await field.fill(value)
  // Enter hands the value over before the next field is filled.
  await field.press('Enter')
}
async function downloaded(work: () => Promise<void>): Promise<[name: string, workbook: excel.Workbook]> {
  // The waiting begins before the work and is awaited after it; a download that starts at once
  // would otherwise be missed.
  const file = user.page.waitForEvent('download')
  await work()
  const download = await file
  const workbook = new excel.Workbook()
  // `path` resolves when the download has finished, so the workbook is read complete.
  await workbook.xlsx.readFile(await download.path())
  return [download.suggestedFilename(), workbook]
}

test('dimensions are listed, numbered in the drawing and written into a workbook', async () => {
  const { page } = user
  await user.tool('Annotate', 'Dimension list')
  await page.getByRole('table').waitFor()
  await menu('Numbers', 'Number all')
  // There are four rows but three balloons, as the diameter and the tolerance frame share number
  // 1.
  await expect.poll(balloons).toEqual(['1', '2', '3'])
  // The length of 100 has no tolerance yet, so its deviations are 0 and both limits equal the
  // nominal value.
  expect(await rows()).toEqual([
    '1\nDiameter\n2x∅20H7\n20',
    '1\nForm and place\n⌖ 0.05 A\n0.05',
    '2\nLength\n100\n100\n0\n0\n100\n100',
    '3\nLength\n60±0.1\n60\n0.1\n-0.1\n60.1\n59.9',
  ])

  // Numbering everything is a single step for undo and redo, however many balloons it places.
  await page.keyboard.press('Control+z')
  await expect.poll(balloons).toEqual([])
  await page.keyboard.press('Control+y')
  await expect.poll(balloons).toEqual(['1', '2', '3'])

  // An erased dimension leaves the list, and comes back with it.
  await user.click(at(10, 75))
  // Selecting the dimension in the drawing ticks its row. Waiting for the tick makes sure that
  // Delete meets a finished selection.
  await expect.poll(() => page.getByRole('row', { name: '100' }).getByRole('checkbox').isChecked()).toBe(true)
  await page.keyboard.press('Delete')
  await expect.poll(async () => (await rows()).length).toBe(3)
  await page.keyboard.press('Control+z')
  await expect.poll(async () => (await rows()).length).toBe(4)

  await menu('Rows', 'Tolerances')
  await page.getByLabel('Take from a template').click()
  await page.getByText('ISO 2768-m').click()
  await press('OK')
  // The template gives 0.3 for a length of 100, which puts the limits at 100.3 and 99.7.
  await expect.poll(rows).toContain('2\nLength\n100±0.3\n100\n0.3\n-0.3\n100.3\n99.7')

  await menu('Units', 'Inches')
  // The values are divided by 25.4 and rounded to four decimals: 100 gives 3.937 and 0.3 gives
  // 0.0118. The text of the dimension stays as it is in the drawing.
  await expect.poll(rows).toContain('2\nLength\n100±0.3\n3.937\n0.0118\n-0.0118\n3.9488\n3.9252')
  await page.getByRole('cell', { name: '100±0.3' }).hover()
  await page.locator('.extraction-picture img').waitFor()
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/list.png`)
  // The workbook checked below is expected in millimeters.
  await menu('Units', 'Millimeters')

  // Typed at once, without a click into the field.
  const firstNumber = async (number: string) => {
    await menu('Numbers', 'First number')
    const dialog = page.getByRole('dialog', { name: 'First number' })
    await dialog.waitFor()
    await page.keyboard.type(number)
    await page.keyboard.press('Enter')
    // The dialog must be gone before the next call, which would otherwise type into the one that
    // is closing.
    await dialog.waitFor({ state: 'hidden' })
  }
  await firstNumber('10')
  // The first line of each row is its number. Counting from 10 keeps the shared number: the first
  // two rows both show 10.
  await expect.poll(async () => (await rows()).map((row) => row.split('\n', 1)[0])).toEqual(['10', '10', '11', '12'])
  // Back to 1, because both workbook checks look for the length under number 2.
  await firstNumber('1')

  await menu('Excel', 'New workbook')
  const [name, workbook] = await downloaded(() => press('Save file'))
  expect(name).toBe('Test.xlsx')
  const sheet = workbook.worksheets[0]
  // ExcelJS counts columns from 1, so index 0 is undefined. The length is third in the list and
  // stands in row 4, below one row of headings. Values and deviations are real numbers, not text.
  expect(sheet.getRow(4).values).toEqual([undefined, 2, 'Length', '100±0.3', 100, 0.3, -0.3, 100.3, 99.7])
  expect(user.errors).toEqual([])
})

test('a template says where rows and pictures go; what is not saved stays as it was typed', async () => {
  const { page } = user
  const form = new excel.Workbook()
  const cells = form.addWorksheet('Form')
  // The four bordered cells mark the row of the form that is to be filled, from column B to E.
  for (const cell of ['B3', 'C3', 'D3', 'E3']) cells.getCell(cell).border = { bottom: { style: 'thin' } }
  const buffer = Buffer.from(await form.xlsx.writeBuffer())

  await menu('Excel', 'Templates')
  await page.locator('input[type=file]').setInputFiles({ name: 'form.xlsx', mimeType: '', buffer })
  await type('First row', '3')
  // The column fields appear when the uploaded form has been read, so the remaining entries wait
  // for them.
  await page.getByLabel('Column B').waitFor()
  // From here to row 12 the entries describe the place for the picture, G1 to M12.
  await type('From cell: Column', 'G')
  await type('From cell: Row', '1')
  await type('To cell: Column', 'M')
  await type('To cell: Row', '12')
  const rules = '**/size-excel-rule'
  // Lets the saving request fail while other requests to the same address still go through, so the
  // dialog can go on reading.
  await page.route(rules, (route) => (route.request().method() === 'PUT' ? route.abort() : route.fallback()))
  await press('Save')
  await page.getByText('What you typed is still here').waitFor()
  // After the failed attempt the fields must keep their values, so that saving again needs no new
  // typing.
  expect(await page.getByLabel('From cell: Column').inputValue()).toBe('G')
  await page.unroute(rules)
  await press('Save')
  await page.getByText('Saved', { exact: true }).last().waitFor()
  await page.locator('.dialog-size-templates .ant-modal-close').click()

  await menu('Excel', 'New workbook')
  await page.getByLabel('Template', { exact: true }).click()
  await page.locator('.ant-select-item-option', { hasText: 'form.xlsx' }).click()
  const [, workbook] = await downloaded(() => press('Save file'))
  const sheet = workbook.getWorksheet('Form')!
  // Rows begin at 3, which puts the third one in row 5. Column A stays empty, and the values stop
  // at E with the nominal size, the last column the form offers.
  expect(sheet.getRow(5).values).toEqual([undefined, undefined, 2, 'Length', '100±0.3', 100])
  const [picture] = sheet.getImages()
  // Picture positions count from 0, so column 6 and row 0 mean cell G1.
  expect(picture.range.tl).toMatchObject({ nativeCol: 6, nativeRow: 0 })
})

test('key dimensions are found by the symbol beside them', async () => {
  const { page } = user
  // The selection is made before the dialog opens, because "Add what is selected" takes the symbol
  // from it.
  await page.evaluate(() => {
    const drawing = window.VelmoraApp?.drawing
    const isMark = (entity: any) => entity.typeName === 'multiText' && entity.getNormalString() === 'KC'
    drawing?.selectSet.addEntities(drawing.entities().filter(isMark))
  })
  await menu('Key dimensions', 'Set up symbols')
  await press('New level')
  await page.getByLabel('Name').fill('Safety')
  await press('OK')
  await press('Add what is selected')
  // The picture shows that the symbol has been taken over; the search below needs it.
  await page.locator('.key-symbols img').waitFor()
  await page.locator('.dialog-key-symbols .ant-modal-close').click()
  // The name given to the new level is now an entry of the menu.
  await menu('Key dimensions', 'Safety')
  // The symbol stands at 116,30, right beside the line of the height dimension at x = 115, so one
  // dimension is found.
  await page.getByText('Key dimensions: 1').waitFor()
})

test('an assistant that the page brings along answers beside the drawing', async () => {
  // Without a provider the button is missing altogether.
  expect(await user.page.getByRole('button', { name: 'Assistant' }).count()).toBe(0)
  const prepare = async (context: BrowserContext) => {
    // An init script runs in the page before the page's own scripts. It is sent there as text, so
    // the provider has to be built inside it and cannot use variables from the test.
    await context.addInitScript(() => {
      const assistant: AssistantProvider = {
        suggestions: ['Which tolerance?'],
        sender: { id: '1', displayName: 'Anna' },
        async submitQuestion(_request, onStream) {
          // The answer comes as a stream: pieces with false, then a closing call with true. The
          // text mixes Markdown and an HTML tag to show how each is treated.
          onStream('## Fits\n**H7** for <img src=x onerror=alert(1)>', false)
          onStream('', true)
          return { id: '1', usage: 12 }
        },
        cancelQuestion() {},
      }
      let app: VelmoraApp | undefined
      // Catches the moment when the program puts itself on `window`. The setter attaches the
      // assistant before the app becomes readable, and the getter keeps later access working as
      // usual.
      Object.defineProperty(window, 'VelmoraApp', {
        get: () => app,
        set(made: VelmoraApp) {
          made.assistant = assistant
          app = made
        },
      })
    })
  }
  const { page, errors } = await program.open(id, { prepare })
  await page.getByRole('button', { name: 'Assistant' }).click()
  await page.getByRole('button', { name: 'Which tolerance?' }).click()
  await page.getByRole('heading', { name: 'Fits' }).waitFor()
  // The heading is rendered from Markdown, but the tag has to appear as plain text instead of
  // becoming an image.
  await page.getByText('for <img src=x onerror=alert(1)>').waitFor()
  expect(errors).toEqual([])
})
