/*
 * Makes three symbols out of drawn lines and checks that each is offered in the panel of its kind
 * and is placed in the size in which it was drawn. The symbols are made first and chosen
 * afterwards, because the kind given while making one decides in which folder it appears. All
 * three are placed in one drawing, so the list of placed objects grows from step to step. What is
 * compared is the symbol's name together with a size, told differently for each kind.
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
const shot = async (user: EditorWindow, name: string) => shots && user.screenshot(`${shots}/${name}.png`)

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })

/** Kind, size and extent of what was placed. */
const placed = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? []).flatMap((entity) => {
      const { typeName, attrs } = entity
      if (typeName !== 'vent' && typeName !== 'hvacValve' && typeName !== 'indoorUnit') return []
      const { parent, length, width, type } = attrs.customedProps ?? {}
      // Some kinds carry the id of their symbol on the entity itself, others among their own
      // properties, so both places are tried.
      const symbol = window.VelmoraApp?.drawing?.getSymbol(attrs.symbolId ?? attrs.customedProps?.symbolId)
      // An indoor unit is measured by its real extent in the drawing, which shows whether it was
      // scaled when it was placed.
      const { minX, minY, maxX, maxY } = entity.bbox()
      const extent = `${Math.round(maxX - minX)}×${Math.round(maxY - minY)} “${type}”`
      const sizes: Record<string, string> = { vent: `${parent} ${length}×${width}`, indoorUnit: extent }
      // Valves have no entry in the table and are told by their scale, such as ×100.
      const size = sizes[typeName] ?? `×${attrs.sx}`
      return [`${symbol?.attrs.description} ${size}`]
    }),
  )

test('a vent, a valve and an indoor unit made out of lines are offered in the panels of their kind and keep their size', async () => {
  // Three equal figures of 800×400, each made of two level lines and a diagonal. They stand 2000
  // apart, so each can be selected without touching the next.
  const [vent, valve, unit] = [p(0, 0), p(2000, 0), p(4000, 0)].map(({ x, y }) => [
    line(x, y, x + 800, y),
    line(x, y + 400, x + 800, y + 400),
    line(x, y, x + 800, y + 400),
  ])
  // The pipe runs along y = 1500, above the figures; the valve is placed on it later.
  const customedProps = { type: '空冷供水', points: [p(0, 1500), p(6000, 1500)], insideDiameter: 25, elevation: 3 }
  const pipe: TestObject = { typeName: 'customBlockEntity', customType: 'condensatePipe', customedProps }
  const { id } = await program.server.newDrawing([...vent, ...valve, ...unit, pipe, line(-2000, 3000, 6000, 3000)])
  const user = await program.open(id, { width: 1200, height: 800 })
  const { page } = user
  const make = async (x: number, name: string, kind: string) => {
    // What the last one was made of is still selected.
    await page.keyboard.press('Escape')
    await user.command('zzsb')
    // The window reaches 100 beyond the figure on every side: for the one at 2000 from 1900,-100
    // to 2900,500. That leaves out its neighbours and the pipe.
    await user.click(p(x - 100, -100))
    await user.click(p(x + 900, 500))
    await page.keyboard.press('Enter')
    await page.keyboard.press('Enter')
    await page.locator('#device-name').fill(name)
    await page.locator('#device-type').click()
    await page.getByTitle(kind, { exact: true }).click()
    await shot(user, `make-${name}`)
    await page.locator('#device-name').press('Enter')
    // Until the dialog has gone the symbol may not be saved, and the next command would meet an
    // open dialog.
    await page.locator('#device-name').waitFor({ state: 'detached' })
  }
  // The folder comes first, as the list shows what is in the chosen folder; the name is then
  // looked for only among one's own symbols of that kind.
  const choose = async (folder: string, name: string) => {
    await page.getByRole('combobox', { name: 'Folder' }).click()
    await page.getByTitle(folder, { exact: true }).click()
    await page.getByRole('option', { name }).click()
    await shot(user, `choose-${name}`)
  }
  await make(0, 'Foyer', 'Louvres')
  await make(2000, 'Drain', 'Pipe valves')
  await make(4000, 'Fan coil', 'Indoor units')

  await user.command('bzfk')
  await choose('Vents (my own)', 'Foyer')
  // An empty place away from the pipe. The vent must come out at 800×400, the size of its lines.
  await user.click(p(1000, 2000))
  await expect.poll(() => placed(user)).toEqual(['Foyer 百叶风口 800×400'])
  await shot(user, 'ownVent')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')

  await user.command('sgfj')
  await choose('Pipe valves (my own)', 'Drain')
  // On the axis of the pipe, between its ends at 0 and 6000.
  await user.click(p(4000, 1500))
  // 8 millimetres of paper at 1:100, as it was drawn.
  await expect.poll(() => placed(user)).toEqual(['Foyer 百叶风口 800×400', 'Drain ×100'])
  await shot(user, 'ownValve')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')

  await user.command('snj')
  // The model that was bought last is none of one's own unit.
  await page.getByText('VC-28').first().waitFor()
  await choose('Indoor units (my own)', 'Fan coil')
  await user.click(p(2500, 2300))
  // Only the last entry is looked at, since the vent and the valve were checked before. The type
  // between the quotes is empty: the unit has kept no model name from the catalogue, and its
  // extent is that of the drawn lines.
  await expect.poll(async () => (await placed(user)).at(-1)).toBe('Fan coil 800×400 “”')
  expect(user.errors).toEqual([])
})
