/*
 * Drives the page by mouse and keyboard to see who gets a key or a click: the drawing, a field, an
 * open list or a menu. One program serves all the tests; two of them open one common drawing and
 * finish no command in it, while the others make a drawing of their own because they change it.
 * After the input they read the drawing or the running command through self.VelmoraApp. The page
 * answers with some delay, so what follows a key is mostly polled rather than read once.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'
import { beside, onGreen, onRed, plan } from '../plan.ts'

let program: Program
let drawingId: string

beforeAll(async () => {
  program = await startProgram()
  drawingId = (await program.server.newDrawing(plan)).id
})
// If the start failed, nothing was assigned, and the question mark keeps this from adding a second
// error.
afterAll(() => program?.close())

test('keys typed in a field never reach the drawing, except Escape', async () => {
  const window = await program.open((await program.server.newDrawing(plan)).id)
  const { keyboard } = window.page
  // The pair is the number of entities, then the number of selected ones, so [3, 1] means that
  // nothing was erased and one is chosen.
  const counts = () =>
    window.page.evaluate(() => {
      const drawing = self.VelmoraApp?.drawing
      return [drawing?.entities().length, drawing?.selectSet.getSelectNum()]
    })
  await window.click(onRed)
  expect(await counts()).toEqual([3, 1])
  // The focus is given by script, since a click could change the selection that the keys must
  // leave alone.
  await window.page.evaluate(() => {
    const field = document.createElement('input')
    document.body.append(field)
    field.focus()
  })
  // The two keys that write come last: Delete, Backspace and Control+z find the field empty, and
  // "l " is what must be left in it.
  for (const key of ['Delete', 'Backspace', 'Enter', 'Control+v', 'Control+z', 'l', 'Space']) await keyboard.press(key)
  expect(await counts()).toEqual([3, 1])
  expect(await window.page.evaluate(() => document.querySelector<HTMLInputElement>('body > input')?.value)).toBe('l ')
  // The focus is still in the field, yet the selection goes from 1 to 0.
  await keyboard.press('Escape')
  expect(await counts()).toEqual([3, 0])

  // A click into the drawing gives it the keyboard.
  await window.click(onGreen)
  // The click before took the focus from the field and selected the green entity, so Delete now
  // erases it.
  await keyboard.press('Delete')
  await expect.poll(counts).toEqual([2, 0])
  await window.page.context().close()
})

test('Tab and Enter, pressed by habit, open a menu at most, and never leave the drawing', async () => {
  const { page } = await program.open(drawingId)
  for (const key of ['Tab', 'Enter']) await page.keyboard.press(key)
  await page.getByRole('menuitem', { name: 'Save a version' }).waitFor()
  await page.context().close()
})

test('however a list of the frame is closed, the next key belongs to the drawing', async () => {
  const window = await program.open(drawingId)
  const { page } = window
  await window.tool('View', 'Compass')
  const list = page.getByRole('combobox', { name: 'Coordinate system' })
  // Undefined while no command runs, which is how the end of one is recognised below.
  const command = () => page.evaluate(() => self.VelmoraApp?.editor?.activeCmdSpec?.cmd)
  // On a slow page the command begins before the list has closed.
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 8 })
  const ways = [
    () => page.keyboard.press('Escape'),
    () => page.keyboard.press('Enter'),
    () => page.keyboard.press('Tab'),
    () => list.click(),
    // The command itself.
    () => undefined,
  ]
  for (const close of ways) {
    await list.click()
    // It is enough that the option exists; by default the wait would ask for a visible one.
    await page.getByRole('option').first().waitFor({ state: 'attached' })
    await close()
    await page.keyboard.type('l')
    await page.keyboard.press('Enter')
    await expect.poll(command).toBe('drawLine')
    await page.keyboard.press('Escape')
    // Without this wait the command of one round could still be running and pass for that of the
    // next.
    await expect.poll(command).toBeUndefined()
  }
  await devTools.detach()
  await page.context().close()
})

test('a key that leaves a name, a menu, the colours or the size of a text does nothing else', async () => {
  const window = await program.open((await program.server.newDrawing(plan)).id)
  const { page } = window
  const { keyboard } = page
  const command = () => page.evaluate(() => self.VelmoraApp?.editor?.activeCmdSpec?.cmd)
  const sheets = page.getByRole('tablist', { name: 'Model and layouts' }).getByRole('tab')

  await page.getByRole('button', { name: 'New layout' }).click()
  await sheets.nth(1).dblclick()
  await keyboard.type('Plan')
  for (const key of ['Tab', 'Enter']) await keyboard.press(key)
  await expect.poll(() => sheets.allTextContents()).toEqual(['Model', 'Plan'])

  await sheets.first().click()
  await sheets.nth(1).click({ button: 'right' })
  // "Delete" is marked; whoever types a command doesn't mean it.
  for (const key of ['ArrowDown', 'ArrowDown', 'l', 'Enter']) await keyboard.press(key)
  // The letter must have closed the menu and begun the command, with Enter confirming it instead
  // of the marked item.
  await expect.poll(command).toBe('drawLine')
  await keyboard.press('Escape')

  await window.command('h')
  await page.locator('.ant-color-picker-trigger').first().click()
  await page.locator('.ant-color-picker-hex-input').waitFor()
  await keyboard.press('Escape')
  // The first Escape may close only the colour picker. Once that is gone, the hatch command must
  // still run, and the second Escape ends it.
  await page.locator('.ant-color-picker-hex-input').waitFor({ state: 'hidden' })
  expect(await command()).toBe('insertHatch')
  await keyboard.press('Escape')

  await window.command('t')
  await window.click(beside)
  await keyboard.type('a')
  await page.getByRole('textbox', { name: 'Text height' }).fill('30')
  await keyboard.press('Enter')
  // The letter that follows must not be typed before the focus is back in the text, or it would
  // land in the height.
  await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe('Text')
  await keyboard.type('b')
  // A name is matched by a part of it, so "Text" finds "Text height" as well; the first match is
  // taken.
  await expect.poll(() => page.getByRole('textbox', { name: 'Text' }).first().inputValue()).toBe('ab')
  await page.context().close()
})

test('a right click offers what can be done with an entity, and beside all of them what was done last', async () => {
  const window = await program.open((await program.server.newDrawing(plan)).id)
  const { page } = window
  const menu = page.getByRole('menu')
  await window.click(onRed, 'right')
  await menu.getByRole('menuitem', { name: 'Erase' }).click()
  await expect.poll(() => page.evaluate(() => self.VelmoraApp?.drawing?.entities().length)).toBe(2)
  await window.click(beside, 'right')
  await expect
    .poll(() => menu.getByRole('group', { name: 'Recent' }).getByRole('menuitem').allTextContents())
    .toEqual(['Erase'])
  // The click that closes the menu picks nothing.
  await window.click(onGreen)
  expect(await menu.count()).toBe(0)
  // The click lay on an entity, so a selection of 0 shows that closing the menu used it up.
  expect(await page.evaluate(() => self.VelmoraApp?.drawing?.selectSet.getSelectNum())).toBe(0)
  // So do Escape, and whatever begins a command.
  for (const key of ['Escape', 'l']) {
    await window.click(beside, 'right')
    // Without this wait a count of 0 could be read before the menu had opened at all.
    await menu.waitFor()
    await page.keyboard.press(key)
    await expect.poll(() => menu.count()).toBe(0)
  }
  // The letter that closed the menu must not be lost. It may stand in the command line or in the
  // box at the pointer, so the values of both are joined.
  expect(
    await page
      .locator('#commandLineInput, .dynamicInputBox .edgesText')
      .evaluateAll((all) => all.map((e) => (e as HTMLInputElement).value).join('')),
  ).toMatch(/^l/i)
  expect(window.errors).toEqual([])
  await page.context().close()
})
