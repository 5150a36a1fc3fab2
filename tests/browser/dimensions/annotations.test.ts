/*
 * Places dimension chains, remarks and symbols by commands and compares their points, divided by
 * the scale, as short texts. The second test moves, copies and erases the geometry under the
 * symbols to see whether they follow it. Both depend on the order of their steps, since each undo
 * returns to the state checked before. At the end a second window shows that the ties reach a
 * colleague as well.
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

/** New drawings are made for a scale of 1:100. */
const SCALE = 100
const p = (x: number, y: number): Point => ({ x: x * SCALE, y: y * SCALE })

/**
 * The two points stand far outside the rest and widen the view, leaving room for symbols and
 * copies.
 */
const objects: TestObject[] = [
  { typeName: 'dimensionStyle', name: 'Standard', standard: true, current: true, allDim: { fit: { dimScale: SCALE } } },
  { typeName: 'line', x1: 0, y1: 0, x2: 100 * SCALE, y2: 0 },
  { typeName: 'circle', cx: 150 * SCALE, cy: 30 * SCALE, radius: 20 * SCALE },
  { typeName: 'point', ...p(-20, -40) },
  { typeName: 'point', ...p(200, 100) },
]

type Act = string | Point

/** Texts are typed with Enter, points clicked. The code of a command comes when it first runs. */
async function run(user: EditorWindow, command: string, acts: Act[]): Promise<void> {
  await user.command(command)
  // Points clicked before the command is ready to take them would be lost, so this waits for its
  // jig.
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig)
  for (const act of acts) await (typeof act === 'string' ? user.command(act) : user.click(act))
}

/** The grips of the entities of a type, or the measured points of chains. */
const places = (user: EditorWindow, type: string) =>
  user.page.evaluate(
    ([wanted, scale]) => {
      const entities = (window.VelmoraApp?.drawing?.entities() ?? []) as any[]
      return entities
        .filter(({ typeName }) => typeName === wanted)
        .map((one) =>
          (one.getLinePoints?.() ?? one.getGripPoints())
            .map((q: any) => `${Math.round(q.x / scale)},${Math.round(q.y / scale)}`)
            .join(' '),
        )
    },
    [type, SCALE] as const,
  )
const undo = (user: EditorWindow) => user.page.keyboard.press('Control+z')

test('chains are placed and extended; remarks get more leaders and lose some', async () => {
  const { id } = await program.server.newDrawing(objects)
  const user = await program.open(id)
  await run(user, 'DCO', [p(0, 0), p(40, 0), p(40, 30), p(100, 0)])
  // Undo inside the running command takes back just the last point, (100, 0). The chain then goes
  // on with 70 and 100, and an empty Enter ends it.
  await undo(user)
  for (const act of [p(70, 0), p(100, 0), '']) await (typeof act === 'string' ? user.command(act) : user.click(act))
  expect(await places(user, 'continueDimension')).toEqual(['0,0 40,0 70,0 100,0'])
  // The first click picks the chain, the second gives the point to add. It is sorted in between 0
  // and 40 and brought down to y 0.
  await run(user, 'DCOADD', [p(90, 30), p(20, 35)])
  await expect.poll(() => places(user, 'continueDimension')).toEqual(['0,0 20,0 40,0 70,0 100,0'])
  // The command goes on after a point is added, so undo is pressed while it waits for the next
  // one.
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig)
  await undo(user)
  await expect.poll(() => places(user, 'continueDimension')).toEqual(['0,0 40,0 70,0 100,0'])
  await user.page.keyboard.press('Escape')

  await run(user, 'MLD', [p(160, 60), p(170, 80)])
  await user.page.keyboard.type('Drill')
  await user.page.keyboard.press('Control+Enter')
  await expect.poll(async () => (await places(user, 'mLeader')).length).toBe(1)
  const [first] = await places(user, 'mLeader')
  expect(first).toMatch(/^160,60 /)
  await run(user, 'MLA', [p(178, 80), p(120, 45), p(100, 60), ''])
  expect((await places(user, 'mLeader'))[0]).toMatch(/^160,60 120,45 100,60 /)
  // (145, 62.5) is halfway between (120, 45) and (170, 80), so the click falls on the leader added
  // first.
  await run(user, 'MLR', [p(178, 80), p(145, 62.5), ''])
  expect(user.errors).toEqual([])
}, 120_000)

test('symbols follow what they sit on, also a copy; erased geometry leaves them, and undo ties them again', async () => {
  const { id } = await program.server.newDrawing(objects)
  const user = await program.open(id)
  await run(user, 'DATUM', [p(30, 0), p(30, -20)])
  await run(user, 'ROUGH', [p(60, 0), p(60, 10)])
  await run(user, 'TOL', [p(80, 0), p(80, 20), p(100, 30), ''])
  await run(user, 'CENTERMARK', [p(150, 10), ''])
  const all = async () =>
    Promise.all(['datumIdentifier', 'surfaceRoughness', 'GB fcf', 'centerMark'].map((type) => places(user, type)))
  // Checks the first grip, the centre, and leaves the others open.
  const mark = (x: number, y: number) => expect.stringMatching(new RegExp(`^${x},${y} `))
  const placed = [['30,0 30,-20'], ['60,0'], ['100,30 80,0 80,20'], [mark(150, 30)]]
  expect(await all()).toEqual(placed)

  // By a grip, by a command, and back.
  await user.click(p(10, 0))
  // Picks the grip at the line's start, which the typed #0,3000 then sets to (0, 30).
  await user.click(p(0, 0))
  await user.command('#0,3000')
  // Symbols keep their share of the line. It now falls from (0, 30) to (100, 0), so at 30 percent
  // the height is 21 and at 60 percent it is 12.
  expect((await all()).flat().slice(0, 2)).toEqual([expect.stringMatching(/^30,21 /), '60,12'])
  await undo(user)
  await expect.poll(all).toEqual(placed)
  await user.page.keyboard.press('Escape')
  // (164.14, 44.14) lies on the circle at 45°: 150 + 20 × 0.7071 and 30 + 20 × 0.7071. Line and
  // circle go up by 10, and the symbols, though not selected, go with them.
  await run(user, 'm', [p(10, 0), p(164.14, 44.14), '', '#0,0', '#0,1000'])
  expect(await all()).toEqual([['30,10 30,-10'], ['60,10'], ['100,40 80,10 80,30'], [mark(150, 40)]])
  await undo(user)
  await expect.poll(all).toEqual(placed)

  // Copied together they sit on the copy. The circle is picked between its centre lines.
  await run(user, 'co', [p(10, 0), p(30, -10), p(164.14, 44.14), p(150, 48), '', '#0,0', '#0,5000', ''])
  // Moves the copied line and circle by 5 to the right. The copied symbols must follow these and
  // not the originals, so 30,50 becomes 35,50 and the mark goes to 155,80.
  await run(user, 'm', [p(10, 50), p(164.14, 94.14), '', '#0,0', '#500,0'])
  const copied = [['30,0 30,-20', '35,50 35,30'], ['60,0'], ['100,30 80,0 80,20'], [mark(150, 30), mark(155, 80)]]
  expect(await all()).toEqual(copied)

  // Erased geometry leaves them standing; undo ties them again.
  await run(user, 'e', [p(10, 0), ''])
  expect(await all()).toEqual(copied)
  await undo(user)
  await expect.poll(() => places(user, 'line')).toHaveLength(2)
  // The move shows that the tie is back: the datum on the original line goes up by 5, the one on
  // the copy stays.
  await run(user, 'm', [p(10, 0), '', '#0,0', '#0,500'])
  expect((await all())[0]).toEqual(['30,5 30,-15', '35,50 35,30'])
  // Waits for the history to settle before the colleague opens the drawing and reads the same
  // state.
  await user.page.evaluate(() => window.VelmoraApp?.drawing?.operationHistory.whenSettled())

  expect(await places(user, 'circle')).toHaveLength(2)
  const colleague = await program.open(id)
  expect(await places(colleague, 'datumIdentifier')).toEqual(['30,5 30,-15', '35,50 35,30'])
  // The colleague's window has loaded the ties from the server, so a move made there must carry
  // the symbol along in both.
  await run(colleague, 'm', [p(10, 5), '', '#0,0', '#0,-500'])
  await expect.poll(async () => (await all())[0]).toEqual(['30,0 30,-20', '35,50 35,30'])
  expect([...user.errors, ...colleague.errors]).toEqual([])
}, 120_000)
