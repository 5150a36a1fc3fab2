/*
 * One model is measured with one tool after the other, by clicks on places given in the model's
 * own coordinates. Each measurement opens a window, and these windows are read as texts in the
 * order they stand in the page. They stay until all are closed, so later readings have to skip
 * those of earlier tools.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

test('faces, edges and points are measured by clicking them; windows stay tied to their places', async () => {
  const window = await program.openModel('Fitting', { width: 1500, height: 850 })
  const { page } = window
  const shot = async (name: string) => shots && window.screenshot(`${shots}/${name}.png`)
  // Turns a place of the model into one on the screen. The pointer goes there first, and two
  // frames pass before the click, so that the viewer has seen what lies under it.
  const click = async (x: number, y: number, z: number) => {
    const place = await window.at({ x, y, z })
    await page.mouse.move(place.x, place.y)
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
    await page.mouse.click(place.x, place.y)
  }
  const tool = (name: string) => page.getByRole('toolbar').getByRole('button', { name, exact: true }).click()
  // One text for each window: title, labels and values in the order of the page, joined by blanks.
  const told = () =>
    page
      .locator('.measure-window')
      .evaluateAll((all) =>
        all.map((one) =>
          [...one.querySelectorAll('header > span, dt, output')].map((text) => text.textContent).join(' '),
        ),
      )

  await page.getByRole('button', { name: 'Measure' }).click()
  await tool('Distance')
  // Two corners of the plate.
  await click(80, -38, 12)
  await click(-80, -38, 12)
  expect(await told()).toEqual(['Distance 160.00 mm'])
  await page.getByTitle('Along the axes').click()
  await shot('shares')
  expect(await told()).toEqual(['Distance 160.00 mm', 'Along x 160.00 mm', 'Along y 0.00 mm', 'Along z 0.00 mm'])
  await page.getByText('Close all').click()

  // The top of the ball's foot and the plate below it; the bracket's sides.
  await click(48, -9, 16)
  await shot('firstPick')
  await click(20, -35, 12)
  // The points clicked are farther apart, but the faces lie at heights 16 and 12, and their
  // distance is 4.
  expect(await told()).toEqual(['Distance 4.00 mm'])
  await tool('Angle')
  await click(-12, 0, 35)
  await click(15, 0, 20)
  await shot('angle')
  expect((await told())[1]).toBe('Angle 90.00°')

  await tool('Length')
  await click(0, -50, 12)
  await click(80, 0, 12)
  await page.getByText('inch').click()
  await shot('totals')
  // Distance and angle still stand at the front, hence the slice. The total is added up before
  // rounding: the two rounded lengths would give 8.34, not 8.35.
  expect((await told()).slice(2)).toEqual(['Length 5.35 inch', 'Length 2.99 inch', 'Total length 8.35 inch'])
  await page.getByText('mm', { exact: true }).click()

  await page.getByText('Close all').click()
  await tool('Volume')
  // The rectangle is drawn from lower right to upper left, in several steps, so that the page sees
  // it as a drag.
  await page.mouse.move(1250, 820)
  await page.mouse.down()
  await page.mouse.move(600, 330, { steps: 5 })
  await shot('rectangle')
  await page.mouse.up()
  await shot('volumes')
  // The second bolt, the ball, and what they stand on.
  expect((await told()).slice(0, 4).every((text) => text.startsWith('Volume'))).toBe(true)
  // The sum comes fifth, after the four single volumes; its decimals and unit are left open.
  expect((await told())[4]).toMatch(/^Total volume 233322/)

  await page.getByText('Close all').click()
  await tool('Smart')
  await click(-62, -34, 19)
  await shot('smart1')
  await click(62, 34, 19)
  await page.getByRole('region', { name: 'Measure' }).getByRole('button').first().click()
  await page.mouse.move(600, 500)
  // Turns the view with the right button, to see in a picture whether the windows keep to their
  // places.
  await page.mouse.down({ button: 'right' })
  await page.mouse.move(700, 450, { steps: 3 })
  await page.mouse.up({ button: 'right' })
  await shot('turned')
  // The clicks lie about 141 mm apart but both at height 19: what is measured is the distance
  // between the two faces, which share a plane.
  expect(await told()).toEqual(['Distance 0.00 mm'])
  expect(window.errors).toEqual([])
  await page.close()
})
