/*
 * Drives two browser windows on one drawing to check that an associative hatch follows the circle
 * that forms its hole. Walls, hatch and pillar are stored through the server before the windows
 * open. One window then moves the pillar by command, and both are polled for the hatch's path and
 * for the pixels it paints. The undo at the end has to reach both windows as well.
 */
import { batchEndpoints } from '#common/protocol/batches.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (x1: number, y1: number, x2: number, y2: number) => ({ typeName: 'line' as const, x1, y1, x2, y2 })
const walls = [line(0, 0, 1000, 0), line(1000, 0, 1000, 600), line(1000, 600, 0, 600), line(0, 600, 0, 0)]
const pillar = { typeName: 'circle' as const, cx: 300, cy: 300, radius: 100, color: '#00ff00' }

/**
 * The path is a list of loops, the outline first, and the hole is the first shape of the second
 * loop. The defaults make a hatch that is absent or has no hole give NaN instead of throwing, so
 * polling can go on.
 */
const hatchIn = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    const hatch = window.VelmoraApp?.drawing?.entities().find((entity) => entity.typeName === 'hatch')
    const [, [hole] = []] = JSON.parse(hatch?.attrs.pathGraphics ?? '[]')
    return { associative: hatch?.attrs.associative, hole: Math.round(hole?.cx) }
  })

/** The other window hears of a change through the server. */
const soon = <T>(read: () => Promise<T>) => expect.poll(read, { timeout: 15_000 })

test('a room stays filled round its pillar when that is moved, also in the window of a colleague and after an undo', async () => {
  const { server } = program
  const { id, layerId, objects } = await server.newDrawing(walls)
  // Both ids are fetched before anything is written, because the hatch names the circle's id in
  // the same commit that creates the circle.
  const { body: indexes } = await server.ask(batchEndpoints.nextIds, { body: { drawingId: id, num: 2 } })
  const common = (type: number, i: number) => ({ id: buildId(type, id, indexes.result[i]), parent_id: id, layerId })
  // The pillar lies above the hatch, where it can be picked.
  const round = { ...common(TypeEnum.circle, 1), ...pillar }
  // The two lists run side by side: the first entry of each is the walls, the second the pillar.
  const hatch = {
    ...common(TypeEnum.hatch, 0),
    color: '#ff0000',
    solidFill: true,
    associative: true,
    assocIds: [objects, [round.id]],
    pathGraphics: JSON.stringify([walls, [pillar]]),
  }
  await server.commit(id, [
    { action: 'create', type: TypeEnum.hatch, payload: hatch },
    { action: 'create', type: TypeEnum.circle, payload: round },
  ])
  const window = await program.open(id)
  const other = await program.open(id)
  expect(await window.color({ x: 300, y: 300 })).not.toEqual([255, 0, 0])
  expect(await window.color({ x: 700, y: 300 })).toEqual([255, 0, 0])

  // The pick at 300,400 is on the pillar's edge, 100 above its centre. Enter ends the picking, and
  // the two points after it shift the pillar by 400 to the right.
  await window.command('m')
  await window.click({ x: 300, y: 400 })
  await window.page.keyboard.press('Enter')
  await window.click({ x: 300, y: 300 })
  await window.move({ x: 700, y: 300 })
  await window.click({ x: 700, y: 300 })
  for (const page of [window, other]) {
    await soon(() => hatchIn(page)).toEqual({ associative: true, hole: 700 })
    await soon(() => page.color({ x: 300, y: 300 })).toEqual([255, 0, 0])
    await soon(() => page.color({ x: 700, y: 300 })).not.toEqual([255, 0, 0])
  }

  await window.page.keyboard.press('Control+z')
  for (const page of [window, other]) await soon(() => hatchIn(page)).toEqual({ associative: true, hole: 300 })
  expect([...window.errors, ...other.errors]).toEqual([])
})
