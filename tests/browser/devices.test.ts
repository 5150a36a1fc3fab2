/*
 * Makes a device of a circle and a line in one drawing and places it in another through the
 * library panel. What counts is where the block references stand, how they are turned and which
 * pixels they light. The device must exist before the second window looks for it, and the last
 * placement is made with the network off.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from './helper.ts'

/** Symbols of the library: made of what is drawn, and placed again. */

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const isLit = async (user: EditorWindow, point: Point) => Math.max(...(await user.color(point))) > 120
/**
 * Gives one text per placed symbol, such as "Bench 4000 3000 90° on 0": name, position, angle and
 * layer.
 */
const placed = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'blockReference')
      .map(({ attrs, drawing, layer }) => {
        const { x, y } = attrs.position
        const name = drawing.getSymbol(attrs.symbolId)?.attrs.description
        return `${name} ${Math.round(x)} ${Math.round(y)} ${Math.round(attrs.rotate)}° on ${layer?.attrs.name}`
      }),
  )

test('selected objects become a device of one’s own library, and are placed from there in another drawing', async () => {
  const frame: TestObject = { typeName: 'line', x1: 0, y1: 0, x2: 10_000, y2: 0 }
  const { id } = await program.server.newDrawing([
    { typeName: 'circle', cx: 3000, cy: 3000, radius: 1000 },
    { typeName: 'line', x1: 2000, y1: 2000, x2: 4000, y2: 2000 },
  ])
  const user = await program.open(id, { width: 1280, height: 720 })
  const { page } = user
  await page.keyboard.press('Control+a')
  await user.command('MKD')
  await page.keyboard.press('Enter')
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Name', { exact: true }).fill('Bench')
  await dialog.getByLabel('Description').fill('For two')
  await page.keyboard.press('Enter')
  // The closed dialog shows that the first device is made, so the second attempt meets a name
  // already taken.
  await dialog.waitFor({ state: 'detached' })
  await user.command('MKD')
  await page.keyboard.press('Enter')
  await dialog.getByLabel('Name', { exact: true }).fill('Bench')
  await dialog.getByRole('button', { name: 'OK' }).click()
  await dialog.getByRole('alert').filter({ hasText: 'Bench' }).waitFor()
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })

  // The two lines far apart give the view its size, so that the places clicked below are in sight.
  const { id: next } = await program.server.newDrawing([frame, { ...frame, y1: 7000, y2: 7000 }])
  const other = await program.open(next, { width: 1280, height: 720 })
  const panel = other.page.locator('.floating-panel')
  const bench = panel.getByRole('option', { name: 'Bench' })
  await other.command('TK')
  await panel.getByLabel('Folder').click()
  await other.page.locator('.ant-select-dropdown:visible').getByText('My devices').click()
  await bench.click()
  await other.click(p(6000, 3000))
  // Turns the next copy by 90°; the one already placed stays as it is.
  await other.page.keyboard.press('a')
  await other.click(p(4000, 3000))
  await other.page.keyboard.press('Escape')
  const both = ['Bench 6000 3000 0° on 0', 'Bench 4000 3000 90° on 0']
  await expect.poll(() => placed(other)).toEqual(both)
  // The circle of the second one touches its line, which stands upright.
  const seen = [p(7000, 3000), p(7000, 5000), p(4000, 4500), p(2000, 4000), p(7000, 4000)]
  expect(await Promise.all(seen.map((point) => isLit(other, point)))).toEqual([true, true, true, true, false])

  // A device that has been placed once must work without the server. Its angle starts at 0° again.
  await other.page.context().setOffline(true)
  await other.command('TK')
  await bench.click()
  await other.click(p(8500, 3000))
  await other.page.keyboard.press('Escape')
  await expect.poll(() => placed(other)).toEqual([...both, 'Bench 8500 3000 0° on 0'])
  // The refused second "Bench" leaves a 409 among the errors, which is expected here.
  expect(user.errors.filter((error) => !error.includes('409'))).toEqual([])
})
