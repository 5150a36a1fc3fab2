/*
 * Draws cable trays in one editor window and checks that a second window on the same drawing ends
 * up with the same trays, joined to the same fittings. The tests share the program, the drawing
 * and both windows and have to run in this order, because the second begins by undoing what the
 * first leaves. Most checks read the drawing's data inside the page through `plan` and poll, since
 * a change reaches the other window with a delay. Points are given in the coordinates of the
 * drawing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { DbBridge } from '#plugins/electrical/objects/trays/bridge.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow
let colleague: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const { id } = await program.server.newDrawing([{ typeName: 'rect', x: 0, y: 9000, width: 14_000, height: 9000 }])
  user = await program.open(id, { width: 1400, height: 900 })
  colleague = await program.open(id, { width: 1400, height: 900 })
})
// If the start fails, `program` is still undefined here, and a plain call would add a second error
// to the first.
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Pictures are taken when SHOTS names a directory; no check depends on them.
 */
const shot = async (name: string, window = user) => {
  if (process.env.SHOTS) await window.screenshot(`${process.env.SHOTS}/${name}.png`)
}
/** Trays by their ends, and how many ends of fittings are those of trays that name them. */
const plan = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    const { drawing } = window.VelmoraApp ?? {}
    // On a sheet the entities of the sheet are read. Without a drawing the list is empty, and the
    // plan is `[0]`.
    const entities = (drawing?.activeLayout ?? drawing)?.entities() ?? []
    const propsOf = (type: string) =>
      entities.flatMap(({ typeName, attrs, selId }) => (typeName === type ? [{ selId, ...attrs.customedProps }] : []))
    const trays = propsOf('bridge')
    const near = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y) < 0.01
    // Both sides must agree: the fitting names the tray, and the tray names the fitting at that
    // very end, within 0.01 of the fitting's point. A tie known to one side alone is not counted.
    const isTied = (fitting: { selId: string }, { point, id }: { point: Point; id: string }) =>
      trays.some(
        ({ selId, start, end, startPartnerId, endPartnerId }) =>
          selId === id &&
          ((startPartnerId === fitting.selId && near(start, point)) ||
            (endPartnerId === fitting.selId && near(end, point))),
      )
    const tied = propsOf('bridgeCorner').flatMap((one) => one.endPoints.filter((end: never) => isTied(one, end)))
    const told = trays.map(({ start, end }) => [start, end].map(({ x, y }) => `${Math.round(x)} ${Math.round(y)}`))
    // Sorted as text, so 13000 comes before 2000; expected lists must be written in that order,
    // with the number of tied ends last.
    return [...told.map((ends) => ends.join(' – ')).sort(), tied.length]
  })
const both = async (...expected: (string | number)[]) => {
  for (const window of [user, colleague]) await expect.poll(() => plan(window)).toEqual(expected)
}
async function run(name: string, ...points: Point[]): Promise<void> {
  await user.command(name)
  // The command must have its jig before the first click, or the point could come too early for
  // it.
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  for (const point of points) await user.click(point)
}
const stop = async () => {
  for (let i = 0; i < 3; i++) await user.page.keyboard.press('Escape')
}

test('trays hold together for everybody when one is pushed aside, joined anew, undone or mirrored', async () => {
  const { page } = user
  // Everything up to the reconnection is drawn offline, so the colleague must still see nothing.
  await page.context().setOffline(true)
  await run('HQJ', p(2000, 8000), p(9000, 8000), p(9000, 2000))
  // One Escape ends this run of trays but not the command, so the clicks below need no new HQJ. A
  // tray that ends in another one ends its run too: nothing is drawn from 9000 5000 to 5000 8000.
  await page.keyboard.press('Escape')
  // Ends within the upright one, and begins within the first.
  for (const point of [p(13_000, 5000), p(9000, 5000), p(5000, 8000), p(5000, 3000)]) await user.click(point)
  await stop()
  // A fitting takes 400 in each of its directions. The elbow at 9000 8000 leaves ends at 8600 8000
  // and 9000 7600; the branch at 9000 5000 cuts the upright tray at 5400 and 4600. Two ends of the
  // elbow and three of each of the two branches make 8.
  const drawn = [
    ...['13000 5000 – 9400 5000', '2000 8000 – 4600 8000', '5000 7600 – 5000 3000'],
    ...['5400 8000 – 8600 8000', '9000 4600 – 9000 2000', '9000 7600 – 9000 5400'],
  ]
  await expect.poll(() => plan(user)).toEqual([...drawn, 8])
  expect(await plan(colleague)).toEqual([0])
  await page.context().setOffline(false)
  await both(...drawn, 8)
  await shot('trays')

  // One that would divide the first is refused.
  await page.route('**/sync/batch*', (route) => route.fulfill({ status: 403, json: { error: { code: 'FORBIDDEN' } } }))
  await run('HQJ', p(3000, 8000), p(3000, 3000))
  await stop()
  await page.getByText('The server did not accept your last changes').waitFor()
  await both(...drawn, 8)
  await page.unroute('**/sync/batch*')
  // The refusal was intended; errors it left must not fail the check at the end.
  user.errors.length = 0

  // By the grip in its middle, only aside.
  for (const point of [p(7000, 8100), p(7000, 8000), p(7300, 7000)]) await user.click(point)
  // The first click picks the tray, the second its grip halfway between 5400 and 8600. Of the move
  // by 300 and -1000 only the part across the tray counts: y goes from 8000 to 7000, and the
  // joined ends go from 7600 to 6600.
  const pushed = [
    ...['13000 5000 – 9400 5000', '2000 7000 – 4600 7000', '5000 6600 – 5000 3000'],
    ...['5400 7000 – 8600 7000', '9000 4600 – 9000 2000', '9000 6600 – 9000 5400'],
  ]
  await both(...pushed, 8)
  await shot('trays-pushed', colleague)
  await page.keyboard.press('Escape')

  // The elbow has arms of a length, which its trays follow.
  const { x, y } = await user.at(p(9000, 7050))
  await page.mouse.dblclick(x, y)
  const arm = page.getByLabel('Length of arm 1', { exact: true })
  await arm.fill('1000')
  await arm.press('Enter')
  await shot('tray-fitting')
  await stop()
  // The elbow is at 9000, so an arm of 1000 moves the tray's end from 8600 to 8000.
  await both(...pushed.map((tray) => tray.replace('8600 7000', '8000 7000')), 8)
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+z')
  await both(...drawn, 8)

  // The mirror image is joined like the original.
  await page.keyboard.press('Control+a')
  await run('mi', p(1000, 1500), p(13_000, 1500))
  await page.keyboard.press('Enter')
  // The originals stay, so their 8 tied ends and 8 of the image make 16. Copies that still named
  // the original partners would not be counted.
  await expect.poll(async () => (await plan(colleague)).at(-1)).toBe(16)
  await user.command('ze')
  await shot('trays-mirrored')
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+z')
  await both(...drawn, 8)
  expect([...user.errors, ...colleague.errors]).toEqual([])
})

test('in a turned view and with other fills they are as usual; on a sheet there are none', async () => {
  const { page } = user
  // Takes back the trays of the test before, until no tray and no fitting is left.
  for (let i = 0; i < 5; i++) await page.keyboard.press('Control+z')
  await both(0)
  await run('ucs')
  // The x axis runs from 0,0 through 1000,1000, thus at 45°, and `plan` turns the view to it.
  for (const text of ['0,0', '1000,1000', '']) await user.command(text)
  await run('plan')
  await page.keyboard.press('Enter')
  await expect.poll(() => page.evaluate(() => window.VelmoraApp?.drawingView?.twistAngle)).toBeCloseTo(Math.PI / 4)
  await user.command('ze')
  await user.frames()
  await run('HQJ', p(1000, 1000), p(5000, 5000), p(2000, 8000))
  await stop()
  // Along a diagonal, 400 is about 283 in x and in y: 5000 - 283 = 4717 and 5000 + 283 = 5283.
  await both('1000 1000 – 4717 4717', '4717 5283 – 2000 8000', 2)
  await user.command('QJSZ')
  const setting = page.getByRole('dialog').filter({ hasText: 'Cable tray setting' })
  await setting.getByRole('button', { name: 'Power: Color' }).click()
  await page.locator('.ant-select-dropdown:visible .ant-select-item').nth(4).click()
  await shot('tray-setting')
  await setting.getByRole('tab', { name: 'Fills' }).click()
  await setting.getByRole('button', { name: 'Power: Pattern' }).click()
  await setting.getByRole('combobox', { name: 'Pattern' }).click()
  await page.locator('.ant-select-dropdown:visible .ant-select-item').nth(0).click()
  await shot('tray-fills')
  await setting.getByRole('button', { name: 'OK' }).click()
  const patterns = ({ page: its }: EditorWindow) =>
    its.evaluate(() =>
      window.VelmoraApp?.drawing
        ?.getModelsByTypeName('bridge')
        .map((tray) => (tray as DbBridge).entities().find(({ typeName }) => typeName === 'hatch')?.attrs.patternName),
    )
  for (const window of [user, colleague]) await expect.poll(() => patterns(window)).toEqual(['SOLID', 'SOLID'])
  await shot('trays-turned')
  // One step back restores the pattern of both trays in both windows.
  await page.keyboard.press('Control+z')
  for (const window of [user, colleague]) await expect.poll(() => patterns(window)).toEqual(['ANSI31', 'ANSI31'])

  await page.getByRole('button', { name: 'New layout' }).click()
  await page.getByRole('tab', { name: 'Layout1' }).click()
  await user.frames()
  // Not through `run`, which would wait for a jig: here the command answers with a message.
  await user.command('HQJ')
  await page.getByText('has its size in the building').waitFor()
  await shot('trays-sheet')
  expect([...user.errors, ...colleague.errors]).toEqual([])
})
