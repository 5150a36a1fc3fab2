/*
 * Takes versions of a drawing through their life in the browser: saving, opening, comparing,
 * copying, restoring and going back to editing. Changes are committed through the server while a
 * window is open, so that the drawing and its versions differ in a known way. The tests then read
 * the entities or the colours on screen to tell which state is shown. In the second test a
 * colleague's window shows whether a restored version reaches others and whether work goes on
 * afterwards.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import { versionEndpoints } from '#common/protocol/versions.ts'
import { type EditorWindow, type Program, type Rgb, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (y: number, more = {}) => ({ typeName: 'line' as const, x1: 0, y1: y, x2: 1000, y2: y, ...more })

/**
 * Each channel may be off by less than 40, which leaves room for blending at the edges of thin
 * lines.
 */
const isLike = ([r, g, b]: Rgb, [r2, g2, b2]: Rgb) =>
  Math.max(Math.abs(r - r2), Math.abs(g - g2), Math.abs(b - b2)) < 40
const red: Rgb = [255, 77, 79]
const green: Rgb = [73, 209, 124]

/** Presses an entry in the menu of a version. */
async function choose({ page }: EditorWindow, version: string, entry: string): Promise<void> {
  await page.getByRole('button', { name: `More for ${version}` }).click()
  await page.getByRole('menuitem', { name: entry, exact: true }).click()
}

test('a version is saved, looked at, compared and left for the drawing as it is now', async () => {
  // Texts get their true size when they are first drawn, so one state knows it and the other doesn't.
  const text = { typeName: 'multiText' as const, delta: '[{"insert":"Ground floor"}]', position: { x: 0, y: 700 } }
  const site = await program.server.newDrawing([line(0)])
  const { id, objects } = await program.server.newDrawing([
    ...[line(0), line(200), line(600), { ...text, fontSize: 50 }],
    // What another drawing shows is the same in both.
    {
      typeName: 'blockReference',
      isXref: true,
      extractId: site.id,
      position: { x: 0, y: 900 },
      sx: 1,
      sy: 1,
      rotate: 0,
    },
  ])
  const anna = await program.open(id)
  // Prints failed requests to help find a cause; this alone doesn't make the test fail.
  anna.page.on(
    'response',
    (r) => r.status() >= 400 && console.log(r.status(), r.request().method(), r.url(), r.request().postData()),
  )
  await anna.page.getByRole('button', { name: 'Drawing', exact: true }).click()
  await anna.page.getByText('Save a version').click()
  await anna.page.getByLabel('Description').fill('Before the change')
  await anna.page.getByRole('button', { name: 'OK' }).click()
  // Asks the server rather than the window, so the version is known to be stored. Its name `1` was
  // not typed by the test.
  const saved = () => program.server.ask(versionEndpoints.versions, { path: { id } })
  await expect.poll(async () => (await saved()).body.map(({ name }) => name)).toEqual(['1'])

  await anna.page.getByRole('dialog').waitFor({ state: 'hidden' })
  // Moves the second line from y 200 to 400 after the version was saved. This is the one
  // difference that the comparison should find.
  await program.server.commit(id, [
    { action: 'update', type: TypeEnum.line, payload: { id: objects[1], parent_id: id, ...line(400) } },
  ])
  const versions = anna.page.getByRole('button', { name: 'Versions', exact: true })
  // Kept from before the press, to show that opening the list doesn't shift the button.
  const place = await versions.boundingBox()
  await versions.click()
  await anna.page.getByText('Version 1').waitFor()
  expect(await versions.boundingBox(), 'where the button stands').toEqual(place)
  await choose(anna, 'Version 1', 'Open')
  // The version opens in a second editor beside the one for the drawing.
  await anna.page.waitForFunction(() => window.VelmoraApp?.editors.length === 2)
  await anna.rendered()
  await choose(anna, 'The drawing now', 'Compare with what is shown')
  // The count of 1 is the moved line alone. The text and the reference must not be listed as
  // differences.
  await anna.page.getByText('Only in “Version 1” (1)').waitFor()
  // Red marks what only the version has, the line at its old place 200; green marks its new place
  // 400 in the drawing as it is now.
  expect(isLike(await anna.color({ x: 300, y: 200 }), red)).toBe(true)
  expect(isLike(await anna.color({ x: 300, y: 400 }), green)).toBe(true)

  // Removes the line at y 600 while the version is on screen, so going back must show a change
  // made in the meantime.
  await program.server.commit(id, [{ action: 'destroy', type: TypeEnum.line, payload: objects[2] }])
  await anna.page.getByRole('button', { name: 'Back to editing' }).click()
  await expect
    .poll(() => anna.page.evaluate(() => window.VelmoraApp?.drawing?.entities().map(({ attrs }) => attrs.y1 ?? '')))
    .toEqual([0, 400, '', ''])
  // Drawing a line shows that the editor takes commands again after the version was left.
  await anna.command('L')
  await anna.click({ x: 100, y: 100 })
  await anna.click({ x: 500, y: 100 })
  await anna.page.keyboard.press('Escape')
  expect(anna.errors).toEqual([])
})

test('a restored version reaches colleagues; refusals leave everything as it was', async () => {
  const { id, objects } = await program.server.newDrawing([line(0), line(200)])
  const save = async (name: string) =>
    (await program.server.ask(versionEndpoints.createVersion, { path: { id }, body: { name } })).body
  await save('1')
  const lost = await save('2')
  // With this query the menus of the versions can be used without pressing the button first.
  const anna = await program.open(id, { query: '&show-version=1' })
  const ben = await program.open(id)
  // Rounded, because the y of a line drawn with clicks need not be a whole number.
  const places = ({ page }: EditorWindow) =>
    page.evaluate(() => window.VelmoraApp?.drawing?.entities().map(({ attrs }) => Math.round(attrs.y1)))
  await program.server.commit(id, [{ action: 'destroy', type: TypeEnum.line, payload: objects[1] }])
  await expect.poll(() => places(anna)).toEqual([0])

  // Deleted behind the window's back: its list still offers Version 2, and opening it has to be
  // refused without touching the drawing.
  await program.server.ask(versionEndpoints.deleteVersion, { path: { id, version: lost.id } })
  await choose(anna, 'Version 2', 'Open')
  await anna.page.getByText('There is no such drawing.').waitFor()
  expect(await places(anna)).toEqual([0])

  await choose(anna, 'Version 1', 'Save as a new drawing')
  await anna.page.getByLabel('Name', { exact: true }).fill('Copy')
  // The wait for the new page starts before the press that opens it, or the event could be missed.
  const opened = anna.page.context().waitForEvent('page')
  await anna.page.getByRole('button', { name: 'OK' }).click()
  const copy = await opened
  await copy.waitForFunction(() => window.VelmoraApp?.drawing?.finished)
  // Two lines, as in Version 1, although the drawing itself has just one by now.
  expect(await copy.evaluate(() => window.VelmoraApp?.drawing?.entities().length)).toBe(2)
  await copy.close()

  await choose(anna, 'Version 1', 'Restore')
  await anna.page.getByRole('dialog').getByRole('button', { name: 'Restore' }).click()
  await ben.page.getByText('A colleague has restored an earlier version').waitFor()
  await ben.page.getByRole('button', { name: 'Load' }).click()
  for (const window of [anna, ben]) {
    // While a page reloads, `evaluate` can fail; the catch turns that into undefined, so the poll
    // tries again instead of giving up.
    await expect.poll(() => places(window).catch(() => undefined), { timeout: 30_000 }).toEqual([0, 200])
    await window.rendered()
  }
  // Both work on in the same drawing.
  await anna.command('L')
  await anna.click({ x: 100, y: 100 })
  await anna.click({ x: 500, y: 100 })
  await anna.page.keyboard.press('Escape')
  // The new line comes last, after the two restored ones.
  await expect.poll(() => places(ben)).toEqual([0, 200, 100])
})
