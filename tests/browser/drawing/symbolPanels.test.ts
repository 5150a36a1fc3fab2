/*
 * Works through the panels that accompany commands for tolerance frames, datum signs, hatch
 * patterns, symbols and stamps. A step usually fills a panel, picks points on the canvas and then
 * reads the entity's attributes or waits for the panel to change. The tests share one window and
 * one drawing, so what one leaves behind, such as the tolerance frame, is still there for the
 * next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

/** The panels beside commands for frames, signs and patterns. */

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  // The tolerance frame is pointed at the line at x 300. The circle of radius 100 round the origin
  // serves the datum sign and the hatch pattern.
  const { id } = await program.server.newDrawing([
    { typeName: 'circle', cx: 0, cy: 0, radius: 100 },
    { typeName: 'line', x1: 300, y1: -200, x2: 300, y2: 200 },
  ])
  user = await program.open(id, { width: 1280, height: 720 })
})
afterAll(() => program?.close())

/**
 * Gives the first entity of the type, or undefined when there is none, which is what the checks
 * after an undo wait for.
 */
const attrsOf = (typeName: string) =>
  user.page.evaluate(
    (type) => window.VelmoraApp?.drawing?.entities().find((one) => one.typeName === type)?.attrs as any,
    typeName,
  )

test('a tolerance frame gets a row for each tolerance', async () => {
  const { page } = user
  await user.command('tol')
  const panel = page.locator('.floating-panel')
  await panel.getByLabel('Datum 1.1', { exact: true }).fill('A')
  await page.keyboard.press('Enter')
  await panel.getByLabel('Characteristic 2').click()
  await page.locator('.ant-select-dropdown:visible').getByText('Flatness').click()
  await panel.getByLabel('Tolerance 2', { exact: true }).fill('0.02')
  await page.keyboard.press('Enter')
  await user.click({ x: 300, y: 0 })
  await user.click({ x: 400, y: 50 })
  await page.keyboard.press('Enter')
  await panel.waitFor({ state: 'detached' })
  const frame = await attrsOf('GB fcf')
  // A line of text for each row, with %%v between its fields. The first row keeps the
  // characteristic and the 0.05 that the panel offered and gains the datum A; the second holds
  // just what was chosen and typed.
  expect(frame.customedProps.fcf.text).toBe('{\\Fgdt;j}%%v0.05%%vA\n{\\Fgdt;c}%%v0.02')

  // Elsewhere a pointer on a circle finds its centre.
  await user.command('datum')
  await panel.waitFor()
  // The lowest point of the circle, and then a place for the sign 50 further down.
  await user.click({ x: 0, y: -100 })
  await user.click({ x: 0, y: -150 })
  await expect.poll(() => attrsOf('datumIdentifier')).toMatchObject({ customedProps: { refEnt: { dir: false } } })
  await page.keyboard.press('Control+z')
  await expect.poll(() => attrsOf('datumIdentifier')).toBeUndefined()
  expect(user.errors).toEqual([])
})

test('an own hatch pattern is chosen, and goes only when no hatch needs it', async () => {
  const { page } = user
  // The pattern is drawn from the circle, picked at its right edge. The last of the typed answers
  // is the name under which the panel lists it.
  await user.command('hp')
  await user.click({ x: 100, y: 0 })
  await page.keyboard.press('Enter')
  await user.click({ x: -100, y: -100 })
  for (const typed of ['250', '250', 'Rings']) await user.command(typed)
  await user.command('h')
  const panel = page.locator('.floating-panel')
  const remove = panel.getByRole('button', { name: 'Delete the pattern' })
  await panel.getByText('Own', { exact: true }).click()
  await panel.getByRole('option', { name: 'Rings' }).click()
  await user.click({ x: 0, y: 0 })
  await expect.poll(async () => (await attrsOf('hatch'))?.patternName).toBe('Rings')
  // The hatch just made still uses the pattern, so it is kept and a message says why.
  await remove.click()
  await page.getByText('A hatch uses this pattern').waitFor()
  await page.keyboard.press('Escape')
  // Enter is meant for the command. It is pressed only when the message is gone, which could
  // otherwise take the key.
  await page.getByText('A hatch uses this pattern').waitFor({ state: 'detached' })
  await page.keyboard.press('Enter')
  await panel.waitFor({ state: 'detached' })
  // With the hatch undone nothing needs the pattern any more, and the same button now removes it.
  // The button goes too, as no pattern is left.
  await page.keyboard.press('Control+z')
  await expect.poll(() => attrsOf('hatch')).toBeUndefined()
  await user.command('h')
  await remove.click()
  await remove.waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  expect(await page.evaluate(() => window.VelmoraApp?.drawing?.getHatchPatternMap().size)).toBe(0)
  expect(user.errors).toEqual([])
})

test('folders are made for one’s own symbols, and for stamps', async () => {
  const { page } = user
  // Waits until the dialog is gone, so that the next click does not land on it.
  const name = async (typed: string, title = 'New folder') => {
    const dialog = page.getByRole('dialog', { name: title })
    await dialog.getByLabel('Name').fill(typed)
    await page.keyboard.press('Enter')
    await dialog.waitFor({ state: 'detached' })
  }
  await user.command('i')
  const panel = page.locator('.floating-panel')
  await panel.getByText('Library', { exact: true }).click()
  // A new folder becomes the chosen one. Its name has to show in the selection before the next
  // folder is made.
  for (const typed of ['Desks', 'Round ones']) {
    await panel.getByRole('button', { name: 'New folder' }).click()
    await name(typed)
    await panel.locator('.ant-select-content, .ant-select-selection-item').getByText(typed).waitFor()
  }
  await panel.getByRole('tabpanel', { name: 'Library' }).getByText('Nothing here').waitFor()
  // Pictures are taken only when SHOTS names a folder for them.
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/library.png`)
  await page.keyboard.press('Escape')
  await user.command('stp')
  const dialog = page.getByRole('dialog', { name: 'Stamp', exact: true })
  await dialog.getByRole('button', { name: 'New folder' }).click()
  await name('Offices')
  await dialog.getByRole('option', { name: 'Offices' }).click()
  // The wait begins before the click and is awaited after it, since the event could otherwise pass
  // unheard.
  const chooser = page.waitForEvent('filechooser')
  await dialog.getByRole('button', { name: 'Add a stamp' }).click()
  const buffer = Buffer.from(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><circle r="4" cx="4" cy="4"/></svg>',
  )
  await (await chooser).setFiles({ name: 'Seal.svg', mimeType: 'image/svg+xml', buffer })
  // The file is followed by a question for its name, in a dialog titled like the button.
  await name('Seal', 'Add a stamp')
  await dialog.getByRole('option', { name: 'Seal' }).waitFor()
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/stamps.png`)
  // The stamp lies in the folder Offices, so the top level shows the folder alone. Waiting for the
  // folder first matters, because count does not wait and would also give 0 for a list not yet
  // drawn.
  await dialog.getByRole('button', { name: 'All stamps' }).click()
  await dialog.getByRole('option', { name: 'Offices' }).waitFor()
  expect(await dialog.getByRole('option', { name: 'Seal' }).count()).toBe(0)
  await page.keyboard.press('Escape')
  expect(user.errors).toEqual([])
})
