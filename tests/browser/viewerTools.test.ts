/*
 * Works through the tree of parts of one model in the viewer and counts the visible meshes after
 * each step. The steps form one chain of undo and redo, so each expected count depends on those
 * before it. A part is then opened in a window of its own, and the parts list is downloaded and
 * read back as a workbook.
 */
import { readFile } from 'node:fs/promises'
import ExcelJS from 'exceljs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from './helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

/**
 * A folder for screenshots; if it isn't set, `shot` does nothing and the test runs without
 * pictures.
 */
const shots = process.env.SHOTS

test('the tree of parts hides, isolates and enlarges; Ctrl+Z takes it back; the parts list is saved', async () => {
  const viewer = await program.openModel('Fitting', { width: 1300, height: 850 })
  const { page } = viewer
  const shot = async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`)
  // Counts the meshes whose flag is set, whether or not they lie within the view.
  const visible = () =>
    page.evaluate(() => {
      const { sceneView } = window.VelmoraViewer!
      return [...sceneView.meshDataMap.values()].filter(({ visible }) => visible).length
    })
  const open = async (entry: string) => {
    await page.getByRole('button', { name: 'Parts', exact: true }).click()
    await page.getByRole('menuitem', { name: entry }).click()
  }

  await open('Show tree')
  const tree = page.getByRole('region', { name: 'Parts', exact: true })
  const row = (name: string) => tree.locator('.ant-tree-treenode').filter({ hasText: name })
  await row('Bracket').hover()
  await shot('tree')
  await row('Bracket').locator('.ant-tree-checkbox').click()
  // One of six meshes is hidden by clearing its box.
  expect(await visible()).toBe(5)
  const choose = async (name: string, entry: string) => {
    await row(name).click({ button: 'right' })
    await page.getByRole('menuitem', { name: entry }).click()
  }
  await choose('Bolts', 'Show only this')
  expect(await visible()).toBe(2)
  await choose('Bolts', 'Enlarge')
  await row('Bolts').locator('.structure-node > span').click()
  await shot('bolts')
  await page.keyboard.press('Control+z')
  // One step back leads from 2 to 5, so enlarging and clicking the row in between left no undo
  // steps of their own.
  expect(await visible()).toBe(5)
  await page.keyboard.press('Control+z')
  expect(await visible()).toBe(6)
  await page.keyboard.press('Control+y')
  expect(await visible()).toBe(5)
  // Shows all six again before the next steps.
  await page.keyboard.press('Control+z')
  await choose('Plate', 'Translucent or opaque')
  await choose('Plate', 'Enlarge')
  await shot('translucent')

  // The wait for the window and the click that opens it run together, so the event can't slip by.
  const [part] = await Promise.all([page.waitForEvent('popup'), choose('Ball', 'Open in a new window')])
  // Waits until the part is fully loaded and the scene no longer reports rendering, so that the
  // count and the picture are final.
  await part.waitForFunction(() => window.VelmoraViewer?.fullLoad && !window.VelmoraViewer.sceneView.isRender)
  expect(await part.evaluate(() => window.VelmoraViewer!.sceneView.meshDataMap.size)).toBe(1)
  if (shots) await part.screenshot({ path: `${shots}/part.png` })
  await part.close()

  await open('Parts list')
  await page.getByText('Summary').click()
  await shot('bom')
  const [download] = await Promise.all([page.waitForEvent('download'), page.getByText('Save as spreadsheet').click()])
  expect(download.suggestedFilename()).toMatch(/^Fitting.*_BOM表\.xlsx$/)
  const workbook = new ExcelJS.Workbook()
  await workbook.xlsx.load((await readFile(await download.path())).buffer as ArrayBuffer)
  // ExcelJS counts columns from 1, so the first place of `values` stays empty. The 2 agrees with
  // the two meshes left by showing just the bolts.
  expect(workbook.worksheets[0].getRow(6).values).toEqual([undefined, 5, 'Bolt', 2])
  expect(viewer.errors).toEqual([])
  await page.close()
})
