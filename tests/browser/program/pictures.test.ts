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
  await start.goto(server.url)
  const picture = start.locator('td.picture img').first()
  /** Black lines on white paper. */
  const shades = await picture.evaluate(async (image: HTMLImageElement) => {
    await image.decode()
    const canvas = document.createElement('canvas')
    ;[canvas.width, canvas.height] = [image.naturalWidth, image.naturalHeight]
    const context = canvas.getContext('2d') as CanvasRenderingContext2D
    context.drawImage(image, 0, 0)
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height)
    const dark = data.filter((value, i) => i % 4 === 0 && value < 128).length
    return { width: canvas.width, dark: dark / (data.length / 4), corner: data[0] }
  })
  expect(shades.corner).toBe(255)
  expect(shades.dark).toBeGreaterThan(0.005)
  expect(shades.dark).toBeLessThan(0.5)

  const inputs = { mode: 'select', titleIntlId: 'menu.drawings', allowDrawing: true } as const
  await page.evaluate((given) => void window.VelmoraApp?.dialogs.showDialog('copy-to-dialog', given), inputs)
  await page.getByTitle('Cards').click()
  await page.locator('.card').first().click()
  await page.locator('.card[title="Sample architecture"] img').waitFor()
  expect(editor.errors).toEqual([])
})
