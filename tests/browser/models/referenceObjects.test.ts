/*
 * Places points, planes and coordinate systems in a model through the panels, then compares what
 * the viewer's store holds with fixed coordinates, after a reload and in a second window that
 * plays the colleague. All tests share one running program, so what one of them saves in a model
 * is still there for the next test that opens it. Positions are in the coordinates of the model
 * and are turned into places on the screen just before a click.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

/**
 * Wraps one viewer window with the steps the tests repeat. Every call opens a window of its own
 * with its own helpers, so two results can act side by side as two people.
 */
async function openModel(name: string) {
  const viewer = await program.openModel(name)
  const { page } = viewer
  return {
    viewer,
    page,
    shot: async (name: string) => shots && viewer.screenshot(`${shots}/${name}.png`),
    async click(x: number, y: number, z: number) {
      const place = await viewer.at({ x, y, z })
      await page.mouse.move(place.x, place.y)
      // The second callback runs one frame after the first, so the viewer has had a whole frame to
      // react to the moved pointer before the button goes down at the same place.
      await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
      await page.mouse.click(place.x, place.y)
    },
    async open(entry: string) {
      await page.getByRole('button', { name: 'Reference', exact: true }).click()
      await page.getByRole('menuitem', { name: entry, exact: true }).click()
    },
    panel: (name: string) => page.getByRole('region', { name, exact: true }),
  }
}

/** Where each object stands, and whether it is seen. */
const standing = (page: Page) =>
  page.evaluate(async () => {
    const { objects } = window.VelmoraViewer!.referenceObjStore
    // Reading earlier could miss objects still on their way; the map is only looked at once this
    // promise is fulfilled.
    await objects.settled
    // Only plain data can leave the page, hence arrays such as [true, 80, -38, 42] for visible, x,
    // y, z. The name is the key, so of two objects with the same name only the later one would
    // show up.
    return Object.fromEntries(
      [...objects.map.values()].map(({ name, object }) => [name, [object.visible, ...object.position.toArray()]]),
    )
  })

test('reference objects are there again after a reload, for colleagues as well; a cancelled edit changes nothing', async () => {
  const { viewer, page, shot, click, open, panel } = await openModel('Fitting')
  const form = panel('Reference object')
  const fill = async (field: string, value: string) => {
    await form.getByLabel(field).fill(value)
    await form.getByLabel(field).press('Enter')
  }
  const apply = () => form.getByRole('button', { name: 'Apply' }).click()

  await open('Points, axes, planes')
  // A corner of the plate.
  await click(80, -38, 12)
  await fill('Moved by z', '20')
  await fill('Name', 'Above the corner')
  await apply()
  // The form stays open after applying, so the plane is made in it without a second trip through
  // the menu.
  await form.getByText('Plane', { exact: true }).click()
  await click(20, -35, 12)
  await fill('Moved by z', '40')
  await shot('plane')
  await apply()

  await open('List of reference objects')
  const row = (name: string) => panel('Reference objects').getByRole('listitem').filter({ hasText: name })
  // No name was typed for the plane, so it is found under the one it was given.
  await row('WPlane_0').getByTitle('Change').click()
  await fill('Moved by x', '500')
  await form.getByRole('button', { name: 'Cancel' }).click()
  await row('Above the corner').getByTitle('Change').click()
  // The form must show the values of the point before they are changed; until then it may still
  // hold those of the plane.
  await expect.poll(() => form.getByLabel('Moved by z').inputValue()).toBe('20')
  await fill('Moved by z', '30')
  await apply()
  await row('WPlane_0').getByTitle('Show').click()
  await shot('list')

  // The shift counts from the picked place and is not added to the earlier one: the corner lies at
  // z 12, and 12 + 30 gives 42, not 62. The plane stands at 12 + 40 = 52, without the cancelled
  // 500 in x, and is false because it was switched off in the list.
  const expected = { 'Above the corner': [true, 80, -38, 42], WPlane_0: [false, 0, 0, 52] }
  expect(await standing(page)).toEqual(expected)
  await page.reload()
  await viewer.rendered()
  expect(await standing(page)).toEqual(expected)
  const colleague = await openModel('Fitting')
  expect(await standing(colleague.page)).toEqual(expected)
  // It is measured like a point of the model.
  await colleague.page.getByRole('button', { name: 'Measure' }).click()
  await colleague.page.getByRole('toolbar').getByRole('button', { name: 'Distance' }).click()
  await colleague.click(80, -38, 42)
  await colleague.click(80, -38, 12)
  await colleague.shot('colleague')
  // From z 42 down to the corner at z 12, with the same x and y, leaves 30.
  expect(await colleague.page.locator('.measure-window output').allTextContents()).toEqual(['30.00 mm'])
  expect([...viewer.errors, ...colleague.viewer.errors]).toEqual([])
  await page.close()
  await colleague.page.close()
})

test('what a colleague does is seen at once, also by whoever is changing the same thing', async () => {
  const [own, other] = [await openModel('Box'), await openModel('Box')]
  const row = ({ panel }: typeof own, name: string) =>
    panel('Reference objects').getByRole('listitem').filter({ hasText: name })
  const form = own.panel('Reference object')
  await own.open('Points, axes, planes')
  // Both lists are open before anything is made, so the new row has to appear in the other window
  // without a reload.
  for (const { open } of [own, other]) await open('List of reference objects')
  await own.click(40, 0, 20)
  await form.getByLabel('Name').fill('Corner')
  await form.getByRole('button', { name: 'Apply' }).click()
  await row(other, 'Corner').waitFor()

  // Both change it; who applies last has the last word, and the other one sees it.
  await row(other, 'Corner').getByTitle('Change').click()
  await row(own, 'Corner').getByTitle('Change').click()
  await form.getByLabel('Moved by x').fill('10')
  await form.getByRole('button', { name: 'Apply' }).click()
  // The point is now at 40 + 10 = 50 in the other window too. It is false there because that
  // window still has it open for changing; cancelling brings it back into sight at the new place,
  // not at the old one.
  await expect.poll(() => standing(other.page)).toEqual({ Corner: [false, 50, 0, 20] })
  await other.panel('Reference object').getByRole('button', { name: 'Cancel' }).click()
  expect(await standing(other.page)).toEqual({ Corner: [true, 50, 0, 20] })

  await row(other, 'Corner').getByTitle('Change').click()
  await row(own, 'Corner').getByTitle('Delete').click()
  await expect.poll(() => standing(other.page)).toEqual({})
  // Applying a change to an object that was deleted meanwhile brings it back for both.
  await other.panel('Reference object').getByRole('button', { name: 'Apply' }).click()
  await row(own, 'Corner').waitFor()
  await own.shot('colleagues')
  // Leaves the model without objects, which the next test needs: it opens the same model and waits
  // for an empty list.
  await row(own, 'Corner').getByTitle('Delete').click()
  await row(other, 'Corner').waitFor({ state: 'detached' })
  expect([...own.viewer.errors, ...other.viewer.errors]).toEqual([])
  await own.page.close()
  await other.page.close()
})

test('what the server does not take is called unsaved, and can be saved again', async () => {
  const { page, shot, click, open, panel } = await openModel('Box')
  await open('Points, axes, planes')
  await click(40, 0, 20)
  await open('List of reference objects')
  // Shows that the list has arrived, before the connection is cut.
  await panel('Reference objects').getByText('There are none yet.').waitFor()
  await page.context().setOffline(true)
  await panel('Reference object').getByLabel('Name').fill('Corner')
  await panel('Reference object').getByRole('button', { name: 'Apply' }).click()
  const row = panel('Reference objects').getByRole('listitem').filter({ hasText: 'Corner' })
  const unsaved = row.getByRole('button', { name: 'not saved' })
  await unsaved.waitFor()
  await shot('unsaved')
  await page.context().setOffline(false)
  await unsaved.click()
  // The button goes away once the point is saved. Reloading before that could lose it, as the page
  // would be its only holder.
  await unsaved.waitFor({ state: 'detached' })
  await page.reload()
  // Right after a reload the viewer does not exist yet, hence the question mark.
  await page.waitForFunction(() => window.VelmoraViewer?.fullLoad)
  expect(await standing(page)).toMatchObject({ Corner: [true, 40, 0, 20] })
  await page.close()
})

test('a coordinate system is picked, used by measuring, and there for whoever opens the model next', async () => {
  const { viewer, page, shot, click, open, panel } = await openModel('Plate with hole')
  const form = panel('Coordinate system')
  await open('Coordinate system')
  await form.waitFor()
  // The far right corner, along the edge to the near one, and to the left.
  await click(80, 50, 10)
  await click(80, 0, 10)
  await click(0, 50, 10)
  await shot('system')
  await form.getByLabel('Name').fill('Corner')
  await form.getByRole('button', { name: 'Apply' }).click()
  await form.getByRole('button', { name: 'close' }).click()
  await open('List of coordinate systems')
  const row = (where: Page, name: string) =>
    where.getByRole('region', { name: 'Coordinate systems' }).getByRole('listitem').filter({ hasText: name })
  await row(page, 'Corner').getByRole('radio', { checked: true }).waitFor()
  await shot('systems')

  // The colleague must not open the model before the system has been stored.
  await page.evaluate(() => window.VelmoraViewer!.referenceObjStore.systems.settled)
  const colleague = await openModel('Plate with hole')
  await colleague.open('List of coordinate systems')
  await row(colleague.page, 'Corner').getByRole('radio', { checked: true }).waitFor()
  await colleague.page.getByRole('button', { name: 'Measure' }).click()
  await colleague.page.getByRole('toolbar').getByRole('button', { name: 'Coordinates' }).click()
  await colleague.click(80, 0, 10)
  await colleague.shot('measured')
  const told = await colleague.page.locator('.measure-window output').allTextContents()
  // The origin is (80, 50, 10) and the first axis runs towards (80, 0, 10). The clicked point is
  // that second one, so it lies 50 along the first axis and 0 along the others; in the model's own
  // coordinates it would read 80, 0, 10.
  expect(told).toEqual(['50.00 mm', '0.00 mm', '0.00 mm'])
  expect([...viewer.errors, ...colleague.viewer.errors]).toEqual([])
  await page.close()
  await colleague.page.close()
})
