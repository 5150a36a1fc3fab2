/*
 * Checks how points are found in the drawing: marks at ends, guide lines, the coordinates shown, a
 * snap for a single point, and the commands offered while one types. The pointer is mostly put a
 * little beside the point that is meant, so exact coordinates in the finished line prove that the
 * snap was used. Places are given in units of the drawing and turned into pixels by the helper
 * window. Marks and guide lines are only painted, so they are recognised by the colour of single
 * pixels.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** As long as it takes to make a point a tracking point. */
const rest = (user: EditorWindow) => user.page.waitForTimeout(400)

/**
 * Ends of the entities in the order of the drawing: new lines come after those the test began
 * with, and a circle gives only undefined values.
 */
const lines = (user: EditorWindow) =>
  user.page.evaluate(() =>
    window.VelmoraApp?.drawing?.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2]),
  )

/** Green marks stand about a point, a few pixels away. */
async function isMarked(user: EditorWindow, at: Point): Promise<boolean> {
  // The size of one screen pixel in units of the drawing: at a scale of 0.5 it is 2, and the place
  // looked at lies 12 units to the side.
  const pixel = 1 / (await user.scale())
  const [red, green] = await user.color({ x: at.x - 6 * pixel, y: at.y + 3 * pixel })
  return green > 200 && red < 100
}

test('lines begin at ends, follow guide lines and meet where they cross', async () => {
  const { id } = await program.server.newDrawing([
    { typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0 },
    { typeName: 'line', x1: 200, y1: 100, x2: 500, y2: 400 },
  ])
  const user = await program.open(id)
  const label = user.page.locator('.snapInfo')

  await user.command('l')
  await user.move({ x: 204, y: 103 })
  expect(await isMarked(user, { x: 200, y: 100 })).toBe(true)
  await rest(user)
  await user.move({ x: 350, y: 102 })
  // The pointer is 2 units off the horizontal through 200, 100 and is drawn onto it, which makes
  // the distance exactly 150 at 0°.
  await expect.poll(() => label.textContent()).toBe('Endpoint: 150.00 < 0°')
  expect(await isMarked(user, { x: 200, y: 100 })).toBe(false)
  // Dashes and gaps.
  const pixel = 1 / (await user.scale())
  // Twelve samples, two pixels apart, along the guide line at y = 100. Some must be blue and some
  // not, which gives a set of two values.
  const along = await Promise.all([...Array(12).keys()].map((i) => user.color({ x: 700 + 2 * i * pixel, y: 100 })))
  expect(new Set(along.map(([, , blue]) => blue > 150)).size).toBe(2)

  await user.move({ x: 502, y: 397 })
  // The end at 500, 400 becomes a second tracking point, with a vertical guide line at x = 500.
  await rest(user)
  // Close to where the two guide lines cross, so the line begins at 500, 100. The next click lies
  // near y = 0 and ends it on the first line.
  await user.click({ x: 498, y: 103 })
  await user.click({ x: 502, y: 3 })
  await user.page.keyboard.press('Enter')
  await expect.poll(async () => (await lines(user))?.[2]).toEqual([500, 100, 500, 0])
  expect(await label.isVisible()).toBe(false)
  expect(user.errors).toEqual([])
})

test('coordinates are those under a resting pointer, also after the view or the axes have changed', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 500 }])
  const user = await program.open(id)
  const { page } = user
  const status = page.locator('.coordinates')
  // Kept in pixels of the page, so the pointer rests while the drawing moves beneath it.
  const pointer = await user.at({ x: 700, y: 100 })
  await page.mouse.move(pointer.x, pointer.y)
  // Expects the status bar to show the place under the pointer, counted from the given origin:
  // with 100, 50 as origin, a point at 700, 100 reads 600.00, 50.00.
  const isTrue = async (origin = { x: 0, y: 0 }) => {
    const { x, y } = await user.pointAt(pointer)
    await expect.poll(() => status.textContent()).toBe(`${(x - origin.x).toFixed(2)}, ${(y - origin.y).toFixed(2)}`)
    return x
  }
  const before = await isTrue()
  // Half as large.
  for (const text of ['z', 's', '0.5']) await user.command(text)
  // The view must really have changed before the next comparison, or the old coordinates would
  // still be right.
  await expect.poll(async () => Math.abs((await user.pointAt(pointer)).x - before)).toBeGreaterThan(10)
  await isTrue()
  for (const text of ['ucs', '100,50', '']) await user.command(text)
  await isTrue({ x: 100, y: 50 })
  expect(user.errors).toEqual([])
})

test('a click takes what is marked, also after turns of the wheel, and the status bar names it', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 500 }])
  const user = await program.open(id)
  const { mouse } = user.page
  const end = { x: 1000, y: 500 }
  const status = user.page.locator('.coordinates')
  await user.command('l')
  const { x, y } = await user.at(end)
  // Whole pixels, a little to the left of the end and below it: near enough to be caught, but not
  // on it.
  const pointer = { x: Math.round(x) - 5, y: Math.round(y) + 6 }
  await user.move({ x: 300, y: 400 })
  await expect.poll(() => status.textContent()).toMatch(/\d/)
  await mouse.move(pointer.x, pointer.y)
  await expect.poll(() => isMarked(user, end)).toBe(true)
  // The status bar gives the marked end, not the place of the pointer beside it.
  await expect.poll(() => status.textContent()).toBe('1000.00, 500.00')
  // From here on the end is too far away.
  for (let i = 0; i < 6; i++) await mouse.wheel(0, -100)
  await user.frames()
  await expect.poll(() => isMarked(user, end)).toBe(false)
  // With nothing marked, the coordinates are those under the pointer itself.
  const beside = await user.pointAt(pointer)
  await expect.poll(() => status.textContent()).toBe(`${beside.x.toFixed(2)}, ${beside.y.toFixed(2)}`)
  for (let i = 0; i < 6; i++) await mouse.wheel(0, 100)
  await user.frames()
  await expect.poll(() => isMarked(user, end)).toBe(true)
  // Pressed without any movement, because a move would look for the mark anew and hide a stale one
  // left by the wheel.
  await mouse.down()
  await mouse.up()
  await user.click({ x: 500, y: 450 })
  await user.page.keyboard.press('Enter')
  await expect.poll(async () => (await lines(user))?.[1]?.slice(0, 2)).toEqual([1000, 500])
  expect(user.errors).toEqual([])
})

test('one point can have a snap of its own, chosen with Shift and the right button', async () => {
  const { id } = await program.server.newDrawing([
    { typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0 },
    { typeName: 'circle', cx: 700, cy: 200, radius: 100 },
  ])
  const user = await program.open(id)
  await user.command('l')
  await user.click({ x: 600, y: 400 })
  const { x, y } = await user.at({ x: 300, y: 300 })
  // Shift has to be held during the click; a right click without it confirms, as Enter does.
  await user.page.keyboard.down('Shift')
  await user.page.mouse.click(x, y, { button: 'right' })
  await user.page.keyboard.up('Shift')
  await user.page.getByRole('menuitem', { name: 'Tangent' }).click()
  await user.click({ x: 603, y: 220 })
  await user.page.keyboard.press('Enter')
  // From 600, 400 the vertical touches the circle at its left end, 700 - 100 = 600, at the height
  // of the centre, 200. The values are rounded because a calculated tangent may be off by a
  // fraction.
  await expect.poll(async () => (await lines(user))?.[2]?.map(Math.round)).toEqual([600, 400, 600, 200])
  expect(user.errors).toEqual([])
})

test('commands are offered while one types, and started from the list', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0 }])
  const user = await program.open(id)
  const { keyboard } = user.page
  await user.move({ x: 500, y: 100 })
  await keyboard.type('li')
  const options = user.page.getByRole('option')
  // The short form L and the name Line stand together in one option, hence the doubled letter.
  await expect.poll(() => options.allTextContents()).toContain('LLine')
  await keyboard.type('n')
  // Half a name might mean several commands, so the list waits.
  await keyboard.press('Enter')
  // A command begun by mistake gets time to show before its absence is checked.
  await user.frames()
  expect(await user.page.evaluate(() => window.VelmoraApp?.editor?.activeCmd)).toBeUndefined()
  await keyboard.type('e')
  await keyboard.press('Enter')
  await expect.poll(() => user.page.locator('.commandNameBox').textContent()).toBe('Line')
  expect(await options.count()).toBe(0)
  await keyboard.press('Escape')
  await keyboard.type('pol')
  // Matching the whole text keeps out other options that merely contain the word.
  await options.filter({ hasText: /^PLPolyline$/ }).click()
  await expect.poll(() => user.page.locator('.commandNameBox').textContent()).toBe('Polyline')
  await keyboard.press('Escape')
  await keyboard.type('l')
  // With a letter typed, the right button starts the command as Enter would.
  await user.click({ x: 500, y: 100 }, 'right')
  await expect.poll(() => user.page.locator('.commandNameBox').textContent()).toBe('Line')
  expect(user.errors).toEqual([])
})

test('information under the pointer keeps its look, but nothing of it runs', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0 }])
  const user = await program.open(id)
  const html = await user.page.evaluate(() => {
    const box = (window.VelmoraApp?.editor as any)?.hoverInformationBox
    box.setContent(
      '<b onclick="x()">A</b><img src=x onerror="document.title=1"><script>1</script><a href="x">&lt;b&gt;</a>',
    )
    return box.el.innerHTML
  })
  // The bold type stays without its handler, the image and the script are gone, and of the link
  // only the text is left. That text remains escaped, so it is shown as written and does not
  // become a tag.
  expect(html).toBe('<b>A</b>&lt;b&gt;')
})
