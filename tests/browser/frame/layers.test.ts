/*
 * Works the layer table, the layer selector of the ribbon and the dialog for layer standards as a
 * user would, and compares what they show with the layers held by the drawing. Small helpers read
 * layers and groups out of the page or find a row of the table. Each test makes its own drawing,
 * so layers of one never show up in another. Where two windows have the same drawing open, results
 * are mostly read in the one that did not make the change, which proves that it arrived there too.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'
import { onGreen, plan, x0, y0 } from '../plan.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/**
 * Maps the name of each layer to its attributes; without a drawing the result is an empty object.
 */
const layersOf = (page: Page) =>
  page.evaluate(() =>
    Object.fromEntries((self.VelmoraApp?.drawing?.layers ?? []).map(({ name, attrs }) => [name, attrs])),
  )
/**
 * A group holds the ids of its layers. They are turned into names here, so that a test can expect
 * [['Group_1', ['Doors', 'Walls']]] without knowing an id.
 */
const groupsOf = (page: Page) =>
  page.evaluate(() => {
    const drawing = self.VelmoraApp?.drawing
    const nameOf = (id: string) => drawing?.layers.find(({ selId }) => selId === id)?.name
    return drawing?.layerGroups.map(({ attrs }) => [attrs.name, attrs.ids.map(nameOf)])
  })
const table = (page: Page) => page.getByRole('grid', { name: 'Layers' })
/**
 * The name must match exactly: the layer "0" would otherwise be found in any row with a 0
 * somewhere in its text.
 */
const row = (page: Page, name: string) =>
  table(page)
    .getByRole('row')
    .filter({ has: page.getByText(name, { exact: true }) })
const notice = (page: Page) => page.locator('.ant-message, .ant-notification').innerText()

/**
 * The table has to be open already. Waiting for exactly one row with the name makes sure that one
 * layer is there before the next is begun.
 */
async function add({ page }: EditorWindow, name: string): Promise<void> {
  await page.getByRole('button', { name: 'New layer' }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill(name)
  await page.keyboard.press('Enter')
  await expect.poll(() => row(page, name).count()).toBe(1)
}

test('layers are made, renamed, grouped, changed together and deleted in one table; colleagues and undo show in it', async () => {
  const { id } = await program.server.newDrawing(plan)
  const [window, other] = [await program.open(id, { width: 1280 }), await program.open(id, { width: 1280 })]
  const { page } = window
  await window.command('LAY')
  for (const name of ['Walls', 'Doors', 'Notes']) await add(window, name)

  // A name that is taken, in whichever letters, changes nothing.
  await row(page, 'Notes').getByText('Notes').dblclick()
  await page.getByRole('textbox', { name: 'Name' }).fill('walls')
  await page.keyboard.press('Enter')
  await expect.poll(() => notice(page)).toContain('taken')
  // The keys are sorted because the order of the layers is not what is tested here.
  expect(Object.keys(await layersOf(page)).sort()).toEqual(['0', 'Doors', 'Notes', 'Walls'])

  // What is done in one of the chosen rows is done in all.
  await row(page, 'Walls').getByText('Walls').click()
  await row(page, 'Doors')
    .getByText('Doors')
    .click({ modifiers: ['Control'] })
  // The button belongs to the row of Walls alone, but Doors is chosen too and has to turn red with
  // it.
  await page.getByRole('button', { name: 'Walls: Color' }).click()
  await page.locator('.ant-select-item', { hasText: 'Red' }).click()
  // Gives the sorted names of the layers whose attribute is strictly equal to the value. A layer
  // without the attribute is left out, unless undefined is asked for.
  const withAttr = async (from: Page, key: string, value: unknown) =>
    Object.entries(await layersOf(from))
      .flatMap(([name, attrs]) => ((attrs as Record<string, unknown>)[key] === value ? [name] : []))
      .sort()
  await expect.poll(() => withAttr(other.page, 'color', '1')).toEqual(['Doors', 'Walls'])
  // The new group takes in the two layers still chosen and gets its name from the program.
  await page.getByRole('button', { name: 'New group' }).click()
  await expect.poll(() => groupsOf(other.page)).toEqual([['Group_1', ['Doors', 'Walls']]])

  // The current layer is never frozen.
  await row(page, 'Doors').getByText('Doors').click()
  await page.getByRole('button', { name: 'Set current' }).click()
  // All four layers are chosen now, but Doors has just become current, so the freeze may reach
  // only the other three.
  await table(page).getByRole('checkbox', { name: 'Choose all' }).click()
  await page.getByRole('button', { name: 'Walls: Thawed' }).click()
  await expect.poll(() => withAttr(other.page, 'frozen', true)).toEqual(['0', 'Notes', 'Walls'])

  // A colleague's change is in the table at once.
  await other.command('LAY')
  // These buttons are named after the state they show: pressing "Notes: On" switches the layer
  // off, and the name turns to "Notes: Off".
  await other.page.getByRole('button', { name: 'Notes: On' }).click()
  await page.getByRole('button', { name: 'Notes: Off' }).waitFor()

  // Of everything only what nobody needs is deleted, and the layers of a deleted group stay.
  await page.getByRole('button', { name: 'Delete' }).click()
  const question = page.getByRole('dialog').filter({ hasText: 'Undo brings them back' })
  // The table has a Delete button of its own, so this one is looked up inside the question.
  await question.getByRole('button', { name: 'Delete' }).click()
  await expect.poll(() => groupsOf(other.page)).toEqual([])
  // Of four layers and one group, Notes and the group are gone. Walls and Doors were in the group
  // and remain.
  expect(Object.keys(await layersOf(other.page)).sort()).toEqual(['0', 'Doors', 'Walls'])
  await page.keyboard.press('Escape')
  // The table must be gone before the undo is pressed, so that the keys go to the drawing.
  await table(page).waitFor({ state: 'detached' })
  await page.keyboard.press('Control+z')
  // One undo brings back both the layer and the group, and Notes returns switched off, as it was
  // when it was deleted.
  await other.page.getByRole('button', { name: 'Notes: Off' }).waitFor()
  expect(await groupsOf(other.page)).toEqual([['Group_1', ['Doors', 'Walls']]])
  expect([...window.errors, ...other.errors]).toEqual([])
}, 120_000)

test('the selector shows the layer of the selection and moves it to another, or says why not', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id, { width: 1280 })
  const { page } = window
  await window.command('LAY')
  await add(window, 'Walls')
  await page.keyboard.press('Escape')
  await table(page).waitFor({ state: 'detached' })
  // The label is matched exactly, because other labels of the ribbon may contain the word as well.
  const selector = page
    .getByRole('toolbar', { name: 'Ribbon' })
    .locator('.ant-select', { has: page.getByLabel('Layer', { exact: true }) })
  const choose = async (name: string) => {
    await selector.click()
    await page.locator('.ant-select-item').getByText(name, { exact: true }).click()
  }
  // One name for each entity in the order of the drawing, in which the green one is second.
  const layers = () => page.evaluate(() => self.VelmoraApp?.drawing?.entities().map(({ layer }) => layer?.name))

  await window.click(onGreen)
  await choose('Walls')
  await expect.poll(layers).toEqual(['0', 'Walls', '0'])
  await expect.poll(() => selector.innerText()).toBe('Walls')
  // A further click adds to the selection. It now holds one entity on Walls and one on 0, so there
  // is no single layer to show.
  await window.click({ x: x0 + 500, y: y0 + 500 })
  await expect.poll(() => selector.innerText()).toBe('*Varies*')
  await page.keyboard.press('Control+z')
  await expect.poll(layers).toEqual(['0', '0', '0'])
  // The undo leaves the selection as it was; both entities are on 0 again, and the selector has
  // one name to show.
  await expect.poll(() => selector.innerText()).toBe('0')

  // A locked layer keeps what lies on it, and the selector shows what is.
  await selector.getByRole('button', { name: '0: Unlocked' }).click()
  // The click before has locked layer 0, on which both selected entities lie, so this move has to
  // be refused.
  await choose('Walls')
  await expect.poll(() => notice(page)).toContain('Nothing was moved')
  expect(await layers()).toEqual(['0', '0', '0'])
  expect(await selector.innerText()).toBe('0')

  // With nothing selected it is the layer on which one draws.
  await page.keyboard.press('Escape')
  await choose('Walls')
  await expect.poll(() => page.evaluate(() => self.VelmoraApp?.drawing?.currentLayer?.name)).toBe('Walls')
  expect(window.errors).toEqual([])
})

test('a copy of a standard is edited and followed by the drawing; what is refused stays to be tried again', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id, { width: 1280 })
  const { page } = window
  await window.command('LAY')
  // The layer is named like an entry of the standard, so that a change to that entry can be seen
  // in the drawing.
  await add(window, 'THIN')
  await page.keyboard.press('Escape')
  await table(page).waitFor({ state: 'detached' })

  await window.command('LS')
  const dialog = page.getByRole('dialog', { name: 'Layer standards' })
  // Those of the system are nobody's to change.
  await dialog.getByRole('button', { name: 'THIN: Name' }).click()
  // A click on the name opened no field to write in.
  expect(await dialog.getByRole('textbox').count()).toBe(0)
  await dialog.getByRole('button', { name: 'Copy' }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill('Ours')
  await page.keyboard.press('Enter')
  await dialog.getByRole('button', { name: 'Ours' }).waitFor()
  await dialog.getByRole('button', { name: 'Set current' }).click()
  await dialog.getByRole('button', { name: 'Current - Ours' }).waitFor()

  await dialog.getByRole('button', { name: 'THIN: Color' }).click()
  await page.locator('.ant-select-item').getByText('Blue', { exact: true }).click()
  // The answer is made up in the browser, so the server never hears of this attempt. The colour
  // chosen before must stay in the dialog.
  await page.route('**/layer-standard/*', (route) => route.fulfill({ status: 403, json: { code: 'NOT_YOURS' } }))
  await dialog.getByRole('button', { name: 'Apply' }).click()
  await expect.poll(() => notice(page)).not.toBe('')
  await page.unroute('**/layer-standard/*')
  // The second refusal is of another kind: the made-up answer is gone, but now there is no
  // network.
  await page.context().setOffline(true)
  await dialog.getByRole('button', { name: 'Apply' }).click()
  await expect.poll(() => notice(page)).toContain('offline')
  await page.context().setOffline(false)
  await dialog.getByRole('button', { name: 'OK' }).click()
  // The colour was chosen once, before both refusals. That OK alone brings it to the layer shows
  // that the dialog had kept it.
  await expect.poll(async () => (await layersOf(page)).THIN.color).toBe('5')
  const standard = () => page.evaluate(() => self.VelmoraApp?.drawing?.attrs.standardLayer?.id)
  // A window opened only now must find the same standard, so the choice belongs to the drawing and
  // not to the window.
  const other = await program.open(id)
  expect(await other.page.evaluate(() => self.VelmoraApp?.drawing?.attrs.standardLayer?.id)).toBe(await standard())
})
