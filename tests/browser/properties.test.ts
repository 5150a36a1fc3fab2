/*
 * Works the Properties palette in browser windows: entities are selected by clicks in the drawing,
 * values are typed into fields or chosen from a list, and the result is read back from the fields
 * and from the entities in the page. The program is started once, while each test makes a drawing
 * of its own and closes the windows it opened. Changed values are polled, since a change also
 * travels to the server, which passes it to other windows or refuses it.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from './helper.ts'
import { onGreen, onRed, plan, x0, y0 } from './plan.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/**
 * With x 200 and radius 100 the right end lies at x0 + 300, the first place in onCircles; 600 and
 * 100 give x0 + 700.
 */
const circle = (x: number, radius: number) => ({ typeName: 'circle' as const, cx: x0 + x, cy: y0 + 250, radius })
/** The right end of each circle. */
const onCircles = [
  { x: x0 + 300, y: y0 + 250 },
  { x: x0 + 700, y: y0 + 250 },
]

const palette = (page: Page) => page.getByRole('complementary', { name: 'Properties' })
const showPalette = (page: Page) => page.getByRole('button', { name: 'Properties', exact: true }).first().click()
const fieldOf = (page: Page, name: string) => palette(page).getByLabel(name, { exact: true })
/**
 * Entities without a radius add nothing to the list, so the expected arrays name just the circles,
 * in the order of the drawing.
 */
const radii = (page: Page) =>
  page.evaluate(() => self.VelmoraApp?.drawing?.entities().flatMap(({ attrs }) => attrs.radius ?? []))

test('one value changes all that is selected, in both windows; one undo brings it back; letters change nothing', async () => {
  const { id } = await program.server.newDrawing([...plan, circle(200, 100), circle(600, 100), circle(850, 50)])
  const [window, other] = [await program.open(id), await program.open(id)]
  const { page } = window
  await showPalette(page)
  for (const place of onCircles) await window.click(place)
  const radius = fieldOf(page, 'Radius')
  await expect.poll(() => radius.inputValue()).toBe('100')
  expect(await fieldOf(page, 'Center X').inputValue()).toBe('*Varies*')

  // Entered and left, a value that differs stays as it is.
  await fieldOf(page, 'Center X').click()
  await radius.click()
  await page.keyboard.type('abc')
  await page.keyboard.press('Enter')
  expect(await palette(page).getByRole('alert').innerText()).toBe('Enter a length')
  // Leaving the field drops the refused text and shows the stored radius again.
  await fieldOf(page, 'Center Y').click()
  expect(await radius.inputValue()).toBe('100')
  await radius.click()
  await page.keyboard.type('7')
  await page.keyboard.press('Escape')
  expect(await radius.inputValue()).toBe('100')
  expect(await radii(page)).toEqual([100, 100, 50])

  await radius.click()
  // The expression is worked out before it is stored: 2*60 gives 120 for both selected circles,
  // while the third keeps 50.
  await page.keyboard.type('2*60')
  await page.keyboard.press('Enter')
  for (const one of [page, other.page]) await expect.poll(() => radii(one)).toEqual([120, 120, 50])
  await expect.poll(() => fieldOf(page, 'Diameter').inputValue()).toBe('240')
  // The keyboard is the drawing's again.
  await page.keyboard.press('Control+z')
  for (const one of [page, other.page]) await expect.poll(() => radii(one)).toEqual([100, 100, 50])
  await expect.poll(() => radius.inputValue()).toBe('100')
  expect([...window.errors, ...other.errors]).toEqual([])
  await page.context().close()
  await other.page.context().close()
})

test('what the server refuses is as it was, and the user hears of it', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id)
  const { page } = window
  await showPalette(page)
  await window.click(onRed)
  const length = fieldOf(page, 'Length')
  await expect.poll(() => length.inputValue()).toBe('1000')
  // From here on a refusal takes the place of the server's answer to a batch. Set up after the
  // drawing is open and the entity selected, it hits the change of the length and not the opening.
  await page.context().route('**/sync/batch*', (route) => route.fulfill({ status: 403, json: { code: 'FORBIDDEN' } }))
  await length.click()
  await page.keyboard.type('600')
  await page.keyboard.press('Enter')
  await expect.poll(() => page.locator('.ant-message, .ant-notification').innerText()).not.toBe('')
  await expect.poll(() => length.inputValue()).toBe('1000')
  await page.context().close()
})

test('a colour is chosen from a list by keyboard; Esc closes the list and keeps the selection', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id)
  const { page } = window
  const colors = () => page.evaluate(() => self.VelmoraApp?.drawing?.entities().map(({ attrs }) => attrs.color))
  await showPalette(page)
  await window.click(onRed)
  await window.click(onGreen)
  await fieldOf(page, 'Color').click()
  await page.keyboard.press('Escape')
  // Two are still selected: the Escape closed the list and did not reach the selection.
  expect(await page.evaluate(() => self.VelmoraApp?.drawing?.selectSet.getSelectNum())).toBe(2)
  await fieldOf(page, 'Color').click()
  await page.getByText('Magenta').click()
  // Magenta is stored as the text '6'; the third entity was not selected and keeps its '#ff0000'.
  await expect.poll(colors).toEqual(['6', '6', '#ff0000'])
  await fieldOf(page, 'Color').click()
  await page.getByLabel('Other color').fill('12')
  await page.keyboard.press('Enter')
  await expect.poll(colors).toEqual(['12', '12', '#ff0000'])
  await page.context().close()
})
