/*
 * Places, wires, exchanges and counts device symbols. Two windows are open on the same drawing:
 * one acts, while the other only watches, so a count that is right there shows that the change has
 * gone through the server. The first test works on the sample architecture, where each step starts
 * from the devices that the one before left; the second makes a symbol of its own in a small new
 * drawing. Expected counts use the descriptions stored with the symbols, which are Chinese,
 * although the page shows English names.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const shot = async (window: EditorWindow, name: string) => {
  if (process.env.SHOTS) await window.screenshot(`${process.env.SHOTS}/${name}.png`)
}

/** How many there are of each symbol, and of wires. */
const counts = ({ page }: EditorWindow): Promise<Record<string, number>> =>
  page.evaluate(() => {
    const { drawing } = window.VelmoraApp ?? {}
    const found: Record<string, number> = {}
    for (const { typeName, attrs } of drawing?.entities() ?? []) {
      // Walls, lines and whatever else the plan holds are passed over, so the expected counts need
      // to name only devices, detectors and wires.
      if (typeName !== 'device' && typeName !== 'sensation' && typeName !== 'planeWiring') continue
      // Objects without a described symbol are counted under their type, which is how planeWiring
      // gets among the names.
      const name = drawing?.getSymbol(attrs.symbolId)?.attrs.description ?? typeName
      found[name] = (found[name] ?? 0) + 1
    }
    return found
  })

/** A click doesn't wait for the command, as typing does. */
const running = ({ page }: EditorWindow) =>
  page.waitForFunction(() => (self.VelmoraApp?.editor?.activeCmd as { jig?: object } | undefined)?.jig)

/**
 * The folder comes first, because the symbol is then looked for among the options shown for it.
 */
async function choose({ page }: EditorWindow, folder: string, symbol: string): Promise<void> {
  await page.getByRole('combobox', { name: 'Folder' }).click()
  await page.getByText(folder, { exact: true }).last().click()
  await page.getByRole('option', { name: symbol, exact: true }).click()
}

test('a house is lit from its distribution box; devices get other symbols, and detectors guard a region', async () => {
  const { body } = await program.server.ask(drawingEndpoints.drawings)
  const { id = '' } = body.find(({ name }) => name === 'Sample architecture') ?? {}
  const user = await program.open(id, { width: 1400, height: 1000 })
  const other = await program.open(id)
  const { page } = user
  const start = async (name: string) => {
    await user.command(name)
    await running(user)
  }
  // The whole record has to match, so a symbol left over fails as surely as one that is missing.
  const both = async (expected: Record<string, number>) => {
    for (const window of [user, other]) await expect.poll(() => counts(window)).toEqual(expected)
  }
  await start('z')
  await user.click(p(-2500, 11_000))
  await user.click(p(14_500, -2500))

  await start('RYBZ')
  await choose(user, 'Boxes and cabinets', 'Lighting distribution box')
  await user.click(p(6000, 700))
  await page.keyboard.press('Escape')
  await both({ 照明配电箱: 1 })

  // Nothing but a box will do, and stairs or rooms have to be among the rest.
  await start('ZDBD')
  // Picks the box placed at 6000, 700, a little to the left of its base point.
  await user.click(p(5900, 700))
  for (const corner of [p(12_600, -1500), p(-1500, 9800)]) await user.click(corner)
  await page.keyboard.press('Enter')
  const lit = { 照明配电箱: 1, 天棚灯: 12, 防水防尘灯: 4, 单极开关: 8, planeWiring: 24 }
  await both(lit)
  // A single undo has to take back everything that the command made, 12 + 4 + 8 + 24 = 48 objects,
  // and leave the box. A single redo brings all of them again.
  await page.keyboard.press('Control+z')
  await both({ 照明配电箱: 1 })
  await page.keyboard.press('Control+y')
  await both(lit)

  await start('SBTH')
  await choose(user, 'Boxes and cabinets', 'Power distribution box')
  await user.click(p(5900, 700))
  await page.keyboard.press('Enter')
  // Only the box is exchanged: its old name goes, the new one comes with the same number, and
  // lamps, switches and wires have to stay as they were.
  const { 照明配电箱: _former, ...others } = lit
  await both({ ...others, 动力配电箱: 1 })

  // 11.6 m by 8.6 m, with detectors that reach 5.8 m.
  await start('WGYG')
  // Esc closes the list alone.
  await page.getByRole('combobox', { name: 'Folder' }).click()
  await page.getByRole('tree').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('tree').waitFor({ state: 'hidden' })
  // Can be chosen only if the Escape has left the command running.
  await page.getByRole('option', { name: 'Smoke detector', exact: true }).click()
  await user.click(p(200, 200))
  await user.click(p(11_800, 8800))
  // Only the detectors are looked at, as the rest was compared above.
  await expect.poll(async () => (await counts(other)).感烟探测器).toBe(4)
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('a device of one’s own is made from the electrical bar, placed, wired at its edge and counted', async () => {
  const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
  const shape = [line(0, 0, 600, 0), line(600, 0, 600, 400), line(600, 400, 0, 400), line(0, 400, 0, 0)]
  // A shape of 600 by 400 that becomes the device, and a long line that widens the drawing, so
  // that later points such as -4000, 5000 lie within its extent.
  const { id } = await program.server.newDrawing([...shape, line(-6000, 6000, 10_000, 6000)])
  const user = await program.open(id, { width: 1400, height: 900 })
  const other = await program.open(id)
  const { page } = user
  await page.getByRole('tab', { name: 'Electrical installation' }).click()
  await page.getByRole('button', { name: 'Place devices', exact: true }).last().click()
  await page.getByRole('menuitem', { name: 'Make a device' }).click()
  // The command was started from a menu and not typed, so the wait for its jig has to be made
  // here.
  await running(user)
  for (const corner of [p(-200, -200), p(800, 600)]) await user.click(corner)
  // The first Enter ends the selection, the second accepts the base point offered, the lower left
  // corner.
  for (let i = 0; i < 2; i++) await page.keyboard.press('Enter')
  await page.locator('#device-name').fill('Siren')
  await page.locator('#device-type').click()
  await page.getByTitle('Fire protection', { exact: true }).click()
  await page.locator('#device-name').press('Enter')
  await page.locator('#device-name').waitFor({ state: 'detached' })

  await user.command('RYBZ')
  await choose(user, 'My devices', 'Siren')
  for (const place of [p(2000, 2000), p(6000, 2000)]) await user.click(place)
  // The ends of each wire. The first Siren reaches from 2000, 2000 to 2600, 2400, so the middle of
  // its right side is 2600, 2200; the left side of the second has its middle at 6000, 2200.
  const wires = ({ page }: EditorWindow) =>
    page.evaluate(() =>
      window.VelmoraApp?.drawing
        ?.getModelsByTypeName('planeWiring')
        .map((wire) => wire.getEndPoints().map(({ x, y }) => `${Math.round(x)} ${Math.round(y)}`)),
    )
  // From the middle of one side to that of the other: the base point is the lower left corner.
  for (const window of [user, other]) await expect.poll(() => wires(window)).toEqual([['2600 2200', '6000 2200']])
  await shot(user, 'own')
  for (let i = 0; i < 2; i++) await page.keyboard.press('Escape')

  await user.command('XFTJ')
  await running(user)
  // The corners enclose both Sirens; the wire between them must not turn up in the table.
  for (const corner of [p(1500, 1500), p(7500, 3500)]) await user.click(corner)
  await page.keyboard.press('Enter')
  await user.click(p(-4000, 5000))
  const table = ({ page }: EditorWindow) =>
    page.evaluate(() => {
      const [table] = window.VelmoraApp?.drawing?.getModelsByTypeName('table') ?? []
      // Cells lie in rows, and each holds contents whose text is a JSON list of runs with the
      // words under insert. Content that is missing gives no words.
      const contents: { content?: string }[] = (table?.attrs.cells ?? []).flat().flatMap((cell: any) => cell.contents)
      return contents.flatMap(({ content }) => JSON.parse(content || '[]').map((run: any) => run.insert))
    })
  // Three headings and one row: the two Sirens share a line with the quantity 2. It is read in the
  // watching window, so the table has to arrive there too.
  await expect.poll(() => table(other)).toEqual(['Symbol', 'Name', 'Quantity', 'Siren', '2'])
  await shot(user, 'count')
  expect([...user.errors, ...other.errors]).toEqual([])
}, 90_000)
