/*
 * Opens the sample hall in the viewer and watches one bolt: coarse from afar, with more faces once
 * the view is fitted to it. Then it opens the information panel while its measures are still held
 * back.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

test('the sample hall opens coarse, and finer where one looks closely', async () => {
  const viewer = await program.openModel('Sample hall')
  const { page } = viewer
  // Pictures are taken only if SHOTS names a folder; otherwise this does nothing.
  const shot = async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`)
  /** How many faces are told of a bolt near the first column. */
  const faces = () =>
    page.evaluate(() => window.VelmoraViewer!.sceneView.meshDataMap.get('bolt2')!.faceColorIndex.flat().length)
  await shot('hall')
  const coarse = await faces()
  await page.evaluate(() => {
    const { sceneView } = window.VelmoraViewer!
    sceneView.fit(sceneView.boxOf('bolt2'), 0.2)
  })
  await expect.poll(faces, { timeout: 15_000 }).toBeGreaterThan(coarse)
  await shot('hallClose')

  // Its measures are fetched now, and the panel may be there before them.
  await page.route(/measures/, async (route) => {
    await page.getByText('Triangles').waitFor()
    await route.continue()
  })
  await page.getByRole('button', { name: 'Information' }).click()
  await page.getByText('Volume').waitFor()
  await shot('hallMeasures')
  expect(viewer.errors).toEqual([])
  await page.close()
})
