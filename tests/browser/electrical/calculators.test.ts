/*
 * Runs four calculators one after another on the sample architecture and waits for their results
 * to appear as text. The first two results come from typed or measured sizes and loads, the third
 * from cables, and the last from lamps that the test itself places before it counts them. Each
 * dialog has to be gone before the next step, as it could stand in the way of the canvas.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })

test('a room gets its lamps, a line its voltage loss, cables their tray, and a plan its table of counts', async () => {
  const { body } = await program.server.ask(drawingEndpoints.drawings)
  const { id = '' } = body.find(({ name }) => name === 'Sample architecture') ?? {}
  const user = await program.open(id, { width: 1400, height: 1000 })
  const { page } = user
  // For commands that take points in the drawing. The two that are worked in a dialog alone are
  // started with user.command, without the wait for a jig.
  const start = async (name: string) => {
    await user.command(name)
    await page.waitForFunction(() => (self.VelmoraApp?.editor?.activeCmd as { jig?: object } | undefined)?.jig)
  }
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last()
  const choose = async (field: string, value: string) => {
    await page.getByLabel(field, { exact: true }).click()
    await page.getByTitle(value, { exact: true }).last().click()
  }
  // The clicks that follow, from 3000, -3500 to 13000, 8000, fall between these corners and have
  // to be on screen.
  await start('z')
  await user.click(p(-5000, 12_000))
  await user.click(p(14_500, -4500))

  await start('ZDJS')
  await page.getByLabel('Length').fill('8')
  await page.getByLabel('Width').fill('5')
  // No button is pressed: the results follow the fields as they are filled.
  for (const result of ['312 lx', '7 W/m²']) await page.getByText(result).waitFor()
  // A click beside all rooms says so; one within a room takes its size.
  await page.keyboard.press('Enter')
  await choose('Take room from', 'Room')
  await user.click(p(3000, -3500))
  await page.getByText('There is no room here').first().waitFor()
  await user.click(p(2500, 1000))
  // Between the walls, with the corner that a pillar takes.
  await page.getByText('19.38 m²').waitFor()
  await page.keyboard.press('Escape')

  await user.command('DYSS')
  await button('Add this load').click()
  await choose('Cross-section (mm²)', '70')
  await button('Calculate').click()
  await page.getByText('0.291 %').waitFor()
  await button('Close').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await user.command('QJJS')
  await page.getByLabel('10 YJV Count').first().fill('12')
  // The cables' area is divided by this rate, so 0 has to be refused with a message and not
  // calculated.
  await page.getByLabel('Fill rate').fill('0')
  await button('Calculate').click()
  await page.getByText('“Fill rate” has to be greater than 0').waitFor()
  await page.getByLabel('Fill rate').fill('40')
  // The field takes per cent: 12 cables cover about 2628.5 mm², and divided by 0.4 that makes
  // 6571.2.
  await button('Calculate').click()
  // 12 · π · 8.35² / 0.4 mm²
  await page.getByText('6571.2 mm²').waitFor()
  await button('Close').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await start('RYBZ')
  await page.getByRole('option', { name: 'Ceiling lamp', exact: true }).click()
  for (const x of [1000, 2500, 4000]) await user.click(p(x, 1000))
  await page.keyboard.press('Escape')
  await start('PMTJ')
  // Enter with nothing selected only brings up a message. The command goes on, so the corners
  // clicked next still count.
  await page.keyboard.press('Enter')
  await page.getByText('Nothing to count is selected yet').first().waitFor()
  // The corners enclose the three lamps at 1000, 2500 and 4000.
  for (const corner of [p(500, 500), p(4500, 1500)]) await user.click(corner)
  await page.keyboard.press('Enter')
  await page.getByLabel('Floors alike').fill('0')
  await page.keyboard.press('Enter')
  await page.getByText('“0” is too small: it has to be 1 at least. The value stays.').waitFor()
  // The refused 0 must not stay in the field, which goes back to 1.
  expect(await page.getByLabel('Floors alike').inputValue()).toBe('1')
  await page.getByLabel('Floors alike').fill('4')
  // Three lamps on each of four floors.
  await page.getByRole('cell', { name: '12', exact: true }).waitFor()
  await page.getByLabel('Allowance for wires').fill('10')
  await button('Calculate').click()
  // Two metres of wire on four floors, and a tenth more.
  await page.getByRole('cell', { name: '8.8', exact: true }).waitFor()
  await button('Place the table').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // The click that places the table comes only after the dialog has closed, or it could land on
  // the dialog.
  await user.click(p(13_000, 8000))
  await page.waitForFunction(() => window.VelmoraApp?.drawing?.getModelsByTypeName('table').length === 1)
  expect(user.errors).toEqual([])
})
