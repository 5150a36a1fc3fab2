/*
 * Checks two dialogs that set numbers, one for units and one for new tables. Both work together
 * with the canvas: the first steps aside while two points are picked, the second closes and leaves
 * the table to be placed with a click. Results are polled from the drawing's data in the page.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'
import { plan, x0, y0 } from '../plan.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

test('units are chosen in a dialog, which gives way while a direction is picked', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id)
  const { page } = window
  const units = () =>
    page.evaluate(() => {
      const { angleUnits, angleBase } = self.VelmoraApp?.drawing?.systemVariable ?? {}
      return [angleUnits, angleBase]
    })
  const dialog = page.getByRole('dialog', { name: 'Units' })
  await window.command('UNI')
  await dialog.getByLabel('Angles', { exact: true }).click()
  await page.locator('.ant-select-item').getByText('Radians', { exact: true }).click()
  // The dialog goes away for the picking and comes back after the second point, so the click on OK
  // waits for its return.
  await dialog.getByRole('button', { name: 'Pick' }).click()
  await dialog.waitFor({ state: 'detached' })
  // Downwards.
  await window.click({ x: x0 + 300, y: y0 + 300 })
  // The second point is 100 below the first. Angles run anticlockwise from the right, so straight
  // down is 270.
  await window.click({ x: x0 + 300, y: y0 + 200 })
  await dialog.getByRole('button', { name: 'OK' }).click()
  await expect.poll(units).toEqual([3, 270])
  // Both settings were made with one OK, and one undo takes both back.
  await page.keyboard.press('Control+z')
  await expect.poll(units).toEqual([0, 0])
  expect(window.errors).toEqual([])
}, 120_000)

test('a table has the size that was asked for, and no more cells than it can have', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id)
  const { page } = window
  await window.command('TB')
  const dialog = page.getByRole('dialog', { name: 'Table' })
  await dialog.getByLabel('Columns').fill('4')
  await dialog.getByLabel('Rows').fill('20000')
  // Clicking another field leaves Rows, and its value is then limited. With 4 columns 20000 rows
  // become 2500, which makes 10000 cells.
  await dialog.getByLabel('Column width').click()
  await expect.poll(() => dialog.getByLabel('Rows').inputValue()).toBe('2500')
  // An emptied field has its smallest or usual value.
  for (const [label, value] of [
    ['Rows', '1'],
    ['Column width', '30'],
  ]) {
    // The 50 is entered first, so that the value seen after emptying cannot be one that was there
    // all along.
    await dialog.getByLabel(label).fill('50')
    await page.keyboard.press('Enter')
    await dialog.getByLabel(label).fill('')
    await page.keyboard.press('Enter')
    await expect.poll(() => dialog.getByLabel(label).inputValue()).toBe(value)
  }
  await dialog.getByLabel('Rows').fill('3')
  await dialog.getByRole('button', { name: 'OK' }).click()
  await dialog.waitFor({ state: 'detached' })
  await window.click({ x: x0 + 300, y: y0 + 300 })
  // Rows and columns may be lists or plain numbers, and both give a count. Without a table the
  // result is undefined, and polling goes on.
  const size = () =>
    page.evaluate(() => {
      const table = self.VelmoraApp?.drawing?.entities().find(({ typeName }) => typeName === 'table')
      return table && [table.attrs.rows?.length ?? table.attrs.rows, table.attrs.cols?.length ?? table.attrs.cols]
    })
  await expect.poll(size).toEqual([3, 4])
  expect(window.errors).toEqual([])
})
