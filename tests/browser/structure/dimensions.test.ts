/*
 * Draws dimensions of columns and stirrups in a running editor and reads back what they measure.
 * Both tests share one program and one window on the heap `structure`, and each zooms to its own
 * region first. The column test takes back all the dimensions it drew, and the stirrup test relies
 * on that, since it expects its own lengths and no others.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow

beforeAll(async () => {
  program = await startProgram()
  const id = newHeap(program.server, 'structure')
  user = await program.open(id, { width: 1400, height: 900 })
})
// If the start fails, program is still undefined, and closing must not add an error of its own.
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Clicks are given in drawing coordinates, so the region has to be in view and drawn before
 * anything is aimed at.
 */
const look = async (box: Bbox) => {
  await user.page.evaluate((region) => window.VelmoraApp?.drawingView?.zoomByBbox(region), box)
  await user.rendered()
}
const asked = (prompt: string) => user.page.getByText(prompt).filter({ visible: true }).first().waitFor()
const start = async (command: string, prompt: string) => {
  await user.command(command)
  await asked(prompt)
}
/** What single dimensions and chains measure, in the order in which they were drawn. */
const lengths = () =>
  user.page.evaluate(() => {
    const entities = window.VelmoraApp?.drawing?.entities() ?? []
    // A single dimension is an entity with line points of its own, while a chain keeps its parts
    // in customedProps. Entities with neither add nothing, so a drawing without dimensions gives
    // an empty string.
    const items = entities.flatMap(({ typeName, attrs }) =>
      typeName === 'alignedDimension' ? [attrs] : (attrs.customedProps?.alignedDimensions ?? []),
    )
    return items.map(({ linePoint1: a, linePoint2: b }) => Math.round(Math.hypot(a.x - b.x, a.y - b.y))).join(' ')
  })

test('columns are measured from their axes on the sides to which the pointer goes', async () => {
  const { keyboard } = user.page
  await look({ minX: 3000, minY: -3000, maxX: 9000, maxY: 2500 })
  // A column that stands from 5800 to 6300 and from -500 to 300, and the axes through 6000 and 0.
  const select = async () => {
    for (const at of [p(5800, -300), p(6000, -2000), p(3500, 0)]) await user.click(at)
    await keyboard.press('Enter')
    await asked('Move the pointer')
  }
  await start('zdw', 'Select columns, and the axes')
  await select()
  await user.move(p(7000, 2000))
  await keyboard.press('Escape')
  expect(await lengths()).toBe('')

  await start('zdw', 'Select columns, and the axes')
  await select()
  await user.click(p(6400, -2600))
  // The axis x = 6000 parts the width from 5800 to 6300 into 200 and 300, and the axis y = 0 parts
  // the height from -500 to 300 into 500 and 300.
  const made = '200 300 500 300'
  await expect.poll(lengths).toBe(made)
  // The column takes its dimensions along, and the axis its part of them.
  const move = async (at: Point, offset: string) => {
    await user.click(at)
    for (const text of ['move', '0,0', offset]) await user.command(text)
    await keyboard.press('Escape')
  }
  await move(p(5800, -300), '100,-150')
  await expect.poll(lengths).toBe('100 400 650 150')
  // Only the axis moves, from 6000 to 5970, while the column stays between 5900 and 6400: 70 and
  // 430.
  await move(p(6000, 1500), '-30,0')
  await expect.poll(lengths).toBe('70 430 650 150')
  // Each undo takes back one step: the axis, then the column, then the dimensions themselves.
  for (const before of ['100 400 650 150', made, '']) {
    await keyboard.press('Control+z')
    await expect.poll(lengths).toBe(before)
  }

  await start('qzdw', 'Select the wall columns')
  await select()
  await user.click(p(7000, -2500))
  // The command goes on with the next column.
  await asked('Select the wall columns')
  await keyboard.press('Escape')
  const before = await lengths()
  // The order of the parts does not matter here. All have three digits, so sorting them as text is
  // enough.
  expect(before.split(' ').sort()).toEqual(['200', '300', '300', '500'])

  // Where the column goes its dimensions go along, though the leader of its number ends at a corner too.
  await user.click(p(5800, -300))
  await user.command('move')
  await user.command('0,0')
  await user.command('100,-100')
  await expect.poll(async () => (await lengths()).split(' ').sort().join()).toBe('100,200,400,600')
  await keyboard.press('Control+z')
  await expect.poll(lengths).toBe(before)
  await keyboard.press('Control+z')
  await expect.poll(lengths).toBe('')
  expect(user.errors).toEqual([])
})

test('the side of a detail that is clicked gets the dimension of its stirrup', async () => {
  await look({ minX: -800, minY: -9000, maxX: 1600, maxY: -7000 })
  const stirrups = () =>
    user.page.evaluate(
      () => window.VelmoraApp?.drawing?.entities().filter(({ layer }) => layer?.name === 'WCOL_DE_REINL').length,
    )
  await start('gjbz', 'Click on the side of the column')
  await user.click(p(250, -8000))
  await expect.poll(lengths).toBe('600')
  // The command is still running after the first side, so the second click needs no new start.
  await user.click(p(600, -7650))
  await expect.poll(lengths).toBe('600 600')
  expect(await stirrups()).toBe(4)
  expect(user.errors).toEqual([])
})
