/*
 * Vents are set into a drawing singly and as a row along a duct, and one of them is changed
 * afterwards. The speed of the air told in the panel is checked at each stage, together with the
 * places and sizes in the drawing. The stages build on each other, and the undo steps at the end
 * take back the last two of them.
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
/** Gives the view its size. */
const frame = [-1000, 5000].map((y): TestObject => ({ typeName: 'line', x1: -5000, y1: y, x2: 9000, y2: y }))

const vents = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? []).flatMap(({ typeName, attrs }) => {
      // Lines of the frame may lack these attributes; the fallbacks keep the reading from failing
      // before the type is looked at.
      const { length, width } = attrs.customedProps ?? {}
      const { x, y } = attrs.position ?? {}
      return typeName === 'vent' ? [`${Math.round(x)} ${Math.round(y)} ${length}×${width}`] : []
    }),
  )
/**
 * Waits until a command is running that holds something to be placed.
 */
const running = ({ page }: EditorWindow) =>
  page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)

test('vents of the library stand in a duct singly and in a row, tell the speed of their air and are changed', async () => {
  const duct = { start: p(0, 0), end: p(8000, 0), width: 800, height: 300, lineType: '送风' }
  const run: TestObject = { typeName: 'customBlockEntity', customType: 'airDuct', customedProps: duct }
  const { id } = await program.server.newDrawing([...frame, run])
  const user = await program.open(id, { width: 1200, height: 800 })
  const { page } = user
  await user.command('bzfk')
  await running(user)
  // The first symbol is chosen by itself, and carries 1000 m³/h through 400 × 400.
  await page.getByText('1.74 m/s').waitFor()
  // The speed can be shown before the symbol has come, so the click waits for both. For the speed,
  // 1000 m³/h are 0.278 m³/s, and through 0.16 m² that makes 1.74 m/s.
  await page.waitForFunction(() => {
    const cmd = window.VelmoraApp?.editor?.activeCmd as { jig?: { params?: { symbolId?: string } } } | undefined
    return cmd?.jig?.params?.symbolId
  })
  await user.click(p(1000, 2500))
  await expect.poll(() => vents(user)).toEqual(['1000 2500 400×400'])
  await page.getByLabel('Arrangement', { exact: true }).click()
  await page.getByTitle('In a row', { exact: true }).click()
  // Four vents share the 1000 m³/h, so each carries 250, and the speed falls to a quarter of 1.74.
  await page.getByText('0.43 m/s').waitFor()
  await user.click(p(0, 0))
  await user.click(p(8000, 0))
  // The duct of 8000 is parted into four stretches of 2000, and each vent stands in the middle of
  // its own: 1000, 3000 and so on.
  const row = [1000, 3000, 5000, 7000].map((x) => `${x} 0 400×400`)
  await expect.poll(() => vents(user)).toEqual(['1000 2500 400×400', ...row])
  await shot(user, 'vents')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')

  // 200 right of the middle is the edge of a vent 400 wide.
  const { x, y } = await user.at(p(1200, 2500))
  await page.mouse.dblclick(x, y)
  const width = page.getByLabel('Width', { exact: true })
  await width.fill('200')
  await width.press('Enter')
  // Half the width leaves 0.08 m² for the same air, so the speed doubles.
  await page.getByText('3.47 m/s').waitFor()
  await expect.poll(() => vents(user)).toEqual(['1000 2500 400×200', ...row])
  await shot(user, 'ventChanged')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')
  // Two undos are enough: one for the width, and one for all four vents of the row together.
  for (const _ of ['width', 'row']) await page.keyboard.press('Control+z')
  await expect.poll(() => vents(user)).toEqual(['1000 2500 400×400'])
  expect(user.errors).toEqual([])
})
