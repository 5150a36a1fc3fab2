/*
 * Builds an air handling unit section by section in its panel and follows it through placing,
 * turning one section and adding a section made from drawn lines. One long test carries a single
 * drawing through all these steps, so each step depends on what the earlier ones left there. After
 * the main steps the units are read back from the drawing as short texts, and a line snapped to
 * the last unit checks where it really ends.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const shots = process.env.SHOTS
/**
 * Pictures are taken only if SHOTS names a folder; otherwise this does nothing and the test runs
 * the same.
 */
const shot = async (user: EditorWindow, name: string) => shots && user.screenshot(`${shots}/${name}.png`)

const p = (x: number, y: number): Point => ({ x, y })
/** Gives the view its size. */
const frame = [-2000, 6000].map((y): TestObject => ({ typeName: 'line', x1: -8000, y1: y, x2: 9000, y2: y }))

/**
 * Three slanting lines that together cover x from -5500 to -4000 and y from 0 to 1500. They become
 * the section of one's own further down.
 */
const lamps = [0, 500, 1000].map((y): TestObject => ({ typeName: 'line', x1: -5500, y1: y, x2: -4000, y2: y + 500 }))

/**
 * One list for each unit: a text for every section, with an arrow if it is a turning point, and
 * the kind of view at the end. A cooling coil of 800 that turns reads “Cooling coil 800 ↑”. Other
 * entities give nothing.
 */
const units = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? []).flatMap(({ typeName, attrs }) => {
      if (typeName !== 'airUnit') return []
      const { symbolData, params } = attrs.customedProps
      const sections = symbolData.map(
        ({ name, length, isTurnPoint }: Record<string, unknown>) => `${name} ${length}${isTurnPoint ? ' ↑' : ''}`,
      )
      return [[...sections, params.elevation ? 'elevation' : 'topview']]
    }),
  )

test('an air handling unit is put together in its panel, placed with a click, changed, and given a section of one’s own', async () => {
  const { id } = await program.server.newDrawing([...frame, ...lamps])
  const user = await program.open(id, { width: 1280, height: 800 })
  const { page } = user
  await user.command('kqjz')
  const add = page.getByRole('button', { name: 'Add section' })
  // The length is filled in before the section is added, so each section gets its own and not the
  // one of the section before.
  const section = async (name: string, length: string) => {
    await page.getByPlaceholder('Search').fill(name)
    await page.locator('.symbol-library').getByText(name, { exact: true }).click()
    await page.getByLabel('Length', { exact: true }).fill(length)
    await add.click()
  }
  await section('Mixing section', '1000')
  await section('Cooling coil', '800')
  await section('Fan section', '1600')
  await page.locator('.air-unit-picture img').waitFor()
  await page.getByLabel('Dimensions', { exact: true }).click()
  await shot(user, 'airUnitPanel')
  await user.click(p(0, 0))
  const placed = ['Mixing section 1000', 'Cooling coil 800', 'Fan section 1600']
  await expect.poll(() => units(user)).toEqual([[...placed, 'elevation']])
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')
  await shot(user, 'airUnitPlaced')

  // The mouse works in pixels of the page, so the place in the drawing is converted first. The
  // unit begins at 0 and is 1000 + 800 + 1600 = 3400 long, so x = 1000 lies within it.
  const { x, y } = await user.at(p(1000, 600))
  await page.mouse.dblclick(x, y)
  await page.getByRole('button', { name: 'Cooling coil' }).click()
  const turned = ['Mixing section 1000', 'Cooling coil 800 ↑', 'Fan section 1600', 'elevation']
  await expect.poll(() => units(user)).toEqual([turned])
  await shot(user, 'airUnitTurned')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')

  // A section of one's own is made of what is drawn, for everybody, with the places at which ducts begin.
  await user.command('kqjz')
  await page.getByRole('button', { name: 'Make a section' }).click()
  // The two corners leave 100 or more around the lines, and stay clear of the frame and of the
  // unit that begins at x = 0.
  await user.click(p(-5600, -600))
  await user.click(p(-3900, 1700))
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.locator('#device-name').fill('Lamps')
  await page.getByLabel('Library').click()
  await page.getByTitle('Shared by everybody', { exact: true }).click()
  await page.getByRole('button', { name: 'Connections' }).click()
  // The right edge of the drawn lines, where a duct is to begin.
  await user.click(p(-4000, 0))
  await page.keyboard.press('Enter')
  await page.locator('#device-name').press('Enter')
  // The folder list is opened only when the dialog has gone, which is the sign that the section
  // was saved.
  await page.locator('#device-name').waitFor({ state: 'detached' })
  await page.getByRole('combobox', { name: 'Folder' }).click()
  await page.getByTitle('Air handling units (shared)', { exact: true }).click()
  await page.getByRole('option', { name: 'Lamps' }).click()
  await add.click()
  await user.click(p(3000, 3500))
  // The panel still holds the first three sections, without the arrow, since turning changed only
  // the unit already placed. The new section follows them with a length of 1000, though it was
  // drawn 1500 long.
  await expect.poll(async () => (await units(user)).at(-1)).toEqual([...placed, 'Lamps 1000', 'elevation'])
  await shot(user, 'airUnitOwn')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')
  // The fourth one ends at 7400; drawn 1500 high, it is 1500 high.
  const place = await user.at(p(7400, 3500))
  await user.command('L')
  await page.getByText('Specify first point').first().waitFor()
  // Three pixels beside the corner on purpose: only snapping can bring the point to exactly 3000 +
  // 3400 + 1000 = 7400, and only if the unit really ends there.
  await page.mouse.click(place.x + 3, place.y + 3)
  await user.click(p(8000, 5000))
  await page.keyboard.press('Escape')
  const drawn = () =>
    page.evaluate(() => {
      // Until the line exists its coordinates come out as NaN, which lets the poll go on instead
      // of failing inside the page.
      const { x1, y1 } =
        window.VelmoraApp?.drawing?.entities().findLast(({ typeName }) => typeName === 'line')?.attrs ?? {}
      return [x1, y1].map(Math.round)
    })
  await expect.poll(drawn).toEqual([7400, 3500])
  expect(user.errors).toEqual([])
})
