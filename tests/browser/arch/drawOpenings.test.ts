/*
 * Draws walls, puts doors, windows, holes and a lift into them and changes them afterwards through
 * the panel that a double click opens. Each test begins with walls of its own, because openings
 * need one to stand in. The openings are read from the page as short texts of number, place and
 * width, in the order they were placed. A second window shows what has reached the server, in the
 * last test even after the connection was cut for a while.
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
const frame = [0, 9000].map((y): TestObject => ({ typeName: 'line', x1: 0, y1: y, x2: 14_000, y2: y }))

/** Number, place and width of what stands in the walls. */
const openingsOf = (user: EditorWindow) =>
  user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'customDoorWindow')
      .map(({ attrs: { position, customedProps } }) =>
        [customedProps.tag, ...[position.x, position.y, customedProps.width].map(Math.round)].join(' '),
      ),
  )

/** Clicks from corner to corner; an "a" in between makes the next wall round. */
async function drawWalls(user: EditorWindow, steps: readonly ([number, number] | 'a')[]): Promise<void> {
  // The panel must be open before the first corner is clicked. The two Escapes at the end leave
  // the command, so the next one starts afresh.
  await user.command('wa')
  await user.page.getByLabel('Width on the left').waitFor()
  for (const step of steps)
    if (step === 'a') await user.page.keyboard.press('a')
    else await user.click({ x: step[0], y: step[1] })
  await user.page.keyboard.press('Escape')
  await user.page.keyboard.press('Escape')
}

test('doors and windows go into straight and round walls, change by a double click, and others see them', async () => {
  const { id } = await program.server.newDrawing(frame)
  const [user, other] = [await program.open(id), await program.open(id)]
  const { page } = user
  // After the "a" the wall needs two points, its end at 6000,6000 and one it passes through,
  // 9000,7000. The door put in there later therefore stands at y 7000.
  await drawWalls(user, [[5000, 1000], [12_000, 1000], [12_000, 6000], 'a', [6000, 6000], [9000, 7000]])
  await user.command('dw')
  await page.getByLabel('Threshold height').waitFor()
  await page.getByRole('option', { selected: true }).waitFor()
  // The click is 50 beside the middle of the wall, yet the door is expected exactly on it, at y
  // 1000.
  await user.click({ x: 7000, y: 1050 })
  await user.click({ x: 9000, y: 6950 })
  // The first door covers 6550 to 7450. Another of 900 around 7500 would begin at 7050, so it is
  // refused and must not show up in the list below.
  await user.click({ x: 7500, y: 1050 })
  await page.getByText('There is no room here for a width of 900').first().waitFor()
  await page.getByText('Window', { exact: true }).click()
  await page.getByRole('option', { selected: true }).waitFor()
  // Esc closes an open list alone.
  await page.getByRole('combobox', { name: 'Folder' }).click()
  await page.getByRole('tree').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('tree').waitFor({ state: 'hidden' })
  await page.getByLabel('Place', { exact: true }).click()
  await page.getByText('Evenly in the stretch').click()
  await user.click({ x: 12_000, y: 3000 })
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  // Only what the clicks fix is compared exactly. Where the door sits along the round wall and how
  // the windows share out the stretch is left open by the patterns.
  expect(await openingsOf(user)).toEqual([
    'M0921 7000 1000 900',
    expect.stringMatching(/^M0921 \d+ 7000 900$/),
    ...Array(2).fill(expect.stringMatching(/^C1515 12000 \d+ 1500$/)),
  ])

  // The mouse needs a point on the page, not in the drawing. This one is 600 off the wall and
  // within the width of the door, so it meets the door and not the wall.
  const { x, y } = await user.at({ x: 6600, y: 1600 })
  await page.mouse.dblclick(x, y)
  const width = page.getByLabel('Width', { exact: true })
  await width.fill('1200')
  await width.press('Enter')
  // The number follows the width: 900 gives M0921 and 1200 gives M1221.
  await expect.poll(async () => (await openingsOf(other))[0]).toBe('M1221 7000 1000 1200')
  // Over itself it is no change: not to 120, which is on the way there, nor to what was typed into an emptied field.
  for (const keys of ['1200', '7']) {
    await width.click()
    await page.keyboard.press('Control+a')
    await page.keyboard.type(keys)
    if (keys === '7') await page.keyboard.press('Backspace')
    await page.keyboard.press('Enter')
  }
  await page.keyboard.press('Escape')
  // One undo has to lead straight from 1200 back to 900; a step left by the typing above would be
  // undone in its place.
  await page.keyboard.press('Control+z')
  await expect.poll(async () => (await openingsOf(other))[0]).toBe('M0921 7000 1000 900')
})

test('kinds of holes are chosen from their pictures, before and after they are placed', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const { page } = user
  const kinds = () =>
    page.evaluate(() =>
      window.VelmoraApp?.drawing
        ?.getModelsByTypeName('customDoorWindow')
        .map(({ attrs }) => attrs.customedProps.holeType),
    )
  await drawWalls(user, [
    [5000, 1000],
    [12_000, 1000],
  ])
  await user.command('dw')
  await page.getByText('Hole', { exact: true }).click()
  await page.getByRole('option', { name: 'Crossed out' }).click()
  await user.click({ x: 8000, y: 1050 })
  // The kind is read from the object itself, so the picture chosen in the list is shown to have
  // reached the drawing.
  await expect.poll(kinds).toEqual(['crossed'])
  await page.keyboard.press('Escape')

  const { x, y } = await user.at({ x: 8000, y: 1100 })
  await page.mouse.dblclick(x, y)
  // The panel must open with the kind the hole really has, not with the one chosen last or the
  // first of the list.
  await page.getByRole('option', { name: 'Crossed out', selected: true }).waitFor()
  const picture = page.locator('.opening-picture')
  const before = await picture.getAttribute('src')
  await page.getByRole('option', { name: 'Open below' }).click()
  await expect.poll(kinds).toEqual(['lintel'])
  // The picture is loaded anew after the change, so its source is polled until it differs from the
  // one noted before.
  await expect.poll(() => picture.getAttribute('src')).not.toBe(before)
})

test('a lift stands in its shaft; without a connection openings go on with the symbols that are there', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const { page } = user
  await drawWalls(user, [
    [8000, 1000],
    [12_000, 1000],
    [12_000, 3200],
    [8000, 3200],
    [8000, 1000],
  ])
  // A wall in the middle divides the room into two shafts, and the lift goes into the left one.
  await drawWalls(user, [
    [10_000, 1000],
    [10_000, 3200],
  ])
  await user.command('elv')
  await page.getByLabel('Width of the car').waitFor()
  // The first two points are opposite corners inside the shaft, the third lies on the wall that
  // gets the door, and the fourth is on the far side.
  for (const [cx, cy] of [
    [8100, 1100],
    [9900, 3100],
    [9000, 1000],
    [9000, 3000],
  ])
    await user.click({ x: cx, y: cy })
  await expect.poll(() => openingsOf(user)).toEqual(['DM0921 9000 1000 900'])
  await page.keyboard.press('Escape')

  await user.command('dw')
  await page.getByLabel('Threshold height').waitFor()
  // The symbol of the door has to be loaded before the connection is cut, since the door is placed
  // without one.
  await page.getByRole('option', { selected: true }).waitFor()
  await page.context().setOffline(true)
  await user.click({ x: 11_000, y: 1000 })
  await page.getByText('Window', { exact: true }).click()
  // The windows cannot be fetched any more, which is reported, but the next click must still place
  // one.
  await page.getByText('The library could not be read.').waitFor()
  await user.click({ x: 11_000, y: 3200 })
  await page.keyboard.press('Escape')
  await page.context().setOffline(false)
  // This window opens only after the connection is back, so it can know the two openings only from
  // the server.
  const other = await program.open(id)
  // Reconnecting and sending what was held back may take a while, hence the longer limit.
  await expect
    .poll(() => openingsOf(other), { timeout: 30_000 })
    .toEqual(['DM0921 9000 1000 900', 'M0921 11000 1000 900', 'C1515 11000 3200 1500'])
})
