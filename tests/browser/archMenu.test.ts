/*
 * Works the architecture tab in one window and checks that its button and the layer standard
 * follow the drawing, also after an undo. A second window on the same drawing must take over the
 * standard. The copied standard is made on the server before the windows open, so that the dialog
 * can offer it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { standardEndpoints } from '#common/protocol/standards.ts'
import { type EditorWindow, type Program, startProgram } from './helper.ts'

/** What the bar of buildings shows is what holds in the drawing. */

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const standardOf = ({ page }: EditorWindow) =>
  page.evaluate(() => window.VelmoraApp?.drawing?.layerStandards.current?.name)

test('switches and the layer standard are those in force, after an undo and in the window of a colleague as well', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 9000, y2: 0 }])
  const { body: standards = [] } = await program.server.ask(standardEndpoints.layerStandards, { query: { module: 1 } })
  // The first standard of the list serves as the source, so the server must offer at least one.
  const [{ id: source }] = standards
  await program.server.ask(standardEndpoints.copyLayerStandard, { body: { source, name: 'Our layers' } })
  const user = await program.open(id, { width: 1280, height: 800 })
  const other = await program.open(id)
  const { page } = user
  await page.getByRole('tab', { name: 'Architecture' }).click()
  const marking = (way: string) => page.getByRole('button', { name: `Narrow dimension texts ${way}` })
  // The button's name changes with the state: after "move up" it reads "move down", then "stay".
  // Undo takes back one click, so "move down" must return.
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
