/*
 * Places dampers from the library beside and on a duct, and checks that the duct opens and closes
 * around the one that sits on it. The drawing starts with one whole duct; placing, resizing,
 * deleting and undoing follow each other on it. After each step everything is compared as sorted
 * texts, so the duct pieces and the dampers must be right together, including the damper that no
 * step should touch.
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
const frame = [-1000, 3000].map((y): TestObject => ({ typeName: 'line', x1: -1000, y1: y, x2: 6000, y2: y }))

/** Ducts by their ends, dampers by their place and size. */
const plan = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .flatMap(({ typeName, attrs }) => {
        const { start, end, length, width } = attrs.customedProps ?? {}
        // Only x is told, as the duct lies along y = 0 and only its ends move when a damper opens
        // it.
        if (typeName === 'airDuct') return [`${Math.round(start.x)} – ${Math.round(end.x)}`]
        const { x, y } = attrs.position ?? {}
        return typeName === 'ariValve' ? [`${Math.round(x)} ${Math.round(y)} ${length}×${width}`] : []
      })
      .sort(),
  )

test('a damper of the library opens the duct below, is changed after a double click, and leaves it whole', async () => {
  const duct = { start: p(0, 0), end: p(5000, 0), width: 800, height: 300, lineType: '送风' }
  const run: TestObject = { typeName: 'customBlockEntity', customType: 'airDuct', customedProps: duct }
  const { id } = await program.server.newDrawing([...frame, run])
  const user = await program.open(id, { width: 1200, height: 800 })
  const { page } = user
  await user.command('bzfm')
  // Clicks have to wait until the command holds a symbol of the library; the panel fills that in
  // some time after the command has started.
  await page.waitForFunction(() => {
    const cmd = window.VelmoraApp?.editor?.activeCmd as { jig?: { params?: { symbolId?: string } } } | undefined
    return cmd?.jig?.params?.symbolId
  })
  // The duct reaches 400 to either side of its axis, so this damper stands free and keeps its own
  // 300×400. The next click, 200 off the axis, is pulled onto it and takes the duct's width of
  // 800.
  await user.click(p(2000, 1800))
  await user.click(p(2000, 200))
  const alone = '2000 1800 300×400'
  // 300 long around x = 2000 leaves a gap from 1850 to 2150, which splits the one duct into two.
  await expect.poll(() => plan(user)).toEqual(['0 – 1850', '2000 0 300×800', alone, '2150 – 5000'])
  await user.move(p(4000, 100))
  await shot(user, 'dampers')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')

  // On the edge of the damper in the duct, away from the free one at y = 1800.
  const { x, y } = await user.at(p(2000, 400))
  await page.mouse.dblclick(x, y)
  const length = page.getByLabel('Length', { exact: true })
  await length.fill('600')
  await length.press('Enter')
  // The gap follows the new length: 2000 - 300 = 1700 and 2000 + 300 = 2300.
  await expect.poll(() => plan(user)).toEqual(['0 – 1700', '2000 0 600×800', alone, '2300 – 5000'])
  await shot(user, 'damperChanged')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')

  await user.click(p(2000, 400))
  await page.keyboard.press('Delete')
  // Without its damper the duct is one piece again. Deleting and joining are one step, so a single
  // undo brings back both the damper and the gap.
  await expect.poll(() => plan(user)).toEqual(['0 – 5000', alone])
  await page.keyboard.press('Control+z')
  await expect.poll(() => plan(user)).toEqual(['0 – 1700', '2000 0 600×800', alone, '2300 – 5000'])
  expect(user.errors).toEqual([])
})
