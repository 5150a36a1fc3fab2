/*
 * Draws wires in two windows on one drawing and checks the gaps where they cross, the labels they
 * take from their layer, and what remains after undo, lost connection or refusal. The first test
 * looks at pixels, the others read the wires' data in the page. The tests build on each other:
 * wires drawn in one are still there in the next, so their order matters.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { DbPlaneWiring } from '#plugins/electrical/objects/wires/planeWiring.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

const LAMP = 's:26:d86d31d50f59b965b9b507cf6571ab7f'
const lamp = (x: number, y: number): TestObject => ({
  typeName: 'device',
  ...{ symbolId: LAMP, position: { x, y }, sx: 500, sy: 500, sz: 1, rotate: 0 },
})

let program: Program
let user: EditorWindow
let colleague: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const room: TestObject = { typeName: 'rect', x: 0, y: 8000, width: 12_000, height: 8000 }
  const { id } = await program.server.newDrawing([room, lamp(2000, 6000), lamp(5000, 6000), lamp(8000, 6000)])
  const size = { width: 1400, height: 900 }
  user = await program.open(id, size)
  colleague = await program.open(id, size)
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const shot = async (name: string, window = user) => {
  if (process.env.SHOTS) await window.screenshot(`${process.env.SHOTS}/${name}.png`)
}
/**
 * One colour value above 120 is enough to count as drawn, which relies on a background darker than
 * that.
 */
const isDrawn = async (window: EditorWindow, at: Point) => (await window.color(at)).some((value) => value > 120)

async function draw(window: EditorWindow, ...points: Point[]): Promise<void> {
  await window.command('PW')
  // The panel shows that the command is running; points clicked before could be lost.
  await window.page.locator('.floating-panel').waitFor()
  for (const point of points) await window.click(point)
  await window.page.keyboard.press('Enter')
}

/** What the window knows of its wires, by where they begin. */
const labels = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    window.VelmoraApp?.drawing
      ?.getModelsByTypeName('planeWiring')
      .map(({ attrs: { customedProps }, color }) => [customedProps.loopNumber, customedProps.annotation, color]),
  )

test('wires end at lamps and have gaps where others cross them; that is turned round, and taken back, for everybody', async () => {
  await draw(user, p(2000, 6000), p(8000, 6000))
  await draw(user, p(3500, 7500), p(3500, 3000), p(11_000, 3000))
  // On the wire between two lamps, 50 beside the upright one; on that one, 50 above the other; inside of a lamp.
  const seen = (window: EditorWindow) =>
    Promise.all([p(3550, 6000), p(3500, 6060), p(5000, 6110), p(3900, 6000)].map((at) => isDrawn(window, at)))
  // The later wire stays whole and cuts the earlier one for 100 on either side of the crossing at
  // 3500 6000. So 3550 6000 is empty, while 3900 6000 lies beyond the gap.
  for (const window of [user, colleague]) await expect.poll(() => seen(window)).toEqual([false, true, false, true])
  await shot('wires')

  await user.command('WUP')
  await user.click(p(4500, 6000))
  await user.page.keyboard.press('Enter')
  // The lower wire was clicked and now passes over the upright one, so the first two answers
  // change places and the other two stay.
  for (const window of [user, colleague]) await expect.poll(() => seen(window)).toEqual([true, false, false, true])
  // A colleague works on the same wires before that is undone.
  await draw(colleague, p(6000, 7500), p(6000, 5000))
  // Waits for the colleague's wire to arrive, so that the undo surely comes after it. The undo has
  // to restore the old order although the drawing has changed since.
  await expect.poll(() => isDrawn(user, p(6000, 5500))).toBe(true)
  await user.page.keyboard.press('Control+z')
  for (const window of [user, colleague]) await expect.poll(() => seen(window)).toEqual([false, true, false, true])
  await shot('wires-undone', colleague)
  expect([...user.errors, ...colleague.errors]).toEqual([])
})

test('a changed layer changes its wires, and the next ones of a colleague', async () => {
  const { page } = user
  await user.command('WRL')
  const setting = page.getByRole('dialog').filter({ hasText: 'Wire layers' })
  await setting.getByRole('button', { name: 'WIRE-Lighting: Label' }).click()
  const label = page.getByRole('dialog').filter({ hasText: 'Conduit diameter' })
  await label.getByLabel('Cores and cross-section').fill('3x4')
  await shot('wire-list')
  await page.keyboard.press('Enter')
  await label.getByLabel('In fire').click()
  await page.getByTitle('Flame-retardant').click()
  await label.getByLabel('Loop number').fill('WL8')
  await page.keyboard.press('Tab')
  await shot('wire-label')
  await label.getByRole('button', { name: 'OK' }).click()
  await setting.getByRole('button', { name: 'WIRE-Lighting: Color' }).click()
  await shot('wire-color')
  await page.locator('.ant-select-dropdown:visible .ant-select-item').nth(0).click()
  await setting.getByRole('button', { name: 'OK' }).click()
  // Read at once, without polling: the user's own window has to know the change as soon as the
  // dialog is closed.
  const known = await labels(user)
  // The set leaves one entry if all wires carry the same text; its 3x4 is what was filled in
  // above.
  expect(new Set(known?.map(([, text]) => text))).toEqual(new Set(['ZR-BV-3x4-SC20-CC']))
  await expect.poll(() => labels(colleague)).toEqual(known)
  await draw(colleague, p(9000, 1000), p(11_000, 1000))
  await shot('colleague', colleague)
  // The new wire is the last in the list. The colleague set nothing himself, so loop number, text
  // and colour come from the layer the user changed.
  expect((await labels(colleague))?.at(-1)).toEqual(['WL8', 'ZR-BV-3x4-SC20-CC', '1'])
  expect([...user.errors, ...colleague.errors]).toEqual([])
}, 90_000)

/** From where to where one sees wires, between their gaps. */
const runs = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    const wires = (window.VelmoraApp?.drawing?.getModelsByTypeName('planeWiring') ?? []) as DbPlaneWiring[]
    const name = ({ x, y }: Point) => `${Math.round(x)} ${Math.round(y)}`
    // A wire with gaps consists of several entities, and each gives a stretch of its own.
    const parts = wires.flatMap((wire) => wire.entities())
    return parts.map((part) => part.getEndPoints().map(name).join(' – ')).sort()
  })

test('wires are drawn without a connection; a refused step leaves no gap', async () => {
  const { page } = user
  // The new upright wire stays whole and cuts the one at y 3000 around x 10000, from 9900 to
  // 10100.
  const cut = ['10000 4000 – 10000 2000', '3500 3000 – 9900 3000', '10100 3000 – 11000 3000']
  await page.context().setOffline(true)
  await draw(user, p(10_000, 4000), p(10_000, 2000))
  await expect.poll(() => runs(user)).toEqual(expect.arrayContaining(cut))
  // The colleague still has the wire in one piece, since the cut was made offline.
  expect(await runs(colleague)).toContain('3500 3000 – 11000 3000')
  await page.context().setOffline(false)
  const before = await runs(user)
  // Sending again after the connection is back may take longer than a usual poll allows.
  await expect.poll(() => runs(colleague), { timeout: 20_000 }).toEqual(before)

  await page.route('**/sync/batch*', (route) => route.fulfill({ status: 403, json: { error: { code: 'FORBIDDEN' } } }))
  // This wire crosses those at y 6000 and y 3000. When it is refused, the gaps it made in them
  // must vanish with it, which the comparison with `before` shows.
  await draw(user, p(7000, 7000), p(7000, 2000))
  await page.getByText('The server did not accept your last changes').waitFor()
  await shot('wires-refused')
  for (const window of [user, colleague]) await expect.poll(() => runs(window)).toEqual(before)
  await page.unroute('**/sync/batch*')
  // The same wire once more, now accepted: the window must still be able to send after a refusal.
  // Its gap ends the lower stretch at 7000 - 100 = 6900.
  await draw(user, p(7000, 7000), p(7000, 2000))
  await expect
    .poll(() => runs(colleague))
    .toEqual(expect.arrayContaining(['7000 7000 – 7000 2000', '3500 3000 – 6900 3000']))
}, 90_000)
