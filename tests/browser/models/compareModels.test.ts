/*
 * Pairs of models are opened in one viewer and compared by look, by position and in numbers; a
 * last test looks at the information on a single model. The first test uploads two shelves that
 * differ in the height of their middle board, and the second one finds them on the same server, so
 * their order matters. Results are read from the viewer's own state in the page, or by waiting for
 * a text to appear. Pictures are taken if SHOTS is set.
 */
import { findModel } from '#testing/models.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

/** A shelf of three boards, each a box, as an OBJ file. The middle one lies at this height. */
function shelf(middle: number): File {
  const lines: string[] = []
  // The outer boards lie at 0 and 600 in every shelf, so two shelves differ in nothing but the
  // middle one.
  for (const [i, z] of [0, middle, 600].entries()) {
    lines.push(`o Board${i}`)
    // The three bits of k choose the corner: 1 for x, 2 for y, 4 for the upper side. So k = 5
    // gives 800 0 and a height of z + 18.
    for (let k = 0; k < 8; k++) lines.push(`v ${k & 1 ? 800 : 0} ${k & 2 ? 300 : 0} ${z + (k & 4 ? 18 : 0)}`)
    // Corners are counted from 1 through the whole OBJ file, not anew for each board, so every
    // number is raised by 8 for each board before. For the second board, "1 3 4 2" becomes "9 11
    // 12 10".
    for (const face of ['1 3 4 2', '5 6 8 7', '1 2 6 5', '3 7 8 4', '1 5 7 3', '2 4 8 6'])
      lines.push(`f ${face.replace(/\d/g, (k) => String(Number(k) + 8 * i))}`)
  }
  return new File([lines.join('\n')], `Shelf ${middle}.obj`)
}

async function upload(file: File): Promise<void> {
  const { url, token } = program.server
  const body = new FormData()
  body.set('file', file)
  // The request comes from the test and not from a page, so it has to bring the session cookie
  // itself; the name of the cookie contains the server's port.
  const headers = { cookie: `velmora-${new URL(url).port}=${token}` }
  // Without "manual", fetch would follow the redirect and report the status of the page behind it
  // instead of the 303.
  expect((await fetch(`${url}/models`, { method: 'POST', body, headers, redirect: 'manual' })).status).toBe(303)
}

test('two models are compared side by side and on top of each other, in colours', async () => {
  for (const middle of [300, 350]) await upload(shelf(middle))
  const other = await findModel(program.server, 'Shelf 350')
  const viewer = await program.openModel('Shelf 300', { query: `&compare=${other}` })
  const { page } = viewer
  const shot = async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`)
  /** Of the boards of the first shelf, and then of the second one. */
  const parts = <K extends 'visible' | 'alpha'>(name: K) =>
    page.evaluate((name) => [...window.VelmoraViewer!.sceneView.meshDataMap.values()].map((part) => part[name]), name)
  await shot('compared')

  await page.getByRole('button', { name: 'Compared models' }).click()
  const panel = page.getByRole('region', { name: 'Compared models' })
  await panel.getByText('On top of each other').click()
  await shot('onTop')
  // Places 0 to 2 belong to the first shelf, 3 to 5 to the second. The equal outer boards turn
  // translucent, and the two middle ones, at 1 and 4, stay solid.
  expect((await parts('alpha')).map((alpha) => alpha < 1)).toEqual([true, false, true, true, false, true])
  await panel.getByText('Only in the second').click()
  // Place 4 is the middle board of the second shelf, the one part that the first shelf lacks.
  expect(await parts('visible')).toEqual([false, false, false, false, true, false])
  await shot('onlySecond')
  await panel.getByText('Cancel').click()
  // Cancelling has to undo the hiding too; it is looked at once the panel is gone.
  await panel.waitFor({ state: 'detached' })
  expect(await parts('visible')).toEqual(Array(6).fill(true))
  await page.getByRole('button', { name: 'Differences' }).click()
  await page.getByRole('region', { name: 'Differences' }).getByText('Board1').first().click()
  await shot('differences')
  expect(viewer.errors).toEqual([])
  await page.close()
})

test('models are laid on each other by coordinate systems, and compared anew', async () => {
  const other = await findModel(program.server, 'Shelf 350')
  const viewer = await program.openModel('Shelf 300', { query: `&compare=${other}` })
  const { page } = viewer
  // Names the parts of the second model that have an equal in the first.
  const same = () => page.evaluate(() => window.VelmoraViewer!.host.compare?.sides?.right.same)
  expect(await same()).toEqual(['r-part-1', 'r-part-3'])
  await page.getByRole('button', { name: 'Reference', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Coordinate system', exact: true }).click()
  await page.getByRole('radio', { name: 'Shelf 350' }).check()
  await page.getByRole('button', { name: 'Continue' }).click()
  const form = page.getByRole('region', { name: 'Coordinate system', exact: true })
  // The system lies at height 50 in Shelf 350. Laid on the other model's origin, the board at 350
  // comes to 300 and now matches, while those at 0 and 600 come to -50 and 550 and no longer do.
  await form.getByLabel('Moved by z').fill('50')
  await form.getByRole('button', { name: 'Apply' }).click()
  await page.getByRole('button', { name: 'Compare', exact: true }).click()
  // Comparing takes a while after the button is pressed, so the old answer may still be read at
  // first.
  await expect.poll(same).toEqual(['r-part-2'])
  if (shots) await viewer.screenshot(`${shots}/laidOn.png`)
  expect(viewer.errors).toEqual([])
  await page.close()
})

test('two models are compared in numbers', async () => {
  const other = await findModel(program.server, 'Plate with hole')
  const viewer = await program.openModel('Box', { query: `&compare=${other}` })
  const { page } = viewer
  const shot = async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`)
  await page.getByRole('button', { name: 'Differences' }).click()
  // Box and plate have nothing in common, so the list of differences must say so instead of
  // staying empty.
  await page.getByText('The two models share no part.').waitFor()
  await page.getByRole('region', { name: 'Differences' }).getByRole('button').first().click()
  await page.getByRole('button', { name: 'Comparison in numbers' }).click()
  await page.getByText('Extent along x').waitFor()
  await shot('comparedNumbers')
  expect(viewer.errors).toEqual([])
  await page.close()
})

test('information and dimensions of a model are shown', async () => {
  const viewer = await program.openModel('Fitting')
  const { page } = viewer
  await page.getByRole('button', { name: 'Information' }).click()
  // The text appears once the information has been worked out, which makes waiting for it the
  // check.
  await page.getByText('Different parts').waitFor()
  await page.getByRole('button', { name: 'Dimensions' }).click()
  if (shots) await viewer.screenshot(`${shots}/information.png`)
  expect(viewer.errors).toEqual([])
  await page.close()
})
