/*
 * Runs the commands for column tables in the editor and compares the texts and labels they leave
 * in the drawing. One window serves both tests: the first fills two tables near the origin and
 * fills them again under a setting that no stirrup meets, the second reads columns on two floors
 * further right and draws a table from them. Nothing is cleared in between, so the second test
 * counts from the texts it finds. Texts are read in order of x, which keeps those of the new table
 * behind the earlier ones.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow

beforeAll(async () => {
  program = await startProgram()
  const id = newHeap(program.server, 'structure')
  user = await program.open(id, { width: 1500, height: 950 })
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const look = async (box: Bbox) => {
  await user.page.evaluate((region) => window.VelmoraApp?.drawingView?.zoomByBbox(region), box)
  await user.rendered()
}
/** The texts of tables, from left to right and within a column from the top. */
const texts = () =>
  user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ layer }) => layer?.name === 'TAB_TEXT')
      .map((text) => ({ ...text.attrs.position, said: JSON.parse(text.attrs.delta)[0].insert as string }))
      .sort((a, b) => a.x - b.x || b.y - a.y)
      .map(({ said }) => said),
  )
/** What was asked before stands in the history, which is hidden. */
const asked = (prompt: string) => user.page.getByText(prompt).filter({ visible: true }).first().waitFor()
const start = async (command: string, prompt: string) => {
  await user.command(command)
  await asked(prompt)
}

test('tables get bars, stirrups, elevation and number; filled again they have new texts in place of the old ones', async () => {
  const { page } = user
  const { keyboard } = page
  // Each table is picked by a click, and Enter ends the selection, so one run fills both.
  const fill = async () => {
    await start('ctf', 'Select the tables to fill')
    await user.click(p(0, -12_000))
    await user.click(p(6000, -12_000))
    await keyboard.press('Enter')
  }
  await look({ minX: -500, minY: -14_500, maxX: 8000, maxY: -9000 })
  await fill()
  // The signs are those of the steel grades.
  const filled = [
    ...['GBZ1', '0.000~3.000', '12\uE53218', '\uE53212@150'],
    ...['GBZ2', '0.000~3.000', '12\uE53225', '\uE53216@200'],
  ]
  await expect.poll(texts).toEqual(filled)

  await user.command('QZSZ')
  await page.getByRole('tab', { name: 'Calculation' }).click()
  const value = page.getByLabel('Characteristic value of stirrups')
  await value.fill('5')
  await value.press('Tab')
  await page.getByRole('button', { name: 'OK' }).click()
  // The dialog has to be gone before the next command is typed into the editor.
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await fill()
  await page.getByText('No bar or stirrup is large enough for GBZ1, GBZ2').waitFor()
  // Only the two stirrup texts contain an @, so they become a dash, while number, elevation and
  // bars stay. Eight texts again, not sixteen, show that the old ones were replaced.
  await expect.poll(texts).toEqual(filled.map((text) => (text.includes('@') ? '—' : text)))
  expect(user.errors).toEqual([])
})

test('columns are read floor by floor, corrected in a dialog and drawn as a table', async () => {
  const { page } = user
  const { keyboard } = page
  // The texts that the first test left. The new table stands further right, so in sorted order its
  // texts begin at this length.
  const before = await texts()
  await look({ minX: 17_000, minY: -17_000, maxX: 54_000, maxY: -5000 })
  // Answers the prompts for one floor, up to the dialog that offers to draw the table. The
  // selection reaches from base - 1500 to base + 15000, which is 18500 to 35000 for the first
  // floor and 36500 to 53000 for the second, so the two do not overlap. The shared point has the
  // same place relative to base on both floors.
  const read = async (floor: string, base: number) => {
    await asked(`Select the columns of floor ${floor}`)
    await user.click(p(base - 1500, -15_000))
    await user.click(p(base + 15_000, -6500))
    await keyboard.press('Enter')
    await asked('Specify a point that all floors share')
    // The pointer would snap to a side of the column.
    await user.command(`${base},-14000`)
    await page.getByRole('button', { name: 'Draw table' }).waitFor()
  }
  await user.command('ctw')
  await read('0.000~3.600', 20_000)
  await page.getByRole('button', { name: 'Read its columns' }).click()
  await read('3.600~7.200', 38_000)

  const dialog = page.getByRole('dialog')
  await dialog.getByText('3.600~7.200').first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Change' }).click()
  // The short form is enough: the dialog writes it out as 3.600~6.900.
  await keyboard.type('3.6-6.9')
  await keyboard.press('Enter')
  await dialog.getByRole('cell', { name: '3.600~6.900' }).first().waitFor()
  await dialog.getByRole('cell', { name: 'KZ3' }).first().click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Number' }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill('KZ1')
  await keyboard.press('Enter')
  // Waits until no cell reads KZ3 any more, so that the table is drawn with the changed number.
  await dialog.getByRole('cell', { name: 'KZ3' }).first().waitFor({ state: 'detached' })

  // Esc leads back to what was read.
  await dialog.getByRole('button', { name: 'Draw table' }).click()
  await asked('Specify insertion point')
  await keyboard.press('Escape')
  await dialog.getByRole('button', { name: 'Draw table' }).click()
  await asked('Specify insertion point')
  await user.click(p(20_000, -16_000))
  // Behind the names of the rows the first column: on two floors it has two sections, and a strength for both places.
  const shown = [
    ...['Section', 'Number', 'Elevation', 'Rebar', 'Hoop'],
    ...['KZ1', '0.000~3.600', '4\uE53222+8\uE53218', '\uE5308@100/200'],
    ...['KZ1', '3.600~6.900', '4\uE53220+4\uE53214+4\uE53216', '\uE5308@100/200'],
  ]
  // Takes 13 texts behind the earlier ones: five row names, then four texts for each of the two
  // sections of KZ1.
  await expect.poll(async () => (await texts()).slice(before.length, before.length + shown.length)).toEqual(shown)
  // Five numbers, each with two sections.
  expect((await texts()).length - before.length).toBe(5 + 10 * 4)

  // Numbered by their sizes meanwhile, the columns say the same as the table again.
  const labels = () =>
    page.evaluate(() => window.VelmoraApp?.drawing?.entities().filter(({ typeName }) => typeName === 'mLeader').length)
  // Counted before the columns are labelled, because the last step expects exactly this number
  // again.
  const others = await labels()
  await start('zgb', 'Select columns')
  await user.click(p(18_500, -15_000))
  await user.click(p(35_000, -6500))
  await keyboard.press('Enter')
  await page.getByRole('checkbox').first().check()
  await page.getByRole('button', { name: 'Label', exact: true }).click()
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  // Without a drawing the count would be undefined, hence the 0.
  await expect.poll(labels).toBeGreaterThan(others ?? 0)
  // Reads the first floor once more and draws a second table. With it the labels that `zgb` added
  // go away, so their count falls back to the former value.
  await user.command('ctw')
  await read('0.000~3.600', 20_000)
  await dialog.getByRole('button', { name: 'Draw table' }).click()
  await asked('Specify insertion point')
  await user.click(p(20_000, -16_500))
  await expect.poll(labels).toBe(others)
  expect(user.errors).toEqual([])
})
