/*
 * Checks which keys a dialog takes and that none of them reaches the drawing behind it. The tests
 * compare snapshots from `state`, which holds the number of lines, the selection, the running
 * command, the typed text and the open dialogs. They share one window and run in order: the first
 * leaves a typed letter that the second removes.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const line = { typeName: 'line' as const, x1: 0, y1: 0, x2: 100, y2: 50 }
  const { id } = await program.server.newDrawing([line, { ...line, y1: 50 }])
  user = await program.open(id)
})
afterAll(() => program?.close())

const state = () =>
  user.page.evaluate(() => {
    const { editor, dialogs } = window.VelmoraApp ?? {}
    return {
      lines: editor?.drawing.entities().length,
      selected: editor?.drawing.selectSet.getSelectNum(),
      running: editor?.activeCmdSpec?.cmd,
      typed: editor?.inputViewController.acquireString(),
      open: (dialogs as { open?: { key: string }[] }).open?.map(({ key }) => key),
    }
  })

test('after a click beside a dialog no key does anything behind it, and Esc still closes it', async () => {
  const { page } = user
  await page.keyboard.press('Control+a')
  // Deleting and undoing leaves a step that Control+y could repeat, so a key that slipped through
  // would show in the number of lines.
  await page.keyboard.press('Delete')
  await expect.poll(state).toMatchObject({ lines: 0 })
  await page.keyboard.press('Control+z')
  await expect.poll(state).toMatchObject({ lines: 2 })
  await page.keyboard.press('Control+a')
  await page.evaluate(() => window.VelmoraApp?.dialogs.showDialog('confirm-dialog', { message: 'Sure?' }))
  await page.waitForSelector('.ant-modal')
  const before = await state()
  // Something must be selected and the dialog open, or the keys below would have nothing to spoil.
  expect(before).toMatchObject({ selected: 2, open: ['confirm-dialog'] })
  await page.mouse.click(30, 300)
  for (const key of ['l', 'Delete', 'Control+y', 'Control+z', 'F8', '5']) await page.keyboard.press(key)
  // Also when the page behind has taken the keyboard.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  for (const key of ['Enter', 'Delete', 'Control+z']) await page.keyboard.press(key)
  // The whole snapshot is compared, so the dialog must be open still: Enter from outside it must
  // not answer it either.
  expect(await state()).toEqual(before)
  await page.mouse.click(30, 300)
  await page.keyboard.press('Escape')
  // Escape closes the dialog alone; the two lines stay selected.
  await expect.poll(state).toEqual({ ...before, open: [] })
  // A click between its fields leaves Enter what it was.
  await page.evaluate(() => window.VelmoraApp?.dialogs.showDialog('confirm-dialog', { message: 'Sure?' }))
  await page.getByText('Sure?').click()
  await page.keyboard.press('Enter')
  await expect.poll(state).toMatchObject({ open: [] })
  // With the dialog gone, keys reach the editor again.
  await page.keyboard.press('l')
  await expect.poll(state).toMatchObject({ typed: 'l' })
})

test('in a dialog Enter takes a number and leads to the main button; Esc gives one up, and then closes it', async () => {
  const { page } = user
  // Removes the letter left by the test before, which would otherwise become part of the command.
  await page.keyboard.press('Backspace')
  await user.command('dyss')
  const power = page.getByLabel('Power', { exact: true })
  const known = await power.inputValue()
  // Replaces the number without confirming it, so that Escape or Enter can decide about it.
  const write = async (keys: string) => {
    await power.click()
    await page.keyboard.press('Control+a')
    for (const key of keys) await page.keyboard.press(key)
  }
  await write('73')
  await page.keyboard.press('Escape')
  expect(await power.inputValue()).toBe(known)
  await write('73')
  // Held down, Enter is still one answer.
  for (let i = 0; i < 3; i++) await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  expect(await power.inputValue()).toBe('73')
  expect(await page.getByText('There is no load yet').count()).toBe(0)
  await page.keyboard.press('Enter')
  await page.getByText('There is no load yet').waitFor()
  // Also from a list that was used.
  const list = page.getByRole('combobox', { name: 'Conductor' })
  await list.click()
  await page.keyboard.press('Enter')
  // Enter has closed the list, so the Escape below is meant for the dialog.
  await expect.poll(() => list.getAttribute('aria-expanded')).toBe('false')
  await page.keyboard.press('Escape')
  await expect.poll(state).toMatchObject({ open: [], running: undefined })
})

test('a cell opens its list at once; Enter keeps what is chosen, and the next Esc closes the dialog', async () => {
  const { page } = user
  // `void` drops what the command returns; if that is a promise lasting as long as the dialog, the
  // test would wait for it here.
  await page.evaluate(() => void window.VelmoraApp?.editor?.triggerCmd('pipelineSetting'))
  const cell = page.getByRole('button', { name: 'Cold water: Pipes indoors' })
  await cell.click()
  await page.getByRole('option', { name: 'PP-R' }).waitFor({ state: 'attached' })
  await page.keyboard.press('Enter')
  // The button is back once the list has gone, and then Escape closes the dialog and ends the
  // command.
  await cell.waitFor()
  await page.keyboard.press('Escape')
  await expect.poll(state).toMatchObject({ open: [], running: undefined })
})
