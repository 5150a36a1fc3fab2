/*
 * Checks the bars around the drawing: the ribbon and its lit tools, what a reader is offered, a
 * rearranged toolbar, and the tabs of sheets. The tests share one running program, but each makes
 * its own drawing and closes its windows, so none relies on another's entities. The rearranged
 * toolbar is the exception: it is kept with the account, not with the drawing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'
import { beside, onGreen, plan } from '../plan.ts'
import { countRenderings } from '../renderings.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const newPlan = async () => (await program.server.newDrawing(plan)).id

test('a line is drawn without knowing its command; the running tool is lit, and the pointer renders nothing', async () => {
  const window = await program.open(await newPlan(), {
    width: 1280,
    // The counter has to be in place before the page's own scripts run, so it is added before the
    // page loads.
    prepare: async (context) => void (await context.addInitScript(countRenderings)),
  })
  const { page } = window
  const ribbon = page.getByRole('toolbar', { name: 'Ribbon' })
  const tool = ribbon.getByRole('button', { name: 'Line', exact: true })
  await tool.hover()
  await expect.poll(() => page.getByRole('tooltip').innerText()).toMatch(/^Line\s*L\b/)
  await tool.click()
  const lit = () => page.locator('.tool[aria-pressed=true]').evaluateAll((tools) => tools.map((one) => one.ariaLabel))
  // The command has a button in two bars, and both must be lit.
  await expect.poll(lit).toEqual(['Line', 'Line'])

  await window.click(beside)
  const [from, to] = [await window.at(beside), await window.at(onGreen)]
  // Comments, colleagues and the like come in after the drawing.
  await page.waitForLoadState('networkidle')
  await window.frames()
  const before = await page.evaluate(() => self.renderings)
  // Shows that the counter works; if it stayed at 0, the comparison below would say nothing.
  expect(before).toBeGreaterThan(0)
  await page.mouse.move(from.x + 5, from.y + 5)
  // Twenty separate moves while the line hangs on the pointer; one rendering among them would
  // raise the count.
  await page.mouse.move(to.x, to.y, { steps: 20 })
  await window.frames()
  expect(await page.evaluate(() => self.renderings)).toBe(before)

  await window.click(onGreen)
  await page.keyboard.press('Enter')
  // The line from `beside` to `onGreen` is the one entity added to those of `plan`.
  await expect.poll(() => page.evaluate(() => self.VelmoraApp?.drawing?.entities().length)).toBe(plan.length + 1)
  expect(await lit()).toEqual([])
  // Enter begins the next one, as if it had been typed.
  await page.keyboard.press('Enter')
  await expect.poll(lit).toEqual(['Line', 'Line'])
  expect(window.errors).toEqual([])
  await page.context().close()
})

test('who only reads is offered what reading allows', async () => {
  const window = await program.open(await newPlan(), { query: '&type=read' })
  const { page } = window
  // This click waits for the bars to be there. Counting does not wait, so without it the buttons
  // below could be missing just because nothing had loaded.
  await page.getByRole('button', { name: 'Show everything' }).first().click()
  for (const name of ['Line', 'Move', 'Paste', 'New layout', 'Toolbars'])
    expect(await page.getByRole('button', { name, exact: true }).count(), name).toBe(0)
  expect(await page.locator('.tool[aria-disabled=true]').evaluateAll((tools) => tools.map((t) => t.ariaLabel))).toEqual(
    ['Undo', 'Redo'],
  )
  await page.context().close()
})

test('an arranged bar is there after a reload, and in another browser of the same account', async () => {
  const id = await newPlan()
  const window = await program.open(id, { width: 1280, height: 720 })
  const { page } = window
  await window.command('cui')
  const from = page.locator('.tool-palette .tool-card', { hasText: 'Polygon' })
  const card = (await from.boundingBox()) ?? { x: 0, y: 0 }
  const target = page.locator('.draft-columns .tool-card', { hasText: 'Line' }).first()
  const place = (await target.boundingBox()) ?? { x: 0, y: 0 }
  await page.mouse.move(card.x + 20, card.y + 10)
  await page.mouse.down()
  // Dropped 4 below the upper edge of the Line card, which puts Polygon before it. The move goes
  // in steps, so that the page sees a drag and not a jump.
  await page.mouse.move(place.x + 40, place.y + 4, { steps: 4 })
  await page.mouse.up()
  // Listening begins before the click, since the answer could otherwise arrive unnoticed.
  const saved = page.waitForResponse((answer) => answer.url().endsWith('/custom-tool'))
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click()
  await saved

  // Opened only after the bar is stored, so this window has to get it from the server.
  const other = await program.open(id, { width: 1280, height: 720 })
  await page.reload()
  await window.rendered()
  for (const one of [page, other.page])
    await expect
      .poll(() => one.getByRole('toolbar', { name: 'Tools' }).locator('.tool').first().getAttribute('aria-label'))
      .toBe('Polygon')
  await page.context().close()
  await other.page.context().close()
})

test('however many sheets there are, each is found; a name is written while a colleague deletes another sheet', async () => {
  const id = await newPlan()
  // At a width of 800 the six tabs don't fit, which brings up the button for more layouts used
  // below.
  const [window, other] = [await program.open(id, { width: 800 }), await program.open(id, { width: 800 })]
  const { page } = window
  const names = (one = page) => one.evaluate(() => self.VelmoraApp?.drawing?.layouts.map(({ attrs }) => attrs.name))
  const add = page.getByRole('button', { name: 'New layout' })
  for (let count = 1; count <= 6; count++) {
    await add.click()
    // Waits until the colleague has each sheet before the next is added.
    await expect.poll(async () => (await names(other.page))?.length).toBe(count)
  }
  const tabs = page.locator('.layout-tabs')
  await tabs.getByRole('button', { name: /more layouts/ }).click()
  await page.getByRole('menuitem', { name: 'Layout6' }).click()
  const tab = tabs.getByRole('tab', { name: 'Layout6', selected: true })
  await tab.dblclick()
  // The name is typed but not yet confirmed; the field stays open while the colleague deletes
  // Layout1.
  await page.keyboard.type('Roof')

  await other.page.getByRole('tab', { name: 'Layout1' }).click({ button: 'right' })
  await other.page.getByRole('menuitem', { name: 'Delete' }).click()
  await other.page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  // The deletion must have reached this window before Enter, or the case would not be tested.
  await expect.poll(async () => (await names())?.length).toBe(5)
  await page.keyboard.press('Enter')
  // The name has to land on the former Layout6, although every sheet has moved up by one place.
  await expect.poll(() => names(other.page)).toEqual(['Layout2', 'Layout3', 'Layout4', 'Layout5', 'Roof'])
  await page.context().close()
  await other.page.context().close()
})
