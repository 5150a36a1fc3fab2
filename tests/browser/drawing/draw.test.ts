/*
 * Draws and edits entities with short lists of typed texts and clicked points, then compares their
 * types and chosen numbers with values that can be worked out from those points. The two frame
 * lines must come first in a new drawing, because reading the result skips the first two entities.
 * What is typed and clicked goes through one helper, where an empty string stands for a bare
 * Enter. The last test depends on its order throughout: it builds up a chain of edits and then
 * undoes it link by link.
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
/** Gives the view its size. */
const frame = [line(0, 0, 1000, 0), line(0, 600, 1000, 600)]

/** Texts are typed with Enter, points clicked, as a person does it. */
async function act(user: EditorWindow, acts: (string | [number, number])[]): Promise<void> {
  for (const step of acts) {
    if (typeof step === 'string') await user.command(step)
    else await user.click({ x: step[0], y: step[1] })
  }
}

/** Everything but the frame: the type and the numbers that matter, rounded. */
const drawn = (user: EditorWindow, keys: string[]) =>
  user.page.evaluate(
    (names) =>
      window.VelmoraApp?.drawing
        ?.entities()
        .slice(2)
        .map(({ typeName, attrs }) => [
          typeName,
          ...names.flatMap((name) => {
            // A name may be a path such as 'start.x'; where a part is missing the value is
            // undefined and drops out, so rows differ in length. Adding 0 turns a rounded -0 into
            // 0, which toEqual would otherwise tell apart.
            const value = name.split('.').reduce((inner: any, key) => inner?.[key], attrs)
            return typeof value === 'number' ? Math.round(value) + 0 : []
          }),
        ]),
    keys,
  )

test('one of every shape is drawn by keyboard and mouse, shown while it grows, and there after a reload', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)

  await act(user, ['c', [100, 500]])
  // The pointer is 60 above the centre, so the growing circle passes through (40, 500). The typed
  // diameter of 100 then overrides it and gives a radius of 50.
  await user.move({ x: 100, y: 560 })
  // Between two pixels a thin line lights both by half.
  expect(Math.min(...(await user.color({ x: 40, y: 500 })))).toBeGreaterThan(100)
  // What follows a keyword is typed without touching the mouse.
  await act(user, ['d', '100'])
  await act(user, ['a', [250, 450], [300, 500], [350, 450]])
  await act(user, ['el', [400, 450], [500, 450], [450, 480]])
  await act(user, ['pol', '6', [600, 470], '50'])
  // The second text is an offset: from (700, 420) the rectangle reaches 100 to the right and 60
  // up. Its y is the upper edge, hence 480 in the result.
  await act(user, ['rec', [700, 420], '100,60'])
  await act(user, ['po', [850, 500], [870, 500], ''])
  await act(user, ['spl', [100, 250], [150, 330], [200, 250], ''])
  await act(user, ['ray', [300, 250], [400, 250]])
  await user.page.keyboard.press('Escape')
  await act(user, ['xl', 'v', [950, 300], ''])

  const keys = 'cx cy radius start.x end.x rx ry points.length x y width height fitPoints.length basePoint.x unitDir.x'
  const expected = [
    ['circle', 100, 500, 50],
    ['arc', 50, 250, 350],
    ['ellipse', 450, 450, 50, 30],
    ['polygon', 6],
    ['rect', 700, 480, 100, 60],
    ['point', 850, 500],
    ['point', 870, 500],
    ['spline', 3],
    ['ray', 300, 1],
    ['xLine', 950, 0],
  ]
  expect(await drawn(user, keys.split(' '))).toEqual(expected)
  // Other windows see what the server has, so the changes must have got there before the second
  // one opens.
  await user.page.evaluate(() => window.VelmoraApp?.drawing?.operationHistory.whenSettled())
  const other = await program.open(id)
  expect(await drawn(other, keys.split(' '))).toEqual(expected)
  expect(user.errors).toEqual([])
}, 120_000)

test('a part is numbered at the edge of the window, where typing moves nothing; its leader is bent at a grip', async () => {
  const { id } = await program.server.newDrawing([...frame, line(900, 300, 990, 300)])
  const user = await program.open(id)
  const { mouse, keyboard } = user.page
  await act(user, ['pn', 'h', '20', [990, 300]])
  const origin = await user.at({ x: 0, y: 0 })
  await keyboard.type('n')
  // The same point of the drawing must still be at the same place on the page after a key was
  // typed, though the part sits close to the right edge.
  expect(await user.at({ x: 0, y: 0 })).toEqual(origin)
  await keyboard.press('Enter')
  await act(user, ['12', [950, 350]])
  const place = ['position.x', 'position.y', 'customedProps.sequences.0', 'customedProps.turnPoint.x']
  await expect.poll(async () => (await drawn(user, place))?.[1]).toEqual(['partSequence', 990, 300, 12, 950])

  // Selects the number by its leader, halfway between (990, 300) and the bend at (950, 350). The
  // bend is then a grip that can be dragged.
  await user.click({ x: 970, y: 325 })
  await user.move({ x: 950, y: 350 })
  await mouse.down()
  await user.move({ x: 900, y: 400 })
  await mouse.up()
  await expect.poll(async () => (await drawn(user, place))?.[1]).toEqual(['partSequence', 990, 300, 12, 900])
  expect(user.errors).toEqual([])
}, 60_000)

test('lines are joined, turned, scaled, aligned and grouped, each in one step of undo', async () => {
  const { id } = await program.server.newDrawing([...frame, line(100, 100, 200, 100), line(200, 100, 200, 200)])
  const user = await program.open(id)
  const corner = async () => (await drawn(user, ['dataArray.0.startPoint.x', 'dataArray.0.startPoint.y']))?.[0]
  // Follows the start of the joined line. Turned by 180 degrees about (200, 100) it goes from x =
  // 100 to 300, doubled about the same point to 400, and shifted by (300, 200) it ends at (700,
  // 300). The picks follow the shape, so the steps can't be reordered.
  const steps = [
    { acts: ['j', [150, 100], [200, 150], ''], start: [100, 100] },
    { acts: ['ro', [150, 100], '', [200, 100], '180'], start: [300, 100] },
    { acts: ['sc', [250, 100], '', [200, 100], '2'], start: [400, 100] },
    { acts: ['al', [300, 100], '', [200, 100], [500, 300], ''], start: [700, 300] },
  ] as { acts: (string | [number, number])[]; start: number[] }[]
  for (const { acts, start } of steps) {
    await act(user, acts)
    expect(await corner()).toEqual(['polylinePlus', ...start])
  }

  await act(user, ['g', [600, 300], 'n', 'a corner', [500, 600], ''])
  await act(user, [[600, 300]])
  const selected = () => user.page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.getSelectNum())
  // One click on the polyline selects two entities, since the upper frame line is in the group as
  // well.
  expect(await selected()).toBe(2)
  await user.page.keyboard.press('Escape')

  await user.page.keyboard.press('Control+z')
  // The undo before the loop removed the group. Each round first expects the state its step had
  // produced and then undoes that step, so the last one leaves the two separate lines.
  for (const { start } of steps.reverse()) {
    await expect.poll(corner).toEqual(['polylinePlus', ...start])
    await user.page.keyboard.press('Control+z')
  }
  await expect
    .poll(() => drawn(user, ['x1']))
    .toEqual([
      ['line', 100],
      ['line', 200],
    ])
  expect(user.errors).toEqual([])
})
