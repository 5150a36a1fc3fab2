/*
 * Checks water pipes, their standpipes and their layers, with a second window on the same drawing
 * to see that each change arrives there. Pipes are drawn by clicks while the panel beside the
 * command sets height and system. The helpers read pipes and standpipes as sorted strings, and the
 * canvas is looked at where one pipe passes under another. Later tests change a standpipe through
 * its panel and its label, and give layers a new look in the settings.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
/** Gives the view its size. */
const frame = [line(0, 0, 10_000, 0), line(0, 7000, 10_000, 7000)]

const pipesOf = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'waterPipe')
      .map(({ attrs }) => {
        const { points, startElevation, type } = attrs.customedProps
        // Only the first two points are read, which is enough for the straight pieces drawn here.
        const [from, to] = points.map(({ x, y }: Point) => `${Math.round(x)} ${Math.round(y)}`)
        return `${type} ${startElevation}: ${from} – ${to}`
      })
      .sort(),
  )
/** Number, size and heights. */
const standpipesOf = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'wsdStandpipe')
      .map(({ attrs }) => {
        const { number, diameter, bottomElevation, topElevation } = attrs.customedProps
        return [number, diameter, bottomElevation, topElevation].join(' ')
      })
      .sort(),
  )
const clicks = async (user: EditorWindow, ...points: Point[]) => {
  for (const point of points) await user.click(point)
}
const fill = async ({ page }: EditorWindow, label: string, value: string) => {
  const field = page.getByLabel(label, { exact: true })
  await field.fill(value)
  // Enter makes the panel take the value before the next click on the canvas uses it.
  await field.press('Enter')
}
const choose = async ({ page }: EditorWindow, label: string, option: string) => {
  await page.getByLabel(label, { exact: true }).click()
  await page.locator('.ant-select-item-option').getByText(option, { exact: true }).click()
}
const isLit = async (user: EditorWindow, x: number, y: number) => Math.max(...(await user.color(p(x, y)))) > 120

test('pipes are drawn click by click, pass under others, and a standpipe stands where their heights differ', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const other = await program.open(id)
  await user.command('SG')
  await fill(user, 'Height', '3')
  await clicks(user, p(4000, 5000), p(9000, 5000))
  // The command keeps running while the height changes, so the next piece starts at (9000, 5000),
  // at height 1 instead of 3.
  await fill(user, 'Height', '1')
  await clicks(user, p(9000, 2000), p(7000, 2000))
  const supply = ['给水 1: 9000 2000 – 7000 2000', '给水 1: 9000 5000 – 9000 2000', '给水 3: 4000 5000 – 9000 5000']
  for (const window of [user, other]) {
    await expect.poll(() => pipesOf(window)).toEqual(supply)
    // Number 1, size 25, from height 1 up to 3: the standpipe closes the step between the two
    // pieces. It's read without a poll, so it must have arrived together with the pipes.
    expect(await standpipesOf(window)).toEqual(['1 25 1 3'])
  }
  // The last one, and no more.
  await user.page.keyboard.press('u')
  // The piece drawn last, to (7000, 2000), happens to sort first, so slice(1) leaves the two
  // before it.
  await expect.poll(() => pipesOf(other)).toEqual(supply.slice(1))
  await user.page.keyboard.press('Escape')

  await user.command('SG')
  await choose(user, 'System', 'Sewage')
  // Crosses the supply pipe at (6000, 5000), which lies at height 3. No height is entered for this
  // run, and the standpipe expected further down shows that the drain is at 1.
  await clicks(user, p(6000, 1000), p(6000, 6500))
  await user.page.keyboard.press('Escape')
  // Under the upper pipe.
  for (const window of [user, other])
    await expect
      .poll(async () => [
        await isLit(window, 6000, 5055),
        await isLit(window, 6000, 5150),
        await isLit(window, 5900, 5000),
      ])
      .toEqual([false, true, true])

  // Without a connection as well.
  await user.page.context().setOffline(true)
  await user.command('SG')
  await fill(user, 'Height', '2.5')
  await clicks(user, p(6000, 1000), p(8000, 1000))
  await user.page.keyboard.press('Escape')
  // Joining the drain's end at height 1 with a pipe at 2.5 needs a second standpipe, and it has to
  // be made before the server hears of it.
  expect(await standpipesOf(user)).toHaveLength(2)
  await user.page.context().setOffline(false)
  await expect.poll(() => standpipesOf(other), { timeout: 20_000 }).toEqual(['1 25 1 2.5', '1 25 1 3'])
  // Two supply pipes are left after the key u; the drain and the pipe drawn offline make four.
  expect(await pipesOf(other)).toHaveLength(4)
  // While offline, the browser reports failed requests as ERR_INTERNET_DISCONNECTED, which is
  // expected here.
  expect(user.errors.filter((error) => !error.includes('ERR_INTERNET'))).toEqual([])
})

test('number and size of a standpipe are changed at its label or in its panel, and both show them everywhere', async () => {
  const id = newHeap(program.server, 'water')
  const size = { width: 1500, height: 1000 }
  const user = await program.open(id, size)
  const other = await program.open(id, size)
  const textsOf = ({ page }: EditorWindow) =>
    page.evaluate(() =>
      (window.VelmoraApp?.drawing?.entities() ?? [])
        .filter(({ typeName }) => typeName === 'standpipeDimension')
        .flatMap((label: any) => label.getEditTexts().map((text: any) => text.getNormalString()))
        .join(' '),
    )
  expect(await textsOf(user)).toBe('JL-1 DN50 WL-1 DN110 ZPL-1 DN100')

  // Aims 150 beside the middle of the standpipe at x = 16,000. The label checked below shows that
  // it's WL-1.
  const { x, y } = await user.at(p(16_000 + 150, 0))
  await user.page.mouse.dblclick(x, y)
  await fill(user, 'Number', '4')
  await choose(user, 'Pipe diameter', '125')
  await user.page.getByRole('button', { name: 'Close' }).click()
  for (const window of [user, other]) await expect.poll(() => textsOf(window)).toBe('JL-1 DN50 WL-4 DN125 ZPL-1 DN100')

  const text = await user.at(p(17_000, 3650))
  await user.page.mouse.dblclick(text.x, text.y)
  // Gives the editor for the text time to open; otherwise the keys that follow would go to the
  // drawing.
  await user.page.waitForTimeout(300)
  await user.page.keyboard.press('Control+a')
  await user.page.keyboard.type('JL-7')
  // A click elsewhere ends the editing and takes over the text.
  await user.click(p(12_000, -5000))
  // From JL-7 only the 7 is stored as the number, and the size of 50 stays. The order is that of
  // the strings.
  await expect.poll(() => standpipesOf(other)).toEqual(['1 100 0 2.8', '4 125 -0.4 2.8', '7 50 0 3'])
  expect(user.errors).toEqual([])
})

test('the setting gives the layers of the drawing their look, and the next pipes of a colleague', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const other = await program.open(id)
  const layersOf = ({ page }: EditorWindow) =>
    page.evaluate(() =>
      (window.VelmoraApp?.drawing?.drawingLayers ?? [])
        .filter(({ name }) => name.startsWith('VWT'))
        .map(({ name, attrs }) => [name, attrs.color, attrs.lineType].join(' ')),
    )
  await other.command('SG')
  await other.page.getByLabel('Height', { exact: true }).waitFor()
  // This pipe brings the layer of cold water into the drawing, so the setting has one that it can
  // change. The command is left running for the last step.
  await clicks(other, p(4000, 5000), p(9000, 5000))
  await expect.poll(() => layersOf(user)).toEqual(['VWT-给水-管线 3 WSD_J'])

  await user.command('GX')
  const { page } = user
  await page.getByRole('button', { name: 'Hot water: Code' }).click()
  await page.getByLabel('Code', { exact: true }).fill('HW')
  await page.getByLabel('Code', { exact: true }).press('Enter')
  await page.getByRole('tab', { name: 'Layers' }).click()
  for (const system of ['Cold water', 'Hot water']) {
    await page.getByRole('button', { name: `${system}: Color` }).click()
    // Magenta shows up below as color 6.
    await page.locator('.ant-select-item-option').getByText('Magenta', { exact: true }).click()
  }
  await page.getByRole('button', { name: 'Cold water: Linetype' }).click()
  await page.getByRole('radio', { name: 'Continuous' }).click()
  // Two dialogs are open, each with an OK. The last one belongs to the choice of linetype, and the
  // next click closes the settings beneath it.
  await page.getByRole('button', { name: 'OK' }).last().click()
  await page.getByRole('button', { name: 'OK' }).click()
  // A layer that the drawing lacks isn't made.
  for (const window of [user, other]) await expect.poll(() => layersOf(window)).toEqual(['VWT-给水-管线 6 Continuous'])

  await choose(other, 'System', 'Hot water')
  // One click is enough, as the colleague's command still goes on from (9000, 5000). The new layer
  // takes the color from the changed setting but keeps its own linetype, which nobody altered.
  await clicks(other, p(9000, 2000))
  await expect.poll(() => layersOf(user)).toEqual(['VWT-给水-管线 6 Continuous', 'VWT-热给水-管线 6 WSD_RJ'])
  expect([...user.errors, ...other.errors]).toEqual([])
})
