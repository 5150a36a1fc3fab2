/*
 * Runs the measuring commands one after another on two lines and a circle and compares the text of
 * the result panel with calculated values. `begin` ends the previous command and waits until the
 * new one accepts points, so the sections can follow each other in one window. Pictures are taken
 * between the steps if a folder is set in the environment.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const shots = process.env.SHOTS

test('everything is measured in a drawing that notices nothing', async () => {
  const { id } = await program.server.newDrawing([
    { typeName: 'line', x1: 100, y1: 100, x2: 500, y2: 100 },
    { typeName: 'line', x1: 100, y1: 100, x2: 100, y2: 400 },
    { typeName: 'circle', cx: 700, cy: 300, radius: 100 },
  ])
  const anna = await program.open(id)
  const { page } = anna
  const panel = page.locator('.measured')
  // Without a folder this does nothing, so the calls can stay in the test.
  const shot = async (name: string) => shots && anna.screenshot(`${shots}/${name}.png`)
  const begin = async (name: string) => {
    await page.keyboard.press('Escape')
    await anna.command(name)
    await page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  }

  await begin('di')
  await anna.click({ x: 100, y: 100 })
  await anna.click({ x: 500, y: 400 })
  // The points are 400 and 300 apart along the axes, which makes a distance of 500.
  await expect.poll(() => panel.textContent()).toContain('500.00')
  await shot('distance')

  await begin('mr')
  await anna.click({ x: 800, y: 300 })
  await expect.poll(() => panel.textContent()).toBe('Radius100.00Diameter200.00')
  await shot('radius')

  await begin('man')
  await anna.click({ x: 300, y: 100 })
  await anna.click({ x: 100, y: 300 })
  // One click on the level line and one on the upright line, which meet at a right angle.
  await expect.poll(() => panel.textContent()).toBe('Angle90.00°')
  await shot('angle')

  await begin('aa')
  await shot('areaFirst')
  for (const [x, y] of [
    [100, 100],
    [500, 100],
    [500, 400],
  ])
    await anna.click({ x, y })
  await shot('areaMoving')
  await anna.command('')
  // The triangle has sides of 400, 300 and 500: the area is 400 × 300 / 2 = 60000 and the
  // perimeter 1200. The last side is closed without a click on the first point.
  await expect.poll(() => panel.textContent()).toBe('Area60000.00Perimeter1200.00')
  await shot('area')
  await anna.command('')
  await anna.command('o')
  await anna.click({ x: 800, y: 300 })
  // With `o` an object is measured instead of points: π × 100² is 31415.93.
  await expect.poll(() => panel.textContent()).toContain('31415.93')
  await shot('areaObject')

  await begin('id')
  await anna.click({ x: 500, y: 100 })
  await expect.poll(() => panel.textContent()).toBe('Point 1: X500.00Point 1: Y100.00')
  await shot('coordinate')
  await page.keyboard.press('Escape')
  // Escape must remove the panel together with the command.
  await expect.poll(() => panel.count()).toBe(0)
  await shot('after')
  expect(anna.errors).toEqual([])
}, 120_000)
