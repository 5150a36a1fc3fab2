import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { Point } from '#geometry/base/types.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })

/** How many there are of each symbol, and of wires. */
const counts = ({ page }: EditorWindow): Promise<Record<string, number>> =>
  page.evaluate(() => {
    const { drawing } = window.VelmoraApp ?? {}
    const found: Record<string, number> = {}
    for (const { typeName, attrs } of drawing?.entities() ?? []) {
      if (typeName !== 'device' && typeName !== 'sensation' && typeName !== 'planeWiring') continue
      const name = drawing?.getSymbol(attrs.symbolId)?.attrs.description ?? typeName
      found[name] = (found[name] ?? 0) + 1
    }
    return found
  })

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
    await page.waitForFunction(() => (self.VelmoraApp?.editor?.activeCmd as { jig?: object } | undefined)?.jig)
  }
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
  await user.click(p(5900, 700))
  for (const corner of [p(12_600, -1500), p(-1500, 9800)]) await user.click(corner)
  await page.keyboard.press('Enter')
  const lit = { 照明配电箱: 1, 天棚灯: 12, 防水防尘灯: 4, 单极开关: 8, planeWiring: 24 }
  await both(lit)
  await page.keyboard.press('Control+z')
  await both({ 照明配电箱: 1 })
  await page.keyboard.press('Control+y')
  await both(lit)

  await start('SBTH')
  await choose(user, 'Boxes and cabinets', 'Power distribution box')
  await user.click(p(5900, 700))
  await page.keyboard.press('Enter')
  const { 照明配电箱: _former, ...others } = lit
  await both({ ...others, 动力配电箱: 1 })

  // 11.6 m by 8.6 m, with detectors that reach 5.8 m.
  await start('WGYG')
  await page.getByRole('option', { name: 'Smoke detector', exact: true }).click()
  await user.click(p(200, 200))
  await user.click(p(11_800, 8800))
  await expect.poll(async () => (await counts(other)).感烟探测器).toBe(4)
  expect([...user.errors, ...other.errors]).toEqual([])
})
