/*
 * Drives two parts of the editor's architecture bar in a real browser against a program started
 * once for both tests. Each test makes its own drawing on the server, opens it in one or two
 * windows and works through tabs, typed commands and clicks. Results are read back from the
 * drawing held in the page, or from what the controls are called, and are polled because changes
 * arrive with a delay. The last check is that the windows collected no errors.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { standardEndpoints } from '#common/protocol/standards.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

/** What the bar of buildings shows is what holds in the drawing. */

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
// If the start fails, program stays undefined and this still runs, hence the optional call.
afterAll(() => program?.close())

/**
 * Gives undefined as long as the page has no drawing or no standard, so it can be polled from the
 * moment a window opens.
 */
const standardOf = ({ page }: EditorWindow) =>
  page.evaluate(() => window.VelmoraApp?.drawing?.layerStandards.current?.name)

test('switches and the layer standard are those in force, after an undo and in the window of a colleague as well', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 9000, y2: 0 }])
  const { body: standards = [] } = await program.server.ask(standardEndpoints.layerStandards, { query: { module: 1 } })
  const [{ id: source }] = standards
  // The copy has a name of its own, so choosing it can be told apart from the standard the drawing
  // starts with.
  await program.server.ask(standardEndpoints.copyLayerStandard, { body: { source, name: 'Our layers' } })
  const user = await program.open(id, { width: 1280, height: 800 })
  const other = await program.open(id)
  const { page } = user
  await page.getByRole('tab', { name: 'Architecture' }).click()
  // The button is found by the state in its name, so each click also proves the one before: "move
  // up" turns to "move down", that to "stay", and the undo brings "move down" back.
  const marking = (way: string) => page.getByRole('button', { name: `Narrow dimension texts ${way}` })
  await marking('move up').click()
  await marking('move down').click()
  await marking('stay').waitFor()
  await page.keyboard.press('Control+z')
  await marking('move down').waitFor()

  await user.command('QTC')
  const dialog = page.getByRole('dialog')
  await dialog.getByText('Our layers').click()
  await dialog.getByRole('button', { name: 'OK' }).click()
  for (const window of [user, other]) await expect.poll(() => standardOf(window)).toBe('Our layers')
  await page.keyboard.press('Control+z')
  for (const window of [user, other]) await expect.poll(() => standardOf(window)).not.toBe('Our layers')
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('what the bar of water drawings borrows from buildings lies on the layers of its own discipline', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 9000, y2: 0 }])
  const user = await program.open(id, { width: 1280, height: 800 })
  const { page } = user
  const layers = () =>
    page.evaluate(() =>
      window.VelmoraApp?.drawing?.entities().map(({ typeName, layer }) => `${typeName} ${layer?.attrs.name}`),
    )
  await page.getByRole('tab', { name: 'Water' }).click()
  await page.getByRole('button', { name: 'Line of text' }).first().click()
  await user.click({ x: 4000, y: 500 })
  // The line of the new drawing stays on layer 0; the text alone gets the layer of the discipline,
  // although its button is shared.
  await expect.poll(layers).toEqual(['line 0', 'archText VWT_TEXT'])
  await page.keyboard.press('Escape')

  await user.command('SG')
  await page.getByLabel('Height', { exact: true }).waitFor()
  // The two points lie at the same height, so the right click at x 5000 falls between them, onto
  // what was just drawn.
  for (const x of [2000, 7000]) await user.click({ x, y: -1000 })
  await page.keyboard.press('Escape')
  await user.click({ x: 5000, y: -1000 }, 'right')
  await page.getByRole('menuitem', { name: 'Valve' }).waitFor()
  await page.getByRole('menuitem', { name: 'Valve' }).click()
  await page.getByRole('option', { name: 'Gate valve', exact: true }).waitFor()
  for (const _ of [1, 2]) await page.keyboard.press('Escape')
  // Nothing is selected any more.
  await user.click({ x: 8000, y: 2000 }, 'right')
  // This click is on empty ground, so the entry can come only from the valve chosen before, not
  // from a selected object.
  await page.getByRole('group', { name: 'Recent' }).getByRole('menuitem', { name: 'Valve' }).waitFor()
  expect(user.errors).toEqual([])
})
