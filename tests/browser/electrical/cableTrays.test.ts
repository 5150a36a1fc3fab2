/*
 * Lays out a cable tray and its device from plain lines and brings the result out in two ways, as
 * a new drawing and as a file. openLayout makes a fresh drawing, answers the command's questions
 * in turn and stops at the last one; each test then answers that one differently.
 */
import { readFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { type EditorWindow, EditorWindow as Window, type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (x1: number, y1: number, x2: number, y2: number) => ({ typeName: 'line' as const, x1, y1, x2, y2 })
const p = (x: number, y: number): Point => ({ x, y })

/** A tray by its sides, and above it a device that belongs on its right end. */
async function openLayout(): Promise<EditorWindow> {
  const { id } = await program.server.newDrawing([
    line(0, 0, 10_000, 0),
    line(0, 300, 10_000, 300),
    { typeName: 'rect', x: 2000, y: 5000, width: 1000, height: 1000 },
    {
      ...{ typeName: 'multiText', position: p(2300, 4400), fontSize: 200 },
      delta: '[{"insert":"AL1"}]',
    },
  ])
  const user = await program.open(id)
  await user.command('qjlj')
  // An answer sent too early would go to the question before, so each prompt is awaited first.
  const asked = (words: string) => user.page.locator('.inputInfo', { hasText: words }).waitFor()
  await asked('Select the cable trays')
  const select = async (from: Point, to: Point) => {
    await user.click(from)
    await user.click(to)
    await user.page.keyboard.press('Enter')
  }
  // The corners enclose both sides of the tray, which reach from 0 to 10000 and from 0 to 300.
  await select(p(-200, 500), p(10_300, -200))
  await asked('Select the devices')
  await select(p(1500, 5300), p(3500, 3500))
  // From the lower left corner of the device to the end of the tray.
  await user.click(p(2000, 4000))
  // The device moves by 7000, -4000: its lower left corner goes from 2000, 4000 to 9000, 0, and
  // its right side meets the tray's end at 10000.
  await user.click(p(9000, 0))
  await asked('Select the schedule')
  await user.page.keyboard.press('Enter')
  await asked('Bring them')
  return user
}

test('trays and their devices go into a new drawing, which opens in a window of its own', async () => {
  const user = await openLayout()
  // Listening has to start before the key is pressed, or a window that opens quickly would be
  // missed. The download below is awaited in the same way.
  const opening = user.page.waitForEvent('popup')
  await user.page.keyboard.press('Enter')
  const made = new Window(await opening)
  await made.rendered()
  const boxes = await made.page.evaluate(() =>
    window.VelmoraApp?.drawing
      ?.entities()
      .filter(({ typeName }) => typeName !== 'multiText')
      .map((entity) => [entity.typeName, ...Object.values(entity.bbox()).map(Math.round)].join(' ')),
  )
  expect(boxes).toEqual(['line 0 0 10000 0', 'line 0 300 10000 300', 'rect 9000 0 10000 1000'])
  expect([...user.errors, ...made.errors]).toEqual([])
})

test('their paths are written to a file', async () => {
  const user = await openLayout()
  const saving = user.page.waitForEvent('download')
  await user.command('f')
  const file = await saving
  const [record] = JSON.parse(await readFile(await file.path(), 'utf8'))
  // The path runs midway between the sides at 0 and 300, so it lies at 150 with 150 to its left.
  expect(record.pipelines).toMatchObject([{ start: p(0, 150), end: p(10_000, 150), leftWidth: 150 }])
  // A device names its tray by the cid that the same file gives the tray.
  expect(record.devices).toMatchObject([{ name: 'AL1', pipelines: [record.pipelines[0].cid] }])
})
