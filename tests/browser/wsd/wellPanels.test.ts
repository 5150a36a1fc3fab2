/*
 * Drives the panels of the wsd plugin in a real browser page. open shows a panel through the
 * dialogs of the page and gathers what it sends with each change event in an array on window; the
 * tests work the fields as a user would, then ask last for the newest record. Program and window
 * serve the whole file, so a panel is closed before the next one opens, and a symbol chosen in a
 * panel is still there when that panel opens again.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ParamField } from '#common/program/paramFields.ts'
import { extinguisherFields } from '#plugins/wsd/panels/outside/extinguisherFields.ts'
import { hydrantFields } from '#plugins/wsd/panels/outside/hydrantFields.ts'
import { inletFields } from '#plugins/wsd/panels/outside/inletFields.ts'
import { layoutWellFields, wellDimensionFields } from '#plugins/wsd/panels/outside/wellFields.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const { id } = await program.server.newDrawing([{ typeName: 'circle', cx: 0, cy: 0, radius: 100 }])
  user = await program.open(id, { width: 1280, height: 900 })
})
// If the start fails, program is still undefined, and the question mark keeps a second error from
// joining the first.
afterAll(() => program?.close())

/** Opens a panel as its command does. */
async function open<P>(key: string, fields: readonly ParamField<P>[], params = {}): Promise<void> {
  // The conditions of fields are functions, which can't be sent into the page.
  const inputs = JSON.parse(JSON.stringify({ title: 'noun.property.data', fields, params }))
  // evaluate takes a single argument, so name and inputs travel as a pair. The drawing is added
  // inside the page, where it lives.
  await user.page.evaluate(
    ([name, given]) => {
      const { dialogs, drawing } = window.VelmoraApp as any
      const records: object[] = []
      // A new array for each panel, so last can't find a record of the panel before.
      Object.assign(window, { records })
      dialogs.showDialog(name, { ...given, drawing }, (event: string, record: object) => {
        if (event === 'change') records.push(record)
      })
    },
    [key, inputs] as const,
  )
  await user.page.locator('.floating-panel').waitFor()
}
async function close(): Promise<void> {
  await user.page.evaluate(() => (window.VelmoraApp as any).dialogs.closeDialog())
  // Without this wait the next open could find the old panel still in the document and go on too
  // early.
  await user.page.locator('.floating-panel').waitFor({ state: 'detached' })
}
/** What the command got, the last one with the name of its symbol. */
const records = (): Promise<Record<string, any>[]> => user.page.evaluate(() => (window as any).records)
const last = async () => {
  // Right after opening there may be no record yet; an empty one stands in then, and the poll asks
  // again.
  const record = (await records()).at(-1) ?? {}
  const name = await user.page.evaluate(
    (id) => window.VelmoraApp?.drawing?.getSymbol(id)?.attrs.description,
    record.symbolId ?? record.symbol?.id,
  )
  return { ...record, name }
}
/** Among the symbols that a click on the chosen one shows beside the panel. */
const symbols = () => user.page.getByRole('region', { name: 'Symbols' }).getByRole('option')
const chooseSymbol = async (name: string) => {
  await user.page.getByRole('button', { name: /^Symbol: / }).click()
  await symbols().filter({ hasText: name }).click()
}
const choose = async (label: string, option: string) => {
  await user.page.locator('.floating-panel').getByLabel(label, { exact: true }).click()
  // Ant Design puts the list of a select outside the panel and hides it after use, so the visible
  // one is looked for in the whole page.
  await user.page.locator('.ant-select-dropdown:visible').getByTitle(option, { exact: true }).click()
}

test('panels of wells and hydrants open with their usual symbol, or with the one chosen before', async () => {
  const { page } = user
  await open('LAYOUT_WELL_PANE', layoutWellFields)
  await page.getByRole('button', { name: /^Symbol: / }).click()
  await expect.poll(() => symbols().count()).toBe(12)
  await expect.poll(last).toMatchObject({ name: '圆形检查井', pipelineType: '雨水', wellNumber: '' })
  // Left by its cross it changes nothing.
  await page.getByRole('region', { name: 'Symbols' }).getByRole('button', { name: 'Close' }).click()
  await expect.poll(last).toMatchObject({ name: '圆形检查井' })
  await chooseSymbol('Round meter well')
  await page.getByLabel('Number', { exact: true }).fill('W7')
  await expect.poll(last).toMatchObject({ name: '圆形水表井', wellNumber: 'W7' })
  await close()
  await open('LAYOUT_WELL_PANE', layoutWellFields)
  // The symbol is remembered from the last time, the number isn't.
  await expect.poll(last).toMatchObject({ name: '圆形水表井', wellNumber: '' })
  await close()

  await open('layoutFireHydrant', hydrantFields)
  await expect.poll(last).toMatchObject({ name: '单栓消火栓', width: 700, height: 240 })
  await chooseSymbol('Double hydrant')
  await choose('Cabinet', '650×200')
  await expect.poll(last).toMatchObject({ name: '双栓消火栓', width: 650, height: 200 })
  const params = (await records()).at(-1)
  await close()
  // The record sent last serves as the params of the next opening, so the panel must understand
  // what it has sent itself.
  await open('layoutFireHydrant', hydrantFields, params)
  await expect.poll(last).toMatchObject({ name: '双栓消火栓', size: '650×200' })
  await close()
  expect(user.errors).toEqual([])
})

test('an extinguisher has a model and a symbol of its kind; a wrong number is put back and not sent', async () => {
  // A locator searches anew at each use, so this one also serves the panel opened a second time.
  const radius = user.page.getByLabel('Protects within')
  await open('layoutExtinguisher', extinguisherFields)
  await expect.poll(last).toMatchObject({ type: '1', model: 'MF/ABC1', protectiveRadius: 1000 })
  await choose('Kind', 'On wheels')
  await expect.poll(last).toMatchObject({ type: '2', model: 'MFT/ABC20', name: expect.stringMatching(/^推车式/) })
  await choose('Model', 'MFT/ABC50')
  await radius.fill('12')
  // The record holds a hundred times the number in the field: 12 becomes 1200, and further down
  // the 1200 in params shows as 12 again.
  await expect.poll(last).toMatchObject({ model: 'MFT/ABC50', protectiveRadius: 1200 })
  // Counted before the wrong entry, so a record sent for it would show as a longer list.
  const { length } = await records()
  await radius.fill('wide')
  await expect.poll(() => radius.inputValue()).toBe('10')
  expect(await records()).toHaveLength(length)
  const params = (await records()).at(-1)
  await close()
  await open('layoutExtinguisher', extinguisherFields, params)
  await expect.poll(() => radius.inputValue()).toBe('12')
  await close()
  expect(user.errors).toEqual([])
})

test('dimensions of wells and gullies take their values', async () => {
  await open('WELL_DIMENSION_PANEL', wellDimensionFields)
  await user.page.getByLabel('Bottom', { exact: true }).fill('-2.35')
  // The elevation stays the text that was typed, whereas type is a number.
  await expect.poll(last).toMatchObject({ type: 0, bottomElevation: '-2.35' })
  await close()
  await open('RAIN_WATER_INLET_PANE', inletFields)
  await choose('Placed', 'In a row beside a line')
  await expect.poll(last).toMatchObject({ layoutWays: 'way6', type: '1', distance: 30_000 })
  await close()
  expect(user.errors).toEqual([])
})
