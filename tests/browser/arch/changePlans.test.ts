/*
 * Changes plans that already exist: a house with dimensions in the model, then lines in a block
 * and on a sheet. Small helpers start a command, wait until it takes input and feed it points as
 * text, and the stretching is built on top of them. What is compared is a short line of numbers
 * read from the page, the dimension texts together with the length of the walls, or the ends of
 * the lines. So a drawing whose dimensions no longer fit its walls fails at once.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
/** Gives the view its size. */
const frame = [line(-3000, -3000, 12_000, -3000), line(-3000, 9000, 12_000, 9000)]

/**
 * Pictures are taken only when this variable names a folder; without it the helper below does
 * nothing.
 */
const shots = process.env.SHOTS
const shot = async (user: EditorWindow, name: string) => shots && user.screenshot(`${shots}/${name}.png`)

/**
 * An active command alone is not enough: only with its jig does it follow the pointer and take
 * points.
 */
const running = ({ page }: EditorWindow) =>
  page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
/**
 * The texts are sent one by one after the command is ready, since each answers the prompt left by
 * the one before.
 */
async function run(user: EditorWindow, name: string, ...texts: string[]): Promise<void> {
  await user.command(name)
  await running(user)
  for (const text of texts) await user.command(text)
}

/** What the dimensions tell, and how long the house is. */
const told = (user: EditorWindow) =>
  user.page.evaluate(() => {
    const entities = (window.VelmoraApp?.drawing?.entities() ?? []) as (DbEntity & { getEditTexts(): any[] })[]
    // The texts come in the order of the drawing, one for a plain dimension and several for a
    // continued one.
    const texts = entities
      .filter(({ typeName }) => ['rotatedDimension', 'continueDimension'].includes(typeName))
      .flatMap((dimension) => dimension.getEditTexts().map((text) => text.getNormalString()))
    // The length is taken between the outermost ends of the walls' own lines, so the thickness of
    // the walls is not in it: 8000 here, while the dimension over the outside says 8200.
    const ends = entities
      .filter(({ typeName }) => typeName === 'wall')
      .flatMap(({ attrs }) => [attrs.customedProps.start.x, attrs.customedProps.end.x])
    return [...texts, Math.round(Math.max(...ends) - Math.min(...ends))].join(' ')
  })

/** By a window from right to left, on the screen. */
async function pull(user: EditorWindow, from: [number, number], to: [number, number], offset: string): Promise<void> {
  await run(user, 's')
  for (const [x, y] of [from, to]) await user.click({ x, y })
  await user.page.keyboard.press('Enter')
  // The base is the origin, so the offset typed last is exactly the shift.
  await user.command('0,0')
  // The pointer is moved in between so that the picture shows the stretching under way.
  await user.move({ x: 300, y: 300 })
  await shot(user, 'pulling')
  await user.command(offset)
}

test('a house is made longer in one step, also in a turned view; every dimension tells the truth', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1200, height: 900 })
  const other = await program.open(id)
  const { keyboard } = user.page
  await run(user, 'wa')
  await user.page.getByLabel('Width on the left').waitFor()
  // The last click repeats the first point and closes the outline of 8000 by 6000.
  for (const [x, y] of [
    [0, 0],
    [8000, 0],
    [8000, 6000],
    [0, 6000],
    [0, 0],
  ])
    await user.click({ x, y })
  for (let i = 0; i < 3; i++) await keyboard.press('Escape')
  await run(user, 'wa')
  // A partition at x 4000 splits the house, so the chain inside has two rooms and a wall to
  // measure.
  for (const y of [0, 6000]) await user.click({ x: 4000, y })
  for (let i = 0; i < 3; i++) await keyboard.press('Escape')
  await run(user, 'dli', '#-100,-100', '#8100,-100', '#4000,-1500')
  // From face to face: 100 to 3900 is 3800, on to 4100 is 200, and on to 7900 is again 3800.
  await run(user, 'dco', '#100,100', '#3900,100', '#2000,1500', '#4100,100', '#7900,100', '')
  await expect.poll(() => told(user)).toBe('8200 3800 200 3800 8000')

  // The window takes in what lies right of x 6000 and stops short of both frame lines. The right
  // wall moves by 600 and the long walls stretch: 8200 becomes 8800, the right room 4400 and the
  // house 8600, while the left room keeps its 3800.
  await pull(user, [11_000, 8000], [6000, -2800], '@600,0')
  const longer = '8800 3800 200 4400 8600'
  for (const window of [user, other]) await expect.poll(() => told(window)).toBe(longer)
  await shot(user, 'longer')
  await keyboard.press('Control+z')
  for (const window of [user, other]) await expect.poll(() => told(window)).toBe('8200 3800 200 3800 8000')

  // The plan stands on its corner now, and windows are level on the screen all the same.
  await run(user, 'ucs', '0,0', '1000,1000', '')
  await run(user, 'plan')
  await keyboard.press('Enter')
  await expect.poll(() => user.page.evaluate(() => window.VelmoraApp?.drawingView?.twistAngle)).toBeCloseTo(Math.PI / 4)
  await user.command('ze')
  await user.frames()
  // In the turned axes this window again holds only the right end of the house. The offset is
  // given in them too: 424.264 is 600 divided by the root of 2, and turned by 45 degrees the pair
  // is 600 along the house and 0 across, the same change as before.
  await pull(user, [8061, 6788], [7707, -1061], '@424.264,-424.264')
  await expect.poll(() => told(other)).toBe(longer)
  await shot(user, 'turned')
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('stretching, mirroring and taking apart on a sheet and in a block that is edited where it stands', async () => {
  const { id } = await program.server.newDrawing([
    line(0, 0, 1000, 0),
    line(0, 600, 1000, 600),
    line(100, 200, 300, 200),
  ])
  const user = await program.open(id, { width: 1000, height: 800 })
  const { keyboard } = user.page
  /** Of the sheet or the model, and of the block. */
  const lines = () =>
    user.page.evaluate(() => {
      const { drawing } = window.VelmoraApp ?? {}
      const [block] = (drawing?.extracts ?? []) as unknown as { entities(): DbEntity[] }[]
      // Each line becomes a text such as "100,200,300,200". Other entities are left out, and a
      // block that does not exist yet gives an empty list.
      const ends = (all: readonly DbEntity[] = []) =>
        all.flatMap(({ typeName, attrs: { x1, y1, x2, y2 } }) =>
          typeName === 'line' ? [x1, y1, x2, y2].map(Math.round).join() : [],
        )
      return [ends((drawing?.activeLayout ?? drawing)?.entities()), ends(block?.entities())]
    })
  await user.command('b')
  await user.page.getByRole('dialog', { name: 'Create block' }).getByLabel('Name').waitFor()
  await user.command('Beam')
  await running(user)
  await user.click({ x: 200, y: 200 })
  for (const text of ['', '']) await user.command(text)
  await run(user, 'eb')
  await user.click({ x: 200, y: 200 })
  await user.page.getByRole('dialog', { name: 'Edit block' }).getByText('The whole block').waitFor()
  await keyboard.press('Enter')
  // While the block is being edited its line shows among those of the model, at its place there.
  await expect.poll(async () => (await lines())[0]).toContain('100,200,300,200')
  // Only the right end at 300,200 lies inside the window, so the line grows to 360 and its left
  // end stays.
  await pull(user, [400, 300], [250, 100], '@60,0')
  await expect.poll(async () => (await lines())[0]).toContain('100,200,360,200')
  await user.command('ebc')
  await user.page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()
  // Inside the block the line starts at the block's own origin, so 100 to 360 in the model is 0 to
  // 260 here.
  await expect.poll(async () => (await lines())[1]).toEqual(['0,0,260,0'])
  await run(user, 'x')
  await user.click({ x: 200, y: 200 })
  await keyboard.press('Enter')
  // Taken apart, the block leaves a plain line in the model, which must have the stretched length.
  await expect.poll(async () => (await lines())[0]).toContain('100,200,360,200')

  await user.page.getByRole('button', { name: 'New layout' }).click()
  await user.page.getByRole('tab', { name: 'Layout1' }).click()
  await user.rendered()
  await run(user, 'l', '#20,20', '#80,20', '')
  await run(user, 'mi')
  await user.click({ x: 50, y: 20 })
  await keyboard.press('Enter')
  // The mirror line stands at x 100, so 20 goes to 180 and 80 to 120. The source line stays as
  // well.
  for (const text of ['#100,0', '#100,100', '']) await user.command(text)
  await expect.poll(async () => (await lines())[0]).toEqual(['20,20,80,20', '180,20,120,20'])
  // The window holds the end at 180 and not the one at 120, so only that end rises, from 20 to 35.
  await pull(user, [190, 30], [150, 10], '@0,15')
  await shot(user, 'sheet')
  await expect.poll(async () => (await lines())[0]).toEqual(['20,20,80,20', '180,35,120,20'])
  expect(user.errors).toEqual([])
})
