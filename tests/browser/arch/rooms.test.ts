/*
 * Drags a wall of the sample drawing in one window and reads the room titles in another, to show
 * that the areas follow the wall and that one undo restores them. Areas are compared as the text
 * of the titles, not as stored numbers. The zoom has to come first, as the wall must be in view to
 * be clicked.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { DbRoom } from '#plugins/arch/objects/spaces/room.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** What the titles of the rooms say. */
const titles = (user: EditorWindow): Promise<string[]> =>
  user.page.evaluate(() => {
    const rooms = (window.VelmoraApp?.drawing?.entities() ?? []).filter(({ typeName }) => typeName === 'room')
    return (rooms as DbRoom[]).map(({ txt }) => JSON.parse(txt?.attrs.delta ?? '[{}]')[0].insert.replace('\n', ' '))
  })

test('a dragged wall changes the areas beside it for everybody, and one undo brings both back', async () => {
  const { body: drawings } = await program.server.ask(drawingEndpoints.drawings)
  const { id = '' } = drawings.find(({ name }) => name === 'Sample architecture') ?? {}
  const [user, other] = [await program.open(id, { width: 1400, height: 1000 }), await program.open(id)]
  const before = await titles(user)
  expect(before.slice(0, 3)).toEqual(['Bedroom 1001 19.36m²', 'Hall 1002 13.17m²', 'Study 1003 13.74m²'])
  await user.command('z')
  // Before the zoom command runs, the two corners would be ordinary clicks in the drawing.
  await user.page.waitForFunction(() => (self.VelmoraApp?.editor?.activeCmd as { jig?: object } | undefined)?.jig)
  for (const corner of [
    { x: -2500, y: 11_000 },
    { x: 14_500, y: -2500 },
  ])
    await user.click(corner)

  // The partition between hall and study, beside the axis on which it stands.
  await user.click({ x: 8500, y: 1000 })
  await user.click({ x: 8400, y: 2100 })
  await user.move({ x: 8800, y: 2100 })
  await user.click({ x: 9400, y: 2100 })
  // The partition goes 1000 to the right over a length of 4.02 m, so the hall gains 4.02 m² and
  // the study loses as much: 13.74 − 4.02 = 9.72.
  const after = ['Bedroom 1001 19.36m²', 'Hall 1002 17.19m²', 'Study 1003 9.72m²', ...before.slice(3)]
  await expect.poll(() => titles(other)).toEqual(after)
  expect(await titles(user)).toEqual(after)
  await user.page.keyboard.press('Escape')
  await user.page.keyboard.press('Control+z')
  await expect.poll(() => titles(other)).toEqual(before)
  expect([...user.errors, ...other.errors]).toEqual([])
})
