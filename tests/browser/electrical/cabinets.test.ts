/*
 * Takes cabinets through one long session in a single window: placing, numbering, dragging a
 * label, changing a type, mirroring, reloading and a print preview. After the steps that matter,
 * plan reads the cabinets and their labels from the page and the result is compared with fixed
 * numbers. The steps build on one another, so their order can't be changed. Pictures are taken
 * only if the environment variable SHOTS names a folder.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const { id } = await program.server.newDrawing([{ typeName: 'rect', x: 0, y: 9000, width: 14_000, height: 9000 }])
  user = await program.open(id, { width: 1400, height: 900 })
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const shot = async (name: string) => {
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/${name}.png`)
}
/** Where each cabinet stands, how it is turned, and what its labels say and where: above it, beside it … */
const plan = () =>
  user.page.evaluate(() =>
    window.VelmoraApp?.drawing?.getModelsByTypeName('cabinet').map((cabinet) => {
      const { position, rotate } = cabinet.attrs
      const labels = cabinet.childEntities().map(({ attrs }) => {
        // Offsets are measured from the cabinet: a label at 8650, 3000 of a cabinet at 9000, 3000
        // reads -350 0. Adding 0 turns the -0 that rounding can give into 0.
        const [x, y] = [attrs.position.x - position.x, attrs.position.y - position.y].map((n) => Math.round(n) + 0)
        return `${attrs.format} ${x} ${y} ${Math.round(attrs.direction)}`
      })
      return [Math.round(position.x), Math.round(position.y), Math.round(rotate), ...labels]
    }),
  )
async function run(name: string, ...points: Point[]): Promise<void> {
  await user.command(name)
  // Clicks don't wait for a command to be ready, so the first point is held back until the command
  // has its jig.
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  for (const point of points) await user.click(point)
}
const stop = async () => {
  for (let i = 0; i < 3; i++) await user.page.keyboard.press('Escape')
}

test('cabinets stand in rows, are numbered anew from a click, and keep their labels turned, mirrored and on paper', async () => {
  const { page } = user
  await run('PDG')
  await page.getByLabel('Count', { exact: true }).fill('2')
  await page.keyboard.press('Enter')
  await user.click(p(3000, 2000))
  await user.move(p(9000, 3000))
  // Pressed while the second row hangs on the pointer, this turns it by 90 degrees before it is
  // placed.
  await page.keyboard.press('a')
  await shot('cabinets-held')
  await user.click(p(9000, 3000))
  await stop()
  // Position, turn, then each label's text, offset and direction. Each click sets two cabinets 800
  // apart along the row, and the quarter turn takes the offset 0, 350 to -350, 0.
  const rows = [
    [3000, 2000, 0, 'AL1 0 0 0', 'Lighting 0 350 0'],
    [3800, 2000, 0, 'AL2 0 0 0', 'Lighting 0 350 0'],
    [9000, 3000, 90, 'AL3 0 0 90', 'Lighting -350 0 90'],
    [9000, 3800, 90, 'AL4 0 0 90', 'Lighting -350 0 90'],
  ]
  await expect.poll(plan).toEqual(rows)

  await page.keyboard.press('Control+a')
  // The click lies near the cabinet at 9000, 3800, the last in the list. That one becomes AL1, and
  // the numbers run back to AL4 at 3000, 2000.
  await run('PDGH', p(9500, 4500))
  const numbers = async () => (await plan())?.map((cabinet) => String(cabinet[3]).split(' ')[0])
  await expect.poll(numbers).toEqual(['AL4', 'AL3', 'AL2', 'AL1'])
  await shot('cabinets-numbered')
  await page.keyboard.press('Control+z')
  await expect.poll(plan).toEqual(rows)

  // A label goes where it is dragged, and stays there when the cabinet gets another type.
  for (const point of [p(8710, 3100), p(8650, 3000), p(8000, 2500)]) await user.click(point)
  await page.keyboard.press('Escape')
  const { x, y } = await user.at(p(9300, 3100))
  await page.mouse.dblclick(x, y)
  await page.getByLabel('Type', { exact: true }).click()
  await page.locator('.ant-select-dropdown:visible .ant-select-item', { hasText: 'AW' }).click()
  await stop()
  // The label was dragged to 8000, 2500, which is -1000, -500 from its cabinet. The new type
  // changes only its text.
  await expect.poll(async () => (await plan())?.[2]).toEqual([9000, 3000, 90, 'AL3 0 0 90', 'Meters -1000 -500 90'])

  await page.keyboard.press('Control+a')
  await run('mi', p(500, 4600), p(13_000, 4600))
  await page.keyboard.press('Enter')
  // Mirroring at y = 4600 takes y to 9200 - y, so 2000 becomes 7200. The labels of a cabinet
  // turned to 180 keep direction 0 and stay readable. The copies follow the four originals in the
  // list, hence the slice from 4.
  await expect
    .poll(async () => (await plan())?.slice(4, 7))
    .toEqual([
      [3000, 7200, 180, 'AL1 0 0 0', 'Lighting 0 -350 0'],
      [3800, 7200, 180, 'AL2 0 0 0', 'Lighting 0 -350 0'],
      [9000, 6200, 90, 'AL3 0 0 90', 'Meters -1000 500 90'],
    ])
  await shot('cabinets-mirrored')
  const before = await plan()
  // A reload before everything is saved could lose the last changes.
  await expect.poll(() => page.getByText('Saved', { exact: true }).count()).toBe(1)
  await page.reload()
  await user.rendered()
  expect(await plan()).toEqual(before)
  await user.command('print')
  await page.locator('.dialog-print').getByRole('button', { name: 'Preview' }).click()
  await page.waitForSelector('.dialog-print-preview canvas[data-page="1"]')
  await shot('cabinets-paper')
  expect(await plan()).toEqual(before)
  expect(user.errors).toEqual([])
})
