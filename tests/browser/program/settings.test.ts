/*
 * Runs the editor in real browser windows against one program, started once for both tests. The
 * first test enters settings by hand in one window, waits until they are stored, then opens the
 * same drawing in a second window and reads the values from the page's own objects. The second
 * puts a language into local storage before the page loads and checks the texts shown.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'
import { plan } from '../plan.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
// If the start fails, `program` is still unset, and `?.` keeps a second error from covering the
// first.
afterAll(() => program?.close())

test('settings and short names are there in another browser of the same account', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id, { width: 1280, height: 720 })
  const { page } = window
  await window.command('SET')
  await page.getByRole('tab', { name: 'Snapping' }).click()
  const spacing = page.getByLabel('Grid spacing', { exact: true })
  // Both ends of the range are tried: 0 is not more than 0, and 2000000000 exceeds 1000000000.
  // After each refusal the same field takes the next value, and 25 stays.
  await spacing.fill('0')
  await spacing.press('Enter')
  await expect.poll(() => page.getByRole('alert').innerText()).toBe('More than 0')
  await spacing.fill('2000000000')
  await spacing.press('Enter')
  await expect.poll(() => page.getByRole('alert').innerText()).toBe('At most 1000000000')
  await spacing.fill('25')
  await spacing.press('Enter')
  await page.getByPlaceholder('New angle').fill('12')
  await page.keyboard.press('Enter')
  await expect.poll(() => page.getByRole('button', { name: '12° ×' }).count()).toBe(1)

  await page.getByRole('tab', { name: 'Toolbars' }).click()
  await page.getByRole('button', { name: 'Short names …' }).click()
  await page.getByPlaceholder('Find a command').fill('circle')
  const name = page.getByRole('textbox', { name: 'Circle', exact: true }).first()
  // L already belongs to Line, so OK only brings the message and the text box stays open for QQ.
  await name.fill('L')
  await page.getByRole('button', { name: 'OK' }).click()
  await expect.poll(() => page.getByText('“Line” has this short name already.').count()).toBe(1)
  await name.fill('QQ')
  await page.getByRole('button', { name: 'OK' }).click()
  // The settings come back, where they were left.
  await page.getByRole('button', { name: 'Short names …' }).waitFor()
  await page.getByRole('tab', { name: 'Display' }).click()
  await page.getByLabel('Theme', { exact: true }).press('ArrowDown')
  await page.getByText('Dark colors').last().click()
  await expect.poll(() => page.locator('html').getAttribute('class')).toBe('dark')
  // This one belongs to the drawing: everybody sees it.
  const lineTypes = page.getByLabel('Scale of linetypes')
  await lineTypes.fill('3')
  await lineTypes.press('Enter')
  await page.keyboard.press('Escape')
  const stored = () =>
    page.evaluate(async () => (await self.VelmoraApp?.apiService.getUserSetting2d())?.userSetting[0]?.settingInfo)
  // The second browser must not open before the save has arrived, or it could load the older
  // settings.
  await expect.poll(stored).toContain('"QQ"')

  const other = await program.open(id)
  const scale = () => other.page.evaluate(() => self.VelmoraApp?.drawing?.systemVariable.ltscale)
  await expect.poll(scale).toBe(3)
  const settings = () =>
    other.page.evaluate(() => {
      // Until the editor exists, `?? {}` lets the destructuring give undefined values, so the poll
      // tries again instead of throwing.
      const editor = self.VelmoraApp?.editor
      const { grid, polar } = editor?.systemSetting.snapSetting ?? {}
      return [grid?.gridSpace, polar?.customDeltaAngles, editor?.hotKeySetting.find('QQ')?.displayName]
    })
  // The one spacing of 25 sets both x and y, and QQ leads back to Circle.
  await expect.poll(settings).toEqual([{ x: 25, y: 25 }, [12], 'Circle'])
  expect([...window.errors, ...other.errors]).toEqual([])
  await page.context().close()
  await other.page.context().close()
})

test('a page speaks the language of its user, also where texts come later', async () => {
  const { id } = await program.server.newDrawing(plan)
  const { page, errors } = await program.open(id, {
    // An init script runs before the page's own scripts, so the language is already there when
    // they first read it.
    prepare: (context) =>
      context.addInitScript(() => localStorage.setItem('language', JSON.stringify({ name: 'ru' }))).then(),
  })
  await page.getByRole('tab', { name: 'Главная' }).waitFor()
  const spoken = () =>
    page.evaluate(() =>
      ['menu.left.arch', 'cmd.drawWall', 'noun.retry'].map((text) => self.VelmoraApp?.intl.formatMessage(text)),
    )
  // Keeps just the texts that fail, so a failure shows them. Empty or absent texts, Latin letters
  // and dots fail, and so would a bare key like noun.retry.
  expect((await spoken()).filter((text) => !/^[А-я ]+$/.test(text ?? ''))).toEqual([])
  expect(errors).toEqual([])
})
