/*
 * Runs the editing commands in a real window and compares the drawing with expected coordinates
 * after the steps. Lines are written as rounded ends and other entities by their type name, in the
 * order in which the drawing lists them, so the expected lists depend on new pieces coming last.
 * Later steps work on the geometry that earlier ones left, so their order matters.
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

/** What stands in the drawing: lines by their ends, everything else by its kind. */
const content = (user: EditorWindow) =>
  user.page.evaluate(() =>
    window.VelmoraApp?.drawing
      ?.entities()
      .map(({ typeName, attrs: { x1, y1, x2, y2 } }) =>
        typeName === 'line' ? [x1, y1, x2, y2].map(Math.round).join() : typeName,
      ),
  )

/**
 * No step changes this line, so it stays at the head of the expected lists.
 */
const FRAME = '0,0,1000,0'

test('trimming and extending: by click, across, with Shift; each step can be taken back, and a colleague sees it', async () => {
  const { id } = await program.server.newDrawing([
    line(0, 0, 1000, 0),
    line(100, 200, 900, 200),
    line(300, 100, 300, 400),
    line(600, 100, 600, 400),
    line(350, 300, 450, 300),
  ])
  const user = await program.open(id)
  const other = await program.open(id)
  const { keyboard, mouse } = user.page
  await user.command('tr')
  // The pointer rests on the piece between the crossings at x 300 and x 600. That piece alone
  // should fade, while the part at x 200 keeps its full white.
  await user.move({ x: 450, y: 200 })
  // What would go fades before it goes.
  await expect.poll(async () => Math.max(...(await user.color({ x: 400, y: 200 })))).toBeLessThan(200)
  expect(await user.color({ x: 200, y: 200 })).toEqual([255, 255, 255])
  // Trimming takes out 300 to 600. The old line keeps 100 to 300, and the rest, 600 to 900,
  // becomes a new line at the end of the list.
  await user.click({ x: 450, y: 200 })
  // With Shift held the same command extends. The click at x 440 is near the right end of the
  // short line, so that end grows from 450 to the next line at x 600.
  await keyboard.down('Shift')
  await user.click({ x: 440, y: 300 })
  await keyboard.up('Shift')
  await expect
    .poll(() => content(user))
    .toEqual([FRAME, '100,200,300,200', '300,100,300,400', '600,100,600,400', '350,300,600,300', '600,200,900,200'])

  // The drag passes x 300 and x 600 at a height of about 350 and trims both uprights there. The
  // first is cut back to 200, where the trimmed line ends, the second to 300, where the extended
  // line now meets it.
  await user.move({ x: 250, y: 350 })
  await mouse.down()
  for (const [x, y] of [
    [400, 360],
    [650, 350],
  ])
    await user.move({ x, y })
  await mouse.up()
  const cut = [FRAME, '100,200,300,200', '300,100,300,200', '600,100,600,300', '350,300,600,300', '600,200,900,200']
  await expect.poll(() => content(other)).toEqual(cut)
  await user.command('u')
  await expect.poll(() => content(other)).toContain('600,100,600,400')
  await keyboard.press('Enter')
  expect(await user.page.evaluate(() => window.VelmoraApp?.editor?.hasActiveCmd)).toBe(false)
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('offset, fillet, break and boundary, one after the other', async () => {
  const { id } = await program.server.newDrawing([
    line(0, 0, 1000, 0),
    line(100, 100, 400, 100),
    line(500, 200, 500, 500),
  ])
  const user = await program.open(id)
  const { keyboard } = user.page
  // The lines would meet at 500,100. With a radius of 50 the arc touches them 50 before that
  // corner, so one line is lengthened to 450,100 and the other to 500,150.
  await user.command('f')
  for (const text of ['r', '50']) await user.command(text)
  await user.click({ x: 200, y: 100 })
  await user.click({ x: 500, y: 400 })
  const corner = [FRAME, '100,100,450,100', '500,150,500,500', 'arc']
  await expect.poll(() => content(user)).toEqual(corner)

  // The distance may be typed as a sum: 2*25 gives 50. The click at y 300 only names the side, so
  // the copy lies at y 150 and takes the length that the fillet left, 100 to 450.
  await user.command('o')
  await user.command('2*25')
  await user.click({ x: 200, y: 100 })
  await user.click({ x: 200, y: 300 })
  await keyboard.press('Enter')
  await expect.poll(() => content(user)).toEqual([...corner, '100,150,450,150'])

  // The first click picks the line and is also the first break point. The second lies 20 beside
  // the line and counts as 300,150, so the stretch from 200 to 300 goes.
  await user.command('br')
  await user.click({ x: 200, y: 150 })
  await user.click({ x: 300, y: 170 })
  await expect.poll(() => content(user)).toEqual([...corner, '100,150,200,150', '300,150,450,150'])

  await user.command('rec')
  await user.click({ x: 600, y: 100 })
  await user.click({ x: 900, y: 400 })
  // The point is inside the new rectangle, whose outline is traced as a polyline of its own. One
  // undo takes back that polyline and leaves the rectangle.
  await user.command('bo')
  await user.click({ x: 700, y: 200 })
  await keyboard.press('Enter')
  await expect.poll(async () => (await content(user))?.slice(-2)).toEqual(['rect', 'polylinePlus'])
  await keyboard.press('Control+z')
  await expect.poll(async () => (await content(user))?.at(-1)).toBe('rect')
  expect(user.errors).toEqual([])
})

test('a vertex is added at a grip, and a look is carried over', async () => {
  // Two segments, the second starting where the first ends, so the open polyline has three
  // vertices.
  const items = [
    [100, 100, 500, 100],
    [500, 100, 900, 100],
  ].map(([x, y, x2, y2]) => ({
    type: 'line',
    startPoint: { x, y },
    endPoint: { x: x2, y: y2 },
    startWidth: 0,
    endWidth: 0,
  }))
  const { id } = await program.server.newDrawing([
    { ...line(0, 0, 1000, 0), color: '#ff0000' },
    { typeName: 'polylinePlus', closed: false, dataArray: items },
  ])
  const user = await program.open(id)
  const vertices = () =>
    user.page.evaluate(() =>
      window.VelmoraApp?.drawing
        ?.entities()[1]
        .getEndPoints()
        .map(({ x, y }) => [Math.round(x), Math.round(y)]),
    )
  // The first click selects the polyline, the second takes the grip in the middle of the segment
  // from 100 to 500. After the letter a the next point becomes a vertex between the two ends,
  // which stay where they are.
  await user.click({ x: 200, y: 100 })
  await user.click({ x: 300, y: 100 })
  await user.command('a')
  await user.click({ x: 300, y: 300 })
  await expect.poll(vertices).toEqual([
    [100, 100],
    [300, 300],
    [500, 100],
    [900, 100],
  ])
  await user.page.keyboard.press('Escape')
  await user.command('ma')
  // The red line is the source, the polyline the target. The pointer moves off before the pixel is
  // read, so the red at 800,100 does not come from hovering. The stored colour is read after
  // Enter.
  await user.click({ x: 500, y: 0 })
  await user.click({ x: 700, y: 100 })
  await user.move({ x: 700, y: 300 })
  expect(await user.color({ x: 800, y: 100 })).toEqual([255, 0, 0])
  await user.page.keyboard.press('Enter')
  await expect
    .poll(() => user.page.evaluate(() => window.VelmoraApp?.drawing?.entities()[1].attrs.color))
    .toBe('#ff0000')
  expect(user.errors).toEqual([])
})
