/*
 * Opens a sample drawing and waits until the server lists a new picture of it. That picture is
 * then checked on the start page by its pixels, and in the card view of a dialog by its presence.
 * The steps build on each other, since the pages can show the picture only after the server has
 * it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

test('a drawing that is open gets its picture, and the start page and cards show it', async () => {
  const { server } = program
  const { body: all } = await server.ask(drawingEndpoints.drawings)
  const plan = all.find(({ name }) => name === 'Sample architecture')?.id as string
  const editor = await program.open(plan)
  const pathOf = async () =>
    (await server.ask(drawingEndpoints.drawings)).body.find(({ id }) => id === plan)?.thumbnailPath
  await expect.poll(pathOf, { timeout: 60_000 }).toContain('/picture')

  const { page } = editor
  const start = await page.context().newPage()
  await start.goto(program.url)
  // The others have the pictures that came with them.
  const pictures = start.locator('.card img')
  await expect.poll(() => pictures.count()).toBe(all.length)
  // Only the drawing that was opened has such an address, so this finds a single image.
  const picture = start.locator('.card img[src*="/picture"]')
  /** Bright lines on the ground of the editor. */
  const shades = await picture.evaluate(async (image: HTMLImageElement) => {
    await image.decode()
    const canvas = document.createElement('canvas')
    ;[canvas.width, canvas.height] = [image.naturalWidth, image.naturalHeight]
    const context = canvas.getContext('2d') as CanvasRenderingContext2D
    context.drawImage(image, 0, 0)
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height)
    // Looks at the green value of each pixel. Four values make a pixel, so a quarter of the length
    // is their number, and the result is the share of bright pixels.
    const bright = data.filter((value, i) => i % 4 === 1 && value > 128).length
    return { bright: bright / (data.length / 4), corner: [...data.slice(0, 3)] }
  })
  // The first pixel is bare ground, which shows that the picture has the editor's background.
  expect(shades.corner).toEqual([0x21, 0x28, 0x30])
  // The limits rule out an empty picture as well as one that is mostly bright.
  expect(shades.bright).toBeGreaterThan(0.005)
  expect(shades.bright).toBeLessThan(0.5)

  const inputs = { mode: 'select', titleIntlId: 'menu.drawings', allowDrawing: true } as const
  // With `void` the call gives back nothing, so the test doesn't wait for whatever the dialog
  // returns.
  await page.evaluate((given) => void window.VelmoraApp?.dialogs.showDialog('copy-to-dialog', given), inputs)
  await page.getByTitle('Cards').click()
  await page.locator('.card').first().click()
  await page.locator('.card[title="Sample architecture"] img').waitFor()
  expect(editor.errors).toEqual([])
})
