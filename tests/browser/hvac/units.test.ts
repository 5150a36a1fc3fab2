/*
 * Units are placed from the library, given another model, and then an outdoor one is chosen by the
 * indoor ones and set beside a wall. The single test is one long path: the models set in its
 * middle decide which outdoor unit is offered at its end. After each stage the units are read from
 * the drawing as short texts. Pictures are taken along the way if SHOTS names a folder.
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
const frame = [-1000, 4000].map((y): TestObject => ({ typeName: 'line', x1: -1000, y1: y, x2: 7000, y2: y }))

/** Units by their place, turn and model. */
const units = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? []).flatMap(({ typeName, attrs }) => {
      // Goes by the end of the type name, so indoor and outdoor units are both taken, and walls
      // and lines are not.
      if (!typeName.endsWith('Unit')) return []
      const { x, y } = attrs.position
      return [
        [typeName, Math.round(x), Math.round(y), Math.round(attrs.rotate) % 360, attrs.customedProps.type].join(' '),
      ]
    }),
  )

test('units of the library are placed, changed after a double click, and served by an outdoor one at a wall', async () => {
  const props = { start: p(0, 2500), end: p(6000, 2500), leftWidth: 100, rightWidth: 100 }
  const wall: TestObject = { typeName: 'customBlockEntity', customType: 'wall', customedProps: props }
  const { id } = await program.server.newDrawing([...frame, wall])
  const user = await program.open(id, { width: 1400, height: 900 })
  const { page } = user
  // The symbol can arrive after the command has started, so clicks in the drawing wait until the
  // running command holds one.
  const symbolIsThere = () =>
    page.waitForFunction(() => {
      const cmd = window.VelmoraApp?.editor?.activeCmd as { jig?: { params?: { symbolId?: string } } } | undefined
      return cmd?.jig?.params?.symbolId
    })
  const end = async () => {
    // Several presses, because an open field or a held unit may use up one before the command
    // ends.
    for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')
  }
  await user.command('snj')
  await symbolIsThere()
  await user.click(p(1500, 500))
  await user.click(p(3500, 500))
  await user.move(p(5000, 500))
  await shot(user, 'indoorHeld')
  await end()
  await expect.poll(() => units(user)).toEqual(['indoorUnit 1500 500 0 VC-28', 'indoorUnit 3500 500 0 VC-28'])

  // The unit was placed at 1500 500; the double click goes 420 above that place, onto its symbol.
  const { x, y } = await user.at(p(1500, 920))
  await page.mouse.dblclick(x, y)
  await page.getByLabel('Model', { exact: true }).click()
  await shot(user, 'indoorModels')
  await page.getByTitle('VC-112', { exact: true }).click()
  await expect.poll(() => units(user)).toEqual(['indoorUnit 1500 500 0 VC-112', 'indoorUnit 3500 500 0 VC-28'])
  await shot(user, 'indoorChanged')
  await end()

  await user.command('swj')
  await symbolIsThere()
  await page.getByLabel('Choose by indoor units').click()
  // The two corners, 500 -300 and 4500 1500, enclose both indoor units, at x 1500 and 3500.
  await user.click(p(500, -300))
  await user.move(p(4500, 1500))
  await shot(user, 'window')
  await user.click(p(4500, 1500))
  await user.move(p(3000, 3300))
  // The wall runs along y 2500 and is 100 wide to each side, so its upper face lies at 2600. The
  // 300 typed here lead to 2900, where the unit begins.
  await page.keyboard.press('w')
  await page.keyboard.type('300')
  await page.keyboard.press('Enter')
  await user.move(p(3000, 2650))
  await shot(user, 'besideWall')
  await user.click(p(3000, 2650))
  await end()
  // 14 kW; half of its 360 lies before its middle.
  await expect.poll(async () => (await units(user)).at(-1)).toBe('outdoorUnit 3000 3080 180 VO-160')
  await shot(user, 'outdoor')
  expect(user.errors).toEqual([])
})
