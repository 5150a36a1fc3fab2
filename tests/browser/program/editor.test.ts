/*
 * Opens drawings in a real page and checks what a person sees: colours at points of the drawing,
 * the place of such points on the screen, and the number of entities. The helpers at and pointAt
 * lead from the drawing to the screen and back, and most tests compare a place before and after an
 * action. Tests that change a drawing make one of their own, while the others share the one from
 * beforeAll. Where a second person opens the same drawing, the test first waits until the queue of
 * changes is idle.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'
import { beside, onGreen, onRed, plan, x0, y0 } from '../plan.ts'

let program: Program
/**
 * Shared by tests that merely look; an edit here would change what the others find.
 */
let drawingId: string

beforeAll(async () => {
  program = await startProgram()
  drawingId = (await program.server.newDrawing(plan)).id
})
afterAll(() => program?.close())

/**
 * Rounded to whole pixels, so that small remainders from the large coordinates do not spoil a
 * comparison.
 */
const pixelOf = async (window: EditorWindow, point = onRed) => {
  const { x, y } = await window.at(point)
  return { x: Math.round(x), y: Math.round(y) }
}

test('a drawing opens from its address, sharp and in its colours, and comes back where it was left', async () => {
  const window = await program.open(drawingId)
  expect(await window.color(onRed)).toEqual([255, 0, 0])
  expect(await window.color(onGreen)).toEqual([0, 255, 0])
  const background = await window.color(beside)
  // The brightest of the three channels stays below 80, so the place beside the lines is dark.
  expect(Math.max(...background)).toBeLessThan(80)
  expect(await window.page.title()).toBe('Test')

  // The wheel zooms about the pointer, which stands on whole pixels.
  const pointer = { x: 400, y: 300 }
  const under = await window.pointAt(pointer)
  const scale = await window.scale()
  await window.page.mouse.move(pointer.x, pointer.y)
  for (let i = 0; i < 10; i++) await window.page.mouse.wheel(0, -100)
  await window.frames()
  // The point that lay under the pointer before must still lie there after ten turns of the wheel.
  expect(await pixelOf(window, under)).toEqual(pointer)
  expect(await window.scale()).toBeGreaterThan(3 * scale)

  // The middle button takes the drawing along.
  await window.page.mouse.down({ button: 'middle' })
  await window.page.mouse.move(520, 220, { steps: 4 })
  await window.page.mouse.up({ button: 'middle' })
  // The drag goes from (400, 300) to (520, 220), and the point taken hold of goes along to exactly
  // there.
  expect(await pixelOf(window, under)).toEqual({ x: 520, y: 220 })

  await window.page.reload()
  await window.rendered()
  expect(await pixelOf(window, under)).toEqual({ x: 520, y: 220 })
  expect(window.errors).toEqual([])
  await window.page.context().close()
})

test('the middle of the drawing stays there when the window changes, and everything can be shown again', async () => {
  const window = await program.open(drawingId, { width: 1000, height: 700 })
  const before = await pixelOf(window, beside)
  await window.page.setViewportSize({ width: 600, height: 500 })
  // The middle moves by half of what the window loses: (1000 - 600) / 2 = 200 and (700 - 500) / 2
  // = 100. It is polled because the page hears of the new size a little later.
  await expect.poll(() => pixelOf(window, beside)).toEqual({ x: before.x - 200, y: before.y - 100 })
  await window.tool('View', 'Show everything')
  // One point on each of the three lines, the last close to the far end. Pure red and pure green
  // both have 255 as their highest channel.
  for (const point of [onRed, onGreen, { x: x0 + 999, y: y0 + 500 }])
    expect(Math.max(...(await window.color(point)))).toBe(255)
  await window.page.context().close()
})

test('the compass turns the plan about the middle of the canvas; it opens as it was turned', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id)
  const { page } = window
  const middle = { x: x0 + 500, y: y0 + 250 }
  const [before, end] = [await window.at(middle), await window.at(onRed)]
  await window.tool('View', 'Compass')
  await page.getByRole('button', { name: 'A quarter turn to the right' }).click()
  // What was below is on the left now.
  const turned = await window.at(onRed)
  // A point 100 pixels below the middle comes to lie 100 pixels to its left, at the height of the
  // middle. The 0 allows half a pixel of difference.
  expect(turned.x).toBeCloseTo(before.x - (end.y - before.y), 0)
  expect(turned.y).toBeCloseTo(before.y, 0)
  // The colleague reads from the server, so the turn must have arrived there first.
  await expect.poll(() => page.evaluate(() => self.VelmoraApp?.drawing?.transactionQueue.state)).toBe('idle')
  const colleague = await program.open(id)
  const [left, centre] = [await colleague.at(onRed), await colleague.at(middle)]
  expect(left.x).toBeLessThan(centre.x - 50)
  await page.context().close()
  await colleague.page.context().close()
})

test('with the first turn the axes appear, for whoever turns as for everybody later', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: -500, y1: 300, x2: 500, y2: 300 }])
  const window = await program.open(id)
  // Takes the point 30 pixels from the origin along the x axis, whatever the scale is. The lowest
  // channel is high just for a light colour without a tint, so a coloured line would not pass for
  // the axis.
  const onAxis = async (user: EditorWindow) => Math.min(...(await user.color({ x: 30 / (await user.scale()), y: 0 })))
  await window.page.evaluate(() => self.VelmoraApp?.drawingView?.zoomToPoint({ x: 0, y: 0 }))
  expect(await onAxis(window)).toBeLessThan(80)
  await window.tool('View', 'Compass')
  const turn = window.page.getByRole('button', { name: 'A quarter turn to the right' })
  await turn.click()
  await turn.click()
  await expect.poll(() => onAxis(window)).toBeGreaterThan(150)
  await expect.poll(() => window.page.evaluate(() => self.VelmoraApp?.drawing?.transactionQueue.state)).toBe('idle')
  const colleague = await program.open(id)
  await colleague.page.evaluate(() => self.VelmoraApp?.drawingView?.zoomToPoint({ x: 0, y: 0 }))
  await expect.poll(() => onAxis(colleague)).toBeGreaterThan(150)
  await window.page.context().close()
  await colleague.page.context().close()
})

test('on a tablet fingers move, scale, select, drag grips and open menus, and the settings stand beside it', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id, {
    hasTouch: true,
    // Runs before the scripts of the page, so the setting is there when the program first reads
    // it.
    prepare: async (context) => void (await context.addInitScript(() => localStorage.setItem('pad-end', 'pad'))),
  })
  const { page } = window
  const session = await page.context().newCDPSession(page)
  // The position in the list serves as id, so a finger stays the same one from call to call. An
  // end without points lifts them all.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: [number, number][]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y], id) => ({ x, y, id })) })
  const swipe = async ({ x, y }: { x: number; y: number }, dx: number, dy: number) => {
    await touch('touchStart', [x, y])
    // Five even steps: a way of 30 pixels goes 6, 12, 18, 24, 30.
    for (let i = 1; i <= 5; i++) await touch('touchMove', [x + (dx * i) / 5, y + (dy * i) / 5])
    await touch('touchEnd')
  }
  /** One finger after the other, as hands do it. */
  const spread = async (from: number, to: number) => {
    // The fingers stay at equal distances from (500, 300). From 100 to 50 their gap shrinks from
    // 200 to 100 pixels, which halves the scale.
    await touch('touchStart', [500 - from, 300])
    await touch('touchStart', [500 - from, 300], [500 + from, 300])
    await touch('touchMove', [500 - to, 300], [500 + to, 300])
    await touch('touchEnd')
  }
  const lines = () =>
    page.evaluate(() => {
      const { drawing } = self.VelmoraApp?.editor ?? {}
      return { count: drawing?.entities().length, selected: drawing?.selectSet.getSelectNum() }
    })

  const scale = await window.scale()
  await spread(100, 50)
  expect(await window.scale()).toBeCloseTo(scale / 2, 6)
  const before = await pixelOf(window)
  // Forty pixels along the red line from its middle: this selects the line, whose grips are needed
  // further down.
  await page.touchscreen.tap(before.x + 40, before.y)
  const settings = page.getByRole('region', { name: 'Settings' })
  const button = page.getByRole('contentinfo').getByRole('button', { name: 'Settings' })
  await swipe({ x: 500, y: 250 }, 30, -40)
  // At once: after a quick stroke the next tap counts.
  await button.tap()
  await settings.waitFor()
  expect(await pixelOf(window)).toEqual({ x: before.x + 30, y: before.y - 40 })
  await settings.getByRole('tab', { name: 'Snapping' }).tap()
  await settings.getByLabel('Midpoint').waitFor()
  // There is room for one of them.
  const palette = page.getByRole('button', { name: 'Properties', exact: true }).first()
  await palette.tap()
  await settings.waitFor({ state: 'detached' })
  await palette.tap()

  // What was selected before all this still has its grips.
  const end = { x: x0 + 1000, y: y0 }
  await swipe(await pixelOf(window, end), 0, 50)
  // The end was dragged 50 pixels down while the other end stayed, so the middle sank by 25.
  // Divided by the scale that is a length in the drawing, where y grows upwards.
  const middle = { x: x0 + 500, y: y0 - 25 / (await window.scale()) }
  await expect.poll(() => window.color(middle)).not.toEqual(await window.color(beside))
  const inside = await pixelOf(window, beside)
  await page.touchscreen.tap(inside.x, inside.y)
  // The finger stays down until the menu is there, and is lifted before the entry is tapped.
  await touch('touchStart', [inside.x, inside.y])
  const all = page.getByRole('menuitem', { name: 'Select all' })
  await all.waitFor()
  await touch('touchEnd')
  await all.tap()
  await expect.poll(lines).toEqual({ count: 3, selected: 3 })

  // A finger that gets company places no point.
  await page.getByRole('toolbar', { name: 'Ribbon' }).getByRole('button', { name: 'Line', exact: true }).tap()
  await page.getByText('Specify first point').first().waitFor()
  await page.touchscreen.tap(300, 200)
  await spread(50, 100)
  // From 50 to 100 the gap doubles, which undoes the halving at the beginning.
  expect(await window.scale()).toBeCloseTo(scale, 6)
  await page.touchscreen.tap(500, 250)
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  // The taps at (300, 200) and (500, 250) make one line, 3 + 1 = 4. Had the first finger of the
  // spread placed a point at (450, 300), there would be 5.
  await expect.poll(async () => (await lines()).count).toBe(4)
  await page.context().close()
})

test('the first key and the first click count, before the bars are there', async () => {
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id, { now: true })
  await window.pictured()
  await window.command('l')
  for (const point of [onGreen, beside]) await window.click(point)
  await window.page.keyboard.press('Enter')
  const count = () => window.page.evaluate(() => self.VelmoraApp?.drawing?.entities().length)
  // A lost key or click would leave the three lines of the plan.
  await expect.poll(count).toBe(4)
  expect(window.errors).toEqual([])
})

test('a lost graphics context comes back with the drawing', async () => {
  const window = await program.open(drawingId)
  await window.page.evaluate(async () => {
    const canvas = self.VelmoraApp?.drawingView?.canvasElement
    const context = canvas?.getContext('webgl2')?.getExtension('WEBGL_lose_context')
    // Without the extension nothing would be lost, and the test would pass without having tried
    // anything.
    if (!context) throw new Error('This browser cannot lose a context')
    context.loseContext()
    // The loss is reported to the page a little later, and a context can be restored after that at
    // the earliest.
    await new Promise((resolve) => setTimeout(resolve, 100))
    context.restoreContext()
  })
  await window.page.getByText('comes back by itself').waitFor()
  await expect.poll(() => window.color(onRed)).toEqual([255, 0, 0])
  await window.page.context().close()
})
