/*
 * Builds a net of axes, turns it into walls, and then edits walls and pillars by command, panel
 * and double click, in part while a colleague changes the same drawing. Entities are read back as
 * plain records and reduced to strings or rows of rounded numbers. For walls these don't depend on
 * the direction of drawing, so an expectation can name a wall by its coordinates. Both tests set
 * out from the same plan, each in a new drawing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** Gives the view its size. */
const frame = [0, 12_000].map((y): TestObject => ({ typeName: 'line', x1: 0, y1: y, x2: 18_000, y2: y }))
const size = { width: 1300, height: 850 }

const recordsOf = (user: EditorWindow, typeName: string) =>
  user.page.evaluate(
    (type) =>
      (window.VelmoraApp?.drawing?.entities() ?? [])
        .filter((entity) => entity.typeName === type)
        .map(({ attrs }) => ({ ...JSON.parse(JSON.stringify({ ...attrs, ...attrs.customedProps })) })),
    typeName,
  )
/** To the right or upwards, whichever way they were made. */
const wallsOf = async (user: EditorWindow) =>
  (await recordsOf(user, 'wall')).map(({ type, start, end, leftWidth, rightWidth }) => {
    // Left and right change places with the direction, so the widths are swapped together with the
    // ends. A wall from (10,000, 6000) down to (10,000, 3000) has a sum of −3000 and is written
    // from its lower end.
    const isForward = end.x - start.x + end.y - start.y > 0
    const [from, to] = isForward ? [start, end] : [end, start]
    const widths = isForward ? [leftWidth, rightWidth] : [rightWidth, leftWidth]
    return [type, ...[from.x, from.y, to.x, to.y, ...widths].map(Math.round)].join(' ')
  })
const pillarsOf = async (user: EditorWindow) =>
  (await recordsOf(user, 'pillar')).map(({ position, rotate, horizontalSpace }) =>
    [position.x, position.y, rotate, horizontalSpace].map(Math.round),
  )

/** Two bays of 4000 by two of 3000, from (6000, 3000), with walls along all axes. */
async function plan(user: EditorWindow) {
  const { page } = user
  await user.command('axn')
  await page.getByLabel('Bays below').fill('2*4000')
  await page.keyboard.press('Tab')
  await page.getByLabel('Depths left').fill('2*3000')
  await page.keyboard.press('Tab')
  await user.click({ x: 6000, y: 3000 })
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')
  await user.command('ltw')
  await page.getByLabel('Outside the axis').waitFor()
  // The word is an answer to the running command, not a command of its own; Enter ends the choice.
  await user.command('all')
  await page.keyboard.press('Enter')
}

test('a net becomes walls; they are rounded at a corner while a colleague looks on, and erases one', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, size)
  const other = await program.open(id, size)
  const { page } = user
  await plan(user)
  const walls = await wallsOf(user)
  // Three axes each way with two bays along each: 3 × 2 + 3 × 2 = 12.
  expect(walls).toHaveLength(12)
  // Upwards the outside of the first axis is on its left.
  expect(walls).toContain('line 6000 3000 6000 6000 200 100')
  expect(walls).toContain('line 10000 3000 10000 6000 100 100')
  await expect.poll(() => wallsOf(other)).toEqual(walls)

  await user.command('wch')
  await page.getByLabel('Radius').waitFor()
  await user.command('r')
  await user.command('1500')
  // Both points lie 1500, the radius, from the corner at (6000, 3000), one on each of its walls.
  await user.click({ x: 7500, y: 3000 })
  await user.move({ x: 6000, y: 4500 })
  await user.click({ x: 6000, y: 4500 })
  const rounded = await wallsOf(user)
  expect(rounded.filter((wall) => wall.startsWith('arc'))).toHaveLength(1)
  await expect.poll(() => wallsOf(other)).toEqual(rounded)

  await user.command('wch')
  await user.click({ x: 12_000, y: 9000 })
  await other.click({ x: 12_000, y: 9200 })
  await other.page.keyboard.press('Delete')
  // Twelve walls and the arc, less the one that was erased.
  await expect.poll(() => wallsOf(user)).toHaveLength(12)
  await user.move({ x: 14_000, y: 8000 })
  // The wall picked first for this corner is gone by now, so the command has to say so instead of
  // rounding.
  await page.getByText('Somebody else has erased the wall').first().waitFor()
  await page.keyboard.press('Escape')

  // A double click opens the values of a wall, which runs downwards; Enter makes one step of what was changed.
  const { x, y } = await user.at({ x: 10_100, y: 4000 })
  await page.mouse.dblclick(x, y)
  await page.getByLabel('Width on the left').fill('150')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  // The left width of a wall that runs downwards appears as the right one here.
  await expect.poll(() => wallsOf(other)).toContain('line 10000 3000 10000 6000 100 150')
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('pillars are placed, changed together and moved to a face; a corner pillar gets legs in its panel', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, size)
  const { page } = user
  await plan(user)
  await user.command('pil')
  await page.getByText('Off center, up').waitFor()
  // The third click meets the pillar of the first and is refused, so two are left to be changed.
  for (const x of [6000, 10_000, 6000]) await user.click({ x, y: 9000 })
  await page.getByText('There is a column here already').waitFor()
  await page.keyboard.press('Escape')

  await user.command('pile')
  await user.command('all')
  await page.keyboard.press('Enter')
  await page.getByLabel('Width', { exact: true }).fill('600')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  expect(await pillarsOf(user)).toEqual([
    [6000, 9000, 0, 600],
    [10_000, 9000, 0, 600],
  ])

  // Their upper edges go to the outer face of the upper wall.
  await user.command('pila')
  await user.click({ x: 8000, y: 9180 })
  await user.command('all')
  await page.keyboard.press('Enter')
  await user.move({ x: 10_150, y: 8800 })
  await user.click({ x: 10_150, y: 8800 })
  await page.keyboard.press('Escape')
  // The edge clicked at 8800 comes to the outer face of the wall at 9200, so both centres go up by
  // 400.
  expect((await pillarsOf(user)).map(([, y]) => y)).toEqual([9400, 9400])
  await page.keyboard.press('Control+z')
  await expect.poll(async () => (await pillarsOf(user)).map(([, y]) => y)).toEqual([9000, 9000])

  await user.command('pilc')
  await user.click({ x: 13_800, y: 3100 })
  // The corner is 300 wide, 200 outside and 100 inside the axes, so a leg of 100 is too short. The
  // panel stays open and takes the next value.
  await page.getByLabel('A Length').fill('100')
  await page.keyboard.press('Enter')
  await page.getByText('A leg is at least as long as its corner is wide.').waitFor()
  await page.keyboard.press('Escape')
  await page.getByLabel('A Length').fill('1200')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'OK' }).click()
  const [corner] = await recordsOf(user, 'customCornerPillar')
  // This is the middle of the corner, which reaches from 13,900 to 14,200 in x and from 2800 to
  // 3100 in y.
  expect(corner.position).toEqual({ x: 14_050, y: 2950 })
  const lengths = corner.dataArray.map(({ startPoint: a, endPoint: b }: { startPoint: any; endPoint: any }) =>
    Math.round(Math.hypot(a.x - b.x, a.y - b.y)),
  )
  // The legs are measured from that middle: 1200 less half of the corner's 300 is 1050. The other
  // leg keeps the length the panel offered.
  expect(lengths).toEqual([1050, 500])

  // It opens again by a double click.
  const { x, y } = await user.at({ x: 13_700, y: 2800 })
  await page.mouse.dblclick(x, y)
  await page.getByLabel('B Length').waitFor()
  await page.keyboard.press('Escape')
  expect(user.errors).toEqual([])
})
