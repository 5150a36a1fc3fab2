/*
 * Changes entities through the properties palette, the ribbon and a few dialogs, then reads the
 * attributes of the drawing to see what arrived. The drawings start from one plan of three
 * entities, to which some tests add circles or points at known places so that they can be clicked.
 * Entities that are not selected are compared as well, since a change must not spill over to them.
 * Where undo, a second window or a refusal by the server is involved, the fields have to follow
 * the drawing again.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'
import { beside, onGreen, onRed, plan, x0, y0 } from '../plan.ts'
import { countRenderings } from '../renderings.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/**
 * Places count from x0 and y0 of the plan. A circle is picked by its outline: circle(200, 100) has
 * its right end at x0 + 300, circle(600, 100) at x0 + 700.
 */
const circle = (x: number, radius: number) => ({ typeName: 'circle' as const, cx: x0 + x, cy: y0 + 250, radius })
/** The right end of each circle. */
const onCircles = [
  { x: x0 + 300, y: y0 + 250 },
  { x: x0 + 700, y: y0 + 250 },
]

const palette = (page: Page) => page.getByRole('complementary', { name: 'Properties' })
const showPalette = (page: Page) => page.getByRole('button', { name: 'Properties', exact: true }).first().click()
/**
 * Without the exact match a label would also be found by a part of its text.
 */
const fieldOf = (page: Page, name: string) => palette(page).getByLabel(name, { exact: true })
/**
 * Entities without a radius add nothing to the list, so the plan itself leaves no gaps in it.
 */
const radii = (page: Page) =>
  page.evaluate(() => self.VelmoraApp?.drawing?.entities().flatMap(({ attrs }) => attrs.radius ?? []))

test('one value changes all that is selected, in both windows; one undo brings it back; letters change nothing', async () => {
  // The third circle is never selected; its 50 must survive all that is done to the other two.
  const { id } = await program.server.newDrawing([...plan, circle(200, 100), circle(600, 100), circle(850, 50)])
  const [window, other] = [await program.open(id), await program.open(id)]
  const { page } = window
  await showPalette(page)
  for (const place of onCircles) await window.click(place)
  const radius = fieldOf(page, 'Radius')
  // The centres lie at 200 and 600, so no single value can be shown, while the radius of 100 is
  // common to both.
  await expect.poll(() => fieldOf(page, 'Center X').inputValue()).toBe('*Varies*')
  expect(await radius.inputValue()).toBe('100')

  // Entered and left, a value that differs stays as it is.
  await fieldOf(page, 'Center X').click()
  await radius.click()
  await page.keyboard.type('abc')
  await page.keyboard.press('Enter')
  expect(await palette(page).getByRole('alert').innerText()).toBe('Enter a length')
  await page.keyboard.type('0')
  await page.keyboard.press('Enter')
  // The alert is already there with its former text, hence the poll. The new text also shows that
  // the 0 replaced the refused letters: "abc0" would still be no length.
  await expect.poll(() => palette(page).getByRole('alert').innerText()).toBe('More than 0')
  // Leaving the field drops the refused 0 and brings back the value of the drawing.
  await fieldOf(page, 'Center Y').click()
  expect(await radius.inputValue()).toBe('100')
  await radius.click()
  await page.keyboard.type('7')
  // Escape gives up the 7 before it is applied.
  await page.keyboard.press('Escape')
  expect(await radius.inputValue()).toBe('100')
  // None of the attempts so far has reached the drawing, neither the refused ones nor the one
  // given up.
  expect(await radii(page)).toEqual([100, 100, 50])

  await radius.click()
  // The field calculates: 2*60 gives a radius of 120 and, below, a diameter of 240.
  await page.keyboard.type('2*60')
  await page.keyboard.press('Enter')
  for (const one of [page, other.page]) await expect.poll(() => radii(one)).toEqual([120, 120, 50])
  await expect.poll(() => fieldOf(page, 'Diameter').inputValue()).toBe('240')
  // The keyboard is the drawing's again.
  await page.keyboard.press('Control+z')
  for (const one of [page, other.page]) await expect.poll(() => radii(one)).toEqual([100, 100, 50])
  // The palette has to follow the undo too, not only the drawing.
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
  // Changes sent from this window are answered with a refusal by the browser itself and never
  // reach the server.
  await page
    .context()
    .route('**/sync/batch*', (route) => route.fulfill({ status: 403, json: { error: { code: 'FORBIDDEN' } } }))
  await length.click()
  await page.keyboard.type('600')
  await page.keyboard.press('Enter')
  // Any message will do; its wording is not tested.
  await expect.poll(() => page.locator('.ant-message, .ant-notification').innerText()).not.toBe('')
  // The 600 may show for a moment, so the return to 1000 is polled.
  await expect.poll(() => length.inputValue()).toBe('1000')
  await page.context().close()
})

test('a colour is chosen from a list; Esc closes it and keeps the selection; the pointer renders nothing', async () => {
  const { id } = await program.server.newDrawing(plan)
  // The counter must be in place before the scripts of the page run, which is why it is added to
  // the context before the page opens.
  const window = await program.open(id, {
    prepare: async (context) => void (await context.addInitScript(countRenderings)),
  })
  const { page } = window
  const colors = () => page.evaluate(() => self.VelmoraApp?.drawing?.entities().map(({ attrs }) => attrs.color))
  await showPalette(page)
  await window.click(onRed)
  await window.click(onGreen)
  await fieldOf(page, 'Color').click()
  await page.keyboard.press('Escape')
  expect(await page.evaluate(() => self.VelmoraApp?.drawing?.selectSet.getSelectNum())).toBe(2)
  await fieldOf(page, 'Color').click()
  await page.getByText('Magenta').click()
  // The third entity is not selected and keeps its colour.
  await expect.poll(colors).toEqual(['6', '6', '#ff0000'])
  await fieldOf(page, 'Color').click()
  await page.getByLabel('Other color').fill('12')
  await page.keyboard.press('Enter')
  await expect.poll(colors).toEqual(['12', '12', '#ff0000'])

  await window.move(beside)
  // Renderings caused by the last change must be over before the count is taken, so the new colour
  // and some frames are waited for.
  await expect.poll(() => palette(page).getByText('12', { exact: true }).count()).toBe(1)
  await window.frames()
  const before = await page.evaluate(() => self.renderings)
  const { x, y } = await window.at(onRed)
  // The pointer crosses the drawing in twenty steps and stops on an entity; not one rendering may
  // be counted on the way.
  await page.mouse.move(x, y, { steps: 20 })
  await window.frames()
  expect(await page.evaluate(() => self.renderings)).toBe(before)
  await page.context().close()
})

test('quick select, matching some properties, the look of points: each has its dialog', async () => {
  const points = [650, 700].map((x) => ({ typeName: 'point' as const, x: x0 + x, y: y0 + 250 }))
  // The only entity that can pass the test "Radius greater than 60": the other circle has 50, and
  // lines and points have none.
  const dashed = { ...circle(200, 100), lineType: 'DASHED', color: '5' }
  const { id } = await program.server.newDrawing([...plan, dashed, circle(400, 50), ...points])
  const window = await program.open(id)
  const { page } = window
  const dialog = page.getByRole('dialog')
  // Closed lists can stay in the page hidden, so the value is looked for only in the one that is
  // visible.
  const choose = async (name: string, value: string) => {
    await dialog.getByLabel(name, { exact: true }).click()
    await page.locator('.ant-select-dropdown:visible').getByText(value, { exact: true }).click()
  }
  await window.command('qs')
  await choose('Kind of objects', 'Circle')
  await choose('Property', 'Radius')
  await choose('Comparison', 'greater than')
  await dialog.getByLabel('Value', { exact: true }).fill('60')
  await dialog.getByRole('button', { name: 'Select', exact: true }).click()
  const selected = () => page.evaluate(() => self.VelmoraApp?.drawing?.selectSet.data.map(({ attrs }) => attrs.radius))
  await expect.poll(selected).toEqual([100])

  // The circle gives its line type and the rest, but not its colour.
  await window.command('ma')
  // The circle found by quick select is still selected and serves as the source; this option opens
  // the choice of properties.
  await window.command('s')
  await dialog.getByRole('checkbox', { name: 'Color' }).uncheck()
  await dialog.getByRole('button', { name: 'OK' }).click()
  // The dialog interrupts the command. A click made before it goes on would only select the green
  // line.
  await expect.poll(() => page.evaluate(() => self.VelmoraApp?.editor?.hasActiveCmd)).toBe(true)
  await window.click(onGreen)
  await page.keyboard.press('Enter')
  const green = () => page.evaluate(() => self.VelmoraApp?.drawing?.entities()[1].attrs)
  await expect.poll(green).toMatchObject({ lineType: 'DASHED', color: '#00ff00' })

  await window.command('ps')
  // Forcing skips the checks that the radio button itself is visible and not covered.
  await dialog.getByRole('radio', { name: '9', exact: true }).check({ force: true })
  await dialog.getByRole('button', { name: 'OK' }).click()
  const pointType = () => page.evaluate(() => self.VelmoraApp?.drawing?.systemVariable.pointType)
  await expect.poll(pointType).toBe(9)
  await page.keyboard.press('Control+z')
  await expect.poll(pointType).not.toBe(9)
  expect(window.errors).toEqual([])
  await page.context().close()
})

test('the ribbon says how the selection looks, and with nothing selected what is drawn next', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id, { width: 1280 })
  const { page } = window
  // Undefined stands for an entity that has no line weight of its own.
  const weights = () => page.evaluate(() => self.VelmoraApp?.drawing?.entities().map(({ attrs }) => attrs.lineWeight))
  const choose = async (weight: string) => {
    await page.getByRole('toolbar', { name: 'Ribbon' }).getByLabel('Lineweight').click()
    await page.locator('.ant-select-dropdown:visible').getByText(weight, { exact: true }).click()
  }
  // Nothing is selected yet, so this sets the weight for what is drawn next.
  await choose('0.50 mm')
  await window.command('l')
  await window.click({ x: x0 + 300, y: y0 + 100 })
  await window.click({ x: x0 + 600, y: y0 + 200 })
  await page.keyboard.press('Enter')
  // 0.50 mm is stored as 50, and only the new line has it; the plan keeps what it had.
  await expect.poll(weights).toEqual([undefined, undefined, undefined, 50])
  await window.click(onGreen)
  await choose('0.30 mm')
  await expect.poll(weights).toEqual([undefined, 30, undefined, 50])
  await page.keyboard.press('Escape')
  // The 0.30 mm given to the green line did not become the weight for new ones: with the selection
  // gone, the ribbon shows 0.50 mm again.
  await expect.poll(() => page.locator('.ribbon .line-sign + span').allInnerTexts()).toContain('0.50 mm')
  expect(window.errors).toEqual([])
  await page.context().close()
})
