/*
 * Checks what three pipe panels report to the commands that open them: slope labels, pipe sizes by
 * number of sprinklers, and blocks on pipes. Each panel is opened by show, which collects its
 * messages in a list on the page's window, and toldBy fetches a copy of that list. The panels run
 * one after another in the same window, and the first two are closed before the next opens.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { pipeBlockFields } from '#plugins/wsd/panels/pipes/labelFields.ts'
import { pipeSlopeFields } from '#plugins/wsd/panels/pipes/slopeFields.ts'
import { sprayPipeFields } from '#plugins/wsd/panels/pipes/spraySizes.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** Opens a panel as its command does. What it tells is kept in the page. */
const show = ({ page }: EditorWindow, key: string, inputs: object) =>
  page.evaluate(
    ([name, given]) => {
      // Each call starts a new list, so messages of an earlier panel don't count for the next one.
      const told: unknown[] = []
      Object.assign(window, { told })
      window.VelmoraApp?.dialogs.showDialog(name, JSON.parse(given), (event, data) => {
        // Changes and confirmations go into one list in the order they come, which lets the test
        // compare the last entries or count them.
        if (event === 'change' || event === 'confirm') told.push(data)
      })
    },
    [key, JSON.stringify({ title: 'wsd.pipe.diameter', ...inputs })] as const,
  )
const toldBy = ({ page }: EditorWindow) =>
  page.evaluate(() => (window as unknown as { told: Record<string, any>[] }).told)
const choose = async ({ page }: EditorWindow, label: string, option: string) => {
  await page.getByLabel(label, { exact: true }).click()
  await page.locator('.ant-select-dropdown:visible').getByText(option, { exact: true }).click()
}

test('panels for labels, sizes and equipment of pipes tell their commands what was chosen', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 9000, y2: 7000 }])
  const user = await program.open(id)
  const { page } = user

  await show(user, 'PIPE_SLOPE_PANEL', { fields: pipeSlopeFields, params: { labelType: '1', LabelHeight: 5 } })
  await choose(user, 'Slope from', 'Entered')
  await page.getByLabel('Its value', { exact: true }).fill('0.02')
  await page.keyboard.press('Enter')
  await choose(user, 'Pipes', 'All selected')
  await page.getByRole('button', { name: 'Read it from a label' }).click()
  // Each message carries the full values plus changeKeys, the names of what has just changed. A
  // row such as '0', '0.02', 'slope' therefore reads as state first, cause last.
  const slopes = (await toldBy(user)).map(({ labelType, slope, changeKeys }) => [labelType, slope, ...changeKeys])
  expect(slopes[0]).toEqual(['0', '0.003', 'slope'])
  // Only the last three are fixed, so it doesn't matter how many messages came before them. The
  // button changes no value and shows itself through its key selectSlope alone.
  expect(slopes.slice(-3)).toEqual([
    ['0', '0.02', 'slope'],
    ['1', '0.02', 'labelType'],
    ['1', '0.02', 'selectSlope'],
  ])
  // LabelHeight was only passed in with params, and has to come back with its value kept.
  expect((await toldBy(user)).at(-1)).toMatchObject({ LabelHeight: 5 })
  await page.evaluate(() => window.VelmoraApp?.dialogs.closeDialog('PIPE_SLOPE_PANEL'))

  await show(user, 'SPRAY_PIPE_DIAMETER_PANEL', { fields: sprayPipeFields })
  await choose(user, 'Danger of fire', 'Light')
  await page.getByRole('button', { name: 'Sizes …' }).click()
  const dialog = page.getByRole('dialog')
  const limit = dialog.getByLabel('DN40: Sprinklers at most')
  // DN40 is the third entry of the list checked below, and the one before it allows 3. With 2 the
  // limits would fall from one size to the next, so OK is refused with an alert; 6 fits between 3
  // and 10.
  await limit.fill('2')
  await dialog.getByRole('button', { name: 'OK' }).click()
  await dialog.getByRole('alert').filter({ hasText: 'DN40' }).waitFor()
  await limit.fill('6')
  await dialog.getByRole('button', { name: 'OK' }).click()
  await dialog.waitFor({ state: 'detached' })
  await page.locator('.floating-panel').getByText('Own limits').first().waitFor()
  // The count before the click is also the index of the next message: after 4 messages, the one
  // sent by the button is at index 4. The poll waits until exactly one has been added.
  const changes = (await toldBy(user)).length
  await page.getByRole('button', { name: 'Size the pipes' }).click()
  await expect.poll(async () => (await toldBy(user)).length).toBe(changes + 1)
  const { sizes } = (await toldBy(user))[changes]
  // The last size has no limit, so it takes whatever exceeds the 48 before it.
  expect(sizes.map(({ nozzles }: { nozzles?: number }) => nozzles)).toEqual([1, 3, 6, 10, 18, 48, undefined])
  await page.evaluate(() => window.VelmoraApp?.dialogs.closeDialog('SPRAY_PIPE_DIAMETER_PANEL'))

  await show(user, 'PIPE_BLOCK_PANEL', { fields: pipeBlockFields })
  await page.locator('.symbol-cards').getByRole('option').nth(1).click()
  await expect.poll(async () => (await toldBy(user)).at(-1)?.symbolId).toBeTruthy()
  const symbolId = (await toldBy(user)).at(-1)?.symbolId
  // The id alone isn't enough: the drawing has to know the symbol by the time the panel reports
  // it.
  expect(await page.evaluate((it) => !!window.VelmoraApp?.drawing?.getSymbol(it), symbolId)).toBe(true)
  expect(user.errors).toEqual([])
})
