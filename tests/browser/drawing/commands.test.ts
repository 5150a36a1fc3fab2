/*
 * Works the editor as a person does, by typed commands, clicks, drags and keys, and reads back the
 * rounded coordinates, the size of the selection and the colour of pixels. The drawings contain
 * red frame lines, to which the tests add what they need. Order matters within a test, as later
 * steps pick entities where earlier ones left them. Changes to the drawing are polled, since they
 * may arrive after the input that caused them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const frame: TestObject = { typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0, color: '#ff0000' }

const lines = (user: EditorWindow) =>
  user.page.evaluate(() =>
    window.VelmoraApp?.drawing?.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map(Math.round)),
  )

test('a line is drawn, moved, erased and brought back by keyboard and mouse, and a second window follows', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id)
  const other = await program.open(id)
  const { keyboard } = user.page
  // The frame is put in front of the expected lines, and both windows must arrive at the same
  // list, so the second one is checked after each change without being touched.
  const expectLines = async (expected: number[][]) => {
    const all = [[0, 0, 1000, 0], ...expected]
    await expect.poll(() => lines(user)).toEqual(all)
    await expect.poll(() => lines(other)).toEqual(all)
  }

  await user.command('l')
  await user.click({ x: 200, y: 100 })
  await user.click({ x: 600, y: 200 })
  await keyboard.press('Enter')
  await expectLines([[200, 100, 600, 200]])
  // Moves the pointer off the line before its colour is read, because an entity under the pointer
  // is lit up. The sample (400, 150) is the middle of the line.
  await user.move({ x: 400, y: 250 })
  await expect.poll(() => user.color({ x: 400, y: 150 })).toEqual([255, 255, 255])

  await user.command('m')
  await user.click({ x: 400, y: 150 })
  await keyboard.press('Enter')
  // Base point and target give the shift (100, -150), so (200, 100) becomes (300, -50) and (600,
  // 200) becomes (700, 50).
  await user.click({ x: 0, y: 0 })
  await user.move({ x: 100, y: -150 })
  await user.click({ x: 100, y: -150 })
  await expectLines([[300, -50, 700, 50]])

  // The moved line rises by 1 in 4, which puts it at y = -25 for x = 400. It is selected before
  // Delete is pressed, with no command running.
  await user.click({ x: 400, y: -25 })
  await keyboard.press('Delete')
  await expectLines([])

  await keyboard.press('Control+z')
  await expectLines([[300, -50, 700, 50]])
  // The first undo brought the erased line back, this one takes back the move, and the redo below
  // applies the move again.
  await keyboard.press('Control+z')
  await expectLines([[200, 100, 600, 200]])
  await keyboard.press('Control+y')
  await expectLines([[300, -50, 700, 50]])
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('a command ends what the pointer was about to do: an open window goes, and nothing stays lit up', async () => {
  const { id } = await program.server.newDrawing([frame])
  const user = await program.open(id)
  const selected = () => user.page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.getSelectNum())
  const color = () => user.color({ x: 400, y: 0 })
  await user.click({ x: 600, y: 150 })
  await user.command('l')
  await user.page.keyboard.press('Escape')
  // If the window opened at (600, 150) were still there, this click would close it across the
  // frame and select the line. As the command ended it, nothing is selected.
  await user.click({ x: 500, y: -50 })
  expect(await selected()).toBe(0)
  await user.page.keyboard.press('Escape')

  await user.move({ x: 500, y: 0 })
  await expect.poll(color).not.toEqual([255, 0, 0])
  await user.command('l')
  // The pointer hasn't moved since it lit the line up at (500, 0); starting the command alone must
  // bring the red back.
  await expect.poll(color).toEqual([255, 0, 0])
  expect(user.errors).toEqual([])
})

test('a window pulled to the left selects what it touches, a grip is dragged, and Enter repeats the command', async () => {
  const { id } = await program.server.newDrawing([frame, { ...frame, y1: 200, y2: 200 }])
  const user = await program.open(id)
  const { mouse, keyboard } = user.page
  const selected = () => user.page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.getSelectNum())

  await user.move({ x: 600, y: 250 })
  await mouse.down()
  // The window spans x from 500 to 600 and both lines run from 0 to 1000, so neither lies wholly
  // inside. Both are selected because touching is enough when pulling to the left.
  const end = await user.at({ x: 500, y: -50 })
  await mouse.move(end.x, end.y, { steps: 5 })
  await mouse.up()
  expect(await selected()).toBe(2)
  await keyboard.press('Escape')
  expect(await selected()).toBe(0)

  await user.click({ x: 300, y: 200 })
  await user.move({ x: 1000, y: 200 })
  await mouse.down()
  const place = await user.at({ x: 800, y: 100 })
  await mouse.move(place.x, place.y, { steps: 3 })
  await mouse.up()
  await expect.poll(() => lines(user)).toContainEqual([0, 200, 800, 100])

  await keyboard.press('Escape')
  await user.command('pl')
  for (const [x, y] of [
    [300, 0],
    [500, 0],
  ])
    await user.click({ x, y })
  await user.command('a')
  await user.click({ x: 500, y: 80 })
  await keyboard.press('Enter')
  // One Enter ends the polyline and the next starts a command again. It is the polyline that
  // returns, although 'a' was the last text typed.
  await keyboard.press('Enter')
  expect(await user.page.evaluate(() => window.VelmoraApp?.editor?.activeCmdSpec?.cmd)).toBe('drawPolyline')
  await keyboard.press('Escape')
  expect(await user.page.evaluate(() => window.VelmoraApp?.editor?.hasActiveCmd)).toBe(false)
  expect(user.errors).toEqual([])
})

test('an array along a curve is shaped by a grip and by options, and follows the curve', async () => {
  const { id } = await program.server.newDrawing([
    { ...frame, y1: 300, y2: 300 },
    { ...frame, x1: 0, x2: 0, y1: 0, y2: 300 },
    { typeName: 'circle', cx: 200, cy: 100, radius: 20, color: '#00ff00' },
    { ...frame, x1: 200, x2: 800, y1: 100, y2: 100 },
  ])
  const user = await program.open(id)
  const { mouse, keyboard } = user.page
  // Green or, at the edge of a stroke, nearly so.
  const isThere = (x: number, y: number) =>
    expect.poll(async () => (await user.color({ x, y })).map((part) => Math.round(part / 255))).toEqual([0, 1, 0])

  await user.click({ x: 200, y: 120 })
  await user.command('ar')
  await user.command('pa')
  await user.click({ x: 500, y: 100 })
  // The second circle is pulled to the middle.
  await isThere(260, 120)
  await user.move({ x: 260, y: 100 })
  await mouse.down()
  // The circles first stand 60 apart, at 200 and 260. Pulling the second to 500 makes the distance
  // 300, so a third one falls on the end of the curve at 800.
  const place = await user.at({ x: 500, y: 100 })
  await mouse.move(place.x, place.y, { steps: 4 })
  await mouse.up()
  await isThere(500, 120)
  for (const text of ['d', 'i', '3']) await user.command(text)
  await keyboard.press('Enter')
  await isThere(800, 120)
  // Two frame lines, the curve and the array: the circle that was picked has gone into the array,
  // or there would be five.
  await expect.poll(() => user.page.evaluate(() => window.VelmoraApp?.drawing?.entities().length)).toBe(4)

  // Its end goes down, and the last circle with it.
  await user.click({ x: 700, y: 100 })
  await user.click({ x: 800, y: 100 })
  await user.click({ x: 800, y: 0 })
  // The curve is now about 608 long. Two steps of 300 would leave the last circle short of the
  // end; its right edge at 820 shows that it stands on the end itself, at (800, 0).
  await expect
    .poll(() =>
      user.page.evaluate(() => {
        const { minX, minY, maxX } = window.VelmoraApp?.drawing?.entities().at(-1)?.bbox() ?? {}
        return [minX, minY, maxX].map((v) => Math.round(v ?? 0))
      }),
    )
    .toEqual([180, -20, 820])
  expect(user.errors).toEqual([])
})
