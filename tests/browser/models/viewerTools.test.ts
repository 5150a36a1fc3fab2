/*
 * Works the tools of the viewer as a user does, with menus, keys and the mouse, and reads the
 * outcome from the panels or from the viewer's own scene. Every test opens the sample afresh and
 * ends by checking that the page reported no errors. Clicks on the model start from its
 * coordinates, which are converted to the screen under the current view. Expected counts and sizes
 * therefore belong to this one sample.
 */
import { readFile } from 'node:fs/promises'
import ExcelJS from 'exceljs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

test('the tree of parts hides, isolates and enlarges; Ctrl+Z takes it back', async () => {
  const viewer = await program.openModel('Fitting')
  const { page } = viewer
  const shot = async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`)
  const visible = () =>
    page.evaluate(() => {
      const { sceneView } = window.VelmoraViewer!
      return [...sceneView.meshDataMap.values()].filter(({ visible }) => visible).length
    })
  const open = async (entry: string) => {
    await page.getByRole('button', { name: 'Parts', exact: true }).click()
    await page.getByRole('menuitem', { name: entry }).click()
  }

  await open('Show tree')
  const tree = page.getByRole('region', { name: 'Parts', exact: true })
  const row = (name: string) => tree.locator('.ant-tree-treenode').filter({ hasText: name })
  await row('Bracket').hover()
  await shot('tree')
  await row('Bracket').locator('.ant-tree-checkbox').click()
  // Six parts are visible at first, as the last step back shows; without the bracket five are
  // left.
  expect(await visible()).toBe(5)
  const choose = async (name: string, entry: string) => {
    await row(name).click({ button: 'right' })
    await page.getByRole('menuitem', { name: entry }).click()
  }
  await choose('Bolts', 'Show only this')
  expect(await visible()).toBe(2)
  await choose('Bolts', 'Enlarge')
  await row('Bolts').locator('.structure-node > span').click()
  await shot('bolts')
  // One step back leads from the two bolts to five parts. Enlarging and selecting came in between
  // but do not count as steps, else the number would still be 2.
  await page.keyboard.press('Control+z')
  expect(await visible()).toBe(5)
  await page.keyboard.press('Control+z')
  expect(await visible()).toBe(6)
  await page.keyboard.press('Control+y')
  expect(await visible()).toBe(5)
  // Back to all six, so that the translucent plate is seen among the other parts.
  await page.keyboard.press('Control+z')
  await choose('Plate', 'Translucent or opaque')
  await choose('Plate', 'Enlarge')
  await shot('translucent')

  expect(viewer.errors).toEqual([])
  await page.close()
})

test('a part opens in a window of its own; the parts list is saved as a spreadsheet', async () => {
  const viewer = await program.openModel('Fitting')
  const { page } = viewer
  const open = async (entry: string) => {
    await page.getByRole('button', { name: 'Parts', exact: true }).click()
    await page.getByRole('menuitem', { name: entry }).click()
  }
  await open('Show tree')
  await page.locator('.ant-tree-treenode').filter({ hasText: 'Ball' }).click({ button: 'right' })
  // Both are started together, because the window could open before a wait begun after the click.
  const [part] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('menuitem', { name: 'Open in a new window' }).click(),
  ])
  // Loading alone is not enough for the picture; drawing must have come to rest too.
  await part.waitForFunction(() => window.VelmoraViewer?.fullLoad && !window.VelmoraViewer.sceneView.isRender)
  expect(await part.evaluate(() => window.VelmoraViewer!.sceneView.meshDataMap.size)).toBe(1)
  if (shots) await part.screenshot({ path: `${shots}/part.png` })
  await part.close()

  await open('Parts list')
  await page.getByText('Summary').click()
  if (shots) await viewer.screenshot(`${shots}/bom.png`)
  const [download] = await Promise.all([page.waitForEvent('download'), page.getByText('Save as spreadsheet').click()])
  expect(download.suggestedFilename()).toMatch(/^Fitting.*_BOM表\.xlsx$/)
  const workbook = new ExcelJS.Workbook()
  await workbook.xlsx.load((await readFile(await download.path())).buffer as ArrayBuffer)
  // ExcelJS counts cells from 1, which leaves place 0 of the array undefined. Entry 7 stands in
  // row 8, and its quantity 2 agrees with the two bolts that the tree isolates.
  expect(workbook.worksheets[0].getRow(8).values).toEqual([undefined, 7, 'Bolt', 2])
  expect(viewer.errors).toEqual([])
  await page.close()
})

test('a plane that is dragged, turned or typed cuts the model open; the cut is closed and can be measured', async () => {
  const viewer = await program.openModel('Fitting', { width: 1300, height: 850 })
  const { page } = viewer
  const shot = async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`)
  const panel = page.getByRole('region', { name: 'Section' })
  const position = (axis: string) => panel.getByLabel(`Position ${axis}`)
  await page.getByRole('button', { name: 'Section' }).click()
  await panel.getByText('XZ').click()
  await page.waitForTimeout(500)
  await shot('section')

  // Along the handle's own axis, which is that of the cut.
  const drag = async (part: string, dx: number, dy: number) => {
    // This function runs in the page and cannot see variables of the test, so the name of the
    // handle is handed over as an argument.
    const place = await page.evaluate((part) => {
      const { sceneView } = window.VelmoraViewer!
      const grip = sceneView.movePartMesh!.getObjectByName(part) as import('three').Mesh
      const points = grip.geometry.getAttribute('position')
      // Of an arc a point near its middle, else the middle itself.
      const point = sceneView.camera.position.clone().set(0, 45, 0)
      if (part.startsWith('rotate')) point.fromBufferAttribute(points, Math.floor(points.count / 2))
      const { x, y } = point.applyMatrix4(grip.matrixWorld).project(sceneView.camera)
      const { left, top } = sceneView.canvas!.getBoundingClientRect()
      // Projecting yields -1 to 1 on both axes, with y upwards, while the page counts downwards
      // from the top. So x = 0 falls on half the width, and y = 1 on the upper edge of the canvas.
      return { x: left + ((x + 1) / 2) * sceneView.width, y: top + ((1 - y) / 2) * sceneView.height }
    }, part)
    await page.mouse.move(place.x, place.y)
    await shot(`${part}-hover`)
    await page.mouse.down()
    await page.mouse.move(place.x + dx, place.y + dy, { steps: 4 })
    await shot(`${part}-dragged`)
    await page.mouse.up()
  }
  // The z of the handle is the direction across the cut. For the XZ plane that is the model's y,
  // which is why the position of y must change.
  await drag('zAxis', -60, 35)
  expect(Number(await position('y').inputValue())).not.toBe(0)
  const angle = panel.getByLabel('Angle z')
  await drag('rotateZ', 0, 30)
  expect(Math.abs(Number(await angle.inputValue()))).toBeGreaterThan(5)
  // Back to a straight plane at a known place: the area below is compared to two decimals, and
  // whatever tilt or shift the dragging left behind would alter it.
  await angle.fill('0')
  await angle.press('Enter')
  await position('y').fill('-34')
  await position('y').press('Enter')
  await page.waitForTimeout(500)
  await shot('typed')

  // The plate is cut through two of its holes, and a bolt stands in one of them.
  await page.getByRole('button', { name: 'Measure' }).click()
  await page.getByRole('toolbar').getByRole('button', { name: 'Area', exact: true }).click()
  // The y is the one typed above, so the point lies on the face that closes the cut.
  const place = await viewer.at({ x: 0, y: -34, z: 6 })
  await page.mouse.move(place.x, place.y)
  await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
  await page.mouse.click(place.x, place.y)
  await shot('measured')
  expect(await page.locator('.measure-window output').textContent()).toBe('1344.00 mm²')
  expect(viewer.errors).toEqual([])
  await page.close()
})

test('a slider pulls the assembly apart, and puts it together exactly', async () => {
  const viewer = await program.openModel('Fitting')
  const { page } = viewer
  /** Of the box round everything, in millimetres. */
  const size = () =>
    page.evaluate(() => {
      const { sceneView } = window.VelmoraViewer!
      // getSize writes into the vector it is given. The clone keeps the camera where it is, and
      // the length is the diagonal of the box.
      return sceneView.box.getSize(sceneView.camera.position.clone()).length()
    })
  await viewer.rendered()
  const whole = await size()
  await page.getByRole('button', { name: 'Exploded view' }).click()
  const slider = page.getByRole('slider', { name: 'Distance' })
  await slider.focus()
  for (let i = 0; i < 5; i++) await page.keyboard.press('PageUp')
  await viewer.rendered()
  if (shots) await viewer.screenshot(`${shots}/exploded.png`)
  const apart = await size()
  // Five steps of the slider must lengthen the diagonal by more than a tenth; a smaller change
  // would not count as pulled apart.
  expect(apart).toBeGreaterThan(1.1 * whole)

  // A part that was dragged comes along.
  const place = await viewer.at({ x: 0, y: -50, z: 0 })
  await page.mouse.move(place.x, place.y)
  await page.mouse.down()
  await page.mouse.move(place.x - 300, place.y + 180)
  await viewer.rendered()
  // The pointer is still down here: the box has to grow while the part is being dragged, not only
  // once it is let go.
  expect(await size()).toBeGreaterThan(1.1 * apart)
  await page.mouse.up()
  // The mouse was last used on the model, and the key only reaches the slider when that has the
  // focus.
  await slider.focus()
  await page.keyboard.press('Home')
  await viewer.rendered()
  // Compared without tolerance, so every part must return to its very place, the dragged one
  // included; rounding errors left over from moving back and forth would show.
  expect(await size()).toBe(whole)
  expect(viewer.errors).toEqual([])
  await page.close()
})

test('panels stand beside each other, and Esc closes one after the other, but an open list first', async () => {
  const viewer = await program.openModel('Fitting')
  const { page } = viewer
  const panels = page.locator('.floating-panel')
  const names = () => panels.evaluateAll((all) => all.map((panel) => panel.ariaLabel))
  const open = (name: string) => page.getByRole('button', { name, exact: true }).click()
  // A button closes its panel when that is open. The exploded view is opened, closed and opened
  // again, and so comes last, behind Measure and Section.
  for (const name of ['Exploded view', 'Measure', 'Exploded view', 'Section', 'Exploded view']) await open(name)
  expect(await names()).toEqual(['Measure', 'Section', 'Exploded view'])
  const sides = await panels.evaluateAll((all) =>
    all.map((panel) => panel.getBoundingClientRect()).sort((a, b) => a.left - b.left),
  )
  // Leaving out the first panel shifts the index by one, so sides[i] is the left neighbour: the
  // second panel is compared with the first, the third with the second. Touching is allowed,
  // overlapping is not.
  for (const [i, { left }] of sides.slice(1).entries()) expect(left).toBeGreaterThanOrEqual(sides[i].right)

  const list = page.getByRole('combobox')
  await list.click()
  await page.keyboard.press('Escape')
  await expect.poll(() => list.getAttribute('aria-expanded')).toBe('false')
  // The first Esc went to the list alone. After that the panel opened last is the first to go.
  expect(await names()).toHaveLength(3)
  await page.keyboard.press('Escape')
  await expect.poll(names).toEqual(['Measure', 'Section'])
  await page.keyboard.press('Escape')
  await expect.poll(names).toEqual(['Measure'])
  expect(viewer.errors).toEqual([])
  await page.close()
})

test('edges are drawn alone, also of a cut model; faces are hidden', async () => {
  const viewer = await program.openModel('Fitting')
  const { page } = viewer
  const shot = async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`)
  const look = async (name: string) => {
    await page.getByRole('button', { name: 'Display' }).click()
    // The exact name is needed, since "Edges" is also the beginning of "Edges, none hidden".
    await page.getByRole('menuitem', { name, exact: true }).click()
  }
  await look('Edges')
  await shot('edges')
  await page.getByRole('button', { name: 'Section' }).click()
  await look('Edges, none hidden')
  await page.waitForTimeout(500)
  await shot('edgesCut')
  await page.getByRole('region', { name: 'Section' }).getByRole('button').first().click()
  await look('Shaded')
  await shot('shaded')
  await page.getByRole('button', { name: 'Hide faces' }).click()
  const top = await viewer.at({ x: 70, y: 0, z: 12 })
  await page.mouse.move(top.x, top.y)
  await page.mouse.click(top.x, top.y)
  // The count tells that the click hid one face, and it is waited for so that the picture shows
  // the result.
  await page.getByText('Hidden: 1').waitFor()
  await shot('hiddenFace')
  expect(viewer.errors).toEqual([])
  await page.close()
})
