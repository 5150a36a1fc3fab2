/*
 * Tests the style dialogs, first through the whole life of a style for four commands, then with
 * two people who edit the same dimension style at once. The dialogs are worked by their labels,
 * while the results are read from the drawing's data in the page. What is stored is compared after
 * OK has closed the dialog or is polled for.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

// A row holds the command, the type name of its styles, a field, a value to type and, where the
// field is not on the first tab, the tab to open.
test.each([
  ['D', 'dimensionStyle', 'Overall scale', '50', 'Fit'],
  ['MLS', 'mLeaderStyle', 'Overall scale', '50'],
  ['DTS', 'datumIdentifierStyle', 'Letter height (0: usual)', '5'],
  ['RSM', 'msrStyle', 'Scale', '2'],
])('with %s a style is made, changed, made current and deleted; OK alone changes nothing', async (...row) => {
  const [command, typeName, field, value, tab] = row
  const { id } = await program.server.newDrawing([])
  const editor = await program.open(id, { width: 1280, height: 720 })
  const { page } = editor
  // Styles that are deleted or destroyed are left out, so a deleted name vanishes from this text.
  // As one string it can be compared whole or searched.
  const stored = () =>
    page.evaluate((type) => {
      const objects = [...(window.VelmoraApp?.drawing?.dataStore.objects() ?? [])]
      const styles = objects.filter((one) => one.typeName === type && one.status === 'normal' && !one.isDestroyed())
      return JSON.stringify(styles.map(({ attrs }) => attrs))
    }, typeName)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const chosen = (name: string) => page.locator('.style-list li button', { hasText: name })
  // The picture is the sign that the dialog is ready, so nothing is clicked before it has loaded.
  const open = async () => {
    await editor.command(command)
    await page.waitForSelector('.style-picture img')
  }
  const close = async () => {
    await button('OK').click()
    await page.waitForSelector('.style-manager', { state: 'detached' })
  }

  await open()
  const before = await stored()
  await close()
  expect(await stored()).toBe(before)

  await open()
  await button('New style').click()
  await page.getByLabel('Name', { exact: true }).fill('Other')
  await page.keyboard.press('Enter')
  await chosen('Other').click()
  if (tab) await page.getByRole('tab', { name: tab, exact: true }).click()
  await page.getByLabel(field, { exact: true }).fill(value)
  await page.keyboard.press('Tab')
  await close()
  // The colon ties the value to a key and shows that it is kept as a number: text would have a
  // quotation mark in between.
  expect(await stored()).toContain(`:${value}`)

  await open()
  await chosen('Other').click()
  // The button is disabled when the chosen style is already current, and a click would then wait
  // in vain.
  if (await button('Set current').isEnabled()) await button('Set current').click()
  await chosen('Other').locator('.icon').waitFor()
  expect(await button('Delete').isEnabled()).toBe(false)
  // The current style cannot be deleted, so the standard one has to become current before the new
  // one can go.
  await chosen('tandard').or(chosen('STANDARD')).click()
  await button('Set current').click()
  await chosen('Other').click()
  await button('Delete').click()
  // The style dialog has a Delete button too, so the search is limited to the question.
  const question = page.locator('.ant-modal', { hasText: 'Delete the style' })
  await question.getByRole('button', { name: 'Delete', exact: true }).click()
  await chosen('Other').waitFor({ state: 'detached' })
  await close()
  expect(await stored()).not.toContain('Other')
  expect(editor.errors).toEqual([])
})

test('two people change one style, and both changes stay', async () => {
  const { id } = await program.server.newDrawing([])
  const [mine, theirs] = [await program.open(id), await program.open(id)]
  const edit = async ({ page }: typeof mine, tab: string, field: string, value: string) => {
    await page.getByRole('tab', { name: tab, exact: true }).click()
    await page.getByLabel(field, { exact: true }).fill(value)
    await page.keyboard.press('Tab')
  }
  const save = ({ page }: typeof mine) => page.getByRole('button', { name: 'OK', exact: true }).click()
  const values = () =>
    mine.page.evaluate(() => {
      const { text, fit } = window.VelmoraApp?.drawing?.dimensionStyles[0].attrs.allDim ?? {}
      return [text?.height, fit?.dimScale]
    })
  // Both dialogs are open before either is saved, so each starts from the same old style.
  for (const editor of [mine, theirs]) {
    await editor.command('D')
    await editor.page.waitForSelector('.style-picture img')
  }
  await edit(mine, 'Text', 'Height', '7')
  await edit(theirs, 'Fit', 'Overall scale', '50')
  await save(theirs)
  // Only what was changed is stored.
  await expect.poll(values).toEqual([undefined, 50])
  // This dialog was opened before the scale became 50. Writing the whole style back would undo
  // that, so both values standing proves that only the height was sent.
  await save(mine)
  await expect.poll(values).toEqual([7, 50])
})
