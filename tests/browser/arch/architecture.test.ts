/*
 * Opens the sample house in two windows and moves, re-hosts and turns its doors and windows with
 * the commands and grips a user has. A helper reads from the page, for every numbered opening, its
 * place, its wall and its label, so one comparison shows whether the three stayed together.
 * Changes are made in the first window and mostly checked in the second.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { DbCustomDoorWindow } from '#plugins/arch/objects/opening/opening.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/**
 * Coordinates are whole numbers. The wall holds start and end as x, y, x, y, and the number holds
 * x, y and its rotation. Either is missing when the opening has no wall or no label.
 */
interface Seen {
  at: number[]
  rotate: number
  wall?: number[]
  number?: number[]
}

/** The openings by their numbers: where they stand, in which wall, and where the number does. */
const openings = (user: EditorWindow): Promise<Record<string, Seen>> =>
  user.page.evaluate(() => {
    // Rounding removes the tiny remainders of turning and projecting, so results can be compared
    // exactly.
    const round = ({ x, y }: { x: number; y: number }) => [Math.round(x), Math.round(y)]
    const all = (window.VelmoraApp?.drawing?.entities() ?? []) as DbCustomDoorWindow[]
    const found = all.filter(({ typeName }) => typeName === 'customDoorWindow')
    // The number is the key, so of two openings with the same number only the later one would be
    // seen.
    return Object.fromEntries(
      found.map((opening) => {
        const { hostWall: wall, attrs, customedProps } = opening
        const number = opening.getTagText()?.attrs
        return [
          customedProps.tag,
          {
            at: round(attrs.position),
            rotate: Math.round(attrs.rotate),
            wall: wall && [...round(wall.start()), ...round(wall.end())],
            number: number && [...round(number.position), Math.round(number.rotate)],
          },
        ]
      }),
    )
  })

test('in the sample house doors go with their wall and windows into another one; undone and seen by a colleague', async () => {
  const { body: drawings } = await program.server.ask(drawingEndpoints.drawings)
  const { id = '' } = drawings.find(({ name }) => name === 'Sample architecture') ?? {}
  const user = await program.open(id, { width: 1400, height: 1000 })
  const other = await program.open(id, { width: 1400, height: 1000 })
  const before = await openings(user)
  const { keyboard } = user.page
  // The house alone: beside it the sample has stairs and marks.
  await user.command('z')
  // The command must be ready to take points, or the first corner would be lost.
  await user.page.waitForFunction(() => (self.VelmoraApp?.editor?.activeCmd as { jig?: object } | undefined)?.jig)
  for (const corner of [
    { x: -2500, y: 11_000 },
    { x: 14_500, y: -2500 },
  ])
    await user.click(corner)

  // The partition with the hole, which other walls meet; an axis lies on its middle.
  await user.command('m')
  await user.click({ x: 8000, y: 4300 })
  await keyboard.press('Enter')
  // Two typed points give the shift: from the origin to a point 600 above it. The wall goes from y
  // 4200 to 4800, and the door and its label with it.
  await user.command('0,0')
  await user.command('@0,600')
  const moved = { at: [6700, 4800], wall: [5000, 4800, 8400, 4800], number: [6700, 4400, 0] }
  await expect.poll(async () => (await openings(other)).D1824).toMatchObject(moved)
  await keyboard.press('Control+z')
  // The whole record is compared, so the undo must also restore the walls and labels that nobody
  // looked at above.
  await expect.poll(() => openings(other)).toEqual(before)

  // By its grip, round the corner.
  await user.click({ x: 9700, y: 120 })
  // The first click selected the window; this one takes hold of its grip. The way leads round the
  // corner at 12000,0 into the upright wall, which becomes the new host.
  await user.click({ x: 10_200, y: 0 })
  await user.move({ x: 11_000, y: 3000 })
  await user.click({ x: 12_000, y: 3300 })
  await expect.poll(async () => (await openings(other)).C1515?.wall).toEqual([12_000, 0, 12_000, 4200])
  const { at, number } = (await openings(user)).C1515
  // The window stands on the middle of its new wall, and its label has turned to 90 degrees to run
  // along it.
  expect([at[0], number?.[2]]).toEqual([12_000, 90])
  await keyboard.press('Escape')

  await keyboard.press('Control+a')
  await user.command('ro')
  await user.command('0,0')
  await user.command('180')
  // Half a turn about the origin puts x 6700 at -6700. The opening itself is turned by 180, but
  // its label stays at 0 and can still be read.
  await expect
    .poll(async () => (await openings(other)).ZM1221)
    .toMatchObject({ at: [-6700, 0], rotate: 180, number: [-6700, 400, 0] })
  expect([...user.errors, ...other.errors]).toEqual([])
})
