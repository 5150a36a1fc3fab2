/*
 * Drives zoom, pan, plan and undo in a browser window and compares the part of the drawing then
 * visible with computed numbers. The tests share one program, one drawing and one window, so what
 * a test leaves behind reaches the next. A zoom to the extents and an emptied history give each
 * test a known start; the turned plan, the connection and the screen scaling are put back by the
 * tests that change them. Many expected values are polled, because the view may still be changing
 * when a key press returns.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  // The three lines span 0 to 1000 by 0 to 500. The short one, from 800 to 900 at y 400, is what
  // the window zoom frames and the last test clicks.
  const line = { typeName: 'line' as const, x1: 0, y1: 0, x2: 1000, y2: 0 }
  const { id } = await program.server.newDrawing([
    line,
    { ...line, y2: 500 },
    { ...line, x1: 800, x2: 900, y1: 400, y2: 400 },
  ])
  user = await program.open(id)
})
afterAll(() => program?.close())

/** The middle of the canvas and how many units lie across it. */
const seen = () =>
  user.page.evaluate(() => {
    const view = window.VelmoraApp?.drawingView
    if (!view) throw new Error('There is no drawing')
    const { minX, minY, maxX, maxY } = view.viewBbox
    return [(minX + maxX) / 2, (minY + maxY) / 2, maxX - minX]
  })
/**
 * Gives matchers that work inside toEqual; 3 digits let a value be off by less than 0.0005.
 */
const near = (values: number[]) => values.map((value) => expect.closeTo(value, 3))
const history = () =>
  user.page.evaluate(() => window.VelmoraApp?.editor?.drawing.operationHistory.actions.map((a) => a.commandName))

/** Types a command and waits for its first question. */
async function start(text: string): Promise<void> {
  await user.command(text)
  // A click sent before the jig is there could come too early for the command to take it as an
  // answer.
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: object } | undefined)?.jig)
}

beforeEach(async () => {
  await user.page.evaluate(() => {
    // The view is set before the history is cleared, so a step that the zoom might leave is
    // neither counted nor undone by a test.
    window.VelmoraApp?.drawingView?.zoomExtent()
    window.VelmoraApp?.editor?.drawing.operationHistory.clear()
  })
})

test('a window is seen larger, and the view before comes back exactly, also without a connection', async () => {
  const before = await seen()
  await start('z')
  // The corners span 140 by 40 around 850, 400. The width decides as long as the canvas is less
  // than 3.5 times as wide as high, hence the bounds of 140 and 170 for the visible width.
  await user.click({ x: 780, y: 380 })
  await user.click({ x: 920, y: 420 })
  const after = await seen()
  // Clicks go to whole pixels.
  expect(Math.hypot(after[0] - 850, after[1] - 400)).toBeLessThan(3)
  expect(after[2]).toBeGreaterThan(140)
  expect(after[2]).toBeLessThan(170)
  await user.page.context().setOffline(true)
  for (const [key, expected] of [
    ['Control+z', before],
    ['Control+y', after],
    ['Control+z', before],
  ] as const) {
    await user.page.keyboard.press(key)
    await expect.poll(seen).toEqual(near(expected))
  }
  await expect.poll(() => user.page.locator('.commandLineBox').textContent()).toContain('Undo Zoom')
  await user.page.context().setOffline(false)
  // Of what the page would have liked to fetch meanwhile.
  user.errors.length = 0
})

test('every way is typed, and leaves one step', async () => {
  const whole = await seen()
  const width = await user.page.evaluate(() => window.VelmoraApp?.drawingView?.canvasSize.width ?? 0)
  const height = await user.page.evaluate(() => window.VelmoraApp?.drawingView?.canvasSize.height ?? 0)
  await user.command('z')
  await user.command('s')
  // 0 is not accepted as a scale: the command goes on asking, and the 2 then halves the visible
  // width around the same middle.
  await user.command('0')
  await user.command('2')
  await expect.poll(seen).toEqual(near([whole[0], whole[1], whole[2] / 2]))
  await user.command('z')
  await user.command('c')
  await user.command('100,200')
  await user.command('50')
  await expect.poll(seen).toEqual(near([100, 200, (50 * width) / height]))
  await user.command('z')
  await user.command('w')
  await expect.poll(() => user.page.locator('.edgeMessageHint').textContent()).toBe('')
  await user.page.keyboard.press('Escape')
  // The other corner counts from the first one.
  await user.command('z')
  await user.command('100,200')
  // Added to 100, 200 this gives 200, 250, so the middle is 150, 225.
  await user.command('100,50')
  await expect.poll(async () => (await seen()).slice(0, 2)).toEqual(near([150, 225]))
  await user.command('zp')
  await user.command('z')
  await user.command('o')
  await user.page.keyboard.press('Escape')
  await user.command('ze')
  await expect.poll(seen).toEqual(near(whole))
  await user.command('zp')
  await expect.poll(seen).toEqual(near([100, 200, (50 * width) / height]))
  // The six are scale, centre, window, previous, extents and previous; the two commands ended with
  // Escape leave no step.
  expect(await history()).toEqual(new Array(6).fill('ZoomCmd'))
  expect(user.errors).toEqual([])
})

test('the left button moves the view while it is asked to', async () => {
  const [x, y, width] = await seen()
  await start('p')
  const from = await user.at({ x: 500, y: 250 })
  await user.page.mouse.move(from.x, from.y)
  await user.page.mouse.down()
  // Has to be computed before the pointer moves, since the view then shifts under it. Dragging
  // from 500 to 400 takes the middle about 100 to the right; the 90 below allows for whole pixels.
  const to = await user.at({ x: 400, y: 250 })
  await user.page.mouse.move(to.x, to.y, { steps: 3 })
  await user.page.mouse.up()
  const moved = await seen()
  expect(moved[0]).toBeGreaterThan(x + 90)
  expect(moved.slice(1)).toEqual(near([y, width]))
  await user.page.keyboard.press('Escape')
  await user.page.mouse.move(from.x, from.y)
  await user.page.mouse.down()
  await user.page.mouse.move(to.x, to.y)
  await user.page.mouse.up()
  await user.page.keyboard.press('Escape')
  expect(await seen()).toEqual(moved)
})

test('the plan is turned to the axes in which one works, and back with undo', async () => {
  const turned = () => user.page.evaluate(() => window.VelmoraApp?.drawingView?.twistAngle)
  const before = await seen()
  await start('ucs')
  // An origin, a point on the x axis and an empty answer for the rest. The axis runs through 1000,
  // 1000 and so stands at 45 degrees, the pi / 4 expected below.
  for (const text of ['0,0', '1000,1000', '']) await user.command(text)
  await start('plan')
  await user.page.keyboard.press('Enter')
  await expect.poll(turned).toBeCloseTo(Math.PI / 4)
  // On the turned plan these are corners of a window that lies level on the screen.
  await start('z')
  // Along the turned axes the difference of 100 by 200 measures about 212 by 71.
  await user.click({ x: 400, y: 150 })
  await user.click({ x: 500, y: 350 })
  const pixel = (point: { x: number; y: number }) => user.at(point)
  const [first, second] = [await pixel({ x: 400, y: 150 }), await pixel({ x: 500, y: 350 })]
  const { width, height } = await user.page.evaluate(
    () => window.VelmoraApp?.drawingView?.canvasSize ?? { width: 0, height: 0 },
  )
  // The larger share of the canvas that the window takes up in one direction: below 1 it fits,
  // above 0.85 it nearly fills the canvas.
  const share = Math.max(Math.abs(first.x - second.x) / width, Math.abs(first.y - second.y) / height)
  expect(share).toBeGreaterThan(0.85)
  expect(share).toBeLessThan(1)
  // The first undo takes back the zoom, the second the turning, and the third, further down, the
  // axes.
  await user.page.keyboard.press('Control+z')
  await user.page.keyboard.press('Control+z')
  await expect.poll(turned).toBeCloseTo(0)
  await expect.poll(seen).toEqual(near(before))
  await user.page.keyboard.press('Control+z')
  await expect
    .poll(() => user.page.evaluate(() => window.VelmoraApp?.drawingView?.coordinate.currentUCS))
    .toBeUndefined()
  expect(user.errors).toEqual([])
})

test('on a screen of another scaling the picture has its pixels, and the pointer hits what it shows', async () => {
  const { page } = user
  const cdp = await page.context().newCDPSession(page)
  const size = { width: 1000, height: 700, mobile: false }
  // Counts the pixels the canvas holds, not its size on the page, so a factor of 1.5 gives 1.5
  // times as many.
  const width = () => page.evaluate(() => window.VelmoraApp?.drawingView?.canvasElement.width ?? 0)
  const before = await width()
  await cdp.send('Emulation.setDeviceMetricsOverride', { ...size, deviceScaleFactor: 1.5 })
  await expect.poll(width).toBe(Math.round(before * 1.5))
  await user.click({ x: 850, y: 400 })
  expect(await page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.data.map(({ attrs }) => attrs.y1))).toEqual([
    400,
  ])
  await cdp.send('Emulation.setDeviceMetricsOverride', { ...size, deviceScaleFactor: 1 })
  await expect.poll(width).toBe(before)
})
