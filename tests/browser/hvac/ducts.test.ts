/*
 * Draws ducts with their elbows, tees and labels, and checks that they stay joined when they are
 * pushed, widened, undone, drawn offline or refused by the server. Every test has its own drawing,
 * and two of them open it in a second window, which must arrive at the same state as the first.
 * Commands are started through a helper that waits until they can take points, and results are
 * compared as sorted texts for each window. Expected numbers come from the corner of the run and
 * the reach of the fitting there.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const shots = process.env.SHOTS
const shot = async (user: EditorWindow, name: string) => shots && user.screenshot(`${shots}/${name}.png`)

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
/** Gives the view its size. */
const frame = [line(-4000, -1000, 12_000, -1000), line(-4000, 8000, 12_000, 8000)]

/** Ducts by their ends, the other objects by their names, labels by what they say. */
const plan = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    const { drawing } = window.VelmoraApp ?? {}
    // A sheet has entities of its own, so while one is open they are read instead of those of the
    // building.
    const entities = (drawing?.activeLayout ?? drawing)?.entities() ?? []
    const told = entities.flatMap(({ typeName, attrs }) => {
      // Flanges are left out to keep the expected lists short; the last test counts them
      // separately.
      if (typeName === 'line' || typeName === 'flange') return []
      const { start, end, text } = attrs.customedProps ?? {}
      const ends = [start, end].map((point) => point && `${Math.round(point.x)} ${Math.round(point.y)}`)
      return typeName === 'airDuct' ? ends.join(' – ') : (text ?? typeName)
    })
    // Sorted because the order of entities depends on how they came into a window, and it may
    // differ between the two.
    return told.sort()
  })
/**
 * Each window is polled by itself, as the second one hears of a change only through the server.
 */
const both = async (windows: readonly EditorWindow[], expected: readonly string[]) => {
  for (const window of windows) await expect.poll(() => plan(window)).toEqual([...expected].sort())
}
const clicks = async (user: EditorWindow, ...points: Point[]) => {
  for (const point of points) await user.click(point)
}
const running = ({ page }: EditorWindow) =>
  page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
/**
 * Waits for the command to have its jig before the first click, which could otherwise be taken for
 * a selection.
 */
async function run(user: EditorWindow, name: string, ...points: Point[]): Promise<void> {
  await user.command(name)
  await running(user)
  await clicks(user, ...points)
}
const stop = async ({ page }: EditorWindow) => {
  for (let i = 0; i < 3; i++) await page.keyboard.press('Escape')
}
/**
 * Enter is what hands the value over; filling the field alone doesn't finish the change.
 */
const fill = async ({ page }: EditorWindow, label: string, value: string) => {
  const field = page.getByLabel(label, { exact: true })
  await field.fill(value)
  await field.press('Enter')
}

test('a run of ducts holds together in both windows, however it is pushed and widened', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1200, height: 800 })
  const other = await program.open(id)
  await run(user, 'fg')
  await user.page.getByText('3.47 m/s').waitFor()
  // A duct shorter than its elbow isn't drawn.
  await clicks(user, p(0, 0), p(6000, 0), p(6000, 300))
  await user.page.getByText('no room for the fitting').waitFor()
  // Goes on from the same corner: the refused click at 300 has left 6000,0 as the last point, and
  // 5000 is long enough for the elbow.
  await clicks(user, p(6000, 5000))
  // Ends this run but not the command, so the next click begins a new duct. It starts on the first
  // duct, and that is what makes the tee.
  await user.page.keyboard.press('Escape')
  await clicks(user, p(2000, 0), p(2000, 4000))
  await shot(user, 'drawn')
  await stop(user)
  // Elbows of 400 reach 450 from their corner; this tee 450, 400 and 450.
  const drawn = ['0 0 – 1550 0', '2400 0 – 5550 0', '6000 450 – 6000 5000', '2000 450 – 2000 4000']
  const fittings = ['airDuctElbow', 'airDuctTee']
  await both([user, other], [...drawn, ...fittings])

  await run(user, 'fgbz')
  await clicks(user, p(4000, 0), p(6000, 3000))
  await user.page.keyboard.press('Enter')
  await stop(user)
  const labels = ['400×200 BL+2.90', '400×200 BL+2.90']
  await both([user, other], [...drawn, ...fittings, ...labels])

  // By the grip in its middle.
  await user.click(p(6000, 4600))
  // The middle of the upright duct: (450 + 5000) / 2 = 2725. It is moved by 1000 to the right, the
  // corner goes along, and the lower duct grows from 5550 to 6550.
  await clicks(user, p(6000, 2725), p(7000, 2725))
  const pushed = ['0 0 – 1550 0', '2400 0 – 6550 0', '7000 450 – 7000 5000', '2000 450 – 2000 4000']
  await both([user, other], [...pushed, ...fittings, ...labels])
  await shot(user, 'pushed')
  await user.page.keyboard.press('Escape')

  const { x, y } = await user.at(p(7000, 4600))
  await user.page.mouse.dblclick(x, y)
  await fill(user, 'Width', '600')
  await stop(user)
  // An elbow reaches 50 more than the width of its duct, so at 600 it takes 650: one duct now ends
  // at 7000 - 650 = 6350 and the other begins at 650. The label of the widened duct follows.
  const wide = ['0 0 – 1550 0', '2400 0 – 6350 0', '7000 650 – 7000 5000', '2000 450 – 2000 4000']
  await both([user, other], [...wide, ...fittings, '400×200 BL+2.90', '600×200 BL+2.90'])
  await shot(other, 'widened')
  // One undo for each step, the last one first. The words only name the steps; both labels go with
  // a single undo, as they came from one command.
  for (const _ of ['width', 'push', 'label']) await user.page.keyboard.press('Control+z')
  await both([user, other], [...drawn, ...fittings])
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('fittings are chosen by their picture and fit in a turned view; on a sheet there are no ducts', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1200, height: 800 })
  await run(user, 'ucs')
  // The x axis runs from the origin through 1000,1000, which turns the coordinates by 45 degrees;
  // the plan command then turns the view along with them.
  for (const text of ['0,0', '1000,1000', '']) await user.command(text)
  await run(user, 'plan')
  await user.page.keyboard.press('Enter')
  await expect.poll(() => user.page.evaluate(() => window.VelmoraApp?.drawingView?.twistAngle)).toBeCloseTo(Math.PI / 4)
  await user.command('ze')
  // The new view has to be drawn before points of the drawing can be turned into the right pixels.
  await user.frames()
  await run(user, 'fg', p(2000, 2000), p(4000, 4000))
  await user.page.keyboard.press('Escape')
  // Drawn apart from the first duct. The two axes, y = x and x + y = 10,000, meet at 5000,5000,
  // and the fitting is put there by choosing both ducts.
  await clicks(user, p(4000, 6000), p(2500, 7500))
  await stop(user)
  await run(user, 'fgwt')
  await user.page.getByRole('radio', { name: 'With guide vanes' }).click()
  await clicks(user, p(3000, 3000), p(3200, 6800))
  await user.page.keyboard.press('Enter')
  await shot(user, 'turnedElbow')
  await stop(user)
  await run(user, 'fgbz', p(3000, 3000))
  await user.page.keyboard.press('Enter')
  await stop(user)
  await shot(user, 'turned')
  // The elbow reaches 450 along each slanting duct, which is 450 / √2 = 318 in x and in y: 5000 -
  // 318 = 4682 and 5000 + 318 = 5318.
  await both([user], ['2000 2000 – 4682 4682', '4682 5318 – 2500 7500', 'airDuctElbow', '400×200 BL+2.90'])

  await user.page.getByRole('button', { name: 'New layout' }).click()
  await user.page.getByRole('tab', { name: 'Layout1' }).click()
  await user.frames()
  // Started without the helper, since on a sheet the command gives a message and never gets ready
  // for points.
  await user.command('fg')
  await user.page.getByText('has its size in the building').waitFor()
  await shot(user, 'sheet')
  expect(user.errors).toEqual([])
})

test('ducts are drawn without a connection; a refused step takes duct, fitting and flanges back together', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1200, height: 800 })
  const other = await program.open(id)
  const context = user.page.context()
  await context.setOffline(true)
  await run(user, 'fg', p(0, 0), p(6000, 0), p(6000, 5000))
  await stop(user)
  const drawn = ['0 0 – 5550 0', '6000 450 – 6000 5000', 'airDuctElbow']
  await both([user], drawn)
  // As long as the connection is off, nothing may reach the other window.
  await both([other], [])
  await shot(user, 'offline')
  await context.setOffline(false)
  // Gets more time than the other polls, because the page must first notice that the connection is
  // back.
  await expect.poll(() => plan(other), { timeout: 20_000 }).toEqual([...drawn].sort())

  // Counts every entity by its type, flanges included, so that one left behind by a refused step
  // shows up.
  const counted = () =>
    user.page.evaluate(() => (window.VelmoraApp?.drawing?.entities() ?? []).map(({ typeName }) => typeName).sort())
  const before = await counted()
  // Only from here on does the server seem to refuse, so the ducts drawn before are already
  // stored. The branch at 3000 is drawn, refused, and must disappear again with its tee.
  await user.page.route('**/sync/batch*', (route) =>
    route.fulfill({ status: 403, json: { error: { code: 'FORBIDDEN' } } }),
  )
  await run(user, 'fg', p(3000, 0), p(3000, 4000))
  await stop(user)
  await both([user, other], drawn)
  await expect.poll(counted).toEqual(before)
  await shot(user, 'refused')
  await user.page.unroute('**/sync/batch*')
  // A branch at another place, to see that changes go through again once the refusal has ended,
  // and that the duct wasn't left cut at 3000.
  await run(user, 'fg', p(2000, 0), p(2000, 4000))
  await stop(user)
  const branched = ['0 0 – 1550 0', '2400 0 – 5550 0', '6000 450 – 6000 5000', '2000 450 – 2000 4000']
  await both([user, other], [...branched, 'airDuctElbow', 'airDuctTee'])
  // Being offline and the answer 403 were brought about by the test and leave errors in the page;
  // any other error still fails it.
  expect(user.errors.filter((error) => !/ERR_INTERNET|403/.test(error))).toEqual([])
})
