/*
 * Opens the two panels directly through the program's dialogs, without running a placing command,
 * and checks what they report when choices are made. `open` stores the data of the latest change
 * on the page's `window`, and `told` fetches it for the polls. Both panels use the same window one
 * after the other, so the first has to be gone before the second is opened.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { PLattachmentsFields } from '#plugins/wsd/panels/attachments/drainage.ts'
import { JLattachmentsFields } from '#plugins/wsd/panels/attachments/supply.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

/** The panels beside the commands that place taps and drains. */

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const { id } = await program.server.newDrawing([{ typeName: 'circle', cx: 0, cy: 0, radius: 100 }])
  // One window serves the whole test; its drawing needs no more than a circle.
  user = await program.open(id, { width: 1280, height: 900 })
})
afterAll(() => program?.close())

declare global {
  interface Window {
    /** What the panel told last, with names in place of identifiers. */
    told?: Record<string, unknown>
  }
}

/** As a command opens it. */
const open = (key: string, fields: readonly object[]) =>
  user.page.evaluate(
    ([panel, asked]) => {
      // From here on the code runs in the page, where the program's own objects can be reached.
      const app = window.VelmoraApp
      // Identifiers differ from drawing to drawing, so symbols are compared by their description;
      // an unknown one gives undefined.
      const nameOf = (id: string) => app?.drawing?.getSymbol(id)?.attrs.description
      // `asked` is a copy made by way of JSON, which drops functions and undefined values, as
      // functions can't be passed into the page.
      const inputs = { title: 'wsd.valve.symbol', fields: asked, drawing: app?.drawing }
      app?.dialogs.showDialog(panel as string, inputs, (event, data) => {
        // Other events of the panel are ignored, so `told` keeps the last change even after the
        // panel is closed.
        if (event === 'change') window.told = { ...data, symbolId: nameOf(data.symbolId), sysId: nameOf(data.sysId) }
      })
    },
    [key, JSON.parse(JSON.stringify(fields))] as const,
  )
const told = () => user.page.evaluate(() => window.told)

test('a tap or a drain brings its symbol for diagrams, which may be changed, and takes usual values', async () => {
  const { page } = user
  const panel = page.locator('.floating-panel')
  const choose = (name: string) => panel.getByRole('option', { name }).click()

  await open('placeJLattachments', JLattachmentsFields)
  await expect.poll(told).toMatchObject({ symbolId: '水龙头', sysId: '水龙头系统', flow: 0.15, scale: 100 })
  await choose('Shower')
  // Choosing another kind changes both symbols, the one for the plan and the one for diagrams.
  await expect.poll(told).toMatchObject({ symbolId: '淋浴器', sysId: '淋浴器系统' })
  await panel.getByRole('button', { name: /^Symbol in diagrams/ }).click()
  // One question at a time.
  await panel.getByRole('button', { name: 'Usual values …' }).click()
  // The choice of a symbol is still open, so this press must not bring up the dialog. After a
  // symbol is picked, the same button does.
  expect(await page.getByRole('dialog').count()).toBe(0)
  await page.getByRole('region', { name: 'Symbols' }).getByRole('option', { name: 'Hand shower' }).click()
  await panel.getByRole('button', { name: 'Usual values …' }).click()
  await page.getByRole('dialog').getByText('Bath', { exact: true }).dblclick()
  // Just the diagram symbol has become the hand shower; the plan symbol stays. The usual values of
  // the bath fill in the numbers and leave both symbols alone.
  await expect
    .poll(told)
    .toMatchObject({ symbolId: '淋浴器', sysId: '手持淋浴器', flow: 0.24, equivalent: 1.2, height: 1 })
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/taps.png`)
  await panel.locator('header button').click()
  // `.floating-panel` has to match a single panel, so the old one must have left the page before
  // the next is opened.
  await panel.waitFor({ state: 'detached' })

  await open('placePLattachments', PLattachmentsFields)
  // The taps' last report may still be stored, so the poll waits until the drains have replaced
  // it.
  await expect.poll(told).toMatchObject({ symbolId: '地漏', sysId: '地漏系统' })
  await choose('Drain points')
  await expect.poll(told).toMatchObject({ symbolId: '排水点', sysId: '排水口' })
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/drains.png`)
  expect(user.errors).toEqual([])
})
