/*
 * Brings two calculation drawings into another drawing as frames with content, updates them, and
 * merges or compares them. `frames` reads the frames and their texts back from the page, and its
 * coordinates tell `pick` where to press. The second test works with the two frames that the first
 * one leaves, in the same window, so their order matters. Routes hold back or refuse requests to
 * produce a slow read and a forbidden one.
 */
import type { Route } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow
const ids = new Map<string, string>()

beforeAll(async () => {
  program = await startProgram()
  const { body } = await program.server.ask(drawingEndpoints.drawings)
  for (const { name, id } of body) ids.set(name, id)
  user = await program.open(newHeap(program.server, 'structure'), { width: 1500, height: 950 })
})
afterAll(() => program?.close())

const FIRST = 'Sample calculation 1'
const LATER = 'Sample calculation 2, later'
const p = (x: number, y: number): Point => ({ x, y })
const look = async (box: Bbox) => {
  await user.page.evaluate((region) => window.VelmoraApp?.drawingView?.zoomByBbox(region), box)
  await user.rendered()
}
const asked = (prompt: string) => user.page.getByText(prompt).filter({ visible: true }).first().waitFor()
/** Frames from left to right, each with the texts in it. */
const frames = () =>
  user.page.evaluate(() => {
    const { drawing } = window.VelmoraApp?.editor ?? {}
    return (drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'fileInfo')
      .map((frame) => {
        const { minX, minY } = frame.bbox()
        const { entitiesIds = [] } = frame.attrs.customedProps
        // An id without an object gives undefined here. It adds no text, and as its comparison
        // with `minY` is false, the frame doesn't count as whole; neither does a frame without
        // content.
        const inside = entitiesIds.map((id: string) => drawing?.getObject(id))
        const texts = inside.flatMap((entity: any) => (entity?.isText ? entity.getTextContent() : []))
        return {
          ...{ x: Math.round(minX), y: Math.round(minY), texts: texts as string[] },
          isWhole: inside.length > 0 && inside.every((entity: any) => entity?.bbox().minY > minY),
        }
      })
      .sort((a, b) => a.x - b.x)
  })
const count = () => user.page.evaluate(() => window.VelmoraApp?.drawing?.entities().length ?? 0)

/** Presses on the lower edge of a frame. */
const pick = ({ x, y }: Point) => user.click(p(x + 5000, y))

async function importBoth(at: Point): Promise<void> {
  const { page } = user
  await user.command('jsdr')
  const dialog = page.getByRole('dialog')
  // The list has to be there before boxes are ticked. Clearing 'All' then leaves just the two that
  // are wanted.
  await dialog.getByText(`${FIRST}.dwg`).waitFor()
  await dialog.getByRole('checkbox', { name: 'All' }).uncheck()
  for (const name of [FIRST, LATER]) await dialog.getByRole('checkbox', { name }).check()
  await dialog.getByRole('button', { name: 'Place' }).click()
  await asked('Specify insertion point')
  await user.click(at)
}

test('calculation drawings come in side by side, go with one undo, and follow their frame when they are updated', async () => {
  const { page } = user
  const before = await count()
  await look({ minX: -5000, minY: -80_000, maxX: 90_000, maxY: -30_000 })
  // Whoever gives up while they are read gets none.
  const isRead = (url: URL) => url.pathname.includes('load-partial')
  // Requests are collected without an answer, so reading lasts until Escape has been pressed.
  // `void` drops the number that `push` returns.
  const held: Route[] = []
  await page.route(isRead, (route) => void held.push(route))
  await importBoth(p(0, -70_000))
  await asked('Please wait')
  await page.keyboard.press('Escape')
  await asked('Type a command')
  // The answers arrive after the command has ended and must not bring in frames any more. The
  // count of 2 below would show them.
  for (const route of held) await route.continue()
  await page.unroute(isRead)
  await importBoth(p(0, -70_000))
  await expect.poll(async () => (await frames()).length).toBe(2)
  await user.rendered()
  const [first, later] = await frames()
  // This text is found in the later book alone, which proves that the books stand in the order
  // expected.
  expect([first.texts.includes('1500-1563'), later.texts.includes('1500-1563')]).toEqual([false, true])
  await page.keyboard.press('Control+z')
  await expect.poll(count).toBe(before)
  await page.keyboard.press('Control+y')
  await expect.poll(async () => (await frames()).length).toBe(2)

  // Somebody has taken the right to read the later one away.
  const isLater = (url: URL) => decodeURIComponent(url.pathname).endsWith(`load-partial/${ids.get(LATER)}`)
  await page.route(isLater, (route) => route.fulfill({ status: 403, json: {} }))
  await user.command('move')
  await pick(first)
  await page.keyboard.press('Enter')
  // The typed points move the frame up by 5000 but not its content, which then reaches below the
  // lower edge, so `isWhole` turns false until the update.
  await user.command('0,0')
  await user.command('0,5000')
  await expect.poll(async () => (await frames())[0].y).toBe(first.y + 5000)
  await user.command('jsgx')
  await asked('Select frames of calculations')
  await pick(p(first.x, first.y + 5000))
  await pick(later)
  await page.keyboard.press('Enter')
  await page.getByText(`Could not be read and left as it was: ${LATER}`).waitFor()
  await user.rendered()
  // The content stood too low for its frame until it was brought in again.
  await expect.poll(async () => (await frames())[0].isWhole).toBe(true)
  // The refused book is unchanged, and the other has its old texts at the new height.
  expect(await frames()).toEqual([{ ...first, y: first.y + 5000 }, later])
  await page.unroute(isLater)
  // The refusal itself is reported as an error, and that one is expected.
  expect(user.errors.filter((error) => !error.includes('403'))).toEqual([])
})

test('two books become one with the greater values, or are compared by their ratios', async () => {
  const { page } = user
  await look({ minX: -5000, minY: -130_000, maxX: 90_000, maxY: -30_000 })
  const [first, later] = await frames()
  const choose = async (place: Point) => {
    await asked('How to choose the books')
    await page.keyboard.press('Enter')
    await asked('Select the frame of the base book')
    await pick(first)
    await pick(later)
    await page.keyboard.press('Enter')
    await asked('Specify where the result is to stand')
    await user.click(place)
  }
  await user.command('jshb')
  await choose(p(0, -110_000))
  await expect.poll(async () => (await frames()).length).toBe(3)
  // `evaluate` waits for a promise that its function returns. With `void` there is none, so the
  // test can go on to answer the prompts of the command.
  await page.evaluate(() => void window.VelmoraApp?.editor?.triggerCmd('computedBookMerge', { subType: 'compare' }))
  await choose(p(45_000, -110_000))
  await expect.poll(async () => (await frames()).length).toBe(4)
  // The order goes by x alone: the merged frame comes first, the compared one, placed at 45 000,
  // last, and the two books between them are skipped.
  const [merged, , , compared] = await frames()
  // '1500-1563' was missing in the first book, so here the value of the later one has won.
  expect(merged.texts.slice(0, 6)).toEqual(['(0.40)', 'G225-113', '1500-1563', 'SC50', '380', '(%)1.50-1.00-1.25'])
  // What the first one has, as a part of what the later one asks for.
  expect(compared.texts.slice(4, 6)).toEqual(['380', '0.80-0.80-0.80'])
  expect(compared.texts.at(-1)).toMatch(/^Ratios in range: 30, outside: 18$/)
  // The window is the one from the test before, so its refused request is still among the errors.
  expect(user.errors.filter((error) => !error.includes('403'))).toEqual([])
})
