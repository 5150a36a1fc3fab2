/*
 * Edits the sample plan with mouse and keyboard, then looks at its sheet. The first test reads the
 * results from the entities in the page and takes its three changes back with three undos, so the
 * second one meets the plan as it was. The second judges by the colours of pixels, because what a
 * viewport hides is still among the entities.
 */
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import type { Point } from '#geometry/base/types.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

/** What a newcomer tries on a drawing of lines. */

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const { body: all } = await program.server.ask(drawingEndpoints.drawings)
  const id = all.find(({ name }) => name === 'Sample floor plan')?.id as string
  user = await program.open(id, { width: 1600, height: 900 })
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })

test('a door is moved, a title rewritten, and the hatch of a wall follows its corner', async () => {
  const { page } = user
  // The door of the larger bedroom, by its leaf.
  await user.click(p(4430, 3900))
  await user.command('m')
  await user.click(p(4500, 4380))
  await user.click(p(4200, 4380))
  // The mouse of the page needs screen coordinates, so the point of the drawing is converted
  // first.
  const title = await user.at(p(14_500, -1800))
  await page.mouse.dblclick(title.x, title.y)
  await page.waitForSelector('.text-editor-field:focus', { state: 'attached' })
  await page.keyboard.press('Control+a')
  await page.keyboard.type('My first plan')
  await user.click(p(13_000, 1000))
  await page.keyboard.press('Escape')
  // The edge of the wall, then its corner in the living room.
  for (const [x, y] of [
    [6000, 4380],
    [4920, 4380],
    [5220, 4380],
  ])
    await user.click(p(x, y))
  await page.keyboard.press('Escape')

  const seen = () =>
    page.evaluate(() => {
      const entities = window.VelmoraApp?.drawing?.entities() ?? []
      const on = (layer: string) => entities.filter((entity) => entity.layer?.name === layer)
      const area = (hatch: unknown) => Math.round((hatch as DbHatch).getArea() / 1000)
      return {
        doors: on('Doors').map(({ attrs }) => Math.round(attrs.position?.x)),
        title: JSON.parse(on('Titles')[0].attrs.delta)[0].insert,
        hatched: on('Wall hatch').reduce((sum, hatch) => sum + area(hatch), 0),
      }
    })
  // `arrayContaining` lets the layer hold other doors, whose places don't matter here.
  const before = { doors: expect.arrayContaining([4500]), title: 'Ground floor plan' }
  await expect.poll(seen).toMatchObject({ doors: expect.arrayContaining([4200]), title: 'My first plan' })
  // Read before the undo, so that the difference below is what the corner alone added. Moving it
  // from 4920 to 5220 adds 300 × 4260 / 2 = 639 000, or 639 after the division in `area`. With -1
  // digits `toBeCloseTo` accepts a difference below 5, which takes up rounding.
  const { hatched } = await seen()
  await page.keyboard.press('Control+z')
  // The corner was the tip of a triangle along the wall between both rooms, 4260 long.
  await expect.poll(async () => hatched - (await seen()).hatched).toBeCloseTo((300 * 4260) / 2 / 1000, -1)
  // Undo runs backwards: the corner is already back, now the title follows and then the door.
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+z')
  await expect.poll(seen).toMatchObject(before)
})

test('the sheet shows the plan and a detail, each with layers of its own', async () => {
  await user.page.getByRole('tab', { name: 'A3' }).click()
  await user.rendered()
  // Both convert a point of the plan to the sheet, at 1:100 here and 1:20 below. The plan point
  // 5000, 7600 lands in the detail at 107 + 230 / 20 = 118.5 and 76 + 220 / 20 = 87.
  const inPlan = (x: number, y: number) => p(172 + (x - 9550) / 100, 217 + (y - 3130) / 100)
  const inDetail = (x: number, y: number) => p(107 + (x - 4770) / 20, 76 + (y - 7380) / 20)
  /** Dimensions are green. */
  const isGreen = async (point: Point) => {
    // The margin of 40 keeps grey and white lines, whose channels are nearly equal, from passing
    // as green.
    const [red, green, blue] = await user.color(point)
    return green > red + 40 && green > blue + 40
  }
  const brightness = async (point: Point) => Math.max(...(await user.color(point)))
  // The width of the house, and where the washbasin stands.
  expect([await isGreen(inPlan(3000, -2440)), await isGreen(inPlan(5000, 7600))]).toEqual([true, false])
  expect(await isGreen(inDetail(5000, 7600))).toBe(true)
  // The edge between two wardrobes.
  expect(await brightness(inPlan(2900, 7060))).toBeGreaterThan(100)
  expect(await brightness(inDetail(3180, 7060))).toBeLessThan(80)
  expect(user.errors).toEqual([])
})
