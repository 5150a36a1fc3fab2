/*
 * Drives the editor in browser windows to check two ways in which library symbols reach a drawing:
 * objects turned into a device and placed elsewhere, and a sprinkler or tap changed through its
 * panel. One program is started for both tests, while each test opens its own drawings. Keys,
 * clicks and commands go in through the window helper. Results are read back from the drawing
 * inside the page, or as the color of single points on the canvas.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

/** Symbols of the library: made of what is drawn, and placed again. */

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
/**
 * The brightest channel decides, so a stroke in one pure color counts as much as a white one.
 */
const isLit = async (user: EditorWindow, point: Point) => Math.max(...(await user.color(point))) > 120
const placed = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'blockReference')
      .map(({ attrs, drawing, layer }) => {
        // Rounding hides floating-point remainders, so whole strings can be compared. The list
        // keeps the order of entities(), and the test expects the benches in the order in which
        // they were placed.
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
  await dialog.waitFor({ state: 'detached' })
  // The name Bench is taken now, so the dialog has to stay open with an alert that names it, until
  // Escape leaves it.
  await user.command('MKD')
  await page.keyboard.press('Enter')
  await dialog.getByLabel('Name', { exact: true }).fill('Bench')
  await dialog.getByRole('button', { name: 'OK' }).click()
  await dialog.getByRole('alert').filter({ hasText: 'Bench' }).waitFor()
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })

  // Two bare lines at y = 0 and y = 7000, so a bench offered here can't come from the drawing
  // itself.
  const { id: next } = await program.server.newDrawing([frame, { ...frame, y1: 7000, y2: 7000 }])
  const other = await program.open(next, { width: 1280, height: 720 })
  const panel = other.page.locator('.floating-panel')
  const bench = panel.getByRole('option', { name: 'Bench' })
  await other.command('TK')
  await panel.getByLabel('Folder', { exact: true }).click()
  await other.page.locator('.ant-select-dropdown:visible').getByText('My devices').click()
  await bench.click()
  await other.click(p(6000, 3000))
  // Turns the bench that is placed next by 90°; the one already put down stays at 0°.
  await other.page.keyboard.press('a')
  await other.click(p(4000, 3000))
  await other.page.keyboard.press('Escape')
  const both = ['Bench 6000 3000 0° on 0', 'Bench 4000 3000 90° on 0']
  await expect.poll(() => placed(other)).toEqual(both)
  // The circle of the second one touches its line, which stands upright.
  const seen = [p(7000, 3000), p(7000, 5000), p(4000, 4500), p(2000, 4000), p(7000, 4000)]
  // The base point is the lower left corner of the originals, (2000, 2000). Placed at (6000,
  // 3000), the circle is centered on (7000, 4000): its lowest and highest points are lit and its
  // middle is dark. Turned by 90° at (4000, 3000), the line runs up x = 4000 through (4000, 4500),
  // and the circle around (3000, 4000) reaches (2000, 4000).
  expect(await Promise.all(seen.map((point) => isLit(other, point)))).toEqual([true, true, true, true, false])

  await other.page.context().setOffline(true)
  await other.command('TK')
  // The folder isn't chosen again, so the panel must have kept it, and the device has to be usable
  // without a connection. The new run of the command also starts at 0° again.
  await bench.click()
  await other.click(p(8500, 3000))
  await other.page.keyboard.press('Escape')
  await expect.poll(() => placed(other)).toEqual([...both, 'Bench 8500 3000 0° on 0'])
  // The refused second Bench may leave a 409 (HTTP Conflict) among the errors of this window; any
  // other error fails the test.
  expect(user.errors.filter((error) => !error.includes('409'))).toEqual([])
})

test('a sprinkler of another kind gets the symbols of that kind, and a tap the usual flow of its fixture', async () => {
  const user = await program.open(newHeap(program.server, 'water'))
  const { page } = user
  const objectOf = (type: string) =>
    page.evaluate((typeName) => {
      // Takes the first object of the type. One has to exist, since without it customedProps is
      // undefined and taking it apart throws.
      const drawing = window.VelmoraApp?.drawing
      const found = drawing?.entities().find((entity) => entity.typeName === typeName)
      const { symbolId, position, customedProps } = found?.attrs ?? {}
      const nameOf = (id: string) => drawing?.getSymbol(id)?.attrs.description as string | undefined
      const { associateSystemId, flow, equivalent } = customedProps
      return { position, names: [nameOf(symbolId), nameOf(associateSystemId)], flow, equivalent }
    }, type)
  const edit = async (type: string) => {
    const { position } = await objectOf(type)
    // The object's position is in drawing units and the mouse needs pixels of the page, so at()
    // converts before the double click.
    const { x, y } = await user.at(position)
    await page.mouse.dblclick(x, y)
  }
  await edit('nozzle')
  await page.getByLabel('Kind', { exact: true }).click()
  await page.locator('.ant-select-dropdown:visible').getByText('At a wall').click()
  // The kind changes two references at once, the symbol of the sprinkler and that of its system,
  // so both names are compared together.
  await expect.poll(async () => (await objectOf('nozzle')).names).toEqual(['喷淋头（侧墙）', '下喷喷头系统'])
  await page.getByRole('region', { name: 'Sprinkler' }).getByRole('button', { name: 'Close' }).click()

  await edit('JLattachments')
  await page.getByRole('button', { name: 'Usual values' }).click()
  await page.getByText('Kitchen sink').click()
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click()
  await expect.poll(() => objectOf('JLattachments')).toMatchObject({ flow: 0.15, equivalent: 0.75 })
  expect(user.errors).toEqual([])
})
