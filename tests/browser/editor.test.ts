/*
 * Drives the editor in a browser and judges it by pixels, by screen positions and by the state
 * that the page exposes as VelmoraApp. One program and one drawing, made before the first test,
 * serve the tests that leave the drawing as it is. Tests that change a drawing make their own, and
 * the two that cut the server off start a whole program, so that the others keep theirs. Points
 * are given in drawing coordinates and turned into pixels by the window. What happens after a
 * delay is polled for, not read once.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from './helper.ts'

const red = '#ff0000'
const green = '#00ff00'

/** Far from the origin, where coarse numbers would make lines tremble. */
const x0 = 4_000_000
const y0 = 5_000_000
/**
 * Takes offsets from the far origin: line(0, 250, 1000, 250, green) runs from 4000000, 5000250 to
 * 4001000, 5000250. Adding x0 or y0 to the arguments as well would count them twice.
 */
const line = (x1: number, y1: number, x2: number, y2: number, color: string): TestObject => ({
  typeName: 'line',
  x1: x0 + x1,
  y1: y0 + y1,
  x2: x0 + x2,
  y2: y0 + y2,
  color,
})
/**
 * Three sides of a 1000 by 500 rectangle, open on the right. Tests count on exactly three entities
 * and on the empty middle.
 */
const plan = [line(0, 0, 1000, 0, red), line(0, 0, 0, 500, green), line(0, 500, 1000, 500, red)]
const onRed = { x: x0 + 500, y: y0 }
const onGreen = { x: x0, y: y0 + 250 }
/**
 * The centre of the rectangle, 250 away from the nearest line, so it shows background until
 * something is drawn through it.
 */
const beside = { x: x0 + 500, y: y0 + 250 }

let program: Program
let drawingId: string

beforeAll(async () => {
  program = await startProgram()
  drawingId = (await program.server.newDrawing(plan)).id
})
// If the start failed, program is still undefined; the optional call keeps a second error from
// covering the first.
afterAll(() => program?.close())

/**
 * Rounding lets positions be compared exactly although the view may put them at fractions of a
 * pixel.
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
  // Pure red and green have a channel at 255, so a limit of 80 tells background from line without
  // fixing the background's exact shade.
  expect(Math.max(...background)).toBeLessThan(80)
  expect(await window.page.title()).toBe('Test')

  // The wheel zooms about the pointer, which stands on whole pixels.
  const pointer = { x: 400, y: 300 }
  // Taken before the zoom: this drawing point has to lie under the pointer again after it.
  const under = await window.pointAt(pointer)
  const scale = await window.scale()
  await window.page.mouse.move(pointer.x, pointer.y)
  for (let i = 0; i < 10; i++) await window.page.mouse.wheel(0, -100)
  await window.frames()
  expect(await pixelOf(window, under)).toEqual(pointer)
  // Ten steps have to more than triple the scale, which about 1.12 a step already does, as 1.12 to
  // the tenth is 3.1.
  expect(await window.scale()).toBeGreaterThan(3 * scale)

  // The middle button takes the drawing along.
  await window.page.mouse.down({ button: 'middle' })
  // From 400, 300 to 520, 220 in four moves rather than one jump. The point that was grabbed has
  // to end at the pointer's pixel, so the drawing moves exactly as far as the mouse.
  await window.page.mouse.move(520, 220, { steps: 4 })
  await window.page.mouse.up({ button: 'middle' })
  expect(await pixelOf(window, under)).toEqual({ x: 520, y: 220 })

  await window.page.reload()
  await window.rendered()
  expect(await pixelOf(window, under)).toEqual({ x: 520, y: 220 })
  expect(window.errors).toEqual([])
  // Tests on the shared program close their browser context alone; the browser and the server go
  // on to the next test.
  await window.page.context().close()
})

test('the middle of the drawing stays there when the window changes, and everything can be shown again', async () => {
  const window = await program.open(drawingId, { width: 1000, height: 700 })
  const before = await pixelOf(window, beside)
  await window.page.setViewportSize({ width: 600, height: 500 })
  // The window loses 400 by 200 pixels, so its middle moves by half of that, 200 to the left and
  // 100 up. The centre of the plan has to move along with it.
  await expect.poll(() => pixelOf(window, beside)).toEqual({ x: before.x - 200, y: before.y - 100 })
  await window.page.getByRole('button', { name: 'Show everything' }).click()
  // One point on each of the three lines, the last just short of the upper line's right end. The
  // strongest channel is 255 for red and green alike, so one check serves both.
  for (const point of [onRed, onGreen, { x: x0 + 999, y: y0 + 500 }])
    expect(Math.max(...(await window.color(point)))).toBe(255)
  await window.page.context().close()
})

test('the compass turns the plan about the middle of the canvas; it opens as it was turned', async () => {
  // The turn is stored with the drawing, as the second window shows below, so the shared drawing
  // must not be used here.
  const { id } = await program.server.newDrawing(plan)
  const window = await program.open(id)
  const { page } = window
  const middle = { x: x0 + 500, y: y0 + 250 }
  const [before, end] = [await window.at(middle), await window.at(onRed)]
  await page.getByRole('button', { name: 'Compass' }).click()
  await page.getByRole('button', { name: 'A quarter turn to the right' }).click()
  // What was below is on the left now.
  const turned = await window.at(onRed)
  // Screen y grows downwards. A point that lay d pixels below the middle lies d to its left after
  // a quarter turn to the right: with the middle at 400, 300, the point 400, 420 goes to 280, 300.
  // Zero digits allow a difference of less than half a pixel.
  expect(turned.x).toBeCloseTo(before.x - (end.y - before.y), 0)
  expect(turned.y).toBeCloseTo(before.y, 0)
  // The queue has to be empty before the second window opens, or that window could load the
  // drawing as it was before the turn.
  await expect.poll(() => page.evaluate(() => self.VelmoraApp?.drawing?.transactionQueue.state)).toBe('idle')
  const colleague = await program.open(id)
  const [left, centre] = [await colleague.at(onRed), await colleague.at(middle)]
  // Both points have the same x in the drawing, so without the turn left.x would equal centre.x.
  // The 50 pixels are a margin that needs no exact scale.
  expect(left.x).toBeLessThan(centre.x - 50)
  await page.context().close()
  await colleague.page.context().close()
})

test('with the first turn the axes appear, for whoever turns as for everybody later', async () => {
  // The line passes 300 above the origin, so nothing of the drawing itself covers the spot where
  // the axis is looked for.
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: -500, y1: 300, x2: 500, y2: 300 }])
  const window = await program.open(id)
  // Reads the spot 30 pixels to the right of the origin at whatever zoom: at half a pixel per unit
  // that is x = 60. The weakest channel is taken, so a high value means a light line and not a
  // brightly coloured one.
  const onAxis = async (user: EditorWindow) => Math.min(...(await user.color({ x: 30 / (await user.scale()), y: 0 })))
  await window.page.evaluate(() => self.VelmoraApp?.drawingView?.zoomToPoint({ x: 0, y: 0 }))
  expect(await onAxis(window)).toBeLessThan(80)
  await window.page.getByRole('button', { name: 'Compass' }).click()
  const turn = window.page.getByRole('button', { name: 'A quarter turn to the right' })
  await turn.click()
  await turn.click()
  // The spot is given in drawing coordinates, so it stays on the x axis after both turns.
  await expect.poll(() => onAxis(window)).toBeGreaterThan(150)
  await expect.poll(() => window.page.evaluate(() => self.VelmoraApp?.drawing?.transactionQueue.state)).toBe('idle')
  const colleague = await program.open(id)
  await colleague.page.evaluate(() => self.VelmoraApp?.drawingView?.zoomToPoint({ x: 0, y: 0 }))
  await expect.poll(() => onAxis(colleague)).toBeGreaterThan(150)
  await window.page.context().close()
  await colleague.page.context().close()
})

test('two fingers scale the drawing, one moves it', async () => {
  const window = await program.open(drawingId, { hasTouch: true })
  const session = await window.page.context().newCDPSession(window.page)
  // Goes through the DevTools protocol, since Playwright's touchscreen only taps. A point's index
  // becomes its id, which ties a finger's start to its moves; touchEnd without points lifts all
  // fingers.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: [number, number][]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y], id) => ({ x, y, id })) })
  const scale = await window.scale()
  await touch('touchStart', [400, 300], [500, 300])
  // The fingers go from 100 to 200 pixels apart about the same middle, 450, 300, so the scale has
  // to double.
  await touch('touchMove', [350, 300], [550, 300])
  await touch('touchEnd')
  expect(await window.scale()).toBeCloseTo(2 * scale, 6)
  // Measured anew, because the two fingers have changed the view. One finger going 30 right and 40
  // up has to take the drawing just as far.
  const before = await pixelOf(window)
  await touch('touchStart', [400, 300])
  await touch('touchMove', [430, 260])
  await touch('touchEnd')
  expect(await pixelOf(window)).toEqual({ x: before.x + 30, y: before.y - 40 })
  await window.page.context().close()
})

test('keys typed in a field never reach the drawing, except Escape', async () => {
  const window = await program.open((await program.server.newDrawing(plan)).id)
  const { keyboard } = window.page
  // Entities and selected entities, read in one call so that both numbers belong to the same
  // moment.
  const counts = () =>
    window.page.evaluate(() => {
      const drawing = self.VelmoraApp?.drawing
      return [drawing?.entities().length, drawing?.selectSet.getSelectNum()]
    })
  // With a line selected, a Delete or Backspace that slipped through to the drawing would show in
  // the counts.
  await window.click(onRed)
  expect(await counts()).toEqual([3, 1])
  // A plain field directly under body, which no part of the editor has made: the rule has to hold
  // for any focused field.
  await window.page.evaluate(() => {
    const field = document.createElement('input')
    document.body.append(field)
    field.focus()
  })
  for (const key of ['Delete', 'Backspace', 'Enter', 'Control+v', 'Control+z', 'l', 'Space']) await keyboard.press(key)
  expect(await counts()).toEqual([3, 1])
  // Shows that the keys did reach the field. Delete and Backspace came while it was empty, so only
  // the l and the space are left in it.
  expect(await window.page.evaluate(() => document.querySelector<HTMLInputElement>('body > input')?.value)).toBe('l ')
  await keyboard.press('Escape')
  expect(await counts()).toEqual([3, 0])

  // A click into the drawing gives it the keyboard.
  await window.click(onGreen)
  // The field is still in the page, but the click has taken the focus from it. Delete now removes
  // the line just picked: 3 becomes 2, and nothing stays selected.
  await keyboard.press('Delete')
  await expect.poll(counts).toEqual([2, 0])
  await window.page.context().close()
})

test('however a list of the frame is closed, the next key belongs to the drawing', async () => {
  const window = await program.open(drawingId)
  const { page } = window
  await page.getByRole('button', { name: 'Compass' }).click()
  const list = page.getByRole('combobox', { name: 'Coordinate system' })
  const command = () => page.evaluate(() => self.VelmoraApp?.editor?.activeCmdSpec?.cmd)
  // Four ways to close the list, and a fifth that leaves it open, so that typing the command has
  // to cope with it.
  const ways = [
    () => page.keyboard.press('Escape'),
    () => page.keyboard.press('Enter'),
    () => page.keyboard.press('Tab'),
    () => list.click(),
    // The command itself.
    () => undefined,
  ]
  for (const close of ways) {
    await list.click()
    await page.getByRole('option').first().waitFor({ state: 'attached' })
    await close()
    // If the closed list kept the focus, the l would be swallowed there and no command would
    // start.
    await page.keyboard.type('l')
    await page.keyboard.press('Enter')
    await expect.poll(command).toBe('drawLine')
    await page.keyboard.press('Escape')
    // Each round has to start with no command running; a drawLine left over from the last one
    // would satisfy the check above by itself.
    await expect.poll(command).toBeUndefined()
  }
  await page.context().close()
})

test('a key that leaves a name, a menu, the colours or the size of a text does nothing else', async () => {
  const window = await program.open((await program.server.newDrawing(plan)).id)
  const { page } = window
  const { keyboard } = page
  const command = () => page.evaluate(() => self.VelmoraApp?.editor?.activeCmdSpec?.cmd)
  const sheets = page.getByRole('tab')

  await page.getByRole('button', { name: 'New layout' }).click()
  await sheets.nth(1).dblclick()
  await keyboard.type('Plan')
  // Tab takes the name over. The Enter after it must not touch the sheets, so their names are
  // compared as a whole list.
  for (const key of ['Tab', 'Enter']) await keyboard.press(key)
  await expect.poll(() => sheets.allTextContents()).toEqual(['Model', 'Plan'])

  await sheets.first().click()
  await sheets.nth(1).click({ button: 'right' })
  // "Delete" is marked; whoever types a command doesn't mean it.
  for (const key of ['ArrowDown', 'ArrowDown', 'l', 'Enter']) await keyboard.press(key)
  await expect.poll(command).toBe('drawLine')
  await keyboard.press('Escape')

  await window.command('h')
  await page.locator('.ant-color-picker-trigger').first().click()
  await page.locator('.ant-color-picker-hex-input').waitFor()
  // This Escape is for the colour picker alone. The command must survive it and end only with the
  // next one.
  await keyboard.press('Escape')
  await page.locator('.ant-color-picker-hex-input').waitFor({ state: 'hidden' })
  // Needs no polling: the hidden field shows that the page has already dealt with the Escape.
  expect(await command()).toBe('insertHatch')
  await keyboard.press('Escape')

  await window.command('t')
  await window.click(beside)
  await keyboard.type('a')
  await page.getByRole('spinbutton', { name: 'Text height' }).fill('30')
  // Enter is pressed in the number field between a and b. The text ab shows that it neither ended
  // the text nor broke the line, and that the next key went back to the text.
  await keyboard.press('Enter')
  await keyboard.type('b')
  await expect.poll(() => page.getByRole('textbox', { name: 'Text' }).first().inputValue()).toBe('ab')
  await page.context().close()
})

test('a right click offers what can be done with an entity, and beside all of them what was done last', async () => {
  const window = await program.open((await program.server.newDrawing(plan)).id)
  const { page } = window
  const menu = page.getByRole('menu')
  await window.click(onRed, 'right')
  await menu.getByRole('menuitem', { name: 'Erase' }).click()
  await expect.poll(() => page.evaluate(() => self.VelmoraApp?.drawing?.entities().length)).toBe(2)
  await window.click(beside, 'right')
  await expect
    .poll(() => menu.getByRole('group', { name: 'Recent' }).getByRole('menuitem').allTextContents())
    .toEqual(['Erase'])
  // The click that closes the menu picks nothing.
  await window.click(onGreen)
  expect(await menu.count()).toBe(0)
  // The click fell on the green line, so if it had picked anything, this would be 1.
  expect(await page.evaluate(() => self.VelmoraApp?.drawing?.selectSet.getSelectNum())).toBe(0)
  // So do Escape, and whatever begins a command.
  for (const key of ['Escape', 'l']) {
    await window.click(beside, 'right')
    // Without this wait, a count of 0 could be that of a menu that hasn't opened yet.
    await menu.waitFor()
    await page.keyboard.press(key)
    await expect.poll(() => menu.count()).toBe(0)
  }
  // The l that closes the menu must not be lost. The values of all matching fields are joined, so
  // it doesn't matter which of them took it.
  expect(
    await page
      .locator('#commandLineInput, .dynamicInputBox .edgesText')
      .evaluateAll((all) => all.map((e) => (e as HTMLInputElement).value).join('')),
  ).toMatch(/^l/i)
  expect(window.errors).toEqual([])
  await page.context().close()
})

test('a server that stays away is told of, and the question goes when it is back', async () => {
  const patience = { timeout: 20_000 }
  // This server gets killed, so it can't be the one that the other tests use.
  const own = await startProgram({ process: true })
  const { id } = await own.server.newDrawing(plan)
  const { page } = await own.open(id)
  // Lets the test push the page's timers on. It comes after the opening, so the drawing loads in
  // ordinary time.
  await page.clock.install()
  await own.server.kill()
  const question = page.getByRole('dialog', { name: 'No connection' })
  await expect
    .poll(async () => {
      // Each poll lets ten seconds pass in the page at once, until the question appears, so the
      // test doesn't depend on how long the page waits before asking. The 20 seconds of patience
      // are real time.
      await page.clock.runFor(10_000)
      return question.count()
    }, patience)
    .toBe(1)
  await own.server.restart()
  await expect
    .poll(async () => {
      // The network doesn't follow the page's clock; the real pauses between the polls give the
      // restarted server time to answer.
      await page.clock.runFor(3000)
      return question.count()
    }, patience)
    .toBe(0)
  await own.close()
})

test('what is drawn without a server is kept, and an undo pressed meanwhile takes nothing away later', async () => {
  const own = await startProgram({ process: true })
  const { id } = await own.server.newDrawing(plan)
  const window = await own.open(id)
  const { page } = window
  // Both values are needed: the new line is counted before it is sent, and an idle queue alone
  // doesn't prove that the line is still there.
  const kept = () =>
    page.evaluate(() => {
      const drawing = self.VelmoraApp?.drawing
      return [drawing?.entities().length, drawing?.transactionQueue.state]
    })
  await own.server.kill()
  await window.command('l')
  for (const point of [onGreen, beside]) await window.click(point)
  await page.keyboard.press('Enter')
  await page.getByText('Your changes are kept').waitFor()
  // Undo is pressed while the server is away. The count of 4 after the restart shows that it
  // wasn't saved up and carried out late.
  await page.keyboard.press('Control+z')
  await page.getByText('Undo and redo work again').waitFor()
  await own.server.restart()
  await expect.poll(kept, { timeout: 30_000 }).toEqual([4, 'idle'])
  // With the connection back, the same key takes the new line away, and only that: 4 becomes 3.
  await page.keyboard.press('Control+z')
  await expect.poll(kept).toEqual([3, 'idle'])
  await own.close()
})

test('a lost graphics context comes back with the drawing', async () => {
  const window = await program.open(drawingId)
  await window.page.evaluate(async () => {
    const canvas = self.VelmoraApp?.drawingView?.canvasElement
    // For a type it already has, getContext returns the canvas's existing context, so the loss
    // hits the one that the editor draws with.
    const context = canvas?.getContext('webgl2')?.getExtension('WEBGL_lose_context')
    if (!context) throw new Error('This browser cannot lose a context')
    context.loseContext()
    // The page learns of the loss by an event that comes later, and the context can be restored
    // only after the page has handled it.
    await new Promise((resolve) => setTimeout(resolve, 100))
    context.restoreContext()
  })
  await window.page.getByText('comes back by itself').waitFor()
  await expect.poll(() => window.color(onRed)).toEqual([255, 0, 0])
  await window.page.context().close()
})

test('what a colleague draws appears at once', async () => {
  const { server } = program
  const { id, layerId } = await server.newDrawing(plan)
  const window = await program.open(id)
  // typeName is taken out, since the action states the type beside the payload.
  const { typeName: _line, ...attrs } = line(0, 250, 1000, 250, green)
  // For a drawing 3:abc this gives 4:abc:900, as slice(2) drops the leading 3 and its colon.
  const payload = { ...attrs, id: `4:${id.slice(2)}:900`, parent_id: id, layerId }
  // Goes straight to the server without a second window. The line runs through the centre of the
  // plan, so the colour there has to change from background to green without a reload.
  await server.commit(id, [{ action: 'create', type: 4, payload }])
  await expect.poll(() => window.color(beside)).toEqual([0, 255, 0])
  await window.page.context().close()
})

test.each([
  { of: 'no drawing in the address', address: '', text: 'The address names no drawing.' },
  { of: 'a drawing that does not exist', address: `&drawing=3:${'0'.repeat(32)}`, text: 'does not exist' },
])('$of is said in words', async ({ address, text }) => {
  const window = await program.open(drawingId, { now: true })
  await window.page.goto(`${program.server.url}/editor.html?key=editor${address}`)
  await window.page.getByText(text).waitFor()
  await window.page.context().close()
})

test('whoever is not signed in is led to the sign-in page and back', async () => {
  // A fresh context has no cookies and no storage, so nobody is signed in.
  const context = await program.browser.newContext()
  const page = await context.newPage()
  await page.goto(`${program.server.url}/editor.html?key=editor&drawing=${drawingId}`)
  await page.waitForURL('**/login?**')
  // searchParams decodes the value, so the id is found even if its colon was escaped.
  expect(new URL(page.url()).searchParams.get('RedirectUrl')).toContain(drawingId)
  await context.close()
})

test('a token does not stay in the address, and nothing but this window keeps it', async () => {
  const window = await program.open(drawingId, { query: `&token=${program.server.token}` })
  expect(window.page.url()).not.toContain('token')
  // localStorage is shared by all windows of the same origin, so a token in it would outlive this
  // one. The spread copies its entries into a plain object that JSON can write.
  const kept = await window.page.evaluate(() => JSON.stringify({ ...localStorage }))
  expect(kept).not.toContain(program.server.token)
  await window.page.context().close()
})
