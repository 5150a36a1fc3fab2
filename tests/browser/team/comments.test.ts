/*
 * Draws comments over a drawing with the mouse, by commands and with a file, and checks what is
 * stored. The first test listens to the event for added comments inside the page, so it can tell a
 * refused sending from an accepted one; the second reads the answer of the server for a user who
 * may only read. Commands need a moment before they take input, so both wait for the `jig` of the
 * active command before they click or drag.
 */
import type { BrowserContext } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const shots = process.env.SHOTS
/**
 * Handed to the file chooser from memory, so no file is needed on disk.
 */
const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="40"><rect width="60" height="40" fill="red"/></svg>`

test('comments are drawn over a drawing, kept while the server is away, and stored under the own name', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 600 }])
  const anna = await program.open(id)
  const { page } = anna
  // Collects the comments on `window`, where later calls of evaluate can read them.
  await page.evaluate(() => {
    const added: unknown[] = []
    Object.assign(window, { added })
    window.VelmoraApp?.drawing?.events.onAddComment.addEventListener((comment) => added.push(comment))
  })
  const added = () => page.evaluate(() => (window as any).added)
  const shot = async (name: string) => shots && anna.screenshot(`${shots}/${name}.png`)
  // Starts a command together with its variant, which a typed command name could not pass on, and
  // returns when it is ready for the pointer.
  const begin = async (name: string, subType?: string) => {
    await page.evaluate(
      ([cmd, type]) => window.VelmoraApp?.editor?.triggerCmd(cmd as string, { subType: type }),
      [name, subType],
    )
    await page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  }
  // Presses at the first point, passes through all of them and lets go at the last. Points are in
  // the drawing, so `at` turns each into a place on the page, and the steps in between give the
  // stroke more than its corners.
  const drag = async (...points: Point[]) => {
    await anna.move(points[0])
    await page.mouse.down()
    for (const point of points) {
      const { x, y } = await anna.at(point)
      await page.mouse.move(x, y, { steps: 3 })
    }
    await page.mouse.up()
  }

  await anna.command('cmt')
  await page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  await anna.click({ x: 300, y: 300 })
  // The text goes to whatever has the focus, so the field has to have it first.
  await page.waitForFunction(() => (document.activeElement as HTMLElement | null)?.isContentEditable)
  await anna.command('too narrow')
  await expect.poll(added).toMatchObject([{ username: program.server.user.displayName, richContent: ['too narrow'] }])

  await begin('PadAnnotationsCmd', 'drawCloudLine')
  // Set before anything is drawn; the text size of 30 is found again in the stored comment.
  for (const [field, value] of [
    ['Stroke width', '4'],
    ['Text size', '30'],
  ]) {
    await page.getByLabel(field).fill(value)
    await anna.frames()
    await page.keyboard.press('Enter')
  }
  await shot('attrs')
  await drag({ x: 500, y: 300 }, { x: 700, y: 300 }, { x: 700, y: 450 }, { x: 500, y: 450 })
  await anna.command('f')
  await drag({ x: 300, y: 100 }, { x: 400, y: 200 }, { x: 500, y: 100 })
  await anna.command('t')
  await anna.click({ x: 520, y: 380 })
  await anna.command('Move this wall')
  await anna.command('p')
  // The wait begins before the click, as the chooser could otherwise open unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await anna.click({ x: 750, y: 200 })
  await (await chooser).setFiles({ name: 'red.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(picture) })
  const count = () => page.evaluate(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig?.createData.length)
  // Cloud, freehand line, text and picture, all still unsent in the running command.
  await expect.poll(count).toBe(4)
  await shot('drawn')

  await page.route('**/exchangeHub/**', (route) => route.abort())
  // An empty command sends what was drawn. While the hub cannot be reached, all four parts must
  // stay, and the only comment added is the written one from the beginning.
  await anna.command('')
  await page.getByText('The server did not answer').waitFor()
  await shot('refused')
  expect([await count(), (await added()).length]).toEqual([4, 1])
  await page.unroute('**/exchangeHub/**')
  // The same parts are sent again without being redrawn, which makes two comments.
  await anna.command('')
  await expect.poll(async () => (await added()).length).toBe(2)
  // The first entry is the written comment, so the drawn one is the second.
  const [, comment] = await added()
  expect(comment.richContent.map(({ type }: { type: string }) => type)).toEqual([
    'drawCloudLine',
    'HandDrawCmd',
    'textComment',
    'image',
  ])
  // The field was filled with text, but the size is stored as a number.
  expect(comment.richContent[2].text).toMatchObject({ fontSize: 30, content: 'Move this wall' })
  expect(comment.richContent[3].image).toMatchObject({ name: 'red.svg', path: expect.stringContaining('/') })
  await shot('sent')
  expect(anna.errors.filter((error) => !error.includes('ERR_FAILED'))).toEqual([])
}, 120_000)

test('who may only read a drawing draws comments on it all the same', async () => {
  const { server } = program
  const { id } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 600 }])
  const { token } = await server.addUser('clara')
  const members = [{ account: 'clara', right: 'read' as const }]
  await server.ask(drawingEndpoints.setAccess, { path: { id }, body: { isPublic: false, members } })
  const prepare = (context: BrowserContext) => program.signIn(context, token)
  const clara = await program.open(id, { prepare })
  const { length: before } = clara.errors
  const { page } = clara
  // Set up before the drawing starts and awaited at the end, so the answer cannot be missed. The
  // pattern wants `/review` at the end or before a query, so `/reviews` does not match.
  const answer = page.waitForResponse((response) => /\/review(\?|$)/.test(response.url()))
  await clara.command('cmh')
  await page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  await clara.move({ x: 300, y: 300 })
  await page.mouse.down()
  await clara.move({ x: 500, y: 400 })
  await clara.move({ x: 600, y: 300 })
  await page.mouse.up()
  if (shots) await clara.screenshot(`${shots}/reader.png`)
  await clara.command('')
  // The comment carries the reader's own name, and its content is text in which the kind of
  // drawing is named.
  expect(await (await answer).json()).toMatchObject({ username: 'clara', content: expect.stringContaining('handDraw') })
  expect(clara.errors.slice(before)).toEqual([])
}, 120_000)
