/*
 * Pipes are drawn by typed commands and clicks in a real browser, then read back from the drawing
 * and from the colour of single points on the screen. One program, started once, serves both
 * tests; each makes a new drawing from the same frame and opens it in two windows. The first
 * window acts, and what it did has to arrive in the second as well, so most readings there are
 * polled. Both windows must end without errors.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
/** Gives the view its size. */
const frame = [line(0, 0, 10_000, 0), line(0, 7000, 10_000, 7000)]

/**
 * Reads the entities of the sheet that is active in this window, so two windows on one drawing can
 * give different answers. A pipe becomes text such as "type 0: 4000 5000 – 9000 5000", with
 * rounded places. Sorting goes by text, which makes the order of drawing irrelevant.
 */
const pipesOf = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.activeEntities ?? [])
      .filter(({ typeName }) => typeName === 'condensatePipe')
      .map(({ attrs }) => {
        const { points, elevation, type } = attrs.customedProps
        const [from, to] = points.map(({ x, y }: Point) => `${Math.round(x)} ${Math.round(y)}`)
        return `${type} ${elevation}: ${from} – ${to}`
      })
      .sort(),
  )
/**
 * Gives name, colour and line type of the pipe and duct layers, joined by blanks and sorted;
 * layers with other names are left out so that they can't disturb the comparison.
 */
const layersOf = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.drawingLayers ?? [])
      .filter(({ name }) => /^(PIPE|DUCT)/.test(name))
      .map(({ name, attrs }) => [name, attrs.color, attrs.lineType].join(' '))
      .sort(),
  )
/** How wide their strokes are. */
const widthsOf = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    const pipes = (window.VelmoraApp?.drawing?.entities() ?? []).filter(({ typeName }) => typeName === 'condensatePipe')
    // A pipe is made of entities of its own; those without a dataArray add nothing.
    const strokes = pipes.flatMap((pipe: any) => pipe.entities().flatMap(({ attrs }: any) => attrs.dataArray ?? []))
    // The set leaves each width once, so a result of [0] means that no stroke has any other width.
    return [...new Set(strokes.map(({ startWidth }) => startWidth))]
  })
const clicks = async (user: EditorWindow, ...points: Point[]) => {
  for (const point of points) await user.click(point)
}
/**
 * Waits for the field of the command before going on, since clicks sent earlier could miss it. The
 * field differs by command: a standpipe has "Height at top".
 */
const begin = async (user: EditorWindow, command: string, field = 'Height') => {
  await user.command(command)
  await user.page.getByLabel(field, { exact: true }).first().waitFor()
}
/**
 * The brightest of the colour values decides, so a stroke of a strong single colour counts as lit
 * just like a white one, while the dark ground doesn't.
 */
const isLit = async (user: EditorWindow, x: number, y: number) => Math.max(...(await user.color(p(x, y)))) > 120

test('pipes of all kinds pass over each other; a valve and a standpipe belong to theirs, also when it is moved', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const other = await program.open(id)
  const { page } = user
  await begin(user, 'LMG')
  await clicks(user, p(4000, 5000), p(9000, 5000))
  await page.keyboard.press('Escape')
  await begin(user, 'LNSG')
  await clicks(user, p(7000, 1500), p(7000, 6500))
  await page.keyboard.press('Escape')
  // Looks at the pipe along y 5000 to the left of a crossing at x. For 7000 these are 6940, which
  // must be dark because the pipe is interrupted there, and 6800, which must be lit because the
  // gap has ended.
  const isOpen = async (window: EditorWindow, x: number) => [
    await isLit(window, x - 60, 5000),
    await isLit(window, x - 200, 5000),
  ]
  for (const window of [user, other]) await expect.poll(() => isOpen(window, 7000)).toEqual([false, true])

  // The valve goes onto the pipe along y 5000, at x 5000; its place is followed from here on.
  await user.command('SGFJ')
  await page.getByText('Gate valve').first().waitFor()
  await clicks(user, p(5000, 5000))
  await page.keyboard.press('Escape')
  await begin(user, 'SLG', 'Height at top')
  await clicks(user, p(9000, 2000), p(9500, 2500))
  await page.keyboard.press('Escape')

  // What passes over is pushed aside, and the pipe with its valve down.
  await user.click(p(7000, 3000))
  // The click before chose the pipe; the two after it give the way it moves, here 1000 to the
  // right.
  await user.command('M')
  await clicks(user, p(7000, 3000), p(8000, 3000))
  await user.click(p(4500, 5000))
  await user.command('M')
  // The pipe goes down by 1800, from 5000 to 3200. The valve was not chosen itself, yet has to be
  // found at 5000 3200.
  await clicks(user, p(4500, 5000), p(4500, 3200))
  const valves = ({ page: shown }: EditorWindow) =>
    shown.evaluate(() =>
      (window.VelmoraApp?.drawing?.entities() ?? [])
        .filter(({ typeName }) => typeName === 'hvacValve')
        .map(({ attrs }) => [Math.round(attrs.position.x), Math.round(attrs.position.y)]),
    )
  for (const window of [user, other]) {
    await expect.poll(() => valves(window)).toEqual([[5000, 3200]])
    // The gap must have followed both moves: 7940 is 60 left of the new crossing at 8000 and dark,
    // while the old crossing at 7000 is closed again.
    await expect
      .poll(async () => [await isLit(window, 7940, 3200), await isLit(window, 7000, 3200)])
      .toEqual([false, true])
  }
  // A single undo has to bring the valve back, though it was the pipe that was moved.
  await page.keyboard.press('Control+z')
  for (const window of [user, other]) await expect.poll(() => valves(window)).toEqual([[5000, 5000]])
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('the tab has its own setting: layers and pipes of the drawing take it, and a sheet has pipes of its own', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const other = await program.open(id)
  const { page } = user
  await page.getByRole('tab', { name: 'Heating and ventilation' }).click()
  await begin(user, 'DGHZ')
  await clicks(user, p(4000, 5000), p(9000, 5000), p(9000, 2000))
  await page.keyboard.press('Escape')
  // Three clicks give two pipes of two stretches each. The second pipe keeps 350 away from the
  // first, also round the bend: its corner is 9350 5350 where the other has 9000 5000.
  const bundle = [
    ...['空冷供水 0: 4000 5000 – 9000 5000', '空冷供水 0: 9000 5000 – 9000 2000'],
    ...['空冷回水 0: 4000 5350 – 9350 5350', '空冷回水 0: 9350 5350 – 9350 2000'],
  ]
  await expect.poll(() => pipesOf(other)).toEqual(bundle)

  await user.command('GX')
  await page.getByRole('tab', { name: 'Layers' }).click()
  await page.getByRole('button', { name: 'Pipes: Color' }).click()
  await page.locator('.ant-select-item-option').getByText('Magenta', { exact: true }).click()
  // The widths are shown at the start, so this click turns them off: strokes of 50 become 0.
  await page.getByText('Show how wide ducts and pipes are').click()
  await page.getByRole('button', { name: 'OK' }).click()
  for (const window of [user, other]) {
    // The new colour reaches the first layer, from 4 to 6; the other one keeps its 140.
    await expect.poll(() => layersOf(window)).toEqual(['PIPE-空冷供水 6 HVAC_LG', 'PIPE-空冷回水 140 HVAC_LH'])
    expect(await widthsOf(window)).toEqual([0])
  }
  // Colour and width were confirmed together, and one undo takes both back.
  await page.keyboard.press('Control+z')
  await expect.poll(() => layersOf(other)).toEqual(['PIPE-空冷供水 4 HVAC_LG', 'PIPE-空冷回水 140 HVAC_LH'])
  expect(await widthsOf(other)).toEqual([50])

  await page.getByRole('button', { name: 'New layout' }).click()
  await page.getByRole('tab', { name: 'Layout1' }).click()
  await user.pictured()
  await begin(user, 'KTSG')
  await clicks(user, p(60, 30), p(240, 30), p(240, 70))
  await page.keyboard.press('Escape')
  // As text, "240" sorts before "60", so the stretch drawn last comes first.
  expect(await pipesOf(user)).toEqual(['空冷供水 0: 240 30 – 240 70', '空冷供水 0: 60 30 – 240 30'])
  // The other window still shows the sheet it had, with its bundle untouched by the pipe on the
  // layout.
  expect(await pipesOf(other)).toEqual(bundle)
  expect([...user.errors, ...other.errors]).toEqual([])
})
