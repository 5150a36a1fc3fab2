/*
 * Opens the sample model in a browser, switches the drawings on through the menu and reads from
 * the three.js scene which of them are seen. The steps build on each other: first the whole model,
 * then one clicked part, then a single view, then none.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

test('three views of the model or of one part stand beside it as drawings', async () => {
  const viewer = await program.openModel('Fitting')
  const { page } = viewer
  const shot = async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`)
  /** Names of the drawings that are seen. */
  const views = () =>
    page.evaluate(() => {
      const found: string[] = []
      // An empty group of that name is left out. Names come in the order of the scene, and the
      // comparisons below depend on that order.
      window.VelmoraViewer!.sceneView.scene.traverse(({ name, visible, children }) => {
        if (visible && children.length && ['FRONT', 'LEFT', 'TOP'].includes(name)) found.push(name)
      })
      return found
    })
  await page.getByRole('button', { name: 'Display' }).click()
  await page.getByRole('menuitem', { name: 'Views as drawings' }).click()
  await expect.poll(views, { timeout: 8000 }).toEqual(['FRONT', 'LEFT', 'TOP'])
  await shot('projections')

  const panel = page.getByRole('region', { name: 'Views as drawings' })
  await panel.getByText('One part').click()
  // The list has to run empty first; otherwise the drawings of the whole model would already
  // satisfy the wait that follows the click on a part.
  await expect.poll(views, { timeout: 8000 }).toEqual([])
  const place = await viewer.at({ x: -40, y: -50, z: 6 })
  await page.mouse.click(place.x, place.y)
  await expect.poll(views, { timeout: 8000 }).toEqual(['FRONT', 'LEFT', 'TOP'])
  await shot('projectedPart')
  await panel.getByText('Top', { exact: true }).click()
  await expect.poll(views, { timeout: 8000 }).toEqual(['TOP'])
  await panel.getByRole('button').first().click()
  await expect.poll(views, { timeout: 8000 }).toEqual([])
  const hidden = () => page.evaluate(() => window.VelmoraViewer!.viewerStore.getVisibleHelper.hiddenSolid.length)
  expect(await hidden()).toBe(0)
  expect(viewer.errors).toEqual([])
  await page.close()
})
