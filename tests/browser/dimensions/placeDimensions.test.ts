/*
 * Places a linear and an aligned dimension on the same line, one by mouse and one by typed
 * coordinates, and checks that both follow when the line is moved, stretched, erased and restored,
 * or copied. `start` waits for a command to be ready, `act` plays clicks and typed texts, and
 * `dimensions` gives the text and three rounded points of each. Each change is undone before the
 * next, so the results can be compared with `placed`. A second window confirms the stored state.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
/** The last one stands in the middle; the others give the view its size. */
const lines = [line(0, 0, 1000, 0), line(0, 600, 1000, 600), line(200, 200, 500, 200)]

type Act = string | [x: number, y: number]

/** Its code comes when it first runs. */
async function start(user: EditorWindow, name: string): Promise<void> {
  await user.command(name)
  // The jig shows that the command accepts points; earlier clicks would miss it.
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig)
}

/** Texts are typed with Enter, points clicked. */
async function act(user: EditorWindow, acts: Act[]): Promise<void> {
  for (const step of acts) {
    // An empty string is a bare Enter, which ends a selection or a command.
    if (typeof step === 'string') await user.command(step)
    else await user.click({ x: step[0], y: step[1] })
  }
}

/** What each dimension says, and the places of its measured points and its line. */
const dimensions = (user: EditorWindow) =>
  user.page.evaluate(() => {
    const entities = (window.VelmoraApp?.drawing?.entities() ?? []) as any[]
    return entities
      .filter(({ typeName }) => typeName.endsWith('imension'))
      .map((one) => [
        one.getEditTexts()[0].parseText(),
        ...[one.attrs.linePoint1, one.attrs.linePoint2, one.attrs.dimLinePoint].map(
          ({ x, y }) => `${Math.round(x)},${Math.round(y)}`,
        ),
      ])
  })

test('dimensions are placed by mouse and by typing, and follow their line in every way', async () => {
  const { id } = await program.server.newDrawing(lines)
  const user = await program.open(id)
  const { page } = user
  const undo = () => page.keyboard.press('Control+z')

  await start(user, 'dli')
  await act(user, [
    [200, 200],
    [500, 200],
  ])
  await user.move({ x: 350, y: 260 })
  // The preview is there before the click, and the same line afterwards.
  const shown = await user.color({ x: 250, y: 260 })
  // All three colour channels must be bright, so an empty background does not pass for the
  // preview.
  expect(Math.min(...shown)).toBeGreaterThan(100)
  await user.click({ x: 350, y: 260 })
  expect(await user.color({ x: 250, y: 260 })).toEqual(shown)
  await start(user, 'dal')
  // `#` marks typed coordinates of the drawing, and `<>` is replaced by the measured length,
  // giving "300 wide".
  await act(user, ['#200,200', '#500,200', 't', '<> wide', '#300,150'])
  // The last point takes its x from the second measured point and its height from the place
  // chosen: 350,260 becomes 500,260.
  const placed = [
    ['300', '200,200', '500,200', '500,260'],
    ['300 wide', '200,200', '500,200', '500,150'],
  ]
  expect(await dimensions(user)).toEqual(placed)

  // Moved.
  await act(user, ['m', [350, 200], '', [0, 300], [100, 350]])
  // Only the line was selected, yet all points of both dimensions shift by 100 and 50.
  expect(await dimensions(user)).toEqual([
    ['300', '300,250', '600,250', '600,310'],
    ['300 wide', '300,250', '600,250', '600,200'],
  ])
  await undo()
  await expect.poll(() => dimensions(user)).toEqual(placed)

  // One end dragged by its grip.
  await act(user, [
    [350, 200],
    [500, 200],
    [700, 200],
  ])
  await page.keyboard.press('Escape')
  // The end went from 500 to 700 while the start stayed at 200, so both now measure 500, and the
  // added word is kept.
  expect((await dimensions(user)).map(([text]) => text)).toEqual(['500', '500 wide'])
  await undo()
  await expect.poll(() => dimensions(user)).toEqual(placed)

  // Erased, and back.
  await act(user, [[350, 200], 'e'])
  // Erasing the line leaves its dimensions in place with their last values.
  expect(await dimensions(user)).toEqual(placed)
  await undo()
  // Three lines and two dimensions; the line has to be back before it can be selected again.
  await expect.poll(() => page.evaluate(() => window.VelmoraApp?.drawing?.entities().length)).toBe(5)
  // Moving the restored line by 10 shows that undo also brings back the link to its dimensions.
  await act(user, ['m', [350, 200], '', [0, 300], [0, 310]])
  expect((await dimensions(user))[0]).toEqual(['300', '200,210', '500,210', '500,270'])
  await undo()
  await expect.poll(() => dimensions(user)).toEqual(placed)

  // Copied together; the copy follows the copied line.
  await act(user, ['co', [350, 200], [250, 260], '', [0, 300], [0, 500], ''])
  // The copies lie 200 higher. Moving the copied line by 50 must take the copied dimension along
  // and leave the two originals alone.
  await act(user, ['m', [350, 400], '', [0, 300], [50, 300]])
  const all = await dimensions(user)
  expect(all.slice(0, 2)).toEqual(placed)
  expect(all[2]).toEqual(['300', '250,400', '550,400', '550,460'])

  await page.evaluate(() => window.VelmoraApp?.drawing?.operationHistory.whenSettled())
  const colleague = await program.open(id)
  expect(await dimensions(colleague)).toEqual(all)
  expect([...user.errors, ...colleague.errors]).toEqual([])
}, 120_000)
