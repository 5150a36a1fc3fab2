/*
 * Draws several kinds of marks by command in one window, edits their texts through the floating
 * panel, and reads the results in a second window on the same drawing. Both windows are opened
 * once and shared by the helpers: `draw` and `change` act on `user`, while `mark` can look into
 * either window. The first edit has to reach `other` before the connection is cut; the later ones
 * are made offline and are expected there after reconnecting.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow
let other: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 30_000, y2: 0 }])
  user = await program.open(id, { width: 1500, height: 950 })
  other = await program.open(id, { width: 900, height: 600 })
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Searches from the end, so the newest entity of that type counts; the result is undefined while
 * the window has none, which lets a poll go on waiting.
 */
const mark = ({ page }: EditorWindow, typeName: string): Promise<any> =>
  page.evaluate(
    (type) => window.VelmoraApp?.drawing?.entities().findLast((one) => one.typeName === type)?.attrs,
    typeName,
  )
const panel = () => user.page.locator('.floating-panel')
/**
 * `isEnded` is for commands that take an open number of points and need Enter to finish; `leave`
 * then ends whatever is still running, so the next command starts fresh.
 */
async function draw(command: string, points: readonly Point[], isEnded = false): Promise<void> {
  await user.command(command)
  await panel().waitFor()
  for (const point of points) await user.click(point)
  if (isEnded) await user.page.keyboard.press('Enter')
  await leave()
}
async function leave(): Promise<void> {
  await expect
    .poll(async () => {
      // Escape is pressed again on each attempt, because one press may only step back within a
      // command. An undefined answer does not count as ended.
      await user.page.keyboard.press('Escape')
      return user.page.evaluate(() => window.VelmoraApp?.editor?.hasActiveCmd)
    })
    .toBe(false)
}
/** A double click beside the texts opens the panel; Enter in a field and then in the drawing keeps what was typed. */
async function change(at: Point, label: string, typed: string): Promise<void> {
  const { x, y } = await user.at(at)
  await user.page.mouse.dblclick(x, y)
  await panel().waitFor()
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/change-${label}.png`)
  await panel().getByLabel(label, { exact: true }).first().fill(typed)
  // A plain Enter begins a new row where there are several.
  await user.page.keyboard.press('Control+Enter')
  await user.page.keyboard.press('Enter')
  // Without this wait the next call could find the old panel and type into it.
  await panel().waitFor({ state: 'detached' })
}

test('marks are drawn, and changed in their panel by a double click, also without a connection', async () => {
  const { page } = user
  await draw('yc', [p(9000, 1000), p(10_000, 2500), p(13_000, 2500)], true)
  await draw('jt', [p(15_000, 2000), p(19_000, 2000)], true)
  await draw('zf', [p(21_000, 0), p(21_000, 2500), p(23_000, 2500)])
  await draw('bg', [p(9000, -4000), p(9500, -3500)])
  await draw('tm', [p(15_000, -4000)])
  await draw('pq', [p(19_000, -5000), p(20_000, -4000), p(22_000, -4000), p(19_300, -4700)])
  await draw('zx', [p(25_000, -4000), p(25_800, -4000), p(26_500, -2500), p(28_000, -2500)])
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/marks.png`)

  await change(p(9500, 1750), 'Text above', 'Screed')
  await expect.poll(async () => (await mark(other, 'leadDimension'))?.upText).toBe('Screed')
  await page.context().setOffline(true)
  await change(p(16_000, 2000), 'Text below', 'Ramp')
  // The line break makes two layers, which is why two texts are expected below.
  await change(p(21_000, 1200), 'Layers', 'tiles\nslab')
  // The elevation is written with three decimals, so 1.5 arrives as 1.500.
  await change(p(9000, -4000), 'Elevation', '1.5')
  await change(p(20_500, -4000), 'On sheet', '7')
  await change(p(27_000, -2500), 'On sheet', '8')
  await page.context().setOffline(false)
  const shown = async () => [
    (await mark(other, 'arrowDimension'))?.downText,
    (await mark(other, 'methodDimension'))?.customedProps.texts.length,
    (await mark(other, 'elevationDimension'))?.elevationContent,
    (await mark(other, 'cutIndexDimension'))?.indexGraphNum,
    (await mark(other, 'pointingIndexDimension'))?.customedProps.indexGraphNum,
  ]
  // The longer timeout leaves room for reconnecting and for sending what was changed offline.
  await expect.poll(shown, { timeout: 30_000 }).toEqual(['Ramp', 2, '1.500', '7', '8'])
  // Takes back the last edit alone: the sheet number 8 returns to the dash, and the other four
  // values stay.
  await page.keyboard.press('Control+z')
  await expect.poll(shown).toEqual(['Ramp', 2, '1.500', '7', '-'])

  // What was clicked in the panel leaves Enter to the command.
  await user.command('tm')
  await panel().getByLabel('Place several').click()
  await page.keyboard.press('Enter')
  await panel().waitFor({ state: 'detached' })
  expect(other.errors).toEqual([])
}, 240_000)
