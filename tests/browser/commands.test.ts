/*
 * Drives the editor by keyboard and mouse as a draughtsman would and compares the coordinates of
 * the lines in the drawing. Expected values are polled where a change needs time to arrive, above
 * all in a second window. Within a test the steps depend on each other, as each starts from the
 * lines and the selection left before.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type EditorWindow, type Program, startProgram } from './helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const frame = { typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0, color: '#ff0000' }

/**
 * Gives the rounded ends of each entity in the order of the drawing, or undefined while none is
 * open.
 */
const lines = (window: EditorWindow) =>
  window.page.evaluate(() =>
    window.VelmoraApp?.drawing?.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map(Math.round)),
  )

test('a line is drawn, moved, erased and brought back by keyboard and mouse, and a second window follows', async () => {
  const { id } = await program.server.newDrawing([frame])
  const window = await program.open(id)
  const other = await program.open(id)
  const { keyboard } = window.page
  // The frame stays first in both windows, so callers name just the lines that come after it.
  const expectLines = async (expected: number[][]) => {
    const all = [[0, 0, 1000, 0], ...expected]
    await expect.poll(() => lines(window)).toEqual(all)
    await expect.poll(() => lines(other)).toEqual(all)
  }

  await window.command('l')
  await window.click({ x: 200, y: 100 })
  await window.click({ x: 600, y: 200 })
  await keyboard.press('Enter')
  await expectLines([[200, 100, 600, 200]])
  // Takes the pointer off the line before the colour is read at its middle, (400, 150).
  await window.move({ x: 400, y: 250 })
  await expect.poll(() => window.color({ x: 400, y: 150 })).toEqual([255, 255, 255])

  await window.command('m')
  await window.click({ x: 400, y: 150 })
  await keyboard.press('Enter')
  await window.click({ x: 0, y: 0 })
  // From (0, 0) to (100, -150) shifts the line by just that: (200, 100) becomes (300, -50) and
  // (600, 200) becomes (700, 50).
  await window.move({ x: 100, y: -150 })
  await window.click({ x: 100, y: -150 })
  await expectLines([[300, -50, 700, 50]])

  await window.click({ x: 400, y: -25 })
  await keyboard.press('Delete')
  await expectLines([])

  // The first undo brings the erased line back, the second takes back the move, and redo moves it
  // again.
  await keyboard.press('Control+z')
  await expectLines([[300, -50, 700, 50]])
  await keyboard.press('Control+z')
  await expectLines([[200, 100, 600, 200]])
  await keyboard.press('Control+y')
  await expectLines([[300, -50, 700, 50]])
  expect([...window.errors, ...other.errors]).toEqual([])
})

test('a typed length or angle holds while the pointer gives the rest; Tab leads from one to the other', async () => {
  const { id } = await program.server.newDrawing([frame])
  const window = await program.open(id)
  const { keyboard } = window.page
  const last = async () => (await lines(window))?.at(-1)

  await window.command('line')
  await window.click({ x: 100, y: 100 })
  await window.move({ x: 300, y: 100 })
  await keyboard.type('250')
  // The typed 250 holds and the pointer gives the direction alone: from (100, 100) upwards the
  // line ends at (100, 350), not at y 140.
  await window.move({ x: 100, y: 140 })
  await window.screenshot('/tmp/shots/d1.png')
  await window.click({ x: 100, y: 140 })

  // Both at once: 100 long, straight to the right.
  await window.move({ x: 300, y: 300 })
  await keyboard.type('100')
  await keyboard.press('Tab')
  await keyboard.type('0')
  await window.screenshot('/tmp/shots/d2.png')
  await keyboard.press('Enter')

  // Coordinates count from the last point.
  await keyboard.type('50,-50')
  await window.screenshot('/tmp/shots/d3.png')
  await keyboard.press('Enter')
  await window.screenshot('/tmp/shots/d4.png')
  // The segment typed as 50,-50 would end at (250, 300). It is taken back here, so two drawn lines
  // remain beside the frame.
  await window.page.getByTitle('U', { exact: true }).click()
  await keyboard.press('Enter')
  await expect.poll(last).toEqual([100, 350, 200, 350])
  expect(await lines(window)).toEqual([
    [0, 0, 1000, 0],
    [100, 100, 100, 350],
    [100, 350, 200, 350],
  ])
  expect(window.errors).toEqual([])
})

test('a window pulled to the left selects what it touches, a grip is dragged, and Enter repeats the command', async () => {
  const { id } = await program.server.newDrawing([frame, { ...frame, y1: 200, y2: 200 }])
  const window = await program.open(id)
  const { mouse, keyboard } = window.page
  const selected = () => window.page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.getSelectNum())

  // The window runs from x 600 to 500, leftwards. Both lines pass through it without lying inside,
  // and both must be selected.
  await window.move({ x: 600, y: 250 })
  await mouse.down()
  const end = await window.at({ x: 500, y: -50 })
  await mouse.move(end.x, end.y, { steps: 5 })
  await window.screenshot('/tmp/shots/w1.png')
  await mouse.up()
  expect(await selected()).toBe(2)
  await keyboard.press('Escape')
  expect(await selected()).toBe(0)

  await window.click({ x: 300, y: 200 })
  // The mouse button goes down where the pointer is, so it first moves to the grip at the line's
  // end.
  await window.move({ x: 1000, y: 200 })
  await mouse.down()
  const place = await window.at({ x: 800, y: 100 })
  await mouse.move(place.x, place.y, { steps: 3 })
  await window.screenshot('/tmp/shots/w2.png')
  await mouse.up()
  await expect.poll(() => lines(window)).toContainEqual([0, 200, 800, 100])

  await keyboard.press('Escape')
  await window.command('pl')
  for (const [x, y] of [
    [300, 0],
    [500, 0],
  ])
    await window.click({ x, y })
  await window.command('a')
  await window.click({ x: 500, y: 80 })
  await window.screenshot('/tmp/shots/w3.png')
  // The first Enter ends the polyline, the second starts the same command again.
  await keyboard.press('Enter')
  await keyboard.press('Enter')
  expect(await window.page.evaluate(() => window.VelmoraApp?.editor?.activeCmdSpec?.cmd)).toBe('drawPolyline')
  await keyboard.press('Escape')
  expect(await window.page.evaluate(() => window.VelmoraApp?.editor?.hasActiveCmd)).toBe(false)
  expect(window.errors).toEqual([])
})
