/*
 * Puts a fan from the library into a duct and checks that its two soft connections and the gap in
 * the duct go along with everything done to it. The fan is placed, widened, copied away from the
 * duct and finally deleted, all in one drawing, so each list builds on the one before. Ducts are
 * told by their ends, fans and connections by place and width, in sorted order, which makes the
 * lists comparable after each step.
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

/** Ducts by their ends, fans and soft connections by their place and width. */
const plan = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .flatMap(({ typeName, attrs }) => {
        const { start, end, width } = attrs.customedProps ?? {}
        if (typeName === 'airDuct') return [`${Math.round(start.x)} – ${Math.round(end.x)}`]
        const { x, y } = attrs.position ?? {}
        // Soft connections have the type ariValve, so both names are needed to see the fan with
        // all its parts.
        return ['fan', 'ariValve'].includes(typeName) ? [`${typeName} ${Math.round(x)} ${Math.round(y)} ${width}`] : []
      })
      .sort(),
  )

test('a fan of the library stands in its duct with soft connections, is changed after a double click, and is copied', async () => {
  const duct = { start: p(0, 0), end: p(5000, 0), width: 800, height: 300, lineType: '送风' }
  const run: TestObject = { typeName: 'customBlockEntity', customType: 'airDuct', customedProps: duct }
  const { id } = await program.server.newDrawing([...frame, run])
  const user = await program.open(id, { width: 1400, height: 900 })
  const { page } = user
  await user.command('bzfj')
  await page.waitForFunction(() => {
    const cmd = window.VelmoraApp?.editor?.activeCmd as { jig?: { params?: { symbolId?: string } } } | undefined
    return cmd?.jig?.params?.symbolId
  })
  await user.move(p(1000, 2000))
  await shot(user, 'fanHeld')
  // 200 off the axis but still within the duct, which reaches 400 to each side, so the fan is set
  // onto y = 0.
  await user.click(p(2000, 200))
  // The gap reaches 700 to each side of 2000, from 1300 to 2700, with the connections centred 300
  // away from the fan. They have the fan's width of 400, not the 800 of the duct.
  await expect
    .poll(() => plan(user))
    .toEqual(['0 – 1300', '2700 – 5000', 'ariValve 1700 0 400', 'ariValve 2300 0 400', 'fan 2000 0 400'])
  await user.move(p(4000, 1500))
  await shot(user, 'fan')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')

  const { x, y } = await user.at(p(2000, 200))
  await page.mouse.dblclick(x, y)
  const width = page.getByLabel('Width', { exact: true })
  await width.fill('600')
  await width.press('Enter')
  // Only the width changes, for the fan and both connections alike; the gap depends on their
  // lengths and stays as it was.
  const changed = ['0 – 1300', '2700 – 5000', 'ariValve 1700 0 600', 'ariValve 2300 0 600', 'fan 2000 0 600']
  await expect.poll(() => plan(user)).toEqual(changed)
  await shot(user, 'fanChanged')
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')

  // The edge of the fan, now that it is 600 wide. Only the fan is picked, yet its connections have
  // to be copied too.
  await user.click(p(2000, 300))
  await user.command('copy')
  await user.click(p(2000, 0))
  await user.click(p(2000, 2000))
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')
  // Snapping decides where exactly: beside no duct, with both of its soft connections.
  await expect.poll(() => plan(user)).toHaveLength(8)
  // Five entities were there and three are added, which makes the 8 above. Taking away the known
  // five leaves the copy, wherever snapping has put it; sorting brings the fan to the end.
  const copy = (await plan(user)).filter((one) => !changed.includes(one))
  expect(copy.map((one) => one.split(' ')[0])).toEqual(['ariValve', 'ariValve', 'fan'])
  await shot(user, 'fanCopied')

  await user.click(p(2000, 300))
  await page.keyboard.press('Delete')
  // Deleting the fan takes its own connections along and joins the duct again from 0 to 5000,
  // while the copy keeps all three parts.
  await expect.poll(() => plan(user)).toEqual(['0 – 5000', ...copy])
  expect(user.errors).toEqual([])
})
