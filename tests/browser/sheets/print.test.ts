/*
 * Prints from a real browser and judges the result by the bytes of the downloaded PDF. The tests
 * share one server and run in order; the first three also share one window, and nothing resets the
 * drawing between them, so plot settings and the open sheet carry over. The last test puts a
 * window on a drawing of its own into `user`, and `choose` acts on whichever window `user` holds
 * when it is called. Errors that a window collects fail the test at its end.
 */
import { readFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

/** What comes out on paper. */

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const { body: all } = await program.server.ask(drawingEndpoints.drawings)
  const { id = '' } = all.find(({ name }) => name === 'Sample floor plan') ?? {}
  user = await program.open(id, {
    width: 1600,
    height: 900,
    // Nobody can answer the question of the system where to put the file.
    async prepare(context) {
      // Init scripts run before the scripts of the page on every load, so the picker is still gone
      // after the reload further down. The tests count on files arriving as download events
      // instead.
      await context.addInitScript(() => Reflect.deleteProperty(window, 'showSaveFilePicker'))
    },
  })
})
afterAll(() => program?.close())

test('a region becomes a page on which everything is a vector', async () => {
  const { page } = user
  await user.command('epdf')
  await page.getByRole('dialog').getByRole('button', { name: 'Pick the region' }).click()
  // The listener has to exist before the click that triggers the download, or the event could be
  // missed. It is awaited later.
  const file = page.waitForEvent('download')
  const { minX, minY, maxX, maxY } = await page.evaluate(() => window.VelmoraApp!.drawingView!.viewBbox)
  const at = (x: number, y: number) => ({ x: minX + x * (maxX - minX), y: minY + y * (maxY - minY) })
  await user.click(at(0.1, 0.1))
  await user.click(at(0.9, 0.9))
  const download = await file
  const bytes = await readFile(await download.path())
  // Latin-1 turns each byte into one character, so the binary parts can't garble the plain PDF
  // entries that are searched for.
  const text = bytes.toString('latin1')
  // The page size checked next comes from 420 / 25.4 × 72 = 1190.55 and 297 / 25.4 × 72 = 841.889;
  // further digits are left open.
  expect(text.startsWith('%PDF-')).toBe(true)
  // A3 in points, lying.
  expect(text).toMatch(/MediaBox \[0 0 1190\.55\d* 841\.88\d*\]/)
  expect(text).not.toContain('/Subtype /Image')
  expect(user.errors).toEqual([])
})

/** Chooses in the dialog, by the name of the field. */
async function choose(id: string, label: string): Promise<void> {
  const { page } = user
  await page.locator(`.dialog-print #print-${id}`).click()
  // The list isn't looked for inside the dialog, and lists of other fields may still be in the
  // page, hence `:visible`. `hasText` matches parts of a text, so 'A3' also fits 'A3 without
  // margins', and `first()` takes whichever stands higher.
  await page.locator('.ant-select-dropdown:visible .ant-select-item-option', { hasText: label }).first().click()
}

test('everything is printed at a scale, in the pens of a plot style, and the setting stays', async () => {
  const { page } = user
  await user.command('print')
  const dialog = page.locator('.dialog-print')
  await choose('output', 'PDF file')
  await choose('fit', 'No')
  await choose('scale', '1:50')
  await choose('style', 'monochrome')

  await dialog.getByRole('button', { name: 'Preview' }).click()
  await page.waitForSelector('.dialog-print-preview canvas[data-page="1"]')
  const file = page.waitForEvent('download')
  await page.locator('.dialog-print-preview').getByRole('button', { name: 'Save PDF' }).click()
  const download = await file
  expect((await readFile(await download.path())).toString('latin1').startsWith('%PDF-')).toBe(true)

  const kept = () =>
    page.evaluate(() =>
      window.VelmoraApp?.drawing?.plotSettings.map(({ attrs }) => [attrs.plotScaleType, attrs.lastUsed]),
    )
  await expect.poll(kept).toEqual([[26, true]])
  // Reloading drops the state of the page, so the setting read afterwards must have been kept
  // outside it.
  await page.reload()
  await user.rendered()
  expect(await kept()).toEqual([[26, true]])
  expect(user.errors).toEqual([])
})

test('a title block is picked on a sheet and fills its page', async () => {
  const { page } = user
  await page.getByText('A3', { exact: true }).first().click()
  await user.rendered()
  await user.command('print')
  const dialog = page.locator('.dialog-print')
  // The paper of the sheet at its full size; what would fit beside margins is smaller, and says so.
  const shown = async (id: string) => (await dialog.locator(`.ant-select:has(#print-${id})`).innerText()).trim()
  expect([await shown('paper'), await shown('fit'), await shown('scale')]).toEqual(['A3 without margins', 'No', '1:1'])
  await choose('fit', 'Yes')
  await choose('paper', 'A3')
  // The dialog works this scale out: 420 / 1.13 is about 372 and 297 / 1.13 about 263, which
  // leaves room for margins. Seeing it shows that both choices have taken effect.
  await dialog.getByText('1:1.13', { exact: true }).waitFor()
  await choose('region', 'Title blocks')
  await dialog.getByRole('button', { name: 'Pick' }).click()
  await dialog.waitFor({ state: 'detached' })
  // The edge of the paper.
  await user.click({ x: 420, y: 150 })
  await page.keyboard.press('Enter')
  await dialog.waitFor()
  await choose('paper', 'A3 without')
  const file = page.waitForEvent('download')
  await dialog.getByRole('button', { name: 'Save PDF' }).click()
  const bytes = await readFile(await (await file).path())
  // The `\b` keeps `/Type /Pages`, the node that gathers the pages, from being counted as a page.
  const pages = (pdf: Buffer) => pdf.toString('latin1').match(/\/Type \/Page\b/g)
  expect(pages(bytes)).toHaveLength(1)

  // Whoever prints the sheet again needn't pick its title block.
  await user.command('insertFrame')
  await page.getByRole('option', { name: 'A3 landscape', exact: true }).click()
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  await user.command('0,0')
  await user.command('print')
  const again = page.waitForEvent('download')
  await dialog.getByRole('button', { name: 'Save PDF' }).click()
  expect(pages(await readFile(await (await again).path()))).toHaveLength(1)
  expect(user.errors).toEqual([])
})

test('pictures have no more dots on paper than are wanted', async () => {
  const body = new FormData()
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200"><circle cx="99" cy="99" r="90"/></svg>'
  body.set('file', new File([svg], 'seal.svg', { type: 'image/svg+xml' }))
  const stored = (await program.server.ask(fileEndpoints.uploadFile, { body: body as never })).body
  const { id } = await program.server.newDrawing([
    { typeName: 'oleImage', x: 0, y: 50.8, width: 50.8, height: 50.8, angle: 0, href: stored.data },
    // A colleague has printed it in a style of his own.
    { typeName: 'plotSetting', name: '上一次打印', lastUsed: true, plotStyle: 'his' },
  ])
  user = await program.open(id, { width: 1600, height: 900 })
  await user.command('print')
  await choose('output', 'PDF file')
  await choose('fit', 'No')
  await choose('scale', '1:1')
  // At 1:1 the picture keeps its 50.8 mm, which is 50.8 / 25.4 = 2 inches, and 2 × 50 dpi gives
  // the width of 100 dots expected below.
  await choose('quality', '50 dpi')
  const file = user.page.waitForEvent('download')
  await user.page.locator('.dialog-print').getByRole('button', { name: 'Save PDF' }).click()
  // In the pattern below, `[^>]*` stops at the end of a dictionary, so the width belongs to the
  // same object as the image entry.
  const text = (await readFile(await (await file).path())).toString('latin1')
  // Two inches.
  expect(text).toMatch(/\/Subtype \/Image[^>]*\/Width 100\b/)
  expect(user.errors).toEqual([])
})
