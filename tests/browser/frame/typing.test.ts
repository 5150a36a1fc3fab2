/*
 * Drives an editor page by keyboard and mouse and compares what ends up in the drawing with worked
 * out coordinates. One program serves the whole run, while each test makes its own drawing from
 * the same frame line and opens its own window, so no test sees what another has drawn. Input goes
 * in as commands, single keys or composed text, mixed with pointer moves that supply whatever
 * wasn't typed. Results are read back out of the page, and polled wherever the editor may still be
 * busy when the keys have been sent.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
// If the start fails, there is no program yet; the question mark keeps a second error from
// covering the first.
afterAll(() => program?.close())

/**
 * First entity of every drawing here, so each full list of lines begins with it, at [0, 0, 1000,
 * 0] unless a test moves it.
 */
const frame: TestObject = { typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0, color: '#ff0000' }

/**
 * Takes every entity as a line and rounds, because a click on a pixel rarely hits a whole
 * coordinate. A circle would give four times NaN, so the second test doesn't call this any more
 * once it has drawn circles. Without a drawing the result is undefined.
 */
const lines = (user: EditorWindow) =>
  user.page.evaluate(() =>
    window.VelmoraApp?.drawing?.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map(Math.round)),
  )

test('a typed length or angle holds while the pointer gives the rest; Tab leads from one to the other', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id, { height: 900 })
  const { keyboard } = user.page
  const last = async () => (await lines(user))?.at(-1)

  await user.command('line')
  await user.click({ x: 100, y: 100 })
  await user.move({ x: 300, y: 100 })
  // The first key after a word of the prompt counts like any other.
  await user.command("'cal")
  // Worked out to 250. The pointer then stands straight above the first point and gives only the
  // direction, so the line ends at 100 + 250 = 350 and not at 140, where the click is.
  await keyboard.type('2*125')
  await user.move({ x: 100, y: 140 })
  await user.click({ x: 100, y: 140 })

  // Both at once: 100 long, straight to the right.
  await user.move({ x: 300, y: 300 })
  // Length and angle are both fixed here, so the pointer at 300,300 has no say: from 100,350 the
  // line goes 100 to the right, to 200,350.
  await keyboard.type('100')
  await keyboard.press('Tab')
  await keyboard.type('0')
  await keyboard.press('Enter')

  // Coordinates count from the last point.
  await keyboard.type('50,-50')
  await keyboard.press('Enter')
  // Takes back the piece to 200 + 50, 350 - 50, so neither that point nor a third line may be in
  // the list below.
  await user.page.getByTitle('U', { exact: true }).click()
  await keyboard.press('Enter')
  // Waits until the end of the list is right; after that one reading of the whole list is enough.
  await expect.poll(last).toEqual([100, 350, 200, 350])
  expect(await lines(user)).toEqual([
    [0, 0, 1000, 0],
    [100, 100, 100, 350],
    [100, 350, 200, 350],
  ])

  // On from its end, backwards, with the pointer at rest.
  await user.move({ x: 400, y: 350 })
  // The empty text in place of a first point takes up the end of the last line, 200,350. The
  // pointer lies to the right, so a length of -150 runs to the left, to 50,350; the last empty
  // text ends the command.
  for (const text of ['l', '', '-150', '']) await user.command(text)
  await expect.poll(last).toEqual([200, 350, 50, 350])
  expect(user.errors).toEqual([])
})

test('keys typed without a pause all count, with the mouse at rest too', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id)
  const { keyboard } = user.page
  // Goes from one text to the next without looking at the drawing, which is what puts the editor
  // under pressure here.
  const run = async (...texts: string[]) => {
    for (const text of texts) await user.command(text)
  }
  // Takes everything and moves it from the origin by 0,100, so the frame line goes from y = 0 to y
  // = 100.
  await run('sa', 'm', '0,0', '@0,100')
  expect(await lines(user)).toEqual([[0, 100, 1000, 100]])

  // The answer to the undo comes while the next command asks for its point.
  await keyboard.press('Control+z')
  // Sent right after the undo, without waiting for the frame to be back. A lone 500 is a length,
  // so the line from 0,300 ends at 500,300.
  await run('l', '0,300', '500')
  await expect.poll(() => lines(user)).toEqual([[0, 0, 1000, 0]])
  // The empty text may only follow when the editor asks for a next point, since it is meant to end
  // the command there.
  await expect.poll(() => user.page.locator('.commandLineBox').textContent()).toContain('Specify next point')
  await run('')
  expect(await lines(user)).toEqual([
    [0, 0, 1000, 0],
    [0, 300, 500, 300],
  ])

  // Two circles by centre and radius. The second one, the last entity from here on, is the one
  // that gets changed.
  await run('c', '2000,-500', '50', 'c', '200,-200', '100')
  // Gives NaN if the last entity has no radius, which can't equal 80, so the poll would go on and
  // fail.
  const radius = () => user.page.evaluate(() => Math.round(window.VelmoraApp?.drawing?.entities().at(-1)?.attrs.radius))
  // The frame, the line and two circles: no key of the six texts may have been lost.
  expect(await user.page.evaluate(() => window.VelmoraApp?.drawing?.entities().length)).toBe(4)
  // The top of the second circle, -200 + 100, selects it. The next click is on its rightmost
  // point, 200 + 100, where it is taken hold of, and the typed 80 becomes the new radius.
  await user.click({ x: 200, y: -100 })
  await user.click({ x: 300, y: -200 })
  await run('80')
  await expect.poll(radius).toBe(80)
  expect(user.errors).toEqual([])
})

test('a text that begins no name starts nothing; looking around with the middle button types nothing', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id)
  // A command name without its first letter must not be completed to the whole name.
  await user.command('olyline')
  await expect.poll(() => user.page.locator('.commandLineBox').textContent()).toContain('There is no command')
  // Its beginning is a short name, which is shown in capitals.
  await user.page.keyboard.type('drama', { delay: 50 })
  await user.page.keyboard.press('Enter')
  // The message has to quote the whole word; had the short name at its beginning been taken, the
  // rest would be missing.
  await expect.poll(() => user.page.locator('.commandLineBox').textContent()).toContain('“drama”')
  await user.command('l')
  await user.click({ x: 100, y: 100 })
  await user.move({ x: 200, y: 150 })
  // Made in the middle of drawing a line. It must not count as a point: the first line still runs
  // from 100,100 straight to 300,100.
  await user.click({ x: 250, y: 150 }, 'middle')
  await user.move({ x: 300, y: 100 })
  await user.click({ x: 300, y: 100 })
  // Undo is offered once there is something to take back, so the second point has arrived by then.
  await expect.poll(() => user.page.locator('.commandLineBox').textContent()).toContain('Undo')
  // Half a number waits for the rest.
  await user.page.keyboard.type('1')
  // Falls between the 1 and the 50, which must still join to 150. The pointer is now straight
  // above 300,100, so the line ends at 100 + 150 = 250.
  await user.click({ x: 300, y: 250 }, 'middle')
  await user.command('50')
  await user.page.keyboard.press('Enter')
  await expect
    .poll(() => lines(user))
    .toEqual([
      [0, 0, 1000, 0],
      [100, 100, 300, 100],
      [300, 100, 300, 250],
    ])
  expect(user.errors).toEqual([])
})

test('after half a name Enter marks the first command of the list, and only the next one starts it', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id)
  const { page } = user
  // Turned into a boolean inside the page, so that the command object itself needn't be passed out
  // of it.
  const running = () => page.evaluate(() => Boolean(window.VelmoraApp?.editor?.activeCmd))
  await page.keyboard.type('LAYER', { delay: 50 })
  await page.keyboard.press('Enter')
  await expect
    .poll(() => page.evaluate(() => window.VelmoraApp?.editor?.hotKeySetting.currentHotkey?.displayName))
    .toBe('Layers')
  // Read once, after the mark has been seen; by then the first Enter has had its effect, and it
  // must not have started anything.
  expect(await running()).toBe(false)
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Layers' }).waitFor()
})

test('without input at the cursor everything goes through the command line, where coordinates count from the origin', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id)
  await user.page.evaluate(() => window.VelmoraApp?.editor?.switchActiveByType('dynamicInput', false))
  // The unknown word must leave the command line usable. 300,100 is counted from the origin and
  // taken back by u, so the line starts again from 100,100, with its direction held at 90 degrees.
  for (const text of ['nothing', 'l', '100,100', '300,100', 'u', '<90']) await user.command(text)
  // From 100,100 this is 150 across and 200 up, a distance of 250. Turned straight up, that ends
  // at y = 350.
  await user.click({ x: 250, y: 300 })
  await user.page.keyboard.press('Enter')
  // As long as the way to the pointer, and straight up.
  await expect.poll(() => lines(user)).toContainEqual([100, 100, 100, 350])
  // Loads the same drawing into the same page again; the command line must neither vanish nor
  // appear twice.
  await user.page.evaluate((drawing) => window.VelmoraApp?.loadDrawing(drawing), id)
  await user.rendered()
  expect(await user.page.locator('.commandLineBox').count()).toBe(1)
  expect(user.errors).toEqual([])
})

test('a name that is half typed when a panel takes the keyboard still starts its command', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id)
  await user.move({ x: 300, y: 300 })
  await user.page.keyboard.type('l')
  // Takes the focus away from the field that holds the l, as a panel would. The Enter after it
  // then arrives without that field having the focus.
  await user.page.evaluate(() => (document.activeElement as HTMLElement).blur())
  await user.page.keyboard.press('Enter')
  // This wait is the check itself: it throws if the command doesn't start in time.
  await user.page.waitForFunction(() => window.VelmoraApp?.editor?.activeCmd?.attrs.cmdName === 'drawLine')
})

test('what an input method writes counts; its keys belong to it until the word is there', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id)
  const { page } = user
  const { keyboard } = page
  const cdp = await page.context().newCDPSession(page)
  // Plays an input method: text is what stands there while composing, taken is what finally
  // replaces it, and an Enter is sent before and after the replacement.
  const compose = async (text: string, taken: string) => {
    const enter = () =>
      cdp.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Enter', windowsVirtualKeyCode: 229 })
    await cdp.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    await enter()
    await keyboard.insertText(taken)
    // Some browsers tell of the key when the word is there already.
    await enter()
  }
  await user.move({ x: 300, y: 100 })
  await keyboard.press('l')
  await compose('ine', 'ine')
  // The word is complete, but both Enters belonged to the input method, so nothing may run before
  // the real one below.
  expect(await page.evaluate(() => window.VelmoraApp?.editor?.activeCmd)).toBeUndefined()
  await keyboard.press('Enter')
  // Full-width characters count like plain ones: the first point is 100,200, then 50 away at 90
  // degrees gives 100,250, and the empty text ends the command.
  for (const text of ['１００，２００', '＠５０《９０', '']) {
    await keyboard.insertText(text)
    await keyboard.press('Enter')
  }
  await expect.poll(() => lines(user)).toContainEqual([100, 200, 100, 250])

  await user.command('t')
  await user.click({ x: 300, y: 100 })
  await page.getByRole('textbox', { name: 'Text' }).first().waitFor()
  await compose('qiang', '墙')
  // Exactly the chosen character: neither the letters typed for it nor a line break from the two
  // Enters may remain.
  expect(await page.getByRole('textbox', { name: 'Text' }).first().inputValue()).toBe('墙')
  expect(user.errors).toEqual([])
})
