import { afterAll, beforeAll, expect, test } from 'vitest'
import { type EditorWindow, type Program, startProgram } from './helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const frame = { typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0, color: '#ff0000' }

const lines = (window: EditorWindow) =>
  window.page.evaluate(() =>
    window.VelmoraApp?.drawing?.entities().map(({ attrs: { x1, y1, x2, y2 } }) => [x1, y1, x2, y2].map(Math.round)),
  )

test('a line is drawn, moved, erased and brought back by keyboard and mouse, and a second window follows', async () => {
  const { id } = await program.server.newDrawing([frame])
  const window = await program.open(id)
  const other = await program.open(id)
  const { keyboard } = window.page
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
  await window.move({ x: 400, y: 250 })
  await expect.poll(() => window.color({ x: 400, y: 150 })).toEqual([255, 255, 255])

  await window.command('m')
  await window.click({ x: 400, y: 150 })
  await window.screenshot('/tmp/shots/m1.png')
  await keyboard.press('Enter')
  await window.click({ x: 0, y: 0 })
  await window.move({ x: 100, y: -150 })
  await window.screenshot('/tmp/shots/m2.png')
  await window.click({ x: 100, y: -150 })
  await expectLines([[300, -50, 700, 50]])

  await window.click({ x: 500, y: 0 })
  await window.screenshot('/tmp/shots/m3.png')
  await keyboard.press('Escape')
  await window.click({ x: 400, y: -25 })
  await window.screenshot('/tmp/shots/m4.png')
  await keyboard.press('Delete')
  await expectLines([])

  await keyboard.press('Control+z')
  await expectLines([[300, -50, 700, 50]])
  await keyboard.press('Control+z')
  await expectLines([[200, 100, 600, 200]])
  await keyboard.press('Control+y')
  await expectLines([[300, -50, 700, 50]])
  await window.screenshot('/tmp/shots/m5.png')
  expect([...window.errors, ...other.errors]).toEqual([])
})
